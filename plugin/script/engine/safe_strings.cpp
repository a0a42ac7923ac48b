#include "plugin/script/engine/safe_strings.h"

#include "host/api/core.h"
#include "plugin/script/engine/value.h"

// Holds the atom of the string, which nobody can change afterwards.
static constexpr char kMark[] = "SafeString";

static void* markFor(const std::string& string) {
  return reinterpret_cast<void*>(static_cast<std::uintptr_t>(hostCore_AtomFromString(string.c_str())));
}

_s_JVValRec* JVValCreateSafeString(_s_JVContextRec* context, u16 own, const char* bytes) {
  CJV::ValRef string = hostJV_ValCreateString(context, own, bytes);
  const CJV::Object object(string);
  object.setPrivateData(kMark, markFor(std::string(string)));
  string = static_cast<_s_JVObjectRec*>(object);
  return string;
}

bool JVValIsSafeString(_s_JVValRec* value) {
  const CJV::ValRef string = value;
  if (string.type() != kJVObject) return false;
  void* const mark = CJV::Object(string).getPrivateData(kMark);
  return mark && mark == markFor(std::string(string));
}
