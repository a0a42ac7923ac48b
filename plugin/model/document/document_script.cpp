#include "plugin/model/document/document_script.h"

#include "host/api/core.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/base/containers.h"

DocumentScript::DocumentScript(_t_PDDoc* document)
    : m_document(hostJV_DocObjFromPDDoc(document)), m_context(hostJV_ObjectGetContext(m_document)) {
  hostJV_ContextEnter(m_context);
}

DocumentScript::~DocumentScript() {
  guard(
      [&] {
        hostJV_ContextLeave(m_context);
        hostJV_ObjectDestroy(m_document);
      },
      swallow);
}

_s_JVObjectRec* DocumentScript::arrayObject(std::initializer_list<_s_JVValRec*> elements) const {
  miVector<_s_JVValRec*> list(elements);
  return hostJV_ObjectCreateArrayFromVals(m_context, list.data(), static_cast<i32>(list.size()), 1);
}

_s_JVValRec* DocumentScript::array(std::initializer_list<_s_JVValRec*> elements) const {
  return hostJV_ValCreateObject(m_context, 1, arrayObject(elements));
}

_s_JVValRec* DocumentScript::call(const char* method, std::initializer_list<_s_JVValRec*> arguments) const {
  _s_JVValRec* const result = hostJV_ValCreate(m_context, 1);
  if (!hostJV_ObjectCallMethod(m_document, method, arrayObject(arguments), result))
    hostCore_Raise(kErrFailed);
  return result;
}
