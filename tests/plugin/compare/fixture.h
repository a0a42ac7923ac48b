// Two small documents that a test writes out, and their comparison.
#pragma once

#include "host/viewer/comparison.h"
#include "plugin/compare/report/compare_report.h"
#include "plugin/model/document/page.h"
#include "tests/plugin/model/fixture.h"
#include "tests/support/document_text.h"
#include "tests/support/shell.h"

#define EXPECT_HAS(text, part) EXPECT_PRED_FORMAT2(testing::IsSubstring, part, text)

// Stands for the dialog of a comparison in idle time.
struct WaitingDialog : CompareProgressDialog {
  std::unique_ptr<CVeraneLongOp> NewProgress() override { return std::make_unique<CVeraneLongOp>(); }
  void ComparisonDidEnd() override { ++ends; }
  int ends = 0;
};

class Comparing : public ModelTest {
 protected:
  using Params = CVeraneCompareParams;
  using Lines = std::vector<std::string>;

  void TearDown() override {
    closeBoth();
    ModelTest::TearDown();
  }

  std::string write(const std::string& name, const DocumentText& text) const {
    std::ofstream(folder_ + "/" + name, std::ios::binary) << pdfOf(text);
    return folder_ + "/" + name;
  }
  void openFiles(const std::string& older, const std::string& newer) {
    closeBoth();
    a = open(older);
    b = open(newer);
  }
  void openBoth(const DocumentText& older, const DocumentText& newer) {
    closeBoth();
    openFiles(write("a.pdf", older), write("b.pdf", newer));
  }
  void closeBoth() {
    while (_t_QVDoc* window = hostQuenView_GetActiveDoc()) hostQuenView_DocClose(window, 1);
    for (_t_PDDoc** document : {&a, &b}) hostPDModel_DocClose(std::exchange(*document, nullptr));
  }

  Params paramsFor(Params::VeraneCompareType type,
                   Params::VeraneCompareReportType report = Params::kSideBySide) const {
    Params params;
    CQSText older, newer, revision;
    older.set("Older");
    newer.set("Newer");
    revision.set("second");
    params.SetDocA(gpMain->GetDoc(a), Params::kAsItIs, older, nullptr);
    params.SetDocB(gpMain->GetDoc(b), Params::kAsItIs, newer, revision);
    params.SetCompareType(type);
    params.SetCompareReportType(report);
    return params;
  }

  // The lines of the summary without their indent; none when there is no result.
  static Lines compare(const Params& params) {
    host::lastComparison().reset();
    CVeraneCompareReport::Generate(params);
    return resultLines();
  }
  static Lines resultLines() {
    Lines lines = host::lastComparison() ? host::lastComparison()->lines : Lines();
    for (std::string& line : lines) line.erase(0, 2);
    return lines;
  }
  static _t_PDDoc* result() { return host::lastComparison().value().document; }

  // Saves the result, which must be a sound file. VERANE_KEEP_REPORTS names a folder for those who want to
  // look.
  std::string saveResult(const std::string& name) const {
    const char* const kept = std::getenv("VERANE_KEEP_REPORTS");
    const std::string path = (kept ? kept : folder_) + "/" + name;
    hostPDModel_DocSave(result(), 0, CQSPathName(path.c_str()), nullptr, nullptr, nullptr);
    EXPECT_HAS(outputOf("qpdf --check " + path), "No syntax or stream encoding errors");
    return path;
  }
  // Pages count from 0.
  static std::string textOn(const std::string& path, int page) {
    const std::string number = std::to_string(page + 1);
    return outputOf("pdftotext -layout -f " + number + " -l " + number + " " + path + " -");
  }
  // All that the page's content streams say.
  static std::string contentsOf(_t_PDDoc* document, i32 page) {
    const CCosObj contents = CCosDict(hostPDModel_PageGetCosObj(CVeranePage(document, page))).get(Contents_K);
    const auto read = [](CCosStream stream) {
      return std::string(restOf(stream.openStream(CCosStream::kDecoded)));
    };
    if (contents.getType() == kCosStream) return read(contents);
    std::string text;
    for (i32 i = 0; i < CCosArray(contents).size(); ++i) text += read(CCosArray(contents).get(i));
    return text;
  }
  // Of the pages that face each other in the report, the first letters: "ab a- -b". On an empty page that is
  // the header.
  static std::string facingPages() {
    std::string pairs;
    for (i32 page = 2; page < hostPDModel_DocGetNumPages(result()); ++page) {
      const std::string contents = contentsOf(result(), page);
      const size_t text = contents.find('(');
      if (page > 2 && page % 2 == 0) pairs += ' ';
      pairs += text == contents.npos ? '-' : contents[text + 1];
    }
    return pairs;
  }
  // One line for each annotation: subtype, left and top in whole points, and its text.
  static Lines commentsOn(_t_PDDoc* document, i32 index) {
    const CVeranePage page(document, index);
    Lines lines;
    for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i) {
      const CCosDict comment = hostPDModel_PageGetAnnot(page, i);
      _t_QSFixedRect rect;
      hostPDModel_AnnotGetRect(comment, &rect);
      lines.push_back(hostCore_AtomGetString(hostPDModel_AnnotGetSubtype(comment)) +
                      (" " + std::to_string(rect.left >> 16) + " " + std::to_string(rect.top >> 16)));
      if (comment.known(Contents_K)) lines.back() += " " + CCosString(comment.get(Contents_K)).stringValue();
    }
    return lines;
  }
  static Lines alerts() {
    Lines shown = hostTest_Log();
    std::erase_if(shown, [](const std::string& line) { return !line.starts_with("alert "); });
    return shown;
  }

  _t_PDDoc *a = nullptr, *b = nullptr;
};
