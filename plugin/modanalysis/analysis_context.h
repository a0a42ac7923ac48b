// What changed in a document since a signed revision, and whether that was allowed.
#pragma once

#include <optional>

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

enum class ModAnalysisType : i32 {
  kDocMDP = 0,    // by the level of a certification
  kListing = 2,   // only to say what changed
  kFieldMDP = 3,  // by the fields that are locked
};

enum class ModAnalysisResult {
  kAllowed,  // also when nothing changed
  kDisallowed,
  kFailed,  // nobody can tell
};

// One comparison. It may be kept for its summaries, whose lists live as long as it does.
class CVeraneDocModAnalysisContext : public CVeraneBase {
 public:
  // The revision is named by its end.
  CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF, VRMDPType level, ModAnalysisType type);
  CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF, miSet<CQSText> lockedFieldNames,
                               ModAnalysisType type);
  ~CVeraneDocModAnalysisContext() override;

  ModAnalysisResult DoModAnalysis();
  // Null when the analysis failed.
  const _t_ModificationSummary* GetModSummary();
  const _t_DetailedModSummary* GetDetailedModSummary();

 private:
  ModAnalysisResult analyse() const;

  _t_PDDoc* m_document;
  i64 m_revisionEOF;
  ModAnalysisType m_type;
  std::optional<ModAnalysisResult> m_result;
  _t_ModificationSummary m_summary;
  _t_DetailedModSummary m_details;
};
