// Keeps flags of a document as they were, whatever is done to it meanwhile.
#pragma once

#include "host/api/cos.h"
#include "host/api/pdmodel.h"

// Lives on the stack of an operation that changes the document; at its end the flags of the mask are put
// back. Nothing happens for a document without pages.
class CKeepPDDocFlags {
 public:
  CKeepPDDocFlags(_t_PDDoc* doc, u32 mask);
  CKeepPDDocFlags(_t_CosDoc* doc, u32 mask) : CKeepPDDocFlags(hostPDModel_DocFromCosDoc(doc), mask) {}
  CKeepPDDocFlags(CosObj object, u32 mask) : CKeepPDDocFlags(hostCos_ObjGetDoc(object), mask) {}
  CKeepPDDocFlags(const CKeepPDDocFlags&) = delete;
  ~CKeepPDDocFlags();

 private:
  _t_PDDoc* m_doc;
  u32 m_mask;
  u32 m_saved;
};
