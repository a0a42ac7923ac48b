// Names of dictionary entries, written where they are used: hostCos_DictGet(page, "Contents"_name).
#pragma once

#include <algorithm>

#include "host/api/core.h"

namespace host {

template <std::size_t N>
struct NameText {
  char text[N];
  constexpr NameText(const char (&literal)[N]) { std::copy_n(literal, N, text); }
};

// The atom is looked up once for each literal.
template <NameText name>
Atom operator""_name() {
  static const Atom atom = hostCore_AtomFromString(name.text);
  return atom;
}

}  // namespace host
