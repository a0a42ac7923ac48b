// Metrics of the fonts that every reader brings and that files name without describing them.
#pragma once

#include <string_view>

namespace host {

// In 1/1000 em.
struct StandardFont {
  std::string_view name;
  short left, bottom, right, top;
  short xHeight, descent, stemWidth;
};

// Null for any other font. A subset prefix doesn't count.
const StandardFont* findStandardFont(std::string_view name);

}  // namespace host
