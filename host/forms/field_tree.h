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

struct FieldTree {
  std::vector<FoundField> fields;  // in tree order
  bool hasRepeated = false;        // some are listed in several places
};

// The signature that other viewers find in a field or widget, the null object when there is none. They go up
// from it by its /Parent, while we go down the tree of fields, and a forger can make these ways disagree.
CosObj signatureOf(CosObj fieldOrWidget);

// What is below the form's /Fields. A broken or repeated branch is left out and hides no other.
FieldTree readFieldTree(CosObj form);

// One that is a field by itself, behind the others.
void appendWidget(FieldTree& tree, CosObj widget);

}  // namespace host
