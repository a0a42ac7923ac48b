// The consolidated report of a text comparison: in the newer document a note wherever words were deleted, and
// a line under those that were added.
#include <algorithm>

#include "plugin/compare/text/text_report.h"
#include "plugin/model/document/page.h"

namespace {

struct MarkPlace {
  i32 page = 0;
  _t_QSFixedRect rect;
};

// Hebrew, Arabic and their relatives.
bool isReadLeftward(const std::string& word) { return word >= "\u0590" && word < "\u0900"; }

// Around the foot of the line, where a mark covers neither the words beside it nor those below.
std::optional<MarkPlace> besideWord(const ComparedWords& words, i32 word, bool behind) {
  const FixedQuadVector quads = words.GetWordQuads(word);
  if (quads.empty()) return {};
  const _t_QSFixedQuad& quad = behind ? quads.back() : quads.front();
  const bool isOnTheRight = behind != isReadLeftward(words.textOf(word));
  const _t_QSFixedPoint top = isOnTheRight ? quad.tr : quad.tl;
  const _t_QSFixedPoint foot = isOnTheRight ? quad.br : quad.bl;
  const i64 upH = i64{top.h} - foot.h, upV = i64{top.v} - foot.v;
  const i64 reach = QFFixedHypot(saturate<QSFixed>(upH), saturate<QSFixed>(upV)) / 4;
  const i64 h = foot.h + upH / 8, v = foot.v + upV / 8;
  return MarkPlace{words.pages().GetPageAndWordNum(word).page,
                   {.left = saturate<QSFixed>(h - reach),
                    .top = saturate<QSFixed>(v + reach),
                    .right = saturate<QSFixed>(h + reach),
                    .bottom = saturate<QSFixed>(v - reach)}};
}

}  // namespace

// Deleted words that follow one another are one range, over the ends of pages too.
void CVeraneCompareTextReport::ApplyMarkupAnnots(TaskStack& tasks) {
  const CVeraneFuzzyDiagMatcher& matcher = m_found->matching->text();
  std::vector<TaskStack::Task> comments;
  for (const auto& [start, range] : matcher.listA().ranges())
    if (range.block == kAddedOrDeleted)
      comments.push_back([this, passage = range] { noteDeletedPassage(passage); });
  for (const MarkupPiece& piece : matcher.listB().pieces())
    if (piece.block == kAddedOrDeleted) comments.push_back([this, piece] { underlineAddedPiece(piece); });
  tasks.push(std::move(comments));
}

void CVeraneCompareTextReport::noteDeletedPassage(const MarkupRange& passage) {
  const CVeraneMarkupList& list = m_found->matching->text().listA();
  const CQSText words = m_found->a.GetWordsQSText(passage.start, passage.length);
  if (words.isEmpty()) return;  // the rest of a word, all of which is noted at its beginning
  std::optional<MarkPlace> place;
  if (const std::optional<i32> before = list.partnerOf(passage.start - 1)) {
    place = besideWord(m_found->b, *before, true);
  } else if (const std::optional<i32> after = list.partnerOf(passage.end())) {
    place = besideWord(m_found->b, *after, false);
  }
  if (place) return comments().addDeletion(place->page, place->rect, words);
  const i32 lastPage = params().GetDocB()->GetNumPages() - 1;
  comments().addNote(std::min(m_found->pagesB.first, lastPage), words);
}

void CVeraneCompareTextReport::underlineAddedPiece(const MarkupPiece& piece) {
  FixedQuadVector quads = m_found->b.GetWordQuads(piece.start, piece.length);
  sortAndGlom(quads);
  if (!quads.empty()) comments().addUnderline(piece.page, quads);
}
