// The comparison word by word. Pages that look alike at the beginning and at the end are left out, the words
// of the others are matched, and what is added, deleted, moved or set in another font is marked.
#pragma once

#include "plugin/compare/report/compare_report.h"
#include "plugin/compare/run/page_pairs.h"
#include "plugin/compare/text/image_pairs.h"
#include "plugin/compare/text/page_list.h"

class CVeraneCompareTextReport : public CVeraneCompareReport {
 public:
  // Word finders stay the caller's; without them it makes its own.
  CVeraneCompareTextReport(const CVeraneCompareParams& params, std::unique_ptr<CVeraneLongOp> progress,
                           _t_PDWordFinder* finderA = nullptr, _t_PDWordFinder* finderB = nullptr);

  // For parameters without a report: matches the words, anew each time. False when that was cancelled or has
  // failed; the error log then says why.
  bool DoCompare();
  // The word of the other document that this one was matched with; empty when there is none.
  _t_VeraneCompareWordToken GetMatchingWordToken(const _t_VeraneCompareWordToken& token) const;

  // Before the run: pictures that stand in both documents get an outline, of one colour for each pair.
  void PairUpImages();

  bool IsSame() const override { return counters().areAllSame(); }
  std::vector<CQSText> GetResultLines() const override;

 private:
  using PagePair = CPagePairList::Pair;
  struct PageRange {
    i32 first = 0, end = 0;
    i32 size() const { return end - first; }
  };
  // All that one run finds.
  struct Findings {
    Findings(const CVeraneCompareParams& params, _t_PDWordFinder* finderA, _t_PDWordFinder* finderB);

    PageRange pagesA, pagesB;  // that are compared
    StringNumbers numbers;
    ComparedWords a, b;
    std::optional<WordMatching> matching;
    std::vector<PagePair> facing;          // side by side
    i32 wordsBefore = 0, wordsBehind = 0;  // in each document, on the pages there that look alike
    CVeranePageList markedA{a, MarkStyle::kStrikeThrough}, markedB{b, MarkStyle::kUnderline};
  };

  void Plan(TaskStack& tasks) override;
  void Discard() override;
  const WordCounters& counters() const { return m_found->matching->counters(); }

  // --- the stages ---
  void PrunePages(TaskStack& tasks);
  void BuildWordLists(TaskStack& tasks);
  void FindMatchingBlocks(TaskStack& tasks);
  void CountWordsOnOtherPages(TaskStack& tasks);
  i32 CountBlocks() const;
  void AddReport(TaskStack& tasks);
  void requireCompletePages() const;

  // --- side by side ---
  void FacePages();
  void KeepHeadersInPlace();
  void AddDifferencePages(TaskStack& tasks);
  void markImages();
  void AppendPageAndMarkup(Side side, i32 page);

  // --- consolidated ---
  void ApplyMarkupAnnots(TaskStack& tasks);
  void noteDeletedPassage(const MarkupRange& passage);
  void underlineAddedPiece(const MarkupPiece& piece);

  _t_PDWordFinder *m_finderA, *m_finderB;
  std::vector<CVeraneCompareImagePair> m_imagePairs;
  std::unique_ptr<Findings> m_found;  // null before a run, and after one that didn't succeed
};
