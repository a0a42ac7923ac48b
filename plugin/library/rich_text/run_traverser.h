// Shows the line breaker the runs of a rich text as one string. Its widths are in points, each at the size of
// its run. It serves one wrap: the text is that of the moment when it was made.
#pragma once

#include "plugin/library/rich_text/run_vector.h"

class CRichTextStringTraverser : public CStringTraverser {
 public:
  // Both realize the runs' fonts in the document of the store. With `splitAtBreaks` a wrap cuts the runs at
  // its line ends, so that each line end is remembered by a run of its own.
  CRichTextStringTraverser(const CAgg::Vector& spans, CosObj fontStore, bool splitAtBreaks);
  // The runs stay the caller's, and must outlive the traverser.
  CRichTextStringTraverser(CRichTextRunVector* runs, CosObj fontStore, bool splitAtBreaks);
  CRichTextStringTraverser(const CRichTextStringTraverser&) = delete;

  QSFixed getWidth(i32 position) override;
  // Also behind a run that ends a paragraph.
  bool isLineBreak(i32 position) override;
  void setLineBreak(i32 position) override;

  CRichTextRunVector& runs() { return *m_runs; }
  // Makes the run that holds the character the current one, and answers its position; outside the text the
  // first or the last. Quick for a character near the one before.
  CRichTextRunVector::Position setState(i32 index);
  // Copies of the runs, cut to the range. From 0 to 0 that is an empty run, for its formatting.
  CRichTextRunVector getTextRuns(i32 from, i32 to);

 private:
  void takeRuns(CosObj fontStore, bool anyDocFont);
  CRichTextRun& runAt(i32 index) { return runs()[setState(index)]; }

  CRichTextRunVector m_ownRuns;
  CRichTextRunVector* m_runs = &m_ownRuns;
  CRichTextRunVector::Position m_current = 0;
  bool m_splitsAtBreaks = false;
};
