// How far the glyphs of a font reach: enough to know where a text can't be.
#pragma once

#include "host/forms/page_content.h"

namespace host {

// For a size of 1. Rather too much than too little.
struct GlyphReach {
  Box box{0, -0.4, 1, 1.1};  // around each glyph, from the point where it is set
  double advance = 1;        // to the next one
  bool isType3 = false;
};

GlyphReach reachOf(CosObj font);

}  // namespace host
