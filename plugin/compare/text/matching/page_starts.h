// Where a change could as well begin a few words earlier, since the same words stand in front of it and at
// its end, it begins with a page. So an inserted page has its own header, and not that of the next one.
#pragma once

#include "plugin/compare/text/matching/diagonals.h"
#include "plugin/compare/text/matching/range_list.h"
#include "plugin/compare/text/matching/word_pages.h"

struct PagedText {
  const CVeraneRangeList& words;
  const WordPages& pages;

  bool beginsPage(i32 position) const;
};

MatchedRuns withChangesFromPageStarts(const MatchedRuns& runs, const PagedText& a, const PagedText& b);
