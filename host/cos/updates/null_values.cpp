#include "host/cos/updates/null_values.h"

#include <algorithm>
#include <set>
#include <span>

#include "host/core/work.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

// A key in an object's text whose value is a reference, or null.
struct Link {
  friend bool operator==(const Link&, const Link&) = default;
  u32 number = 0;            // 0 for null
  std::vector<NameId> keys;  // below which it stands in its object
};

void noteLinks(const ObjectStore& values, Slot value, Link& here, std::vector<Link>& links) {
  const Object& object = values.unread(value);
  if (const Dict* dict = object.as<Dict>()) {
    for (const auto& [key, member] : dict->entries) {
      here.keys.push_back(key);
      const Object& entry = values.unread(member);
      if (entry.number || entry.isNull()) {
        work.spend(static_cast<i64>(sizeof(Link) + here.keys.size() * sizeof(NameId)));
        links.push_back({entry.number, here.keys});
      } else {
        noteLinks(values, member, here, links);
      }
      here.keys.pop_back();
    }
  } else if (object.as<Array>()) {
    values.eachMember(value, [&](Slot item) { noteLinks(values, item, here, links); });
  }
}

std::vector<Link> linksOf(const ObjectStore& values, Slot value) {
  std::vector<Link> links;
  Link here;
  noteLinks(values, value, here, links);
  return links;
}

// Whether there is anything but null below these keys.
bool hasValue(const ObjectStore& values, Slot value, std::span<const NameId> keys) {
  const Object& object = values.unread(value);
  if (keys.empty()) return object.number || !object.isNull();
  if (const Dict* dict = object.as<Dict>()) return hasValue(values, dict->get(keys[0]), keys.subspan(1));
  const Array* array = object.as<Array>();
  return array && std::ranges::any_of(array->items, [&](Slot item) { return hasValue(values, item, keys); });
}

// Which of a revision's keys have no value.
class Nulls {
 public:
  Nulls(StoredObjects& objects, const ReachedRevision& revision)
      : objects_(objects),
        revision_(revision),
        numbers_(revision.reach.nowhere.begin(), revision.reach.nowhere.end()) {
    numbers_.insert(0);
    for (const Reach::Found& found : revision.reach.objects)
      if (found.object->isNull) numbers_.insert(found.entry->number);
  }

  bool has(const Link& link) const { return numbers_.contains(link.number); }
  const StoredObject* find(u32 number) const {
    if (!revision_.reach.numbers.contains(number)) return nullptr;
    const Entry* entry = objects_.references().find(number, revision_.age);
    return entry && entry->isInUse() ? &objects_.of(*entry, revision_.age) : nullptr;
  }

  std::vector<Link> in(const StoredObject& object) const {
    const auto leadsNowhere = [&](const Reference& reference) { return numbers_.contains(reference.number); };
    if (!(object.slips & kNullValue) && std::ranges::none_of(object.references, leadsNowhere)) return {};
    std::vector<Link> links = linksOf(objects_.values(), objects_.valueOf(object));
    std::erase_if(links, [&](const Link& link) { return !has(link); });
    return links;
  }

  // By the last key.
  std::set<std::pair<u32, NameId>> inObjects() const {
    std::set<std::pair<u32, NameId>> all;
    for (const Reach::Found& found : revision_.reach.objects)
      for (const Link& link : in(*found.object)) all.emplace(link.number, link.keys.back());
    return all;
  }

 private:
  StoredObjects& objects_;
  const ReachedRevision& revision_;
  std::unordered_set<u32> numbers_;
};

class Check {
 public:
  Check(StoredObjects& objects, const ReachedRevision& now, const ReachedRevision& then)
      : objects_(objects), reach_(now.reach), now_(objects, now), then_(objects, then) {}

  void run() {
    for (const Reach::Found& found : reach_.objects) {
      const StoredObject* before = then_.find(found.entry->number);
      const bool isWell = hasOnlyKnownNulls(*found.object, before) &&
                          (!before || before == found.object || keepsNulls(*found.object, *before));
      require(isWell, "a key with the value null has come or gone");
    }
  }

 private:
  // In a new object, those that programs copy.
  bool hasOnlyKnownNulls(const StoredObject& object, const StoredObject* before) {
    const std::vector<Link> nulls = now_.in(object);
    if (nulls.empty()) return true;
    const std::vector<Link> signedOnes =
        before ? linksOf(objects_.values(), objects_.valueOf(*before)) : std::vector<Link>();
    return std::ranges::all_of(nulls, [&](const Link& link) {
      const auto isHere = [&](const Link& other) { return then_.has(other) && other.keys == link.keys; };
      return std::ranges::any_of(signedOnes, isHere) || (!before && isCopy(link)) ||
             (std::ranges::count(signedOnes, link) && !isHeeded(link.keys.back()));
    });
  }

  bool keepsNulls(const StoredObject& object, const StoredObject& before) {
    const std::vector<Link> nulls = then_.in(before);
    if (nulls.empty()) return true;
    const std::vector<Link> stillNull = now_.in(object);
    return std::ranges::all_of(nulls, [&](const Link& link) {
      return (link.number && !isHeeded(link.keys.back())) ||
             std::ranges::count(stillNull, link.keys, &Link::keys) ||
             hasValue(objects_.values(), objects_.valueOf(object), link.keys);
    });
  }

  // Whether readers tell null from no entry: they inherit nothing then, or take it for zero. Programs that
  // rewrite an object drop references that lead nowhere, which does no harm to other keys.
  bool isHeeded(NameId key) const {
    constexpr std::string_view kHeeded[] = {"Resources", "MediaBox", "CropBox", "Rotate",
                                            "ca",        "CA",       "BM",      "SMask"};
    return std::ranges::count(kHeeded, objects_.values().names().text(key)) > 0;
  }

  bool isCopy(const Link& link) {
    if (!signed_) signed_ = then_.inObjects();
    return signed_->contains({link.number, link.keys.back()});
  }

  StoredObjects& objects_;
  const Reach& reach_;
  const Nulls now_, then_;
  std::optional<std::set<std::pair<u32, NameId>>> signed_;
};

}  // namespace

void checkNullValues(StoredObjects& objects, const ReachedRevision& now, const ReachedRevision& then) {
  Check(objects, now, then).run();
}

}  // namespace host::cos
