#include "host/cos/updates/views.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "host/core/work.h"
#include "host/cos/updates/histories.h"
#include "host/cos/updates/poppler_rebuild.h"

namespace host::cos {
namespace {

using Copies = std::vector<const Entry*>;  // of one object, the newest first

// A reader that repairs a file drops the cross-references, and takes the last copy of each object that it
// meets. Which these are was found out by trials.
struct Reader {
  // Copies in the file itself are preferred, or those in object streams.
  enum class Preferred : u8 { kNone, kPlain, kPacked } preferred;
  // Which copies count, and whether a reference must name the right one.
  enum class Generation : u8 { kAny, kFirst, kHighest } generation;
  bool heedsGenerations;
  // Which trailer names the catalog. The first one must have an /ID.
  enum class Trailer : u8 { kLast, kLastTable, kFirstTable } trailer;
  enum class Habit : u8 {
    kNone,
    // What stands in object streams is lost. Most files would be refused for that, so here known reasons
    // count.
    kLosesPacked,
    // An object that once was a stream whose length had to be looked up keeps the dictionary of that.
    kKeepsFirstDictionary,
    // When an update begins no line, it can take that and all that follows for a string.
    kMayLoseUpdates,
    // Without repairing anything, what only a table frees stays, and lower generations replace no higher
    // ones.
    kNeedsNoRepair
  } habit;
};
using enum Reader::Preferred;
using Generation = Reader::Generation;
using Trailer = Reader::Trailer;
using Habit = Reader::Habit;

constexpr Reader kReaders[] = {
    {kPlain, Generation::kHighest, true, Trailer::kLastTable, Habit::kLosesPacked},    // poppler
    {kPlain, Generation::kFirst, true, Trailer::kFirstTable, Habit::kNone},            // pdf.js
    {kPacked, Generation::kAny, false, Trailer::kLast, Habit::kKeepsFirstDictionary},  // MuPDF up to 1.25
    {kNone, Generation::kAny, false, Trailer::kLast, Habit::kKeepsFirstDictionary},    // MuPDF since 1.28
    {kNone, Generation::kHighest, false, Trailer::kLast, Habit::kMayLoseUpdates},      // PDFium
    {kNone, Generation::kHighest, false, Trailer::kLast, Habit::kNeedsNoRepair},       // PDFium at any time
};

bool isPlain(const Entry* entry) { return entry->kind == Entry::Kind::kPlain; }
bool isPacked(const Entry* entry) { return entry->kind == Entry::Kind::kCompressed; }

// Leaves all as they are when there is none such.
template <class Test>
void prefer(Copies& copies, Test test) {
  if (std::ranges::any_of(copies, test)) std::erase_if(copies, std::not_fn(test));
}

const Entry* chosenBy(const Reader& reader, Copies copies) {
  if (reader.preferred == kPlain) prefer(copies, isPlain);
  if (reader.preferred == kPacked) prefer(copies, isPacked);
  if (copies.empty()) return nullptr;
  const u16 generation = reader.generation == Generation::kFirst
                             ? copies.back()->generation
                             : std::ranges::max(copies, {}, &Entry::generation)->generation;
  if (reader.generation != Generation::kAny)
    prefer(copies, [&](const Entry* copy) { return copy->generation == generation; });
  if (!isPacked(copies.front())) return copies.front();
  // Of object streams MuPDF preferred that with the highest number, and pdf.js takes the oldest.
  if (reader.preferred == kPacked) return std::ranges::max(copies, {}, &Entry::place);
  return reader.preferred == kPlain ? copies.back() : copies.front();
}

// Whether MuPDF repairs the file as it was when this section was the newest.
bool isRepairedByMuPdf(StoredObjects& objects, size_t section) {
  const CrossReferences& references = objects.references();
  const i32 age = references.ageOf(section);
  const Slot trailer = objects.valueOf(references.sections()[section].trailer);
  const i64 size = objects.values().integer(trailer, "Size").value_or(0);
  return std::ranges::any_of(references.entries(), [&](const Entry& entry) {
    if (entry.age < age) return false;
    if (entry.number >= size) return true;
    const Entry* container = isPacked(&entry) ? references.find(static_cast<u32>(entry.place), age) : nullptr;
    return isPacked(&entry) && !(container && isPlain(container));
  });
}

class Views {
 public:
  Views(StoredObjects& objects, size_t signedSection, const Reach& now, const Reach& then)
      : objects_(objects),
        references_(objects.references()),
        signedSection_(signedSection),
        signedAge_(references_.ageOf(signedSection)),
        now_(now),
        then_(then),
        isRebuiltByPoppler_(isRebuiltByPoppler(objects, now, 0)),
        isRepairedByMuPdf_(isRepairedByMuPdf(objects, 0)),
        bringsDraftsBack_(isRepairedByMuPdf_ && !isRepairedByMuPdf(objects, signedSection)) {
    for (size_t section = 0; section < signedSection; ++section) {
      const i64 start = objects_.behindSpace(references_.sections()[section + 1].end);
      hidden_.push_back(objects_.beginsLine(start) ? -1 : start);
    }
  }

  // Nothing when that shows what can be reached now, or could be then.
  std::optional<ReaderView> of(const Reader& reader) {
    ReaderView view;
    const size_t section = sectionOf(reader.trailer);
    bool isAsNow = hasCatalogOf(section, 0), isAsThen = hasCatalogOf(section, signedSection_);
    view.trailer = references_.sections()[isAsNow ? 0 : section].trailer;
    eachHistory(references_.entries(), signedAge_, [&](const History& history) {
      if (history.later.empty() && !losesPacked(reader) && !findsDrafts(reader)) return;
      const Entry free{.number = (history.later.empty() ? history.then : history.later)[0].number};
      const Entry &now = history.later.empty() ? history.then[0] : history.later[0],
                  &then = history.then.empty() ? free : history.then[0];
      const Entry* const copy = copyFor(reader, history);
      const Entry& shown = copy ? *copy : free;
      if (!shown.saysTheSame(now)) view.entries.push_back(shown);
      const Entry* const value =
          reader.habit == Habit::kKeepsFirstDictionary && isPlain(&shown) ? firstStream(history) : nullptr;
      const bool isMixed = value && !value->isSamePlace(shown);
      if (isMixed) view.otherValues.emplace(shown.number, *value);
      isAsNow = isAsNow && (!now_.numbers.contains(free.number) || (!isMixed && shown.saysTheSame(now)));
      isAsThen = isAsThen && (!then_.numbers.contains(free.number) || (!isMixed && shown.saysTheSame(then)));
    });
    if (isAsNow || isAsThen) return std::nullopt;
    work.spend(std::ssize(view.entries) * i64{sizeof(Entry)});
    view.heedsGenerations = reader.heedsGenerations && hasGenerations_;
    view.isCertain = isCertain(reader.habit);
    return view;
  }

 private:
  bool losesPacked(const Reader& reader) const {
    return reader.habit == Habit::kLosesPacked && isRebuiltByPoppler_;
  }
  // Whoever does found them when the file was signed, too, unless it is repaired only since.
  bool findsDrafts(const Reader& reader) const { return reader.preferred == kPacked && bringsDraftsBack_; }

  size_t sectionOf(Trailer which) const {
    const std::deque<Section>& sections = references_.sections();
    size_t found = 0;
    if (which == Trailer::kLastTable)
      while (found < signedSection_ && sections[found].isStream) ++found;
    if (which == Trailer::kFirstTable) {
      const auto isIdentified = [&](const Section& section) { return isIdentifiedTable(section); };
      const auto first = std::ranges::find_if(sections | std::views::reverse, isIdentified);
      found = first == sections.rend() ? signedSection_ : static_cast<size_t>(sections.rend() - first) - 1;
    }
    return std::min(found, signedSection_);
  }
  bool isIdentifiedTable(const Section& section) const {
    return !section.isStream && objects_.values().value(objects_.valueOf(section.trailer), "ID");
  }
  bool hasCatalogOf(size_t section, size_t other) const {
    const std::deque<Section>& sections = references_.sections();
    return section == other || objects_.catalogOf(sections[section]) == objects_.catalogOf(sections[other]);
  }

  // Null when the reader finds none.
  const Entry* copyFor(const Reader& reader, const History& history) const {
    Copies copies;
    for (const auto& entries : {history.later, history.then})
      for (const Entry& entry : entries)
        if (reader.habit == Habit::kNeedsNoRepair ? entry.isInUse() || entry.isOfStream
                                                  : entry.isInUse() && isNoticed(entry, reader.habit))
          copies.push_back(&entry);
    if (losesPacked(reader)) std::erase_if(copies, isPacked);
    const Entry* const copy = chosenBy(reader, std::move(copies));
    return copy && copy->age >= signedAge_ && !findsDrafts(reader) ? &history.then[0] : copy;
  }

  // Some programs write right behind a mark that ends the file. What begins no line isn't noticed there, with
  // all that it holds.
  bool isNoticed(const Entry& entry, Habit habit) const {
    if (entry.age >= signedAge_) return true;
    const size_t section = static_cast<size_t>(entry.age - references_.ageOf(0));
    const auto isHidden = [](i64 place) { return place >= 0; };
    if (habit == Habit::kMayLoseUpdates)
      return std::none_of(hidden_.begin() + section, hidden_.end(), isHidden);
    const Entry* const stored =
        isPacked(&entry) ? references_.find(static_cast<u32>(entry.place), entry.age) : &entry;
    return !stored || objects_.behindSpace(stored->place) != hidden_[section];
  }

  // Whether the file is known to make the reader repair it.
  bool isCertain(Habit habit) const {
    return habit == Habit::kNeedsNoRepair || (habit == Habit::kLosesPacked && isRebuiltByPoppler_) ||
           (habit == Habit::kKeepsFirstDictionary && isRepairedByMuPdf_);
  }

  // Whose length isn't stored with it.
  const Entry* firstStream(const History& history) const {
    const Entry* first = nullptr;
    for (const auto& entries : {history.later, history.then})
      for (const Entry& entry : entries) {
        const StoredObject* const object = isPlain(&entry) ? objects_.known(entry) : nullptr;
        if (object && object->isStream() && (object->lengthObject || object->ownLength.value_or(0) <= 0))
          first = &entry;
      }
    if (!first || first->age < signedAge_) return first;
    return isPlain(&history.then[0]) ? &history.then[0] : nullptr;
  }

  StoredObjects& objects_;
  const CrossReferences& references_;
  const size_t signedSection_;
  const i32 signedAge_;
  const Reach &now_, &then_;
  const bool isRebuiltByPoppler_, isRepairedByMuPdf_, bringsDraftsBack_;
  const bool hasGenerations_ =
      std::ranges::any_of(references_.entries(), [](const Entry& entry) { return entry.generation > 0; });
  std::vector<i64> hidden_;  // by section, the place of a first object that begins no line; else -1
};

bool areSame(const ReaderView& one, const ReaderView& other) {
  const auto isSame = [](const Entry& a, const Entry& b) { return a.number == b.number && a.saysTheSame(b); };
  const auto isSameValue = [&](const auto& a, const auto& b) { return isSame(a.second, b.second); };
  return one.heedsGenerations == other.heedsGenerations && one.trailer == other.trailer &&
         std::ranges::equal(one.entries, other.entries, isSame) &&
         std::ranges::equal(one.otherValues, other.otherValues, isSameValue);
}

}  // namespace

std::vector<ReaderView> viewsSince(StoredObjects& objects, size_t signedSection, const Reach& now,
                                   const Reach& then) {
  std::vector<ReaderView> views;
  Views all(objects, signedSection, now, then);
  for (const Reader& reader : kReaders) {
    std::optional<ReaderView> view = all.of(reader);
    if (!view) continue;
    const auto same =
        std::ranges::find_if(views, [&](const ReaderView& other) { return areSame(*view, other); });
    if (same == views.end())
      views.push_back(std::move(*view));
    else
      same->isCertain |= view->isCertain;
  }
  std::ranges::stable_partition(views, &ReaderView::isCertain);
  return views;
}

}  // namespace host::cos
