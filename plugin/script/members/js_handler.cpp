#include "plugin/script/members/js_handler.h"

#include "plugin/script/members/fdf_members.h"
#include "plugin/script/members/field_members.h"

CVeraneJSHandler::CVeraneJSHandler() : CVeraneBase(isFirstInstance<CVeraneJSHandler>()) {
  if (!IsValid()) return;
  // Nothing of ours lives in the context itself.
  hostJV_RegisterContextProcs([](_s_JVContextRec*, void*) -> HostBool { return 1; },
                              [](_s_JVContextRec*, void*) {}, nullptr);
}

static void AddFieldMethods(_s_JVContextRec*, _s_JVObjectRec* object) {
  hostJV_ObjectSetPreciseCallProc(object, "signatureValidate", method<validateField>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureSign", method<signField>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureInfo", method<describeField>);
}

static void AddFDFMethods(_s_JVContextRec*, _s_JVObjectRec* object) {
  hostJV_ObjectSetPreciseGetProc(object, "isSigned", getter<isFdfSigned>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureSign", method<signFdf>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureValidate", method<validateFdf>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureClear", method<clearFdf>);
}

void CVeraneJSHandler::RegisterClientJVObjects() const {
  hostJV_RegisterClientObject(AddFieldMethods, "Field", nullptr);
  hostJV_RegisterClientObject(AddFDFMethods, "FDF", nullptr);
}
