// The report of a text comparison side by side: marked pages, and those that they face.
#include "plugin/compare/report/markup_stream.h"
#include "plugin/compare/text/facing_pages.h"
#include "plugin/compare/text/text_flow.h"
#include "plugin/compare/text/text_report.h"
#include "plugin/model/document/page.h"

void CVeraneCompareTextReport::AddDifferencePages(TaskStack& tasks) {
  AddScrollMessagePage();
  for (const CVeraneFuzzyDiagMatcher* matcher : {&m_found->matching->text(), &m_found->matching->fonts()}) {
    m_found->markedA.RegisterPagesToMarkup(matcher->listA());
    m_found->markedB.RegisterPagesToMarkup(matcher->listB());
  }
  markImages();
  std::vector<PagePair>& pairs = m_found->facing;
  std::erase_if(pairs, [this](PagePair pair) {
    return !m_found->markedA.HasPage(pair.a) && !m_found->markedB.HasPage(pair.b);
  });
  progress().SetCurrentStageLimit(static_cast<i32>(pairs.size()));
  tasks.pushEach(0, static_cast<i32>(pairs.size()), [this, &pairs](i32 i) {
    const auto [a, b] = pairs[static_cast<size_t>(i)];
    AppendPageAndMarkup(Side::kA, a);
    AppendPageAndMarkup(Side::kB, b);
    progress().IncrementStageProgress();
  });
}

void CVeraneCompareTextReport::FacePages() {
  const i32 countA = params().GetDocA()->GetNumPages(), countB = params().GetDocB()->GetNumPages();
  CPagePairList pairs;
  for (i32 page = 0; page < countB; ++page) pairs.AddPageOfB({});
  for (i32 page = 0; page < countA; ++page) pairs.AddPageOfA({});
  // Those that look alike at both ends weren't compared.
  for (i32 page = 0; page < m_found->pagesA.first; ++page) pairs.FacePages({page, page});
  for (i32 a = m_found->pagesA.end, b = m_found->pagesB.end; a < countA; ++a, ++b) pairs.FacePages({a, b});
  for (const PagePair pair : pagesWithMatches(m_found->matching->text().listA(), m_found->b.pages()))
    pairs.FacePages(pair);
  pairs.FinishUpBuildPairs();
  for (const PagePair pair : pairs.GetUnmatchedPairs()) m_found->facing.push_back(pair);
  KeepHeadersInPlace();
}

void CVeraneCompareTextReport::KeepHeadersInPlace() {
  // A page's number stays on the page that it counts, however far the text has flowed.
  std::vector<PagePair> withSameNumber;
  for (i32 page = 0; page < params().GetDocA()->GetNumPages(); ++page) withSameNumber.push_back({page, page});
  const auto flowOver = [this](const std::vector<PagePair>& pairs) {
    return TextFlow(m_found->a, m_found->b, m_found->matching->text(), pairs);
  };
  const TextFlow beside = flowOver(m_found->facing), numbered = flowOver(withSameNumber);
  m_found->matching->KeepInPlace(
      changedWordsAtSameHeight(m_found->a, m_found->b, *m_found->matching),
      [&](DiffPoint word) { return beside.leavesInPlace(word) || numbered.leavesInPlace(word); });
}

void CVeraneCompareTextReport::AppendPageAndMarkup(Side side, i32 page) {
  if (page == kNoPage) return AppendComparedPage(side, page, {});
  const CVeranePageList& marked = side == Side::kA ? m_found->markedA : m_found->markedB;
  PageMarkup markup = marked.GetGlommedMarkup(page);
  for (const bool fonts : {false, true}) {
    const CVeraneFuzzyDiagMatcher& matcher = fonts ? m_found->matching->fonts() : m_found->matching->text();
    const CVeraneMarkupList &a = matcher.listA(), &b = matcher.listB();
    marked.CreateMarkupForPage(markup, side == Side::kA ? a : b, side == Side::kA ? b : a, page, fonts);
  }
  AppendComparedPage(side, page, BuildMarkup(GetCosDoc(), markup.operators));
  completeMarkup(CVeranePage(*this, GetNumPages() - 1), markup);
}

// --- pictures ---

void CVeraneCompareTextReport::PairUpImages() {
  m_imagePairs = MatchUpImages(*params().GetDocA(), *params().GetDocB());
}

void CVeraneCompareTextReport::markImages() {
  for (size_t i = 0; i < m_imagePairs.size(); ++i) {
    const MarkColour colour = colourOf(static_cast<i64>(i) + 1, std::ssize(m_imagePairs) + 1, kFrame);
    const auto outline = [&](CVeranePageList& marked, const CVeraneCompareImage& image) {
      const auto [left, top, right, bottom] = image.box;
      const _t_QSFixedQuad quad{
          .tl = {left, top}, .tr = {right, top}, .bl = {left, bottom}, .br = {right, bottom}};
      marked.AddGlommedMarkup(image.page, {quad}, colour, MarkStyle::kOutline);
    };
    outline(m_found->markedA, m_imagePairs[i].a);
    outline(m_found->markedB, m_imagePairs[i].b);
  }
}
