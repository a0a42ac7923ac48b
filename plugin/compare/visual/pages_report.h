// The comparison page by page. Pages that surely look alike are paired off. The others face those with much
// the same text, and are drawn, and the places where their pixels differ are marked.
#pragma once

#include "plugin/compare/report/compare_report.h"
#include "plugin/compare/run/page_pairs.h"
#include "plugin/compare/visual/difference_marks.h"

class SharedWords;

class CVeraneComparePagesReport : public CVeraneCompareReport {
 public:
  CVeraneComparePagesReport(const CVeraneCompareParams& params, std::unique_ptr<CVeraneLongOp> progress);

  bool IsSame() const override { return changes() == m_identicalPairs; }
  std::vector<CQSText> GetResultLines() const override {
    return resultLinesFor(m_identicalPairs, m_undrawnPairs);
  }

  // Each in one call, once the pages are paired. They take every pair for different, and append their pages.
  void AddSummaryPage();
  void AddDifferencePages();

 private:
  using Pair = CPagePairList::Pair;
  struct MarkedPair {
    Pair pair;
    std::vector<PageRect> rects;  // none for the whole page
  };

  void Plan(TaskStack& tasks) override;
  void BuildPairs(TaskStack& tasks);
  void MatchPagesInOrder(TaskStack& tasks, std::shared_ptr<SharedWords> words);
  void MatchIfAlike(Pair pair);
  void FacePagesByWords(TaskStack& tasks, std::shared_ptr<SharedWords> words);
  void ContinueCompareOperation(TaskStack& tasks);
  void beginDifferences();
  void AddDifferencePagesCallback(Pair pair);
  PageDifferences differencesOf(Pair pair);
  PageDifferences draw(Pair pair);
  size_t pictureOf(Side side, i32 page);
  void appendPair(Pair pair, const PageDifferences& found);
  void ComparePagesFinishUpCallback(TaskStack& tasks);
  void noteDeletedAndMovedPages();

  CVeranePage pageOf(Side side, i32 page) const;
  void advance() { progress().SetProgMonCurrValue(progress().GetProgMonCurrValue() + 1); }
  i32 changes() const;
  std::vector<CQSText> resultLinesFor(i32 identicalPairs, i32 undrawnPairs) const;

  PageLooks m_looksA, m_looksB;
  CPagePairList m_pairs;
  PixelComparer m_pixels;
  std::map<Pair, PageDifferences> m_drawn;  // before it was known which pages face each other
  std::map<std::pair<Side, i32>, size_t> m_pictures;
  bool m_lookedAlike = true;         // the pages that were drawn last in order
  bool m_isWrittenAnew = false;      // as pages that have to be drawn look alike
  i32 m_identicalPairs = 0;          // that had to be drawn to see it
  i32 m_undrawnPairs = 0;            // that look alike as far as they can be drawn
  std::vector<MarkedPair> m_marked;  // for a consolidated report
};
