// How unchanged text has flowed on from page to page. Headers and footers stand between other words then, and
// seem to have moved.
#pragma once

#include "plugin/compare/run/page_pairs.h"
#include "plugin/compare/text/compared_words.h"
#include "plugin/compare/text/matching/diagonal_matcher.h"

// Words that count as deleted and added, but may have stayed where they are: a header of a few words is too
// short to be found again once text has flowed around it. Their pages have the same number.
std::vector<DiffPoint> changedWordsAtSameHeight(const ComparedWords& a, const ComparedWords& b,
                                                const WordMatching& matching);

class TextFlow {
 public:
  // The words and what is matched of them must live as long; the pairs are the pages that face each other.
  TextFlow(const ComparedWords& a, const ComparedWords& b, const CVeraneFuzzyDiagMatcher& matched,
           std::span<const CPagePairList::Pair> facing);

  // Whether a word that seems to have moved is where it was, and text has only flowed on around it.
  bool leavesInPlace(DiffPoint word) const;

 private:
  // All take the places of a word in both documents.
  bool isOnFacingPage(DiffPoint word) const;
  bool isNear(DiffPoint word, QSFixed _t_QSFixedPoint::*side) const;
  bool isTitle(DiffPoint word, DiffPoint text) const;
  bool letsTextFlowOn(DiffPoint word) const;

  const ComparedWords &m_a, &m_b;
  const CVeraneFuzzyDiagMatcher& m_matched;
  std::map<i32, i32> m_facing;                    // pages of the second document, by those of the first
  std::vector<DiffPoint> m_unchanged, m_staying;  // the latter on their pages
};
