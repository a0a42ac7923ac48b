// Where the store gets a font that isn't one of the known ones: from those installed on this system.
#pragma once

#include "host/api/cos.h"

// Makes the installed font of this name a font of the store, embedded where its licence allows, and enters it
// under the name. "WinCP1251+Name" asks for the font "Name" in that code page; text fonts always get
// PDFDocEncoding. The null object when there is no such font or it can't be made; raises only when the host
// lacks the font's language.
CosObj FontNewTrySysFonts(CosObj store, Atom name, bool matchByPostScriptName);
