/*
 * Grants a permission, at once or through a later Grant(), and lets the destructor undo it in the
 * way that the mode asks for.
 */
#include "plugin/core/permission_elevation.h"

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "plugin/core/guard.h"

ElevatePDDocPermissions::ElevatePDDocPermissions(_t_PDDoc* document, u32 object, u32 operation, bool grantNow,
                                                 Mode mode)
    : m_document(document), m_object(object), m_operation(operation), m_mode(mode) {
  if (grantNow) Grant();
}

void ElevatePDDocPermissions::Grant() {
  if (!m_document) return;
  if (m_mode == kWhenRefused) {
    // An answer of 0 means already allowed; m_granted then stays false and the destructor leaves
    // the permission alone.
    if (hostPDModel_DocPermRequest(m_document, m_object, m_operation, nullptr) == 0) return;
    m_granted = true;
  }
  hostCoreTool_DocGrantPermission(m_document, m_object, m_operation);
}

ElevatePDDocPermissions::~ElevatePDDocPermissions() {
  if (!m_document) return;
  // An error that left a destructor would end the program.
  guard(
      [&] {
        if (m_mode == kAlways) hostCoreTool_DocSetCertifiedState(m_document, 1);
        if (m_granted) hostCoreTool_DocRevokePermission(m_document, m_object, m_operation);
      },
      swallow);
}
