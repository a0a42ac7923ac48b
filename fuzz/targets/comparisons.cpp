// Two documents, one behind the other, are compared in every way. A single one is compared with a plain page.
#include <algorithm>

#include "fuzz/signed_document.h"
#include "host/test/driver.h"
#include "host/viewer/comparison.h"
#include "plugin/compare/report/compare_report.h"
#include "plugin/core/verane.h"
#include "tests/support/document_text.h"

namespace {

using Params = CVeraneCompareParams;

constexpr i32 kMostPages = 8;
constexpr i32 kCoarse = 2;  // pages may be huge

// Null when it is no document.
_t_PDDoc* open(const std::string& file) {
  _t_PDDoc* document = nullptr;
  succeeds([&] { document = hostPDModel_DocOpen(CQSPathName(file.c_str()), nullptr, nullptr, 1); });
  return document;
}

bool isSmall(_t_PDDoc* document) { return document && hostPDModel_DocGetNumPages(document) <= kMostPages; }

i64 countAlerts() {
  return std::ranges::count_if(hostTest_Log(),
                               [](const std::string& line) { return line.starts_with("alert"); });
}

void requireSoundFile(_t_PDDoc* report, const std::string& file) {
  const auto save = [&] {
    hostPDModel_DocSave(report, 0, CQSPathName(file.c_str()), nullptr, nullptr, nullptr);
  };
  if (!succeeds(save)) return;
  _t_PDDoc* const saved = open(file);
  require(saved && hostPDModel_DocGetNumPages(saved) == hostPDModel_DocGetNumPages(report),
          "a saved report opens with all its pages");
  hostPDModel_DocClose(saved);
}

void compare(const Params& params, const Folder& folder) {
  hostTest_Reset();
  host::lastComparison().reset();
  if (!CVeraneCompareReport::Generate(params)) {
    require(countAlerts() == 1, "a failure is told once");
    require(!hostQuenView_GetActiveDoc(), "a failure leaves no window");
    return;
  }
  const host::ComparisonResult result = host::lastComparison().value();
  if (result.isSame && !params.IsTextCompare())
    require(params.GetDocA()->GetNumPages() == params.GetDocB()->GetNumPages(), "the same has as many pages");
  requireSoundFile(result.document, folder.path(params.IsTwoUpReport() ? "report.pdf" : "marked.pdf"));
  hostQuenView_DocClose(hostQuenView_DocFromPDDoc(result.document), 1);
}

// The consolidated report changes the newer document, so there is one, and it comes last.
void compareInEveryWay(_t_PDDoc* older, _t_PDDoc* newer, bool endsWithWords, const Folder& folder) {
  Params params;
  params.SetDocA(gpMain->GetDoc(older), Params::kAsItIs, nullptr, nullptr);
  params.SetDocB(gpMain->GetDoc(newer), Params::kAsItIs, nullptr, nullptr);
  params.SetSensitivity(kCoarse);
  for (const auto type : {Params::kPages, Params::kWordsAndFonts}) {
    params.SetCompareType(type);
    compare(params, folder);
  }
  params.SetCompareType(endsWithWords ? Params::kWords : Params::kPages);
  params.SetCompareReportType(Params::kConsolidated);
  compare(params, folder);
}

}  // namespace

int LLVMFuzzerTestOneInput(const u8* data, size_t size) {
  startPlugins();
  static const Folder folder;
  static const std::string plainPage = pdfOf({{linesOfText({wordsNamed("word")})}});
  const std::string_view input = text(data, size);
  const size_t second = input.find("%PDF-", 1);
  const bool isPair = second != input.npos;
  _t_PDDoc* const older = open(folder.write("older.pdf", isPair ? input.substr(0, second) : plainPage));
  _t_PDDoc* const newer = open(folder.write("newer.pdf", isPair ? input.substr(second) : input));
  if (isSmall(older) && isSmall(newer)) compareInEveryWay(older, newer, size % 2, folder);
  for (_t_PDDoc* document : {older, newer}) hostPDModel_DocClose(document);
  return 0;
}
