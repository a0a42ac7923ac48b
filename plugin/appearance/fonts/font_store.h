// The fonts of a document under the names that content calls them by. A store is any resource dictionary;
// the fonts in it belong to its document.
#pragma once

#include "host/api/cos.h"
#include "plugin/appearance/fonts/known_fonts.h"

// The resources of the document's form. The form, they and the list of fields are made where they are
// missing.
CosObj FontGetDefaultStore(_t_CosDoc* document);

// The null object when the store has no such font.
CosObj FontGet(CosObj store, Atom name);

// Makes a font dictionary and enters it in the store, in the place of any of that name. The name is the
// abbreviation of a known font, else that of an installed one, as FontNewTrySysFonts takes it. The null
// object when there is no such font or it can't be made; raises only when the host lacks the font's language.
CosObj FontNew(CosObj store, Atom name, bool matchByPostScriptName = false);

// The store's font, made where it is missing.
CosObj FontGetOrNew(CosObj store, Atom name);

// The same for a known font whose codes must be those of PDFDocEncoding. Where a form has a font of its own
// by that name, it is left there, and the answer is in no store.
CosObj FontGetOrNewInPDFDoc(CosObj store, Atom name);

void FontDelete(CosObj store, Atom name);
