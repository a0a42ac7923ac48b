// The field tree of a file, read as a whole.
#pragma once

#include <string>
#include <vector>

#include "host/api/types.h"

namespace host {

struct FoundField {
  CosObj dict;
  int parent = -1;              // index of the field above it
  std::u16string name;          // full name
  std::vector<CosObj> widgets;  // the dictionary itself when field and widget are one
  bool hasFieldKids = false;
};

// The fields below the form's /Fields in tree order. A broken or repeated branch is left out and hides no
// other.
std::vector<FoundField> readFieldTree(CosObj form);

}  // namespace host
