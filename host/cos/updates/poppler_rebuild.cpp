#include "host/cos/updates/poppler_rebuild.h"

#include <algorithm>

#include "host/cos/characters.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

constexpr char kOtherObjects[] = "readers that repair the file find other objects";
// Lines are read in short pieces, and what is cut by that gets lost.
constexpr i64 kLongestHead = 64;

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

PopplerRebuild::PopplerRebuild(StoredObjects& objects, i64 end) : objects_(objects) {
  eachRebuildMark(objects.file(), 0, end, [&](const RebuildMark& mark) {
    if (mark.kind == RebuildMark::Kind::kTrailer) lastTrailer_ = mark.start;
    if (mark.kind == RebuildMark::Kind::kObject) noteHead(mark);
  });
}

void PopplerRebuild::noteHead(const RebuildMark& mark) {
  isUnclear_ |= mark.number < 0 || mark.generation < 0;
  const bool isFirst = objects_.beginsLine(mark.start),
             followsEnd = objects_.textBefore(mark.start).ends_with("endobj");
  const auto note = [&](i64 number) {
    Head& head = heads_[number];
    head = {mark.start, std::max(head.generation, mark.generation), isFirst, followsEnd};
  };
  note(mark.number);
  // A long line may be cut between the digits.
  if (!isFirst && !followsEnd)
    for (i64 power = 10; power <= mark.number; power *= 10) note(mark.number % power);
}

void PopplerRebuild::requireFound(const Reach::Found& found, i64 signedEnd) {
  const StoredObject& object = *found.object;
  const auto head = heads_.find(object.number);
  require(head != heads_.end() && head->second.start == object.start &&
              head->second.generation == object.generation && object.value - object.start <= kLongestHead,
          kOtherObjects);
  const bool isSigned = object.start < signedEnd;
  require(head->second.beginsLine || (isSigned && head->second.followsEndOfObject), kOtherObjects);
  if (isSigned || !object.isStream() || clearEnds_.contains(object.start)) return;
  const std::string data =
      objects_.file().read(object.data, static_cast<size_t>(object.endMark - object.data));
  require(hasClearEnd(data, object.isDeflated), kOtherObjects);
  clearEnds_.insert(object.start);
}

void PopplerRebuild::requireSame(const Reach& reach, i32 signedAge, i64 signedEnd) {
  require(!isUnclear_ && lastTrailer_ > 0 && isLineEnd(objects_.bytesAt(lastTrailer_ - 1, 1)[0]),
          kOtherObjects);
  for (const Reach::Found& found : reach.objects) {
    if (objects_.references().isDisputed(*found.entry)) {
      // Whoever goes by the table does without it, and has nothing else in its place.
      require(found.object->type == StoredObject::Type::kContainer || !heads_.contains(found.entry->number),
              kOtherObjects);
    } else {
      require(found.entry->kind == Entry::Kind::kPlain,
              "readers that repair the file lose compressed objects");
      requireFound(found, signedEnd);
    }
  }

  const Reach freed = reachFreed(reach, objects_, signedAge);
  for (const Reach::Found& found : freed.objects) {
    if (found.entry->kind == Entry::Kind::kPlain) {
      requireFound(found, signedEnd);
    } else {
      require(!heads_.contains(found.entry->number), kOtherObjects);
    }
  }
  for (const std::vector<u32>& numbers : {reach.nowhere, freed.nowhere}) {
    for (const u32 number : numbers) {
      const Entry* then = objects_.references().find(number, signedAge);
      require(number == 0 || (then && then->isInUse()) || !heads_.contains(number), kOtherObjects);
    }
  }
}

}  // namespace host::cos
