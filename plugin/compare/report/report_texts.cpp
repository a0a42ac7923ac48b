// What a report writes itself: headers, and pages of text.
#include <algorithm>

#include "host/api/textservices.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/appearance/content/layout.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/appearance/fonts/store_names.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/compare/report/compare_report.h"
#include "plugin/compare/report/upright_page.h"
#include "plugin/compare/run/texts.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/document/page.h"

namespace {

// Sizes and distances are in points.
constexpr i32 kHeaderSize = 8, kHeaderMargin = 2;
constexpr i32 kHeadingSize = 18, kTextSize = 14, kLineGap = 6, kRightMargin = 36;

// The sum is made in 64 bits and held at the limits of QSFixed, so a position at the edge of the
// range doesn't wrap round to the other side.
QSFixed moved(QSFixed position, i64 points) { return saturate<QSFixed>(position + points * kFixedOne); }

// Red Helvetica, from the left.
class ReportWriter {
 public:
  // Text is laid out in the coordinates from which toPage leads to page space. The identity suits
  // pages that the report makes itself; copied pages may be rotated and need the matrix of
  // UprightPage.
  explicit ReportWriter(_t_PDPage* page, const _t_QSFixedMatrix& toPage = kIdentityMatrix) : m_page(page) {
    m_layout.initComplexLayout(hostPDModel_DocGetCosDoc(hostPDModel_PageGetDoc(page)), 0);
    m_layout.concatMatrix(toPage);
  }

  // From the top of the box. Answers the height that the text took.
  i64 write(const _t_QSTextRec* text, i32 size, _t_QSFixedRect box) {
    QTSTextAttributesRec attributes;
    attributes.fontName = m_font;
    attributes.fontSize = size * kFixedOne;
    QFPDColorValueSet(&attributes.colour, kRGB, kFixedOne, 0, 0, 0);
    m_layout.flowComplexText(EStrNewFromQSText(text), attributes, box, 1);
    _t_QSFixedRect extent;
    m_layout.getComplexTextExtent(extent, 0);
    // Subtracted in 64 bits, as the difference of two extreme coordinates can exceed 32. The
    // absolute value makes the order of the two edges irrelevant.
    return std::abs(i64{extent.top} - extent.bottom);
  }
  // To be called once, after the last write: until then the text is only in the layout and not on
  // the page.
  void finish() { m_layout.addPageContents(m_page); }

 private:
  _t_PDPage* m_page;
  const CQSText m_font = literal("Helvetica");
  CLayout m_layout;
};

}  // namespace

void CVeraneCompareReport::AddPageHeader(i32 index, const _t_QSTextRec* text) {
  const CVeranePage page(*this, index);
  const UprightPage upright(page);
  // This box is in upright coordinates, so the margins are measured from the left and top edges
  // that the reader sees, whatever the rotation of the page.
  _t_QSFixedRect box = upright.box();
  box.left = moved(box.left, kHeaderMargin);
  box.top = moved(box.top, -kHeaderMargin);
  ReportWriter writer(page, upright.toPage());
  writer.write(text, kHeaderSize, box);
  writer.finish();
}

void CVeraneCompareReport::PopulateReportPage(_t_PDPage* page, QSFixed left, QSFixed top,
                                              std::span<const CQSText> texts) {
  _t_QSFixedRect box;
  hostPDModel_PageGetMediaBox(page, &box);
  // The media box sets the limits: a position outside it on the left or above the top is pulled
  // back to its edge.
  box.left = std::max(box.left, left);
  // The box begins a heading's size above the given position: for a top of 72 points it begins at
  // 90, if the page is that high.
  box.top = std::min(box.top, moved(top, kHeadingSize));
  box.right = moved(box.right, -kRightMargin);
  ReportWriter writer(page);
  // The first text is the heading. When the box has no height left, the remaining texts are
  // dropped without an error.
  for (size_t i = 0; i < texts.size() && box.top > box.bottom; ++i) {
    const i64 height = writer.write(texts[i], i == 0 ? kHeadingSize : kTextSize, box);
    // The next text starts below this one and a gap of 6 points: after a text 20 points high that
    // began at 700, it begins at 674.
    box.top = saturate<QSFixed>(box.top - height - kLineGap * kFixedOne);
  }
  writer.finish();
}

void CVeraneCompareReport::AddReportPage(QSFixed left, QSFixed top, std::span<const CQSText> texts) {
  // The page is added at the end and, having no box of its own, is US Letter.
  PopulateReportPage(CVeranePage(*this, kAtTheEnd, nullptr), left, top, texts);
}

void CVeraneCompareReport::AddScrollMessagePage() {
  const CQSText message[] = {localised(IDS_COMPARE_REPORT_SCROLL)};
  // The single text counts as a heading and is set in 18 points. It stands near the foot of the
  // page, as its box begins 90 points up and reaches down to the lower edge.
  AddReportPage(72 * kFixedOne, 72 * kFixedOne, message);
}

void CVeraneCompareReport::AddPageResourcesDict(_t_PDPage* page, Atom font) {
  const CosObj resources = PICosDictEnsure(hostPDModel_PageGetCosObj(page), Resources_K);
  // Comes after the resources have been ensured, so a page gets its dictionary even when no font
  // is wanted.
  if (font == kNoAtom) return;
  const CCosDict fonts = PICosDictEnsure(resources, Font_K);
  // A font that the page already has under this name stays, since contents written earlier may use
  // it. Otherwise the default store of the same document supplies it, under the same name in the
  // page and in the store.
  if (!fonts.known(font)) fonts.put(font, FontNew(FontGetDefaultStore(fonts.getCosDoc()), font, false));
}

Atom CVeraneCompareReport::GetFontForString(const _t_QSTextRec* text) {
  // The host chooses a system font for the characters of the text, with "DefaultNoteText" as the
  // font asked for.
  _t_PDSysFont* const font =
      hostQuenViewUserInterface_GetFontForText(text, hostCore_AtomFromString("DefaultNoteText"));
  if (!font) return kNoAtom;
  // The store's name for a font depends on the encoding as well as on the system font, so texts
  // that need different encodings can get different names for the same font.
  return FontNameFromSysFontName(hostCore_AtomGetString(sysFontAttributes(font).name),
                                 hostQSExtra_TextGetBestEncoding(text, hostQuenView_GetUIEncoding()),
                                 kRegularStyle, true);
}
