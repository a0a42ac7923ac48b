#include "plugin/compare/text/facing_pages.h"

#include "plugin/compare/run/pages_by_words.h"

std::vector<CPagePairList::Pair> pagesWithMatches(const CVeraneMarkupList& a, const WordPages& pagesOfB) {
  const WordPages& pagesOfA = a.pages();
  std::vector<i32> wordsOfB;
  for (i32 b = 0; b < pagesOfB.pageCount(); ++b) wordsOfB.push_back(pagesOfB.wordsOn(b));
  std::vector<i32> shared(wordsOfB.size());
  PagesByWords pages(std::move(wordsOfB));
  i32 page = 0;
  const auto finishPagesBefore = [&](i32 next) {
    for (; page < next; ++page) {
      pages.AddPageOfA(pagesOfA.wordsOn(page), shared);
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
  for (const auto [indexA, indexB] : pages.GetPairs())
    pairs.push_back({pagesOfA.numberOf(indexA), pagesOfB.numberOf(indexB)});
  return pairs;
}
