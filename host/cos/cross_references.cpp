#include "host/cos/cross_references.h"

#include <algorithm>

#include "host/cos/cross_reference_reader.h"

namespace host::cos {

CrossReferences::CrossReferences(Section section, std::vector<Entry> entries, std::deque<Section> older)
    : sections_(std::move(older)) {
  sections_.push_front(std::move(section));
  replaceEntries(std::move(entries));
}

void CrossReferences::replaceEntries(std::vector<Entry> entries) {
  entries_ = std::move(entries);
  sort(entries_);
}

std::optional<CrossReferences> CrossReferences::read(const FileBytes& file, i64 base) {
  std::optional<Chain> chain = readChain(file, base);
  if (!chain) return std::nullopt;
  CrossReferences references;
  references.sections_ = std::move(chain->sections);
  references.replaceEntries(std::move(chain->entries));
  return references;
}

void CrossReferences::sort(std::vector<Entry>& entries) {
  const auto isBefore = [](const Entry& a, const Entry& b) {
    return a.number != b.number ? a.number < b.number : a.age < b.age;
  };
  const auto rest = std::ranges::is_sorted_until(entries, isBefore);  // mostly only a few
  std::stable_sort(rest, entries.end(), isBefore);
  std::inplace_merge(entries.begin(), rest, entries.end(), isBefore);
}

const Entry* CrossReferences::find(u32 number) const {
  // In most files each number has one entry, at its own place in the list.
  auto at = entries_.begin() + static_cast<std::ptrdiff_t>(std::min<size_t>(number, entries_.size()));
  const bool isFirst = at != entries_.end() && at->number == number &&
                       (at == entries_.begin() || std::prev(at)->number != number);
  if (!isFirst) at = std::ranges::lower_bound(entries_, number, {}, &Entry::number);
  return at != entries_.end() && at->number == number ? &*at : nullptr;
}

const Entry* CrossReferences::find(u32 number, i32 age) const {
  const Entry* entry = find(number);
  if (!entry || entry->age >= age) return entry;
  const auto at = std::ranges::lower_bound(entries_, std::pair(number, age), {}, [](const Entry& each) {
    return std::pair(each.number, each.age);
  });
  return at != entries_.end() && at->number == number ? &*at : nullptr;
}

std::span<const Entry> CrossReferences::entriesOf(u32 number) const {
  return std::ranges::equal_range(entries_, number, {}, &Entry::number);
}

bool CrossReferences::isDisputed(const Entry& entry) const {
  const Entry* const next = &entry + 1;
  return next != entries_.data() + entries_.size() && next->number == entry.number &&
         next->age == entry.age && next->isInUse() != entry.isInUse();
}

void CrossReferences::add(Section section, std::vector<Entry> entries) {
  sections_.push_front(std::move(section));
  --newest_;
  for (Entry& entry : entries) entry.age = newest_;
  sort(entries);
  const auto old = static_cast<std::ptrdiff_t>(entries_.size());
  entries_.insert(entries_.end(), entries.begin(), entries.end());
  std::inplace_merge(entries_.begin(), entries_.begin() + old, entries_.end(),
                     [](const Entry& a, const Entry& b) {
                       return a.number != b.number ? a.number < b.number : a.age < b.age;
                     });
}

}  // namespace host::cos
