#include "plugin/model/document/document_cache.h"

#include <algorithm>

#include "host/api/view.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/foundation/base/guard.h"

// Contexts ask for one another while they are destroyed: each leaves the cache first.
void CVeraneDocumentCache::Clear() {
  while (!m_documents.empty()) {
    const Entry last = std::move(m_documents.back());
    m_documents.pop_back();
  }
}

auto CVeraneDocumentCache::positionOf(_t_PDDoc* document) const {
  return std::find_if(m_documents.begin(), m_documents.end(), [document](const auto& one) {
    return static_cast<_t_PDDoc*>(*one.context) == document;
  });
}

void CVeraneDocumentCache::Add(std::unique_ptr<CVeraneDocument> document) {
  m_documents.push_back({std::move(document), nullptr});
  if (CallFromOutside::IsUnderWay()) keepOpen(m_documents.back());
}

CVeraneDocument* CVeraneDocumentCache::Find(_t_PDDoc* document) {
  if (!document || m_documents.empty()) return nullptr;
  if (static_cast<_t_PDDoc*>(*m_documents.back().context) == document)
    return m_documents.back().context.get();
  const auto found = positionOf(document);
  if (found == m_documents.end()) return nullptr;
  const auto at = m_documents.begin() + (found - m_documents.cbegin());
  std::rotate(at, at + 1, m_documents.end());
  return m_documents.back().context.get();
}

CVeraneDocument* CVeraneDocumentCache::Find(_t_QVDoc* document) {
  return Find(hostQuenView_DocGetPDDoc(document));
}

bool CVeraneDocumentCache::IsCached(const CVeraneDocument* document) const {
  return std::any_of(m_documents.begin(), m_documents.end(),
                     [document](const auto& one) { return *one.context == *document; });
}

void CVeraneDocumentCache::Remove(_t_PDDoc* document) {
  const auto found = positionOf(document);
  if (found == m_documents.end()) return;
  const auto at = m_documents.begin() + (found - m_documents.cbegin());
  const Entry removed = std::move(*at);
  m_documents.erase(at);
}

void CVeraneDocumentCache::Remove(_t_QVDoc* document) { Remove(hostQuenView_DocGetPDDoc(document)); }

// --- while others call ---

void CVeraneDocumentCache::Release::operator()(_t_PDDoc* document) const {
  guard([&] { hostPDModel_DocRelease(document); }, swallow);
}

// Nobody can hold one that has closed.
void CVeraneDocumentCache::keepOpen(Entry& entry) {
  const auto acquire = [&] {
    hostPDModel_DocAcquire(*entry.context);
    entry.open.reset(*entry.context);
  };
  guard(acquire, swallow);
}

void CVeraneDocumentCache::KeepOpen() {
  for (Entry& entry : m_documents) keepOpen(entry);
}

// The entries of those that close now go meanwhile.
void CVeraneDocumentCache::LetClose() {
  miVector<KeptOpen> held;
  for (Entry& entry : m_documents) held.push_back(std::move(entry.open));
}
