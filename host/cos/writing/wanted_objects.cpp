#include "host/cos/writing/wanted_objects.h"

namespace host::cos {

void WantedObjects::beginFile() {
  isFile_ = true;
  for (Slot slot = 1; slot < doc_.objects.size(); ++slot)
    if (const u32 number = doc_.objects.unread(slot).number) inMemory_.insert(number);
}

bool WantedObjects::keeps(const Reference& reference) {
  const auto [number, generation] = reference;
  hasGenerations_ |= generation > 0;
  if (!hasGenerations_ && noted_.contains(number)) return true;
  if (const Slot slot = findInMemory(number)) {
    const Object& object = doc_.objects.unread(slot);
    if (object.generation != generation || (object.isRead && object.isNull())) return false;
  } else if (!doc_.reader.isInUse(number, generation)) {
    return false;
  }
  if (isFile_ && noted_.insert(number)) waiting_.push_back(number);
  return true;
}

}  // namespace host::cos
