// Fonts being made for a document, from a font dictionary or an installed font.
#pragma once

#include <map>
#include <string>

#include "host/api/fonts.h"

namespace host {

struct FontIdentity {
  std::string name;
  Atom type = kNoAtom, cidOrdering = kNoAtom;
};
FontIdentity identityOf(_t_PDEFont* font);

// The CMap that tells readers which characters a font's codes mean.
std::string unicodeMap(const std::map<u32, char32_t>& characters, int codeBytes);

// As far as the caller's record reaches; its size stays.
void copyProperties(const OSFontProperties& properties, OSFontProperties* out);

}  // namespace host
