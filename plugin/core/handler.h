// One registered signature handler. The plug-in does no cryptography itself: signing, validating and what is
// known about a signature come from handlers, and every call into one goes through here.
//
// An operation whose procedure the handler doesn't offer does nothing and answers no: false, 0 or null, a
// validation kSigNotValidated. So does one whose procedure raises; those of signing also log the error. The
// handler has all signature data, which the plug-in only keeps for it between the steps.
#pragma once

#include <optional>
#include <type_traits>

#include "host/api/verane.h"
#include "plugin/core/signature_field.h"
#include "plugin/foundation/text/text.h"
#include "plugin/foundation/values/cabinet.h"

class CVeraneHandler : public CVeraneBase {
 public:
  // Copies the record. Members that don't lie wholly inside its size count as not offered, and none is when
  // the extension that registers it has ended. One that the host doesn't know never ends.
  explicit CVeraneHandler(const _t_VeraneHandlerRec& record, ExtID extension = 0);

  // Its procedures are still there.
  bool IsRunning() const;

  // The atom of its filter name.
  Atom GetKey() const { return m_record.filterKey; }
  // A second one; 0 when there is none.
  Atom GetAlias() const { return m_record.alias; }
  // By either. Nobody is named kNoAtom.
  bool IsNamed(Atom name) const { return name != kNoAtom && (name == GetKey() || name == GetAlias()); }
  // For people. The handler's own.
  _t_QSTextRec* GetName() const { return m_name; }
  bool CanBlindSign() const { return m_record.canBlindSign; }
  bool CanEncrypt() const { return m_record.canEncrypt; }

  // --- what it offers ---

  bool CanSign() const {
    return (offered().NewSigData || offered().NewSigDataEx || offered().NewSigDataWithParams) &&
           offered().CommitSign && offered().FinishSign && offered().FreeSigData;
  }
  bool CanSignEx() const { return CanSign() && offered().NewSigDataEx; }
  bool CanSignWithParams() const { return CanSign() && offered().NewSigDataWithParams; }
  bool CanValidate() const { return offered().ValidateSig || offered().ValidateSigEx; }
  bool CanGetState() const { return !!offered().GetValidState; }
  bool CanUnValidate() const { return !!offered().UnValidateSig; }
  bool CanReValidate() const { return !!offered().ReValidateSig; }
  bool CanNotifySig() const { return !!offered().NotifySig; }
  bool CanClear() const { return !!offered().ClearSig; }
  bool CanProperties() const { return offered().Properties || offered().PropertiesEx; }
  bool CanLegalInfo() const { return !!offered().PropertiesEx; }
  bool CanStatusText() const { return !!offered().StatusText; }
  bool CanGetSigInfo() const { return !!offered().GetSigInfo; }
  bool CanGetSigProp() const { return !!offered().GetSigProp; }
  bool CanGetSigSeedValue() const { return !!offered().GetSigSeedValue; }
  bool CanSetSigSeedValue() const { return !!offered().SetSigSeedValue; }
  bool CanNewSigEngine() const { return !!offered().NewSigEngine; }
  bool CanSignCosDoc() const { return !!offered().CosDocSigSign; }
  bool CanValidateCosDoc() const { return !!offered().CosDocSigValidate; }
  bool CanSignDataBuffer() const {
    return offered().DataBufferSigSignNew && offered().DataBufferSigSignFinish;
  }
  bool CanValidateDataBuffer() const { return !!offered().DataBufferSigValidate; }
  bool CanGetBoolProperty() const { return !!offered().GetBoolProperty; }
  bool IsSignerSupported() const { return !!offered().IsSigner; }

  // --- documents ---

  void DocOpen(_t_PDDoc* doc) const;
  void DocClose(_t_PDDoc* doc) const;
  void DefaultValue(const CSignatureField* signature) const;

  // --- signing: new data → CommitSign during the save → FinishSign → FreeSigData ---

  // Answers 0 failed, 1 save in place, 2 save the whole document under a new name. A handler that offers only
  // the plainest way doesn't say which; it gets 2 where `wholeSaveAllowed`.
  i32 NewSigData(const CSignatureField* signature, _t_VeraneBBoxRec* bbox, void** data, bool wholeSaveAllowed,
                 bool allowUI) const;
  i32 NewSigDataEx(const CSignatureField* signature, _t_VeraneBBoxRec* bbox, void** data,
                   _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo) const;
  i32 NewSigDataWithParams(_t_VeraneNewSigDataParamsRec* params, void** data) const;
  // Makes the record itself, or asks through NewSigDataEx.
  i32 NewSigDataWithParams(const CSignatureField* signature, _t_VeraneBBoxRec* bbox, void** data,
                           _s_JVObjectRec* scriptHandler, _s_JVObjectRec* scriptInfo, bool allowUI) const;

  // The handler fills the signature dictionary, and hands out the places whose offsets it wants; it keeps the
  // array. Raises kErrSigningSaveAborted when the handler refuses, so that the save ends. Without places,
  // *count is 0.
  void CommitSign(const CSignatureField* signature, void* data, _t_VeraneOffsetRec** offsets,
                  i32* count) const;
  void CommitSign(_t_PDDoc* doc, void* data, CosObj field, CosObj annot, _t_VeraneOffsetRec** offsets,
                  i32* count) const;
  // The handler writes its signature into the saved file; the document then counts as signed and saved.
  bool FinishSign(const CSignatureField* signature, void* data, _t_VeraneOffsetRec* offsets, i32 count) const;
  bool FinishSign(_t_PDDoc* doc, void* data, CosObj field, CosObj annot, _t_VeraneOffsetRec* offsets,
                  i32 count) const;

  // What went wrong, if something did. The handler's own.
  _t_QSTextRec* SigDataGetErrorText(void* data) const;
  void FreeSigData(void* data) const;

  // --- validating ---

  // Whether the handler would validate this very signature.
  bool CanValidateSig(const CSignatureField* signature) const;
  VRSigStatus ValidateSig(const CSignatureField* signature) const;
  // `allowUI` reaches the handler as it is: the check that ends a signing is done without. The script object
  // may be null; kNoAtom stands for the handler's own key.
  VRSigStatus ValidateSigEx(const CSignatureField* signature, bool allowUI, _s_JVObjectRec* script,
                            Atom key) const;
  VRSigStatus GetValidState(const CSignatureField* signature) const;
  void UnValidateSig(const CSignatureField* signature) const;
  void ReValidateSig(const CSignatureField* signature) const;
  // Its state isn't known any more.
  void MarkAsSigUnknown(const CSignatureField* signature) const;
  // The flag is 1 when a failed signing is backed out.
  void ClearSig(const CSignatureField* signature, u16 flag) const;

  // --- what it knows about a signature ---

  // Dialogs.
  void Properties(const CSignatureField* signature) const;
  void LegalInfo(const CSignatureField* signature) const;

  // The kind is a CSignatureFieldValue::SigStatusText. No text when there is none.
  CQSText StatusText(const CSignatureField* signature, i32 kind, u16 flag) const;
  // Adds to the script's object.
  void GetSigInfo(const CSignatureField* signature, Atom key, _s_JVObjectRec* info) const;
  CQSCab GetSigPropCab(const CSignatureField* signature) const;
  // False is a refusal; the text, which the caller gives, then says why.
  bool GetSigSeedValue(const CSignatureField* signature, _s_JVObjectRec* seed, _t_QSTextRec* error) const;
  bool SetSigSeedValue(const CSignatureField* signature, _s_JVObjectRec* seed, _t_QSTextRec* error) const;

  // Errors of these two pass through.
  bool GetBoolProperty(VRHandlerProperty property) const;
  bool IsSigner(Atom key, _t_PDDoc* doc, CosObj field) const;

  void* NewSigEngine(void* first, u16 flag, void* second) const;

  // --- signatures over PDF object documents and over bytes; the answers are the handler's own ---

  i32 CosDocSigSign(_t_VeraneCosDocSigParamsRec* params) const;
  i32 CosDocSigValidate(_t_VeraneCosDocSigParamsRec* params, _t_QSCabinet* result) const;
  i32 DataBufferSigSignNew(_t_VeraneDataBufferSigNewParamsRec* params, void** data) const;
  i32 DataBufferSigSignFinish(void* data, _t_VeraneDataParamsRec* params) const;
  i32 DataBufferSigValidate(_t_VeraneDataBufferSigValidateParamsRec* params, _t_QSCabinet* result) const;

 private:
  const _t_VeraneHandlerRec& offered() const;

  const _t_VeraneHandlerRec m_record;  // without its name, which stays with whoever registered it
  const std::optional<ExtID> m_extension;
  const CQSText m_name;
};
