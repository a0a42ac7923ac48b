// Finds fonts for descriptions by walking the store and the system, without the font manager's catalogues.
// Weight and slant must be exact for a match.
#pragma once

#include "plugin/library/fonts/css_font_data.h"

// Among the fonts of a resource dictionary, until one comes that the preferences refuse.
bool FontGetFromCSSFontProperties(CosObj resources, CSSFontData* description);
// Among the system's fonts, after the standard ones if asked to. A font that can't be read is passed over.
bool FontNewFromCSSFontProperties(CSSFontData* description, bool tryStandard);
// In one walk over the system's fonts. True when none is left searching.
bool FontVectorNewFromCSSFontProperties(miVector<CSSFontData>& descriptions);

// The document's fonts, the standard ones, the system's, and last one of the generic family. Afterwards each
// description's font is in its store.
void FontGetOrNewFromCSSFontProperties(CosObj resources, miVector<CSSFontData>& descriptions);
