// Calls methods of a document's script object: fields are made and removed through them, as scripts do it.
#pragma once

#include <initializer_list>

#include "host/api/script.h"

// Lives on the stack. Values belong to the engine, which frees them when this ends.
class DocumentScript {
 public:
  explicit DocumentScript(_t_PDDoc* document);
  DocumentScript(const DocumentScript&) = delete;
  ~DocumentScript();

  // Strings are PDF text or UTF-8.
  _s_JVValRec* value(const char* string) const { return hostJV_ValCreateString(m_context, 1, string); }
  _s_JVValRec* value(i32 number) const { return hostJV_ValCreateInt32(m_context, 1, number); }
  _s_JVValRec* array(std::initializer_list<_s_JVValRec*> elements) const;

  // Raises kErrFailed when the method fails. The result is the engine's.
  _s_JVValRec* call(const char* method, std::initializer_list<_s_JVValRec*> arguments) const;

 private:
  _s_JVObjectRec* arrayObject(std::initializer_list<_s_JVValRec*> elements) const;

  _s_JVObjectRec* m_document;
  _s_JVContextRec* m_context;
};
