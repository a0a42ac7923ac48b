// Damaged and hostile files: whatever opens can be walked, read, drawn, copied and saved, or says why not.
#include <algorithm>

#include "tests/host/documents/fixture.h"

namespace {

class BrokenFiles : public Documents {
 protected:
  // Calls outside codeOf must get through without an error whatever the damage. Drawing and
  // reading words may fail, but only with an error that codeOf catches.
  static void walk(_t_PDDoc* doc) {
    for (const Atom tree : {"Dests"_name, "JavaScript"_name, "EmbeddedFiles"_name, "Templates"_name})
      hostPDModel_NameTreeEnum(
          hostPDModel_DocGetNameTree(doc, tree), [](CosObj, CosObj, void*) -> HostBool { return 1; },
          nullptr);
    _t_PDWordFinder* finder =
        hostPDModel_DocCreateWordFinder(doc, nullptr, nullptr, nullptr, nullptr, 2, nullptr);
    // Ten pages at most, which keeps files with a huge page count from taking too long.
    for (i32 i = 0; i < std::min(hostPDModel_DocGetNumPages(doc), 10); ++i) {
      const Page shown = page(doc, i);
      for (i32 j = 0; j < hostPDModel_PageGetAnnotCount(shown.get()); ++j) {
        _t_QSFixedRect rect;
        hostPDModel_AnnotGetRect(hostPDModel_PageGetAnnot(shown.get(), j), &rect);
      }
      codeOf([&] { Picture(shown.get(), box(0, 0, 300, 300)); });
      i32 words = 0;
      // Both calls share one codeOf, so a list that could not be acquired is not released either.
      codeOf([&] {
        hostPDModel_WordFinderAcquireWordList(finder, i, nullptr, nullptr, nullptr, &words);
        hostPDModel_WordFinderReleaseWordList(finder, i);
      });
    }
    hostPDModel_WordFinderDestroy(finder);
  }
};

TEST_F(BrokenFiles, AreWalkedCopiedAndSaved) {
  int opened = 0;
  for (const auto& entry : std::filesystem::directory_iterator(TEST_FILES "/broken")) {
    SCOPED_TRACE(entry.path().filename());
    Doc doc;
    // Refusing to open is a fair answer to a damaged file, and the test goes on with the next.
    if (codeOf([&] { doc = open(copyOf("broken/" + entry.path().filename().string()), 1); })) continue;
    ++opened;
    walk(doc.get());
    const i32 count = hostPDModel_DocGetNumPages(doc.get());
    const Doc report(hostPDModel_DocCreate());
    // A document may open without pages, and then there is nothing to insert.
    if (count)
      hostPDModel_DocInsertPages(report.get(), -2, doc.get(), 0, count, 0, nullptr, nullptr, nullptr,
                                 nullptr);
    saveAs(report.get(), file("report.pdf"));
    // Even a damaged document must take a new page, be saved and open again with one page more.
    addPage(doc.get(), "0 0 10 10 re f");
    saveAs(doc.get(), file("saved.pdf"));
    EXPECT_EQ(hostPDModel_DocGetNumPages(open(file("saved.pdf")).get()), count + 1);
  }
  // Without this the test would also pass if hardly anything opened.
  EXPECT_GT(opened, 10);
}

}  // namespace
