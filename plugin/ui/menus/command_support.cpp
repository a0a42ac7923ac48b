/*
 * Answers what menu commands ask about the active document: whether an operation is allowed, and
 * which signatures are selected. Questions of rights go to gpMain. Those about the selection pass
 * through documentWithSelection, which may have the panel select again before the lists are read.
 */
#include "plugin/ui/menus/command_support.h"

#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"

bool isAllowedNow(u32 object, u32 operation, const CVeraneSignature* signature) {
  return gpMain->IsOperationAllowed(gpMain->GetCurrentDoc(), signature, object, operation);
}

bool isGrantedNow(u32 object, u32 operation, const CVeraneSignature* signature) {
  const auto grant = [](CVeraneDocument*, u32, u32) { return true; };
  return gpMain->IsOperationAllowed(gpMain->GetCurrentDoc(), signature, object, operation, grant);
}

// All windows share one selection, and the menu on a page borrows it. What the panel of the active document
// highlights is selected again afterwards.
static const CVeraneDocument* documentWithSelection() {
  const CVeraneDocument* const document = gpMain->GetCurrentDoc();
  SignaturesPanel* const panel = gpMain->GetPanel();
  // Only when neither list is there, so that a selection in place isn't replaced.
  if (document && panel && !document->GetActiveSigs() && !document->GetActiveDataSigs())
    panel->SelectAgain(document);
  return document;
}

miVector<CVeraneSignature*> activeSignatures() {
  const CVeraneDocument* const document = documentWithSelection();
  const CVeraneSignatureList* const clones = document ? document->GetActiveSigs() : nullptr;
  miVector<CVeraneSignature*> signatures;
  for (i32 i = 0; clones && i < clones->Size(); ++i) {
    // The clone's field is the key to the document's own object. A clone whose field isn't found
    // is left out.
    if (CVeraneSignature* own = document->FindSigField(clones->GetSig(i)->GetField()))
      signatures.push_back(own);
  }
  return signatures;
}

CVeraneSignature* onlyActiveSignature() {
  const miVector<CVeraneSignature*> signatures = activeSignatures();
  // Counts what was found, not what was selected: two clones, one of them without its field in the
  // document, count as one.
  return signatures.size() == 1 ? signatures.front() : nullptr;
}

bool hasActiveDataSignatures() {
  const CVeraneDocument* const document = documentWithSelection();
  const CVeraneDataSignatureRefList* const selected = document ? document->GetActiveDataSigs() : nullptr;
  return selected && !selected->empty();
}
