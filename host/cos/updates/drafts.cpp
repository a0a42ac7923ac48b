#include "host/cos/updates/drafts.h"

#include <algorithm>
#include <span>

namespace host::cos {
namespace {

// What comes into the catalog and its form with a signature or a bookmark.
constexpr std::string_view kOfCatalog[] = {"AcroForm", "DSS", "Extensions", "Outlines", "Perms", "Version"};
constexpr std::string_view kOfForm[] = {"DA", "DR", "SigFlags"};
using Keys = std::span<const std::string_view>;

class Comparison {
 public:
  Comparison(StoredObjects& objects, i32 age) : objects_(objects), values_(objects.values()), age_(age) {}

  bool showsNothingElse(const Entry& draft, const Entry& signedCopy) {
    const StoredObject &before = objects_.of(draft, draft.age), &then = objects_.of(signedCopy, age_);
    if (before.isStream() || then.isStream()) return false;
    const Keys missing = keysOf(signedCopy.number);
    const Slot value = objects_.valueOf(before), signedValue = objects_.valueBeside(then);
    const bool isList = values_.unread(value).as<Array>();
    return (isList ? isShortened(value, signedValue) : saysTheSame(value, signedValue, missing)) &&
           std::ranges::all_of(added_, [&](u32 number) { return mayBeMissing(number); });
  }

 private:
  // That may be missing from this object.
  Keys keysOf(u32 number) {
    const Entry* const catalog =
        objects_.references().find(objects_.catalogOf(objects_.references().sections().front()), age_);
    if (!catalog || !catalog->isInUse()) return {};
    if (catalog->number == number) return kOfCatalog;
    const Slot form = values_.value(objects_.valueOf(objects_.of(*catalog, catalog->age)), "AcroForm");
    return values_.unread(form).number == number ? Keys(kOfForm) : Keys();
  }

  // But for those keys, and for what is noted as added.
  bool saysTheSame(Slot before, Slot then, Keys missing) {
    if (isSameValue(values_, before, values_, then)) return true;
    const Dict* const draft = values_.unread(before).as<Dict>();
    const Dict* const signedOne = values_.unread(then).as<Dict>();
    return draft && signedOne &&
           std::ranges::all_of(draft->entries,
                               [&](const auto& entry) { return signedOne->get(entry.first) != 0; }) &&
           std::ranges::all_of(signedOne->entries, [&](const auto& entry) {
             return isKept(values_.names().text(entry.first), draft->get(entry.first), entry.second, missing);
           });
  }

  bool isKept(std::string_view key, Slot before, Slot then, Keys missing) {
    if (key == "Annots" || key == "Fields" || key == "Kids") return isShortened(before, then);
    if (!before) return std::ranges::count(missing, key) > 0;
    if (key.ends_with("Box")) return isSameValue(values_, before, values_, then, Precision::kCopied);
    return saysTheSame(before, then, key == "AcroForm" && !missing.empty() ? Keys(kOfForm) : Keys());
  }

  // A list that may lack some, in their order.
  bool isShortened(Slot before, Slot then) {
    if (before && isSameValue(values_, before, values_, then)) return true;
    const Object& list = values_.unread(then);
    if (list.number && !before) added_.push_back(list.number);
    const Array *const draft = values_.unread(before).as<Array>(), *const signedOne = list.as<Array>();
    if (!signedOne || (before && !draft)) return list.number && !before;
    size_t next = 0;
    for (const Slot item : signedOne->items) {
      if (draft && next < draft->items.size() && isSameValue(values_, draft->items[next], values_, item))
        ++next;
      else
        added_.push_back(values_.unread(item).number);
    }
    return !draft || next == draft->items.size();
  }

  // A signature field, its widget, a comment, or a list of them.
  bool mayBeMissing(u32 number, int depth = 0) {
    constexpr int kDeepest = 8;
    const Entry* const entry = objects_.references().find(number, age_);
    if (!entry || !entry->isInUse() || depth > kDeepest) return false;
    const StoredObject& object = objects_.of(*entry, entry->age);
    if (object.isStream()) return false;
    const Slot value = objects_.valueOf(object);
    if (const Array* const list = values_.unread(value).as<Array>())
      return list->items.size() == object.references.size() &&
             std::ranges::all_of(object.references,
                                 [&](const Reference& item) { return mayBeMissing(item.number, depth + 1); });
    const Slot type = values_.value(value, "Type"), subtype = values_.value(value, "Subtype");
    if (type && !values_.isName(type, "Annot")) return false;
    const bool isComment = subtype && values_.value(value, "Rect") && !values_.isName(subtype, "Widget");
    return isComment || values_.isName(values_.value(value, "FT"), "Sig") ||
           mayBeMissing(values_.unread(values_.value(value, "Parent")).number, depth + 1);
  }

  StoredObjects& objects_;
  ObjectStore& values_;
  const i32 age_;           // of what was signed
  std::vector<u32> added_;  // 0 for what is no reference
};

}  // namespace

bool showsNothingElse(StoredObjects& objects, const Entry& draft, const Entry& signedCopy) {
  return Comparison(objects, signedCopy.age).showsNothingElse(draft, signedCopy);
}

}  // namespace host::cos
