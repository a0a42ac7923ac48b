// The one object that holds the plug-in together. It lives from the host's export step to terminate, owns
// everything that lives as long, and hands it out; callers reach it through gpMain.
//
// An owned object is a std::unique_ptr member that ~CVerane resets in its turn, so that what goes later can
// still be asked for, and what is gone is null.
#pragma once

#include <memory>

#include "plugin/core/error_handler.h"
#include "plugin/core/preferences.h"
#include "plugin/core/verane_base.h"

class CSigRefHandler;
class CSigRefHandlerList;
class CVeraneDocument;
class CVeraneDocumentCache;
class CVeraneSignature;
class CVeraneSignatureFieldValue;
class SignaturesPanel;
class SigningDialogs;

class CVerane : public CVeraneBase {
 public:
  CVerane();
  ~CVerane() override;

  // Without a user interface nothing may be shown, and no object of the user interface exists.
  bool IsHeadless() const { return m_headless; }
  // Null without one.
  SignaturesPanel* GetPanel() const { return nullptr; }
  SigningDialogs* GetDialogs() const { return nullptr; }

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

  // What a field's signature dictionary says; null for an unsigned field.
  std::unique_ptr<CVeraneSignatureFieldValue> GenerateSigValue(CVeraneSignature* signature) const;

  // --- handlers of signature references, by transform method ---

  void SigRefRegisterHandler(std::unique_ptr<CSigRefHandler> handler);
  // Null when there is none.
  CSigRefHandler* SigRefGetHandler(Atom method) const;

  // Writes the preferences to disk if somebody used them.
  void Shutdown();

 private:
  template <class Document>
  CVeraneDocument* contextOf(Document* document);

  bool m_headless = false;
  std::unique_ptr<CVeranePrefs> m_prefs;
  std::unique_ptr<CVeraneErrorHandler> m_errorHandler;
  std::unique_ptr<CSigRefHandlerList> m_sigRefHandlers;
  std::unique_ptr<CVeraneDocumentCache> m_documents;
};

// Null before export and after terminate.
inline CVerane* gpMain = nullptr;
