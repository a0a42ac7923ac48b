/*
 * Looks up the plug-in's contexts for two host documents and enters them as A and B under fixed
 * titles; both lookups come before the first change, so a false answer leaves the parameters as
 * they were.
 */
#include "plugin/compare/commands/open_documents.h"

#include "plugin/core/verane.h"
#include "plugin/foundation/text/string_ids.h"

bool setDocuments(CVeraneCompareParams& params, _t_PDDoc* a, _t_PDDoc* b) {
  CVeraneDocument* const older = gpMain->GetDoc(a);
  CVeraneDocument* const newer = gpMain->GetDoc(b);
  if (!older || !newer) return false;
  CQSText titleA, titleB;
  titleA.set(IDS_COMPARE_DOCA);
  titleB.set(IDS_COMPARE_DOCB);
  params.SetDocA(older, CVeraneCompareParams::kAsItIs, titleA, nullptr);
  params.SetDocB(newer, CVeraneCompareParams::kAsItIs, titleB, nullptr);
  return true;
}
