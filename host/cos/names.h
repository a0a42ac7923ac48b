// The names of one document, each stored once. They become atoms of the process only when somebody asks, so
// that a file can't fill the atom table.
#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>

#include "host/api/types.h"

namespace host::cos {

enum class NameId : u32 {};

class NameTable {
 public:
  NameId id(std::string_view text);
  NameId id(Atom atom);
  // Followed by three zero bytes.
  std::string_view text(NameId name) const;
  Atom atom(NameId name);

 private:
  std::deque<std::string> texts_;
  std::unordered_map<std::string_view, NameId> ids_;
  std::unordered_map<Atom, NameId> idOfAtom_;
  std::unordered_map<NameId, Atom> atomOfId_;
};

}  // namespace host::cos
