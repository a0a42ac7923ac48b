// How runs come from spans and go back, and how they are found and read.
#include "plugin/library/rich_text/run_vector.h"

void CRichTextRunVector::setRunsFromCAgg(const CAgg::Vector& spans, CosObj fontStore) {
  i32 start = 0;
  for (const CAgg& span : spans) {
    emplace_back(span, start, fontStore).setChangeMarker();
    start = back().getEndIndex();
  }
}

void CRichTextRunVector::getCAggFromRuns(CAgg::Vector& out) const {
  out.clear();
  for (const CRichTextRun& run : *this) out.push_back(run.getSpan());
}

void CRichTextRunVector::getCharacterData(CEStr& out) const {
  if (out) EStrTrunc(out, 0);
  for (const CRichTextRun& run : *this) out += run.getText();
}

CEStr CRichTextRunVector::getLineText() const {
  CEStr text = EStrNewImpl(nullptr, kESUCS2);
  for (const CRichTextRun& run : *this) EStrCatEStr(text, {run.getText()});
  return text;
}

i32 CRichTextRunVector::getCharLen() const {
  i64 length = 0;
  for (const CRichTextRun& run : *this) length += run.getNChars();
  // Summed in 64 bits, so that a length beyond i32 becomes its limit and doesn't wrap round.
  return saturate<i32>(length);
}

bool CRichTextRunVector::hasChanged(bool clear) {
  const bool changed = std::ranges::any_of(*this, &CRichTextRun::hasChanged);
  if (changed && clear) clearChangeMarkers();
  return changed;
}

void CRichTextRunVector::clearChangeMarkers() {
  for (CRichTextRun& run : *this) run.clearChangeMarker();
}

// --- finding ---

// By the runs' lengths, which are right also while their indexes are not.
CRichTextRunVector::Place CRichTextRunVector::locate(i32 index) const {
  Position run = 0;
  // The loop halts on a run that ends at the index, and the next line turns that into the start of
  // the following one. With runs of 3 and 2 characters, 3 gives {1, 0}, 4 gives {1, 1} and 5 gives
  // {2, 0}, which is no run. Index 0 stays with the first run, even an empty one.
  for (; run < size() && index > (*this)[run].getNChars(); ++run) index -= (*this)[run].getNChars();
  if (run < size() && index != 0 && index == (*this)[run].getNChars()) return {run + 1, 0};
  return {run, index};
}

CRichTextRunVector::Position CRichTextRunVector::findRun(i32 index, bool endSide) const {
  const Position run = locate(index).run;
  // This compares the stored start, so unlike locate it needs the runs renumbered. An index past
  // the text steps back to the last run.
  const bool stepsBack = endSide && run > 0 && (run == size() || (*this)[run].isIndexAtStart(index));
  return stepsBack ? run - 1 : run;
}

bool CRichTextRunVector::splitAt(i32 index) {
  const auto [run, offset] = locate(index);
  // At a boundary there is nothing to cut. Otherwise the insertion below shifts the positions
  // behind the run and may invalidate references to runs.
  if (run == size() || offset <= 0) return false;
  CRichTextRun tail = (*this)[run].split(offset);
  insert(iteratorAt(run + 1), std::move(tail));
  return true;
}

CRichTextRunVector::Position CRichTextRunVector::getRunAtIndex(i32 index, bool split, bool endSide) {
  if (split) splitAt(index);
  return findRun(index, endSide);
}

void CRichTextRunVector::updateIndices() {
  i32 start = 0;
  for (CRichTextRun& run : *this) {
    run.setIndices(start);
    start = run.getEndIndex();
  }
}

CRichTextState CRichTextRunVector::getStateInRange(i32 from, i32 to) const {
  if (from > to) std::swap(from, to);
  // For an empty range on a boundary `last` lies before `first`, so the loop is skipped and the
  // state is that of the run behind. At the text's end it stays unset.
  const Position first = findRun(from, false), last = findRun(to, true);
  CRichTextState state;
  if (first == size()) return state;
  state.set((*this)[first]);
  for (Position run = first + 1; run <= last; ++run) state.update((*this)[run]);
  return state;
}

void CRichTextRunVector::copyRunsInRange(CRichTextRunVector& dest, i32 from, i32 to) const {
  const Position first = findRun(from, false), last = findRun(to, false), count = size();
  for (Position run = first; run <= last && run < count; ++run) {
    const i32 start = (*this)[run].getCharOffset();
    // A run that begins where the range ends is left out, unless it is also the first: an empty
    // range then yields an empty copy with its formatting.
    if (run == last && run > first && to <= start) break;
    CRichTextRun copy = (*this)[run];
    // The end is cut before the front, whose removal would shift the indexes. For 12 to 15 in a
    // run from 10, this drops what follows offset 5, and the next line the first 2.
    if (run == last) copy.replaceText(nullptr, fixedmath::difference(to, start), copy.getNChars());
    if (run == first && start < from) copy.replaceText(nullptr, 0, from - start);
    copy.setEndsLine(false);
    dest.push_back(std::move(copy));
  }
}
