#include "plugin/compare/run/page_alignment.h"

#include <algorithm>

namespace {

// So much of the longer page any two pages have in common. Only what goes beyond it tells that they are
// alike.
constexpr double kAnyTwoPages = 0.3;
// One byte for any two pages. Those that lie beyond find no partner.
constexpr size_t kMostSteps = 1 << 27;

}  // namespace

PageAlignment::PageAlignment(std::vector<i32> wordsOfB)
    : m_wordsOfB(std::move(wordsOfB)), m_mostShared(m_wordsOfB.size() + 1) {}

void PageAlignment::AddPageOfA(i32 words, std::span<const i32> shared) {
  if (m_steps.size() + shared.size() > kMostSteps) return;
  i64 before = 0;  // without this page and the one of the second document
  for (size_t b = 0; b < shared.size(); ++b) {
    const i64 withoutA = m_mostShared[b + 1], withoutB = m_mostShared[b];
    const i64 more = shared[b] - static_cast<i64>(kAnyTwoPages * std::max(words, m_wordsOfB[b]));
    i64& most = m_mostShared[b + 1];
    Step step = withoutB > withoutA ? Step::kLeaveB : Step::kLeaveA;
    most = std::max(withoutA, withoutB);
    if (before + more > most) {
      most = before + more;
      step = Step::kPair;
    }
    m_steps.push_back(step);
    before = withoutA;
  }
}

std::vector<PageAlignment::Pair> PageAlignment::GetPairs() const {
  std::vector<Pair> pairs;
  const size_t columns = m_wordsOfB.size();
  size_t b = columns;
  for (size_t a = columns ? m_steps.size() / columns : 0; a > 0 && b > 0;) {
    const Step step = m_steps[(a - 1) * columns + b - 1];
    if (step == Step::kPair) pairs.push_back({static_cast<i32>(a - 1), static_cast<i32>(b - 1)});
    if (step != Step::kLeaveB) --a;
    if (step != Step::kLeaveA) --b;
  }
  std::ranges::reverse(pairs);
  return pairs;
}
