// The stages of a text comparison, and its answers.
#include "plugin/compare/text/text_report.h"

#include "host/api/pdfedit.h"
#include "plugin/compare/run/compare_run.h"
#include "plugin/compare/run/page_looks.h"
#include "plugin/compare/run/texts.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/document/page.h"

namespace {

ComparedWords::Wanted wantedFor(const CVeraneCompareParams& params) {
  return {.styles = params.IsFontCompare(), .quads = params.CreatesReport()};
}

}  // namespace

CVeraneCompareTextReport::CVeraneCompareTextReport(const CVeraneCompareParams& params,
                                                   std::unique_ptr<CVeraneLongOp> progress,
                                                   _t_PDWordFinder* finderA, _t_PDWordFinder* finderB)
    : CVeraneCompareReport(params, std::move(progress)), m_finderA(finderA), m_finderB(finderB) {}

CVeraneCompareTextReport::Findings::Findings(const CVeraneCompareParams& params, _t_PDWordFinder* finderA,
                                             _t_PDWordFinder* finderB)
    : pagesA{0, params.GetDocA()->GetNumPages()},
      pagesB{0, params.GetDocB()->GetNumPages()},
      a(*params.GetDocA(), finderA, numbers, wantedFor(params)),
      b(*params.GetDocB(), finderB, numbers, wantedFor(params)) {}

bool CVeraneCompareTextReport::DoCompare() {
  return CompareRun::Start(CompareRun::Aim::kKeep, [this] { return shared_from_this(); });
}

void CVeraneCompareTextReport::Discard() {
  m_found.reset();
  CVeraneCompareReport::Discard();
}

// --- the stages ---

void CVeraneCompareTextReport::Plan(TaskStack& tasks) {
  progress().Begin(params().IsFontCompare() ? 6 : 5);
  m_found = std::make_unique<Findings>(params(), m_finderA, m_finderB);
  tasks.push({[&] { PrunePages(tasks); }, [&] { BuildWordLists(tasks); }, [&] { FindMatchingBlocks(tasks); },
              [&] { CountWordsOnOtherPages(tasks); }, [&] { AddReport(tasks); }});
}

// Whoever asks for matches may ask for those of any page.
void CVeraneCompareTextReport::PrunePages(TaskStack& tasks) {
  PageRange &a = m_found->pagesA, &b = m_found->pagesB;
  progress().SetProgMonText(localised(IDS_PROGMON_PRUNEPAGES));
  progress().SetCurrentStageLimit(a.end + b.end);
  const auto looksA = std::make_shared<PageLooks>(*params().GetDocA());
  const auto looksB = std::make_shared<PageLooks>(*params().GetDocB());
  const auto prunes = [=, this, &a, &b](i32 pageA, i32 pageB) {
    if (!params().CreatesReport() || a.first == a.end || b.first == b.end) return false;
    if (!areAlike(looksA->ofPage(pageA), looksB->ofPage(pageB))) return false;
    progress().IncrementStageProgressBy(2);
    return true;
  };
  const auto pruneFirst = [=, &a, &b] {
    if (!prunes(a.first, b.first)) return false;
    ++a.first, ++b.first;
    return true;
  };
  const auto pruneLast = [=, &a, &b] {
    if (!prunes(a.end - 1, b.end - 1)) return false;
    --a.end, --b.end;
    return true;
  };
  tasks.push({[=, &tasks] { tasks.pushWhile(pruneFirst); }, [=, &tasks] { tasks.pushWhile(pruneLast); },
              [&] { progress().IncrementStageProgressBy(a.size() + b.size()); }});
}

void CVeraneCompareTextReport::BuildWordLists(TaskStack& tasks) {
  progress().SetProgMonText(localised(IDS_PROGMON_BUILD_WORD_HASH_ARRAY));
  progress().SetCurrentStageLimit(m_found->pagesA.size() + m_found->pagesB.size());
  const auto read = [&](Side side, ComparedWords& words, PageRange pages) {
    tasks.pushEach(pages.first, pages.end, [this, side, &words](i32 page) {
      guard([&] { words.BuildWordList(page); },
            [&](const HostError& error) {
              LogPageFailure(side, page, reasonOf(error));
              throw error;
            });
      progress().IncrementStageProgress();
    });
  };
  read(Side::kB, m_found->b, m_found->pagesB);
  read(Side::kA, m_found->a, m_found->pagesA);
}

void CVeraneCompareTextReport::FindMatchingBlocks(TaskStack& tasks) {
  ComparedWords::JoinBrokenWords(m_found->a, m_found->b);
  const NumberedWords &a = m_found->a.numbered(), &b = m_found->b.numbered();
  progress().SetProgMonText(localised(IDS_PROGMON_RUN_DIFF_ALG));
  progress().SetCurrentStageLimit(a.pages.wordCount() + b.pages.wordCount());
  using InGaps = WordMatching::InGaps;
  m_found->matching.emplace(a, b, params().IsTwoUpReport() ? InGaps::kNotableRuns : InGaps::kAllRuns);
  tasks.pushWhile([this] {
    progress().IncrementStageProgressBy(m_found->matching->FindMatchingBlockCallback());
    return !m_found->matching->isDone();
  });
}

// They are matched as well. Only the summary tells of them, and only when something differs.
void CVeraneCompareTextReport::CountWordsOnOtherPages(TaskStack& tasks) {
  if (IsSame()) return;
  const auto countInto = [this](i32& words) {
    return [this, &words](i32 page) { words += m_found->a.CountWords(page); };
  };
  tasks.pushEach(m_found->pagesA.end, params().GetDocA()->GetNumPages(), countInto(m_found->wordsBehind));
  tasks.pushEach(0, m_found->pagesA.first, countInto(m_found->wordsBefore));
}

// The words before and behind those that were compared are blocks, too, unless the next one goes on there.
i32 CVeraneCompareTextReport::CountBlocks() const {
  if (!params().IsTwoUpReport()) return 0;
  const CVeraneMarkupList& words = m_found->matching->text().listA();
  const i32 lastA = m_found->a.pages().wordCount() - 1, lastB = m_found->b.pages().wordCount() - 1;
  const bool isBlockBefore = m_found->wordsBefore > 0 && words.partnerOf(0) != 0;
  const bool isBlockBehind = m_found->wordsBehind > 0 && words.partnerOf(lastA) != lastB;
  return counters().blocks + isBlockBefore + isBlockBehind;
}

void CVeraneCompareTextReport::AddReport(TaskStack& tasks) {
  if (params().CreatesReport()) FacePages();
  if (!params().IsTwoUpReport()) m_found->matching->GiveUpMovedText();
  if (IsSame()) requireCompletePages();
  if (!params().CreatesReport()) return;
  AddSummary(params().IsFontCompare() ? IDS_COMPARE_REPORT_HEAD_TEXT_FONT : IDS_COMPARE_REPORT_HEAD_TEXT,
             GetResultLines());
  if (IsSame()) return;
  progress().SetProgMonText(localised(IDS_PROGMON_ADD_DIFF_PAGES));
  if (params().IsTwoUpReport()) {
    AddDifferencePages(tasks);
  } else {
    ApplyMarkupAnnots(tasks);
  }
}

// What couldn't be read may be all that differs.
void CVeraneCompareTextReport::requireCompletePages() const {
  for (const auto& [side, words] : {std::pair(Side::kA, &m_found->a), {Side::kB, &m_found->b}}) {
    const std::optional<i32> page = words->incompletePage();
    if (!page) continue;
    const bool isInPlace = hostPDFEditRead_PageIsInPlace(CVeranePage(words->document(), *page));
    LogPageFailure(side, *page, localised(isInPlace ? IDS_COMPARE_PAGE_DAMAGED : IDS_COMPARE_PAGE_MISPLACED));
    hostCore_Raise(kErrFailed);
  }
}

// --- answers ---

std::vector<CQSText> CVeraneCompareTextReport::GetResultLines() const {
  const WordCounters& words = counters();
  const bool differ = !IsSame();  // then scripts read how much has matched
  return resultLines(
      {{IDS_COMPARE_WORDSA, words.added},
       {IDS_COMPARE_WORDSD, words.deleted},
       {IDS_COMPARE_WORDSR, differ ? words.matched + m_found->wordsBefore + m_found->wordsBehind : 0, differ},
       {IDS_COMPARE_FONTSC, words.differingInFont},
       {IDS_COMPARE_BLOCKSM, differ ? CountBlocks() : 0}},
      IDS_COMPARE_WORDSI);
}

_t_VeraneCompareWordToken CVeraneCompareTextReport::GetMatchingWordToken(
    const _t_VeraneCompareWordToken& token) const {
  if (!m_found || !m_found->matching) return {};
  const bool isInA = token.document == m_found->a.document();
  if (!isInA && token.document != m_found->b.document()) return {};
  const CVeraneFuzzyDiagMatcher& matcher = m_found->matching->text();
  const CVeraneMarkupList& list = isInA ? matcher.listA() : matcher.listB();
  const ComparedWords& other = isInA ? m_found->b : m_found->a;

  const std::optional<i32> word = list.pages().wordAt({token.page, token.word});
  const std::optional<i32> partner = word ? list.partnerOf(*word) : std::nullopt;
  if (!partner) return {};
  const WordPages::Place place = other.pages().GetPageAndWordNum(*partner);
  return {other.document(), place.page, place.word};
}
