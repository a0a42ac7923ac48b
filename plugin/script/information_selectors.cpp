// What a document warns of, what a signature says about itself, and signatures over bytes that are no PDF
// document.
#include "plugin/core/exported_tables.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/script/members/js_handler.h"

namespace {

// One line for each kind of content that was counted when the document was certified. The same dictionary
// holds what the author says about them, which is no number.
CQSText describe(CCosDict legal) {
  CQSText text;
  if (legal.getType() == kCosDict) {
    legal.forEach([&](Atom kind, CCosObj count) {
      if (count.getType() != kCosInteger) return;
      CQSText line, number, name;
      line.set(IDS_VERANE_BRISVALETEXT);
      number.set(CCosInteger(count).value());
      name.set(hostCore_AtomGetString(kind));
      line.replace("%d", number);
      line.replace("%s", name);
      text += line;
    });
  }
  if (text.isEmpty()) text.set(IDS_VERANE_BRISVALE_NOBADELEMENT);
  return text;
}

// The document may have no pages. When it is closed there is nothing to say.
void VeraneBrisvaleShowImpl(_t_CosDoc* document) {
  const CCosDict catalog = guard([&] { return CCosDoc(document).getRoot(); }, fail(CCosObj()));
  if (catalog.getType() != kCosDict) return;
  gpMain->GetErrorHandler()->AlertUser(describe(catalog.get(Legal_K)), nullptr, nullptr);
}

void VeraneFillSigInfoImpl(CosObj sigDict, _t_QSCabinet* info) {
  if (info) CVeraneJSHandler::SigInfoFillCabFromDict(sigDict, info);
}

// --- signatures over bytes ---

constexpr i32 kBadArgument = -1;
constexpr i32 kNoHandler = -2;

i32 VeraneDataSigSignNewImpl(_t_VeraneDataBufferSigNewParamsRec* params, CVeraneHandler** chosen,
                             void** data) {
  if (!params || !params->errorText || !chosen || !data) return kBadArgument;
  if (params->ui <= 0) {
    CQSText reason;
    reason.set("Operation requires UI");
    hostQSExtra_TextCopy(params->errorText, reason);
    return kNoHandler;
  }
  CVeraneHandler* handler = CVeraneJSHandler::GetHandler(params->script, params->handlerKey, nullptr, true);
  if (!handler || !handler->CanSignDataBuffer()) {
    miGetQSText(IDS_VERANEERR_NOHANDSIGN, params->errorText);
    return kNoHandler;
  }
  params->handlerKey = handler->GetKey();
  const i32 result = handler->DataBufferSigSignNew(params, data);
  *chosen = handler;
  return result;
}

// The handler may have gone since it began.
i32 VeraneDataSigSignFinishImpl(CVeraneHandler* handler, void* data, _t_VeraneDataParamsRec* params) {
  if (!data || !gpMain->IsRegistered(handler)) return kBadArgument;
  return handler->DataBufferSigSignFinish(data, params);
}

i32 VeraneDataSigValidateImpl(_t_VeraneDataBufferSigValidateParamsRec* params, _t_QSCabinet* result) {
  if (!params || !params->errorText || !params->required) return kBadArgument;
  CVeraneHandler* handler =
      CVeraneJSHandler::GetHandler(params->script, params->handlerKey, nullptr, params->ui > 0);
  if (!handler || !handler->CanValidateDataBuffer()) {
    miGetQSText(IDS_VERANEERR_NOHANDVALIDATE, params->errorText);
    return kNoHandler;
  }
  params->handlerKey = handler->GetKey();
  const i32 status = handler->DataBufferSigValidate(params, result);
  if (params->sigInfo) CVeraneJSHandler::SigInfoObjectPopulate(params->sigInfo, result);
  return status;
}

const Selectors selectors{selector<hostVeranePriv_BrisvaleShow, VeraneBrisvaleShowImpl>(),
                          selector<hostVeranePriv_FillSigInfo, VeraneFillSigInfoImpl>(),
                          selector<hostVeranePriv_DataSigSignNew, VeraneDataSigSignNewImpl>(),
                          selector<hostVeranePriv_DataSigSignFinish, VeraneDataSigSignFinishImpl>(),
                          selector<hostVeranePriv_DataSigValidate, VeraneDataSigValidateImpl>()};

}  // namespace
