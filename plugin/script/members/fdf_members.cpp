#include "plugin/script/members/fdf_members.h"

#include "plugin/core/error_context.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/script/conversions/cabinet_objects.h"
#include "plugin/script/members/handler_choice.h"
#include "plugin/script/members/js_handler.h"

namespace {

void requireLiving(const MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
}

_t_CosDoc* documentOf(const MemberCall& call) {
  requireLiving(call);
  auto* const document = static_cast<_t_CosDoc*>(call.object.getPrivateData("CosDoc"));
  if (!document || CCosDoc(document).getRoot().getType() != kCosDict) refuse(kScriptDeadObject);
  return document;
}
// Its /Sig is the signature.
CCosDict rootOf(const MemberCall& call) { return CCosDoc(documentOf(call)).getRoot(); }

// Ends the call when the handler didn't do it.
void checkAnswer(i32 answer, const CQSText& reason) {
  if (answer == -1) refuse(kScriptFailed, "Parameter error");
  if (answer < 0 && reason.isEmpty()) refuse(kScriptFailed, "Unknown exception");
  if (answer < 0) refuse(kScriptFailed, reason);
}

}  // namespace

void signFdf(MemberCall& call) {
  requireLiving(call);
  requirePrivilege();
  _t_VeraneCosDocSigParamsRec params;
  params.fdf = documentOf(call);
  if (rootOf(call).known(Sig_K)) refuse(kScriptFailed, "Data file is already signed");

  _s_JVObjectRec* info = nullptr;
  call.parse({{"oSig", kArgObject, 0, 0, &params.handler},
              {"oInfo", kArgObject, 0, 1, &info},
              {"nUI", kArgNumber, 1, 1, &params.ui},
              {"cUISignTitle", kArgText, 0, 1, &params.title},
              {"cUISelectMsg", kArgText, 0, 1, &params.message}});
  params.handlerKey = handlerName(params.handler);
  const CVeraneHandler* const handler = gpMain->GetHandler(params.handlerKey);
  if (!handler) refuse(kScriptBadArgument, kNoHandlerNamed);
  if (!handler->CanSignCosDoc()) refuse(kScriptFailed, kUnsupported);

  const FreshErrorContext errorContext(CVeraneErrorHandler::kSigning);
  const CQSCab information = info ? JVObject2QSCab(info) : CQSCab(nullptr);
  params.info = information;
  const i32 answer = handler->CosDocSigSign(&params);
  checkAnswer(answer, CQSText::own(params.error));
  call.result = answer == 1;
}

void validateFdf(MemberCall& call) {
  _t_VeraneCosDocSigParamsRec params;
  params.fdf = documentOf(call);
  CQSCab info;
  const CCosObj signature = rootOf(call).get(Sig_K);
  if (signature.getType() == kCosDict && CCosDict(signature).known(Contents_K)) {
    CVeraneJSHandler::SigInfoFillCabFromDict(signature, info);
    const CCosName filter = CCosDict(signature).get(Filter_K);
    const VerifyingHandler chosen =
        chooseVerifyingHandler(call, filter.getType() == kCosName ? filter.value() : kNoAtom);
    if (!chosen.handler->CanValidateCosDoc()) refuse(kScriptFailed, kUnsupported);

    const FreshErrorContext errorContext(CVeraneErrorHandler::kVerifying);
    params.handlerKey = chosen.key;
    params.handler = chosen.object;
    params.ui = chosen.allowUI;
    const i32 answer = chosen.handler->CosDocSigValidate(&params, info);
    checkAnswer(answer, CQSText(info.getText("statusText")));
    // An error of the host in the handler; without a status the signature would look like none.
    refuseWithLog();
  } else if (rootOf(call).known(Sig_K)) {
    CQSText text;
    text.set(IDS_STATUS_BLANK);
    info.setInt32("status", kSigBlank);
    info.putText("statusText", std::move(text));
  }

  _s_JVObjectRec* const object = CVeraneJSHandler::SigInfoCreate(call.object.context(), info);
  if (!object) refuse(kScriptNoResultObject);
  call.result = object;
}

void clearFdf(MemberCall& call) {
  requireLiving(call);
  requirePrivilege();
  const CCosDict root = rootOf(call);
  if (root.known(Sig_K)) root.remove(Sig_K);
  call.result = !root.known(Sig_K);
}

void isFdfSigned(MemberCall& call) { call.result = rootOf(call).known(Sig_K); }
