/*
 * Compares two documents page by page by how they look and reports the changes, in stages on a
 * task stack. Pages are paired by their looks, then by drawing those that face each other in
 * order, then by their words; what stays unmatched is compared in detail and counted. The result
 * goes into appended pages for both sides or, without the two-up report, into comments on the
 * newer document. m_drawn and m_pictures carry results of drawing from early stages to later ones,
 * which depend on the order given in Plan().
 */
#include "plugin/compare/visual/pages_report.h"

#include "plugin/compare/report/markup_stream.h"
#include "plugin/compare/run/texts.h"
#include "plugin/compare/visual/difference_marks.h"
#include "plugin/compare/visual/shared_words.h"
#include "plugin/foundation/text/string_ids.h"

namespace {

// appendPair() hands on the numbers of a pair as they are, so both must mean no page by the same
// value.
static_assert(CPagePairList::kNone == CVeraneCompareReport::kNoPage);

bool hasBothPages(CPagePairList::Pair pair) {
  return pair.a != CPagePairList::kNone && pair.b != CPagePairList::kNone;
}

}  // namespace

CVeraneComparePagesReport::CVeraneComparePagesReport(const CVeraneCompareParams& params,
                                                     std::unique_ptr<CVeraneLongOp> progress)
    : CVeraneCompareReport(params, std::move(progress)),
      m_looksA(*params.GetDocA()),
      m_looksB(*params.GetDocB()) {}

// --- the stages ---

void CVeraneComparePagesReport::Plan(TaskStack& tasks) {
  const i64 pages = i64{params().GetDocA()->GetNumPages()} + params().GetDocB()->GetNumPages();
  progress().BeginSimple(saturate<i32>(3 * pages));
  // Shared by two stages, whose lambdas hold copies of the pointer, so that it lives on when
  // Plan() has returned.
  const auto words = std::make_shared<SharedWords>(*params().GetDocA(), *params().GetDocB());
  tasks.push({[&] { BuildPairs(tasks); }, [=, this, &tasks] { MatchPagesInOrder(tasks, words); },
              [=, this, &tasks] { FacePagesByWords(tasks, words); }, [&] { ContinueCompareOperation(tasks); },
              [&] { ComparePagesFinishUpCallback(tasks); }});
}

void CVeraneComparePagesReport::BuildPairs(TaskStack& tasks) {
  progress().SetProgMonText(localised(IDS_PROGMON_BUILD_HASH));
  const auto addPageOfB = [this](i32 page) {
    m_pairs.AddPageOfB(m_looksB.ofPage(page));
    advance();
  };
  const auto addPageOfA = [this](i32 page) {
    m_pairs.AddPageOfA(m_looksA.ofPage(page));
    advance();
  };
  // A page of A can only claim a page of B that is known already, so all of B comes first.
  tasks.push({[=, this, &tasks] { tasks.pushEach(0, params().GetDocB()->GetNumPages(), addPageOfB); },
              [=, this, &tasks] { tasks.pushEach(0, params().GetDocA()->GetNumPages(), addPageOfA); }});
}

// Where as many pages have changed in both documents they mostly are in order, and look the same if another
// program wrote them anew. To see that takes no more than drawing them, which the others need anyway. Behind
// a pair that differs, the others may have to face other pages: only what has the same text is drawn there.
void CVeraneComparePagesReport::MatchPagesInOrder(TaskStack& tasks, std::shared_ptr<SharedWords> words) {
  m_pairs.MatchUniquePages();
  std::vector<TaskStack::Task> places;
  for (const CPagePairList::Group& place : m_pairs.GetChangedPages()) {
    if (place.a.size() != place.b.size()) continue;
    // Holds a copy of the group, since it runs after the loop, when MatchPages() may already have
    // changed m_pairs.
    const auto match = [=, this](i32 i) {
      const Pair pair{place.a[static_cast<size_t>(i)], place.b[static_cast<size_t>(i)]};
      // m_lookedAlike is left by the pair drawn before, so the order counts: after a pair that
      // differs, the words decide until one looks alike again. A group of one is drawn in any
      // case.
      if (place.a.size() == 1 || m_lookedAlike || !words->AreUnlike(pair.a, pair.b)) MatchIfAlike(pair);
      advance();
    };
    places.push_back([=, &tasks] { tasks.pushEach(0, static_cast<i32>(place.a.size()), match); });
  }
  tasks.push(std::move(places));
}

void CVeraneComparePagesReport::MatchIfAlike(Pair pair) {
  // The right side is worked out first: if draw() throws, no empty entry stays behind that
  // differencesOf() would take for a pair without differences.
  const PageDifferences& found = m_drawn[pair] = draw(pair);
  if (!found.rects.empty())
    std::tie(m_pictures[{Side::kA, pair.a}], m_pictures[{Side::kB, pair.b}]) = m_pixels.pictures();
  // One blank page is like any other, wherever it stands.
  m_lookedAlike = !found.any() && !m_pixels.wereBlank();
  // A blank pair stays unmatched, but its result is kept in m_drawn: if both pages still face each
  // other later, they count as identical.
  if (!m_lookedAlike) return;
  m_pairs.MatchPages(pair);
  m_isWrittenAnew = true;
}

// Where single pages have changed, each in its place, none needs reading. Only a file that was written anew
// can have unchanged ones among them, which have moved.
void CVeraneComparePagesReport::FacePagesByWords(TaskStack& tasks, std::shared_ptr<SharedWords> words) {
  std::vector<i32> pagesA, pagesB;
  bool mayHaveMoved = m_isWrittenAnew;
  for (const auto& [changedA, changedB] : m_pairs.GetChangedPages()) {
    mayHaveMoved |= changedA.size() != changedB.size() || changedA.size() > 1;
    pagesA.insert(pagesA.end(), changedA.begin(), changedA.end());
    pagesB.insert(pagesB.end(), changedB.begin(), changedB.end());
  }
  const auto finishUp = [this] { m_pairs.FinishUpBuildPairs(); };
  // Each way has to end with finishUp, as the stages behind this one read the unmatched pairs that
  // it makes.
  if (!mayHaveMoved || pagesA.empty() || pagesB.empty()) return finishUp();

  const auto read = [&tasks](const std::vector<i32>& pages, auto add) {
    return [=, &tasks] {
      tasks.pushEach(0, static_cast<i32>(pages.size()), [=](i32 i) { add(pages[static_cast<size_t>(i)]); });
    };
  };
  const auto face = [=, this] {
    m_pairs.MatchUniquePages();
    // The numbers in these pairs are positions in pagesA and pagesB, not pages: with pages 4 and 7
    // in pagesA, position 1 is page 7.
    for (const auto [a, b] : words->GetPairs())
      m_pairs.FacePages({pagesA[static_cast<size_t>(a)], pagesB[static_cast<size_t>(b)]});
  };
  tasks.push({read(pagesB,
                   [=, this](i32 page) {
                     // Passed as a function, so that the page is only drawn if its picture is
                     // asked for. It holds page by reference and must not be kept beyond this
                     // call.
                     const auto picture = [&] { return pictureOf(Side::kB, page); };
                     m_pairs.KnowPageOfBByText(page, words->AddPageOfB(page, picture));
                   }),
              read(pagesA,
                   [=, this](i32 page) {
                     const auto picture = [&] { return pictureOf(Side::kA, page); };
                     m_pairs.KnowPageOfAByText(page, words->AddPageOfA(page, picture));
                   }),
              face, finishUp});
}

void CVeraneComparePagesReport::ContinueCompareOperation(TaskStack& tasks) {
  if (changes() == 0) return;
  beginDifferences();
  // A view into m_pairs, which must not get or lose pairs while the tasks run.
  const std::span<const Pair> pairs = m_pairs.GetUnmatchedPairs();
  tasks.pushEach(0, static_cast<i32>(pairs.size()), [this, pairs](i32 i) {
    AddDifferencePagesCallback(pairs[static_cast<size_t>(i)]);
    advance();
  });
}

// The bar goes to where one step for each change is left.
void CVeraneComparePagesReport::beginDifferences() {
  progress().SetProgMonCurrValue(progress().GetProgMonCurrValue() / 2 * 3 - changes());
  progress().SetProgMonText(localised(IDS_PROGMON_ADD_DIFF_PAGES));
}

void CVeraneComparePagesReport::AddDifferencePagesCallback(Pair pair) {
  PageDifferences found;
  if (hasBothPages(pair)) {
    found = differencesOf(pair);
    if (!found.any()) {
      ++m_identicalPairs;
      return;
    }
    // Still reported, since a part that couldn't be drawn may differ; such pairs have a line of
    // their own in the summary.
    if (found.lookAlike()) ++m_undrawnPairs;
  }
  if (!params().CreatesReport()) return;
  if (params().IsTwoUpReport()) {
    if (GetNumPages() == 0) AddScrollMessagePage();
    appendPair(pair, found);
  } else if (pair.b != CPagePairList::kNone) {
    // A page without rectangles gets a frame later, and added pages come this way as well. Deleted
    // pages have no place in the newer document and become notes.
    m_marked.push_back({pair, std::move(found.rects)});
  }
}

PageDifferences CVeraneComparePagesReport::differencesOf(Pair pair) {
  const auto known = m_drawn.find(pair);
  // Moves the rectangles out, so ask once for each pair: a second call would find them gone.
  return known == m_drawn.end() ? draw(pair) : std::move(known->second);
}

PageDifferences CVeraneComparePagesReport::draw(Pair pair) {
  const CVeranePage a = pageOf(Side::kA, pair.a), b = pageOf(Side::kB, pair.b);
  PageDifferences found =
      guard([&] { return m_pixels.GetDifferenceRectsEx(a, b); },
            [&](const HostError& error) -> PageDifferences {
              const bool isInB = m_pixels.drawnPage() == &b;
              LogPageFailure(isInB ? Side::kB : Side::kA, isInB ? pair.b : pair.a, reasonOf(error));
              throw error;
            });
  // No rectangles go with a difference in size, as frames around the whole pages take their place.
  if (found.sizeDiffers) return found;
  std::ranges::copy(differingAnnotations(m_looksA.ofUndrawnAnnotations(a), m_looksB.ofUndrawnAnnotations(b)),
                    std::back_inserter(found.rects));
  return found;
}

size_t CVeraneComparePagesReport::pictureOf(Side side, i32 page) {
  const auto known = m_pictures.find({side, page});
  return known == m_pictures.end() ? m_pixels.pictureOf(pageOf(side, page)) : known->second;
}

void CVeraneComparePagesReport::appendPair(Pair pair, const PageDifferences& found) {
  const auto marksAround = [this](std::span<const PageRect> rects) {
    return BuildMarkup(GetCosDoc(), hexagonsAround(rects, params().GetMarkupColor()));
  };
  // One markup serves both pages, as the places are the same on both. If they differ as a whole,
  // each gets a frame of its own, since their sizes may not agree. A pair that lacks a page comes
  // with an empty result, so frameOf() isn't asked about a missing page.
  const CosObj shared = marksAround(found.rects);
  for (const auto& [side, page] : {std::pair(Side::kA, pair.a), {Side::kB, pair.b}})
    AppendComparedPage(side, page,
                       found.isWholePage() ? marksAround({{frameOf(pageOf(side, page))}}) : shared);
}

void CVeraneComparePagesReport::ComparePagesFinishUpCallback(TaskStack& tasks) {
  if (!params().CreatesReport()) return;
  AddSummary(IDS_COMPARE_REPORT_HEAD_PAGES, GetResultLines());
  if (params().IsTwoUpReport()) return;
  noteDeletedAndMovedPages();
  const auto clouds =
      std::make_shared<DifferenceClouds>(comments(), *params().GetDocB(), params().GetMarkupColor());
  tasks.pushEach(0, static_cast<i32>(m_marked.size()), [this, clouds](i32 i) {
    const auto& [pair, rects] = m_marked[static_cast<size_t>(i)];
    // An added page has no rectangles, so its missing partner in A is never asked for.
    if (rects.empty())
      clouds->addFrame(pair.b);
    else
      clouds->add(pageOf(Side::kA, pair.a), pair.b, rects);
  });
}

// One note for all pages that are missing in one place.
void CVeraneComparePagesReport::noteDeletedAndMovedPages() {
  // A deleted page behind all others has the page count as its place: with 10 pages in B that is
  // 10, so the note goes to index 9, with the text for after.
  const i32 lastPage = params().GetDocB()->GetNumPages() - 1;
  std::map<i32, CQSText> notes;
  const auto add = [&](i32 place, StrIDS text, i32 page) {
    CQSText line = localised(text, page + 1);
    line.replace("%s", params().GetDocAName());
    CQSText& note = notes[place];
    if (!note.isEmpty()) note += literal("\n");
    note += line;
  };
  for (const Pair pair : m_pairs.GetUnmatchedPairs()) {
    if (pair.b != CPagePairList::kNone) continue;
    const i32 place = m_pairs.PlaceOfDeleted(pair.a);
    add(std::min(place, lastPage), place > lastPage ? IDS_COMPARE_DELETED_AFTER : IDS_COMPARE_DELETED_BEFORE,
        pair.a);
  }
  for (const Pair pair : m_pairs.GetRearrangedPairs()) add(pair.b, IDS_COMPARE_PAGE_MOVED, pair.a);
  for (const auto& [page, text] : notes) comments().addNote(page, text);
}

// --- in one call ---

void CVeraneComparePagesReport::AddSummaryPage() {
  // AddDifferencePages() counts no identical or undrawn pairs, so there is nothing to take off.
  InsertSummaryPage(kAtTheEnd, IDS_COMPARE_REPORT_HEAD_PAGES, resultLinesFor(0, 0));
}

void CVeraneComparePagesReport::AddDifferencePages() {
  beginDifferences();
  for (const Pair pair : m_pairs.GetUnmatchedPairs()) {
    if (progress().CallCancelProc()) return;
    PageDifferences found;
    if (hasBothPages(pair))
      found = m_pixels.GetDifferenceRects(pageOf(Side::kA, pair.a), pageOf(Side::kB, pair.b));
    appendPair(pair, found);
    advance();
  }
}

// --- answers ---

CVeranePage CVeraneComparePagesReport::pageOf(Side side, i32 index) const {
  CVeranePage page(*documentOf(side), index);
  // PixelGrid takes the resolution of one page for both, so the pages of a pair have to get the
  // same one here.
  page.SetDPI(params().GetResolution());
  return page;
}

i32 CVeraneComparePagesReport::changes() const {
  return m_pairs.PagesModified() + m_pairs.PagesAdded() + m_pairs.PagesDeleted() + m_pairs.PagesRearranged();
}

std::vector<CQSText> CVeraneComparePagesReport::resultLinesFor(i32 identicalPairs, i32 undrawnPairs) const {
  // PagesModified() counts all unmatched pairs that face each other: of 5 with 1 identical and 1
  // undrawn, 3 are given as modified.
  return resultLines({{IDS_COMPARE_PAGESM, m_pairs.PagesModified() - identicalPairs - undrawnPairs},
                      {IDS_COMPARE_PAGESA, m_pairs.PagesAdded()},
                      {IDS_COMPARE_PAGESD, m_pairs.PagesDeleted()},
                      {IDS_COMPARE_PAGESR, m_pairs.PagesRearranged()},
                      {IDS_COMPARE_PAGES_UNDRAWN, undrawnPairs}},
                     IDS_COMPARE_PAGESI);
}
