#include "plugin/script/members/js_handler.h"

#include "plugin/core/verane.h"
#include "plugin/script/members/document_members.h"
#include "plugin/script/members/fdf_members.h"
#include "plugin/script/members/field_members.h"
#include "plugin/script/members/lock_members.h"
#include "plugin/script/members/modification_members.h"
#include "plugin/script/members/seed_value_members.h"
#include "plugin/script/members/setting_members.h"

CVeraneJSHandler::CVeraneJSHandler() : CVeraneBase(isFirstInstance<CVeraneJSHandler>()) {
  if (!IsValid()) return;
  // Nothing of ours lives in the context itself.
  hostJV_RegisterContextProcs([](_s_JVContextRec*, void*) -> HostBool { return 1; },
                              [](_s_JVContextRec*, void*) {}, nullptr);
}

static void AddSecurityMethods(_s_JVContextRec*, _s_JVObjectRec* object) {
  hostJV_ObjectSetPreciseGetProc(object, "validateSignaturesOnOpen", getter<getAutoValidate>);
  hostJV_ObjectSetPreciseSetProc(object, "validateSignaturesOnOpen", setter<setAutoValidate>);
  CVerane::AddCompareMember(object);
}

static void AddFieldMethods(_s_JVContextRec*, _s_JVObjectRec* object) {
  hostJV_ObjectSetPreciseCallProc(object, "signatureValidate", method<validateField>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureSign", method<signField>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureInfo", method<describeField>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureGetModifications", method<listModifications>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureGetSeedValue", method<getSeedValue>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureSetSeedValue", method<setSeedValue>);
  hostJV_ObjectSetPreciseCallProc(object, "setLock", method<setLock>);
  hostJV_ObjectSetPreciseCallProc(object, "getLock", method<getLock>);
}

static void AddDocMethods(_s_JVContextRec*, _s_JVObjectRec* object) {
  hostJV_ObjectSetPreciseGetProc(object, "permStatusReady", getter<isPermStatusReady>);
  hostJV_ObjectSetPreciseCallProc(object, "flattenPages", method<flattenPages>);
  hostJV_ObjectSetPreciseCallProc(object, "getLegalWarnings", method<getLegalWarnings>);
}

static void AddAppMethods(_s_JVContextRec*, _s_JVObjectRec* object) {
  CVerane::AddCompareMember(object);
  hostJV_ObjectSetPreciseCallProc(object, "DisablePermEnforcement", method<disablePermEnforcement>);
  hostJV_ObjectSetPreciseCallProc(object, "EnablePermEnforcement", method<enablePermEnforcement>);
}

static void AddFDFMethods(_s_JVContextRec*, _s_JVObjectRec* object) {
  hostJV_ObjectSetPreciseGetProc(object, "isSigned", getter<isFdfSigned>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureSign", method<signFdf>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureValidate", method<validateFdf>);
  hostJV_ObjectSetPreciseCallProc(object, "signatureClear", method<clearFdf>);
}

void CVeraneJSHandler::RegisterClientJVObjects() const {
  hostJV_RegisterClientObject(AddSecurityMethods, "Security", nullptr);
  hostJV_RegisterClientObject(AddFieldMethods, "Field", nullptr);
  hostJV_RegisterClientObject(AddDocMethods, "Doc", nullptr);
  hostJV_RegisterClientObject(AddAppMethods, "App", nullptr);
  hostJV_RegisterClientObject(AddFDFMethods, "FDF", nullptr);
}
