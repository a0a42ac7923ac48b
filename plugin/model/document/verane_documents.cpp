// The documents that gpMain keeps contexts for.
#include "host/api/view.h"
#include "plugin/core/guard.h"
#include "plugin/core/handler.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/model/document/document_cache.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

void CVerane::makeDocumentCache() { m_documents = std::make_shared<CVeraneDocumentCache>(); }
void CVerane::dropDocuments() { m_documents->Clear(); }

static _t_PDDoc* keyOf(_t_PDDoc* document) { return document; }
static _t_PDDoc* keyOf(_t_QVDoc* document) { return hostQuenView_DocGetPDDoc(document); }

// A closed document has none, since nobody would end it. The context is in the cache before it is
// initialised: what it reads then may ask for it. When that fails it goes again, and the next one who asks
// tries anew.
template <class Document>
CVeraneDocument* CVerane::contextOf(Document* document) {
  if (!document) return nullptr;
  _t_PDDoc* const key = keyOf(document);
  if (CVeraneDocument* found = m_documents->Find(key)) return found;
  if (!CPDDoc(key).isValid()) return nullptr;
  CVeraneDocument* const made = CacheDoc(std::make_unique<CVeraneDocument>(document));
  guard([&] { made->Initialize(); },
        [&](const HostError& error) {
          m_documents->Remove(key);
          throw error;
        });
  return made;
}

CVeraneDocument* CVerane::GetDoc(_t_PDDoc* document) {
  return guard([&] { return contextOf(document); }, fail<CVeraneDocument*>(nullptr));
}

CVeraneDocument* CVerane::GetDoc(_t_QVDoc* document) {
  if (!document) return GetCurrentDoc();
  return guard([&] { return contextOf(document); }, fail<CVeraneDocument*>(nullptr));
}

CVeraneDocument* CVerane::GetCurrentDoc() {
  if (IsHeadless()) return nullptr;
  return guard([&] { return contextOf(hostQuenView_GetActiveDoc()); }, fail<CVeraneDocument*>(nullptr));
}

CVeraneDocument* CVerane::CacheDoc(std::unique_ptr<CVeraneDocument> document) {
  _t_PDDoc* const key = *document;
  if (CVeraneDocument* found = m_documents->Find(key)) return found;
  m_documents->Add(std::move(document));
  return m_documents->Find(key);
}

CVeraneDocument* CVerane::FindDoc(_t_PDDoc* document) const { return m_documents->Find(document); }
CVeraneDocument* CVerane::FindDoc(_t_QVDoc* document) const { return m_documents->Find(document); }
bool CVerane::IsCached(const CVeraneDocument* document) const { return m_documents->IsCached(document); }

void CVerane::RemoveDocFromCache(_t_PDDoc* document) {
  if (!FindDoc(document)) return;
  m_documents->Remove(document);
  for (const CVeraneHandler* handler : GetHandlers())
    if (IsRegistered(handler)) handler->DocClose(document);
}

void CVerane::KeepDocumentsOpen() { m_documents->KeepOpen(); }
void CVerane::LetDocumentsClose() { m_documents->LetClose(); }

_t_PDDoc* CVerane::OpenRevisionCopy(_t_PDDoc* document, i64 end) {
  CVeraneDocument* const context = GetDoc(document);
  CVeraneDocument* const copy =
      context && context->VerifyEOF(end) ? context->BuildDocCopy(end, true) : nullptr;
  return copy ? static_cast<_t_PDDoc*>(*copy) : nullptr;
}

std::shared_ptr<const void> CVerane::UndoRedrawing(_t_PDDoc* document) const {
  CVeraneDocument* const context = FindDoc(document);
  if (!context) return nullptr;
  return std::make_shared<RedrawnAppearances::Undone>(context->GetRedrawnAppearances(), document);
}

bool CVerane::HasPendingSignature(_t_PDDoc* document) const {
  const CVeraneDocument* const context = FindDoc(document);
  return context && context->GetNewSignature();
}

void CVerane::MonitorForPendingSignature(_t_PDDoc* document, _t_VeraneOffsetRec* record) const {
  if (HasPendingSignature(document)) FindDoc(document)->GetNewSignature()->addCosObj2Monitor(record);
}

// A signature that a field inherits from another one counts once, as that of the upper field. Where the form
// lists no such field, somebody may want to hide it.
static bool isOfFieldAbove(CCosDict field) {
  const CCosObj parent = field.get(Parent_K);
  const CCosName type = GetInheritedValue(parent, FT_K);
  return field.get(V_K).getType() == kCosNull && type.getType() == kCosName && type.value() == Sig_K &&
         hostQuenForm_FieldFromCosObj(parent);
}

std::unique_ptr<CVeraneSignatureFieldValue> CVerane::GenerateSigValue(CVeraneSignature* signature) const {
  const CCosDict value = GetInheritedValue(signature->GetField(), V_K);
  if (isOfFieldAbove(signature->GetField()) || value.getType() != kCosDict ||
      value.get(Contents_K).getType() == kCosNull)
    return nullptr;
  if (CDocMDPHandler::GetMDPType(value) == kMDPNotCertified)
    return std::make_unique<CVeraneSignatureFieldValue>(signature, nullptr);
  return std::make_unique<CVeraneCertifiedSigFieldValue>(signature, nullptr);
}
