#include "host/cos/updates/content_references.h"

#include <algorithm>

#include "host/cos/rebuild_marks.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

// Streams stand in an array of a page, or in a dictionary of states that an appearance names.
constexpr int kDeepestHolder = 2;

// Of the parameters of a filter, and of a group of layers.
constexpr std::string_view kUsableKeys[] = {"BlackIs1",
                                            "ColorTransform",
                                            "Columns",
                                            "EarlyChange",
                                            "EncodedByteAlign",
                                            "EndOfBlock",
                                            "EndOfLine",
                                            "K",
                                            "OCGs",
                                            "Predictor",
                                            "Rows",
                                            "VE"};

// Unpacking all content takes long, and most objects would mean nothing there.
bool isUsableInContent(StoredObjects& objects, const StoredObject& object) {
  ObjectStore& values = objects.values();
  const Slot value = objects.valueOf(object);
  return !values[value].as<Dict>() || std::ranges::any_of(kUsableKeys, [&](std::string_view key) {
    return values.value(value, key) != 0;
  });
}

class Contents {
 public:
  explicit Contents(StoredObjects& objects) : objects_(objects) {}

  void check(const StoredObject& object) {
    if (object.isDrawing) checkStream(object);
    for (const Reference& drawing : object.drawings) follow(drawing.number, 0);
  }

 private:
  void follow(u32 number, int depth) {
    const Entry* entry = objects_.references().find(number);
    const StoredObject* object = entry && entry->isInUse() ? objects_.known(*entry) : nullptr;
    if (!object || depth > kDeepestHolder) return;
    if (object->isStream()) return checkStream(*object);
    for (const Reference& reference : object->references) follow(reference.number, depth + 1);
  }

  void checkStream(const StoredObject& stream) {
    if (!seen_.insert(stream.number).second) return;
    // It may go on in the middle of a reference that the stream before it began.
    require(!hasReference("0 0 " + objects_.contentOf(stream)), "the content of a page refers to an object");
  }

  StoredObjects& objects_;
  std::unordered_set<u32> seen_;
};

}  // namespace

void checkContents(StoredObjects& objects, const Reach& now, i32 signedAge) {
  const CrossReferences& references = objects.references();
  // What was signed and never read can't be told.
  const auto isUsable = [&](const Entry* entry) {
    if (!entry || !entry->isInUse()) return false;
    const StoredObject* object = objects.known(*entry);
    return !object || isUsableInContent(objects, *object);
  };
  const auto matters = [&](const Entry& entry) {
    return entry.age < signedAge && (isUsable(&entry) || isUsable(references.find(entry.number, signedAge)));
  };
  if (std::ranges::none_of(references.entries(), matters)) return;
  Contents contents(objects);
  for (const Reach::Found& found : now.objects) contents.check(*found.object);
}

}  // namespace host::cos
