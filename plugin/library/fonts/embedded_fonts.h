// Fonts that a document carries, and whether their licence allows editing text with them.
#pragma once

#include "host/api/cos.h"
#include "host/api/fonts.h"
#include "plugin/foundation/cos/editing_object.h"

// Whether the same font is installed, and nothing restricts embedding it.
bool IsLegallyEmbeddedForEdit(CosObj font);
// The installed font of this name, in the format that may be embedded for the usage if there are two. Null
// when there is none.
EditingObject<_t_PDSysFont> PDSysFontByNameForUsage(Atom name, i32 usage);

// The descriptor of a font that is not composite; else the null object.
CosObj descriptorOfSimpleFont(CosObj font);
bool IsSingleByteFontEmbedded(CosObj font);
// Takes the font file out of one that is not composite.
void UnembedFont(CosObj font);

// Whether the installed font of this name can't take the embedded one's place: it is restricted, or of
// another format. False when there is none.
bool clashesWithInstalledFont(CosObj font, Atom name);
