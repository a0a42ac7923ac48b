// What takes longer than its bytes tell, and costs accordingly.
#include "host/core/work.h"

#include <gtest/gtest.h>

#include <csignal>
#include <functional>

#include "host/api/forms.h"
#include "host/cos/filters.h"
#include "host/cos/rebuild_marks.h"
#include "host/documents/pages.h"
#include "host/forms/fields.h"
#include "tests/host/forms/documents.h"
#include "tests/support/document_text.h"

static void leave(i64 bytes) {
  host::work = {};
  host::work.spend((i64{1} << 29) - bytes);
}

TEST(Work, LeavesNoObjectHalfReadWhereverItFails) {
  std::vector<std::string> objects = kOnePage;
  objects.push_back("<</Length 3>>stream\nabc\nendstream");
  int failures = 0;
  for (bool hasFailed = true; hasFailed; failures += hasFailed) {
    const TestDocument document(objects);
    const auto length = [&] { return hostCos_StreamLength(document.object(4)); };
    leave(8 * failures);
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
  // 4096 pixels wide and high.
  const std::string picture =
      "FF4FFF51002900000000100000001000000000000000000000001000000010000000000000000000000107"
      "0101FF52000C00000001000004040001FF5C00044040FF90000A0000000000120001FF93C1F20107FFD9>";
  objects.push_back("<</Filter[/ASCIIHexDecode/JPXDecode]/Length " + std::to_string(picture.size()) +
                    ">>stream\n" + picture + "\nendstream");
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
      {"a large picture in few bytes", [&] { hostCos_StreamOpen(document.object(7), 5); }},
  };
  for (const auto& [what, work] : cases) {
    leave(i64{1} << 24);
    EXPECT_THROW(work(), HostError) << what;
    EXPECT_TRUE(host::work.isSpent()) << what;
  }
  host::work = {};
}

// As scans in colour do, on a busy machine.
TEST(Work, LeavesAPageTimeToBeDrawn) {
  leave(1 << 10);
  {
    const host::TimedWork timed;
    const std::clock_t end = std::clock() + CLOCKS_PER_SEC / 2;
    while (std::clock() < end) continue;
  }
  EXPECT_FALSE(host::work.isSpent());
  host::work = {};
}

// The form is read once, not again for each field that goes.
TEST(Work, OfRemovingFieldsGrowsWithTheirNumber) {
  constexpr int kFields = 1000;
  std::string all;
  std::vector<std::string> objects = kOnePage;
  for (int i = 0; i < kFields; ++i) {
    all += std::to_string(i + 4) + " 0 R ";
    objects.push_back("<</Subtype/Widget/FT/Tx/T(" + std::to_string(i) + ")>>");
  }
  objects[0] = "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[" + all + "]>>>>";
  objects[2] = "<</Type/Page/Parent 2 0 R/Annots[" + all + "]>>";
  const std::pair<const char*, void (*)(_t_PDDoc*)> ways[] = {
      {"by name",
       [](_t_PDDoc* document) {
         for (int i = 0; i < kFields; ++i) host::removeField(document, std::to_string(i));
       }},
      {"with their page's annotations",
       [](_t_PDDoc* document) {
         const host::OwnedPage page(hostPDModel_DocAcquirePage(document, 0));
         for (int i = kFields; i-- > 0;) hostPDModel_PageRemoveAnnot(page.get(), i);
       }},
  };
  for (const auto& [way, removeAll] : ways) {
    SCOPED_TRACE(way);
    const TestDocument document(objects);
    leave(i64{1} << 24);
    EXPECT_NO_THROW(removeAll(document));
    host::work = {};
    EXPECT_TRUE(host::fieldsOf(document).empty());
  }
}

TEST(Work, EndsTheProgramWhenDrawingTakesTooLong) {
  const TestDocument endless(objectsOf(endlessDrawing()));
  const host::OwnedPage page(hostPDModel_DocAcquirePage(endless, 0));
  leave(i64{1} << 24);
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"pixels",
       [&] {
         const _t_QSFixedRect corner{.left = 0, .top = 1 << 16, .right = 1 << 16, .bottom = 0};
         u16 pixel;
         hostPDModel_PageDrawToPixels(page.get(), &corner, 72, &pixel, 1, 1);
       }},
      {"words", [&] { endless.words(0); }},
      {"marks",
       [&] {
         _t_QSFixedRect marks;
         hostPDModel_PageGetContentsBBox(page.get(), &marks);
       }},
  };
  for (const auto& [what, read] : cases) EXPECT_EXIT(read(), testing::KilledBySignal(SIGPROF), "") << what;
}
