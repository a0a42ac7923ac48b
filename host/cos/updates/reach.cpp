#include "host/cos/updates/reach.h"

#include <queue>

#include "host/cos/updates/breach.h"

namespace host::cos {

Reach reachFrom(const std::vector<Reference>& references, StoredObjects& objects, i32 age) {
  Reach reach;
  // In the order of the file as far as possible, which is read in large pieces.
  const auto isLater = [](const Entry* a, const Entry* b) { return a->place > b->place; };
  std::priority_queue<const Entry*, std::vector<const Entry*>, decltype(isLater)> waiting;
  const auto follow = [&](const Reference& reference) {
    const Entry* entry = objects.references().find(reference.number, age);
    // MuPDF follows it all the same.
    require(!entry || !entry->isPlain() || entry->generation == reference.generation,
            "a reference has another generation than its object");
    if (!reach.numbers.insert(reference.number).second) return;
    if (entry && entry->isInUse()) {
      waiting.push(entry);
    } else {
      reach.nowhere.push_back(reference.number);
    }
  };

  const auto leadsSomewhere = [&](const Reference& reference) {
    const Entry* const entry = objects.references().find(reference.number, age);
    return entry && entry->isInUse() && entry->generation == reference.generation;
  };

  for (const Reference& reference : references) follow(reference);
  while (!waiting.empty()) {
    const Entry* entry = waiting.top();
    waiting.pop();
    const StoredObject& object = objects.of(*entry, age);
    reach.objects.push_back({entry, &object});
    if (entry->isPacked()) follow({static_cast<u32>(entry->place), 0});
    for (const Reference& reference : object.references) follow(reference);
    if (object.answered && leadsSomewhere(*object.answered)) follow(*object.answered);
  }
  return reach;
}

}  // namespace host::cos
