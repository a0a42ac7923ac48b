// The fonts that the store knows by an abbreviation, as CSS sees them: "HeBo" is the family "Helvetica" in
// bold. Families are compared exactly. kNoAtom is the answer for whatever isn't one of them.
#pragma once

#include "plugin/library/fonts/css_font_data.h"

Atom BaseFontGetFamilyName(Atom abbreviation);
Atom FamilyNameAndStyleFromBase14(Atom abbreviation, bool* bold, bool* italic);
Atom ExtendedBase14FontFromFamilyNameWithStyle(Atom family, bool bold, bool italic);
Atom getFontNameFromProps(bool bold, bool italic, Atom boldName, Atom italicName, Atom boldItalicName,
                          Atom regularName);

// By the abbreviation or the name in /BaseFont. The generic family stays as it is.
void BaseFontGetOSFontProperties(Atom name, OSFontProperties* properties);

// Makes a standard font the description's fallback, by its script or else its generic family. False, and no
// change, when that font can't be made.
bool BasefontGetOrNewFromGenericFamilyAndScript(CSSFontData& description);
