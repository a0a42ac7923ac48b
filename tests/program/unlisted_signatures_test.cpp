// Signatures whose field only stands on its page. So poppler leaves them in a form that isn't an object by
// itself, as those of LibreOffice.
#include <functional>

#include "tests/program/fixture.h"
#include "tests/support/certificates.h"
#include "tests/support/hand_made.h"

namespace {

// The strings below write some of these numbers out, as "4 0 R" for kName, so the values have to
// stay. kFirst is 5 and kSecond 7, because the signature of a field takes the number after it, 6
// and 8.
enum Object { kCatalog = 1, kPages, kPage, kName, kFirst, kSecond = kFirst + 2 };

// The blank in front separates it from what it follows: "/V" + ref(6) is "/V 6 0 R".
std::string ref(int number) { return " " + std::to_string(number) + " 0 R"; }

class UnlistedSignatures : public Program {
 protected:
  UnlistedSignatures() { authority_.writeCertificate(file("authority.pem")); }

  // The form lists nothing but the text field, and the static sign leaves it at that. The signer
  // points to this fixture, so the document must not outlive it.
  HandMadePdf formOf(
      const std::string& inCatalog = "/AcroForm<</Fields[4 0 R]/NeedAppearances true>>") const {
    HandMadePdf pdf([this](const std::string& bytes) { return grace_.sign(bytes); });
    pdf.put(kCatalog, "<</Type/Catalog/Pages 2 0 R" + inCatalog + ">>")
        .put(kPages, "<</Type/Pages/Kids[3 0 R]/Count 1/MediaBox[0 0 200 200]>>")
        .put(kPage, "<</Type/Page/Parent 2 0 R/Annots[4 0 R]>>")
        .put(kName, "<</Type/Annot/Subtype/Widget/FT/Tx/T(name)/Rect[10 10 90 30]>>");
    return pdf.endRevision();
  }
  // As poppler does. It writes the catalog anew, too, but not what it has added to the form.
  static void sign(HandMadePdf& pdf, int field, const std::string& name) {
    pdf.edit(kPage, "]", ref(field) + "]").add(kCatalog, "");
    pdf.put(field, "<</Type/Annot/Subtype/Widget/FT/Sig/T(" + name + ")/Rect[0 0 0 0]/F 148/P" + ref(kPage) +
                       "/V" + ref(field + 1) + ">>");
    pdf.sign(field + 1).endRevision();
  }

  // "first second: 0", when these are valid and that is the exit status.
  std::string validIn(const std::string& name) const {
    const Result result = verane("verify " + name + " --trust authority.pem --trust ada.pem");
    // The part of a line before the colon is the name, and names keep the order of the output.
    // Without a valid signature the answer begins with the colon, as in ": 1".
    std::istringstream lines(result.output);
    std::string found;
    for (std::string line; std::getline(lines, line);)
      if (const size_t end = line.find(": valid, signed by "); end != line.npos)
        found += (found.empty() ? "" : " ") + line.substr(0, end);
    return found + ": " + std::to_string(result.status);
  }
  std::string run(const std::string& script) const {
    write(file("script.js"), script);
    const Result result = verane("run form.pdf script.js --save changed.pdf --replace");
    return result.output + result.errors;
  }

  static std::string removed(const std::string& name) {
    return "The script has removed the signature in the field " + name + ".\n";
  }

  using Program::sign;

 private:
  // This has to stand before grace_, which it issues, since members are made in the order of their
  // declaration.
  const Authority authority_{"Test Authority"};
  const Holder grace_ = authority_.issue({.name = "Grace Hopper"});
};

}  // namespace

TEST_F(UnlistedSignatures, AreFoundAndStayValid) {
  for (const std::string& form :
       {std::string("/AcroForm<</Fields[4 0 R]/NeedAppearances true>>"), std::string()}) {
    SCOPED_TRACE(form);
    HandMadePdf pdf = formOf(form);
    sign(pdf, kFirst, "Signature1");
    write(file("form.pdf"), pdf.bytes());
    EXPECT_EQ(validIn("form.pdf"), "Signature1: 0");
    sign(pdf, kSecond, "second");
    write(file("form.pdf"), pdf.bytes());
    EXPECT_EQ(validIn("form.pdf"), "Signature1 second: 0");

    ASSERT_EQ(sign("form.pdf again.pdf").errors, "");
    ASSERT_EQ(sign("again.pdf again.pdf").errors, "");
    // The new signatures avoid the name Signature1, though the form doesn't list it, and they are
    // named before the two that only stand on the page.
    EXPECT_EQ(validIn("again.pdf"), "Signature2 Signature3 Signature1 second: 0");
    const Result comparing =
        verane("compare form.pdf again.pdf report.pdf --replace --a-at second --b-at Signature1");
    EXPECT_EQ(comparing.status, 0) << comparing.errors;
    // A certification has to be the first signature, so the unlisted ones must be counted here.
    const Result certifying = sign("form.pdf certified.pdf --certify forms");
    EXPECT_TRUE(contains(certifying.errors, "Cannot certify a signed document")) << certifying.errors;
  }
}

// The signed bytes stay, and so does the place of the signature in them.
TEST_F(UnlistedSignatures, CannotBeHidden) {
  constexpr int kOther = 20;
  // These repeat what sign writes for the name "first", character for character, since the tricks
  // look for them there.
  const std::string named = "/T(first)", typed = "/FT/Sig", value = "/V" + ref(kFirst + 1);
  const std::string other = "/Parent" + ref(kOther), onlyWidget = "/Kids[" + ref(kFirst) + "]";
  const auto list = [](HandMadePdf& pdf, int field) { pdf.edit(kCatalog, "[4 0 R", "[4 0 R" + ref(field)); };
  // Each trick works on a document that is already signed. The last one swaps two texts of 17
  // characters each, so no offset would move, and #52 is another way to write the R of /ByteRange
  // in a name.
  const std::pair<const char*, std::function<void(HandMadePdf&)>> tricks[] = {
      {"as the value of a text field", [&](HandMadePdf& pdf) { pdf.add(kName, value); }},
      {"as a part of a text field",
       [&](HandMadePdf& pdf) { pdf.add(kName, onlyWidget).edit(kFirst, named, "/Parent" + ref(kName)); }},
      {"as a part of a field that isn't signed",
       [&](HandMadePdf& pdf) {
         // The parent is listed and has the type and the name but no value, while the signed field
         // is now its widget.
         pdf.edit(kFirst, named, other).put(kOther, "<<" + typed + named + onlyWidget + ">>");
         list(pdf, kOther);
       }},
      {"below a parent that isn't listed",
       [](HandMadePdf& pdf) { pdf.add(kFirst, "/Parent" + ref(kPages)); }},
      {"with the type of such a parent",
       [&](HandMadePdf& pdf) { pdf.edit(kFirst, typed, other).put(kOther, "<<" + typed + ">>"); }},
      {"with the type of such a parent, and listed",
       [&](HandMadePdf& pdf) {
         pdf.edit(kFirst, typed, other).put(kOther, "<<" + typed + ">>");
         list(pdf, kFirst);
       }},
      {"with the value of such a parent, and listed",
       [&](HandMadePdf& pdf) {
         pdf.edit(kFirst, value, other).put(kOther, "<<" + value + ">>");
         list(pdf, kFirst);
       }},
      {"behind one that has its place, but no contents",
       [&](HandMadePdf& pdf) {
         // The 9 skips /Contents, so this is the offset of the bracket that opens the digits,
         // where the first part of the signed range stops, too.
         const std::string place = std::to_string(pdf.bytes().rfind("/Contents<") + 9);
         pdf.put(kOther, "<</FT/Sig/T(x)/V<</ByteRange[0 " + place + " 0 0]>>>>");
         list(pdf, kOther);
       }},
      {"in an object stream", [](HandMadePdf& pdf) { pdf.add(kFirst + 1, "").pack(kOther, {kFirst + 1}); }},
      {"behind an object that begins in it",
       [](HandMadePdf& pdf) { pdf.point(kOther, pdf.placeOf("/ByteRange")); }},
      {"behind an escape", [](HandMadePdf& pdf) { pdf.spoil("Program/ByteRange", "Progr/Byte#52ange"); }}};
  for (const auto& [how, hide] : tricks) {
    HandMadePdf pdf = formOf();
    sign(pdf, kFirst, "first");
    hide(pdf);
    // The trick becomes a revision after the signed one. The check doesn't ask whether the
    // signature is valid, just that it is still reported with its revision.
    write(file("form.pdf"), pdf.endRevision().bytes());
    EXPECT_TRUE(contains(verify("form.pdf").output, ", revision 1 of ")) << how;
  }
}

TEST_F(UnlistedSignatures, AreNotSeenInOtherThings) {
  HandMadePdf pdf = formOf();
  sign(pdf, kFirst, "first");
  const std::string attached = pdf.bytes();
  // The field stays on the page without a value, and its signature is freed. What is left are
  // texts that look like a range: in an attached file, in a string and in a comment.
  pdf.edit(kFirst, "/V" + ref(kFirst + 1), "").free(kFirst + 1);
  pdf.put(kSecond, streamOf("/Type/EmbeddedFile", attached)).put(kSecond + 1, "(/ByteRange[0 1 2 3])");
  write(file("form.pdf"), pdf.hide("%/ByteRange[0 1 2 3]\n").endRevision().bytes());
  EXPECT_EQ(verify("form.pdf").errors, "verane: form.pdf has no signatures.\n");
}

TEST_F(UnlistedSignatures, GoWithTheirFieldOrPage) {
  HandMadePdf pdf = formOf();
  sign(pdf, kFirst, "first");
  sign(pdf, kSecond, "second");
  write(file("form.pdf"), pdf.bytes());
  EXPECT_EQ(run("this.removeField('first'); this.getField('first')"), "null\n" + removed("first"));
  // The other signature remains valid, but the status is 3 and not 0 as in the first test.
  EXPECT_EQ(validIn("changed.pdf"), "second: 3");
  // run starts from form.pdf again, not from changed.pdf, so both signatures are there to be
  // removed.
  EXPECT_EQ(run("this.flattenPages()"), removed("first") + removed("second"));
  EXPECT_EQ(verify("changed.pdf").errors, "verane: changed.pdf has no signatures.\n");
}
