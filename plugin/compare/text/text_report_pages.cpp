// The report of a text comparison side by side: each marked page faces the page of its number in the other
// document.
#include <algorithm>
#include <iterator>

#include "plugin/compare/report/markup_stream.h"
#include "plugin/compare/text/text_report.h"
#include "plugin/model/document/page.h"

void CVeraneCompareTextReport::AddDifferencePages(TaskStack& tasks) {
  AddScrollMessagePage();
  for (const CVeraneFuzzyDiagMatcher* matcher : {&m_found->matching->text(), &m_found->matching->fonts()}) {
    m_found->markedA.RegisterPagesToMarkup(matcher->listA());
    m_found->markedB.RegisterPagesToMarkup(matcher->listB());
  }
  markImages();
  const auto pages = std::make_shared<std::vector<i32>>();
  std::ranges::set_union(m_found->markedA.GetPageNums(), m_found->markedB.GetPageNums(),
                         std::back_inserter(*pages));
  progress().SetCurrentStageLimit(static_cast<i32>(pages->size()));
  tasks.pushEach(0, static_cast<i32>(pages->size()), [this, pages](i32 i) {
    for (const Side side : {Side::kA, Side::kB}) AppendPageAndMarkup(side, (*pages)[static_cast<size_t>(i)]);
    progress().IncrementStageProgress();
  });
}

void CVeraneCompareTextReport::AppendPageAndMarkup(Side side, i32 page) {
  if (page >= documentOf(side)->GetNumPages()) return AppendComparedPage(side, kNoPage, {});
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
  constexpr double kStrong = 0.9;
  for (size_t i = 0; i < m_imagePairs.size(); ++i) {
    const MarkColour colour =
        colourOfHue(static_cast<i32>(360 * (i + 1) / (m_imagePairs.size() + 1)), kStrong);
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
