// What scripts and others are told about a signature.
#include "host/api/core.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/foundation/time/host_date.h"
#include "plugin/foundation/values/cabinet_cos.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/script/conversions/cabinet_objects.h"
#include "plugin/script/conversions/dates.h"
#include "plugin/script/members/js_handler.h"
#include "plugin/script/members/levels.h"

// --- the cabinet ---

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

  if (const VRMDPType level = CDocMDPHandler::GetMDPType(signature); level != kMDPNotCertified)
    hostQSExtra_CabPutText(info, "mdp", nameOfLevel(level).release());

  static constexpr const char* kChanges[] = {"numPagesAltered", "numFieldsAltered", "numFieldsFilledIn"};
  const CCosArray changes = signature.get(Changes_K);
  if (changes.getType() != kCosArray || changes.size() < std::ssize(kChanges)) return;
  for (i32 i = 0; i < std::ssize(kChanges); ++i)
    if (const CCosInteger count = changes.get(i); count.getType() == kCosInteger)
      info.setInt32(kChanges[i], count.value());
}

static void putStatus(CQSCabRef info, i32 status, StrIDS meaning) {
  CQSText text;
  text.set(meaning);
  info.setInt32("status", status);
  info.putText("statusText", std::move(text));
}

static StrIDS meaningOf(VRSigStatus status, bool isModified) {
  switch (status) {
    case kSigBlank:
      return IDS_STATUS_BLANK;
    case kSigInvalid:
      return IDS_STATUS_INVALID;
    case kSigIdentityUnknown:
      return isModified ? IDS_STATUS_IDUKNOWNMODS : IDS_STATUS_IDUNKNOWN;
    case kSigValid:
      return isModified ? IDS_STATUS_VALIDMODS : IDS_STATUS_VALID;
    default:
      return IDS_STATUS_UNKNOWN;
  }
}

void CVeraneJSHandler::SigInfoFillCabFromField(_t_QSCabinet* cabinet, const CVeraneSignature* signature) {
  CQSCabRef info = cabinet;
  if (!signature) return putStatus(info, -1, IDS_STATUS_NOTSIG);
  if (!signature->IsSigned()) return putStatus(info, kSigBlank, IDS_STATUS_BLANK);
  const CCosDict value = GetInheritedValue(signature->GetField(), V_K);
  if (value.getType() != kCosDict || !value.known(Contents_K))
    return putStatus(info, kSigNotValidated, IDS_STATUS_NOTSIG);

  SigInfoFillCabFromDict(value, info);
  info.setInt32("revision", signature->GetDisplayedRevisionNum());
  info.setInt32("numRevisions", signature->GetParentVeraneDoc()->GetDisplayedNumRevisions());
  info.putCab("byteRange", signature->GetByteRange());
  const VRSigStatus status = signature->GetStatus();
  putStatus(info, status, meaningOf(status, signature->ModifiedAfter()));
}

// --- the script object that reads it ---

namespace {

constexpr char kCabinet[] = "signatureInfo";

CQSCabRef cabinetOf(_s_JVObjectRec* object) {
  return static_cast<_t_QSCabinet*>(hostJV_ObjectGetPrivateData(object, kCabinet));
}

// One procedure for each kind of property; an entry that isn't there reads as "nothing" of its kind.

HostBool getText(_s_JVObjectRec* object, const char* key, _s_JVValRec* value) {
  const CQSCabRef info = cabinetOf(object);
  switch (info.getType(key)) {
    case kCabText:
      hostJV_ValSetText(value, info.getText(key));
      break;
    case kCabString:
      hostJV_ValSetString(value, info.getString(key));
      break;
    case kCabAtom:
      hostJV_ValSetString(value, hostCore_AtomGetString(info.getAtom(key, kNoAtom)));
      break;
    case kCabAbsent:
      hostJV_ValSetNull(value);
      break;
    default:
      break;
  }
  return 1;
}

// Dates come out of signed files as they are, so some are none.
HostBool getDate(_s_JVObjectRec* object, const char* key, _s_JVValRec* value) {
  hostJV_ValSetNull(value);
  const CQSText text(cabinetOf(object).getText(key));
  if (text.isEmpty()) return 1;
  CQSDate date;
  const bool isDate = guard(
      [&] {
        date.Set(text.getString(), 1);
        return true;
      },
      fail(false));
  if (!isDate) return 1;
  const _t_QSTimeRec time = date.GetLocalTime();
  JVValSetTime(value, &time);
  return 1;
}

HostBool getInteger(_s_JVObjectRec* object, const char* key, _s_JVValRec* value) {
  hostJV_ValSetInt32(value, cabinetOf(object).getInt32(key, 0));
  return 1;
}

HostBool getBoolean(_s_JVObjectRec* object, const char* key, _s_JVValRec* value) {
  hostJV_ValSetBoolean(value, cabinetOf(object).getBool(key, false));
  return 1;
}

HostBool getIntegers(_s_JVObjectRec* object, const char* key, _s_JVValRec* value) {
  _s_JVContextRec* const context = hostJV_ObjectGetContext(object);
  const CQSCabRef list = cabinetOf(object).getCabRef(key);
  miVector<_s_JVValRec*> elements;
  for (i32 i = 0; i < list.numEntries(); ++i)
    elements.push_back(list.getType(i) == kCabDouble
                           ? hostJV_ValCreateDouble(context, 1, list.getDouble(i, 0))
                           : hostJV_ValCreateInt32(context, 1, list.getInt32(i, 0)));
  const i32 count = static_cast<i32>(elements.size());
  hostJV_ValSetObject(value, hostJV_ObjectCreateArrayFromVals(context, elements.data(), count, 1));
  return 1;
}

HostBool getObject(_s_JVObjectRec* object, const char* key, _s_JVValRec* value) {
  hostJV_ValSetNull(value);
  if (const CQSCabRef entries = cabinetOf(object).getCabRef(key))
    hostJV_ValSetObject(value, QSCab2JVObject(hostJV_ObjectGetContext(object), entries));
  return 1;
}

constexpr struct {
  const char* name;
  JVPropertyProc* read;
} kProperties[] = {
    {"name", getText},
    {"reason", getText},
    {"location", getText},
    {"date", getDate},
    {"dateTrusted", getBoolean},
    {"verifyDate", getDate},
    {"revision", getInteger},
    {"numRevisions", getInteger},
    {"status", getInteger},
    {"statusText", getText},
    {"handlerName", getText},
    {"handlerUIName", getText},
    {"verifyHandlerName", getText},
    {"verifyHandlerUIName", getText},
    {"handlerUserName", getText},
    {"numPagesAltered", getInteger},
    {"numFieldsAltered", getInteger},
    {"numFieldsFilledIn", getInteger},
    {"byteRange", getIntegers},
    {"subFilter", getText},
    {"mdp", getText},
    {"contactInfo", getText},
    {"docValidity", getText},
    {"objValidity", getText},
    {"idValidity", getInteger},
    {"idPrivValidity", getText},
    {"buildInfo", getObject},
    {"trustFlags", getInteger},
};

HostBool destroyCabinet(_s_JVObjectRec* object) {
  auto* const cabinet = static_cast<_t_QSCabinet*>(hostJV_ObjectGetPrivateData(object, kCabinet));
  hostJV_ObjectSetPrivateData(object, kCabinet, nullptr);
  hostQSExtra_CabDestroy(cabinet);
  return 1;
}

}  // namespace

void CVeraneJSHandler::SigInfoObjectPopulate(_s_JVObjectRec* object, const _t_QSCabinet* info) {
  if (!object) return;
  for (const auto& [name, read] : kProperties) hostJV_ObjectSetPreciseGetProc(object, name, read);
  // Whoever validates again may bring the same object.
  if (hostJV_ObjectGetDestructProc(object) == Callback<JVDestructProc>(destroyCabinet))
    destroyCabinet(object);
  CQSCab own(info);
  own.ensure();
  hostJV_ObjectSetPrivateData(object, kCabinet, own.release());
  hostJV_ObjectSetDestructProc(object, destroyCabinet);
  hostJV_ObjectSetTypeName(hostJV_ObjectGetContext(object), object, "SigInfo");
}

_s_JVObjectRec* CVeraneJSHandler::SigInfoCreate(_s_JVContextRec* context, const _t_QSCabinet* info) {
  _s_JVObjectRec* const object = hostJV_ObjectCreate(context, 1, "SigInfo", nullptr);
  SigInfoObjectPopulate(object, info);
  return object;
}
