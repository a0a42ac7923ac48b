#include "host/cos/updates/content_references.h"

#include <algorithm>

#include "host/cos/rebuild_marks.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/histories.h"

namespace host::cos {
namespace {

// Streams stand in an array of a page, or in a dictionary of states that an appearance names.
constexpr int kDeepestHolder = 2;

// Of the parameters of a filter, of colours and their functions, and of layers.
constexpr std::string_view kUsableKeys[] = {
    "BlackIs1",  "BlackPoint",   "ColorTransform", "Columns", "EarlyChange", "EncodedByteAlign", "EndOfBlock",
    "EndOfLine", "FunctionType", "Gamma",          "Intent",  "K",           "Matrix",           "OCGs",
    "Predictor", "Range",        "Rows",           "Usage",   "VE",          "WhitePoint"};

class Contents {
 public:
  explicit Contents(StoredObjects& objects) : objects_(objects) {}

  void read(const StoredObject& object) {
    if (object.isDrawing) readStream(object);
    for (const Reference& drawing : object.drawings) follow(drawing.number, 0);
  }

  std::set<i64> references;

 private:
  void follow(u32 number, int depth) {
    const Entry* entry = objects_.references().find(number);
    const StoredObject* object = entry && entry->isInUse() ? objects_.known(*entry) : nullptr;
    if (!object || depth > kDeepestHolder) return;
    if (object->isStream()) return readStream(*object);
    for (const Reference& reference : object->references) follow(reference.number, depth + 1);
  }

  void readStream(const StoredObject& stream) {
    if (!seen_.insert(stream.number).second) return;
    eachReference(objects_.contentOf(stream), [&](i64 number) { references.insert(number); });
  }

  StoredObjects& objects_;
  std::unordered_set<u32> seen_;
};

}  // namespace

std::set<i64> referencesInContents(StoredObjects& objects, const Reach& now) {
  Contents contents(objects);
  for (const Reach::Found& found : now.objects) contents.read(*found.object);
  return std::move(contents.references);
}

bool PartsOfContent::haveChanged() {
  return std::ranges::any_of(references_.entries(), [&](const Entry& entry) {
    return !isSigned(entry, signedAge_) && hasChanged(entry.number);
  });
}

void PartsOfContent::check(const std::set<i64>& references) {
  std::vector<i64> waiting(references.begin(), references.end());
  std::unordered_set<i64> seen;
  while (!waiting.empty()) {
    const i64 number = waiting.back();
    waiting.pop_back();
    if (!seen.insert(number).second) continue;
    require(number >= 0 && !hasChanged(static_cast<u32>(number)),
            "the content of a page refers to an object");
    const Entry* entry = references_.find(static_cast<u32>(number));
    if (!isUsable(entry)) continue;
    for (const Reference& part : objects_.of(*entry, references_.ageOf(0)).references)
      waiting.push_back(part.number);
  }
}

bool PartsOfContent::hasChanged(u32 number) {
  const Entry *now = references_.find(number), *then = references_.find(number, signedAge_);
  return now && !(then && now->isSamePlace(*then)) && (isUsable(now) || isUsable(then));
}

// Any text may look like a reference, as "10 R" does in letters of two bytes: so mere dictionaries don't
// count, nor arrays of them, as of fields. What was signed and never read can't be told.
bool PartsOfContent::isUsable(const Entry* entry, bool isInArray) {
  if (!entry || !entry->isInUse()) return false;
  const StoredObject* object = objects_.known(*entry);
  if (!object || object->isStream()) return true;
  ObjectStore& values = objects_.values();
  const Slot value = objects_.valueOf(*object);
  if (const Array* array = values[value].as<Array>())
    return isInArray || array->items.size() != object->references.size() ||
           std::ranges::any_of(object->references, [&](const Reference& item) {
             return isUsable(references_.find(item.number), true);
           });
  return !values[value].as<Dict>() || std::ranges::any_of(kUsableKeys, [&](std::string_view key) {
    return values.value(value, key) != 0;
  });
}

}  // namespace host::cos
