// The number that stands for a name: the id of an icon, from its file name, and in its low 16 bits the place
// of a text in its dictionary, from its key.
#pragma once

#include <glib.h>

#include <string_view>

#include "host/api/types.h"

inline u32 nameHash(std::string_view name) {
  // GLib hashes the characters of its own string type.
  const GString characters{const_cast<gchar*>(name.data()), name.size(), 0};
  return g_string_hash(&characters);
}
