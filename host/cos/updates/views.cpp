#include "host/cos/updates/views.h"

#include <algorithm>

#include "host/core/work.h"
#include "host/cos/updates/found_copies.h"

namespace host::cos {
namespace {

using Trailer = Reader::Trailer;

bool areSame(const ReaderView& one, const ReaderView& other) {
  const auto isSame = [](const Entry& a, const Entry& b) { return a.number == b.number && a.saysTheSame(b); };
  const auto isSameValue = [&](const auto& a, const auto& b) { return isSame(a.second, b.second); };
  return one.heedsGenerations == other.heedsGenerations && one.trailer == other.trailer &&
         std::ranges::equal(one.entries, other.entries, isSame) &&
         std::ranges::equal(one.otherValues, other.otherValues, isSameValue);
}

class Views {
 public:
  Views(StoredObjects& objects, size_t signedSection, const Reach& now, const Reach& then)
      : objects_(objects),
        sections_(objects.references().sections()),
        signedSection_(signedSection),
        now_(now),
        then_(then),
        copies_(objects, signedSection, now, then) {}

  // Nothing when that shows what can be reached now, or could be then.
  std::optional<ReaderView> of(const Reader& reader) {
    const size_t section = sectionFor(reader.trailer);
    const u32 catalog = catalogOf(section);
    if (catalog == catalogOf(signedSection_) && showsWhatWasSigned(reader)) return std::nullopt;
    ReaderView view = follow(reader, catalog);
    if (view.entries.empty() && view.otherValues.empty() && catalog == catalogOf(0)) return std::nullopt;
    view.trailer = sections_[catalog == catalogOf(0) ? 0 : section].trailer;
    view.heedsGenerations = heedsGenerations(reader, catalog);
    view.isCertain = copies_.isCertain(reader);
    return view;
  }

 private:
  bool showsWhatWasSigned(const Reader& reader) {
    return std::ranges::all_of(copies_.doubtful(), [&](u32 number) {
      const History history = copies_.historyOf(number);
      return !then_.numbers.contains(number) ||
             copies_.find(reader, number).isLike(history.then.empty() ? Entry() : history.then[0]);
    });
  }

  // Other copies may lead to what can't be reached now.
  ReaderView follow(const Reader& reader, u32 catalog) {
    ReaderView view;
    std::vector<u32> waiting{catalog};
    for (const u32 number : copies_.doubtful())
      if (now_.numbers.contains(number)) waiting.push_back(number);
    for (std::unordered_set<u32> seen; !waiting.empty();) {
      const u32 number = waiting.back();
      waiting.pop_back();
      if (!seen.insert(number).second) continue;
      const FoundCopies::Found found = copies_.find(reader, number);
      const bool isNew = !now_.numbers.contains(number);
      if (found.isLike(copies_.historyOf(number).newest()) && !isNew) continue;
      if (!found.entry.saysTheSame(copies_.historyOf(number).newest())) view.entries.push_back(found.entry);
      if (found.value) view.otherValues.emplace(number, *found.value);
      if (found.entry.isPacked()) waiting.push_back(static_cast<u32>(found.entry.place));
      for (const Reference& reference : copies_.referencesOf(found))
        if (!now_.numbers.contains(reference.number)) waiting.push_back(reference.number);
    }
    std::ranges::sort(view.entries, {}, &Entry::number);
    work.spend(std::ssize(view.entries) * i64{sizeof(Entry)});
    return view;
  }

  // The signed one stands for all before.
  size_t sectionFor(Trailer which) const {
    const auto isTable = [](const Section& section) { return !section.isStream; };
    const auto isIdentified = [&](const Section& section) {
      return isTable(section) && objects_.values().value(objects_.valueOf(section.trailer), "ID");
    };
    if (which == Trailer::kLast) return 0;
    if (which == Trailer::kFirstTable)
      for (size_t section = sections_.size(); section-- > 0;)
        if (isIdentified(sections_[section])) return std::min(section, signedSection_);
    const auto last = std::ranges::find_if(sections_, isTable);
    return std::min(static_cast<size_t>(last - sections_.begin()), signedSection_);
  }
  u32 catalogOf(size_t section) const { return objects_.catalogOf(sections_[section]); }

  // Once a trailer names the catalog in a generation that it hasn't, pdf.js heeds none.
  bool heedsGenerations(const Reader& reader, u32 catalog) const {
    const auto hasOne = [](const Entry& entry) { return entry.generation > 0; };
    const std::vector<Entry>& entries = objects_.references().entries();
    const bool isLenient = reader.generation == Reader::Generation::kFirst;
    return reader.heedsGenerations && std::ranges::any_of(entries, hasOne) &&
           !(isLenient && std::ranges::any_of(entries, [&](const Entry& entry) {
               return entry.number == catalog && hasOne(entry);
             }));
  }

  StoredObjects& objects_;
  const std::deque<Section>& sections_;
  const size_t signedSection_;
  const Reach &now_, &then_;
  FoundCopies copies_;
};

}  // namespace

std::vector<ReaderView> viewsSince(StoredObjects& objects, size_t signedSection, const Reach& now,
                                   const Reach& then) {
  std::vector<ReaderView> views;
  Views all(objects, signedSection, now, then);
  for (const Reader& reader : readers()) {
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
