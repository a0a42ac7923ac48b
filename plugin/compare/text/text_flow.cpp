#include "plugin/compare/text/text_flow.h"

#include <ranges>

namespace {

using Words = std::vector<DiffPoint>;

// From the first one that stands before the word in one document and behind it in the other, to the last.
std::pair<Words::const_iterator, Words::const_iterator> jumpedOver(const Words& words, DiffPoint word) {
  return std::minmax({std::ranges::lower_bound(words, word.a, {}, &DiffPoint::a),
                      std::ranges::lower_bound(words, word.b, {}, &DiffPoint::b)});
}

bool isChangedBehind(const CVeraneMarkupList& list, i32 word) {
  const auto next = list.ranges().find(word + 1);
  return next != list.ranges().end() && next->second.block == kAddedOrDeleted;
}

bool areNear(QSFixed a, QSFixed b) {
  constexpr i64 kNear = 2 * kFixedOne;
  return std::abs(i64{a} - b) <= kNear;
}

bool areNear(const _t_QSFixedQuad* a, const _t_QSFixedQuad* b, QSFixed _t_QSFixedPoint::*side) {
  return a && b && areNear(a->bl.*side, b->bl.*side);
}

std::string withoutDigits(std::string text) {
  std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });
  return text;
}

// Whether a page nearby has the word at the same height, as running headers do; numbers may count on. Left
// and right pages may have headers of their own.
bool recurs(const ComparedWords& words, i32 word) {
  constexpr i32 kNearby = 2;
  const WordPages& pages = words.pages();
  const i32 page = pages.indexOfPageWith(word);
  const i32 first = pages.firstWordOf(std::max(page - kNearby, 0));
  const i32 end = pages.firstWordOf(std::min(page + kNearby + 1, pages.pageCount()));
  const std::string text = withoutDigits(words.textOf(word));
  return std::ranges::any_of(std::views::iota(first, end), [&](i32 other) {
    return areNear(words.GetFirstQuad(other), words.GetFirstQuad(word), &_t_QSFixedPoint::v) &&
           pages.indexOfPageWith(other) != page && withoutDigits(words.textOf(other)) == text;
  });
}

// Fonts of one size differ in height by less.
bool isLarger(const _t_QSFixedQuad* word, const _t_QSFixedQuad* other) {
  constexpr double kLarger = 1.15;
  const auto heightOf = [](const _t_QSFixedQuad& quad) { return std::abs(i64{quad.tl.v} - quad.bl.v); };
  return word && other && heightOf(*word) > kLarger * heightOf(*other);
}

struct Spot {
  std::pair<i32, u32> pageAndText;
  QSFixed height;
  i32 word;
  auto operator<=>(const Spot&) const = default;
};

// Without the beginnings of words that go on elsewhere.
std::vector<Spot> spotsOf(const ComparedWords& words, const CVeraneRangeList& changed) {
  std::vector<Spot> spots;
  for (i32 i = 0; i < changed.size(); ++i) {
    const i32 word = changed.GetSandBoxIdx(i);
    const _t_QSFixedQuad* const quad = words.GetFirstQuad(word);
    if (!quad || words.numbered().restOf(word)) continue;
    const i32 page = words.pages().GetPageAndWordNum(word).page;
    spots.push_back({{page, words.numbered().texts[size_t(word)]}, quad->bl.v, word});
  }
  std::ranges::sort(spots);
  return spots;
}

}  // namespace

std::vector<DiffPoint> changedWordsAtSameHeight(const ComparedWords& a, const ComparedWords& b,
                                                const WordMatching& matching) {
  const std::vector<Spot> inA = spotsOf(a, matching.deleted()), inB = spotsOf(b, matching.added());
  std::map<i32, i32> pairs;
  for (auto one = inA.begin(), other = inB.begin(); one != inA.end() && other != inB.end();) {
    if (one->pageAndText == other->pageAndText && areNear(one->height, other->height))
      pairs[one++->word] = other++->word;
    else
      ++(*one < *other ? one : other);
  }
  // In a long text a single word is easily met at the same height by chance.
  const auto isPair = [&pairs](i32 wordA, i32 wordB) {
    const auto found = pairs.find(wordA);
    return found != pairs.end() && found->second == wordB;
  };
  std::vector<DiffPoint> words;
  for (const auto& [wordA, wordB] : pairs)
    if (isPair(wordA - 1, wordB - 1) || isPair(wordA + 1, wordB + 1) ||
        areNear(a.GetFirstQuad(wordA), b.GetFirstQuad(wordB), &_t_QSFixedPoint::h))
      words.push_back({wordA, wordB});
  return words;
}

TextFlow::TextFlow(const ComparedWords& a, const ComparedWords& b, const CVeraneFuzzyDiagMatcher& matched,
                   std::span<const CPagePairList::Pair> facing)
    : m_a(a), m_b(b), m_matched(matched) {
  for (const auto [pageA, pageB] : facing) m_facing[pageA] = pageB;
  for (const auto& [start, range] : matched.listA().ranges())
    for (i32 i = 0; range.block == kUnchangedText && i < range.length; ++i)
      m_unchanged.push_back({start + i, range.partner->start + i});
  std::ranges::copy_if(m_unchanged, std::back_inserter(m_staying),
                       [this](DiffPoint word) { return isOnFacingPage(word); });
}

bool TextFlow::leavesInPlace(DiffPoint word) const {
  const auto [staying, endOfStaying] = jumpedOver(m_staying, word);
  const auto [flowed, endOfFlowed] = jumpedOver(m_unchanged, word);
  if (!isOnFacingPage(word) || staying != endOfStaying || flowed == endOfFlowed ||
      flowed == m_unchanged.begin())
    return false;
  const DiffPoint before = *std::prev(flowed);
  if (!letsTextFlowOn(before)) return false;
  // With other margins a running header stands higher or lower, but does so on each page.
  return isNear(word, &_t_QSFixedPoint::v) ? !isTitle(word, before)
                                           : recurs(m_a, word.a) && recurs(m_b, word.b);
}

bool TextFlow::isOnFacingPage(DiffPoint word) const {
  return m_facing.at(m_a.pages().GetPageAndWordNum(word.a).page) ==
         m_b.pages().GetPageAndWordNum(word.b).page;
}

bool TextFlow::isNear(DiffPoint word, QSFixed _t_QSFixedPoint::*side) const {
  return areNear(m_a.GetFirstQuad(word.a), m_b.GetFirstQuad(word.b), side);
}

// Below one text doesn't flow on: somebody moved it there. Running headers may be as large, but recur.
bool TextFlow::isTitle(DiffPoint word, DiffPoint text) const {
  return isLarger(m_a.GetFirstQuad(word.a), m_a.GetFirstQuad(text.a)) && !recurs(m_a, word.a) &&
         !recurs(m_b, word.b);
}

// Behind an unchanged word in the same place nothing flows on to another page: somebody moved it.
bool TextFlow::letsTextFlowOn(DiffPoint word) const {
  return !isOnFacingPage(word) || !isNear(word, &_t_QSFixedPoint::v) || !isNear(word, &_t_QSFixedPoint::h) ||
         isChangedBehind(m_matched.listA(), word.a) || isChangedBehind(m_matched.listB(), word.b);
}
