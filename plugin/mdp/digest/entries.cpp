/*
 * Collects the entries of dictionaries and name trees into a sorted map through one callback that
 * both enumerations share.
 */
#include "plugin/mdp/digest/entries.h"

static HostBool CosObjEnumProcWrapper(CosObj key, CosObj value, void* entries) {
  static_cast<SortedEntries*>(entries)->insert_or_assign(key, value);
  // Anything but 0 lets the enumeration go on to the next entry.
  return 1;
}

SortedEntries sortedEntriesOf(CCosDict dict) {
  SortedEntries entries;
  hostCos_ObjEnum(dict, CosObjEnumProcWrapper, &entries);
  return entries;
}

SortedEntries sortedEntriesOfTree(_t_PDDoc* document, Atom tree) {
  SortedEntries entries;
  const CosObj root = hostPDModel_DocGetNameTree(document, tree);
  if (hostPDModel_NameTreeIsValid(root)) hostPDModel_NameTreeEnum(root, CosObjEnumProcWrapper, &entries);
  return entries;
}

CCosArray arrayOf(CCosDict holder, Atom key) {
  const CCosObj entry = entryOf(holder, key);
  // An entry of another type counts as a missing one.
  return entry.getType() == kCosArray ? entry : CCosObj();
}
