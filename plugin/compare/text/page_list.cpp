#include "plugin/compare/text/page_list.h"

#include "plugin/compare/run/texts.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/text/string_ids.h"

namespace {

// The text shows through the boxes.
void AddGStateResource(_t_PDPage* page) {
  const CCosDoc document(hostPDModel_PageGetCosObj(page));
  const CCosDict state = document.newDict(5);
  state.put(Type_K, document.newName(ExtGState_K));
  state.put(AIS_K, document.newBoolean(false));
  state.put(BM_K, document.newName(Multiply_K));
  state.put(ca_K, document.newFixed(kFixedOne));
  state.put(CA_K, document.newFixed(kFixedOne));
  hostPDModel_PageAddResource(page, ExtGState_K, hostCore_AtomFromString(kMarkGraphicsState), state);
}

void addToolTip(_t_PDPage* page, const MarkupToolTip& tip) {
  const CCosDoc document(hostPDModel_PageGetCosObj(page));
  const _t_QSFixedRect rect = NormalizeQuad(tip.quad);
  const CCosDict square = hostPDModel_PageCreateAnnot(page, -2, Square_K, &rect);
  hostPDModel_AnnotAnnounceWillChange(square, Contents_K);
  const CQSText text = localised(IDS_COMPARE_TOOLTIP, tip.otherPage + 1);
  square.put(Contents_K, document.newString(static_cast<const _t_QSTextRec*>(text)));
  CCosDict(PICosDictEnsure(square, BS_K))
      .put(W_K, document.newInteger(0));  // else viewers draw a black frame
  hostPDModel_AnnotAnnounceDidChange(square, Contents_K, 0);
  const CCosDict popup = hostPDModel_PageCreateAnnot(page, -2, Popup_K, &rect);
  popup.put(Parent_K, square);
  popup.put(Open_K, document.newBoolean(false));
}

}  // namespace

void CVeranePageList::RegisterPagesToMarkup(const CVeraneMarkupList& list) {
  for (const MarkupPiece& piece : list.pieces())
    if (piece.block != kUnchangedText) AddPage(piece.page);
}

void CVeranePageList::AddGlommedMarkup(i32 page, const FixedQuadVector& quads, MarkColour colour,
                                       MarkStyle style) {
  AddMarkupEx(m_pages[page], quads, colour, style);
}

PageMarkup CVeranePageList::GetGlommedMarkup(i32 page) const {
  const auto found = m_pages.find(page);
  return {found == m_pages.end() ? "" : found->second, {}};
}

void CVeranePageList::CreateMarkupForPage(PageMarkup& markup, const CVeraneMarkupList& list,
                                          const CVeraneMarkupList& other, i32 page, bool fonts) const {
  const std::span<const MarkupPiece> pieces = list.piecesOn(page);
  for (auto piece = pieces.begin(); piece != pieces.end();) {
    const MarkupPiece& first = *piece;
    FixedQuadVector quads;
    for (; piece != pieces.end() && piece->block == first.block; ++piece) {
      if (first.block == kUnchangedText) continue;
      const FixedQuadVector more = m_words.GetWordQuads(piece->start, piece->length);
      quads.insert(quads.end(), more.begin(), more.end());
    }
    if (quads.empty()) continue;
    sortAndGlom(quads);
    if (!fonts && first.partner) {
      const i32 otherPage = other.pages().GetPageAndWordNum(first.partner->start).page;
      for (const _t_QSFixedQuad& quad : quads) markup.toolTips.push_back({quad, otherPage});
    }
    if (first.block == kAddedOrDeleted)
      AddMarkupEx(markup.operators, quads, m_changed == MarkStyle::kUnderline ? kAddedColour : kDeletedColour,
                  m_changed);
    else
      AddMarkupEx(markup.operators, quads, colourOf(first.block + 1, list.highestBlock() + 1, kGround),
                  fonts ? MarkStyle::kOutline : MarkStyle::kFill);
  }
}

void completeMarkup(_t_PDPage* page, const PageMarkup& markup) {
  if (markup.operators.empty()) return;
  AddGStateResource(page);
  for (const MarkupToolTip& tip : markup.toolTips) addToolTip(page, tip);
}
