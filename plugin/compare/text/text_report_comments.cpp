// The consolidated report of a text comparison: in the newer document a note wherever words were deleted, and
// a line under those that were added.
#include <numeric>

#include "plugin/compare/text/text_report.h"
#include "plugin/model/document/page.h"

namespace {

struct NotePlace {
  i32 page = 0;
  _t_QSFixedPoint point;
};

std::optional<NotePlace> besideWord(const ComparedWords& words, i32 word, bool behind) {
  const FixedQuadVector quads = words.GetWordQuads(word);
  if (quads.empty()) return {};
  const _t_QSFixedPoint top = behind ? quads.back().tr : quads.front().tl;
  const _t_QSFixedPoint bottom = behind ? quads.back().br : quads.front().bl;
  return NotePlace{words.pages().GetPageAndWordNum(word).page, {top.h, std::midpoint(top.v, bottom.v)}};
}

// Clear of the summary, which has the corner of the first page.
NotePlace topOfPage(CVeraneDocument& document, i32 page) {
  constexpr i64 kIndent = 24 * kFixedOne;
  page = std::min(page, document.GetNumPages() - 1);
  _t_QSFixedRect box;
  hostPDModel_PageGetCropBox(CVeranePage(document, page), &box);
  return {page, {saturate<QSFixed>(std::min<i64>(box.left + kIndent, box.right)), box.top}};
}

}  // namespace

// Deleted words that follow one another are one range, over the ends of pages too.
void CVeraneCompareTextReport::ApplyMarkupAnnots(TaskStack& tasks) {
  const CVeraneFuzzyDiagMatcher& matcher = m_found->matching->text();
  std::vector<TaskStack::Task> comments;
  for (const auto& [start, range] : matcher.listA().ranges())
    if (range.colour == kAddedOrDeleted)
      comments.push_back([this, passage = range] { noteDeletedPassage(passage); });
  for (const MarkupPiece& piece : matcher.listB().pieces())
    if (piece.colour == kAddedOrDeleted) comments.push_back([this, piece] { underlineAddedPiece(piece); });
  tasks.push(std::move(comments));
}

void CVeraneCompareTextReport::noteDeletedPassage(const MarkupRange& passage) {
  const CVeraneMarkupList& list = m_found->matching->text().listA();
  std::optional<NotePlace> place;
  if (const std::optional<i32> before = list.partnerOf(passage.start - 1)) {
    place = besideWord(m_found->b, *before, true);
  } else if (const std::optional<i32> after = list.partnerOf(passage.end())) {
    place = besideWord(m_found->b, *after, false);
  }
  if (!place) place = topOfPage(*params().GetDocB(), m_found->pagesB.first);
  comments().addNote(place->page, place->point, m_found->a.GetWordsQSText(passage.start, passage.length),
                     "Insert");
}

void CVeraneCompareTextReport::underlineAddedPiece(const MarkupPiece& piece) {
  FixedQuadVector quads = m_found->b.GetWordQuads(piece.start, piece.length);
  sortAndGlom(quads);
  if (!quads.empty()) comments().addUnderline(piece.page, quads);
}
