// What was done to a document after one of its signatures, in words for the terminal.
#pragma once

#include <string>
#include <vector>

#include "host/program/documents.h"

struct LaterChanges {
  std::vector<std::string> lines;  // at least one
  // More was done than filling in fields and adding later signatures.
  bool differsFromSigned = false;
};

// Where the range of the field's signature ends; 0 when it has none.
i64 signedEndOf(const ObjectRef& field);

// What has broken a signature is a change, also when the listing has no word for it. Throws MemberError when
// they can't be listed.
LaterChanges changesSince(const ObjectRef& field, bool isBroken = false);
