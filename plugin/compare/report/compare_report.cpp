// The life of a report's document.
#include "plugin/compare/report/compare_report.h"

#include "host/api/support.h"
#include "plugin/compare/run/texts.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/text/string_ids.h"

namespace {

// The window takes over a reference of the caller's.
void openWindow(CVeraneDocument& document) {
  if (!document.OpenAsQVDoc(true, false)) hostCore_Raise(kErrGeneral);
}

void openWindowWithOwnReference(CVeraneDocument& document) {
  // The window uses up one reference, and this document belongs to somebody else, so one is added
  // for the window. It is released again only when opening fails.
  hostPDModel_DocAcquire(document);
  guard([&] { openWindow(document); },
        [&](const HostError& error) {
          hostPDModel_DocRelease(document);
          throw error;
        });
}

}  // namespace

CVeraneCompareReport::CVeraneCompareReport(const CVeraneCompareParams& params,
                                           std::unique_ptr<CVeraneLongOp> progress)
    : Comparison(params, std::move(progress)) {
  SetDocTitle(params.GetReportTitle());
  SetPDDoc(hostPDModel_DocCreate());
  // When a constructor throws, the destructor of its class doesn't run, so the new document has to
  // be closed here before the error goes on.
  guard(
      [&] {
        // TwoColumnLeft puts odd-numbered pages on the left, which lets pages that are appended in
        // pairs face each other.
        const CCosDoc objects = GetCosDoc();
        CCosDict(objects.getRoot()).put(PageLayout_K, objects.newName(TwoColumnLeft_K));
      },
      [&](const HostError& error) {
        CloseReportDocument();
        throw error;
      });
}

CVeraneCompareReport::~CVeraneCompareReport() { CloseReportDocument(); }

// The context that the cache has of it goes when it closes.
void CVeraneCompareReport::CloseReportDocument() {
  // The flag is cleared before closing, so a second call, such as the destructor's, does nothing.
  // It is also false once a window has taken the document over, which then stays open.
  if (!std::exchange(m_ownsDocument, false)) return;
  // The destructor comes through here, and an exception that left it would end the process, so
  // errors stop here.
  guard([this] { hostPDModel_DocClose(*this); }, swallow);
  SetPDDoc(nullptr);
}

CVeraneDocument* CVeraneCompareReport::documentOf(Side side) const {
  return side == Side::kA ? params().GetDocA() : params().GetDocB();
}

void CVeraneCompareReport::LogPageFailure(Side side, i32 page, const CQSText& reason) const {
  // Pages are counted from 0 in the code and from 1 for people: index 4 is reported as page 5.
  CQSText text = localised(IDS_COMPARE_PAGE_UNREAD, page + 1);
  text.replace("%s", side == Side::kA ? params().GetDocAName() : params().GetDocBName());
  gpMain->GetErrorHandler()->LogError(localised(IDS_VERANEERR_DIFF) + literal(" ") + text + reason);
}

// It has no better words for a general failure than its detail.
CQSText CVeraneCompareReport::reasonOf(const HostError& error) {
  if (error.code == kErrFailed && error.detail) return literal(error.detail);
  char text[255];
  return literal(hostQuenSupport_GetErrorString(error.code, text, sizeof text));
}

ReportComments& CVeraneCompareReport::comments() {
  // Made on first use, so a report that adds no comments leaves document B alone until it is
  // shown. The constructor notes whether B needs saving, which is the state that taking the
  // comments back returns to.
  if (!m_comments) m_comments.emplace(*params().GetDocB());
  return *m_comments;
}

_t_PDDoc* CVeraneCompareReport::GetResultDoc() const {
  const CVeraneDocument* const result = params().IsTwoUpReport() ? this : params().GetDocB();
  return *result;
}

void CVeraneCompareReport::ShowResult() {
  CVeraneDocument* const result = gpMain->GetDoc(GetResultDoc());
  if (!result) hostCore_Raise(kErrGeneral);
  if (params().IsTwoUpReport()) {
    // The title is set again on the context that gpMain hands out for this document, since that is
    // the one whose window opens.
    result->SetDocTitle(params().GetReportTitle());
    // The report keeps owning its document here, so the document closes with it.
    if (gpMain->IsHeadless()) return;
    openWindow(*result);
    // Cleared only after the window has opened: if opening raises, the report still owns its
    // document and closes it.
    m_ownsDocument = false;  // it is the window's now
  } else {
    // The window comes before keep. If it can't be opened, the comments are not kept yet and can
    // still be taken back.
    if (!gpMain->IsHeadless() && !static_cast<_t_QVDoc*>(*result)) openWindowWithOwnReference(*result);
    comments().keep();
    // Must follow keep, because destroying comments that aren't kept removes them from the
    // document.
    m_comments.reset();
    // The constructor made a document for this kind of report too; the result is in document B, so
    // the new one is closed unseen.
    CloseReportDocument();
  }
}

void CVeraneCompareReport::Discard() {
  // Without keep before it, this runs the destructor that removes the comments from document B.
  m_comments.reset();
  CloseReportDocument();
}
