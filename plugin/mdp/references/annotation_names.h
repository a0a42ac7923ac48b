// Names for annotations that have none, so that a certified document's can be told apart later.
#pragma once

#include "host/api/pdmodel.h"
#include "plugin/foundation/cos/cos_object.h"

// On all pages, templates and named pages. Those named before an error keep their names.
void EnsureUniqueAnnotsIDs(_t_PDDoc* document);
void EnsureUniqueAnnotsIDs(_t_PDPage* page);
void EnsureUniqueAnnotsIDs(CosObj page);
// Widgets of fields and popups with a parent need none. A name that is there stays, even one that another
// annotation has too.
void EnsureUniqueAnnotsID(CCosDict annotation);
