#include "plugin/model/viewer/selection_server.h"

#include <algorithm>

#include "host/api/view.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_list.h"

namespace {

// Just the page that is shown.
void enumPageRanges(_t_QVDoc* viewer, void*, HostBool (*visit)(_t_QVDoc*, void* data, i32 first, i32 last),
                    void* data) {
  const i32 page = hostQuenView_PageViewGetPageNum(hostQuenView_DocGetPageView(viewer));
  if (page >= 0) visit(viewer, data, page, page);
}

}  // namespace

CVeraneSelServer::CVeraneSelServer() : CVeraneBase(isFirstInstance<CVeraneSelServer>()) {
  m_record.getType = []() -> Atom { return Verane_K; };
  // The views show those of signatures themselves.
  m_record.canDoProperties = [](_t_QVDoc*, void*) -> HostBool { return 0; };
  m_record.enumPageRanges = enumPageRanges;
}

CVeraneSelServer::~CVeraneSelServer() = default;

void CVeraneSelServer::Register() { hostQuenView_DocRegisterSelectionServer(&m_record); }

// --- changing the selection ---

void CVeraneSelServer::moveTo(CVeraneDocument* document) {
  if (document != m_document) ClearSelection(m_document);
  m_document = document;
}

// The list may be the selection itself.
void CVeraneSelServer::Select(const CVeraneSignatureList& signatures) {
  auto clones = std::make_unique<CVeraneSignatureList>(signatures.Clone());
  const CVeraneSignature* const first = clones->GetSig(0);
  moveTo(first ? first->GetParentVeraneDoc() : nullptr);
  m_signatures = std::move(clones);
}

void CVeraneSelServer::Select(CVeraneSignature* signature) {
  CVeraneSignatureList one;
  one.AddUnsorted(signature->Clone());
  Select(one);
}

void CVeraneSelServer::AddToSelection(CVeraneSignature* signature) {
  if (!GetSelection(signature->GetParentVeraneDoc())) {
    ClearSelection(m_document);
    Select(signature);
  } else if (!m_signatures->HasSig(signature)) {
    m_signatures->Add(signature->Clone());
  }
}

void CVeraneSelServer::AddToSelection(CVeraneDataSignature* signature) {
  moveTo(signature->GetDoc());
  if (!m_dataSignatures) m_dataSignatures = std::make_unique<CVeraneDataSignatureRefList>();
  RemoveDataSigFromList(m_dataSignatures.get(), signature);
  m_dataSignatures->push_back(signature);
}

void CVeraneSelServer::RemoveFromSelection(const CVeraneSignature* signature) {
  if (CVeraneSignatureList* selected = GetSelection(signature->GetParentVeraneDoc()))
    selected->Remove(signature);
}

void CVeraneSelServer::RemoveFromSelection(const CVeraneDataSignature* signature) {
  RemoveDataSigFromList(GetSelectedDataSigs(signature->GetDoc()), signature);
}

void CVeraneSelServer::ClearSelection(const CVeraneDocument* document) {
  if (!belongsTo(document)) return;
  m_signatures.reset();
  m_dataSignatures.reset();
  m_document = nullptr;
  hostQuenView_DocClearSelection(*document, 0);
}

void CVeraneSelServer::EmptySelect() {
  if (!m_document) m_document = gpMain->GetCurrentDoc();
  if (m_document) hostQuenView_DocSetSelection(*m_document, Verane_K, this, 0);
}

// --- asking for it ---

CVeraneSignatureList* CVeraneSelServer::GetSelection(const CVeraneDocument* document) const {
  return belongsTo(document) ? m_signatures.get() : nullptr;
}

CVeraneDataSignatureRefList* CVeraneSelServer::GetSelectedDataSigs(const CVeraneDocument* document) const {
  return belongsTo(document) ? m_dataSignatures.get() : nullptr;
}

bool DataSigListHasSig(const CVeraneDataSignatureRefList* list, const CVeraneDataSignature* signature) {
  return list && std::ranges::find(*list, signature) != list->end();
}

void RemoveDataSigFromList(CVeraneDataSignatureRefList* list, const CVeraneDataSignature* signature) {
  if (list) std::erase(*list, signature);
}
