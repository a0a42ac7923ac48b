// What was compared and what came of it, in a few lines.
#include "plugin/compare/report/compare_report.h"
#include "plugin/compare/run/texts.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/model/document/page.h"

namespace {

CQSText titleLine(const CQSText& title) { return literal("  ") + title; }
CQSText revisionLine(const CQSText& revision) { return literal("    ") + revision; }

}  // namespace

std::vector<CQSText> CVeraneCompareReport::resultLines(std::initializer_list<Count> counts, StrIDS whenNone,
                                                       size_t most) {
  std::vector<CQSText> lines;
  for (const auto [text, number] : counts)
    if (number > 0 && lines.size() < most) lines.push_back(localised(text, number));
  if (lines.empty()) lines.push_back(localised(whenNone));
  return lines;
}

void CVeraneCompareReport::AddSummary(StrIDS heading, std::span<const CQSText> results) {
  if (params().IsTwoUpReport()) {
    InsertSummaryPage(kInFront, heading, results);
  } else {
    addSummaryNote(heading, results);
  }
}

void CVeraneCompareReport::InsertSummaryPage(i32 after, StrIDS heading, std::span<const CQSText> results) {
  const CQSText empty = literal(" ");
  std::vector<CQSText> lines{localised(heading),
                             empty,
                             empty,
                             localised(IDS_COMPARE_REPORT_DOCS),
                             titleLine(params().GetDocATitle()),
                             revisionLine(params().GetDocARevText()),
                             titleLine(params().GetDocBTitle()),
                             revisionLine(params().GetDocBRevText()),
                             empty,
                             empty,
                             localised(IDS_COMPARE_REPORT_SUMMARY)};
  lines.insert(lines.end(), results.begin(), results.end());
  PopulateReportPage(CVeranePage(*this, after, nullptr), 72 * kFixedOne, 720 * kFixedOne, lines);
}

void CVeraneCompareReport::addSummaryNote(StrIDS heading, std::span<const CQSText> results) {
  const CQSText gap = literal("  "), lineBreak = literal("\n");
  CQSText text = localised(heading) + gap + localised(IDS_COMPARE_REPORT_DOCS);
  text += titleLine(params().GetDocATitle()) + revisionLine(params().GetDocARevText()) + lineBreak;
  text += titleLine(params().GetDocBTitle()) + revisionLine(params().GetDocBRevText()) + gap + lineBreak;
  text += localised(IDS_COMPARE_REPORT_SUMMARY);
  for (const CQSText& result : results) text += lineBreak + result;
  comments().addSummary(0, text);
}
