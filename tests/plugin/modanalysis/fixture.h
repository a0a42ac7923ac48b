// The signed form with a hand-made update, open in the host. The analysis looks at no signature's bytes.
#pragma once

#include "plugin/modanalysis/analysis_context.h"
#include "tests/plugin/model/fixture.h"
#include "tests/support/later_updates.h"

using Pdf = HandMadePdf&;

class AnalysisTest : public ModelTest {
 protected:
  void TearDown() override {
    if (document) hostPDModel_DocRelease(document);
    ModelTest::TearDown();
  }

  void load(const std::string& bytes) {
    if (document) hostPDModel_DocRelease(document);
    const std::string path = folder_ + "/form.pdf";
    std::ofstream(path, std::ios::binary) << bytes;
    document = hostPDModel_DocOpen(CQSPathName(path.c_str()), nullptr, nullptr, 1);
  }

  // At the three levels and under the lock, as the table of updates has them.
  std::string verdictsSince(size_t signedEnd) const {
    const auto signOf = [](CVeraneDocModAnalysisContext&& analysis) {
      return "+-?"[static_cast<int>(analysis.DoModAnalysis())];
    };
    const auto end = static_cast<i64>(signedEnd);
    std::string verdicts;
    for (const VRMDPType level : {kMDPNoChanges, kMDPFillAndSign, kMDPComments})
      verdicts += signOf({document, end, level, ModAnalysisType::kDocMDP});
    miSet<CQSText> locked;
    for (const char* name : signed_form::kLockedFields) {
      CQSText text;
      text.set(name);
      locked.insert(text);
    }
    return verdicts + signOf({document, end, locked, ModAnalysisType::kFieldMDP});
  }

  // Of an update to the signed form, and what must stand in that beforehand.
  std::string verdictsOn(const std::function<void(Pdf)>& prepare, const std::function<void(Pdf)>& update) {
    HandMadePdf pdf = form;
    if (prepare) prepare(pdf);
    const size_t end = pdf.endRevision().bytes().size();
    update(pdf);
    load(pdf.endRevision().bytes());
    return verdictsSince(end);
  }

  HandMadePdf form = signed_form::make([](const std::string&) { return "signature"; });
  _t_PDDoc* document = nullptr;
};
