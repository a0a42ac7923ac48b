// What changed in a document since a signed revision, and whether that was allowed.
//
// Whoever wrote the later revisions may have prepared the signed one too. So nothing is known by its /Type or
// its number alone, and what can't be read or told is never "allowed" and never "no changes".
#pragma once

#include <memory>
#include <optional>

#include "plugin/core/verane_base.h"
#include "plugin/modanalysis/permissions.h"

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
  // By the full names of terminal fields.
  CVeraneDocModAnalysisContext(_t_PDDoc* document, i64 revisionEOF, miSet<CQSText> lockedFieldNames,
                               ModAnalysisType type);
  ~CVeraneDocModAnalysisContext() override;

  // Runs once, also when it is only the summaries that ask. Unsaved changes count.
  ModAnalysisResult DoModAnalysis();
  // The first that isn't allowed, in words for people; empty when there are none for it. Not for a listing.
  CQSText GetRefusedChange();
  // Why nobody can tell, in words for people; empty when there are none.
  CQSText GetDoubt();
  // Null when the analysis failed. Only those of a listing are complete.
  const _t_ModificationSummary* GetModSummary();
  const _t_DetailedModSummary* GetDetailedModSummary();
  // What changed outside pages, annotations and fields: "actions", "scripts", "layers" …
  miVector<const char*> GetDocumentChanges();

 private:
  struct Findings;
  class SignedRevision;
  bool analyse();
  std::unique_ptr<Findings> judge(_t_PDDoc* document, bool drawsWithoutBox,
                                  SignedRevision& signedRevision) const;
  void judgeViews(SignedRevision& signedRevision);

  _t_PDDoc* const m_document;
  const i64 m_revisionEOF;
  const modanalysis::Permissions m_permissions;
  std::optional<ModAnalysisResult> m_result;
  std::unique_ptr<Findings> m_findings;
  const char* m_doubt = "";
};
