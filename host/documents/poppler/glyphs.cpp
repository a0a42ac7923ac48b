#include "host/documents/poppler/glyphs.h"

#include <dlfcn.h>
#include <ft2build.h>
#include FT_FREETYPE_H

static FT_UInt lastLoaded = 0;

// The library tells nobody but FreeType which glyph a code gets, and finds it by rules of its own for each
// kind of font. So we listen: a program's functions come before those of its libraries, and the library calls
// this one.
FT_Error FT_Load_Glyph(FT_Face face, FT_UInt glyph, FT_Int32 flags) {
  static const auto load = reinterpret_cast<decltype(&FT_Load_Glyph)>(dlsym(RTLD_NEXT, "FT_Load_Glyph"));
  lastLoaded = glyph;
  return load(face, glyph, flags);
}

namespace host {

bool hasGlyph(SplashFont& font, CharCode code) {
  constexpr FT_UInt kMissing = 0;  // the box, or the gap, that stands for all that a font lacks
  lastLoaded = kMissing;
  return font.getGlyphAdvance(static_cast<int>(code)) >= 0 && lastLoaded != kMissing;
}

}  // namespace host
