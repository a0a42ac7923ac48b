// Small files that would keep the program busy for long: every command says so soon, and leaves no result.
#include <vector>

#include "tests/program/fixture.h"

namespace {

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
  for (int number = 4; number < 5004; ++number) fields += std::to_string(number) + " 0 R ";
  return formOf(fields, std::vector<std::string>(5000, "<</Length 1>>stream\nxx"));
}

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
      for (size_t at; (at = words.find("IN")) != words.npos;) words.replace(at, 2, name);
      SCOPED_TRACE(words);
      const Result result = verane(words);
      EXPECT_EQ(result.status, status);
      EXPECT_EQ(result.output, "");
      EXPECT_TRUE(contains(result.errors, "can't be checked: it takes too much work to read"))
          << result.errors;
      EXPECT_FALSE(std::filesystem::exists(file("out.pdf")));
    }
  }
}
