#include "host/cos/updates/new_comments.h"

#include <algorithm>
#include <unordered_map>

namespace host::cos {
namespace {

class Looks {
 public:
  Looks(StoredObjects& objects, const Reach& now, i32 signedAge) : objects_(objects), signedAge_(signedAge) {
    for (const auto& [entry, object] : now.objects)
      if (!object->drawings.empty() && isNew(entry->number) && isComment(*object)) {
        comments_.insert(entry->number);
        add(object->drawings);
      }
  }

  bool contains(u32 number) const { return numbers_.contains(number); }
  // Whether this draws nothing of them, or is one of them.
  bool areLeftAloneBy(const Entry& entry, const StoredObject& object) const {
    return contains(entry.number) || comments_.contains(entry.number) ||
           std::ranges::none_of(object.references,
                                [&](const Reference& reference) { return contains(reference.number); });
  }

 private:
  bool isNew(u32 number) const {
    const Entry* const before = objects_.references().find(number, signedAge_);
    return !before || !before->isInUse();
  }

  // Which draws nothing but by its /AP: so it can't be a font or the like, too.
  bool isComment(const StoredObject& object) {
    ObjectStore& values = objects_.values();
    const Slot value = objects_.valueOf(object), subtype = values.value(value, "Subtype");
    if (!subtype || !values.value(value, "Rect") || values.isName(subtype, "Widget")) return false;
    std::unordered_map<u32, int> uses;
    for (const Reference& reference : object.references) ++uses[reference.number];
    countDown(values, values.value(value, "AP"), uses);
    return std::ranges::all_of(object.drawings,
                               [&](const Reference& drawing) { return uses[drawing.number] == 0; });
  }

  static void countDown(const ObjectStore& values, Slot value, std::unordered_map<u32, int>& uses) {
    if (const u32 number = values.unread(value).number)
      --uses[number];
    else
      values.eachMember(value, [&](Slot member) { countDown(values, member, uses); });
  }

  void add(std::vector<Reference> waiting) {
    while (!waiting.empty()) {
      const u32 number = waiting.back().number;
      waiting.pop_back();
      const Entry* const entry = objects_.references().find(number);
      if (!entry || !entry->isInUse() || !isNew(number) || !numbers_.insert(number).second) continue;
      const std::vector<Reference>& more = objects_.of(*entry, entry->age).references;
      waiting.insert(waiting.end(), more.begin(), more.end());
    }
  }

  StoredObjects& objects_;
  const i32 signedAge_;
  std::unordered_set<u32> comments_, numbers_;
};

}  // namespace

bool belongToNewComments(const std::vector<i64>& data, StoredObjects& objects, const Reach& now,
                         i32 signedAge) {
  const Looks looks(objects, now, signedAge);
  size_t found = 0;
  for (const auto& [entry, object] : now.objects) {
    if (!looks.areLeftAloneBy(*entry, *object)) return false;
    found +=
        object->isStream() && looks.contains(entry->number) && std::ranges::binary_search(data, object->data);
  }
  return found == data.size();
}

}  // namespace host::cos
