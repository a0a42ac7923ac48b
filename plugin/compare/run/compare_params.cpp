#include "plugin/compare/run/compare_params.h"

#include "plugin/compare/run/texts.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/document/document.h"

CVeraneCompareParams::CVeraneCompareParams() : CVeraneBase(false) {
  QFPDColorValueSet(&m_markupColour, kRGB, kFixedOne, 0, kFixedOne, 0);
}

void CVeraneCompareParams::Side::set(CVeraneDocument* from, i32 revision, const _t_QSTextRec* newTitle,
                                     const _t_QSTextRec* newRevisionText) {
  if (newTitle) title.set(newTitle);
  if (newRevisionText) revisionText.set(newRevisionText);
  document.reset();
  if (from && revision != kAsItIs) from = from->BuildDocCopy(from->GetDisplayedRevEOF(revision), true);
  lacksRevision = !from && revision != kAsItIs;
  if (!from) return;
  if (title && revision != kAsItIs) from->SetDocTitle(name());  // that of its file tells people nothing
  // A copy comes with its one reference. The context goes when its document closes.
  _t_PDDoc* const held = *from;
  if (revision == kAsItIs) hostPDModel_DocAcquire(held);
  document.reset(from, [held](CVeraneDocument*) { guard([&] { hostPDModel_DocRelease(held); }, swallow); });
}

CQSText CVeraneCompareParams::Side::name() const {
  CQSText name = title;
  if (revisionText) name += literal(" (") + revisionText + literal(")");
  return name;
}

void CVeraneCompareParams::SetCompareType(VeraneCompareType type) {
  if (type >= kPages && type <= kWordsAndFonts) m_type = type;
}

void CVeraneCompareParams::SetSensitivity(i32 sensitivity) {
  m_resolution = sensitivity >= 0 && sensitivity <= 2 ? 72 >> sensitivity : 72;
}

CQSText CVeraneCompareParams::GetReportTitle() const {
  CQSText title = localised(IsTextCompare() ? IDS_COMPARE_REPORT_TEXT : IDS_COMPARE_REPORT_PAGES);
  if (m_a.title) title += literal(" - ") + m_a.name();
  if (m_b.title) title += literal(" : ") + m_b.name();
  return title;
}
