#include "plugin/model/workflow/field_signing.h"

#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/workflow/certifying_workflow.h"

void signExistingField(CVeraneSignature* signature, CVeraneHandler* handler) {
  CVeraneSigningWorkflow workflow(signature->GetParentVeraneDoc());
  if (workflow.PrepareSign(signature, handler, nullptr, nullptr, nullptr, nullptr, true))
    workflow.BeginSign();
}

static void certify(CVeraneSignature* signature, VRMDPType level, CVeraneHandler* handler = nullptr) {
  CVeraneCertifySigningWorkflow workflow(signature->GetParentVeraneDoc());
  if (workflow.PrepareDoc(signature, level) &&
      workflow.PrepareSign(signature, handler, nullptr, nullptr, nullptr, nullptr, true))
    workflow.BeginSign();
}

void signOrCertify(CVeraneSignature* signature) {
  CVeraneDocument* document = signature->GetParentVeraneDoc();
  if (document->IsSigned()) return signExistingField(signature);

  // Inside a web browser documents are only signed.
  const bool mayCertify = !document->IsExternal();
  if (mayCertify) {
    const CVeraneSignature::SeedValueSigType wanted = signature->GetSeedValueSigType();
    if (wanted.type == CVeraneSignature::kOrdinarySignature) return signExistingField(signature);
    if (wanted.type == CVeraneSignature::kCertifyingSignature)
      return certify(signature, static_cast<VRMDPType>(wanted.level));
  }
  // Only the offer to certify depends on the handler: signing asks again for one that is missing.
  CVeraneHandler* handler = signature->GetSignHandler(true, nullptr);
  if (!handler && mayCertify) return;
  SigningDialogs* dialogs = gpMain->GetDialogs();
  if (!dialogs) hostCore_Raise(kErrNotAvailable);
  switch (dialogs->ChooseFirstSignature(mayCertify, handler)) {
    case SigningDialogs::kCancel:
      return;
    case SigningDialogs::kSign:
      return signExistingField(signature, handler);
    case SigningDialogs::kCertify:
      if (dialogs->ExplainCertifying()) certify(signature, kMDPNotCertified, handler);
  }
}
