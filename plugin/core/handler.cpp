#include "plugin/core/handler.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/text/string_ids.h"

namespace {

// What the handler knows of a record that has grown since. A procedure of which its size covers only a part
// would be half a pointer.
_t_VeraneHandlerRec knownMembers(const _t_VeraneHandlerRec& given) {
  constexpr size_t kAlways = offsetof(_t_VeraneHandlerRec, DocOpen);
  constexpr size_t kAlias = offsetof(_t_VeraneHandlerRec, alias);
  const size_t size = std::clamp<size_t>(given.size, kAlways, sizeof given);
  size_t whole = size - size % sizeof(void*);
  if (whole == kAlias && size - kAlias >= sizeof(Atom)) whole += sizeof(Atom);

  _t_VeraneHandlerRec known;
  known.alias = Atom{0};
  std::memcpy(static_cast<void*>(&known), &given, whole);
  known.uiName = nullptr;
  return known;
}

CQSText textOf(const char* pdfString) {
  CQSText text;
  text.set(pdfString);
  return text;
}

bool isRunning(ExtID extension) {
  struct Search {
    ExtID wanted;
    bool isFound = false;
  } search{extension};
  const auto look = [](ExtID each, void* data) -> HostBool {
    auto& search = *static_cast<Search*>(data);
    search.isFound = each == search.wanted;
    return !search.isFound;
  };
  hostCore_EnumExtensions(look, &search);
  return search.isFound;
}

// Calls a procedure that takes a signature; the answer when there is none or it raises is given.
template <class Result, class... More>
Result ask(Callback<Result(_t_PDDoc*, CosObj, CosObj, More...)> procedure, const CSignatureField* signature,
           std::type_identity_t<Result> otherwise, std::type_identity_t<More>... more) {
  if (!procedure) return otherwise;
  return guard(
      [&] {
        return procedure(signature->GetParentDoc(), signature->GetField(), signature->GetAnnot(), more...);
      },
      fail(otherwise));
}

template <class... More>
void tell(Callback<void(_t_PDDoc*, CosObj, CosObj, More...)> procedure, const CSignatureField* signature,
          std::type_identity_t<More>... more) {
  if (!procedure) return;
  guard([&] { procedure(signature->GetParentDoc(), signature->GetField(), signature->GetAnnot(), more...); },
        swallow);
}

// Calls a procedure on which a signature depends: the user hears why it failed.
template <class... Arguments>
i32 request(StrIDS message, Callback<i32(Arguments...)> procedure,
            std::type_identity_t<Arguments>... arguments) {
  if (!procedure) return 0;
  return guard([&] { return procedure(arguments...); }, logAs(message, 0));
}

}  // namespace

CVeraneHandler::CVeraneHandler(const _t_VeraneHandlerRec& record, ExtID extension)
    : CVeraneBase(true),
      m_record(knownMembers(record)),
      m_extension(isRunning(extension) ? std::optional(extension) : std::nullopt),
      m_name(textOf(record.uiName)) {}

bool CVeraneHandler::IsRunning() const { return !m_extension || isRunning(*m_extension); }

const _t_VeraneHandlerRec& CVeraneHandler::offered() const {
  static constexpr _t_VeraneHandlerRec kNothing;
  return IsRunning() ? m_record : kNothing;
}

// --- documents ---

void CVeraneHandler::DocOpen(_t_PDDoc* doc) const {
  if (offered().DocOpen) guard([&] { offered().DocOpen(doc); }, swallow);
}

void CVeraneHandler::DocClose(_t_PDDoc* doc) const {
  if (offered().DocClose) guard([&] { offered().DocClose(doc); }, swallow);
}

void CVeraneHandler::DefaultValue(const CSignatureField* signature) const {
  tell(offered().DefaultValue, signature);
}

// --- signing ---

i32 CVeraneHandler::NewSigData(const CSignatureField* signature, _t_VeraneBBoxRec* bbox, void** data,
                               bool wholeSaveAllowed, bool allowUI) const {
  if (offered().NewSigDataWithParams || offered().NewSigDataEx)
    return NewSigDataWithParams(signature, bbox, data, nullptr, nullptr, allowUI);
  if (!offered().NewSigData) return 0;
  return guard(
      [&] {
        const bool isReady = offered().NewSigData(signature->GetParentDoc(), bbox, data,
                                                  signature->GetField(), signature->GetAnnot());
        if (!isReady) return 0;
        return wholeSaveAllowed ? 2 : 1;
      },
      logAs(IDS_VERANEERR_NEWSIGDATA, 0));
}

i32 CVeraneHandler::NewSigDataEx(const CSignatureField* signature, _t_VeraneBBoxRec* bbox, void** data,
                                 _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo) const {
  return request(IDS_VERANEERR_NEWSIGDATA, offered().NewSigDataEx, signature->GetParentDoc(), bbox, data,
                 signature->GetField(), signature->GetAnnot(), GetKey(), scriptHandler, scriptInfo);
}

i32 CVeraneHandler::NewSigDataWithParams(_t_VeraneNewSigDataParamsRec* params, void** data) const {
  return request(IDS_VERANEERR_NEWSIGDATA, offered().NewSigDataWithParams, params, data);
}

i32 CVeraneHandler::NewSigDataWithParams(const CSignatureField* signature, _t_VeraneBBoxRec* bbox,
                                         void** data, _s_JVObjectRec* scriptHandler,
                                         _s_JVObjectRec* scriptInfo, bool allowUI) const {
  if (!offered().NewSigDataWithParams) return NewSigDataEx(signature, bbox, data, scriptHandler, scriptInfo);
  _t_VeraneNewSigDataParamsRec params;
  params.pdDoc = signature->GetParentDoc();
  params.field = signature->GetField();
  params.annot = signature->GetAnnot();
  params.bbox = bbox;
  params.filterKey = GetKey();
  params.scriptHandler = scriptHandler;
  params.scriptInfo = scriptInfo;
  params.uiFlag = allowUI;
  params.certifying = signature->IsSigningDocAuthSig();
  if (params.certifying) {
    params.legalDict = signature->GetBrisvaleDict();
    params.mdpSetting = signature->GetMDPSetting();
  }
  return NewSigDataWithParams(&params, data);
}

void CVeraneHandler::CommitSign(const CSignatureField* signature, void* data, _t_VeraneOffsetRec** offsets,
                                i32* count) const {
  CommitSign(signature->GetParentDoc(), data, signature->GetField(), signature->GetAnnot(), offsets, count);
}

void CVeraneHandler::CommitSign(_t_PDDoc* doc, void* data, CosObj field, CosObj annot,
                                _t_VeraneOffsetRec** offsets, i32* count) const {
  *count = 0;
  if (!offered().CommitSign) return;
  guard(
      [&] {
        if (!offered().CommitSign(doc, data, field, annot, offsets, count))
          hostCore_Raise(kErrSigningSaveAborted);
      },
      [&](const HostError& error) {
        // The places of a handler that failed half-way can't be relied on.
        *count = 0;
        if (error.code == kErrSigningSaveAborted) throw error;
        logError(IDS_VERANEERR_COMMITSIGN, error.code);
      });
}

bool CVeraneHandler::FinishSign(const CSignatureField* signature, void* data, _t_VeraneOffsetRec* offsets,
                                i32 count) const {
  return FinishSign(signature->GetParentDoc(), data, signature->GetField(), signature->GetAnnot(), offsets,
                    count);
}

bool CVeraneHandler::FinishSign(_t_PDDoc* doc, void* data, CosObj field, CosObj annot,
                                _t_VeraneOffsetRec* offsets, i32 count) const {
  if (!offered().FinishSign) return false;
  return guard(
      [&] {
        if (!offered().FinishSign(doc, data, field, annot, offsets, count)) return false;
        hostCoreTool_DocSetSignedState(doc, 1);
        hostPDModel_DocClearFlags(doc, kDocNeedsSave | kDocSaveAsOnly);
        return true;
      },
      logAs(IDS_VERANEERR_FINISHSIGN, false));
}

_t_QSTextRec* CVeraneHandler::SigDataGetErrorText(void* data) const {
  if (!data || !offered().SigDataGetErrorText) return nullptr;
  return guard([&] { return offered().SigDataGetErrorText(data); }, fail(nullptr));
}

void CVeraneHandler::FreeSigData(void* data) const {
  if (data && offered().FreeSigData) guard([&] { offered().FreeSigData(data); }, swallow);
}

// --- validating ---

bool CVeraneHandler::CanValidateSig(const CSignatureField* signature) const {
  return ask(offered().CanValidateSig, signature, 0, GetKey()) && CanValidate();
}

VRSigStatus CVeraneHandler::ValidateSig(const CSignatureField* signature) const {
  return ValidateSigEx(signature, false, nullptr, kNoAtom);
}

VRSigStatus CVeraneHandler::ValidateSigEx(const CSignatureField* signature, bool allowUI,
                                          _s_JVObjectRec* script, Atom key) const {
  if (!offered().ValidateSigEx)
    return static_cast<VRSigStatus>(ask(offered().ValidateSig, signature, kSigNotValidated));
  if (key == kNoAtom) key = GetKey();
  return static_cast<VRSigStatus>(
      ask(offered().ValidateSigEx, signature, kSigNotValidated, key, script, allowUI));
}

VRSigStatus CVeraneHandler::GetValidState(const CSignatureField* signature) const {
  return static_cast<VRSigStatus>(ask(offered().GetValidState, signature, kSigNotValidated));
}

void CVeraneHandler::UnValidateSig(const CSignatureField* signature) const {
  tell(offered().UnValidateSig, signature);
}

void CVeraneHandler::ReValidateSig(const CSignatureField* signature) const {
  tell(offered().ReValidateSig, signature);
}

void CVeraneHandler::MarkAsSigUnknown(const CSignatureField* signature) const {
  tell(offered().NotifySig, signature, 1, 0);
}

void CVeraneHandler::ClearSig(const CSignatureField* signature, u16 flag) const {
  tell(offered().ClearSig, signature, flag);
}

// --- what it knows about a signature ---

void CVeraneHandler::Properties(const CSignatureField* signature) const {
  if (offered().PropertiesEx)
    tell(offered().PropertiesEx, signature, GetKey(), 0, 1);
  else
    tell(offered().Properties, signature);
}

void CVeraneHandler::LegalInfo(const CSignatureField* signature) const {
  tell(offered().PropertiesEx, signature, GetKey(), 0, 2);
}

CQSText CVeraneHandler::StatusText(const CSignatureField* signature, i32 kind, u16 flag) const {
  static constexpr const char* kProperties[] = {"SigValTextTop", "SigValTextDetail", "SigValTextTooltip"};
  if (kind >= 0 && kind < std::ssize(kProperties)) {
    CQSCab properties = GetSigPropCab(signature);
    if (properties.getText(kProperties[kind])) return properties.detachText(kProperties[kind]);
  }
  return CQSText::own(ask(offered().StatusText, signature, nullptr, flag));
}

void CVeraneHandler::GetSigInfo(const CSignatureField* signature, Atom key, _s_JVObjectRec* info) const {
  tell(offered().GetSigInfo, signature, key, info);
}

CQSCab CVeraneHandler::GetSigPropCab(const CSignatureField* signature) const {
  return CQSCab::own(ask(offered().GetSigProp, signature, nullptr, GetKey()));
}

bool CVeraneHandler::GetSigSeedValue(const CSignatureField* signature, _s_JVObjectRec* seed,
                                     _t_QSTextRec* error) const {
  return ask(offered().GetSigSeedValue, signature, 0, seed, error);
}

bool CVeraneHandler::SetSigSeedValue(const CSignatureField* signature, _s_JVObjectRec* seed,
                                     _t_QSTextRec* error) const {
  return ask(offered().SetSigSeedValue, signature, 0, seed, error);
}

bool CVeraneHandler::GetBoolProperty(VRHandlerProperty property) const {
  return offered().GetBoolProperty && offered().GetBoolProperty(GetKey(), property);
}

bool CVeraneHandler::IsSigner(Atom key, _t_PDDoc* doc, CosObj field) const {
  return offered().IsSigner && offered().IsSigner(key, doc, field) == 1;
}

void* CVeraneHandler::NewSigEngine(void* first, u16 flag, void* second) const {
  if (!offered().NewSigEngine) return nullptr;
  return guard([&] { return offered().NewSigEngine(first, GetKey(), flag, second); }, fail(nullptr));
}

// --- signatures over PDF object documents and over bytes ---

i32 CVeraneHandler::CosDocSigSign(_t_VeraneCosDocSigParamsRec* params) const {
  return request(IDS_VERANEERR_SIGNSAVE, offered().CosDocSigSign, params);
}

i32 CVeraneHandler::CosDocSigValidate(_t_VeraneCosDocSigParamsRec* params, _t_QSCabinet* result) const {
  return request(IDS_VERANEERR_VALI, offered().CosDocSigValidate, params, result);
}

i32 CVeraneHandler::DataBufferSigSignNew(_t_VeraneDataBufferSigNewParamsRec* params, void** data) const {
  return request(IDS_VERANEERR_SIGNSAVE, offered().DataBufferSigSignNew, params, data);
}

i32 CVeraneHandler::DataBufferSigSignFinish(void* data, _t_VeraneDataParamsRec* params) const {
  return request(IDS_VERANEERR_SIGNSAVE, offered().DataBufferSigSignFinish, data, params);
}

i32 CVeraneHandler::DataBufferSigValidate(_t_VeraneDataBufferSigValidateParamsRec* params,
                                          _t_QSCabinet* result) const {
  return request(IDS_VERANEERR_VALI, offered().DataBufferSigValidate, params, result);
}
