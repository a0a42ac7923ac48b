// From the name that users know a font by to the name that FontNew takes. Styles are those of SysFontStyle.
#pragma once

#include "host/api/types.h"

// The installed font of this name and style. With `useFixedNames` a known font stands in for those that look
// like it, where the name tells its character set. kNoAtom when there is none. The encoding isn't looked at.
Atom FontNameFromSysFontName(const char* systemName, HostEncoding encoding, i32 style, bool useFixedNames);
// The same, else the regular style, else Helvetica in the style.
Atom FontNameFromSysFontNameSure(const char* systemName, HostEncoding encoding, i32 style,
                                 bool useFixedNames);

// The sixteen answers that were wanted last. With `store` it takes *value, else it looks it up and answers
// whether it was there.
bool FontNameFromSysFontNameCache(Atom name, i32 style, bool store, Atom* value);

// --- character sets ---

// "(CS204) Name"
Atom MungeFontNameAndCharset(const char* name, u8 charset);
// Names of this system's fonts carry no character set: answers the name, and stores the default set, 1,
// unless the pointer is null.
const char* DemungeFontNameAndCharset(const char* name, u8* charset);

// 0 for one that isn't known. Of a character set only the low byte counts.
i32 ConvertCharsetFromCodePage(i32 codePage);
i32 ConvertCodePageFromCharset(i32 charset);
