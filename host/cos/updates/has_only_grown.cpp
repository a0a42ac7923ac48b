#include "host/cos/updates/has_only_grown.h"

#include <algorithm>
#include <span>

namespace host::cos {
namespace {

// Under these keys stands what people fill in, sign and add as comments, and what comes with that.
constexpr std::string_view kKeysOfComments[] = {"Annots", "AcroForm",        "Fields", "SigFlags", "DA",
                                                "DR",     "NeedAppearances", "DSS",    "Version",  "V"};
// A page may have these from the nodes above, and iText writes them into the page itself.
constexpr std::string_view kInherited[] = {"MediaBox", "CropBox", "Rotate", "Resources"};
constexpr int kDeepestPage = 32;

class Growth {
 public:
  Growth(const Entry& before, const Entry& now, i32 signedAge, StoredObjects& objects)
      : objects_(objects),
        references_(objects.references()),
        values_(objects.values()),
        signedAge_(signedAge) {
    values_.clear();
    first_ = valueOf(references_.find(before.number, signedAge));
    earlier_ = valueOf(&before);
    later_ = valueOf(&now);
  }

  bool isAll() {
    if (!earlier_ || !later_) return false;
    if (areSame(earlier_, later_)) return true;
    if (values_.unread(earlier_).as<Array>()) return hasGrown(first_, earlier_, later_);
    const Dict *const first = dictIn(first_), *const dict = dictIn(earlier_);
    return first && !values_.value(later_, "Rect") &&
           isTrueOfAll(earlier_, later_, [&](NameId key, Slot earlier, Slot later) {
             if (isAmong(kKeysOfComments, key)) return hasGrown(first->get(key), earlier, later);
             if (isAmong(kInherited, key)) earlier = inherited(dict, key);
             return later && areSame(earlier, later);
           });
  }

 private:
  const StoredObject* find(const Entry* entry) const {
    return entry && entry->isInUse() ? objects_.known(*entry) : nullptr;
  }
  // 0 for a stream, too.
  Slot valueOf(const Entry* entry) {
    const StoredObject* const object = find(entry);
    return object && !object->isStream() ? objects_.valueBeside(*object) : 0;
  }
  const Dict* dictIn(Slot value) const { return values_.unread(value).as<Dict>(); }
  bool isAmong(std::span<const std::string_view> keys, NameId key) const {
    return std::ranges::count(keys, values_.names().text(key)) > 0;
  }
  bool areSame(Slot one, Slot other) { return isSameValue(values_, one, values_, other, Precision::kCopied); }
  bool isNew(Slot item) const {
    const u32 number = values_.unread(item).number;
    const Entry* const then = references_.find(number, signedAge_);
    return number > 0 && !(then && then->isInUse());
  }

  // Or a signature. Another field may have moved to a new object, and be missing from the earlier list.
  bool isNewComment(Slot item) {
    const StoredObject* const object = find(references_.find(values_.unread(item).number));
    if (!isNew(item) || !object || !object->isAnnotation()) return false;
    const Slot annotation = objects_.valueBeside(*object), subtype = values_.value(annotation, "Subtype");
    if (values_.unread(subtype).as<NameId>() && !values_.isName(subtype, "Widget")) return true;
    return values_.isName(values_.value(annotation, "FT"), "Sig") && isNew(values_.value(annotation, "V"));
  }

  // Whether a signed comment or field is none any more: then another one may stand for it.
  bool isLost(Slot item) const {
    const u32 number = values_.unread(item).number;
    const StoredObject *const then = find(references_.find(number, signedAge_)), *const now =
                                                                                     find(references_.find(
                                                                                         number));
    return then && then->isAnnotation() && !(now && now->isAnnotation());
  }

  // Of both dictionaries' entries; 0 stands for one that is missing.
  template <class Test>
  bool isTrueOfAll(Slot earlier, Slot later, Test test) const {
    const Dict *const dict = dictIn(earlier), *const laterDict = dictIn(later);
    return dict && laterDict &&
           std::ranges::all_of(dict->entries,
                               [&](const auto& entry) {
                                 return test(entry.first, entry.second, laterDict->get(entry.first));
                               }) &&
           std::ranges::all_of(laterDict->entries, [&](const auto& entry) {
             return dict->get(entry.first) || test(entry.first, 0, entry.second);
           });
  }

  Slot inherited(const Dict* node, NameId key) {
    const NameId parent = values_.names().id("Parent");
    for (int depth = 0; node && depth < kDeepestPage; ++depth) {
      if (const Slot value = node->get(key)) return value;
      node = dictIn(valueOf(references_.find(values_.unread(node->get(parent)).number)));
    }
    return 0;
  }

  // A list or dictionary may have an object of its own.
  Slot resolved(Slot value, i32 age) {
    const u32 number = values_.unread(value).number;
    return number ? valueOf(references_.find(number, age)) : value;
  }

  // Whether the later value has all of the earlier one, and else only what came since it was signed.
  bool hasGrown(Slot first, Slot earlier, Slot later) {
    const Object& value = values_.unread(earlier);
    if (earlier && !value.number) first = resolved(first, signedAge_);
    const bool isSetting = !value.number && !value.isContainer();
    if (areSame(earlier, later) || (isSetting && areSame(first, earlier))) return true;
    if (dictIn(earlier))
      return isTrueOfAll(earlier, later, [&](NameId key, Slot a, Slot b) {
        return hasGrown(dictIn(first) ? dictIn(first)->get(key) : 0, a, b);
      });
    return isSublist(resolved(earlier, references_.ageOf(0)), later) &&
           (!first || isSublist(resolved(first, signedAge_), later));
  }

  // Whether a list has all of an earlier one, in the same order, and else only new comments. References are
  // the same when they have the same number.
  bool isSublist(Slot earlier, Slot later) {
    const Array* const list = values_.unread(earlier).as<Array>();
    const Array* const laterList = values_.unread(later).as<Array>();
    if (!list || !laterList) return false;
    auto next = list->items.begin();
    for (const Slot item : laterList->items) {
      if (next != list->items.end() && *next == item && !isLost(item)) {
        ++next;
      } else if (!isNewComment(item)) {
        return false;
      }
    }
    return next == list->items.end();
  }

  StoredObjects& objects_;
  const CrossReferences& references_;
  ObjectStore& values_;
  const i32 signedAge_;
  Slot first_ = 0, earlier_ = 0, later_ = 0;  // the object as it was signed, before and now
};

}  // namespace

bool hasOnlyGrown(const Entry& before, const Entry& now, i32 signedAge, StoredObjects& objects) {
  return before.generation == now.generation && Growth(before, now, signedAge, objects).isAll();
}

}  // namespace host::cos
