// What the plug-in knows about one open document: its signature fields, whether it is certified, and what has
// to happen when it is saved, printed, rolled back or rendered anew. The document cache owns these contexts;
// gpMain->GetDoc finds or makes the one of a document.
//
// Offsets into the file are ends of revisions: a signature covers the file up to one of them.
#pragma once

#include <memory>

#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/text/text.h"
#include "plugin/model/document/dynamic_form.h"
#include "plugin/model/document/pending_signature.h"
#include "plugin/model/document/redrawn_appearances.h"
#include "plugin/model/signature/data_signature.h"
#include "plugin/model/signature/signature_list.h"

class CVeraneHandler;
class CVeraneSignature;
class CVeraneSignatureFieldValue;
class CVeraneSigningWorkflow;
class CVeraneTempFile;
enum class NonPrintFlattenOption : i32;

class CVeraneDocument : public CVeraneBase {
 public:
  // Kept for the document-status command; nothing here depends on it.
  enum ForceDocStatusDlgState : i32 { kForceNone = 0, kForceDialog = 1, kForceNoDialog = 2 };

  // No document yet, for the report of a comparison, which sets its own.
  CVeraneDocument();
  // Usable after Initialize.
  explicit CVeraneDocument(_t_PDDoc* document);
  explicit CVeraneDocument(_t_QVDoc* document);
  // Also closes a temporary copy that has no window, unless the host is closing it already.
  ~CVeraneDocument() override;

  // Finds the signature fields and tells all signature handlers that the document is open. Once; later calls
  // do nothing.
  void Initialize();

  // --- document.cpp: the document ---

  operator _t_PDDoc*() const;
  // Null without a window or without a user interface.
  operator _t_QVDoc*() const;
  // Of the same document.
  friend bool operator==(const CVeraneDocument& a, const CVeraneDocument& b) {
    return &a == &b || static_cast<_t_PDDoc*>(a) == static_cast<_t_PDDoc*>(b);
  }

  i32 GetNumPages() const;
  // The title of its window; no text without one.
  static CQSText GetDocTitle(_t_QVDoc* document);
  CQSText GetNewTitle();
  void SetDocTitle(const _t_QSTextRec* title);
  // Shown inside a web browser.
  bool IsExternal() const;
  bool IsOLE() const { return false; }
  // Has no file of the user's.
  bool IsTemp() const;
  ForceDocStatusDlgState GetForceDocStatusState() const { return m_forcedStatusDialog; }
  void SetForceDocStatusState(ForceDocStatusDlgState state) { m_forcedStatusDialog = state; }

  // --- document.cpp: its window, and files that are still arriving ---

  void DidOpenAtQVLayer();
  void DidCloseAtQVLayer();
  bool HasReceivedQVNotify() const { return m_viewerNotified; }
  // Opens a window with the title set before, which takes over a reference of the document. Failures are
  // logged. True also when somebody closed it as soon as it opened.
  bool OpenAsQVDoc(bool flagA, bool flagB);

  // Whether the whole file is there. Looks again when it was not.
  bool IsOnDisk();
  // Verifies a certification and shows the document's status, now that the whole file is there.
  void FinishedDownloadingDoc();
  // Has the rest fetched in the background. The user has agreed to that.
  void StartPollingDownloadStatus();
  // From now on changes of an XFA form count, which no other event tells of. For a document that is all
  // there.
  void WatchFormContents();

  // --- document.cpp: status, from the signatures ---

  bool IsSigned() const;
  bool IsCertified();
  // Signed by others than the certifying author.
  bool HasUserSigs();
  // With `onlyWhenCertified` null for a document whose /Perms names no certifying signature.
  CVeraneSignature* GetDocAuthSig(bool onlyWhenCertified);
  VRMDPType GetMDPSetting();
  // What the certification allows, for people; no text for a document that isn't certified.
  CQSText GetMDPSettingText();
  // The catalog's /Legal of a certified document, else the null object.
  CosObj GetBrisvaleWarningsDict();
  // Whether a signature locks form fields.
  bool DocHasFieldMDP();
  // Whether a signature has a handler to verify it; with `allowUI` the user may be asked for one.
  bool HasHandler(bool allowUI) const;
  void SigDidChange(CVeraneSignature* signature);
  void ResetCachedData();
  // The window shows the status anew.
  void RefreshStatus(bool showDialog = false) const;

  // --- document_signatures.cpp: signature objects, one for each signature field ---

  i32 NumSigs() const { return m_signatures.Size(); }
  // Drops the signature when its field has one already.
  void AddSig(std::shared_ptr<CVeraneSignature> signature);
  // Make the signature object of a field where it is missing. The first takes a widget or a merged field.
  void EnsureSig(CosObj annotation);
  void EnsureSig(CPDField* field);
  // During a save fields are only counted. A name, as PDF text, brings the value back that a dynamic form had
  // under it.
  void EnsureCosSig(CosObj field, const char* name = nullptr);
  // For a field that was added: a signature of the same field moves to this dictionary.
  void EnsureSpawnedSig(CosObj field);
  void RemoveNonExistentSigs();
  // Makes the missing objects of the signature fields on a page of this document.
  void GetSigsFromPage(_t_PDPage* page);
  // The same for pages that have arrived, as a procedure for hostPDModel_DocRequestPagesWithProc.
  static HostBool ProcessPagesCB(_t_PDDoc* document, i32 first, i32 count, i8 status, void* context);

  // Null when there is none.
  CVeraneSignature* FindSigAnnot(CosObj annotation) const;
  CVeraneSignature* FindSigField(CosObj field) const;
  CVeraneSignature* FindSigFieldByName(CosObj name) const;
  // By the end of the signed range. 0 from the procedure stops.
  void EnumSignatures(Callback<HostBool(_t_PDDoc* document, CosObj field, void* data)> procedure, void* data);
  // What the user has selected in this document; null for nothing.
  CVeraneSignatureList* GetActiveSigs() const;
  CVeraneDataSignatureRefList* GetActiveDataSigs() const;

  // Each does nothing for a field or widget without a signature object.
  void ClearSigAnnot(CosObj annotation);
  void ClearSigField(CosObj field);
  void UnvalidateSigAnnot(CosObj annotation);
  void UnvalidateSigField(CosObj field);
  // Forget the signature object; the second clears the signature first.
  void RemoveSigAnnot(CosObj annotation);
  void RemoveSigField(CosObj field);
  // Remove the field from the document too, unless it is read-only.
  void DeleteSigAnnot(CosObj annotation);
  void DeleteSigField(CosObj field);
  void DeleteSig(CVeraneSignature* signature);

  // A widget is about to be removed from a signature field, which may have others. The null object stands for
  // all of them.
  void RemoveSigWidget(CosObj field, CosObj annotation);
  // Around the removal of a widget that leaves its field in place.
  void FlagWillRemove(CosObj annotation);
  void DoRemove();

  // Takes a signature out of the document's list, and its clones out of those of the user interface; null
  // when it isn't the document's.
  std::shared_ptr<CVeraneSignature> ReleaseSig(CVeraneSignature* signature);

  // Places a new field on the page and signs it; `invisible` without a rectangle. When that fails nothing of
  // the field stays, and the error log says why.
  bool SignPage(CVeraneSigningWorkflow& workflow, CVeraneHandler* handler, _t_PDPage* page,
                _t_QSFixedRect rect, bool invisible);

  // --- document_signatures.cpp: all signatures at once ---

  void UnvalidateAllSigs();
  void RevalidateAllSigs();
  // The document changed. Waits for the end of printing.
  void MarkAllSigsAsUknown();
  // These two show their progress; false when the user cancelled.
  bool ClearAllSigs();
  bool VerifyAllSigs(bool includeCertifying);

  // --- document_saving.cpp: saving and printing ---

  // The signature being signed. Answers the one before.
  CVeraneSignature* SetNewSignature(CVeraneSignature* signature);
  CVeraneSignature* GetNewSignature() const { return m_pending; }
  PendingSignature& GetPendingSignature() { return m_pending; }

  // Among the flags of the parameters: asks for a revision of its own. The host appends anyway when the file
  // isn't to be written anew.
  static constexpr u8 kSaveAppended = 0x40;
  // Before the host writes: inserts the pending signature into the save that signs, and decides what kind of
  // save it is. Raises kErrSigningSaveAborted when the signature can't be inserted; the save is then over.
  // Other saves raise an error while the signature is being made.
  void Save(_t_PDDocSaveParams* params);
  void WillSave(const _t_PDDocSaveParams* params);
  void DidSave();
  void CancelSave();
  // Writing the file anew would destroy a signature, perhaps one that only the form's flags tell of. Of those
  // that stand elsewhere the host takes care.
  bool MayOnlyGrow();
  bool IsDoingSave() const { return m_doingSave; }
  // How many revisions lie behind the last signed one.
  i32 GetNumSubFilesToCompact();
  // Up to 1.6, which signing may raise the version to.
  bool IsCurrentPDFVersion() const;

  // /SigFlags of the form: 1 there are signatures, 2 the file may only be appended to.
  static i32 GetDocFlags(_t_PDDoc* document);
  static void SetDocFlags(_t_PDDoc* document, i32 flags);
  bool FlagHasSigs();
  void FlagHasSigs(bool on);
  bool FlagAppendSaveOnly();
  void FlagAppendSaveOnly(bool on);

  void WillPrint() { m_printing = true; }
  void DidPrint();

  // --- revisions.cpp ---

  // -1 when the host raises.
  static i64 GetEOF(_t_PDDoc* document);
  i64 GetEOF() const { return GetEOF(*this); }
  i32 GetNumRevisions() const;
  // Whether a revision ends there, give or take a byte.
  bool VerifyEOF(i64 eof) const;
  // End of the i-th signature's range, by that order.
  i64 GetRevEOF(i32 i) const;
  // The last signature, when its revision is still in the file.
  CVeraneSignature* GetHighSig() const;
  // Clones of the signed ones.
  CVeraneSignatureList GetSortedSignedSigList() const;

  // Revisions as people count them: one for each signature, and one for what came after the last.
  i32 GetDisplayedNumRevisions() const;
  // The place of a signature among them, from 1; behind the signed ones for an unsigned field, and 0 when
  // none is signed.
  i32 GetDisplayedRevisionNum(const CVeraneSignature* signature) const;
  // From 1; a signed document raises kErrBadParameter for less.
  i64 GetDisplayedRevEOF(i32 revision) const;

  // Changed since that signature, saved or not.
  bool ModifiedAfterSig(const CVeraneSignature* signature) const;
  bool ModifiedAfterSigVal(CVeraneSignatureFieldValue* value) const;
  bool ModifiedAfterLastSig() const;
  // What came before a signature is what it signs.
  bool ModifiedBeforeSig(const CVeraneSignature*) const { return false; }

  // The only way to what was signed: the file up to this offset, in a temporary file that goes with the
  // object. Null, and the reason logged, when that can't be written, or when no revision ends there. Then
  // another program has written the file anew.
  std::unique_ptr<CVeraneTempFile> BuildTempFileDocCopy(i64 eof) const;
  // The same as a document without a window, whose context the cache owns. Its file goes when it is closed.
  // Null, and the reason logged, when that fails.
  CVeraneDocument* BuildDocCopy(i64 eof, bool openWithDocModel);
  // The same as an open file that the caller closes, upon which it goes.
  _t_QSFileRec* BuildDocCopyQSFile(i64 eof) const;

  // --- page.cpp ---

  // Draws the annotations into the contents of these pages, the last one included, and removes them. When one
  // can't be drawn, `obstacle` tells people which and why.
  bool FlattenPages(i32 first, i32 last, NonPrintFlattenOption option, std::string* obstacle = nullptr);

  // --- what has a class of its own ---

  RedrawnAppearances& GetRedrawnAppearances() { return m_redrawnAppearances; }
  DynamicForm& GetDynamicForm() { return m_dynamicForm; }
  DataSignatureList& GetDataSignatures() { return m_dataSignatures; }

 protected:
  // For one that began without a document; null forgets it.
  void SetPDDoc(_t_PDDoc* document) { m_document = document; }

 private:
  static HostBool ProcessEntireFileCB(_t_PDDoc* document, i8 status, void* data);
  void readFields();
  void cacheDocStatus();

  CVeraneSignature* findByOwnAnnot(CosObj annotation) const;
  template <class Visit>
  bool forEachSig(Visit visit);
  template <class Act>
  bool forEachWithProgress(StrIDS text, Act act);

  void prepareSave(_t_PDDocSaveParams* params, bool isSigning);
  bool insertPending();
  void appendTo(_t_PDDocSaveParams* params);
  void leaveSave();
  void rebuildSignatures();
  i32 sigFlags();
  void setSigFlag(i32 flag, bool on);

  mutable _t_PDDoc* m_document = nullptr;
  mutable _t_QVDoc* m_viewerDocument = nullptr;
  CQSText m_title = CQSText::own(nullptr);
  CVeraneSignatureList m_signatures;

  bool m_initialised = false;
  bool m_onDisk = false;
  bool m_downloadPolling = false;
  bool m_viewerNotified = false;
  bool m_temporaryCopy = false;
  ForceDocStatusDlgState m_forcedStatusDialog = kForceNone;

  // Bit 0: ordinary signatures, bit 1: certified; -1 not known. The certifying signature may be null then
  // too.
  i32 m_status = -1;
  CVeraneSignature* m_certifying = nullptr;
  i32 m_sigFlags = -1;

  PendingSignature m_pending;
  bool m_pendingInserted = false;
  bool m_doingSave = false;
  bool m_rebuildAfterSave = false;
  // Signature fields met during a save, less the one that it makes itself.
  i32 m_fieldBalance = 0;
  CosObj m_pendingRemoval;

  bool m_printing = false;
  bool m_unknownPending = false;

  RedrawnAppearances m_redrawnAppearances;
  DynamicForm m_dynamicForm{*this};
  DataSignatureList m_dataSignatures{*this};
};
