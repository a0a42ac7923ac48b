#include "plugin/compare/text/matching/page_starts.h"

namespace {

// How many words a change from `first` to `end` takes over from the run of this length in front of it: up to
// the beginning of a page, or all of them.
i32 wordsToTake(const PagedText& text, i32 first, i32 end, i32 length) {
  const WordSpan words = text.words.words(0, text.words.size());
  i32 taken = 0;
  for (; !text.beginsPage(first - taken); ++taken) {
    if (taken == length) return length;
    if (words[static_cast<size_t>(first - taken - 1)] != words[static_cast<size_t>(end - taken - 1)])
      return 0;
  }
  return taken;
}

}  // namespace

bool PagedText::beginsPage(i32 position) const {
  const auto pageOf = [this](i32 at) { return pages.indexOfPageWith(words.GetSandBoxIdx(at)); };
  return position == 0 || pageOf(position - 1) != pageOf(position);
}

MatchedRuns withChangesFromPageStarts(const MatchedRuns& runs, const PagedText& a, const PagedText& b) {
  MatchedRuns moved;
  for (MatchedRun run : runs) {
    while (!moved.empty()) {
      MatchedRun& before = moved.back();
      i32 taken = 0;
      if (before.endA() == run.a)
        taken = wordsToTake(b, before.endB(), run.b, before.length);
      else if (before.endB() == run.b)
        taken = wordsToTake(a, before.endA(), run.a, before.length);
      run = {run.a - taken, run.b - taken, run.length + taken};
      before.length -= taken;
      if (before.length > 0) break;
      moved.pop_back();
    }
    moved.push_back(run);
  }
  return moved;
}
