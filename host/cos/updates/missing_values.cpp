#include "host/cos/updates/missing_values.h"

#include <algorithm>
#include <set>
#include <span>
#include <utility>

#include "host/core/work.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

constexpr char kNowhere[] = "a new reference leads nowhere";
constexpr char kNull[] = "a key with the value null has come or gone";

// A reference in an object's text, or a key there whose value is null.
struct Link {
  friend bool operator==(const Link&, const Link&) = default;
  u32 number = 0;            // 0 for null
  std::vector<NameId> keys;  // below which it stands in its object
  bool isElement = false;    // of an array
};

void noteLinks(const ObjectStore& values, Slot value, Link& here, std::vector<Link>& links) {
  const Object& object = values.unread(value);
  if (const Dict* dict = object.as<Dict>()) {
    const bool isElement = std::exchange(here.isElement, false);
    for (const auto& [key, member] : dict->entries) {
      here.keys.push_back(key);
      noteLinks(values, member, here, links);
      here.keys.pop_back();
    }
    here.isElement = isElement;
  } else if (object.as<Array>()) {
    const bool isElement = std::exchange(here.isElement, true);
    values.eachMember(value, [&](Slot item) { noteLinks(values, item, here, links); });
    here.isElement = isElement;
  } else if (object.number || object.isNull()) {
    work.spend(static_cast<i64>(sizeof(Link) + here.keys.size() * sizeof(NameId)));
    links.push_back({object.number, here.keys, here.isElement});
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

// Which of a revision's references and keys have no value.
class Missing {
 public:
  Missing(StoredObjects& objects, const ReachedRevision& revision)
      : objects_(objects),
        revision_(revision),
        numbers_(revision.reach.nowhere.begin(), revision.reach.nowhere.end()) {
    numbers_.insert(0);
    for (const Reach::Found& found : revision.reach.objects)
      if (found.object->isNull) numbers_.insert(found.entry->number);
  }

  bool has(const Link& link) const { return numbers_.contains(link.number); }
  bool isReached(u32 number) const { return revision_.reach.numbers.contains(number); }
  const StoredObject* find(u32 number) const {
    const Entry* entry = isReached(number) ? objects_.references().find(number, revision_.age) : nullptr;
    return entry && entry->isInUse() ? &objects_.of(*entry, revision_.age) : nullptr;
  }

  std::vector<Link> in(const StoredObject& object) const {
    if (!(object.slips & kNullValue) &&
        std::ranges::none_of(object.references,
                             [&](const Reference& reference) { return numbers_.contains(reference.number); }))
      return {};
    return only(linksOf(objects_.values(), objects_.valueOf(object)));
  }
  std::vector<Link> inObjects() const {
    std::vector<Link> links;
    for (const Reach::Found& found : revision_.reach.objects)
      std::ranges::copy(in(*found.object), std::back_inserter(links));
    return links;
  }
  std::vector<Link> linksInTrailer() const {
    std::vector<Link> links = linksOf(objects_.values(), objects_.valueOf(revision_.trailer));
    std::erase_if(links, [&](const Link& link) {
      return link.keys.empty() || !objects_.isFollowed(link.keys.front());
    });
    return links;
  }
  std::vector<Link> inTrailer() const { return only(linksInTrailer()); }

 private:
  std::vector<Link> only(std::vector<Link> links) const {
    std::erase_if(links, [&](const Link& link) { return !has(link); });
    return links;
  }

  StoredObjects& objects_;
  const ReachedRevision& revision_;
  std::unordered_set<u32> numbers_;
};

class Check {
 public:
  Check(StoredObjects& objects, const ReachedRevision& now, const ReachedRevision& then)
      : objects_(objects),
        reach_(now.reach),
        signedAge_(then.age),
        now_(objects, now),
        then_(objects, then) {}

  void run() {
    for (const u32 number : reach_.nowhere) {
      require(then_.isReached(number), kNowhere);
      require(!hasComeAndGone(number), "an object that something refers to was written, then freed");
    }
    for (const Reach::Found& found : reachFreed(reach_, objects_, signedAge_).objects)
      require(!objects_.references().isReplaced(*found.entry),
              "a freed object, or a part of it, was replaced");
    const std::vector<Link> signedOnes = then_.linksInTrailer();
    for (const Link& link : now_.inTrailer())
      require(then_.has(link) || std::ranges::count(signedOnes, link), kNowhere);
    for (const Reach::Found& found : reach_.objects) {
      const StoredObject* before = then_.find(found.entry->number);
      checkWhatIsMissing(*found.object, before);
      if (before && before != found.object) checkWhatWasMissing(*found.object, *before);
    }
  }

 private:
  // PDFium keeps an object that only a table has freed.
  bool hasComeAndGone(u32 number) const {
    const CrossReferences& references = objects_.references();
    const Entry* then = references.find(number, signedAge_);
    if (then && then->isInUse()) return false;
    return std::ranges::any_of(std::ranges::equal_range(references.entries(), number, {}, &Entry::number),
                               [&](const Entry& entry) { return entry.isInUse() && entry.age < signedAge_; });
  }

  // Readers that rebuild bring a freed object back, so references to it may stand only where they were
  // signed. One that led nowhere then may be copied: there is nothing to bring back.
  void checkWhatIsMissing(const StoredObject& object, const StoredObject* before) {
    const std::vector<Link> missing = now_.in(object);
    if (missing.empty()) return;
    const std::vector<Link> signedOnes =
        before ? linksOf(objects_.values(), objects_.valueOf(*before)) : std::vector<Link>();
    for (const Link& link : missing) {
      if (std::ranges::count(signedOnes, link)) {
        require(then_.has(link) || link.isElement || !isHeeded(link.keys.back()), kNull);
        continue;
      }
      require(then_.has(link), kNowhere);
      const auto isHere = [&](const Link& other) { return then_.has(other) && other.keys == link.keys; };
      require(link.isElement || (before ? std::ranges::any_of(signedOnes, isHere) : isCopy(link)), kNull);
    }
  }

  void checkWhatWasMissing(const StoredObject& object, const StoredObject& before) {
    const std::vector<Link> missing = then_.in(before);
    if (missing.empty()) return;
    const std::vector<Link> stillMissing = now_.in(object);
    for (const Link& link : missing)
      require(link.isElement || (link.number && !isHeeded(link.keys.back())) ||
                  std::ranges::count(stillMissing, link.keys, &Link::keys) ||
                  hasValue(objects_.values(), objects_.valueOf(object), link.keys),
              kNull);
  }

  // Whether readers tell null from no entry: they inherit nothing then, or take it for zero. Programs that
  // rewrite an object drop references that lead nowhere, which does no harm to other keys.
  bool isHeeded(NameId key) const {
    constexpr std::string_view kHeeded[] = {"Resources", "MediaBox", "CropBox", "Rotate",
                                            "ca",        "CA",       "BM",      "SMask"};
    return std::ranges::count(kHeeded, objects_.values().names().text(key)) > 0;
  }

  // Whether a signed object has it under the same key.
  bool isCopy(const Link& link) {
    if (!signed_) {
      signed_.emplace();
      for (const Link& each : then_.inObjects())
        if (!each.isElement) signed_->emplace(each.number, each.keys.back());
    }
    return signed_->contains({link.number, link.keys.back()});
  }

  StoredObjects& objects_;
  const Reach& reach_;
  const i32 signedAge_;
  const Missing now_, then_;
  std::optional<std::set<std::pair<u32, NameId>>> signed_;
};

}  // namespace

void checkMissingValues(StoredObjects& objects, const ReachedRevision& now, const ReachedRevision& then) {
  Check(objects, now, then).run();
}

}  // namespace host::cos
