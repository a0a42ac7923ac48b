// The matching of words, on numbers.
#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "plugin/compare/text/matching/word_matching.h"

namespace {

using Words = std::vector<u32>;
using InGaps = WordMatching::InGaps;
constexpr SearchBound kTightBound{20, 20};

Words counting(u32 first, size_t count) {
  Words words(count);
  std::iota(words.begin(), words.end(), first);
  return words;
}

Words joined(std::initializer_list<Words> parts) {
  Words all;
  for (const Words& part : parts) all.insert(all.end(), part.begin(), part.end());
  return all;
}

struct Chance {
  size_t below(size_t limit) { return limit ? engine() % limit : 0; }
  Words words(size_t count, size_t kinds) {
    Words made(count);
    for (u32& word : made) word = static_cast<u32>(below(kinds));
    return made;
  }
  // Stretches are deleted, inserted or moved.
  Words edited(Words text, size_t kinds) {
    for (size_t edits = below(6); edits > 0; --edits) {
      const size_t first = below(text.size() + 1), length = std::min(below(20), text.size() - first);
      Words cut = below(2) ? Words(&text[0] + first, &text[0] + first + length) : words(below(12), kinds);
      text.erase(text.begin() + first, text.begin() + first + length);
      text.insert(text.begin() + below(text.size() + 1), cut.begin(), cut.end());
      if (text.empty()) break;
    }
    return text;
  }
  std::mt19937 engine{1};
};

size_t longestCommon(const Words& a, const Words& b) {
  std::vector<size_t> row(b.size() + 1), above = row;
  for (const u32 word : a) {
    for (size_t j = 0; j < b.size(); ++j)
      row[j + 1] = word == b[j] ? above[j] + 1 : std::max(above[j + 1], row[j]);
    above = row;
  }
  return row.back();
}

size_t matchedBySearch(const Words& a, const Words& b, SearchBound bound) {
  EditSearch search(a, b, bound);
  size_t settled = 0, matched = 0;
  while (!search.isDone()) settled += search.CompareCallback();
  EXPECT_EQ(settled, a.size() + b.size());
  for (const MatchedRun& run : FindDiagonalsUsingRangeList(search.script(), a.size(), b.size())) {
    EXPECT_TRUE(std::equal(&a[run.a], &a[run.a] + run.length, &b[run.b]));
    matched += run.length;
  }
  EXPECT_EQ(matched + search.script().deleted.size(), a.size());
  EXPECT_EQ(matched + search.script().inserted.size(), b.size());
  return matched;
}

struct Matched {
  Matched(const Words& older, const Words& newer, InGaps inGaps = InGaps::kNotableRuns,
          SearchBound bound = {})
      : a(onPages(older)), b(onPages(newer)), matching(a, b, inGaps, bound) {
    while (!matching.isDone()) matching.FindMatchingBlockCallback();
  }
  // Every other word is set in another font.
  static NumberedWords onPages(const Words& words) {
    NumberedWords numbered{{}, words, {}};
    for (size_t word = 0; word < words.size(); ++word) numbered.styles.push_back(word % 2);
    for (i32 page = 0; numbered.pages.wordCount() < std::ssize(words); ++page)
      numbered.pages.add(page, std::min<i32>(page % 3 ? 25 : 0, words.size() - numbered.pages.wordCount()));
    return numbered;
  }
  // Added, deleted, matched, blocks.
  std::vector<i32> counts() const {
    const WordCounters& words = matching.counters();
    return {words.added, words.deleted, words.matched, words.blocks};
  }
  std::vector<i32> blocksInA() const {
    std::vector<i32> blocks;
    for (const auto& [start, range] : matching.text().listA().ranges()) blocks.push_back(range.block);
    return blocks;
  }

  NumberedWords a, b;
  WordMatching matching;
};

TEST(EditSearch, FindsAShortestScriptAndBeyondItsBoundASoundOne) {
  Chance chance;
  for (int round = 0; round < 600 && !HasFailure(); ++round) {
    const size_t kinds = 2 + chance.below(round % 2 ? 4 : 200);
    const Words a = chance.words(1 + chance.below(60), kinds);
    const Words b = round % 3 ? chance.edited(a, kinds) : chance.words(chance.below(60), kinds);
    EXPECT_EQ(matchedBySearch(a, b, {}), longestCommon(a, b)) << round;
    matchedBySearch(a, b, kTightBound);
  }
}

TEST(EditSearch, StillFindsAnInsertedChapterBeyondItsBound) {
  Chance chance;
  const Words before = chance.words(2000, 50), chapter = chance.words(3000, 50),
              after = chance.words(2000, 50);
  EXPECT_EQ(matchedBySearch(joined({{100}, before, after, {101}}),
                            joined({{102}, before, chapter, after, {103}}), kTightBound),
            4000u);
}

TEST(WordMatching, DecidesOnceAboutEachWord) {
  Chance chance;
  for (int round = 0; round < 200 && !HasFailure(); ++round) {
    const Words a = chance.words(1 + chance.below(150), 30), b = chance.edited(a, 30);
    Matched matched(a, b, round % 2 ? InGaps::kAllRuns : InGaps::kNotableRuns,
                    round % 5 ? SearchBound() : kTightBound);
    if (round % 2) matched.matching.GiveUpMovedText();
    const CVeraneMarkupList &inA = matched.matching.text().listA(), &inB = matched.matching.text().listB();
    for (const auto& [list, size] : {std::pair(&inA, a.size()), {&inB, b.size()}}) {
      i32 next = 0;
      for (const MarkupPiece& piece : list->pieces()) {
        EXPECT_EQ(piece.start, std::exchange(next, piece.start + piece.length));
        EXPECT_EQ(list->pages().GetPageAndWordNum(next - 1).page, piece.page);
      }
      EXPECT_EQ(next, static_cast<i32>(size));
    }
    i32 pairs = 0, inOtherFont = 0;
    for (i32 word = 0; word < std::ssize(a); ++word) {
      const std::optional<i32> partner = inA.partnerOf(word);
      if (!partner) continue;
      ++pairs;
      inOtherFont += (word + *partner) % 2;
      EXPECT_EQ(a[word], b[*partner]);
      EXPECT_EQ(inB.partnerOf(*partner), word);
    }
    const WordCounters& words = matched.matching.counters();
    EXPECT_EQ(std::tuple(words.matched, words.deleted, words.added, words.differingInFont),
              std::tuple(pairs, std::ssize(a) - pairs, std::ssize(b) - pairs, inOtherFont));
    EXPECT_EQ(words.areAllSame(), a == b) << round;
  }
}

TEST(WordMatching, FindsBlocksThatMovedUnlessTheyAreShortInALongText) {
  const Words paragraph = counting(100, 10), few = counting(200, 7), body = counting(0, 60),
              rest = counting(300, 9);
  const Matched moved(joined({paragraph, body, {77}, rest}), joined({body, rest, paragraph}));
  EXPECT_EQ(moved.counts(), (std::vector{0, 1, 79, 3}));
  EXPECT_EQ(moved.blocksInA(), (std::vector<i32>{1, kUnchangedText, kAddedOrDeleted, kUnchangedText}));
  // Of equal blocks the first is the unchanged one.
  EXPECT_EQ(Matched(joined({rest, counting(0, 9)}), joined({counting(0, 9), rest})).blocksInA(),
            (std::vector<i32>{kUnchangedText, 1}));
  // What moved takes nothing along that follows it in both.
  EXPECT_EQ(Matched(joined({paragraph, body, rest}), joined({body, paragraph, rest})).blocksInA(),
            (std::vector<i32>{1, kUnchangedText, kUnchangedText}));

  EXPECT_EQ(Matched(joined({few, body}), joined({body, few})).counts(), (std::vector{7, 7, 60, 1}));
  EXPECT_EQ(Matched(joined({few, paragraph}), joined({paragraph, few})).counts(), (std::vector{0, 0, 17, 2}));
}

TEST(WordMatching, JoinsMovedTextThatIsGivenUpWithChangesBesideIt) {
  const Words paragraph = counting(100, 10), body = counting(0, 60);
  Matched moved(joined({{70}, paragraph, {71}, body}), joined({body, paragraph}));
  moved.matching.GiveUpMovedText();
  EXPECT_EQ(moved.blocksInA(), (std::vector<i32>{kAddedOrDeleted, kUnchangedText}));
}

TEST(WordMatching, MatchesFewWordsWhereTheyStandBetweenBlocks) {
  const Words before = counting(0, 30), moved = counting(200, 10), after = counting(100, 30);
  const struct {
    const char* name;
    Words older, newer;
    std::vector<i32> counts;
  } cases[] = {{"a heading between two changes",
                joined({before, {900, 70, 71, 901}, after}),
                joined({before, {800, 70, 71, 801}, after}),
                {2, 2, 62, 2}},
               {"a heading between two deletions",
                joined({before, counting(900, 5), {70, 71}, counting(910, 5), after}),
                joined({before, {70, 71}, after}),
                {0, 10, 62, 2}},
               {"a name at the top",
                joined({{70, 900}, before, after}),
                joined({{70, 800}, before, after}),
                {1, 1, 61, 1}},
               {"a date at the end",
                joined({before, after, {900, 70}}),
                joined({before, after, {800, 70}}),
                {1, 1, 61, 1}},
               {"a word beside a block that has moved",
                joined({before, {900}, moved, {70, 901}, after}),
                joined({before, {800, 70, 801}, after, moved}),
                {2, 2, 71, 3}},
               {"a word amid much that is new",
                joined({before, counting(900, 3), {70}, counting(910, 3), after}),
                joined({before, counting(800, 3), {70}, counting(810, 3), after}),
                {7, 7, 60, 2}},
               {"a word elsewhere",
                joined({before, {70}, after, {900}}),
                joined({before, {800}, after, {70}}),
                {2, 2, 60, 2}}};
  for (const auto& [name, older, newer, counts] : cases)
    EXPECT_EQ(Matched(older, newer).counts(), counts) << name;
}

TEST(WordMatching, FindsEachEntryOfAListThatWasTurnedRound) {
  for (const size_t blocks : {40, 1000}) {
    Words forwards, backwards;
    for (size_t block = 0; block < blocks; ++block) {
      // Each stands there three times, and all end alike.
      const Words entry = joined({counting(100 + block / 3 * 8, 8), {1, 2}});
      forwards.insert(forwards.end(), entry.begin(), entry.end());
      backwards.insert(backwards.begin(), entry.begin(), entry.end());
    }
    const Matched matched(forwards, backwards);
    const WordCounters& words = matched.matching.counters();
    EXPECT_LT(words.added + words.deleted, 10) << blocks;
    EXPECT_GE(words.blocks, static_cast<i32>(blocks / 3)) << blocks;
  }
}

TEST(Diagonals, TakeInNeighboursOnlyByTheTolerantWay) {
  const MatchedRuns runs{{0, 0, 3}, {4, 3, 40}, {45, 44, 20}, {90, 64, 5}};
  const std::vector<FuzzyDiag> strict = iFindAllFuzzyDiags(runs);
  ASSERT_EQ(strict.size(), 2u);
  EXPECT_EQ(std::tuple(strict[0].first, strict[0].last, strict[1].first, strict[1].last),
            std::tuple(1u, 1u, 2u, 2u));
  const std::optional<FuzzyDiag> tolerant = constructFuzzyDiag(runs, 1);
  EXPECT_EQ(std::tuple(tolerant->first, tolerant->last, tolerant->gaps, tolerant->matched),
            std::tuple(0u, 2u, 3, 63));
  EXPECT_FALSE(constructFuzzyDiag(runs, 3));
}

TEST(RangeList, KnowsWhatBecameOfItsWords) {
  using Ranges = std::vector<CVeraneRangeList::Range>;
  CVeraneRangeList list(counting(0, 20));
  list.TakeOutRanges(Ranges{{2, 5, 1}});
  list.TakeOutRanges(Ranges{{1, 3, 2}});
  EXPECT_EQ(list.GetSandBoxIdx(1), 9);
  EXPECT_EQ(list.GetColorRanges(), (Ranges{{0, 1}, {1, 1, 2}, {2, 5, 1}, {7, 2, 2}, {9, 11}}));
  EXPECT_EQ(list.GetNumColoredBlocks(), 3);
  EXPECT_EQ((Ranges{list.GetLongestDiag(), list.GetChunksData().at(2)}), (Ranges{{2, 5, 1}, {1, 3, 2}}));
}

TEST(MarkupList, TakesSingleWordsAndGivesUpColours) {
  const WordPages pages;
  CVeraneFuzzyDiagMatcher matcher(pages, pages);
  matcher.BeginFuzzyDiagonal();
  for (const i32 word : {4, 5}) matcher.AddDocAMarkup(word), matcher.AddDocBMarkup(word * 2);
  EXPECT_EQ(std::tuple(matcher.listA().ranges().size(), matcher.listB().ranges().size()), std::tuple(1u, 2u));

  CVeraneMarkupList list(pages);
  list.AddMarkUp(0, 1);
  list.AddMarkUp(1, 2);
  list.ConsolidateColor(1, 2);
  EXPECT_EQ(std::tuple(list.ranges().at(1).block, list.highestBlock()), std::tuple(1, 1));
}

}  // namespace
