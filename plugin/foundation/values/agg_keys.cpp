#include "plugin/foundation/values/agg_keys.h"

#include <algorithm>

CEStr keyOf(Atom atom) {
  const std::string_view name = hostCore_AtomGetString(atom);
  if (std::ranges::any_of(name, [](char c) { return c & 0x80; })) {
    const CEStr utf8 = EStrNewImpl(name.data(), kESPlatform);
    CEStr key = EStrCopySetEncodingImpl(utf8, kESUCS2);
    // Other bytes don't come back as they were.
    if (EStrGetContent(EStrCopySetEncodingImpl(key, kESPlatform)) == name) return keyOf(key);
  }
  return EStrNewImpl(name.data(), kESPDFText);
}

CEStr nameOf(const _EStrRec* string) {
  CEStr name = keyOf(string);
  if (EStrGetEncoding(name) == kESUCS2) EStrSetEncoding(name, kESPlatform);
  return name;
}
