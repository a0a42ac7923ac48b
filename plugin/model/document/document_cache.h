// The contexts of all open documents. gpMain owns the one cache, and the cache owns the contexts.
#pragma once

#include <memory>

#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/model/document/document.h"

class CVeraneDocumentCache : public CVeraneBase {
 public:
  CVeraneDocumentCache() : CVeraneBase(false) {}

  void Add(std::unique_ptr<CVeraneDocument> document);
  // Null when there is none.
  CVeraneDocument* Find(_t_PDDoc* document);
  CVeraneDocument* Find(_t_QVDoc* document);
  // Whether there is this context or another one of the same document.
  bool IsCached(const CVeraneDocument* document) const;
  // Destroys the context; nothing when there is none.
  void Remove(_t_PDDoc* document);
  void Remove(_t_QVDoc* document);
  void Clear();

 private:
  auto positionOf(_t_PDDoc* document) const;

  // The one asked for last stands at the end, where the next question begins.
  miVector<std::unique_ptr<CVeraneDocument>> m_documents;
};
