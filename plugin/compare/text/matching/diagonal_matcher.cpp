#include "plugin/compare/text/matching/diagonal_matcher.h"

#include <ranges>

namespace {

// The block of deleted and added words for as long as it isn't known whether they are in their places.
constexpr i32 kMayHaveStayed = -4;

bool hasMoved(i32 block) { return block > kAddedOrDeleted; }

// As many words as keep their order in both documents. The ranges come in the order of the first.
std::vector<MarkupRange*> largestChain(const std::vector<MarkupRange*>& ranges) {
  struct Link {
    MarkupRange* range;
    const Link* before;
    i32 words;  // of the chain up to here
  };
  std::vector<Link> links;
  links.reserve(ranges.size());
  std::map<i32, const Link*> ends;  // by their place in the second document; the farther, the more words
  for (MarkupRange* const range : ranges) {
    auto behind = ends.lower_bound(range->partner->start);
    const Link* const before = behind == ends.begin() ? nullptr : std::prev(behind)->second;
    const Link& link = links.emplace_back(range, before, range->length + (before ? before->words : 0));
    while (behind != ends.end() && behind->second->words < link.words) behind = ends.erase(behind);
    ends.emplace_hint(behind, range->partner->start, &link);
  }
  std::vector<MarkupRange*> chain;
  for (const Link* link = ends.empty() ? nullptr : ends.rbegin()->second; link; link = link->before)
    chain.push_back(link->range);
  return chain;
}

}  // namespace

void CVeraneFuzzyDiagMatcher::AddMatchingWordPair(i32 a, i32 b) {
  if (m_lastMatch && m_lastMatch->block == m_block && m_lastMatch->end() == a &&
      m_lastMatch->partner->end() == b) {
    ++m_lastMatch->length;
    ++m_lastMatch->partner->length;
    return;
  }
  m_lastMatch = &m_a.AddRange(a, m_block);
  m_lastMatch->partner = &m_b.AddRange(b, m_block);
  m_lastMatch->partner->partner = m_lastMatch;
}

void CVeraneFuzzyDiagMatcher::ConsolidateColors() {
  std::vector<MarkupRange*> moved;
  for (auto& [start, range] : m_a.ranges())
    if (range.partner) moved.push_back(&range);
  for (MarkupRange* const range : largestChain(moved)) range->block = kUnchangedText;
  std::erase_if(moved, [](const MarkupRange* range) { return range->block == kUnchangedText; });

  // In the order of the first document each range joins the earliest block that it continues in the second.
  // So the later a block begins, the earlier it ends there.
  std::vector<i32> lastInB;  // of each block
  for (MarkupRange* const range : moved) {
    auto block = std::ranges::upper_bound(lastInB, range->partner->start, std::greater());
    if (block == lastInB.end()) block = lastInB.emplace(block);
    *block = range->partner->start;
    range->block = static_cast<i32>(block - lastInB.begin()) + 1;
  }
  for (auto& [start, range] : m_a.ranges())
    if (range.partner) range.partner->block = range.block;
  m_block = kUnchangedText;
}

bool CVeraneFuzzyDiagMatcher::KeepInPlace(std::span<const DiffPoint> mayHaveStayed,
                                          const std::function<bool(DiffPoint)>& isInPlace) {
  m_block = kMayHaveStayed;
  for (const auto [a, b] : mayHaveStayed) {
    m_a.TakeOut(a);
    m_b.TakeOut(b);
    AddMatchingWordPair(a, b);
  }
  m_block = kUnchangedText;
  cutAtPageEnds();

  // Two names in a header may have changed places. Text has flowed around each, but only one has stayed.
  std::map<std::pair<i32, i32>, std::vector<MarkupRange*>> inPlace;  // by their pages
  for (auto& [start, range] : m_a.ranges()) {
    if (!hasMoved(range.block) && range.block != kMayHaveStayed) continue;
    const DiffPoint first{start, range.partner->start};
    const auto words = std::views::iota(0, range.length);
    if (std::ranges::all_of(words, [&](i32 i) { return isInPlace({first.a + i, first.b + i}); }))
      inPlace[{m_a.pages().indexOfPageWith(first.a), m_b.pages().indexOfPageWith(first.b)}].push_back(&range);
  }
  for (const auto& [pages, ranges] : inPlace)
    for (MarkupRange* const range : largestChain(ranges))
      range->block = range->partner->block = kUnchangedText;

  for (const auto [a, b] : takeOut([](i32 block) { return block == kMayHaveStayed; })) {
    AddDeletedWord(a);
    AddAddedWord(b);
  }
  return std::ranges::any_of(m_a.ranges(), [](const auto& item) { return hasMoved(item.second.block); });
}

// Moved text can begin with the footer of a page and end with the header of the next one.
void CVeraneFuzzyDiagMatcher::cutAtPageEnds() {
  for (auto& [start, range] : m_a.ranges()) {
    if (!hasMoved(range.block)) continue;
    MarkupRange& partner = *range.partner;
    const i32 length = std::min(m_a.pages().GetChunkBoundingWords(start, range.length),
                                m_b.pages().GetChunkBoundingWords(partner.start, range.length));
    if (length == range.length) continue;
    MarkupRange &restA = m_a.AddRange(start + length, range.block),
                &restB = m_b.AddRange(partner.start + length, range.block);
    restA.length = restB.length = range.length - length;
    restA.partner = &restB, restB.partner = &restA;
    range.length = partner.length = length;
  }
}

std::vector<DiffPoint> CVeraneFuzzyDiagMatcher::TakeOutMovedText() { return takeOut(hasMoved); }

std::vector<DiffPoint> CVeraneFuzzyDiagMatcher::takeOut(bool (*isWanted)(i32 block)) {
  const auto isTakenOut = [isWanted](const auto& item) { return isWanted(item.second.block); };
  std::vector<DiffPoint> words;
  for (const auto& [start, range] : m_a.ranges() | std::views::filter(isTakenOut))
    for (i32 i = 0; i < range.length; ++i) words.push_back({start + i, range.partner->start + i});
  std::erase_if(m_a.ranges(), isTakenOut);
  std::erase_if(m_b.ranges(), isTakenOut);
  m_lastMatch = nullptr;
  return words;
}

void CVeraneFuzzyDiagMatcher::LineUpMarkupWithPageBounds() {
  m_a.LineUpWithPageBounds();
  m_b.LineUpWithPageBounds();
}
