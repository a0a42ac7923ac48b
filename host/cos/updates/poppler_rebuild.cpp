#include "host/cos/updates/poppler_rebuild.h"

#include <algorithm>

namespace host::cos {
namespace {

// So many numbers a section makes poppler keep in mind, with the stream beside it.
i64 sizeOf(StoredObjects& objects, const Section& section, i32 age) {
  ObjectStore& values = objects.values();
  const auto sizeIn = [&](Slot dict) { return i64{values.integer(dict, "Size").value_or(0)}; };
  const Slot trailer = objects.valueOf(section.trailer);
  const i64 size = sizeIn(trailer), side = values.integer(trailer, "XRefStm").value_or(0);
  const StoredObject* stream = side > 0 ? objects.at(side, age) : nullptr;
  return stream ? std::max(size, sizeIn(objects.valueOf(*stream))) : size;
}

}  // namespace

bool isRebuiltByPoppler(StoredObjects& objects, const Reach& reach, size_t section) {
  const CrossReferences& references = objects.references();
  if (references.sections()[section].isStream) return false;
  // It looks for the title as soon as it opens a file.
  const u32 info = objects.infoOf(references.sections()[section].trailer);
  if (info > 0 && !references.find(info, references.ageOf(section))) return true;
  const auto isDisputed = [&](const Reach::Found& found) { return references.isDisputed(*found.entry); };
  if (!reach.nowhere.empty() || std::ranges::any_of(reach.objects, isDisputed)) return true;
  const auto hasLongText = [](const Reach::Found& found) {
    return found.entry->kind == Entry::Kind::kPlain && found.object->slips & kLongText;
  };
  if (std::ranges::none_of(reach.objects, hasLongText)) return false;
  i64 size = 0, listed = 0;
  for (size_t each = section; each < references.sections().size(); ++each)
    size = std::max(size, sizeOf(objects, references.sections()[each], references.ageOf(each)));
  for (const Entry& entry : references.entries()) {
    if (references.find(entry.number, references.ageOf(section)) != &entry) continue;
    size = std::max(size, i64{entry.number} + 1);
    ++listed;
  }
  return listed < size;
}

}  // namespace host::cos
