// Operations that are still to be written. Whoever writes one removes it here, and the last one the file.
#include "host/api/core.h"
#include "plugin/compare/compare_report.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace {
// Raises the host's error for what isn't available. It is marked as never returning, so that
// functions with a result, such as Generate(), need no return statement.
[[noreturn]] void notBuilt() { hostCore_Raise(kErrNotAvailable); }
}  // namespace

// The base is set up before the body raises, so nobody gets a finished object from this
// constructor.
CVeraneCompareParams::CVeraneCompareParams() : CVeraneBase(false) { notBuilt(); }
CVeraneCompareParams::~CVeraneCompareParams() = default;
void CVeraneCompareParams::SetDocA(CVeraneDocument* document, i32 revision, const _t_QSTextRec* title,
                                   const _t_QSTextRec* revisionText) {
  notBuilt();
}
void CVeraneCompareParams::SetDocB(CVeraneDocument* document, i32 revision, const _t_QSTextRec* title,
                                   const _t_QSTextRec* revisionText) {
  notBuilt();
}
void CVeraneCompareParams::SetCompareType(VeraneCompareType type) { notBuilt(); }
void CVeraneCompareParams::SetSensitivity(i32 sensitivity) { notBuilt(); }
void CVeraneCompareParams::SetCreateReport(bool on) { notBuilt(); }

// Hands out no empty pointer: a caller has to deal with the raised error, not with null.
std::unique_ptr<CVeraneCompareReport> CVeraneCompareReport::Generate(CVeraneCompareParams& params) {
  notBuilt();
}

// Uses none of its arguments before it raises.
CVeraneCompareTextReport::CVeraneCompareTextReport(CVeraneCompareParams* params, CVeraneLongOp* progress,
                                                   _t_PDWordFinder* finderA, _t_PDWordFinder* finderB) {
  notBuilt();
}
void CVeraneCompareTextReport::DoCompare() { notBuilt(); }
_t_VeraneCompareWordToken CVeraneCompareTextReport::GetMatchingWordToken(
    const _t_VeraneCompareWordToken& token) const {
  notBuilt();
}
