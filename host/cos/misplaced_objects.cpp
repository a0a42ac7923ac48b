/*
 * Tells whether a page depends on an object that isn't where its file's cross-references put it.
 * The search starts at the catalog and climbs from the page through its ancestors; the values
 * found there are followed by a walk through the object graph. The walk's answers stay in
 * reachesOne_, so later walks, for this page or others, stop at a slot already settled.
 */
#include "host/cos/misplaced_objects.h"

#include <algorithm>

#include "host/cos/document_state.h"

namespace host::cos {
namespace {

// Ends the climb when damaged Parent entries lead in a circle.
constexpr int kMostAncestors = 256;

bool isDirectScalar(const Object& object) {
  return !object.number && !object.isContainer() && !object.as<Stream>();
}

}  // namespace

bool MisplacedObjects::areReachedBy(CosObj page) {
  if (doc_.reader.isRebuilt()) return false;
  if (isMisplaced(doc_.root()) || isReachedFrom(doc_.objects.value(doc_.root(), "OCProperties"))) return true;
  Slot node = page.slot;
  for (int depth = 0; node && depth < kMostAncestors; ++depth, node = doc_.objects.value(node, "Parent"))
    if (isMisplaced(node) || isNeededBy(node)) return true;
  return false;
}

bool MisplacedObjects::isMisplaced(Slot slot) {
  const Object& object = doc_.objects.unread(slot);
  const CrossReferences& references = doc_.reader.references();
  const Entry* const entry = object.isInFile ? references.find(object.number) : nullptr;
  if (!entry || !entry->isInUse()) return false;
  if (!doc_.reader.isInPlace(*entry)) return true;
  // A compressed object's place is the number of the object stream around it, so it is also lost
  // when that stream is misplaced.
  const Entry* const container =
      entry->kind == Entry::Kind::kCompressed ? references.find(static_cast<u32>(entry->place)) : nullptr;
  return container && !doc_.reader.isInPlace(*container);
}

// By a page or a node of the page tree, for itself.
bool MisplacedObjects::isNeededBy(Slot node) {
  const Dict* const dict = doc_.objects[node].as<Dict>();
  return dict && std::ranges::any_of(dict->entries, [&](const auto& entry) {
           const std::string_view key = doc_.names.text(entry.first);
           // Kids isn't entered, since it leads to other pages; only the array itself counts.
           // Parent is left to the climb in areReachedBy.
           return key == "Kids" ? isMisplaced(entry.second) : key != "Parent" && isReachedFrom(entry.second);
         });
}

// Goes to all that is new, then back from the misplaced ones: so the answers hold inside circles too.
bool MisplacedObjects::isReachedFrom(Slot start) {
  if (isDirectScalar(doc_.objects.unread(start))) return false;
  std::unordered_map<Slot, std::vector<Slot>> holders{{start, {}}};
  std::vector<Slot> reaching;
  for (std::vector<Slot> waiting{start}; !waiting.empty();) {
    const Slot slot = waiting.back();
    waiting.pop_back();
    if (const auto known = reachesOne_.find(slot); known != reachesOne_.end()) {
      if (known->second) reaching.push_back(slot);
      continue;
    }
    if (slot == doc_.root() || isPage_(doc_.handle(slot))) continue;
    if (isMisplaced(slot)) reaching.push_back(slot);
    doc_.objects.eachMember(slot, [&](Slot member) {
      if (isDirectScalar(doc_.objects.unread(member))) return;
      // Tested before the next line, which makes the entry that marks the member as met.
      if (!holders.contains(member)) waiting.push_back(member);
      holders[member].push_back(slot);
    });
  }

  for (const auto& met : holders) reachesOne_.try_emplace(met.first, false);
  while (!reaching.empty()) {
    const Slot slot = reaching.back();
    reaching.pop_back();
    reachesOne_[slot] = true;
    // Emptying the list means that a slot met again passes nothing on, so circles end.
    for (const Slot holder : std::exchange(holders[slot], {})) reaching.push_back(holder);
  }
  return reachesOne_[start];
}

}  // namespace host::cos
