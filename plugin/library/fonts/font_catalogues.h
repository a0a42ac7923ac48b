// What the font manager knows, from its Init to its Term.
#pragma once

#include "plugin/library/fonts/font_data.h"

// Without regard to case.
struct FontNameLess {
  bool operator()(Atom a, Atom b) const;
};
using FontsByFamily = miMap<Atom, miVector<FontData>, FontNameLess>;

struct FontCatalogues : CmiAlloc {
  FontsByFamily baseFonts, sysFonts;
  miMap<_t_CosDoc*, FontsByFamily> docFonts;
  miMap<i32, bool> hasResources;  // by script, once looked for

  miList<std::shared_ptr<_t_PDSysFont>> unnamed;  // not yet in sysFonts
  bool areNamesLoaded = false;
  FontsByFamily::iterator nextToRead;
};

// Begins the manager if need be, and has all names loaded.
FontCatalogues& completeCatalogues();

// Those that its form's store still has. It is loaded if need be, and with `reload` in any case.
const FontsByFamily& documentFonts(_t_CosDoc* document, bool reload);
