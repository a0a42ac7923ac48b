// What stands below a Japanese, Chinese or Korean font of the store: one CID font, described well enough for
// a viewer to choose a font of its own. Nothing is embedded, and no font file is read.
#pragma once

#include "host/api/cos.h"

// The name of the CID font below the font of this base name; kNoAtom for any other.
Atom DescendantFontOf(Atom baseName);

// A new /DescendantFonts array in the store's document. A base name that isn't of the language gets its
// default font: Mincho, MHei, STSong, HYGoThic.
CosObj FontGetKanjiDescendant(CosObj store, Atom baseName);
CosObj FontGetCHTDescendant(CosObj store, Atom baseName);
CosObj FontGetCHSDescendant(CosObj store, Atom baseName);
CosObj FontGetKORDescendant(CosObj store, Atom baseName);
