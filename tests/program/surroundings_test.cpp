// The program where its streams are closed or full, and when it is told to end.
#include "tests/program/fixture.h"

namespace {

class Surroundings : public Program {
 protected:
  Surroundings() {
    setenv("TMPDIR", folder_.c_str(), 1);
    EXPECT_EQ(sign(TEST_FILES "/cairo.pdf signed.pdf").status, 0);
    write(file("script.js"), "this.addAnnot({type: 'Text', page: 0, point: [9, 9]}); Array(9000).join('x')");
  }

  bool hasTemporaryFiles() const { return contains(shell("ls").output, "temporary-"); }
};

}  // namespace

TEST_F(Surroundings, ClosedStreamsLeadIntoNoFile) {
  for (const std::string closed : {"<&- >&-", ">&- 2>&-", "<&- >&- 2>&-"}) {
    std::filesystem::remove(file("out.pdf"));
    EXPECT_EQ(verane("run signed.pdf script.js --save out.pdf " + closed).status, 0) << closed;
    EXPECT_TRUE(bytesIn(file("out.pdf")).starts_with(bytesIn(file("signed.pdf")))) << closed;
  }
}

TEST_F(Surroundings, AResultThatCannotBeWrittenIsAFailure) {
  const struct {
    std::string words;
    int status;
  } cases[] = {{"--help", 1},
               {"sign signed.pdf twice.pdf --identity ada.p12", 1},
               {"verify signed.pdf --trust ada.pem", 1},
               {"compare signed.pdf signed.pdf out.pdf", 2},
               {"run signed.pdf script.js", 1},
               {"run signed.pdf script.js --save out.pdf", 1}};
  for (const auto& [words, status] : cases) {
    SCOPED_TRACE(words);
    const Result result = verane(words + " >/dev/full");
    EXPECT_EQ(result.status, status);
    EXPECT_TRUE(contains(result.errors, "can't be written to standard output")) << result.errors;
    EXPECT_FALSE(std::filesystem::exists(file("out.pdf")) || hasTemporaryFiles());
  }
}
