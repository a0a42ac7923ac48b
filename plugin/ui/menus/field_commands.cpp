/*
 * Carries out menu commands for the selected signatures: showing the signed version, clearing,
 * deleting, validating, showing properties and going to the field. The Compute methods apply the
 * same tests to the selection that the Execute methods use to pick their fields. Commands for
 * several gather the fields before they touch one; commands for a single signature rely on
 * ComputeEnabled having found exactly one.
 */
#include "plugin/ui/menus/field_commands.h"

#include <algorithm>

#include "plugin/core/handler.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/model/workflow/verify_workflow.h"
#include "plugin/ui/menus/command_support.h"

namespace {

// Accepts null, as onlyActiveSignature may answer it. mayClear and mayDeleteField don't, and get
// their signatures from lists without nulls.
bool isSigned(const CVeraneSignature* signature) { return signature && signature->IsSigned(); }

bool mayClear(const CVeraneSignature* signature) {
  return signature->IsSigned() && isAllowedNow(kPermSignatureField, kPermSignOrClear, signature);
}

bool hasSignedVersion(const CVeraneSignature* signature) {
  // isSigned has to come first, since it also keeps null away from the question about the parent.
  return isSigned(signature) && !signature->GetParentVeraneDoc()->IsExternal();
}

// Answers fields instead of signatures because a field can still be looked up after its signature
// object is gone.
miVector<CosObj> activeFields(bool (*isWanted)(const CVeraneSignature*)) {
  miVector<CosObj> fields;
  for (const CVeraneSignature* signature : activeSignatures()) {
    if (isWanted(signature)) fields.push_back(signature->GetField());
  }
  return fields;
}

// What is done to one of them may drop the objects of others, so each is looked up in its turn.
template <class Act>
void forEachField(const CVeraneDocument* document, const miVector<CosObj>& fields, Act act) {
  for (const CosObj field : fields) {
    if (CVeraneSignature* signature = document->FindSigField(field)) act(signature);
  }
}

}  // namespace

// --- the signed version ---

bool CVeraneRollbackMenuItem::ComputeEnabled() { return hasSignedVersion(onlyActiveSignature()); }

// A version that gets no window is discarded where it is made.
void CVeraneRollbackMenuItem::Execute() {
  runAndReport([signature = onlyActiveSignature()] {
    // Without changes after the signing there is no different version to show, so the user gets a
    // message instead.
    if (signature->ModifiedAfter()) {
      signature->GenerateSignedDocVersion();
    } else {
      tellUser(IDS_VERANEERR_VIEW, nullptr);
    }
  });
}

bool CVeraneRollbackAndCompareMenuItem::ComputeEnabled() { return hasSignedVersion(onlyActiveSignature()); }

void CVeraneRollbackAndCompareMenuItem::Execute() {
  runAndReport([] { gpMain->CompareSignedVersion(onlyActiveSignature()); });
}

// --- clearing and deleting ---

bool CVeraneClearMenuItem::ComputeVisible() { return std::ranges::any_of(activeSignatures(), mayClear); }

void CVeraneClearMenuItem::Execute() {
  runAndReport([] {
    forEachField(gpMain->GetCurrentDoc(), activeFields(mayClear),
                 [](CVeraneSignature* signature) { signature->ClearField(0); });
  });
}

bool mayDeleteField(const CVeraneSignature* signature) {
  // Asks about the signature's own document, not the active one as isAllowedNow does, so it also
  // holds for fields of another document.
  CVeraneDocument* const document = signature->GetParentVeraneDoc();
  return !document->IsExternal() &&
         gpMain->IsOperationAllowed(document, signature, kPermSignatureField, kPermDelete);
}

void deleteSignatureFields(CVeraneDocument* document, const miVector<CosObj>& fields) {
  runAndReport([&] {
    forEachField(document, fields, [](CVeraneSignature* signature) {
      // Tested again for each field just before it goes, so a caller may pass unfiltered fields;
      // those that may not be deleted are passed over silently.
      if (mayDeleteField(signature)) signature->DeleteField();
    });
  });
}

bool CVeraneDeleteFieldMenuItem::ComputeEnabled() {
  return std::ranges::any_of(activeSignatures(), mayDeleteField);
}

void CVeraneDeleteFieldMenuItem::Execute() {
  deleteSignatureFields(gpMain->GetCurrentDoc(), activeFields(mayDeleteField));
}

// --- verifying ---

bool CVeraneVerifyMenuItem::ComputeEnabled() { return std::ranges::any_of(activeSignatures(), isSigned); }

// Nobody wants the same questions for each of several.
void CVeraneVerifyMenuItem::Execute() {
  runAndReport([document = gpMain->GetCurrentDoc()] {
    // Settled before the loop, as verifying may change the selection. It goes by what is selected,
    // not by what is signed: of two selected with one signed, that one is verified without
    // questions.
    const bool allowUI = onlyActiveSignature();
    forEachField(document, activeFields(isSigned), [&](CVeraneSignature* signature) {
      CVeraneBasicVerifyWorkflow(document, signature, allowUI).BeginVerify();
    });
  });
}

bool CVeraneDataSigVerifyItem::ComputeEnabled() { return hasActiveDataSignatures(); }

// The XFA extension may answer at once, and the selection changes with its list.
void CVeraneDataSigVerifyItem::Execute() {
  const CVeraneDocument* const document = gpMain->GetCurrentDoc();
  // A copy, so that the loop doesn't run over a list that changes under it.
  const CVeraneDataSignatureRefList selected = *document->GetActiveDataSigs();
  for (const CVeraneDataSignature* signature : selected) {
    // The list is fetched anew each time, and a signature that has dropped out of it is skipped
    // without its pointer being used.
    if (DataSigListHasSig(document->GetActiveDataSigs(), signature)) signature->Verify(true);
  }
}

// --- what the handler shows ---

void showSignatureProperties(CVeraneSignature* signature) {
  runAndReport([&] { signature->Properties(nullptr); });
}

bool CVeranePropertiesMenuItem::ComputeEnabled() {
  const CVeraneSignature* const signature = onlyActiveSignature();
  return isSigned(signature) && signature->HasHandler(false);
}

void CVeranePropertiesMenuItem::Execute() { showSignatureProperties(onlyActiveSignature()); }

bool CVeraneDisclaimerMenuItem::ComputeEnabled() {
  const CVeraneSignature* const signature = onlyActiveSignature();
  // Only a document's certifying signature gets this far; without a handler for its value the item
  // is disabled.
  if (!signature || !signature->IsDocAuthSig()) return false;
  const CVeraneHandler* const handler = signature->GetSignatureValue()->GetHandler(false, nullptr);
  return handler && handler->CanLegalInfo();
}

void CVeraneDisclaimerMenuItem::Execute() {
  // Looked up again here, so it rests on the selection still being the single signature that
  // ComputeEnabled saw.
  runAndReport([] { onlyActiveSignature()->LegalInfo(nullptr); });
}

// --- going there ---

bool CVeraneGoToFieldItem::ComputeEnabled() {
  const CVeraneSignature* const signature = onlyActiveSignature();
  // An invisible signature has no place on a page to go to.
  return signature && !signature->IsInvisible();
}

void CVeraneGoToFieldItem::Execute() {
  onlyActiveSignature()->FocusPageView();
  // Asks for the real right, not isGrantedNow, because the text must tell a user who may not sign
  // something else than one who may.
  tellUser(isAllowedNow(kPermSignatureField, kPermSignOrClear)
               ? IDS_VERANE_SIGNDOCUMENT_SIGNONEEXISTINGSIGINSTRUCTION
               : IDS_VERANE_SIGNDOCUMENT_SIGNONEEXISTINGSIGINSTRUCTIONNOSIGNRIGHTS,
           "VERANE:SignOneExistingSigQVAlert");
}
