// Scripts compare documents.
#include "host/test/script_driver.h"
#include "plugin/compare/commands/compare_members.h"
#include "tests/plugin/compare/fixture.h"

namespace {

// Scripts run on document a, which is null until a test opens it. Each script is preceded by
// names_, the declarations of the file paths.
class ComparisonMembers : public Comparing {
 protected:
  // Three files, whose paths scripts find under these names.
  void SetUp() override {
    // Goes first, as write() needs the folder.
    Comparing::SetUp();
    const std::string words = linesOfText({"one two"});
    const std::pair<const char*, std::string> files[] = {
        {"older", words}, {"copy", words}, {"newer", linesOfText({"one three"})}};
    // Adds a declaration such as var older = '<folder>/older'; for each file. The path stands in
    // single quotes, so it must not contain one.
    for (const auto& [name, content] : files)
      names_ += "var " + std::string(name) + " = '" + write(name, {{content}}) + "';";
  }
  // The members that no script has otherwise.
  static void offerOthers() {
    // Puts the methods on Doc, so that a script reaches them through this, the document it runs
    // on.
    const auto add = [](_s_JVContextRec*, _s_JVObjectRec* object) {
      hostJV_ObjectSetPreciseCallProc(object, "opened", method<CompareOpenedDocuments>);
      hostJV_ObjectSetPreciseCallProc(object, "bitmaps", method<CompareDocBitmaps>);
      hostJV_ObjectSetPreciseCallProc(object, "identical", method<AreDocsIdentical>);
      hostJV_ObjectSetPreciseCallProc(object, "hash", method<CompareSelectiveHash>);
    };
    hostJV_RegisterClientObject(add, "Doc", nullptr);
  }
  // Returns the script's answer or its error as text. The type and name tell in which event it
  // runs: the default is accepted, while "Doc" and "Open" make the comparing methods fail with
  // error 11.
  std::string run(const std::string& script, const char* type = "Console", const char* name = "Exec") const {
    host::lastComparison().reset();
    std::string result;
    hostTest_RunScript(type, name, a, (names_ + script).c_str(), &result);
    return result;
  }
  // How often the process has that file open.
  int countOpen(const std::string& name) const {
    int count = 0;
    std::error_code gone;
    // Each entry is a link to an open file. A descriptor may vanish during the walk; read_symlink
    // then sets the error code instead of throwing, and returns an empty path, which doesn't
    // count.
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd"))
      count += std::filesystem::read_symlink(entry, gone) == folder_ + "/" + name;
    return count;
  }

 private:
  std::string names_;
};

TEST_F(ComparisonMembers, AnswerTheReportOnTheTextOfTwoFiles) {
  for (const std::string object : {"App", "Security"}) {
    EXPECT_EQ(run("typeof " + object + ".compareDocuments(Feat, older, newer).getField"), "function");
    // "two" became "three", so one word was added.
    EXPECT_EQ(resultLines().at(0), "1 word(s) added");
  }
  EXPECT_HAS(textOn(saveResult("script.pdf"), 0), "document B");
  EXPECT_EQ(run("typeof App.CompareDocBitmaps"), "undefined");
}

TEST_F(ComparisonMembers, RefuseAndKeepNoFileOpen) {
  EXPECT_HAS(run("App.compareDocuments()", "Doc", "Open"), "11");
  // The arguments, and how the error must begin; the rest of the message isn't compared.
  // /proc/self/exe exists but is no PDF, which tells a file that can't be opened from one that
  // isn't found.
  const std::pair<const char*, std::string> cases[] = {
      {"{a: 1}, older, newer", "1: Feat"},
      {"Feat, older", "1: docB"},
      {"Feat, older, older + 'x'", "12: File not Found: /"},
      {"Feat, '/proc/self/exe', newer", "12: /proc/self/exe can't be opened"},
      {"Feat, '', newer", "12: File not Found"}};
  for (const auto& [arguments, error] : cases)
    EXPECT_EQ(run(std::string("App.compareDocuments(") + arguments + ")").substr(0, error.size()), error);
  // Some cases fail with older as a good first file, so it must have been closed again on the way
  // out.
  EXPECT_EQ(countOpen("older"), 0);
}

TEST_F(ComparisonMembers, ThatStandOnNoObjectWorkToo) {
  offerOthers();
  // A document has to be open to serve as this. Its page has a filled square but no words, so
  // comparing it with itself finds identical text.
  openBoth({{"0 0 9 9 re f"}}, {});
  // Script, answer and summary. The summary is empty where a method refuses or just answers true
  // or false. -3e9 lies below the range of a 32-bit integer and must still be accepted.
  const std::tuple<const char*, const char*, Lines> cases[] = {
      {"typeof this.opened(Feat, this, this)", "object", {"Text is identical"}},
      {"this.opened(Feat, this)", "1: Doc must be a document", {}},
      {"this.opened(Feat, App, this)", "1: Doc must be a document", {}},
      {"typeof this.bitmaps(Feat, older, newer, 2)", "object", {"1 page(s) differ"}},
      {"this.identical(Feat, older, copy, 7)", "true", {}},
      {"this.identical(Feat, older, newer, -3e9)", "false", {}},
      {"this.hash(older, copy)", "true", {}},
      {"this.hash(older, newer)", "false", {}},
      {"this.hash(older, 'none')", "12: File not Found: none", {}}};
  for (const auto& [script, answer, lines] : cases) {
    EXPECT_EQ(run(script), answer) << script;
    EXPECT_EQ(resultLines(), lines) << script;
    // Runs last, because run() discards the result that the line above reads.
    EXPECT_HAS(run(script, "Doc", "Open"), "11");
  }
  EXPECT_EQ(countOpen("older") + countOpen("newer"), 0);
}

}  // namespace
