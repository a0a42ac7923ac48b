#include "plugin/core/handler.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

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

CVeraneHandler::CVeraneHandler(const _t_VeraneHandlerRec& record)
    : CVeraneBase(true), m_record(knownMembers(record)), m_name(textOf(record.uiName)) {}

// --- documents ---

void CVeraneHandler::DocOpen(_t_PDDoc* doc) const {
  if (m_record.DocOpen) guard([&] { m_record.DocOpen(doc); }, swallow);
}

void CVeraneHandler::DocClose(_t_PDDoc* doc) const {
  if (m_record.DocClose) guard([&] { m_record.DocClose(doc); }, swallow);
}

void CVeraneHandler::DefaultValue(const CSignatureField* signature) const {
  tell(m_record.DefaultValue, signature);
}

// --- signing ---

i32 CVeraneHandler::NewSigData(const CSignatureField* signature, _t_VeraneBBoxRec* bbox, void** data,
                               bool wholeSaveAllowed, bool allowUI) const {
  if (m_record.NewSigDataWithParams || m_record.NewSigDataEx)
    return NewSigDataWithParams(signature, bbox, data, nullptr, nullptr, allowUI);
  if (!m_record.NewSigData) return 0;
  return guard(
      [&] {
        const bool isReady = m_record.NewSigData(signature->GetParentDoc(), bbox, data, signature->GetField(),
                                                 signature->GetAnnot());
        if (!isReady) return 0;
        return wholeSaveAllowed ? 2 : 1;
      },
      logAs(IDS_VERANEERR_NEWSIGDATA, 0));
}

i32 CVeraneHandler::NewSigDataEx(const CSignatureField* signature, _t_VeraneBBoxRec* bbox, void** data,
                                 _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo) const {
  return request(IDS_VERANEERR_NEWSIGDATA, m_record.NewSigDataEx, signature->GetParentDoc(), bbox, data,
                 signature->GetField(), signature->GetAnnot(), GetKey(), scriptHandler, scriptInfo);
}

i32 CVeraneHandler::NewSigDataWithParams(_t_VeraneNewSigDataParamsRec* params, void** data) const {
  return request(IDS_VERANEERR_NEWSIGDATA, m_record.NewSigDataWithParams, params, data);
}

i32 CVeraneHandler::NewSigDataWithParams(const CSignatureField* signature, _t_VeraneBBoxRec* bbox,
                                         void** data, _s_JVObjectRec* scriptHandler,
                                         _s_JVObjectRec* scriptInfo, bool allowUI) const {
  if (!m_record.NewSigDataWithParams) return NewSigDataEx(signature, bbox, data, scriptHandler, scriptInfo);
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
  if (!m_record.CommitSign) return;
  guard(
      [&] {
        if (!m_record.CommitSign(doc, data, field, annot, offsets, count))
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
  if (!m_record.FinishSign) return false;
  return guard(
      [&] {
        if (!m_record.FinishSign(doc, data, field, annot, offsets, count)) return false;
        hostCoreTool_DocSetSignedState(doc, 1);
        hostPDModel_DocClearFlags(doc, kDocNeedsSave | kDocSaveAsOnly);
        return true;
      },
      logAs(IDS_VERANEERR_FINISHSIGN, false));
}

_t_QSTextRec* CVeraneHandler::SigDataGetErrorText(void* data) const {
  if (!data || !m_record.SigDataGetErrorText) return nullptr;
  return guard([&] { return m_record.SigDataGetErrorText(data); }, fail(nullptr));
}

void CVeraneHandler::FreeSigData(void* data) const {
  if (data && m_record.FreeSigData) guard([&] { m_record.FreeSigData(data); }, swallow);
}

// --- validating ---

bool CVeraneHandler::CanValidateSig(const CSignatureField* signature) const {
  return ask(m_record.CanValidateSig, signature, 0, GetKey()) && CanValidate();
}

VRSigStatus CVeraneHandler::ValidateSig(const CSignatureField* signature) const {
  return ValidateSigEx(signature, false, nullptr, kNoAtom);
}

VRSigStatus CVeraneHandler::ValidateSigEx(const CSignatureField* signature, bool allowUI,
                                          _s_JVObjectRec* script, Atom key) const {
  if (!m_record.ValidateSigEx)
    return static_cast<VRSigStatus>(ask(m_record.ValidateSig, signature, kSigNotValidated));
  if (key == kNoAtom) key = GetKey();
  return static_cast<VRSigStatus>(
      ask(m_record.ValidateSigEx, signature, kSigNotValidated, key, script, allowUI));
}

VRSigStatus CVeraneHandler::GetValidState(const CSignatureField* signature) const {
  return static_cast<VRSigStatus>(ask(m_record.GetValidState, signature, kSigNotValidated));
}

void CVeraneHandler::UnValidateSig(const CSignatureField* signature) const {
  tell(m_record.UnValidateSig, signature);
}

void CVeraneHandler::ReValidateSig(const CSignatureField* signature) const {
  tell(m_record.ReValidateSig, signature);
}

void CVeraneHandler::MarkAsSigUnknown(const CSignatureField* signature) const {
  tell(m_record.NotifySig, signature, 1, 0);
}

void CVeraneHandler::ClearSig(const CSignatureField* signature, u16 flag) const {
  tell(m_record.ClearSig, signature, flag);
}

// --- what it knows about a signature ---

void CVeraneHandler::Properties(const CSignatureField* signature) const {
  if (m_record.PropertiesEx)
    tell(m_record.PropertiesEx, signature, GetKey(), 0, 1);
  else
    tell(m_record.Properties, signature);
}

void CVeraneHandler::LegalInfo(const CSignatureField* signature) const {
  tell(m_record.PropertiesEx, signature, GetKey(), 0, 2);
}

CQSText CVeraneHandler::StatusText(const CSignatureField* signature, i32 kind, u16 flag) const {
  static constexpr const char* kProperties[] = {"SigValTextTop", "SigValTextDetail", "SigValTextTooltip"};
  if (kind >= 0 && kind < std::ssize(kProperties)) {
    CQSCab properties = GetSigPropCab(signature);
    if (properties.getText(kProperties[kind])) return properties.detachText(kProperties[kind]);
  }
  return CQSText::own(ask(m_record.StatusText, signature, nullptr, flag));
}

void CVeraneHandler::GetSigInfo(const CSignatureField* signature, Atom key, _s_JVObjectRec* info) const {
  tell(m_record.GetSigInfo, signature, key, info);
}

CQSCab CVeraneHandler::GetSigPropCab(const CSignatureField* signature) const {
  return CQSCab::own(ask(m_record.GetSigProp, signature, nullptr, GetKey()));
}

bool CVeraneHandler::GetSigSeedValue(const CSignatureField* signature, _s_JVObjectRec* seed,
                                     _t_QSTextRec* error) const {
  return ask(m_record.GetSigSeedValue, signature, 0, seed, error);
}

bool CVeraneHandler::SetSigSeedValue(const CSignatureField* signature, _s_JVObjectRec* seed,
                                     _t_QSTextRec* error) const {
  return ask(m_record.SetSigSeedValue, signature, 0, seed, error);
}

bool CVeraneHandler::GetBoolProperty(VRHandlerProperty property) const {
  return m_record.GetBoolProperty && m_record.GetBoolProperty(GetKey(), property);
}

bool CVeraneHandler::IsSigner(Atom key, _t_PDDoc* doc, CosObj field) const {
  return m_record.IsSigner && m_record.IsSigner(key, doc, field) == 1;
}

void* CVeraneHandler::NewSigEngine(void* first, u16 flag, void* second) const {
  if (!m_record.NewSigEngine) return nullptr;
  return guard([&] { return m_record.NewSigEngine(first, GetKey(), flag, second); }, fail(nullptr));
}

// --- signatures over PDF object documents and over bytes ---

i32 CVeraneHandler::CosDocSigSign(_t_VeraneCosDocSigParamsRec* params) const {
  return request(IDS_VERANEERR_SIGNSAVE, m_record.CosDocSigSign, params);
}

i32 CVeraneHandler::CosDocSigValidate(_t_VeraneCosDocSigParamsRec* params, _t_QSCabinet* result) const {
  return request(IDS_VERANEERR_SIGNSAVE, m_record.CosDocSigValidate, params, result);
}

i32 CVeraneHandler::DataBufferSigSignNew(_t_VeraneDataBufferSigNewParamsRec* params, void** data) const {
  return request(IDS_VERANEERR_SIGNSAVE, m_record.DataBufferSigSignNew, params, data);
}

i32 CVeraneHandler::DataBufferSigSignFinish(void* data, _t_VeraneDataParamsRec* params) const {
  return request(IDS_VERANEERR_SIGNSAVE, m_record.DataBufferSigSignFinish, data, params);
}

i32 CVeraneHandler::DataBufferSigValidate(_t_VeraneDataBufferSigValidateParamsRec* params,
                                          _t_QSCabinet* result) const {
  return request(IDS_VERANEERR_SIGNSAVE, m_record.DataBufferSigValidate, params, result);
}
