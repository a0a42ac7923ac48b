// One signature field of a document: where it is, what was signed in it, and everything that can be done with
// it. The document owns one object for each field; lists elsewhere hold clones, which pass every operation on
// to it.
//
// Operations that people start log their failures and answer false; whoever started them reports the log.
// Texts that are handed out belong to the object and are null when there is nothing to say.
#pragma once

#include <memory>
#include <optional>

#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "plugin/core/signature_field.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"
#include "plugin/foundation/values/cabinet.h"

class CVeraneChanges;
class CVeraneDocument;
class CVeraneHandler;
class CVeranePanelSigItem;
class CVeraneSignatureFieldValue;
class CVeraneSigningWorkflow;
class CVeraneVerifyWorkflow;
struct _t_QVIconBundleRec6;

class CVeraneSignature : public CSignatureField {
 public:
  using PreSaveProc = void(_t_PDDoc* document, _t_PDDocPreSaveInfo* info, void* signature);
  using OffsetProc = void(CosObj object, u32 offset, u32 length, void* signature);

  // A field that is still to be made, on this page.
  CVeraneSignature(CVeraneDocument* document, _t_PDPage* page, const _t_QSFixedRect& rect);
  // A field of the document, with the widget that stands for it when it isn't given.
  CVeraneSignature(CVeraneDocument* document, CosObj field);
  CVeraneSignature(CVeraneDocument* document, CosObj field, CosObj widget);
  ~CVeraneSignature() override;

  virtual bool IsSigned() const;
  // Whether there is a handler to verify it; with `allowUI` the user may be asked for one.
  virtual bool HasHandler(bool allowUI) const;
  // Its rectangle has no extent.
  virtual bool IsInvisible() const;

  // --- signing, clearing, deleting ---

  // Has the workflow's handler sign the field and the document saved. A signing that fails is undone.
  virtual bool Sign(CVeraneSigningWorkflow* workflow);
  // True when the field is unsigned afterwards. The flag goes to the handlers. Where others have signed or
  // certified before, an invisible field that was made for this signature goes with it, as after Delete.
  virtual bool Clear(u16 flag);
  // Clears the field and removes it from the document. True also means that the document's object of this
  // field is gone: nobody may use it any more. A read-only field stays.
  virtual bool Delete();

  virtual bool Verify(CVeraneVerifyWorkflow* workflow);
  // Dialogs of the handler given, or of the one that verifies the signature.
  virtual bool Properties(CVeraneHandler* handler);
  virtual bool LegalInfo(CVeraneHandler* handler);

  // Tells all handlers that it is cleared.
  virtual bool ClearNotify(u16 flag);
  // True unless the host raised.
  virtual bool Unvalidate();
  virtual bool Revalidate();
  virtual bool MarkAsSigUnknown();

  // Takes a failed signing out of the field, and gives the document the flags it had before.
  virtual bool BackOut(CVeraneHandler* handler, u32 docFlags, bool appendOnly, bool hasSigs);
  // Puts the signature into the field while the document is being saved. True when the places of objects are
  // to be reported. Raises kErrSigningSaveAborted again when the handler stops the save.
  virtual bool InsertSignature(_t_PDDoc* document);
  // Reads the signature dictionary as the handler finished it in the file.
  virtual bool RevertSignature();

  // --- texts ---

  // "field, signed by, date".
  virtual _t_QSTextRec* GetStringRep() const;
  // The same with the status, for a list.
  virtual _t_QSTextRec* GetSummaryText() const;

  // --- the field ---

  _t_PDDoc* GetParentDoc() const override;
  virtual CVeraneDocument* GetParentVeraneDoc() const;
  // The null object while it is still to be made.
  CosObj GetField() const override;
  // Grows whenever some signature has got another field.
  static u64 GetFieldChanges() { return s_fieldChanges; }
  CosObj GetAnnot() const override;
  // What was signed, read from the field when first asked for; null for an unsigned field.
  virtual CVeraneSignatureFieldValue* GetSignatureValue() const;
  // First offset of the signed range; -1 when unsigned.
  virtual i32 GetLowestByte() const;
  virtual _t_QSTextRec* GetFieldTitle() const;
  // The revision of the file that it signs, and its place among the signatures as people count them, both
  // from
  // 1. The first is -1 when unsigned.
  virtual i32 GetRevisionNum() const;
  virtual i32 GetDisplayedRevisionNum() const;
  // Integers under "0", "1", …
  virtual CQSCab GetByteRange() const;
  virtual bool ModifiedAfter() const;
  // A VRSigStatus. Never blank for a signed field.
  virtual VRSigStatus GetStatus() const;

  virtual _t_QSFixedRect GetBoundingRect() const;
  // Looks up widget, page and rectangle again.
  virtual void UpdateBoundingRect();
  // The forms layer has another dictionary for this very field.
  virtual void UpdateField(CosObj newField);
  // A widget is about to go, or after all none: takes another one of the field.
  virtual void UpdateSigAnnot(CosObj removedWidget);
  virtual i32 GetNumWidgets();

  // What the save calls, with this object as data.
  virtual Callback<PreSaveProc> GetPreSaveProc();
  virtual Callback<OffsetProc> GetOffsetProc();

  // It certifies the document.
  virtual bool IsDocAuthSig() const;
  bool IsSigningDocAuthSig() const override { return false; }
  // kMDPNotCertified unless it certifies the document.
  VRMDPType GetMDPSetting() const override;
  // Not read-only.
  virtual bool IsEditable() const;
  // What changed since the last signature; counted at the first call, and then written with this one.
  virtual CVeraneChanges* GetChanges() const;
  // After a save that numbered objects anew: finds the field again. False when it is gone.
  virtual bool RebuildFromName();
  virtual std::unique_ptr<CVeraneSignature> Clone();

  // The panel's item for this object, which the panel owns.
  virtual CVeranePanelSigItem* GetPanelItem() const { return m_panelItem; }
  virtual void SetPanelItem(CVeranePanelSigItem* item) { m_panelItem = item; }

  // --- handlers ---

  // The one to sign with, by the field's seed value, the preferences and the user's choice. Null, and the
  // reason shown or with `allowUI` off written into the text, when there is none. The text may be null.
  virtual CVeraneHandler* GetSignHandler(bool allowUI, _t_QSTextRec* error);
  virtual bool CanSignUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error);
  virtual bool CanVerifyUsingHandler(CVeraneHandler* handler, _t_QSTextRec* error) const;

  // --- showing ---

  // Scrolls its widget into view.
  virtual void FocusPageView() const;
  virtual void RefreshVisualAppearance();
  // The revision that it signs, as a document in a window or as an open file that the caller closes. Null on
  // failure.
  virtual CVeraneDocument* GenerateSignedDocVersion();
  virtual _t_QSFileRec* GenerateSignedVersionQSFile();

  // The first widget of the field that lies on a page, but not this one; the null object when there is none.
  virtual CosObj GetRealAnnot(CosObj excluded);
  // Null for no icon.
  virtual _t_QVIconBundleRec6* GetLargeStatusIcon();
  virtual _t_QVIconBundleRec6* GetSmallStatusIcon();
  // -1 when it is on no page.
  virtual i32 GetPageNumber();

  // --- what only the document's own objects are asked for ---

  // Forgets what was read from the field.
  void ResetCachedData();
  // The full name, kept through saves; read from the field when it wasn't set.
  _t_QSTextRec* GetSigName();
  // PDF text.
  void SetSigName(const char* name);
  // During a signing save: this object's place in the file is wanted. The record must stay until FinishSign
  // is over.
  void addCosObj2Monitor(_t_VeraneOffsetRec* record);
  // Whether its handler can say anew what it knows, without validating.
  bool CanRevalidate() const;
  // As Clear and Delete, for whom they are one step of something larger: the error log keeps what it has.
  bool ClearField(u16 flag);
  bool DeleteField();
  // As ClearField, but the field stays in any case.
  bool LeaveUnsigned(u16 flag);

  CosObj GetBrisvaleDict() const override { return {}; }
  bool HasBrisvaleWarnings() const { return false; }

  // --- what the author asks of a signature (/SV) and what signing locks (/Lock) ---

  enum SigType { kAnySignature = 0, kOrdinarySignature = 1, kCertifyingSignature = 2 };
  struct SeedValueFilter {
    Atom filter = kNoAtom;
    bool filterRequired = false;
    double version = 0;
    bool versionRequired = false;
  };
  struct SeedValueSigType {
    SigType type = kAnySignature;
    i32 level = 0;
  };
  enum AttestationSource { kFromPreferences = 0, kFromSeedValue = 1 };
  struct LegalAttestations {
    CQSCab texts;
    bool othersAllowed = true;
    AttestationSource source = kFromPreferences;
  };
  struct FieldLock {
    const char* action = nullptr;  // a name that the host owns: All, Include, Exclude
    CQSCab fields;                 // texts; empty when none are named
  };

  // The entries of /SV, empty when there is none. Raises kErrNotDict when it is no dictionary and kErrNotName
  // when an entry has the wrong type. Owned by the object.
  _t_QSCabinet* GetSigSeedValue();
  // Null removes it.
  bool SetSigSeedValue(_t_QSCabinet* seedValue);
  SeedValueFilter GetSeedValueFilter();
  SeedValueSigType GetSeedValueSigType();
  // The author's texts when there are any, else the user's own.
  LegalAttestations GetLegalAttestation();
  // The text may be null.
  bool CanSpecifyLegalAttestation(const CQSText& attestation, _t_QSTextRec* message);
  // Fields are texts under "0", "1", …; null for none. Failures are logged.
  bool SetLock(const char* action, _t_QSCabinet* fields);
  // Nothing without a lock; the text, which may be null, then says why.
  std::optional<FieldLock> GetLock(_t_QSTextRec* message);

  // Raises kErrNotName for an unsigned field, and when the signed revision can't be read.
  _t_ModificationSummary GetSigModifications();

  // --- fields and widgets; the null object when there is none ---

  static CosObj FieldToAnnot(CosObj field);
  static CosObj AnnotToField(CosObj annotation);
  // The shape of the rectangle as displayed, which handlers get.
  static void PDPageMapRectToBB(_t_PDPage* page, const _t_QSFixedRect& rect, _t_VeraneBBoxRec* out);

 protected:
  // For clones: no document, no field.
  CVeraneSignature();

 private:
  // Of the widget's flags.
  static constexpr u32 kLocked = 0x80;

  // What a signing that fails puts back.
  struct Appearance {
    CosObj widget, normal;
  };
  struct Before {
    u32 flags = 0;
    CosObj value;  // the null object when there was none
    miVector<Appearance> appearances;
  };

  void broadcast(VRNotificationType type) const;
  void setField(CosObj field);
  i32 pageIndex() const { return hostPDModel_PageNumFromCosObj(m_page); }
  void placeOn(CosObj widget, i32 number);
  void forgetTexts() const;

  bool verify(CVeraneVerifyWorkflow* workflow);
  template <class Change>
  bool changeStatus(StrIDS failure, Change change);

  bool sign(CVeraneHandler* handler, std::optional<u32>* docFlags);
  bool placesAreKnown() const;
  bool logHandlerError(CVeraneHandler* handler) const;
  void endSigning(CVeraneHandler* handler);
  void announceSigned();
  void commit(_t_PDDoc* document);
  void createField(CVeraneDocument* document);

  bool cameWithItsSignature() const;
  void removeSignature(u16 flag);
  miVector<Appearance> appearances() const;
  void restore(const Before& before);
  void ResetField();

  static PreSaveProc preSaveCallback;
  static OffsetProc offsetCallback;

  static inline u64 s_fieldChanges = 1;

  CVeraneDocument* m_parent = nullptr;
  CosObj m_field, m_widget;
  // Where it lies or is to be made; the null object while nobody knows. Its number may change at any time.
  CosObj m_page;
  _t_QSFixedRect m_rect;
  _t_VeraneBBoxRec m_box;

  // What was read from the field, until ResetCachedData.
  mutable bool m_valueKnown = false;
  mutable std::unique_ptr<CVeraneSignatureFieldValue> m_value;
  mutable i32 m_lowestByte = -1;
  mutable std::optional<CQSText> m_stringRep, m_summary;

  mutable std::optional<CQSText> m_title;
  mutable std::unique_ptr<CVeraneChanges> m_changes;
  std::optional<CQSText> m_name;
  CVeranePanelSigItem* m_panelItem = nullptr;

  CQSCab m_seedValue;
  bool m_seedValueRead = false;

  // While it is being signed. The records belong to the handler and to signature-reference handlers.
  CVeraneSigningWorkflow* m_workflow = nullptr;
  void* m_signatureData = nullptr;
  _t_VeraneOffsetRec* m_offsets = nullptr;
  i32 m_offsetCount = 0;
  std::optional<Before> m_before;
  miVector<_t_VeraneOffsetRec*> m_monitored;
};

// The page of a widget, -1 when it is on none.
i32 iGetPageNum(_t_PDDoc* document, CosObj widget);
// The first widget of the field that lies on a page and isn't excluded. Its page goes to `pageOut`, which may
// be null.
CosObj iGetRealAnnot(_t_PDDoc* document, CosObj fieldOrWidget, CosObj excluded, i32* pageOut);
