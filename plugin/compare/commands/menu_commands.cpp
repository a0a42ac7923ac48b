// What gpMain does for the two menu commands that compare.
#include "plugin/compare/commands/compare_dialog.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/text/localised.h"
#include "plugin/model/signature/signature.h"

void CVerane::CompareDocuments() {
  CVeraneCompareParams params;
  CVeraneCompareDialog(params).RunModal("VeraneCompareDocuments", CVeraneCompareDialog::kLayout);
}

void CVerane::CompareSignedVersion(CVeraneSignature* signature) {
  if (!signature) return;
  CVeraneDocument* const document = signature->GetParentVeraneDoc();
  // Not by counting revisions: changes that aren't saved yet are differences too.
  if (!signature->ModifiedAfter()) return GetErrorHandler()->AlertUser(IDS_VERANEERR_VIEW, nullptr, nullptr);

  const CQSText title = document->GetNewTitle();
  CVeraneCompareParams params;
  params.SetDocA(document, CVeraneCompareParams::kAsItIs, title, localised(IDS_VERANEFRAG_CURVER));
  params.SetDocB(document, signature->GetDisplayedRevisionNum(), title, signature->GetStringRep());
  CVeraneCompareReport::Generate(params);
}
