#include "host/cos/updates/found_copies.h"

#include <algorithm>
#include <map>

#include "host/cos/rebuild_marks.h"
#include "host/cos/updates/appended_revision.h"

namespace host::cos {

using Habit = Reader::Habit;

FoundCopies::FoundCopies(StoredObjects& objects, size_t signedSection, const Reach& now, const Reach& then)
    : objects_(objects),
      references_(objects.references()),
      signedAge_(references_.ageOf(signedSection)),
      then_(then),
      byPoppler_{isRepairedByPoppler(objects, now, 0), isRepairedByPoppler(objects, then, signedSection)},
      byMuPdf_{isRepairedByMuPdf(objects, 0), isRepairedByMuPdf(objects, signedSection)},
      byNewMuPdf_{isRepairedByNewMuPdf(objects, 0), isRepairedByNewMuPdf(objects, signedSection)} {
  const std::deque<Section>& sections = references_.sections();
  const i64 signedEnd = sections[signedSection].end;
  const bool losesPacked = byPoppler_.now;
  byPoppler_.now |= isRepairedAtOnceByPoppler(objects, 0);
  byPoppler_.then |= isRepairedAtOnceByPoppler(objects, signedSection);
  if (byPoppler_.now) lost_.emplace(objects, signedEnd, signedAge_, byPoppler_.then, losesPacked);
  const auto isNew = [&](u32 number) { return !then.numbers.contains(number); };
  if (byPoppler_.onlySince() || byNewMuPdf_.onlySince() || std::ranges::any_of(now.nowhere, isNew))
    findUnlisted(signedEnd);

  const auto sizeOf = [&](const Section& section) {
    return i64{objects.values().integer(objects.valueOf(section.trailer), "Size").value_or(0)};
  };
  knownToPdfium_ = std::max(sizeOf(sections.front()), sizeOf(sections.back()));
  for (size_t section = 0; section < signedSection; ++section) {
    const i64 start = behindComments(objects.file(), sections[section + 1].end);
    hidden_.push_back(objects.beginsLine(start) ? -1 : start);
  }
  for (const auto& [number, copy] : unlisted_) doubtful_.push_back(number);
  eachHistory(references_.entries(), signedAge_, [&](const History& history) {
    if (!history.later.empty() || history.then.size() > 1 || lost_)
      doubtful_.push_back(history.newest().number);
  });
}

FoundCopies::Found FoundCopies::find(const Reader& reader, u32 number) {
  const History history = historyOf(number);
  Copies copies;
  const auto addMet = [&](std::span<const Entry> entries) {
    for (const Entry& entry : entries)
      if (isMetBy(reader, entry)) copies.push_back(&entry);
  };
  addMet(history.later);
  const auto unlisted = unlisted_.find(number);
  if (unlisted != unlisted_.end() && (repairsBy(reader).onlySince() || !then_.numbers.contains(number)))
    copies.push_back(&unlisted->second);
  addMet(history.then);

  const Entry* copy = chosenBy(reader, std::move(copies));
  if (copy && copy->age >= signedAge_ && wasMetThen(reader, history, *copy)) copy = &history.then[0];
  if (copy && lost_ && reader.habit == Habit::kLosesObjects && lost_->goesOn(*copy)) copy = nullptr;
  Found found{copy ? *copy : Entry{.number = number}};
  if (reader.habit != Habit::kKeepsFirstDictionary || !found.entry.isPlain()) return found;
  const Entry* const first = firstStream(history);
  if (first && !first->isSamePlace(found.entry)) found.value = first;
  return found;
}

const std::vector<Reference>& FoundCopies::referencesOf(const Found& found) {
  static const std::vector<Reference> kNone;
  const Entry& entry = found.value ? *found.value : found.entry;
  return entry.isInUse() ? objects_.of(entry, entry.age).references : kNone;
}

History FoundCopies::historyOf(u32 number) const {
  return cos::historyOf(std::ranges::equal_range(references_.entries(), number, {}, &Entry::number),
                        signedAge_);
}

const Section& FoundCopies::sectionOf(const Entry& entry) const {
  return references_.sections()[static_cast<size_t>(entry.age - references_.ageOf(0))];
}

// --- repairs ---

FoundCopies::Repairs FoundCopies::repairsBy(const Reader& reader) const {
  if (reader.habit == Habit::kLosesObjects) return byPoppler_;
  if (reader.habit != Habit::kKeepsFirstDictionary) return {};
  return reader.preferred == Reader::Preferred::kPacked ? byMuPdf_ : byNewMuPdf_;
}

bool FoundCopies::isCertain(const Reader& reader) const {
  return reader.habit == Habit::kNeedsNoRepair || repairsBy(reader).now;
}

// Objects that were signed, though no section lists them. Those of an attached document stand in a stream,
// which readers skip.
void FoundCopies::findUnlisted(i64 signedEnd) {
  std::map<i64, i64> streams;
  for (const Reach::Found& found : then_.objects)
    if (found.object->isStream()) streams.emplace(found.object->data, found.object->endMark);
  eachRebuildMark(objects_.file(), 0, signedEnd, [&](const RebuildMark& mark) {
    const auto next = streams.upper_bound(mark.start);
    const bool isInStream = next != streams.begin() && mark.start < std::prev(next)->second;
    if (mark.kind != RebuildMark::Kind::kObject || mark.isPartOfWord || isInStream) return;
    const Entry copy{.number = static_cast<u32>(mark.number),
                     .generation = static_cast<u16>(mark.generation),
                     .kind = Entry::Kind::kPlain,
                     .age = signedAge_,
                     .place = mark.start};
    const auto isThis = [&](const Entry& entry) {
      return entry.isPlain() && objects_.behindSpace(entry.place) == copy.place;
    };
    if (std::ranges::any_of(historyOf(copy.number).then, isThis))
      unlisted_.erase(copy.number);
    else
      unlisted_[copy.number] = copy;
  });
}

// --- copies ---

bool FoundCopies::isMetBy(const Reader& reader, const Entry& entry) const {
  if (reader.habit == Habit::kNeedsNoRepair) return isKnownWithoutRepair(entry);
  if (!entry.isInUse() || !isNoticedBy(reader, entry)) return false;
  return !(lost_ && reader.habit == Habit::kLosesObjects && lost_->has(entry));
}

// PDFium keeps what only a table frees. Of object streams that only a stream beside a table lists, it passes
// over those with a number beyond the /Size of the last section, if that is a table, and of the first.
bool FoundCopies::isKnownWithoutRepair(const Entry& entry) const {
  const bool isPassedOver = entry.isPacked() && !sectionOf(entry).isStream &&
                            !references_.sections()[0].isStream && entry.place >= knownToPdfium_;
  return (entry.isInUse() || entry.isOfStream) && !isPassedOver;
}

// Some programs write right behind a mark that ends the file. What begins no line isn't noticed there, with
// all that it holds.
bool FoundCopies::isNoticedBy(const Reader& reader, const Entry& entry) const {
  if (entry.age >= signedAge_) return true;
  const auto section = hidden_.begin() + (entry.age - references_.ageOf(0));
  if (reader.habit == Habit::kMayLoseUpdates)
    return std::all_of(section, hidden_.end(), [](i64 place) { return place < 0; });
  const Entry* const stored =
      entry.isPacked() ? references_.find(static_cast<u32>(entry.place), entry.age) : &entry;
  return !stored || objects_.behindSpace(stored->place) != *section;
}

// Whether a draft was found when the file was signed, too, and leads to nothing that came since.
bool FoundCopies::wasMetThen(const Reader& reader, const History& history, const Entry& draft) {
  if (!then_.numbers.contains(draft.number) || repairsBy(reader).onlySince()) return false;
  if (history.then[0].isInUse() && !isMetBy(reader, history.then[0])) return false;
  return std::ranges::none_of(referencesOf({draft}), [&](const Reference& reference) {
    const Entry* const entry = references_.find(reference.number);
    return !then_.numbers.contains(reference.number) && entry && entry->isInUse() && entry->age < signedAge_;
  });
}

// Whose length isn't stored with it.
const Entry* FoundCopies::firstStream(const History& history) const {
  const Entry* first = nullptr;
  for (const auto& entries : {history.later, history.then})
    for (const Entry& entry : entries) {
      const StoredObject* const object = entry.isPlain() ? objects_.known(entry) : nullptr;
      if (object && object->isStream() && (object->lengthObject || object->ownLength.value_or(0) <= 0))
        first = &entry;
    }
  if (!first || first->age < signedAge_) return first;
  return history.then[0].isPlain() ? &history.then[0] : nullptr;
}

}  // namespace host::cos
