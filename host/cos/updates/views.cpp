#include "host/cos/updates/views.h"

#include <algorithm>
#include <ranges>

#include "host/core/work.h"
#include "host/cos/rebuild_marks.h"
#include "host/cos/updates/histories.h"
#include "host/cos/updates/known_repairs.h"
#include "host/cos/updates/readers.h"

namespace host::cos {
namespace {

using Habit = Reader::Habit;
using Trailer = Reader::Trailer;

bool areSame(const ReaderView& one, const ReaderView& other) {
  const auto isSame = [](const Entry& a, const Entry& b) { return a.number == b.number && a.saysTheSame(b); };
  const auto isSameValue = [&](const auto& a, const auto& b) { return isSame(a.second, b.second); };
  return one.heedsGenerations == other.heedsGenerations && one.trailer == other.trailer &&
         std::ranges::equal(one.entries, other.entries, isSame) &&
         std::ranges::equal(one.otherValues, other.otherValues, isSameValue);
}

// Whether a reader is known to repair the file as it is, and whether it did when it was signed.
struct Repairs {
  bool now = false, then = false;
  bool onlySince() const { return now && !then; }
};

class Views {
 public:
  Views(StoredObjects& objects, size_t signedSection, const Reach& now, const Reach& then)
      : objects_(objects),
        references_(objects.references()),
        signedSection_(signedSection),
        signedAge_(references_.ageOf(signedSection)),
        now_(now),
        then_(then),
        byPoppler_{isRepairedByPoppler(objects, now, 0), isRepairedByPoppler(objects, then, signedSection)},
        byMuPdf_{isRepairedByMuPdf(objects, 0), isRepairedByMuPdf(objects, signedSection)} {
    const i64 signedEnd = references_.sections()[signedSection].end;
    if (byPoppler_.now) lost_.emplace(objects, signedEnd);
    byPoppler_.now |= isRepairedAtOnceByPoppler(objects, 0);
    byPoppler_.then |= isRepairedAtOnceByPoppler(objects, signedSection);
    if (byPoppler_.onlySince() || byMuPdf_.onlySince()) findUnlisted(signedEnd);
    for (size_t section = 0; section < signedSection; ++section) {
      const i64 start = objects_.behindSpace(references_.sections()[section + 1].end);
      hidden_.push_back(objects_.beginsLine(start) ? -1 : start);
    }
    eachHistory(references_.entries(), signedAge_, [&](const History& history) {
      if (!history.later.empty() || history.then.size() > 1 || lost_) several_.push_back(history);
    });
  }

  // Nothing when that shows what can be reached now, or could be then.
  std::optional<ReaderView> of(const Reader& reader) {
    const size_t section = sectionOf(reader.trailer);
    const u32 catalog = catalogOf(section);
    bool isAsThen = catalog == catalogOf(signedSection_);
    std::vector<u32> waiting{catalog};
    for (const auto& [number, copy] : unlisted_)
      if (now_.numbers.contains(number)) waiting.push_back(number);
    for (const History& history : several_) {
      const u32 number = newest(history).number;
      const Shown shown = shownBy(reader, number, history);
      if (now_.numbers.contains(number) && !shown.isLike(newest(history))) waiting.push_back(number);
      if (then_.numbers.contains(number))
        isAsThen = isAsThen && shown.isLike(history.then.empty() ? Entry() : history.then[0]);
    }
    if (isAsThen) return std::nullopt;

    ReaderView view;
    view.trailer = references_.sections()[catalog == catalogOf(0) ? 0 : section].trailer;
    // Other copies may lead to what can't be reached now.
    std::unordered_set<u32> seen;
    while (!waiting.empty()) {
      const u32 number = waiting.back();
      waiting.pop_back();
      if (!seen.insert(number).second) continue;
      const History history = historyOf(entriesOf(number), signedAge_);
      const Shown shown = shownBy(reader, number, history);
      if (!shown.entry.saysTheSame(newest(history))) view.entries.push_back(shown.entry);
      if (shown.value) view.otherValues.emplace(number, *shown.value);
      if (shown.entry.isPacked()) waiting.push_back(static_cast<u32>(shown.entry.place));
      for (const Reference& reference : referencesOf(shown))
        if (!now_.numbers.contains(reference.number)) waiting.push_back(reference.number);
    }
    if (view.entries.empty() && view.otherValues.empty() && catalog == catalogOf(0)) return std::nullopt;
    work.spend(std::ssize(view.entries) * i64{sizeof(Entry)});
    std::ranges::sort(view.entries, {}, &Entry::number);
    view.heedsGenerations = reader.heedsGenerations && haveGenerations(catalog);
    view.isCertain = reader.habit == Habit::kNeedsNoRepair || repairsBy(reader).now;
    return view;
  }

 private:
  struct Shown {
    Entry entry;
    const Entry* value = nullptr;  // in place of its own
    bool isLike(const Entry& other) const { return !value && entry.saysTheSame(other); }
  };

  // A free one when no section lists the object.
  static Entry newest(const History& history) {
    return !history.later.empty() ? history.later[0] : !history.then.empty() ? history.then[0] : Entry();
  }
  std::span<const Entry> entriesOf(u32 number) const {
    return std::ranges::equal_range(references_.entries(), number, {}, &Entry::number);
  }
  const std::vector<Reference>& referencesOf(const Shown& shown) {
    static const std::vector<Reference> kNone;
    const Entry& entry = shown.value ? *shown.value : shown.entry;
    return entry.isInUse() ? objects_.of(entry, entry.age).references : kNone;
  }

  Repairs repairsBy(const Reader& reader) const {
    return reader.habit == Habit::kLosesObjects           ? byPoppler_
           : reader.habit == Habit::kKeepsFirstDictionary ? byMuPdf_
                                                          : Repairs();
  }

  // --- the catalog ---

  // The signed one stands for all before.
  size_t sectionOf(Trailer which) const {
    const std::deque<Section>& sections = references_.sections();
    const auto isTable = [](const Section& section) { return !section.isStream; };
    const auto isIdentified = [&](const Section& section) {
      return isTable(section) && objects_.values().value(objects_.valueOf(section.trailer), "ID");
    };
    if (which == Trailer::kLast) return 0;
    if (which == Trailer::kFirstTable)
      for (size_t section = sections.size(); section-- > 0;)
        if (isIdentified(sections[section])) return std::min(section, signedSection_);
    const auto last = std::ranges::find_if(sections, isTable);
    return std::min(static_cast<size_t>(last - sections.begin()), signedSection_);
  }
  bool isOfStream(const Entry& entry) const {
    return references_.sections()[static_cast<size_t>(entry.age - references_.ageOf(0))].isStream;
  }
  u32 catalogOf(size_t section) const { return objects_.catalogOf(references_.sections()[section]); }

  // Where a trailer names the catalog in a generation that it hasn't, no reader heeds any.
  bool haveGenerations(u32 catalog) const {
    const auto hasOne = [](const Entry& entry) { return entry.generation > 0; };
    return std::ranges::any_of(references_.entries(), hasOne) &&
           std::ranges::none_of(entriesOf(catalog), hasOne);
  }

  // --- other objects ---

  Shown shownBy(const Reader& reader, u32 number, const History& history) {
    Copies copies;
    const auto addMet = [&](std::span<const Entry> entries) {
      for (const Entry& entry : entries)
        if (isMetBy(reader, entry)) copies.push_back(&entry);
    };
    addMet(history.later);
    const auto unlisted = unlisted_.find(number);
    if (unlisted != unlisted_.end() && repairsBy(reader).onlySince()) copies.push_back(&unlisted->second);
    addMet(history.then);
    const Entry* copy = chosenBy(reader, std::move(copies));
    if (copy && copy->age >= signedAge_ && wasMetThen(reader, *copy)) copy = &history.then[0];
    Shown shown{copy ? *copy : Entry{.number = number}};
    if (reader.habit != Habit::kKeepsFirstDictionary || !shown.entry.isPlain()) return shown;
    const Entry* const first = firstStream(history);
    if (first && !first->isSamePlace(shown.entry)) shown.value = first;
    return shown;
  }

  // Whoever finds an old draft found it when the file was signed, too, unless something leads there only
  // since.
  bool wasMetThen(const Reader& reader, const Entry& draft) {
    const auto isNew = [&](const Reference& reference) {
      const Entry* const entry = references_.find(reference.number);
      return !then_.numbers.contains(reference.number) && entry && entry->isInUse() &&
             entry->age < signedAge_;
    };
    return then_.numbers.contains(draft.number) && !repairsBy(reader).onlySince() &&
           std::ranges::none_of(referencesOf({draft}), isNew);
  }

  // Objects that were signed, though no section lists them.
  void findUnlisted(i64 signedEnd) {
    eachRebuildMark(objects_.file(), 0, signedEnd, [&](const RebuildMark& mark) {
      if (mark.kind != RebuildMark::Kind::kObject || mark.isPartOfWord) return;
      const Entry copy{.number = static_cast<u32>(mark.number),
                       .generation = static_cast<u16>(mark.generation),
                       .kind = Entry::Kind::kPlain,
                       .age = signedAge_,
                       .place = mark.start};
      const auto isListed = [&](const Entry& entry) {
        return entry.isPlain() && objects_.behindSpace(entry.place) == copy.place;
      };
      if (std::ranges::any_of(entriesOf(copy.number), isListed))
        unlisted_.erase(copy.number);
      else
        unlisted_[copy.number] = copy;
    });
  }

  bool isMetBy(const Reader& reader, const Entry& entry) const {
    // Behind a low /Size, PDFium passes over object streams that only a stream beside a table lists.
    if (reader.habit == Habit::kNeedsNoRepair)
      return entry.isOfStream
                 ? !entry.isPacked() || entry.age >= signedAge_ || entry.place < size_ || isOfStream(entry)
                 : entry.isInUse();
    if (!entry.isInUse() || !isNoticedBy(reader, entry)) return false;
    const bool mayBeLost = reader.habit == Habit::kLosesObjects && lost_ &&
                           (entry.age < signedAge_ || repairsBy(reader).onlySince());
    return !mayBeLost || !lost_->has(entry);
  }

  // Some programs write right behind a mark that ends the file. What begins no line isn't noticed there, with
  // all that it holds.
  bool isNoticedBy(const Reader& reader, const Entry& entry) const {
    if (entry.age >= signedAge_) return true;
    const auto section = entry.age - references_.ageOf(0);
    if (reader.habit == Habit::kMayLoseUpdates)
      return std::none_of(hidden_.begin() + section, hidden_.end(), [](i64 place) { return place >= 0; });
    const Entry* const stored =
        entry.isPacked() ? references_.find(static_cast<u32>(entry.place), entry.age) : &entry;
    return !stored || objects_.behindSpace(stored->place) != hidden_[static_cast<size_t>(section)];
  }

  // Whose length isn't stored with it.
  const Entry* firstStream(const History& history) const {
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

  StoredObjects& objects_;
  const CrossReferences& references_;
  const size_t signedSection_;
  const i32 signedAge_;
  const Reach &now_, &then_;
  Repairs byPoppler_, byMuPdf_;
  std::optional<LostByPoppler> lost_;
  // Of the last section, when that is a table.
  const i64 size_ = references_.sections()[0].isStream
                        ? INT64_MAX
                        : objects_.values()
                              .integer(objects_.valueOf(references_.sections()[0].trailer), "Size")
                              .value_or(0);
  std::unordered_map<u32, Entry> unlisted_;
  std::vector<i64> hidden_;       // by section, the place of a first object that begins no line; else -1
  std::vector<History> several_;  // of objects that may have other copies
};

}  // namespace

std::vector<ReaderView> viewsSince(StoredObjects& objects, size_t signedSection, const Reach& now,
                                   const Reach& then) {
  std::vector<ReaderView> views;
  Views all(objects, signedSection, now, then);
  for (const Reader& reader : readers::kAll) {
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
