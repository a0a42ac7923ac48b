// A font store is a resource dictionary. It keeps fonts, encodings and Unicode maps by name, each kind in a
// dictionary of its own: these reach into one of them.
#pragma once

#include "plugin/foundation/cos/cos_object.h"

// The null object when there is none.
inline CCosObj getStoreEntry(CCosDict store, Atom kind, Atom name) {
  const CCosDict entries = store.get(kind);
  return entries.getType() == kCosDict ? entries.get(name) : CCosObj();
}

inline void removeStoreEntry(CCosDict store, Atom kind, Atom name) {
  const CCosDict entries = store.get(kind);
  if (entries.getType() == kCosDict && entries.known(name)) entries.remove(name);
}
