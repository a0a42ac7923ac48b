#include "host/cos/updates/known_repairs.h"

#include <algorithm>

#include "host/cos/rebuild_marks.h"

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

bool hasNumbersFrom(i64 size, const CrossReferences& references, i32 age) {
  return std::ranges::any_of(references.entries(),
                             [&](const Entry& entry) { return entry.age >= age && entry.number >= size; });
}

}  // namespace

bool isRepairedByPoppler(StoredObjects& objects, const Reach& reach, size_t section) {
  const CrossReferences& references = objects.references();
  if (references.sections()[section].isStream) return false;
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

bool isRepairedAtOnceByPoppler(StoredObjects& objects, size_t section) {
  const CrossReferences& references = objects.references();
  const Section& last = references.sections()[section];
  const i32 age = references.ageOf(section);
  if (last.isStream) return false;
  const u32 catalog = objects.catalogOf(last), title = objects.infoOf(last.trailer);
  const Entry* const root = references.find(catalog, age);
  ObjectStore& values = objects.values();
  const u32 pages = root && root->isInUse()
                        ? values.unread(values.value(objects.valueOf(objects.of(*root, age)), "Pages")).number
                        : 0;
  for (const u32 number : {catalog, title, pages}) {
    const Entry* const entry = references.find(number, age);
    if (number > 0 && !(entry && entry->age == age)) return number >= sizeOf(objects, last, age);
  }
  return false;
}

bool isRepairedByMuPdf(StoredObjects& objects, size_t section) {
  const CrossReferences& references = objects.references();
  const i32 age = references.ageOf(section);
  return std::ranges::any_of(references.entries(), [&](const Entry& entry) {
    if (!entry.isPacked() || references.find(entry.number, age) != &entry) return false;
    const Entry* const container = references.find(static_cast<u32>(entry.place), age);
    return !container || !container->isPlain();
  });
}

bool isRepairedByNewMuPdf(StoredObjects& objects, size_t section) {
  const CrossReferences& references = objects.references();
  const Slot trailer = objects.valueOf(references.sections()[section].trailer);
  const i64 size = objects.values().integer(trailer, "Size").value_or(0);
  return hasNumbersFrom(size, references, references.ageOf(section)) || isRepairedByMuPdf(objects, section);
}

LostByPoppler::LostByPoppler(StoredObjects& objects, i64 signedEnd, i32 signedAge, bool wasRepaired,
                             bool losesPacked)
    : objects_(objects),
      signedEnd_(signedEnd),
      signedAge_(signedAge),
      wasRepaired_(wasRepaired),
      losesPacked_(losesPacked) {
  eachRebuildMark(objects_.file(), wasRepaired ? signedEnd : 0, objects_.file().size(),
                  [&](const RebuildMark& mark) {
                    if (!mark.isPartOfWord || mark.kind != RebuildMark::Kind::kObject) return;
                    // A long line may be cut between the digits.
                    for (i64 power = 10; power <= 10 * mark.number; power *= 10)
                      mistaken_[mark.number % power] = mark.start;
                  });
}

bool LostByPoppler::has(const Entry& entry) const {
  const auto mistaken = mistaken_.find(entry.number);
  if (mistaken != mistaken_.end() && (entry.isPacked() || mistaken->second > entry.place)) return true;
  if (wasRepaired_ && entry.age >= signedAge_) return false;
  if (entry.isPacked()) return losesPacked_;
  constexpr std::string_view kEnd = "endobj";
  const i64 start = objects_.behindSpace(entry.place);
  return !(objects_.beginsLine(start) ||
           objects_.bytesAt(start - std::ssize(kEnd), kEnd.size()).starts_with(kEnd));
}

bool LostByPoppler::goesOn(const Entry& entry) const {
  const StoredObject* const object = objects_.known(entry);
  if (!object || !object->isStream() || object->start < signedEnd_) return false;
  const size_t length = static_cast<size_t>(object->endMark - object->data);
  return !hasClearEnd(objects_.file().read(object->data, length), object->isDeflated);
}

}  // namespace host::cos
