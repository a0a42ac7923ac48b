// Which characters of a font have a glyph, as the library draws them.
#pragma once

#include <CharTypes.h>
#include <splash/SplashFont.h>

namespace host {

bool hasGlyph(SplashFont& font, CharCode code);

}  // namespace host
