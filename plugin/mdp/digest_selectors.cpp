// Signature references and digests, as other plug-ins have them made. Failures are answers here, and nothing
// is shown.
#include "host/api/verane.h"
#include "plugin/core/exported_tables.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/text/text.h"
#include "plugin/mdp/digest/checksum.h"
#include "plugin/mdp/digest/object_digest.h"
#include "plugin/mdp/references/signature_reference.h"

namespace {

constexpr i32 kBadArgument = -1;
constexpr i32 kFailed = CSigRefHandler::kError;

void reportText(_t_VRSigRefDictErrParamsRec* report, const CQSText& text) {
  if (report && report->text && text) hostQSExtra_TextCopy(report->text, text);
}

// One step in the life of a signature reference, done by the handler of its method for that document.
template <class Step>
i32 runStep(Atom method, CosObj sigDict, _t_VRSigRefDictErrParamsRec* report, Step step) {
  CSigRefHandler* handler = gpMain->SigRefGetHandler(method);
  if (handler) handler = handler->GetHandler(sigDict);
  if (!handler) return 0;
  return guard(
      [&] {
        const i32 result = step(handler);
        if (result == kFailed && report) {
          report->code = handler->errorCode();
          reportText(report, handler->errorText());
        }
        return result;
      },
      [&](const HostError& error) {
        char message[1024];
        CQSText text;
        text.set(hostQuenSupport_GetErrorString(error.code, message, sizeof message), CQSText::kPlatform);
        reportText(report, text);
        return kFailed;
      });
}

i32 VeraneNewSigRefDictImpl(const _t_VRSigRefDictParamsRec* params, _t_VRSigRefDictErrParamsRec* report) {
  if (!params) return 0;
  return runStep(params->method, params->sigDict, report, [&](CSigRefHandler* handler) {
    return handler->New(params->doc, params->data, params->sigDict, params->params, params->indirect);
  });
}

i32 VeraneCommitSigRefDictImpl(Atom method, CosObj sigDict, CosObj* refDict) {
  return runStep(method, sigDict, nullptr,
                 [&](CSigRefHandler* handler) { return handler->Commit(sigDict, refDict); });
}

i32 VeraneFinishSigRefDictImpl(Atom method, CosObj sigDict, CosObj refDict,
                               _t_VRSigRefDictErrParamsRec* report) {
  return runStep(method, sigDict, report,
                 [&](CSigRefHandler* handler) { return handler->Finish(sigDict, refDict); });
}

i32 VeraneVerifySigRefDictImpl(Atom method, CosObj sigDict, CosObj refDict,
                               _t_VRSigRefDictErrParamsRec* report) {
  return runStep(method, sigDict, report, [&](CSigRefHandler* handler) {
    const i32 result = handler->Verify(sigDict, refDict);
    if (result == 0 && !handler->refusedChange().isEmpty()) reportText(report, handler->refusedChange());
    return result;
  });
}

i32 VeraneClearSigRefDictImpl(Atom method, CosObj sigDict, CosObj refDict) {
  return runStep(method, sigDict, nullptr,
                 [&](CSigRefHandler* handler) { return handler->Clear(sigDict, refDict); });
}

CosObj stringOf(const HashRec& digest, CCosDoc document) {
  return document.newString({reinterpret_cast<const char*>(digest.digest()), digest.length()});
}

CosObj VeraneSelectiveHashImpl(_t_PDDoc* document, Callback<VRSelectiveHashProc> isPart, void* data) {
  return guard(
      [&] {
        const CCosDoc objects = hostPDModel_DocGetCosDoc(document);
        return stringOf(CVeraneHash(document, HashType::kMD5, isPart, data).HashPDDoc(), objects);
      },
      [](const HostError& error) -> CosObj {
        if (error.code == kErrDataNotThere || CVeraneHash::IsYourError(error.code)) throw error;
        return {};
      });
}

CosObj VeraneObjHashImpl(CosObj object, Callback<VRSelectiveHashProc> isPart, void* data) {
  return guard(
      [&]() -> CosObj {
        const CCosDoc document(object);
        return stringOf(CVeraneHash(document.getPDDoc(), HashType::kMD5, isPart, data).HashObj(object),
                        document);
      },
      [](const HostError& error) -> CosObj {
        logError(IDS_VERANEERR_HFT, error.code);
        if (error.code == kErrDataNotThere) hostCore_Raise(error.code);
        return {};
      });
}

i32 VeraneDataDigestImpl(i32 method, _t_VeraneDataParamsRec* params) {
  constexpr u32 kTooLong = 65536;
  if (!params || params->length >= kTooLong || (!params->data && params->length)) return kBadArgument;
  if (method != kDigestMD5 && method != kDigestSHA1) return kBadArgument;
  return guard(
      [&] {
        Checksum checksum(static_cast<VRDigestMethod>(method));
        checksum.update(params->data, params->length);
        auto* digest = static_cast<u8*>(QSSureMalloc(checksum.length()));
        checksum.finish(digest);
        params->digest = digest;
        params->digestLength = checksum.length();
        return 1;
      },
      fail(kFailed));
}

const Selectors selectors{selector<hostVerane_NewSigRefDict, VeraneNewSigRefDictImpl>(),
                          selector<hostVerane_CommitSigRefDict, VeraneCommitSigRefDictImpl>(),
                          selector<hostVerane_FinishSigRefDict, VeraneFinishSigRefDictImpl>(),
                          selector<hostVerane_VerifySigRefDict, VeraneVerifySigRefDictImpl>(),
                          selector<hostVerane_ClearSigRefDict, VeraneClearSigRefDictImpl>(),
                          selector<hostVeranePriv_GetSelectiveHashVersion, CVeraneHash::GetVersion>(),
                          selector<hostVeranePriv_SelectiveHash, VeraneSelectiveHashImpl>(),
                          selector<hostVeranePriv_ObjHash, VeraneObjHashImpl>(),
                          selector<hostVeranePriv_DataDigest, VeraneDataDigestImpl>()};

}  // namespace
