#include "plugin/model/document/document_cache.h"

#include <algorithm>

#include "host/api/view.h"

// Contexts ask for one another while they are destroyed: each leaves the cache first.
void CVeraneDocumentCache::Clear() {
  while (!m_documents.empty()) {
    const std::unique_ptr<CVeraneDocument> last = std::move(m_documents.back());
    m_documents.pop_back();
  }
}

auto CVeraneDocumentCache::positionOf(_t_PDDoc* document) const {
  return std::find_if(m_documents.begin(), m_documents.end(),
                      [document](const auto& one) { return static_cast<_t_PDDoc*>(*one) == document; });
}

void CVeraneDocumentCache::Add(std::unique_ptr<CVeraneDocument> document) {
  m_documents.push_back(std::move(document));
}

CVeraneDocument* CVeraneDocumentCache::Find(_t_PDDoc* document) {
  if (!document || m_documents.empty()) return nullptr;
  if (static_cast<_t_PDDoc*>(*m_documents.back()) == document) return m_documents.back().get();
  const auto found = positionOf(document);
  if (found == m_documents.end()) return nullptr;
  const auto at = m_documents.begin() + (found - m_documents.cbegin());
  std::rotate(at, at + 1, m_documents.end());
  return m_documents.back().get();
}

CVeraneDocument* CVeraneDocumentCache::Find(_t_QVDoc* document) {
  return Find(hostQuenView_DocGetPDDoc(document));
}

bool CVeraneDocumentCache::IsCached(const CVeraneDocument* document) const {
  return std::any_of(m_documents.begin(), m_documents.end(),
                     [document](const auto& one) { return *one == *document; });
}

void CVeraneDocumentCache::Remove(_t_PDDoc* document) {
  const auto found = positionOf(document);
  if (found == m_documents.end()) return;
  const auto at = m_documents.begin() + (found - m_documents.cbegin());
  const std::unique_ptr<CVeraneDocument> removed = std::move(*at);
  m_documents.erase(at);
}

void CVeraneDocumentCache::Remove(_t_QVDoc* document) { Remove(hostQuenView_DocGetPDDoc(document)); }
