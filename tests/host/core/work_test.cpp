// What takes longer than its bytes tell, and costs accordingly.
#include "host/core/work.h"

#include <gtest/gtest.h>

#include <functional>

#include "host/api/forms.h"
#include "host/cos/filters.h"
#include "host/cos/rebuild_marks.h"
#include "tests/host/forms/documents.h"

TEST(Work, LeavesNoObjectHalfReadWhereverItFails) {
  std::vector<std::string> objects = kOnePage;
  objects.push_back("<</Length 3>>stream\nabc\nendstream");
  int failures = 0;
  for (bool hasFailed = true; hasFailed; failures += hasFailed) {
    const TestDocument document(objects);
    const auto length = [&] { return hostCos_StreamLength(document.object(4)); };
    host::work = {};
    host::work.spend((i64{1} << 29) - 8 * failures);
    try {
      length();
      hasFailed = false;
    } catch (const HostError&) {
    }
    host::work = {};
    ASSERT_EQ(length(), 3) << failures;
  }
  EXPECT_GT(failures, 9);
}

TEST(Work, CostsWhatItTakes) {
  constexpr int kKeys = 1 << 16, kSearches = 1 << 13, kLetters = 1 << 17;
  std::string entries;
  for (int i = 0; i < kKeys; ++i) entries += "/" + std::to_string(i) + " 0";
  const std::string samples = host::cos::deflate(std::string(1 << 20, 0));
  std::vector<std::string> objects = kOnePage;
  objects[0] = "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]>>>>";
  objects.push_back("<</Subtype/Widget/Rect[0 0 99 99]/T(a)/FT/Tx/Ff 16777216/MaxLen 999999/V(" +
                    std::string(kLetters, 'x') + ")>>");
  objects.push_back("<<" + entries + ">>");
  objects.push_back("<</Filter/FlateDecode/DecodeParms<</Predictor 2/BitsPerComponent 1>>/Length " +
                    std::to_string(samples.size()) + ">>stream\n" + samples + "\nendstream");
  const TestDocument document(objects);

  const std::pair<const char*, std::function<void()>> cases[] = {
      {"a letter in each cell", [&] { hostQuenForm_WidgetDrawValue(document.object(4)); }},
      {"many keys to look through",
       [&] {
         for (int i = 0; i < kSearches; ++i) hostCos_DictKnown(document.object(5), "Missing"_name);
       }},
      {"a file that is searched for objects",
       [] {
         const host::cos::FileBytes file("/proc/self/exe");
         host::cos::eachRebuildMark(file, 0, file.size(), [](const host::cos::RebuildMark&) {});
       }},
      {"eight samples in a byte", [&] { hostCos_StreamOpen(document.object(6), 2); }},
  };
  for (const auto& [what, work] : cases) {
    host::work = {};
    host::work.spend((i64{1} << 29) - (i64{1} << 24));
    EXPECT_THROW(work(), HostError) << what;
    EXPECT_TRUE(host::work.isSpent()) << what;
  }
  host::work = {};
}
