// The fonts that are installed on this system: finding one, and what it is like. Their handles belong to the
// host.
#pragma once

#include <functional>

#include "host/api/fonts.h"
#include "plugin/foundation/cos/editing_object.h"

// Whether the host's table of system fonts can be used. Without it there are none.
bool hasSysFonts();

// Until `visit` answers false.
void forEachSysFont(std::function<bool(_t_PDSysFont*)> visit);

// --- finding ---

struct SysFontSearch {
  Atom name = kNoAtom;
  EditingObject<_t_PDSysFont> found = {};
  bool matchByPostScriptName = false;  // else by the full name
  Atom type = kNoAtom;                 // such as "TrueType"; none: any
};
// For hostPDSysFont_EnumSysFonts, with a SysFontSearch: ends the walk at the first match.
HostBool FontNewTrySysFontsEnumProc(_t_PDSysFont* font, void* search);
// That whole walk. Null when no font matches.
EditingObject<_t_PDSysFont> findSysFont(Atom name, bool matchByPostScriptName = false, Atom type = kNoAtom);

// --- what a font is like ---

enum SysFontFlag : u32 { kSysFontSymbolic = 4, kSysFontNonsymbolic = 32 };
enum SysFontRestriction : u32 { kEmbeddingForbidden = 1, kEmbeddingRestricted = 2 };
enum SysFontStyle : i32 { kRegularStyle = 0, kBoldStyle = 1, kItalicStyle = 2, kBoldItalicStyle = 3 };

PDSysFontAttrs sysFontAttributes(_t_PDSysFont* font);
SysFontStyle StyleFromPDSysFont(_t_PDSysFont* font);

bool SysFontIsSymbolic(_t_PDSysFont* font);
// By the font's full name. False for the known fonts, and for one that isn't installed.
bool FontIsSymbolic(Atom name);

// A restricted font may go into a document that is only read, not into one whose text is edited.
constexpr i32 kEmbedForEditing = 1;
bool LegalToEmbedThisSysFont(_t_PDSysFont* font, i32 usage);
