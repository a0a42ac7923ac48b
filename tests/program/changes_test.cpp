// What `verane verify` says about the updates that follow a signature.
#include <sys/wait.h>

#include <cstdlib>
#include <sstream>

#include "tests/host/documents/fixture.h"
#include "tests/support/certificates.h"
#include "tests/support/later_updates.h"
#include "tests/support/odd_bytes.h"
#include "tests/support/what_is_odd.h"

namespace {

using namespace signed_form;

// Signs a handmade form, appends updates to it and compares what the program prints and returns
// with what is expected. formWith() makes the signed form, withUpdate() appends one named change,
// and verify() writes the bytes to form.pdf, runs the program there and sorts its output into a
// Report. One suite goes through a table of updates after an ordinary signature, and the tests
// after it deal with certifications, locks, odd bytes and several signatures. verify() overwrites
// form.pdf and output.txt, so whoever reads them sees the latest call.
constexpr char kOnlyThen[] = "valid for revision 1 only: the document now differs from what was signed";

// Owns the authority and the signer. The authority's certificate is written to authority.pem,
// which verify() trusts unless told otherwise.
class Changes : public Documents {
 protected:
  // `line` is the whole line that starts with "signed: ", and `below` joins the indented lines
  // under it with "; ".
  struct Report {
    int status = -1;
    std::string line, below;  // of the field "signed"
  };

  Changes() {
    authority.writeCertificate(file("authority.pem"));
    // Reading the system's authorities would take most of the time.
    setenv("SSL_CERT_FILE", "/dev/null", 1);
  }

  // `spare` becomes the content of an extra object that the signature or the catalog can refer to.
  HandMadePdf formWith(const std::string& inSignature = "", const std::string& inCatalog = "",
                       const std::string& spare = "null") const {
    return make([this](const std::string& bytes) { return ada.sign(bytes); },
                {inSignature, inCatalog, spare});
  }

  // Other options replace the default ones, so an empty string means that nobody is trusted.
  Report verify(const std::string& bytes, const std::string& options = "--trust authority.pem") const {
    write(file("form.pdf"), bytes);
    const std::string command =
        "cd " + folder_ + " && " BUILD_FOLDER "/verane verify form.pdf >output.txt 2>errors.txt " + options;
    Report report;
    // system() returns a wait status, from which the exit code has to be taken.
    report.status = WEXITSTATUS(std::system(command.c_str()));
    std::istringstream output(bytesIn(file("output.txt")));
    while (std::getline(output, report.line) && !report.line.starts_with("signed: ")) continue;
    // Stops at the first line that isn't indented, so the lines of the next signature stay out. "
    // Fields filled in: name" and "  Signatures added: free" become "Fields filled in: name;
    // Signatures added: free".
    for (std::string line; std::getline(output, line) && line.starts_with("  ");)
      report.below += (report.below.empty() ? "" : "; ") + line.substr(2);
    return report;
  }

  // Must stay before `ada`, since members are initialised in the order of their declaration and
  // she is issued by it.
  const Authority authority{"Test Authority"};
  const Holder ada = authority.issue({});
};

class AfterAnOrdinarySignature : public Changes, public testing::WithParamInterface<LaterUpdates> {};

TEST_P(AfterAnOrdinarySignature, TheyAreListed) {
  const HandMadePdf form = formWith();
  for (const LaterUpdate& update : GetParam().updates) {
    SCOPED_TRACE(update.what);
    const Report report = verify(withUpdate(form, update.what));
    EXPECT_EQ(report.status, update.exitStatus) << report.line;
    EXPECT_EQ(report.below, update.lines);
    // Opens the file that verify() has just written, so it must come after that call.
    const Doc doc = open(file("form.pdf"), 1);
    // Ties the program's verdict to a separate check: if that finds anything odd behind the first
    // revision, the line must say that it can't be checked.
    const bool isOdd = !whatIsOdd(hostPDModel_DocGetCosDoc(doc.get()), form.firstEnd()).empty();
    EXPECT_TRUE(report.line.starts_with(isOdd ? "signed: can't be checked" : "signed: valid, "))
        << report.line;
    // Beside a later signature that isn't valid, only the lines tell whether more was done than signing.
    const bool isChanged = update.exitStatus == 3 ||
                           std::string_view(update.lines).find("Fields changed") != std::string_view::npos;
    EXPECT_EQ(report.line.ends_with(kOnlyThen), isChanged) << report.line;
  }
}

INSTANTIATE_TEST_SUITE_P(Updates, AfterAnOrdinarySignature, testing::ValuesIn(laterUpdates()),
                         testing::PrintToStringParamName());

TEST_F(Changes, AreJudgedByTheCertificationOrLock) {
  // A certification needs both parts: the transform in the signature and the catalog's /Perms that
  // points to it.
  const auto certified = [&](int level) {
    return formWith(
        "/Reference[<</TransformMethod/DocMDP/TransformParams<</P " + std::to_string(level) + ">>>>]",
        "/Perms<</DocMDP" + ref(kSignature) + ">>");
  };
  const HandMadePdf frozen = certified(1), forms = certified(2), comments = certified(3);
  // Locks just "total" and "unplaced". Other fields may be filled in without breaking the
  // signature.
  const HandMadePdf locked = formWith(
      "/Reference[<</TransformMethod/FieldMDP/TransformParams<</Action/Include/"
      "Fields[(total)(unplaced)]>>>>]");
  // `verdict` is how the line begins and `status` what the program returns. One doesn't follow
  // from the other: a time stamp after a frozen certification reads "valid" and still returns 1.
  const struct {
    const HandMadePdf& form;
    const char *update, *verdict;
    int status;
  } cases[] = {
      {frozen, "validation data", "valid", 0},
      {frozen, "a time stamp", "valid", 1},
      {frozen, "a time stamp without a type", "valid", 1},
      {frozen, "filled in", "INVALID", 1},
      {forms, "filled in with a new font, the old appearance freed", "valid", 0},
      {forms, "a free field signed", "valid", 0},
      {forms, "an invisible signature", "valid", 0},
      {forms, "a page spawned", "valid", 0},
      {forms, "a visible signature", "INVALID", 1},
      {forms, "a comment added", "INVALID", 1},
      {forms, "objects without cross-references", "can't be checked", 1},
      {forms, "an object that isn't where it should be", "can't be checked", 1},
      {forms, "a field filled in, then emptied", "valid", 0},
      {forms, "a comment taken back", "can't be checked", 1},
      {comments, "a comment removed and freed", "valid", 0},
      {comments, "a comment taken back", "valid", 0},
      {comments, "a hidden section chained in", "can't be checked", 1},
      {locked, "filled in", "valid", 0},
      {locked, "a comment added", "valid", 3},
      {locked, "a comment taken back", "valid", 3},
      {locked, "a locked field filled in for a time", "can't be checked", 1},
      {locked, "a locked field redrawn", "INVALID", 1},
      {locked, "one without a widget filled in", "INVALID", 1},
  };
  for (const auto& [form, update, verdict, status] : cases) {
    const Report report = verify(withUpdate(form, update));
    // The comma closes the verdict, so that a longer wording can't pass for it.
    EXPECT_TRUE(report.line.starts_with("signed: " + std::string(verdict) + ", "))
        << update << ": " << report.line;
    EXPECT_EQ(report.status, status) << update;
    EXPECT_NE(report.below, "") << update;
  }
}

TEST_F(Changes, CannotBeToldBehindOddBytes) {
  const std::string certifies = "/Reference[<</TransformMethod/DocMDP>>]";
  const std::string locks = "/Reference[<</TransformMethod/FieldMDP/TransformParams<</Action/All>>>>]";
  // The same odd bytes are tried with no restriction, with a certification that names no level and
  // with a lock on all fields. None of them may lead to a firmer verdict than "can't be checked".
  const OddBytes& odd = oddBytes("a key repeated");
  for (const std::string& entries : {std::string(), certifies, locks}) {
    const Report report =
        verify(odd.make([this](const std::string& bytes) { return ada.sign(bytes); }, entries).bytes());
    EXPECT_EQ(report.status, 1);
    EXPECT_TRUE(report.line.starts_with("signed: can't be checked") &&
                report.line.ends_with("can't be judged, since " + std::string(odd.reason) + "."))
        << report.line;
  }
}

// White space behind the end mark that the signature covers belongs to revision 1. Were it taken
// for an update, the count would not be 2 or the status not 0.
TEST_F(Changes, CountFromBehindSignedWhiteSpace) {
  const OddBytes& spaced = oddBytes("signed with white space behind the mark");
  const Report report =
      verify(spaced.make([this](const std::string& bytes) { return ada.sign(bytes); }).bytes());
  EXPECT_TRUE(report.status == 0 && report.line.find("revision 1 of 2") != std::string::npos) << report.line;
}

TEST_F(Changes, ByOtherProgramsAreNoFalseAlarm) {
  const std::string folder = TEST_FILES "/updated/";
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    // signers.pem lies in the same folder and is no document.
    if (entry.path().extension() != ".pdf") continue;
    EXPECT_EQ(verify(bytesIn(entry.path()), "--trust " + folder + "signers.pem").status, 0)
        << entry.path() << bytesIn(file("output.txt"));
  }
}

// A change that fits no kind with a name of its own must still be listed as "other". Otherwise the
// verdict would stand there without any reason below it.
TEST_F(Changes, AreNeverNothingBelowABrokenCertification) {
  const HandMadePdf frozen = formWith("/Reference[<</TransformMethod/DocMDP/TransformParams<</P 1>>>>]",
                                      "/Perms<</DocMDP" + ref(kSignature) + ">>");
  const Report report = verify(withUpdate(frozen, "marked as tagged"));
  EXPECT_EQ(report.status, 1);
  EXPECT_EQ(report.below, "Document changes: other");
}

TEST_F(Changes, CannotTakeBackWhatTheAuthorForbade) {
  // Each pair puts one part of the restriction into the spare object: the level, the method's
  // name, the whole list or the lock's action. The second half is what this object holds when
  // signed.
  const std::pair<std::string, std::string> ways[] = {
      {"[<</TransformMethod/DocMDP/TransformParams<</P" + ref(kSpare) + ">>>>]", "1"},
      {"[<</TransformMethod" + ref(kSpare) + "/TransformParams<</P 1>>>>]", "/DocMDP"},
      {ref(kSpare), "[<</TransformMethod/DocMDP/TransformParams<</P 1>>>>]"},
      {"[<</TransformMethod/FieldMDP/TransformParams<</P 1/Action" + ref(kSpare) + ">>>>]", "/All"},
  };
  for (const auto& [references, spare] : ways) {
    SCOPED_TRACE(references);
    const HandMadePdf form = formWith("/Reference" + references, "", spare);
    // The untouched form has to pass first, or a failure further down would prove nothing about
    // the forging.
    EXPECT_EQ(verify(form.bytes()).status, 0);
    // The spare object is set to 0, to null or freed, each time on a fresh copy. The field filled
    // in afterwards must be judged by the signed value of the object, so the signature becomes
    // invalid in all three cases.
    for (HandMadePdf forged : {HandMadePdf(form).put(kSpare, "0"), HandMadePdf(form).put(kSpare, "null"),
                               HandMadePdf(form).free(kSpare)}) {
      const Report report = verify(withUpdate(forged, "filled in"));
      EXPECT_TRUE(report.status == 1 && report.line.starts_with("signed: INVALID")) << report.line;
    }
  }
}

TEST_F(Changes, CountANoteAndItsWindowOnce) {
  HandMadePdf form = formWith();
  // Adds the note and its window to the page and signs the free field in the same revision, so
  // that both are there before the second signature.
  form.edit(kPage, "]>>", ref(kNew) + ref(kNew + 1) + "]>>").add(kFree, "/V" + ref(kNew + 2)).sign(kNew + 2);
  form.put(kNew, "<</Subtype/Text/Rect[0 0 9 9]/Popup" + ref(kNew + 1) + ">>");
  form.put(kNew + 1, "<</Subtype/Popup/Rect[0 0 99 99]/Parent" + ref(kNew) + ">>").endRevision();
  // poppler gives the number of a removed comment to the next one.
  const std::string number = std::to_string(kNew);
  // The page now names the old number with generation 1, and the window is gone.
  form.edit(kPage, ref(kNew) + ref(kNew + 1), ' ' + number + " 1 R").free(kNew + 1);
  // A square takes over the note's number. put() writes generation 0, so the header is changed
  // afterwards, here and in the table below, by text of the same length, which keeps the offsets
  // right.
  form.put(kNew, "<</Subtype/Square/Rect[0 0 9 9]>>").spoil(number + " 0 obj", number + " 1 obj");
  verify(form.spoil("00000 n", "00001 n").bytes());
  // Read from the output, since a Report covers only the field "signed" and these lines stand
  // below the second signature. The square is the one added, and the note with its window is the
  // one removed.
  EXPECT_TRUE(bytesIn(file("output.txt")).ends_with("\n  1 comment added\n  1 comment removed\n"))
      << bytesIn(file("output.txt"));
}

TEST_F(Changes, CountForEachSignatureByItself) {
  HandMadePdf form = formWith();
  // The second signature becomes an update to the first one, and the field filled in later is one
  // more.
  form.add(kFree, "/V" + ref(kNew)).sign(kNew).endRevision();
  EXPECT_EQ(verify(withUpdate(form, "filled in")).below, "Fields filled in: name; Signatures added: free");

  // The later signer may not want the earlier one gone.
  form.edit(kSigned, "/V" + ref(kSignature), "").endRevision();
  EXPECT_EQ(verify(form.bytes()).status, 3);
  EXPECT_NE(bytesIn(file("output.txt")).find("\n  Fields changed: signed\n"), std::string::npos);

  // With no trusted authority the signer is unknown, but the line must still say that the document
  // differs.
  const Report stranger = verify(withUpdate(formWith(), "content"), "");
  EXPECT_EQ(stranger.status, 1);
  EXPECT_TRUE(stranger.line.starts_with("signed: signer not trusted") &&
              stranger.line.ends_with(". The document now differs from what was signed"))
      << stranger.line;
}

}  // namespace
