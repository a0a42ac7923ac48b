// Keeps whether a document needs saving, whatever is drawn into it meanwhile.
#pragma once

#include "plugin/core/guard.h"
#include "plugin/foundation/cos/document_flags.h"

// Lives on the stack of an operation that shows a signature's status anew, which nobody would want to save.
class KeepSavedState {
 public:
  explicit KeepSavedState(_t_PDDoc* document)
      : m_objects(hostPDModel_DocGetCosDoc(document)),
        m_needsSave(hostPDModel_DocGetFlags(document) & kDocNeedsSave),
        m_flags(document, ~0u) {}
  KeepSavedState(const KeepSavedState&) = delete;
  ~KeepSavedState() {
    guard([&] { hostCos_DocSetDirty(m_objects, m_needsSave); }, swallow);
  }

 private:
  _t_CosDoc* const m_objects;
  const bool m_needsSave;
  const CKeepPDDocFlags m_flags;
};
