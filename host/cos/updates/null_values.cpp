#include "host/cos/updates/null_values.h"

#include <algorithm>
#include <set>

#include "host/core/work.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

// A key in an object's text whose value is a reference, or null.
struct Link {
  friend auto operator<=>(const Link&, const Link&) = default;
  u32 number = 0;  // 0 for null
  NameId key{};
};

void noteLinks(const ObjectStore& values, Slot value, std::vector<Link>& links) {
  const Object& object = values.unread(value);
  if (const Dict* dict = object.as<Dict>()) {
    for (const auto& [key, member] : dict->entries) {
      const Object& entry = values.unread(member);
      if (entry.isNull()) {
        work.spend(sizeof(Link));
        links.push_back({entry.number, key});
      } else {
        noteLinks(values, member, links);
      }
    }
  } else {
    values.eachMember(value, [&](Slot item) { noteLinks(values, item, links); });
  }
}

class Check {
 public:
  Check(StoredObjects& objects, const ReachedRevision& now, const ReachedRevision& then)
      : objects_(objects),
        now_(now),
        then_(then),
        nulls_(nullsOf(now.reach)),
        signedNulls_(nullsOf(then.reach)) {}

  void run() {
    for (const Reach::Found& found : now_.reach.objects)
      require(hasOnlySignedNulls(*found.object), "a key with the value null has come");
  }

 private:
  using Numbers = std::unordered_set<u32>;

  static Numbers nullsOf(const Reach& reach) {
    Numbers numbers(reach.nowhere.begin(), reach.nowhere.end());
    numbers.insert(0);
    for (const Reach::Found& found : reach.objects)
      if (found.object->isNull) numbers.insert(found.entry->number);
    return numbers;
  }

  static bool mayHaveOneOf(const Numbers& nulls, const StoredObject& object) {
    return (object.slips & kNullValue) ||
           std::ranges::any_of(object.references,
                               [&](const Reference& reference) { return nulls.contains(reference.number); });
  }

  bool hasOnlySignedNulls(const StoredObject& object) {
    if (!mayHaveOneOf(nulls_, object)) return true;
    const bool isNew = !then_.reach.numbers.contains(object.number) || signedNulls_.contains(object.number);
    std::vector<Link> signedOnes;
    if (!isNew)
      signedOnes = linksOf(objects_.of(*objects_.references().find(object.number, then_.age), then_.age));
    return std::ranges::all_of(linksOf(object), [&](const Link& link) {
      if (!nulls_.contains(link.number)) return true;
      if (isNew) return isCopy(link) || isLinkOfComment(link.key);
      return std::ranges::any_of(signedOnes, [&](const Link& before) {
        return (before.key == link.key && signedNulls_.contains(before.number)) ||
               (before == link && !isHeeded(link.key));
      });
    });
  }

  // Programs copy them to new objects.
  bool isCopy(const Link& link) {
    if (signedLinks_.empty())
      for (const Reach::Found& found : then_.reach.objects)
        if (mayHaveOneOf(signedNulls_, *found.object))
          for (const Link& each : linksOf(*found.object)) signedLinks_.insert(each);
    return signedNulls_.contains(link.number) && signedLinks_.contains(link);
  }

  // From a comment to its window, and back: one of them may be gone. No reader draws anything by that.
  bool isLinkOfComment(NameId key) const {
    const std::string_view name = objects_.values().names().text(key);
    return name == "Popup" || name == "Parent" || name == "IRT";
  }

  // Whether readers tell null from no entry: they inherit nothing then, or take it for zero. Programs leave
  // references to what they free, which does no harm to other keys.
  bool isHeeded(NameId key) const {
    constexpr std::string_view kHeeded[] = {"Resources", "MediaBox", "CropBox", "Rotate",
                                            "ca",        "CA",       "BM",      "SMask"};
    return std::ranges::count(kHeeded, objects_.values().names().text(key)) > 0;
  }

  std::vector<Link> linksOf(const StoredObject& object) {
    std::vector<Link> links;
    const Slot value = objects_.valueOf(object);
    noteLinks(objects_.values(), value, links);
    noteDeletedComments(value, links);
    return links;
  }

  // PDFium still draws a comment that was deleted, once its page names it again.
  void noteDeletedComments(Slot pageOrList, std::vector<Link>& links) {
    ObjectStore& values = objects_.values();
    const bool isList = values.unread(pageOrList).as<Array>();
    const Array* const list =
        values.unread(isList ? pageOrList : values.value(pageOrList, "Annots")).as<Array>();
    if (!list) return;
    for (const Slot item : list->items) {
      const u32 number = values.unread(item).number;
      if (nulls_.contains(number) &&
          std::ranges::any_of(objects_.references().entriesOf(number), &Entry::isInUse))
        links.push_back({number, values.names().id("Annots")});
    }
  }

  StoredObjects& objects_;
  const ReachedRevision &now_, &then_;
  const Numbers nulls_, signedNulls_;  // 0 stands for null itself
  std::set<Link> signedLinks_;         // once a new object has one
};

}  // namespace

void checkNullValues(StoredObjects& objects, const ReachedRevision& now, const ReachedRevision& then) {
  Check(objects, now, then).run();
}

}  // namespace host::cos
