// What dictionaries and name trees hold, in an order that doesn't depend on how the file stores them.
#pragma once

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"

// The keys are names for a dictionary, strings for a name tree. Of two equal ones the later counts.
using SortedEntries = miMap<CosObj, CCosObj, LexicoGraphicOrder>;

SortedEntries sortedEntriesOf(CCosDict dict);
// None when the document has no such tree.
SortedEntries sortedEntriesOfTree(_t_PDDoc* document, Atom tree);

// The null object also when the holder is no dictionary, as it may be anywhere in a damaged file.
inline CCosDict entryOf(CCosDict holder, Atom key) { return holder.known(key) ? holder.get(key) : CCosObj(); }
// An array without elements when the entry is none.
CCosArray arrayOf(CCosDict holder, Atom key);
