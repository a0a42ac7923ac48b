// Comparing two open documents for other plug-ins: with a report for people, or to learn which words match.
#include "plugin/compare/commands/open_documents.h"
#include "plugin/compare/text/text_report.h"
#include "plugin/core/exported_tables.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/workflow/long_operation.h"

// What another plug-in holds between acquiring and releasing.
struct _t_VeraneCompareWordsContext : CmiAlloc {
  std::shared_ptr<CVeraneCompareTextReport> report;
};

namespace {

using Params = CVeraneCompareParams;

// --- with a report, which stays open in its window ---

HostBool comparePages(_t_PDDoc* a, _t_PDDoc* b, u32 sensitivity) {
  Params params;
  if (!setDocuments(params, a, b)) return 0;
  params.SetSensitivity(saturate<i32>(sensitivity));
  return CVeraneCompareReport::Generate(params) != nullptr;
}

HostBool VeraneComparePagesImpl(_t_PDDoc* a, _t_PDDoc* b, u16) { return comparePages(a, b, 0); }

HostBool VeraneComparePagesExImpl(_t_PDDoc* a, _t_PDDoc* b, const _t_VRComparePagesParamsRec* options) {
  return options && comparePages(a, b, options->sensitivity);
}

HostBool VeraneCompareWordsImpl(_t_PDDoc* a, _t_PDDoc* b, HostBool fonts) {
  Params params;
  if (!setDocuments(params, a, b)) return 0;
  params.SetCompareType(fonts ? Params::kWordsAndFonts : Params::kWords);
  return CVeraneCompareReport::Generate(params) != nullptr;
}

HostBool VeraneCompareWordsExImpl(_t_PDDoc* a, _t_PDDoc* b, const _t_VRCompareWordsParamsRec* options) {
  return options && VeraneCompareWordsImpl(a, b, options->fonts);
}

void VeraneCompareWordsRecentImpl(_t_PDDoc* a, _t_PDDoc* b, HostBool fonts) {
  VeraneCompareWordsImpl(a, b, fonts);
}

// --- word by word ---

_t_VeraneCompareWordsContext* VeraneAcquireCompareWordsContextWithParamsImpl(
    _t_VeraneAcquireCompareWordsContextParamsRec* options) {
  if (!options) return nullptr;
  Params params;
  if (!setDocuments(params, options->a, options->b)) return nullptr;
  params.SetCompareType(Params::kWords);
  params.SetCreateReport(false);
  std::unique_ptr<CVeraneLongOp> progress =
      options->progress ? std::make_unique<CVeraneClientDialogLongOp>(*options->progress)
                        : std::make_unique<CVeraneLongOp>();
  auto context = std::make_unique<_t_VeraneCompareWordsContext>();
  context->report =
      std::make_shared<CVeraneCompareTextReport>(params, std::move(progress), options->fa, options->fb);
  return context.release();
}

_t_VeraneCompareWordsContext* VeraneAcquireCompareWordsContextImpl(_t_PDDoc* a, _t_PDWordFinder* finderA,
                                                                   _t_PDDoc* b, _t_PDWordFinder* finderB) {
  _t_VeraneAcquireCompareWordsContextParamsRec options;
  options.a = a;
  options.b = b;
  options.fa = finderA;
  options.fb = finderB;
  return VeraneAcquireCompareWordsContextWithParamsImpl(&options);
}

void VeraneReleaseCompareWordsContextImpl(_t_VeraneCompareWordsContext* context) { delete context; }

HostBool VeraneRunCompareWordsContextImpl(_t_VeraneCompareWordsContext* context) {
  return context && context->report->DoCompare();
}

_t_VeraneCompareWordToken VeraneGetMatchingCompareWordsTokenImpl(_t_VeraneCompareWordsContext* context,
                                                                 const _t_VeraneCompareWordToken* token) {
  if (!context || !token) return {};
  return context->report->GetMatchingWordToken(*token);
}

const Selectors selectors{
    selector<hostVerane_ComparePages, VeraneComparePagesImpl>(),
    selector<hostVerane_ComparePagesEx, VeraneComparePagesExImpl>(),
    selector<hostVerane_CompareWords, VeraneCompareWordsImpl>(),
    selector<hostVerane_CompareWordsEx, VeraneCompareWordsExImpl>(),
    selector<hostVerane_CompareWordsRecent, VeraneCompareWordsRecentImpl>(),
    selector<hostVerane_CompareWordsAndFontsRecent, VeraneCompareWordsRecentImpl>(),
    selector<hostVeranePriv_AcquireCompareWordsContext, VeraneAcquireCompareWordsContextImpl>(),
    selector<hostVeranePriv_AcquireCompareWordsContextWithParams,
             VeraneAcquireCompareWordsContextWithParamsImpl>(),
    selector<hostVeranePriv_ReleaseCompareWordsContext, VeraneReleaseCompareWordsContextImpl>(),
    selector<hostVeranePriv_RunCompareWordsContext, VeraneRunCompareWordsContextImpl>(),
    selector<hostVeranePriv_GetMatchingCompareWordsToken, VeraneGetMatchingCompareWordsTokenImpl>()};

}  // namespace
