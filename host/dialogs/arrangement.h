// Where the elements of a layout come to stand: sizes are made from the leaves up, places from the top down.
#pragma once

#include <map>

#include "host/dialogs/objects.h"

namespace host::dialogs {

// What a layout says about one element.
struct Wishes {
  std::optional<i32> width, height;
  i32 indent = 0;
  bool centresChildren = false;
};
using WishesByElement = std::map<const Element*, Wishes>;

// Gives the element its size at (0, 0), and all that is in it size and place.
void arrange(Element& element, WishesByElement& wishes);

}  // namespace host::dialogs
