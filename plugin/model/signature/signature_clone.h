// Stands for a signature of a document in lists that must not own it: the selection, and the lists of the
// panel.
#pragma once

#include "plugin/model/signature/signature.h"

// Passes every operation on to its source, which must live longer. Only the item of the panel is its own.
class CVeraneSignatureClone : public CVeraneSignature {
 public:
  explicit CVeraneSignatureClone(CVeraneSignature* source) : m_source(source) {}

  bool IsSigned() const override { return m_source->IsSigned(); }
  bool HasHandler(bool allowUI) const override { return m_source->HasHandler(allowUI); }
  bool IsInvisible() const override { return m_source->IsInvisible(); }
  bool Sign(CVeraneSigningWorkflow* workflow) override { return m_source->Sign(workflow); }
  bool Clear(u16 flag) override { return m_source->Clear(flag); }
  bool Delete() override { return m_source->Delete(); }
  bool Verify(CVeraneVerifyWorkflow* workflow) override { return m_source->Verify(workflow); }
  bool Properties(CVeraneHandler* handler) override { return m_source->Properties(handler); }
  bool LegalInfo(CVeraneHandler* handler) override { return m_source->LegalInfo(handler); }
  bool ClearNotify(u16 flag) override { return m_source->ClearNotify(flag); }
  bool Unvalidate() override { return m_source->Unvalidate(); }
  bool Revalidate() override { return m_source->Revalidate(); }
  bool MarkAsSigUnknown() override { return m_source->MarkAsSigUnknown(); }
  bool BackOut(CVeraneHandler* handler, u32 docFlags, bool appendOnly, bool hasSigs) override {
    return m_source->BackOut(handler, docFlags, appendOnly, hasSigs);
  }
  bool InsertSignature(_t_PDDoc* document) override { return m_source->InsertSignature(document); }
  bool RevertSignature() override { return m_source->RevertSignature(); }
  _t_QSTextRec* GetStringRep() const override { return m_source->GetStringRep(); }
  _t_QSTextRec* GetSummaryText() const override { return m_source->GetSummaryText(); }
  _t_PDDoc* GetParentDoc() const override { return m_source->GetParentDoc(); }
  CVeraneDocument* GetParentVeraneDoc() const override { return m_source->GetParentVeraneDoc(); }
  CosObj GetField() const override { return m_source->GetField(); }
  CosObj GetAnnot() const override { return m_source->GetAnnot(); }
  CVeraneSignatureFieldValue* GetSignatureValue() const override { return m_source->GetSignatureValue(); }
  i32 GetLowestByte() const override { return m_source->GetLowestByte(); }
  _t_QSTextRec* GetFieldTitle() const override { return m_source->GetFieldTitle(); }
  i32 GetRevisionNum() const override { return m_source->GetRevisionNum(); }
  i32 GetDisplayedRevisionNum() const override { return m_source->GetDisplayedRevisionNum(); }
  CQSCab GetByteRange() const override { return m_source->GetByteRange(); }
  bool ModifiedAfter() const override { return m_source->ModifiedAfter(); }
  VRSigStatus GetStatus() const override { return m_source->GetStatus(); }
  _t_QSFixedRect GetBoundingRect() const override { return m_source->GetBoundingRect(); }
  void UpdateBoundingRect() override { m_source->UpdateBoundingRect(); }
  void UpdateField(CosObj newField) override { m_source->UpdateField(newField); }
  void UpdateSigAnnot(CosObj removedWidget) override { m_source->UpdateSigAnnot(removedWidget); }
  i32 GetNumWidgets() override { return m_source->GetNumWidgets(); }
  Callback<PreSaveProc> GetPreSaveProc() override { return m_source->GetPreSaveProc(); }
  Callback<OffsetProc> GetOffsetProc() override { return m_source->GetOffsetProc(); }
  bool IsDocAuthSig() const override { return m_source->IsDocAuthSig(); }
  bool IsSigningDocAuthSig() const override { return m_source->IsSigningDocAuthSig(); }
  VRMDPType GetMDPSetting() const override { return m_source->GetMDPSetting(); }
  bool IsEditable() const override { return m_source->IsEditable(); }
  CVeraneChanges* GetChanges() const override { return m_source->GetChanges(); }
  // Always false: the document rebuilds the source.
  bool RebuildFromName() override { return false; }
  std::unique_ptr<CVeraneSignature> Clone() override { return m_source->Clone(); }
  CVeraneHandler* GetSignHandler(bool allowUI, _t_QSTextRec* error) override {
    return m_source->GetSignHandler(allowUI, error);
  }
  bool CanSignUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) override {
    return m_source->CanSignUsingHandler(handler, error);
  }
  bool CanVerifyUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) const override {
    return m_source->CanVerifyUsingHandler(handler, error);
  }
  void FocusPageView() const override { m_source->FocusPageView(); }
  void RefreshVisualAppearance() override { m_source->RefreshVisualAppearance(); }
  CVeraneDocument* GenerateSignedDocVersion() override { return m_source->GenerateSignedDocVersion(); }
  _t_QSFileRec* GenerateSignedVersionQSFile() override { return m_source->GenerateSignedVersionQSFile(); }
  CosObj GetRealAnnot(CosObj excluded) override { return m_source->GetRealAnnot(excluded); }
  _t_QVIconBundleRec6* GetLargeStatusIcon() override { return m_source->GetLargeStatusIcon(); }
  _t_QVIconBundleRec6* GetSmallStatusIcon() override { return m_source->GetSmallStatusIcon(); }
  i32 GetPageNumber() override { return m_source->GetPageNumber(); }

 private:
  CVeraneSignature* m_source;
};
