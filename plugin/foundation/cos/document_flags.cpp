#include "plugin/foundation/cos/document_flags.h"

#include "plugin/foundation/base/guard.h"

CKeepPDDocFlags::CKeepPDDocFlags(_t_PDDoc* doc, u32 mask)
    : m_doc(doc), m_mask(mask), m_saved(doc ? hostPDModel_DocGetFlags(doc) : 0) {}

CKeepPDDocFlags::~CKeepPDDocFlags() {
  if (!m_doc) return;
  guard(
      [&] {
        hostPDModel_DocSetFlags(m_doc, m_saved & m_mask);
        hostPDModel_DocClearFlags(m_doc, m_mask & ~m_saved);
      },
      swallow);
}
