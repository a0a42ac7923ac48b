// The way into every comparison that people or scripts ask for.
#include "host/api/xfa.h"
#include "plugin/compare/run/compare_run.h"
#include "plugin/compare/text/text_report.h"
#include "plugin/compare/visual/pages_report.h"
#include "plugin/core/verane.h"

namespace {

// Missing documents are a failure, not a refusal.
bool isPermitted(const CVeraneCompareParams& params) {
  constexpr u32 kDocument = 1, kReadOut = 21, kComments = 6, kCreate = 2;
  const auto allows = [](CVeraneDocument* document, u32 object, u32 operation) {
    return !document || gpMain->IsOperationAllowed(document, nullptr, object, operation);
  };
  // Only a comparison of words reads text out of the documents, so only then must both of them
  // permit it.
  if (params.IsTextCompare() &&
      !(allows(params.GetDocA(), kDocument, kReadOut) && allows(params.GetDocB(), kDocument, kReadOut)))
    return false;
  // A two-up report goes into a document of its own. Otherwise the marks become comments in
  // document B, which must then permit creating them; document A is not written to and isn't
  // asked.
  return params.IsTwoUpReport() || allows(params.GetDocB(), kComments, kCreate);
}

std::shared_ptr<CVeraneCompareReport> newReport(const CVeraneCompareParams& params) {
  for (CVeraneDocument* document : {params.GetDocA(), params.GetDocB()})
    if (gXFAHFT && document && hostXFA_DocHasXFA(*document)) hostXFA_DocPrepareForCompare(*document);
  CompareProgressDialog* const dialog = params.GetModalDialog();
  std::unique_ptr<CVeraneLongOp> progress =
      dialog ? dialog->NewProgress() : std::make_unique<CVeraneLongOp>();
  if (params.IsTextCompare()) return std::make_shared<CVeraneCompareTextReport>(params, std::move(progress));
  return std::make_shared<CVeraneComparePagesReport>(params, std::move(progress));
}

}  // namespace

std::shared_ptr<CVeraneCompareReport> CVeraneCompareReport::Generate(const CVeraneCompareParams& params) {
  std::shared_ptr<CVeraneCompareReport> report;
  const auto make = [&] {
    if (isPermitted(params)) return report = newReport(params);
    // The logged text is what names the refusal, as the error thrown after it carries only a
    // general code.
    gpMain->GetErrorHandler()->LogError(IDS_VERANEERR_COMPARE_NOTPERMITTED);
    throw HostError{kErrGeneral};
  };
  return CompareRun::Start(CompareRun::Aim::kShow, make) ? report : nullptr;
}

bool CVeraneCompareReport::CheckIfIdentical(const CVeraneCompareParams& params) {
  // With a dialog the comparison would go on in idle time, after this method has returned, so
  // there would be no result to answer with.
  if (params.IsIdleProc()) return false;
  std::shared_ptr<CVeraneCompareReport> report;
  const auto make = [&] {
    // The caller's parameters are const, so the report type is changed in a copy. Side by side is
    // chosen so that the marks don't go as comments into document B.
    CVeraneCompareParams untouched = params;
    untouched.SetCompareReportType(CVeraneCompareParams::kSideBySide);
    return report = newReport(untouched);
  };
  // IsSame is read only after a run that succeeded. A failed or cancelled run therefore answers
  // false, just as differing documents do, and callers can't tell these cases apart.
  return CompareRun::Start(CompareRun::Aim::kAnswer, make) && report->IsSame();
}
