#include "host/cos/updates/views.h"

#include <algorithm>

#include "host/core/work.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/copies.h"
#include "host/cos/updates/drafts.h"
#include "host/cos/updates/repairs.h"

namespace host::cos {
namespace {

// Which copy of each object a reader takes. Whoever finds none of a kind takes any, the newest first.
enum class Choice {
  kNoticed,
  kPlain,
  kPacked,   // in the object stream with the highest number
  kIndexed,  // packed with the highest index
  kHighest,  // by their generation
  kAny,      // the one with an index, or the oldest
  kNew       // the same, but only of objects that are new
};

class Views {
 public:
  Views(StoredObjects& objects, size_t signedSection, const Reach& now)
      : objects_(objects),
        references_(objects.references()),
        sections_(references_.sections()),
        now_(now),
        copies_(objects, signedSection),
        isRepairedByPoppler_(isRepairedByPoppler(objects, now) || looksForAll()),
        isRepairedByMuPdf_(isRepairedByMuPdf(objects, now)) {
    std::unordered_set<u32> catalogs;
    // Since version 26 poppler prefers that of the last stream, even of a draft.
    for (size_t section = 0; section < sections_.size(); ++section)
      if ((section <= signedSection || (isRepairedByPoppler_ && sections_[section].isStream)) &&
          catalogs.insert(objects.catalogOf(sections_[section])).second)
        trailers_.push_back(section);
    eachHistory(references_.entries(), references_.ageOf(signedSection), [&](const History& history) {
      const u32 number = history.newest().number;
      const bool hasOthers = !history.later.empty() ||
                             ((isRepairedByPoppler_ || isRepairedByMuPdf_) && !history.drafts().empty()) ||
                             (losesPacked() && history.newest().isPacked());
      if (hasOthers && now.numbers.contains(number)) rewritten_.push_back(number);
    });
  }

  std::vector<ReaderView> all() {
    require(!isRepairedByPoppler_ ||
                std::ranges::none_of(rewritten_, [&](u32 number) { return isMixed(number); }),
            "some readers mix older objects with the newest");
    if (isRepairedByPoppler_ || isRepairedByMuPdf_) requireOwnObjects(objects_, now_, copies_.signedAge());
    const auto isCertain = [&](u32 number) { return copies_.isCertain(number); };
    if (trailers_.size() == 1 && std::ranges::all_of(rewritten_, isCertain)) return {};
    for (const size_t section : trailers_) addAll(section);
    return std::move(views_);
  }

 private:
  // A long text makes poppler look for all objects, and it may find that one is missing.
  bool looksForAll() const {
    const auto hasLongText = [](const Reach::Found& found) {
      return found.entry->isPlain() && (found.object->slips & kLongText);
    };
    return !sections_.front().isStream && std::ranges::any_of(now_.objects, hasLongText);
  }

  // poppler finds nothing in object streams then.
  bool losesPacked() const { return isRepairedByPoppler_ && !sections_.front().isStream; }

  // At any moment of a drawing poppler repairs the file, and from then on it takes plain copies for packed
  // ones.
  bool isMixed(u32 number) {
    const std::vector<Entry> copies = copies_.of(number);
    return !copies.empty() && copies[0].isPacked() && std::ranges::any_of(copies, &Entry::isPlain);
  }

  void addAll(size_t section) {
    require(!add(of(section, Choice::kNoticed)) || !copies_.haveOverlooked() || !isRepairedByPoppler_,
            "some readers overlook an object");
    add(of(section, Choice::kPacked));
    add(of(section, Choice::kHighest));
    // poppler repairs only files that end with a table.
    if (!sections_.front().isStream) add(of(section, Choice::kPlain));
    if (isRepairedByPoppler_) add(of(section, Choice::kIndexed));
    size_t mostCopies = 1;
    for (const u32 number : rewritten_) mostCopies = std::max(mostCopies, copies_.of(number).size());
    for (size_t index = 0; index < mostCopies; ++index)
      for (const Choice choice : {Choice::kAny, Choice::kNew}) add(of(section, choice, index));
  }

  // What copies lead to belongs to the view, too.
  ReaderView of(size_t section, Choice choice, size_t index = 0) {
    // Only MuPDF up to 1.25, poppler since 26 and Ghostscript prefer packed copies.
    ReaderView view{sections_[section].trailer, {}, choice != Choice::kPacked, {}};
    std::vector<u32> waiting = rewritten_;
    waiting.push_back(objects_.catalogOf(sections_[section]));
    for (std::unordered_set<u32> seen; !waiting.empty();) {
      const u32 number = waiting.back();
      waiting.pop_back();
      if (!seen.insert(number).second) continue;
      const Entry newest = copies_.historyOf(number).newest();
      const Entry entry = chosen(number, choice, index);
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
    switch (choice) {
      case Choice::kNoticed:
        return noticed(copies);
      case Choice::kHighest:
        return highest(copies);
      case Choice::kPlain:
        return plain(copies);
      case Choice::kPacked:
        return packed(copies);
      case Choice::kIndexed:
        return indexed(copies);
      case Choice::kNew:
        if (copies_.isSigned(copies.back())) return copies[0];
        [[fallthrough]];
      case Choice::kAny:
        return copies[std::min(index, copies.size() - 1)];
    }
    return copies[0];
  }

  Entry noticed(const std::vector<Entry>& copies) {
    const auto found =
        std::ranges::find_if(copies, [&](const Entry& entry) { return !copies_.isOverlooked(entry); });
    return found == copies.end() ? copies[0] : *found;
  }

  // References to another generation lead nowhere.
  static Entry highest(const std::vector<Entry>& copies) {
    const Entry& found = *std::ranges::max_element(copies, {}, &Entry::generation);
    const bool leads = found.generation == copies[0].generation || copies[0].isPacked();
    return leads ? found : Entry{.number = found.number};
  }

  Entry plain(const std::vector<Entry>& copies) {
    const auto found = std::ranges::find_if(copies, &Entry::isPlain);
    if (found != copies.end()) return *found;
    if (const Entry* const draft = inPlaceOfDraft(copies, &Entry::isPlain, isRepairedByPoppler_))
      return *draft;
    return losesPacked() ? Entry{.number = copies[0].number} : copies[0];
  }

  Entry packed(const std::vector<Entry>& copies) {
    const std::vector<Entry> all = isRepairedByMuPdf_ ? withDrafts(copies) : copies;
    const auto place = [](const Entry& entry) { return entry.isPacked() ? entry.place : 0; };
    const Entry& found = *std::ranges::max_element(all, {}, place);
    if (found.isPacked()) return found;
    const Entry* const draft = inPlaceOfDraft(copies, &Entry::isPacked, false);
    return draft ? *draft : copies[0];
  }

  // Since version 26 poppler takes the index for a generation, and what is packed for newer than the rest.
  Entry indexed(const std::vector<Entry>& copies) {
    const std::vector<Entry> all = withDrafts(copies);
    const auto index = [](const Entry& entry) { return entry.isPacked() ? i64{entry.index} : -1; };
    const Entry& found = *std::ranges::max_element(all, {}, index);
    return found.isPacked() ? found : plain(copies);
  }

  // All drafts that show something else than was signed.
  std::vector<Entry> withDrafts(std::vector<Entry> copies) {
    const History history = copies_.historyOf(copies[0].number);
    std::ranges::copy_if(history.drafts(), std::back_inserter(copies), [&](const Entry& draft) {
      return draft.isPacked() &&
             !(history.then[0].isInUse() && showsNothingElse(objects_, draft, history.then[0]));
    });
    return copies;
  }

  // Null when there is no draft of this kind. It counts as what was signed, unless some reader only finds it
  // now.
  const Entry* inPlaceOfDraft(const std::vector<Entry>& copies, bool (Entry::*isWanted)() const,
                              bool isFoundNow) const {
    if (!copies_.isSigned(copies.back())) return nullptr;
    const History history = copies_.historyOf(copies[0].number);
    const Entry* const draft = draftLike(history, isWanted);
    return draft && !isFoundNow ? &history.then[0] : draft;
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
  const Reach& now_;
  Copies copies_;
  const bool isRepairedByPoppler_, isRepairedByMuPdf_;
  // One for each catalog that a trailer has named since: whoever doesn't find that of the last goes by
  // another.
  std::vector<size_t> trailers_;
  std::vector<u32> rewritten_;  // what has several copies, as far as it can be reached
  std::vector<ReaderView> views_;
};

}  // namespace

std::vector<ReaderView> viewsSince(StoredObjects& objects, size_t signedSection, const Reach& now) {
  return Views(objects, signedSection, now).all();
}

}  // namespace host::cos
