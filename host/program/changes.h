// What was done to a document after one of its signatures, in words for the terminal.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "host/program/documents.h"

struct CPDField;

struct LaterChanges {
  std::vector<std::string> lines;  // at least one
  // More was done than filling in fields and adding later signatures.
  bool differsFromSigned = false;
};

// Where the range of the field's signature ends; 0 when it has none.
i64 signedEndOf(const ObjectRef& field);

// The listing has fields by their names, and several may have one. For one document, which stays as it is.
class Namesakes {
 public:
  // Of the signature of each field of this one's name; 0 for those that have none. One that only holds other
  // fields, and has no widget, is left out.
  std::vector<i64> signedEnds(const Value& listed);

 private:
  struct Namesake {
    CPDField* field;
    std::optional<i64> signedEnd;  // once it was asked for
  };
  std::map<std::string, std::vector<Namesake>> fields_;
};

// What has broken a signature is a change, also when the listing has no word for it. Throws MemberError when
// they can't be listed.
LaterChanges changesSince(const ObjectRef& field, Namesakes& namesakes, bool isBroken);
