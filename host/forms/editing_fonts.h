// Fonts being made for a document, from a font dictionary or an installed font.
#pragma once

#include <string>

#include "host/api/fonts.h"

namespace host {

struct FontIdentity {
  std::string name;
  Atom type = kNoAtom, cidOrdering = kNoAtom;
};
FontIdentity identityOf(_t_PDEFont* font);

// As far as the caller's record reaches; its size stays.
void copyProperties(const OSFontProperties& properties, OSFontProperties* out);

}  // namespace host
