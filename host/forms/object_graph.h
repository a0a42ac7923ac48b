// Everything that an object leads to, and by which ways.
#pragma once

#include <vector>

#include "host/api/types.h"

namespace host {

// Containers, direct ones too, and indirect scalars, each once. Numbers below are places in `objects`.
struct ObjectGraph {
  struct Link {
    u32 from = 0, to = 0;
    Atom key = kNoAtom;  // none: an array element
    u32 index = 0;
  };
  std::vector<CosObj> objects;  // the start first, then by growing distance from it
  std::vector<u32> distances;
  std::vector<u32> firstLinks;  // by which each was found, on a shortest way; nothing for the start
  std::vector<Link> links;
};

// A damaged object reads as null and leads nowhere. Any other error passes: half a graph would look like a
// whole.
ObjectGraph readObjectGraph(CosObj start);

}  // namespace host
