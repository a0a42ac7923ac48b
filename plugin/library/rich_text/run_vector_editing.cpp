// Edits that reach over the boundaries of runs.
#include "plugin/library/rich_text/run_vector.h"

using fixedmath::difference;

// What is inserted at the end of a paragraph ends it from now on; the next paragraph is not touched. A run
// without characters can't end one: a wrap would not see its tag.
static void passOnParagraphEnd(CRichTextRun& before, CRichTextRun& inserted) {
  if (!before.getParagraphTag() || before.getNChars() == 0 || inserted.getNChars() == 0) return;
  inserted.setParagraphTag(true);
  before.removeParagraphTag();
}

void CRichTextRunVector::replaceText(const _EStrRec* text, i32 from, i32 to) {
  if (from >= to) return;
  const std::u16string units = text ? EStrGetUnits(text) : u"";
  // Whether each end fell inside a run decides how far the merge below reaches. Replacing 2 to 4
  // of "abcdef" by "X" gives "ab", "X" and "ef", which are joined again to "abXef". An end that
  // was a boundary already stays outside the merge, so runs that were separate there aren't
  // joined.
  const bool wasCutAtFrom = splitAt(from), wasCutAtTo = splitAt(to);
  const Position first = findRun(from, false), last = findRun(to, true);
  if (first < size() && first <= last) spreadText(units, first, last + 1);
  updateIndices();
  const i32 newEnd = fixedmath::sum(from, std::ssize(units));
  mergeRuns(findRun(from, wasCutAtFrom), findRun(newEnd, !wasCutAtTo));
}

// Runs for which no text is left go.
void CRichTextRunVector::spreadText(std::u16string_view text, Position first, Position end) {
  Position run = first;
  // For runs of 3 and 2 characters, "uvwxyz" is shared out as "uvw" and "xyz", while "uv" fills
  // the first run and leaves the second to be erased. The last run takes the whole rest, so the
  // loop can't pass `end` as long as the range holds a run.
  for (; !text.empty(); ++run) {
    const std::u16string_view share = run + 1 == end ? text : text.substr(0, (*this)[run].units().size());
    (*this)[run].setText(EStrNewFromUnits(share));
    text.remove_prefix(share.size());
  }
  eraseRuns(run, end);
}

// Their neighbours tell the next wrap of it.
void CRichTextRunVector::eraseRuns(Position first, Position end) {
  // Without this, an empty range would mark its neighbours as changed.
  if (first == end) return;
  erase(iteratorAt(first), iteratorAt(end));
  if (first > 0) (*this)[first - 1].setChangeMarker();
  if (first < size()) (*this)[first].setChangeMarker();
}

void CRichTextRunVector::insertRun(CRichTextRun run, i32 at) {
  run.removeParagraphTag();
  run.setChangeMarker();
  if (empty()) {
    push_back(std::move(run));
  } else if (CRichTextRun& around = (*this)[findRun(at, true)]; around.compareState(run)) {
    around.insertText(run.getText(), difference(at, around.getCharOffset()));
  } else {
    // Done while `around` is still valid: the cut below may move the runs. When the cut falls
    // inside a run, its tail keeps the paragraph tag and nothing has to be passed on.
    if (at >= around.getEndIndex()) passOnParagraphEnd(around, run);
    const Position place = getRunAtIndex(at, true, false);
    insert(iteratorAt(place), std::move(run));
  }
  updateIndices();
}

void CRichTextRunVector::insertRun(CRichTextRun run, i32 from, i32 to) {
  if (from >= to || empty()) return insertRun(std::move(run), from);
  run.removeParagraphTag();
  run.setChangeMarker();

  const Position holder = findRun(from, false);
  CRichTextRun& around = (*this)[std::min(holder, size() - 1)];
  // Holds if the range ends before the end of the run it starts in; a range up to that end finds
  // the next position and takes the long way. Editing in place keeps the run's own paragraph tag.
  if (holder == findRun(to, false) && around.compareState(run)) {
    const i32 start = around.getCharOffset();
    around.replaceText(run.getText(), difference(from, start), difference(to, start));
    return updateIndices();
  }

  splitAt(from);
  splitAt(to);
  // Looked up after both cuts, since each may add a run and shift the positions.
  const Position first = findRun(from, false);
  eraseRuns(first, findRun(to, false));
  // An emptied text keeps a run, for its formatting.
  if (run.getNChars() > 0 || empty()) insert(iteratorAt(first), std::move(run));
  updateIndices();
}

void CRichTextRunVector::insertRunVector(CRichTextRunVector& other, i32 from, i32 to) {
  // A copy, because its runs are moved from at the end, and `other` may be this very vector.
  CRichTextRunVector inserted = other;
  for (CRichTextRun& run : inserted) run.setChangeMarker();
  splitAt(from);
  const bool wasCutAtTo = from < to && splitAt(to);
  // The larger index makes a reversed range an empty one, so that nothing is erased.
  const Position first = findRun(from, false), end = findRun(std::max(from, to), false);

  if (from < to && !inserted.empty()) {
    CRichTextRun& last = inserted.back();
    // When the range ended on a boundary, the last new run takes over the tag of the last run
    // replaced. When it ended inside a run, the remaining tail bears the paragraph's end, and a
    // second tag before it would add a paragraph.
    if (!wasCutAtTo)
      last.setParagraphTag(end > 0 && (*this)[end - 1].getParagraphTag());
    else if ((*this)[end].getParagraphTag())
      last.removeParagraphTag();
    if (&other != this) other.back().setParagraphTag(last.getParagraphTag());
  }
  if (from >= to && first > 0 && !inserted.empty()) passOnParagraphEnd((*this)[first - 1], inserted.back());
  eraseRuns(first, end);
  insert(iteratorAt(first), std::move_iterator(inserted.begin()), std::move_iterator(inserted.end()));
  updateIndices();
}

void CRichTextRunVector::mergeRuns(Position first, Position last) {
  if (empty()) return;
  // Kept as a text index, since positions shift with each erased run while the end of the text
  // covered does not.
  const i32 limit = (*this)[std::min(std::max(first, last), size() - 1)].getEndIndex();
  for (Position position = std::min({first, last, size() - 1}); position + 1 < size();) {
    CRichTextRun& run = (*this)[position];
    const CRichTextRun& next = (*this)[position + 1];
    if (run.getEndIndex() >= limit || next.getEndIndex() > limit) break;
    if (run.getParagraphTag() || !run.compareState(next)) {
      ++position;
      continue;
    }
    run.merge(next);
    // The joined run now ends where `next` did, so it takes that run's tag. This must come before
    // the erasure, which invalidates `next`. The position stays, to try the following run too.
    run.setParagraphTag(next.getParagraphTag());
    erase(iteratorAt(position + 1));
  }
}

bool CRichTextRunVector::carriageReturnsToParagraphs() {
  const size_t countBefore = size();
  for (Position position = 0; position < size(); ++position) {
    const i32 cut = (*this)[position].getIndexForChar(u'\r');
    if (cut < 0) continue;
    if (cut < (*this)[position].getNChars()) {
      // The rest is visited in the next turn, so a run is cut at one return at a time: "a\rb\rc"
      // becomes "a\r", "b\r" and "c". A return that already ends its run needs the tag alone.
      CRichTextRun rest = (*this)[position].split(cut);
      insert(iteratorAt(position + 1), std::move(rest));
    }
    (*this)[position].insertParagraphTag();
  }
  updateIndices();
  return size() > countBefore;
}
