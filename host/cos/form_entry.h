// The catalog's interactive-form entry has its own name in memory. Reader and writer translate it here.
#pragma once

#include "host/cos/objects.h"

namespace host::cos {

inline constexpr std::string_view kFormEntryInFiles = "AcroForm";
inline constexpr std::string_view kFormEntry = "QuenForm";

// The catalog as callers know it. False when it has no such entry.
inline bool renameFormEntry(ObjectStore& store, Slot catalog) {
  Dict* dict = store.unread(catalog).as<Dict>();
  const NameId inFiles = store.names().id(kFormEntryInFiles), inMemory = store.names().id(kFormEntry);
  if (!dict || !dict->get(inFiles)) return false;
  std::erase_if(dict->entries, [&](const auto& entry) { return entry.first == inMemory; });
  for (auto& [key, value] : dict->entries) {
    if (key == inFiles) key = inMemory;
  }
  return true;
}

}  // namespace host::cos
