#include "plugin/foundation/text/string_ids.h"

constinit const std::array<const char*, IDS_COUNT + 1> miZStrings = [] {
  std::array<const char*, IDS_COUNT + 1> tags;
  tags.fill("");
#define X(id, name) tags[id] = "$$$IDS_" #name;
  STRING_IDS(X)
#undef X
  return tags;
}();
