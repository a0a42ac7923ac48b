// The pages of a report that show those of the compared documents.
#include "plugin/compare/report/compare_report.h"
#include "plugin/compare/report/markup_stream.h"
#include "plugin/compare/report/page_pixels.h"
#include "plugin/compare/run/texts.h"
#include "plugin/model/document/page.h"

namespace {

CQSText headerOf(const CQSText& title, const CQSText& revision) {
  CQSText header;
  header += title;
  if (!revision.isEmpty()) header += literal(" - ") + revision;
  return header;
}

}  // namespace

void CVeraneCompareReport::AddBlankPage(i32 after, const _t_QSFixedRect* box) {
  // Constructing the page object with a box, or null for one, is what inserts the page; the object
  // isn't needed after that.
  const CVeranePage page(*this, after, box);
}

template <class Add>
bool CVeraneCompareReport::addOrLeaveOut(Add add) {
  const i32 before = GetNumPages();
  // What add returns is dropped by the comma, so only an error that it raises counts as a failure.
  if (guard([&] { return add(), true; }, fail(false))) return true;
  // An error may come after the page was inserted. With 6 pages before and 7 now, index 6 is
  // deleted, and the next attempt starts from the same count.
  if (GetNumPages() > before) hostPDModel_DocDeletePages(*this, before, GetNumPages() - 1, nullptr, nullptr);
  return false;
}

bool CVeraneCompareReport::AddPage(CVeraneDocument* document, i32 page, CosObj markup) {
  return addOrLeaveOut([&] {
    hostPDModel_DocInsertPages(*this, kAtTheEnd, *document, page, 1, 0, nullptr, nullptr, nullptr, nullptr);
    // The inserted page is the last one, so its index is the new count less one.
    CVeranePage copy(*this, GetNumPages() - 1);
    copy.ShowAnnotationsOf(CVeranePage(*document, page));
    copy.AddMarkup(markup);
  });
}

bool CVeraneCompareReport::AddRecoveryPage(CVeraneDocument* document, i32 page, CosObj markup) {
  return addOrLeaveOut([&] {
    // The new page takes the size of the original, so the positions in the markup still fit.
    const _t_QSFixedRect box = CVeranePage(*document, page).GetMediaBox();
    CVeranePage added(*this, kAtTheEnd, &box);
    const CosObj picture = pictureOfPage(GetCosDoc(), document, page);
    if (picture == CosObj()) return;
    added.AddMarkup(picture);
    // Follows the picture, which would otherwise cover the marks.
    added.AddMarkup(markup);
  });
}

void CVeraneCompareReport::AppendComparedPage(Side side, i32 page, CosObj markup) {
  if (page == kNoPage) return AddBlankPage(kAtTheEnd, nullptr);
  CVeraneDocument* const document = documentOf(side);
  // Any markup puts back the coordinates that the page began with, and the header needs them too.
  if (markup == CosObj()) markup = BuildMarkup(GetCosDoc(), " ");
  // The picture is tried only when the copy failed, and the blank page only when both did. An
  // attempt that fails takes its page away again, so one page is added in each case.
  if (!AddPage(document, page, markup) && !AddRecoveryPage(document, page, markup))
    AddBlankPage(kAtTheEnd, nullptr);
  // The last page is the one just appended. A blank page that stands in for an unreadable one gets
  // the header too, so the reader sees which version belongs there.
  AddPageHeader(GetNumPages() - 1, side == Side::kA
                                       ? headerOf(params().GetDocATitle(), params().GetDocARevText())
                                       : headerOf(params().GetDocBTitle(), params().GetDocBRevText()));
}
