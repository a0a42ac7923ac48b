// What a font dictionary says about its font: family, stretch and weight, and the character collection.
// The descriptor of a composite font is that of its descendant.
#pragma once

#include "host/api/cos.h"
#include "host/api/fonts.h"

// Adds /FontFamily, /FontStretch and /FontWeight where the descriptor lacks them and the properties have
// them. Nothing for a font without a descriptor, or for what is no font of a document.
void UpdateFontDescriptorFromOSFontProperties(CosObj font, const OSFontProperties* properties);
// The same with what the system knows of the font. Only with `keepDocState` does the document need saving for
// it. Raises when the dictionary is no usable font.
void UpdateFontDescriptor(CosObj font, bool keepDocState);

// The family in UTF-8; the descriptor is completed when it names none. kNoAtom when it isn't known.
Atom GetFontFamilyFromCosObj(CosObj font);

// Fills a /CIDSystemInfo dictionary.
void nameCharacterCollection(CosObj systemInfo, const char* ordering, i32 supplement);
// Says of a composite font that its CIDs are of no collection. Never raises.
void FixUpCIDSystemInfoForIdentityFont(CosObj font);
