// The one object that holds the plug-in together. It lives from the host's export step to terminate, owns
// everything that lives as long, and hands it out; callers reach it through gpMain.
//
// An owned object is a pointer member that ~CVerane resets in its turn, so that what goes later can still be
// asked for, and what is gone is null. Classes of other folders are held by shared pointers, which need not
// know them; those folders also define the operations that make and hand out their objects.
#pragma once

#include <memory>

#include "host/api/verane.h"
#include "plugin/core/error_handler.h"
#include "plugin/core/preferences.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"

class CNotificationServer;
class CSigRefHandler;
class CSigRefHandlerList;
class CVeraneDocument;
class CVeraneDocumentCache;
class CVeraneHandlerList;
class CVeraneJSHandler;
class CVeranePrefsDialog;
class CVeraneSelServer;
class CVeraneSignature;
class CVeraneSignatureFieldValue;
class CVeraneTool;
class SignatureMenus;
class SignaturesPanel;
class SigningDialogs;
struct _s_JVObjectRec;

// Objects of the host's permission scheme, and operations on them.
enum : u32 { kPermDocument = 7, kPermSignatureField = 8 };
enum : u32 { kPermCreate = 2, kPermDelete = 3, kPermSignOrClear = 12 };
// Whether the document's permissions allow an operation on an object.
using PermReqProc = bool(CVeraneDocument* document, u32 object, u32 operation);
PermReqProc DefaultPermReqProc;

class CVerane : public CVeraneBase {
 public:
  CVerane();
  ~CVerane() override;

  // --- steps of the start; errors of the host pass through ---

  // From now on the plug-in hears what happens to documents, …
  void RegisterNotifications();
  // … and takes part in every save.
  void ReplaceFunctions();
  // Makes what people see and use; nothing without a user interface.
  void InitUI();
  // Gives the host's script objects their members.
  void InitJS();
  // Knows from now on what certifying signatures and locks protect. False when one method can't be offered.
  bool RegisterSigRefHandlers();
  void UnregisterSigRefHandlers();

  // Without a user interface nothing may be shown, and no object of the user interface exists.
  bool IsHeadless() const { return m_headless; }
  // Null without one.
  CVeraneTool* GetTool() const { return m_tool.get(); }
  SignaturesPanel* GetPanel() const { return m_panel.get(); }
  SigningDialogs* GetDialogs() const { return m_dialogs.get(); }
  SignatureMenus* GetMenu() const { return m_menus.get(); }
  CVeraneSelServer* GetSelServer() const { return m_selServer.get(); }

  // Made when first asked for. Null only for a second CVerane in the process.
  CVeraneErrorHandler* GetErrorHandler();
  // The same, never null.
  CVeranePrefs* GetPrefs();

  // --- documents: each has one context, from when somebody first asks for it until it closes ---

  // Null when the host raises. A null viewer document means the active one.
  CVeraneDocument* GetDoc(_t_PDDoc* document);
  CVeraneDocument* GetDoc(_t_QVDoc* document);
  CVeraneDocument* GetCurrentDoc();
  // Keeps a context that was made elsewhere, unless its document has one already, and answers the one kept.
  CVeraneDocument* CacheDoc(std::unique_ptr<CVeraneDocument> document);
  // The context if there is one; makes none.
  CVeraneDocument* FindDoc(_t_PDDoc* document) const;
  CVeraneDocument* FindDoc(_t_QVDoc* document) const;
  bool IsCached(const CVeraneDocument* document) const;
  // Destroys the context.
  void RemoveDocFromCache(_t_PDDoc* document);
  // Between these two no document closes that has a context. CallFromOutside calls them.
  void KeepDocumentsOpen();
  void LetDocumentsClose();
  // The document as it was when its file ended there, in a temporary file that goes with the copy's context.
  // Null when no revision ends there, or when it can't be opened.
  _t_PDDoc* OpenRevisionCopy(_t_PDDoc* document, i64 end);
  // While the answer lives, annotations look as before they were drawn anew for the screen only.
  std::shared_ptr<const void> UndoRedrawing(_t_PDDoc* document) const;
  // Whether a field of the document is being signed, which its next save inserts.
  bool HasPendingSignature(_t_PDDoc* document) const;
  // That save fills in where the record's object stands in the file. The record stays until the signing ends.
  void MonitorForPendingSignature(_t_PDDoc* document, _t_VeraneOffsetRec* record) const;

  // What a field's signature dictionary says; null for an unsigned field.
  std::unique_ptr<CVeraneSignatureFieldValue> GenerateSigValue(CVeraneSignature* signature) const;

  // --- handlers of signature references, by transform method ---

  void SigRefRegisterHandler(std::unique_ptr<CSigRefHandler> handler);
  // Null when there is none.
  CSigRefHandler* SigRefGetHandler(Atom method) const;
  // Destroys the handler.
  void SigRefUnregisterHandler(Atom method);
  i32 SigRefGetNumHandlers() const;
  // Tells each that the signing of this document is over. Errors are logged.
  void SigRefSigningEnded(_t_PDDoc* document, bool isSigned);

  // --- signature handlers. They may come and go at any time. Pointers to them stay valid: what has begun
  // with one ends with it, and whoever remembers one for later asks IsRegistered first ---

  // The newest stands in front, and hides older ones of the same name. It also goes when the extension ends.
  void RegisterHandler(const _t_VeraneHandlerRec& record, ExtID extension = 0);
  // Also forgets that the user had chosen it.
  void UnregisterHandler(Atom key);
  bool IsRegistered(const CVeraneHandler* handler) const;
  i32 GetNumHandlers() const;
  // From the front on.
  miVector<CVeraneHandler*> GetHandlers() const;
  // From 0 in front. Null when there is none, as from the next.
  CVeraneHandler* GetHandler(i32 position) const;
  // By key or alias.
  CVeraneHandler* GetHandler(Atom key) const;
  bool IsLoaded(Atom key) const { return GetHandler(key); }

  // The one to sign with: the user's choice, else the only one, else with `allowUI` the user is asked. Null
  // when there is none or he gives up.
  CVeraneHandler* GetCurrentHandler(bool allowUI);
  // The key of the one that verifies signatures of this filter, by the user's preferences. When there is none
  // the user is asked, or without `allowUI` the reason added to the text, which may be null; kNoAtom then
  // means none.
  Atom GetVerifyHandlerName(_t_QVDoc* document, bool allowUI, Atom filter, _t_QSTextRec* error);
  // For a filter whose own handler is missing: the default one to verify with, else the user's choice, which
  // may be null.
  CVeraneHandler* GetAvailableHandlerForFilter(_t_QVDoc* document, Atom filter);

  // --- what is allowed ---

  // Whether an operation of the host's permission scheme may be done now. For signature fields their own
  // state counts too; without a signature a new field is meant. False without a document.
  bool IsOperationAllowed(CVeraneDocument* document, const CVeraneSignature* signature, u32 object,
                          u32 operation, PermReqProc* request = DefaultPermReqProc) const;

  // --- comparisons that the user starts; whoever calls clears the error log first and reports it after ---

  // He chooses two documents in a dialog, which runs the comparison.
  void CompareDocuments();
  // The document as it is now with the revision that this signature signs.
  void CompareSignedVersion(CVeraneSignature* signature);

  // Gives a script object the member "compareDocuments".
  static void AddCompareMember(_s_JVObjectRec* object);

  CNotificationServer* GetNotificationServer() const { return m_notificationServer.get(); }

  // Writes the preferences to disk if somebody used them.
  void Shutdown();

 private:
  template <class Document>
  CVeraneDocument* contextOf(Document* document);
  void makeDocumentCache();
  void dropDocuments();
  void makeSigRefHandlerList();

  bool m_headless = false;
  std::unique_ptr<CVeranePrefs> m_prefs;
  std::unique_ptr<CVeraneErrorHandler> m_errorHandler;
  std::shared_ptr<CVeraneSelServer> m_selServer;
  std::unique_ptr<CVeraneHandlerList> m_handlers;
  std::shared_ptr<CSigRefHandlerList> m_sigRefHandlers;
  std::shared_ptr<CVeraneDocumentCache> m_documents;
  std::unique_ptr<CNotificationServer> m_notificationServer;
  std::shared_ptr<CVeraneJSHandler> m_jsHandler;
  std::shared_ptr<CVeraneTool> m_tool;
  std::shared_ptr<SignatureMenus> m_menus;  // which own the Sign task
  std::shared_ptr<SignaturesPanel> m_panel;
  std::shared_ptr<SigningDialogs> m_dialogs;
  std::shared_ptr<CVeranePrefsDialog> m_prefsPage;
};

// Null before export and after terminate.
inline CVerane* gpMain = nullptr;
