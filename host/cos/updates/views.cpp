#include "host/cos/updates/views.h"

#include <algorithm>

#include "host/core/work.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/copies.h"

namespace host::cos {
namespace {

// Which copy of each object a reader takes. Whoever finds none of a kind takes any, the newest first.
enum class Choice {
  kNoticed,
  kPlain,   // else that in an object stream which the section with an index or an older one lists
  kPacked,  // in the object stream with the highest number
  kSigned,
  kHighest,  // by their generation
  kAny,      // the one with an index, or the oldest
  kNew       // the same, but only of objects that are new
};

// The newest copies of some objects were read before. All these halves together part any two objects.
struct Half {
  bool has(size_t rank) const { return bit > 0 && ((rank & bit) > 0) == isOdd; }
  size_t bit = 0;
  bool isOdd = false;
};

// Whether poppler and MuPDF repair the file as it was when this section was the newest, for numbers beyond
// /Size. Some programs leave out the last object, which does no harm unless something refers to it.
bool isRepairedForSize(StoredObjects& objects, size_t section, const Reach& reach) {
  const CrossReferences& references = objects.references();
  const Section& last = references.sections()[section];
  const i32 age = references.ageOf(section);
  const i64 size = objects.sizeOf(last);
  return std::ranges::any_of(reach.numbers, [&](u32 number) { return number >= size; }) ||
         std::ranges::any_of(references.entries(),
                             [&](const Entry& entry) { return entry.age >= age && entry.number > size; });
}

// MuPDF also does when an object stream is gone, though nothing may refer to what it held.
bool isRepairedByMuPdf(StoredObjects& objects, size_t section, const Reach& reach) {
  const CrossReferences& references = objects.references();
  const i32 age = references.ageOf(section);
  const auto isLost = [&](const Entry& entry) {
    if (!entry.isPacked() || references.find(entry.number, age) != &entry) return false;
    const Entry* const container = references.find(static_cast<u32>(entry.place), age);
    return !container || !container->isPlain();
  };
  return isRepairedForSize(objects, section, reach) || std::ranges::any_of(references.entries(), isLost);
}

// poppler also does when it ends with a table and something is missing.
bool isRepairedByPoppler(StoredObjects& objects, size_t section, const Reach& reach) {
  return isRepairedForSize(objects, section, reach) ||
         (!objects.references().sections()[section].isStream && !reach.nowhere.empty());
}

class Views {
 public:
  Views(StoredObjects& objects, size_t signedSection, const Reach& now, const Reach& then)
      : objects_(objects),
        references_(objects.references()),
        sections_(references_.sections()),
        signedSection_(signedSection),
        now_(now),
        copies_(objects, signedSection),
        isRepaired_(isRepairedByPoppler(objects, 0, now) || looksForAll()),
        byPopplerSince_(isRepaired_ && !isRepairedByPoppler(objects, signedSection, then)),
        byMuPdfSince_(isRepairedByMuPdf(objects, 0, now) &&
                      !isRepairedByMuPdf(objects, signedSection, then)) {
    std::unordered_set<u32> catalogs;
    for (size_t section = 0; section <= signedSection; ++section)
      if (catalogs.insert(objects.catalogOf(sections_[section])).second) trailers_.push_back(section);
    eachHistory(references_.entries(), references_.ageOf(signedSection), [&](const History& history) {
      const u32 number = history.newest().number;
      if (history.newest().isPlain()) highestPlain_ = number;
      const bool hasOthers = !history.later.empty() ||
                             ((byPopplerSince_ || byMuPdfSince_) && history.then.size() > 1) ||
                             (losesPacked() && history.newest().isPacked());
      if (hasOthers && now.numbers.contains(number)) rewritten_.push_back(number);
    });
  }

  std::vector<ReaderView> all() {
    const auto isCertain = [&](u32 number) { return copies_.isCertain(number); };
    if (trailers_.size() == 1 && std::ranges::all_of(rewritten_, isCertain)) return {};
    size_t mostCopies = 1;
    for (const u32 number : rewritten_) mostCopies = std::max(mostCopies, copies_.of(number).size());
    for (const size_t section : trailers_) {
      require(!add(of(section, Choice::kNoticed)) || !copies_.haveOverlooked() || !isRepaired_,
              "some readers overlook an object");
      for (const Choice choice : {Choice::kPacked, Choice::kSigned, Choice::kHighest})
        add(of(section, choice));
      addRepairsByPoppler(section);
      for (size_t index = 0; index < mostCopies; ++index)
        for (const Choice choice : {Choice::kAny, Choice::kNew}) add(of(section, choice, index));
    }
    return std::move(views_);
  }

 private:
  // It repairs only files that end with a table. Some sections were read by then, and some objects.
  void addRepairsByPoppler(size_t section) {
    if (sections_.front().isStream) return;
    for (size_t read = 0; read <= signedSection_ + losesPacked(); ++read) {
      add(of(section, Choice::kPlain, read));
      for (size_t bit = 1; isRepaired_ && bit < 2 * rewritten_.size(); bit *= 2)
        for (const bool isOdd : {false, true}) add(of(section, Choice::kPlain, read, {bit, isOdd}));
    }
  }

  // A long text makes poppler do so, and it may find that something is missing.
  bool looksForAll() const {
    const auto hasLongText = [](const Reach::Found& found) { return found.object->slips & kLongText; };
    return !sections_.front().isStream && std::ranges::any_of(now_.objects, hasLongText);
  }

  // poppler finds nothing in object streams then.
  bool losesPacked() const { return byPopplerSince_ && !sections_.front().isStream; }

  // What copies lead to belongs to the view, too.
  ReaderView of(size_t section, Choice choice, size_t index = 0, Half read = {}) {
    // Only MuPDF prefers packed copies, and only up to 1.25.
    ReaderView view{sections_[section].trailer, {}, choice != Choice::kPacked};
    std::vector<u32> waiting = rewritten_;
    waiting.push_back(objects_.catalogOf(sections_[section]));
    for (std::unordered_set<u32> seen; !waiting.empty();) {
      const u32 number = waiting.back();
      waiting.pop_back();
      if (!seen.insert(number).second) continue;
      const Entry newest = copies_.historyOf(number).newest();
      const auto rank = std::ranges::lower_bound(rewritten_, number) - rewritten_.begin();
      const bool wasRead = read.has(static_cast<size_t>(rank)) && newest.isInUse();
      const Entry entry = wasRead ? newest : chosen(number, choice, index);
      const bool isNewest = entry.saysTheSame(newest);
      if (!isNewest) view.entries.push_back(entry);
      if (!entry.isInUse() || (isNewest && now_.numbers.contains(number))) continue;
      if (entry.isPacked()) waiting.push_back(static_cast<u32>(entry.place));
      for (const Reference& reference : objects_.of(entry, entry.age).references)
        if (!now_.numbers.contains(reference.number)) waiting.push_back(reference.number);
    }
    std::ranges::sort(view.entries, {}, &Entry::number);
    return view;
  }

  Entry chosen(u32 number, Choice choice, size_t index) {
    const std::vector<Entry> copies = copies_.of(number);
    if (copies.empty()) return {.number = number};
    const bool isSigned = copies_.isSigned(copies.back());
    const auto wanted = [&](auto isWanted) {
      const auto found = std::ranges::find_if(copies, isWanted);
      return found == copies.end() ? copies[0] : *found;
    };
    switch (choice) {
      case Choice::kNoticed:
        return wanted([&](const Entry& entry) { return !copies_.isOverlooked(entry); });
      case Choice::kSigned:
        return wanted([&](const Entry& entry) { return copies_.isSigned(entry); });
      case Choice::kHighest:
        return highest(copies);
      case Choice::kPlain:
        return plain(copies, index);
      case Choice::kPacked:
        return packed(copies);
      case Choice::kNew:
        if (isSigned) return copies[0];
        [[fallthrough]];
      case Choice::kAny:
        return copies[std::min(index, copies.size() - 1)];
    }
    return copies[0];
  }

  // References to another generation lead nowhere.
  static Entry highest(const std::vector<Entry>& copies) {
    const Entry& found = *std::ranges::max_element(copies, {}, &Entry::generation);
    return found.generation == copies[0].generation ? found : Entry{.number = found.number};
  }

  Entry plain(const std::vector<Entry>& copies, size_t read) {
    const auto found = std::ranges::find_if(copies, &Entry::isPlain);
    if (found != copies.end()) return *found;
    if (const Entry* const draft = draftLike(copies, &Entry::isPlain, byPopplerSince_)) return *draft;
    const i32 age = references_.ageOf(read);
    const auto older = std::ranges::find_if(copies, [&](const Entry& entry) { return entry.age >= age; });
    if (older != copies.end()) return *older;
    return losesPacked() ? Entry{.number = copies[0].number} : copies[0];
  }

  Entry packed(const std::vector<Entry>& copies) {
    if (copies[0].isPacked() && copies[0].number > highestPlain_) return {.number = copies[0].number};
    const auto place = [](const Entry& entry) { return entry.isPacked() ? entry.place : 0; };
    const Entry& found = *std::ranges::max_element(copies, {}, place);
    if (found.isPacked()) return found;
    const Entry* const draft = draftLike(copies, &Entry::isPacked, byMuPdfSince_);
    return draft ? *draft : copies[0];
  }

  // Null when there is none. It counts as what was signed, unless nothing had made a reader find it by then.
  const Entry* draftLike(const std::vector<Entry>& copies, bool (Entry::*isWanted)() const,
                         bool isRepairedSince) {
    if (!copies_.isSigned(copies.back())) return nullptr;
    const History history = copies_.historyOf(copies[0].number);
    const auto draft = std::ranges::find_if(history.then, isWanted);
    if (draft == history.then.end()) return nullptr;
    return isRepairedSince ? &*draft : &history.then[0];
  }

  // Whether it shows anything else than the document.
  bool add(ReaderView view) {
    if (view.entries.empty() && view.trailer == sections_.front().trailer) return false;
    const auto isSameEntry = [](const Entry& a, const Entry& b) {
      return a.number == b.number && a.saysTheSame(b);
    };
    const auto same = std::ranges::find_if(views_, [&](const ReaderView& other) {
      return view.trailer == other.trailer && std::ranges::equal(view.entries, other.entries, isSameEntry);
    });
    if (same != views_.end()) {
      same->drawsWithoutBox |= view.drawsWithoutBox;
    } else {
      work.spend(std::ssize(view.entries) * i64{sizeof(Entry)});
      views_.push_back(std::move(view));
    }
    return true;
  }

  StoredObjects& objects_;
  const CrossReferences& references_;
  const std::deque<Section>& sections_;
  const size_t signedSection_;
  const Reach& now_;
  Copies copies_;
  const bool isRepaired_, byPopplerSince_, byMuPdfSince_;
  // One for each catalog that a trailer has named since: whoever doesn't find that of the last goes by
  // another.
  std::vector<size_t> trailers_;
  std::vector<u32> rewritten_;  // what has several copies, as far as it can be reached
  std::vector<ReaderView> views_;
  u32 highestPlain_ = 0;
};

}  // namespace

std::vector<ReaderView> viewsSince(StoredObjects& objects, size_t signedSection, const Reach& now,
                                   const Reach& then) {
  return Views(objects, signedSection, now, then).all();
}

}  // namespace host::cos
