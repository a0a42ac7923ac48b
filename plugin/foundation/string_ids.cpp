#include "plugin/foundation/string_ids.h"

static constexpr auto kTags = [] {
  std::array<const char*, IDS_COUNT + 1> tags;
  tags.fill("");
#define X(id, name) tags[id] = "$$$IDS_" #name;
  STRING_IDS(X)
#undef X
  return tags;
}();

const std::array<const char*, IDS_COUNT + 1> miZStrings = kTags;
