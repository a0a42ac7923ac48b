// Small files that would keep the program busy for long: every command says so soon, and leaves no result.
#include <vector>

#include "tests/program/fixture.h"

namespace {

// The objects in more are numbered from 4, behind the three made here, and fields has to refer to
// them by these numbers.
std::string formOf(const std::string& fields, const std::vector<std::string>& more) {
  std::vector<std::string> objects{"<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[" + fields + "]>>>>",
                                   "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                                   "<</Type/Page/Parent 2 0 R/MediaBox[0 0 99 99]>>"};
  objects.insert(objects.end(), more.begin(), more.end());
  return pdfOf("1.7", objects);
}

// Each is looked for up to the end of the file.
std::string streamsWithoutEnd() {
  std::string fields;
  // The numbers 4 to 5003 match the 5000 objects below. Each of these claims a length of 1 but
  // holds two bytes and no endstream, so the search for its end runs through the rest of the file,
  // 5000 times over.
  for (int number = 4; number < 5004; ++number) fields += std::to_string(number) + " 0 R ";
  return formOf(fields, std::vector<std::string>(5000, "<</Length 1>>stream\nxx"));
}

// The child's full name is made of both parts: 5000 letters, a dot and y, so 5002 characters.
std::string longName() {
  return formOf("4 0 R",
                {"<</FT/Sig/T(" + std::string(5000, 'x') + ")/Kids[5 0 R]>>", "<</T(y)/Parent 4 0 R>>"});
}

}  // namespace

TEST_F(Program, RefusesWhatTakesTooMuchWork) {
  write(file("streams.pdf"), streamsWithoutEnd());
  write(file("name.pdf"), longName());
  write(file("script.js"), "this.numFields");
  const std::pair<std::string, int> commands[] = {{"verify IN", 1},
                                                  {"sign IN out.pdf --identity ada.p12", 1},
                                                  {"compare IN IN out.pdf", 2},
                                                  {"run IN script.js --save out.pdf", 1}};
  for (const std::string name : {"streams.pdf", "name.pdf"}) {
    for (auto [words, status] : commands) {
      // Both places in the words of compare are filled. The loop ends because neither file name
      // contains IN. The words are a copy, so the next file finds IN there again.
      for (size_t at; (at = words.find("IN")) != words.npos;) words.replace(at, 2, name);
      SCOPED_TRACE(words);
      const Result result = verane(words);
      EXPECT_EQ(result.status, status);
      EXPECT_EQ(result.output, "");
      EXPECT_TRUE(contains(result.errors, "It takes too much work to ")) << result.errors;
      EXPECT_FALSE(std::filesystem::exists(file("out.pdf")));
    }
  }
}

// The name around each might be that of a signature's range. One megabyte took 13 seconds.
TEST_F(Program, ReadsMegabytesOfEscapesAtOnce) {
  // This makes 8,388,608 signs in a string that nothing refers to. At 13 seconds for a megabyte
  // they would take 104, far beyond the 20 seconds of processor time allowed below, after which
  // the system ends the program and the message is missing.
  write(file("escapes.pdf"), formOf("", {"(" + std::string(8 << 20, '#') + ")"}));
  EXPECT_EQ(shell("ulimit -t 20 && " + std::string(kVerane) + " verify escapes.pdf").errors,
            "verane: escapes.pdf has no signatures.\n");
}

// Each is looked up once, and not searched for among all the others.
TEST_F(Program, ListsThousandsOfComments) {
  constexpr int kComments = 2500;
  // The page is left empty for now, as its list of comments is put together below. It has to be
  // third to be object 3, and comment i becomes object i + 4.
  std::vector<std::string> objects{"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                                   ""};
  std::string all;
  for (int i = 0; i < kComments; ++i) {
    const std::string number = std::to_string(i);
    all += std::to_string(i + 4) + " 0 R ";
    objects.push_back("<</Type/Annot/Subtype/Text/F 4/Rect[" + number + " 0 9999 9]/NM(old" + number + ")>>");
  }
  objects[2] = "<</Type/Page/Parent 2 0 R/Annots[" + all + "]>>";
  write(file("comments.pdf"), pdfOf("1.7", objects));
  ASSERT_EQ(sign("comments.pdf signed.pdf").status, 0);
  {
    const Doc document = open(file("signed.pdf"));
    const Page page(hostPDModel_DocAcquirePage(document.get(), 0));
    _t_CosDoc* const cos = hostPDModel_DocGetCosDoc(document.get());
    for (int i = 0; i < kComments; ++i) {
      const _t_QSFixedRect rect = box(i, 50, 9999, 59);
      // Each signed comment moves and a new one with a name of its own is added, so there are 2500
      // changes of either kind to tell apart.
      hostPDModel_AnnotSetRect(hostPDModel_PageGetAnnot(page.get(), i), &rect);
      const std::string name = "new" + std::to_string(i);
      hostCos_DictPut(hostPDModel_PageCreateAnnot(page.get(), -2, "Text"_name, &rect), "NM"_name,
                      hostCos_NewString(cos, 0, name.data(), static_cast<i32>(name.size())));
    }
    save(document.get());
  }
  const Result result = verify("signed.pdf");
  EXPECT_EQ(result.errors, "");
  EXPECT_TRUE(contains(result.output, "signed by Ada Lovelace") && contains(result.output, "2500"))
      << result.output;
}
