#include "plugin/compare/text/facing_pages.h"

#include "plugin/compare/run/page_alignment.h"

namespace {

// So much of the longer page any two pages have in common.
constexpr double kAnyTwoPages = 0.3;

}  // namespace

std::vector<CPagePairList::Pair> pagesWithMatches(const CVeraneMarkupList& a, const WordPages& pagesOfB) {
  const WordPages& pagesOfA = a.pages();
  std::vector<i32> shared(static_cast<size_t>(pagesOfB.pageCount())), scores(shared.size());
  PageAlignment alignment(shared.size());
  i32 page = 0;
  const auto finishPagesBefore = [&](i32 next) {
    for (; page < next; ++page) {
      for (i32 b = 0; b < pagesOfB.pageCount(); ++b)
        scores[static_cast<size_t>(b)] = scoreOfWords(shared[static_cast<size_t>(b)], pagesOfA.wordsOn(page),
                                                      pagesOfB.wordsOn(b), kAnyTwoPages);
      alignment.AddPageOfA(scores);
      std::ranges::fill(shared, 0);
    }
  };
  for (const auto& [start, range] : a.ranges()) {
    for (i32 i = 0; range.partner && i < range.length; ++i) {
      finishPagesBefore(pagesOfA.indexOfPageWith(start + i));
      ++shared[static_cast<size_t>(pagesOfB.indexOfPageWith(range.partner->start + i))];
    }
  }
  finishPagesBefore(pagesOfA.pageCount());

  std::vector<CPagePairList::Pair> pairs;
  for (const auto [indexA, indexB] : alignment.GetPairs())
    pairs.push_back({pagesOfA.numberOf(indexA), pagesOfB.numberOf(indexB)});
  return pairs;
}
