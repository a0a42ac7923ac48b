#include "host/documents/shared_annotations.h"

#include <utility>

#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {

CosObj SharedAnnotations::ownList(CosObj holder, Atom key) {
  const CosObj list = entryOf(holder, key);
  findHolders(list);
  const auto holders = holders_.find(keyOf(list));
  if (holders == holders_.end() || holders->second < 2) return list;
  --holders->second;
  const CosObj own = hostCos_ObjCopy(list, hostCos_ObjGetDoc(list), 0);
  hostCos_DictPut(holder, key, own);
  return own;
}

bool SharedAnnotations::isOnOthers(CosObj page, CosObj annot) {
  findHolders(entryOf(page, "Annots"_name));
  const auto places = places_.find(keyOf(annot));
  return places != places_.end() && places->second > 1;
}

void SharedAnnotations::leavePage(CosObj annot) {
  if (const auto places = places_.find(keyOf(annot)); places != places_.end()) --places->second;
}

// Only a list that is an object by itself can have several.
void SharedAnnotations::findHolders(CosObj list) {
  if (!isArray(list) || !hostCos_ObjIsIndirect(list) || std::exchange(areFound_, true)) return;
  std::unordered_map<u64, CosObj> lists;
  CosObj page;
  for (i32 i = 0; !isNull(page = pages_.page(i)); ++i) {
    const CosObj annots = entryOf(page, "Annots"_name);
    const bool isShownAgain = pages_.indexOf(page) < i;
    if (annots != CosObj{} && !isShownAgain && ++holders_[keyOf(annots)] == 2)
      lists.emplace(keyOf(annots), annots);
  }
  for (const auto& [key, annots] : lists)
    for (i32 i = 0, count = lengthOf(annots); i < count; ++i)
      places_[keyOf(elementOf(annots, i))] += holders_[key];
  const CosObj form = entryOf(hostCos_DocGetRoot(hostCos_ObjGetDoc(list)), "QuenForm"_name);
  ++holders_[keyOf(entryOf(form, "Fields"_name))];
}

}  // namespace host
