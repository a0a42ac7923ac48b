#include "host/forms/field_tree.h"

#include <unordered_set>

#include "host/core/work.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/pages.h"
#include "host/forms/texts.h"

namespace host {
namespace {

// Full names are looked for, taken apart and copied wherever a field is concerned.
constexpr size_t kLongestName = 4096;

std::u16string joined(std::u16string above, std::string_view title) {
  if (!above.empty()) above += u'.';
  above += fromPdfText(title);
  if (above.size() > kLongestName) work.refuse();
  return above;
}

// Whether a nameless entry below a field is one of its widgets, for viewers that go up from the widget, too.
// Some programs leave out the way up.
bool isPartOf(CosObj widget, CosObj field) {
  const auto says = [&](Atom key) { return !isNull(entryOf(widget, key)); };
  const bool saysNothing = !says("Parent"_name) && !says("FT"_name) && !says("V"_name);
  return saysNothing || signatureOf(widget) == signatureOf(field);
}

class TreeReader {
 public:
  FieldTree read(CosObj fields) {
    readAll(fields, -1, 0);
    return {std::move(found_), hasRepeated_};
  }

 private:
  void readAll(CosObj list, int parent, int depth) {
    // No document has this, but other viewers would find a signature there.
    if (depth > kDeepestTree) work.refuse();
    for (i32 i = 0, count = lengthOf(list); i < count; ++i) {
      try {
        readOne(hostCos_ArrayGet(list, i), parent, depth);
      } catch (const HostError&) {
        if (work.isSpent()) throw;
      }
    }
  }

  void readOne(CosObj dict, int parent, int depth) {
    if (!isDict(dict)) return;
    if (!seen_.insert(keyOf(dict)).second) {
      hasRepeated_ = true;
      return;
    }
    const CosObj kids = entryOf(dict, "Kids"_name);
    const auto partial = bytesOf(entryOf(dict, "T"_name));
    const bool isWidget = nameOf(entryOf(dict, "Subtype"_name)) == "Widget"_name;
    if (parent >= 0 && !partial && !isArray(kids) && isPartOf(dict, found_[parent].dict)) {
      if (isWidget) found_[parent].widgets.push_back(dict);
      return;
    }
    FoundField field;
    field.dict = dict;
    field.parent = parent;
    if (parent >= 0) {
      work.spend(std::ssize(found_[parent].name));
      field.name = found_[parent].name;
      found_[parent].hasFieldKids = true;
    }
    if (partial) field.name = joined(std::move(field.name), *partial);
    if (isWidget) field.widgets.push_back(dict);
    found_.push_back(std::move(field));
    readAll(kids, int(found_.size()) - 1, depth + 1);
  }

  std::vector<FoundField> found_;
  std::unordered_set<u64> seen_;
  bool hasRepeated_ = false;
};

}  // namespace

CosObj signatureOf(CosObj fieldOrWidget) {
  CosObj type, value;
  std::unordered_set<u64> seen;
  for (CosObj at = fieldOrWidget; isDict(at) && seen.insert(keyOf(at)).second;
       at = entryOf(at, "Parent"_name)) {
    work.spend(kReached);
    if (isNull(type)) type = entryOf(at, "FT"_name);
    if (isNull(value)) value = entryOf(at, "V"_name);
  }
  return nameOf(type) == "Sig"_name && isDict(value) ? value : CosObj{};
}

FieldTree readFieldTree(CosObj form) { return TreeReader().read(entryOf(form, "Fields"_name)); }

void appendWidget(FieldTree& tree, CosObj widget) {
  const std::string title = bytesOf(inheritedEntry(widget, "T"_name)).value_or("");
  tree.fields.push_back({.dict = widget, .name = joined({}, title), .widgets = {widget}});
}

}  // namespace host
