// Whether the signatures of a document have survived what a script did to it.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/api/types.h"

// As `verify` judges them, by the file alone. A session must be there.
class Signatures {
 public:
  Signatures() = default;  // none
  // Failures call the file by this name.
  Signatures(const std::string& path, const std::string& name);

  // A line for each that isn't intact, new ones too, unless it wasn't before either.
  std::vector<std::string> brokenSince(const Signatures& before) const;
  // The names of their fields.
  std::vector<std::string> removedSince(const Signatures& before) const;

 private:
  // The field's name, which others may have too, and where the signed bytes end.
  using Key = std::pair<std::string, i64>;
  std::map<Key, std::string> faults_;  // empty for those that are intact
};

// Whether this file may get its name. Throws a Failure when one of its signatures isn't intact though it is
// new or was intact before, and tells the person of those that are gone. Answers what it has.
Signatures requireIntact(const Signatures& before, const std::string& path, const std::string& name);
