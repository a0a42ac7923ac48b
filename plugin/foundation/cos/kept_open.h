// Holds a document open for as long as somebody works with it: whoever hears of that work may close the
// document, and its context and signatures would go with it.
#pragma once

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/guard.h"

class KeptOpen {
 public:
  explicit KeptOpen(_t_PDDoc* document) : m_document(document) { hostPDModel_DocAcquire(m_document); }
  KeptOpen(const KeptOpen&) = delete;
  ~KeptOpen() {
    guard([&] { hostPDModel_DocRelease(m_document); }, swallow);
  }

 private:
  _t_PDDoc* const m_document;
};
