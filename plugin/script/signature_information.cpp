#include "host/api/core.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/atoms.h"
#include "plugin/foundation/cabinet_cos.h"
#include "plugin/foundation/cos_object.h"
#include "plugin/mdp/doc_mdp.h"
#include "plugin/script/js_handler.h"

void CVeraneJSHandler::SigInfoFillCabFromDict(CosObj sigDict, _t_QSCabinet* cabinet) {
  const CCosDict signature = sigDict;
  if (signature.getType() != kCosDict) return;
  CQSCabRef info = cabinet;
  const auto copyText = [&](const char* key, Atom entry, CosType type) {
    const CCosObj value = signature.get(entry);
    if (value.getType() == type) info.putText(key, CQSText(value));
  };

  copyText("name", Name_K, kCosString);
  copyText("location", Location_K, kCosString);
  copyText("reason", Reason_K, kCosString);
  copyText("handlerName", Filter_K, kCosName);
  const CCosName filter = signature.get(Filter_K);
  if (const CVeraneHandler* handler =
          filter.getType() == kCosName ? gpMain->GetHandler(filter.value()) : nullptr) {
    info.setText("handlerUIName", handler->GetName());
    info.setText("handlerUserName", handler->GetName());
  }
  copyText("subFilter", SubFilter_K, kCosName);
  copyText("date", M_K, kCosString);
  copyText("contactInfo", ContactInfo_K, kCosString);
  if (const CCosObj build = signature.get(Prop_Build_K); build.getType() == kCosDict)
    info.putCab("buildInfo", CCabCos::ReadFromCos(build));

  static constexpr const char* kLevels[] = {"allowAll", "allowNone", "default", "defaultAndComments"};
  if (const VRMDPType level = CDocMDPHandler::GetMDPType(signature);
      level >= kMDPAllChanges && level <= kMDPComments) {
    CQSText text;
    text.set(kLevels[level]);
    info.putText("mdp", std::move(text));
  }

  static constexpr const char* kChanges[] = {"numPagesAltered", "numFieldsAltered", "numFieldsFilledIn"};
  const CCosArray changes = signature.get(Changes_K);
  if (changes.getType() != kCosArray || changes.size() < std::ssize(kChanges)) return;
  for (i32 i = 0; i < std::ssize(kChanges); ++i)
    if (const CCosInteger count = changes.get(i); count.getType() == kCosInteger)
      info.setInt32(kChanges[i], count.value());
}

// The getters come with the other script members.
void CVeraneJSHandler::SigInfoObjectPopulate(_s_JVObjectRec*, const _t_QSCabinet*) {
  hostCore_Raise(kErrNotAvailable);
}
