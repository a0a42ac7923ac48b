#include "plugin/compare/run/page_alignment.h"

namespace {

// One byte for any two pages.
constexpr size_t kMostSteps = 1 << 27;

}  // namespace

bool PageAlignment::AddPageOfA(std::span<const i32> scores) {
  if (m_steps.size() + scores.size() > kMostSteps) return false;
  i64 before = 0;  // without this page and the one of the second document
  for (size_t b = 0; b < scores.size(); ++b) {
    const i64 withoutA = m_highest[b + 1], withoutB = m_highest[b];
    i64& highest = m_highest[b + 1];
    Step step = withoutB > withoutA ? Step::kLeaveB : Step::kLeaveA;
    highest = std::max(withoutA, withoutB);
    if (before + scores[b] > highest) {
      highest = before + scores[b];
      step = Step::kPair;
    }
    m_steps.push_back(step);
    before = withoutA;
  }
  return true;
}

std::vector<PageAlignment::Pair> PageAlignment::GetPairs() const {
  std::vector<Pair> pairs;
  const size_t columns = m_highest.size() - 1;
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
