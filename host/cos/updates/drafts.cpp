#include "host/cos/updates/drafts.h"

#include <algorithm>

namespace host::cos {
namespace {

// Of the catalog and the form. They come with a signature or a bookmark.
constexpr std::string_view kMayBeMissing[] = {"AcroForm", "DA",    "DR",       "DSS",    "Extensions",
                                              "Outlines", "Perms", "SigFlags", "Version"};

class Comparison {
 public:
  explicit Comparison(StoredObjects& objects) : objects_(objects), values_(objects.values()) {}

  bool showsNothingElse(const Entry& draft, const Entry& signedCopy) {
    const StoredObject &before = objects_.of(draft, draft.age),
                       &then = objects_.of(signedCopy, signedCopy.age);
    if (before.isStream() || then.isStream()) return false;
    const Slot value = objects_.valueOf(before);
    return saysTheSame(value, objects_.valueBeside(then)) &&
           std::ranges::all_of(added_, [&](u32 number) { return mayBeMissing(number, signedCopy.age); });
  }

 private:
  // But for what is noted as added.
  bool saysTheSame(Slot before, Slot then) {
    if (isSameValue(values_, before, values_, then, Precision::kCopied)) return true;
    const Object &draft = values_.unread(before), &signedOne = values_.unread(then);
    if (const Dict* const dict = draft.as<Dict>())
      return signedOne.as<Dict>() && haveSameEntries(*dict, *signedOne.as<Dict>());
    return draft.as<Array>() && signedOne.as<Array>() &&
           haveSameItems(draft.as<Array>()->items, *signedOne.as<Array>());
  }

  bool haveSameEntries(const Dict& before, const Dict& then) {
    const auto isKept = [&](const auto& entry) { return then.get(entry.first) != 0; };
    return std::ranges::all_of(before.entries, isKept) &&
           std::ranges::all_of(then.entries, [&](const auto& entry) {
             const auto& [key, value] = entry;
             const Slot other = before.get(key);
             return other
                        ? saysTheSame(other, value)
                        : std::ranges::count(kMayBeMissing, values_.names().text(key)) > 0 || isAdded(value);
           });
  }

  bool isAdded(Slot value) {
    const Object& object = values_.unread(value);
    if (object.number) added_.push_back(object.number);
    return object.number || (object.as<Array>() && haveSameItems({}, *object.as<Array>()));
  }

  // In their order.
  bool haveSameItems(const std::vector<Slot>& before, const Array& then) {
    auto next = before.begin();
    for (const Slot item : then.items) {
      if (next != before.end() && isSameValue(values_, *next, values_, item))
        ++next;
      else
        added_.push_back(values_.unread(item).number);
    }
    return next == before.end();
  }

  // A signature field, its widget, a comment, or a list of them.
  bool mayBeMissing(u32 number, i32 age, int depth = 0) {
    constexpr int kDeepest = 8;
    const Entry* const entry = objects_.references().find(number, age);
    if (!entry || !entry->isInUse() || depth > kDeepest) return false;
    const StoredObject& object = objects_.of(*entry, entry->age);
    const Slot value = objects_.valueOf(object);
    if (const Array* const list = values_.unread(value).as<Array>())
      return list->items.size() == object.references.size() &&
             std::ranges::all_of(object.references, [&](const Reference& item) {
               return mayBeMissing(item.number, age, depth + 1);
             });
    const Slot subtype = values_.value(value, "Subtype");
    const bool isComment = subtype && values_.value(value, "Rect") && !values_.isName(subtype, "Widget");
    return isComment || values_.isName(values_.value(value, "FT"), "Sig") ||
           mayBeMissing(values_.unread(values_.value(value, "Parent")).number, age, depth + 1);
  }

  StoredObjects& objects_;
  ObjectStore& values_;
  std::vector<u32> added_;  // 0 for what is no reference
};

}  // namespace

bool showsNothingElse(StoredObjects& objects, const Entry& draft, const Entry& signedCopy) {
  return Comparison(objects).showsNothingElse(draft, signedCopy);
}

}  // namespace host::cos
