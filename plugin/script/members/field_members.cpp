#include "plugin/script/members/field_members.h"

#include "host/api/optional.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/model/workflow/certifying_workflow.h"
#include "plugin/model/workflow/verify_workflow.h"
#include "plugin/script/members/handler_choice.h"
#include "plugin/script/members/js_handler.h"
#include "plugin/script/members/levels.h"

namespace {

// Some scripts of documents may sign where the host's maker has unlocked features.
bool maySign() { return isPrivileged() || (gFeatHFT && hostFeat_TestFeaturesEnabled()); }

// Without a user to ask, the document must have a place to be saved at that scripts may write to.
void checkPlace(const CVeraneDocument& document, const CQSPathName& path) {
  if (path && !hostJV_CheckSavePath(path.fileSys(), path, "pdf"))
    refuse(kScriptNotAllowed, "cDIPath must name a .pdf file in a folder that exists and can be written to");
  if (path.isLocalPath() && (document.IsExternal() || document.IsOLE()))
    refuse(kScriptBadArgument, "cDIPath can't be used: the document belongs to another program");
  if (!path.isLocalPath() && document.IsTemp())
    refuse(kScriptBadArgument, "cDIPath must say where to save, as the document has no file of its own");
}

// The level to certify at; kMDPAllChanges for an ordinary signature. The author of the field decides before
// the script does, but only the first signature can certify.
VRMDPType levelFor(CVeraneSignature& signature, _s_JVObjectRec* info) {
  const CVeraneSignature::SeedValueSigType seed = signature.GetSeedValueSigType();
  const bool isTooLate =
      seed.type == CVeraneSignature::kCertifyingSignature && signature.GetParentVeraneDoc()->IsSigned();
  if (seed.type != CVeraneSignature::kAnySignature && !isTooLate)
    return seed.level >= kMDPNoChanges && seed.level <= kMDPComments ? VRMDPType(seed.level) : kMDPAllChanges;
  if (!info) return kMDPAllChanges;
  const CJV::Val wanted = CJV::ObjectRef(info)["mdp"];
  if (wanted.isUndefined()) return kMDPAllChanges;
  return levelNamed(std::string(wanted), "Signature Info Property mdp");
}

[[noreturn]] void refuseField(CVeraneSignature& signature, const std::string& reason) {
  const std::string name = hostQSExtra_TextGetEncoded(signature.GetSigName(), kPlatformEncoding);
  refuse(kScriptFailed, "The field " + name + " can't be signed: " + reason + ".");
}

// The host's error for it names neither the field nor its seed value.
void checkSeedValue(CVeraneSignature& signature) {
  guard([&] { signature.GetSigSeedValue(); },
        [&](const HostError& error) {
          if (error.code == kErrNotDict) refuseField(signature, "its seed value is no dictionary");
          if (error.code == kErrNotName)
            refuseField(signature, "its seed value has an entry of the wrong type");
          throw error;
        });
}

void checkRequiredHandler(CVeraneSignature& signature) {
  const CVeraneSignature::SeedValueFilter author = signature.GetSeedValueFilter();
  if (!author.filterRequired || gpMain->GetHandler(author.filter)) return;
  const std::string name = hostCore_AtomGetString(author.filter);
  refuseField(signature, "its seed value requires the signature handler " + name + ", which isn't installed");
}

}  // namespace

void signField(MemberCall& call) {
  if (!maySign()) refuseUnprivileged();
  CVeraneSignature* const signature = requireSignature(call.object);
  if (signature->IsSigned()) refuse(kScriptFailed, "Field is already signed");
  CVeraneDocument* const document = signature->GetParentVeraneDoc();
  if (!gpMain->IsOperationAllowed(document, signature, kPermSignatureField, kPermSignOrClear))
    refuse(kScriptFailed, "Operation not permitted");

  _s_JVObjectRec *signer = nullptr, *info = nullptr;
  const char* place = nullptr;
  HostBool allowUI = 0;
  _t_QSTextRec* attestation = nullptr;
  call.parse({{"oSig", kArgObject, 0, 1, &signer},
              {"oInfo", kArgObject, 0, 1, &info},
              {"cDIPath", kArgString, 0, 1, &place},
              {"bUI", kArgBoolean, 0, 1, &allowUI},
              {"cLegalAttest", kArgText, 0, 1, &attestation}});

  checkSeedValue(*signature);
  // A user is offered to look for it.
  if (!allowUI) checkRequiredHandler(*signature);
  CVeraneHandler* const handler = CVeraneJSHandler::GetHandler(signer, kNoAtom, signature, allowUI);
  if (!handler && signer) refuse(kScriptBadArgument, kNoHandlerNamed);
  if (!handler) {
    call.result = false;
    return;
  }
  if (!handler->CanSign()) refuse(kScriptFailed, kUnsupported);

  const CQSPathName path(place, true);
  // Else the document would be signed where it is.
  if (place && *place && !path) refuse(kScriptBadArgument, "cDIPath is no path");
  if (!allowUI) checkPlace(*document, path);
  if (signature->IsInvisible() && !gpMain->GetPrefs()->getBool("Verane:AllowInvisibleSig", true))
    refuse(kScriptFailed, "Creation of invisible signatures is not permitted");

  const VRMDPType level = levelFor(*signature, info);
  if (level > kMDPNoChanges && !gBrisvalePrivHFT)
    refuse(kScriptFailed, "Brisvale Scrubber Plug-in not available");

  const auto signWith = [&](CVeraneSigningWorkflow& workflow) {
    return workflow.PrepareSign(signature, handler, path, path.fileSys(), signer, info, allowUI) &&
           workflow.BeginSign();
  };
  bool isSigned = false;
  if (level == kMDPAllChanges) {
    CVeraneSigningWorkflow workflow(document);
    isSigned = signWith(workflow);
  } else {
    const CQSText words(attestation);
    CVeraneJSCertifyWorkflow workflow(document, level, false, words.getString());
    isSigned = workflow.PrepareDoc(signature, kMDPNotCertified) && signWith(workflow);
  }
  if (!isSigned) refuseWithLog();
  call.result = isSigned;
}

void validateField(MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
  CVeraneSignature* const signature = FieldObjGetVeraneSignature(call.object);
  if (!signature || !signature->IsSigned()) {
    call.result = signature ? i32{kSigBlank} : -1;
    return;
  }

  CVeraneSignatureFieldValue* const value = signature->GetSignatureValue();
  const VerifyingHandler chosen = chooseVerifyingHandler(call, value ? value->GetFilter() : kNoAtom);
  if (!chosen.handler->CanValidateSig(signature)) refuse(kScriptFailed, kUnsupported);

  CVeraneBasicVerifyWorkflow workflow(signature->GetParentVeraneDoc(), signature, chosen.allowUI,
                                      chosen.handler, chosen.object, chosen.key);
  const bool isVerified = workflow.BeginVerify();
  if (!isVerified) refuseWithLog();
  call.result = i32{isVerified ? signature->GetStatus() : kSigNotValidated};
}

void describeField(MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
  CVeraneSignature* const signature = FieldObjGetVeraneSignature(call.object);
  CVeraneHandler* handler = nullptr;
  if (signature && signature->IsSigned()) {
    _s_JVObjectRec* named = nullptr;
    call.parse({{"oSig", kArgObject, 0, 1, &named}});
    if (named) handler = CVeraneJSHandler::GetHandler(named, kNoAtom, nullptr, false);
    CVeraneSignatureFieldValue* const value = signature->GetSignatureValue();
    if (!handler && value) handler = value->GetHandler(false, nullptr);
  }

  const CQSCab info;
  CVeraneJSHandler::SigInfoFillCabFromField(info, signature);
  _s_JVObjectRec* const object = CVeraneJSHandler::SigInfoCreate(call.object.context(), info);
  hostJV_ObjectPrepareResult(object);
  if (!object) refuse(kScriptNoResultObject);
  if (handler && handler->CanGetSigInfo()) handler->GetSigInfo(signature, handler->GetKey(), object);
  call.result = object;
}
