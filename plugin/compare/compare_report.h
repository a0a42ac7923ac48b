// Comparisons, and the document in which each shows what it found.
#pragma once

#include <memory>

#include "plugin/compare/compare_params.h"
#include "plugin/model/document/document.h"

class CVeraneLongOp;

class CVeraneCompareReport : public CVeraneDocument {
 public:
  // Runs a whole comparison and opens its report in a window. Null, and the reason shown, when it was
  // refused, failed or was cancelled.
  static std::unique_ptr<CVeraneCompareReport> Generate(CVeraneCompareParams& params);
};

// The comparison word by word.
class CVeraneCompareTextReport : public CVeraneCompareReport {
 public:
  // Parameters and progress must live as long. Without word finders it makes its own.
  CVeraneCompareTextReport(CVeraneCompareParams* params, CVeraneLongOp* progress, _t_PDWordFinder* finderA,
                           _t_PDWordFinder* finderB);

  // Failures are logged, and errors of the host pass through.
  void DoCompare();
  // The word of the other document that this one was matched with; empty when there is none.
  _t_VeraneCompareWordToken GetMatchingWordToken(const _t_VeraneCompareWordToken& token) const;
};
