// Fonts of a document under short names, such as "Helv".
#pragma once

#include "host/api/cos.h"

// The resources of the document's form, made where they are missing.
CosObj FontGetDefaultStore(_t_CosDoc* document);
// The font dictionary of this name in the store, made where it is missing.
CosObj FontNew(CosObj store, Atom name, i32 flags);
