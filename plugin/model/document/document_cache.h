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

  // While others call the plug-in, no document closes that is here. One that comes meanwhile is kept open
  // too, and one that is removed may close.
  void KeepOpen();
  void LetClose();

 private:
  struct Release {
    void operator()(_t_PDDoc* document) const;
  };
  using KeptOpen = std::unique_ptr<_t_PDDoc, Release>;
  struct Entry {
    std::unique_ptr<CVeraneDocument> context;
    KeptOpen open;  // goes first: the context may close its document
  };
  static void keepOpen(Entry& entry);
  auto positionOf(_t_PDDoc* document) const;

  // The one asked for last stands at the end, where the next question begins.
  miVector<Entry> m_documents;
};
