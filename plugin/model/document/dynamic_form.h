// Signatures of a form that another extension renders. It throws fields away and makes new ones of the same
// names; what was signed in them is kept by name meanwhile and put back.
#pragma once

#include "host/api/types.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

class CVeraneDocument;
class CVeraneSignature;

// Belongs to its document. In one without such a form it does nothing.
class DynamicForm {
 public:
  explicit DynamicForm(CVeraneDocument& document) : m_document(document) {}

  bool isThere() const;

  // Around the rendering.
  void StartDynamicRendering();
  void EndDynamicRendering();
  bool IsDynamicDocRendering() const { return m_isRendering; }

  // Before a signed field goes, with this widget. False for a value that isn't worth keeping: it changed
  // since it was signed, and wasn't kept before.
  bool keep(CVeraneSignature* signature, CosObj widget);
  // Into the new field; the name is PDF text, or null. False when nothing was kept under it.
  bool putBack(CosObj field, const char* name) const;
  // For a signature that was cleared on purpose; nothing happens during a rendering.
  void RemoveCachedSigValues(const CQSText& name);

 private:
  struct Kept {
    CosObj value, appearance;
  };

  CVeraneDocument& m_document;
  bool m_isRendering = false;
  miMap<CQSText, Kept> m_kept;
};
