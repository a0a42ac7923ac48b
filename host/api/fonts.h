// "PDSysFont": the fonts installed on this system. Handles are borrowed and live for the whole run.
#pragma once

#include "host/api/table.h"

HOST_TABLE(PDSysFont, "PDSysFont", 0x40000, gPDSysFontHFT, gPDSysFontVersion);

// Properties of a font as the system knows them. Filled only as far as `size` reaches.
struct OSFontProperties {
  u32 size = sizeof(OSFontProperties);
  u32 weight = 0;  // 100 to 900
  u32 zero1 = 0;
  u16 italic = 0;
  u16 zero2 = 0;
  i32 script = 0;          // -1 for symbolic fonts
  Atom stretch = kNoAtom;  // "Normal", "Condensed", …
  u16 zero3 = 0;
  Atom genericFamily = Atom{};  // "serif", "sans-serif", "cursive", "monospace", "fantasy", "Symbol" or 0
  Atom familyName = kNoAtom;    // in UTF-8
  u32 zero4 = 0;
};

struct PDSysFontAttrs {
  Atom name = kNoAtom, type = kNoAtom;
  u32 zero1 = 0;
  u32 flags = 0;  // 4 symbolic, 32 nonsymbolic
  u16 zero2[21] = {};
  Atom psName = kNoAtom;
  u16 zero3[3] = {};
  Atom cidOrdering = kNoAtom;  // none for a font without character collection
  u32 zero4[3] = {};
  u32 embedding = 0;   // 1 forbidden, 2 restricted
  u32 technology = 0;  // 1 Type 1, 6 to 8 other kinds that can be embedded
};

// All fonts in a stable order; false ends the walk.
HOST_OPERATION(PDSysFont, 1, EnumSysFonts,
               void(Callback<HostBool(_t_PDSysFont* font, void* data)> procedure, void* data));
// match 1: by the name alone. Null when there is none.
HOST_OPERATION(PDSysFont, 2, FindByAttrs, _t_PDSysFont*(const PDSysFontAttrs* wanted, i32 size, i32 match));
// match 1: by name; 7: by name, type and character set. Null when there is none.
HOST_OPERATION(PDSysFont, 3, FindForFont, _t_PDSysFont*(_t_PDEFont* font, i32 match));
// Fills at most `size` bytes.
HOST_OPERATION(PDSysFont, 4, GetAttrs, void(_t_PDSysFont* font, PDSysFontAttrs* out, i32 size));
// The full font name, not the family.
HOST_OPERATION(PDSysFont, 5, GetNameAtom, Atom(_t_PDSysFont* font));
// Null when not available; given back with ReleasePlatformData.
HOST_OPERATION(PDSysFont, 6, AcquirePlatformData, void*(_t_PDSysFont* font));
HOST_OPERATION(PDSysFont, 7, ReleasePlatformData, void(_t_PDSysFont* font, void* data));
