// Stands for a signature of a document in lists that must not own it: the selection, and the lists of the
// panel.
#pragma once

#include "plugin/model/signature.h"

// Passes every operation on to its source, which must live longer. Only the item of the panel is its own.
class CVeraneSignatureClone : public CVeraneSignature {
 public:
  // The base part comes from the default constructor of CVeraneSignature and receives nothing from
  // the source. The pointer is neither checked for null nor owned, so the source has to exist
  // before the clone and be destroyed after it.
  explicit CVeraneSignatureClone(CVeraneSignature* source) : m_source(source) {}

  bool IsSigned() const override;
  bool HasHandler(bool allowUI) const override;
  bool IsInvisible() const override;
  // A source whose field is gone when signing ends has itself released by its document as the last
  // step of Sign. After such a call the clone points to nothing and must not be used again.
  bool Sign(CVeraneSigningWorkflow* workflow) override;
  bool Clear(u16 flag) override;
  bool Delete() override;
  bool Verify(CVeraneVerifyWorkflow* workflow) override;
  bool Properties(CVeraneHandler* handler) override;
  bool LegalInfo(CVeraneHandler* handler) override;
  bool ClearNotify(u16 flag) override;
  bool Unvalidate() override;
  bool Revalidate() override;
  bool MarkAsSigUnknown() override;
  bool BackOut(CVeraneHandler* handler, u32 docFlags, bool appendOnly, bool hasSigs) override;
  bool InsertSignature(_t_PDDoc* document) override;
  bool RevertSignature() override;
  _t_QSTextRec* GetStringRep() const override;
  _t_QSTextRec* GetSummaryText() const override;
  _t_PDDoc* GetParentDoc() const override;
  CVeraneDocument* GetParentVeraneDoc() const override;
  CosObj GetField() const override;
  CosObj GetAnnot() const override;
  CVeraneSignatureFieldValue* GetSignatureValue() const override;
  i32 GetLowestByte() const override;
  _t_QSTextRec* GetFieldTitle() const override;
  i32 GetRevisionNum() const override;
  i32 GetDisplayedRevisionNum() const override;
  CQSCab GetByteRange() const override;
  bool ModifiedAfter() const override;
  VRSigStatus GetStatus() const override;
  _t_QSFixedRect GetBoundingRect() const override;
  void UpdateBoundingRect() override;
  void UpdateField(CosObj newField) override;
  void UpdateSigAnnot(CosObj removedWidget) override;
  i32 GetNumWidgets() override;
  // The callbacks cast their data pointer to a signature and walk its m_monitored. That list is
  // filled on the source during the save, so the source has to be passed as data, not the clone.
  Callback<PreSaveProc> GetPreSaveProc() override;
  Callback<OffsetProc> GetOffsetProc() override;
  bool IsDocAuthSig() const override;
  bool IsSigningDocAuthSig() const override;
  VRMDPType GetMDPSetting() const override;
  bool IsEditable() const override;
  CVeraneChanges* GetChanges() const override;
  // Always false: the document rebuilds the source.
  bool RebuildFromName() override { return false; }
  std::unique_ptr<CVeraneSignature> Clone() override;
  CVeraneHandler* GetSignHandler(bool allowUI, _t_QSTextRec* error) override;
  bool CanSignUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) override;
  bool CanVerifyUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) const override;
  void FocusPageView() const override;
  void RefreshVisualAppearance() override;
  CVeraneDocument* GenerateSignedDocVersion() override;
  _t_QSFileRec* GenerateSignedVersionQSFile() override;
  CosObj GetRealAnnot(CosObj excluded) override;
  _t_QVIconBundleRec6* GetLargeStatusIcon() override;
  _t_QVIconBundleRec6* GetSmallStatusIcon() override;
  i32 GetPageNumber() override;

 private:
  // The clone also inherits fields such as m_field and m_workflow, but they are separate from
  // those of the source. A virtual operation added to the base therefore needs an override here,
  // or it would work on the clone's own state instead of the source's.
  CVeraneSignature* m_source;
};
