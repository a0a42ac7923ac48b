// Certifying and locking with the program, and what other programs make of the files.
#include "tests/program/fixture.h"
#include "tests/support/locking_form.h"

namespace {

// Signs forms with and without certification, lets pdfsig and qpdf judge the results beside the
// program's own check, and makes sure that refusals give their reason. expectSound() takes the
// name of a file in the test's folder and asks all three. The tests write their input with
// writePdf() or take prepared files, sign through sign() and then look at the exit status or the
// error text.
class Certifying : public Program {
 protected:
  void expectSound(const std::string& name) const {
    const std::string opinion = shell("pdfsig " + name).output;
    EXPECT_TRUE(contains(opinion, "Signature is Valid") && contains(opinion, "Total document signed"))
        << opinion;
    const Result check = shell("qpdf --check " + name);
    EXPECT_EQ(check.status, 0) << check.output << check.errors;
    const Result verification = verify(name);
    EXPECT_EQ(verification.status, 0) << verification.output;
  }
};

}  // namespace

TEST_F(Certifying, WritesFilesThatOthersFindSound) {
  writePdf(file("plain.pdf"), "1.7", lockingForm("/Action/Include/Fields 14 0 R"));
  // The user password is empty, so the file opens without one although it is encrypted.
  ASSERT_EQ(shell("qpdf --encrypt '' owner 256 -- plain.pdf encrypted.pdf").status, 0);
  for (const std::string input : {"plain.pdf", "encrypted.pdf"}) {
    for (const char* level : {" --certify no-changes", " --certify forms", " --certify comments", ""}) {
      SCOPED_TRACE(input + level);
      const Result signing = sign(input + " signed.pdf --field first" + level);
      ASSERT_EQ(signing.status, 0) << signing.errors;
      expectSound("signed.pdf");
      // Expected in the plain file at each level, even without certification, and never in the
      // encrypted one.
      EXPECT_EQ(contains(bytesOf(file("signed.pdf")), "/DigestValue"), input == "plain.pdf");
    }
  }
}

TEST_F(Certifying, CopesWithObjectsThatLeadBackOrNowhere) {
  for (const std::string name :
       {"action_that_names_itself", "annotation_that_hides_itself", "rendition_that_selects_itself",
        "popups_of_each_other", "link_to_a_deleted_page", "null_among_annotations"}) {
    // Only the exit status is checked: reaching the end at all shows that the walk through such
    // loops stops.
    const Result signing =
        sign(TEST_FILES "/../../fuzz/seeds/signatures/" + name + ".pdf signed.pdf --certify forms");
    EXPECT_EQ(signing.status, 0) << name << ": " << signing.errors;
  }
}

TEST_F(Certifying, SaysWhyItCannot) {
  std::vector<std::string> form = lockingForm("/Action/Some");
  writePdf(file("form.pdf"), "1.7", form);
  const Result damaged = sign("form.pdf signed.pdf --field first");
  EXPECT_TRUE(contains(damaged.errors, "its lock is damaged")) << damaged.errors;

  // form[0] is the catalog with the form's entries, and "/DA" is just a place inside the form
  // where another entry fits.
  form[0].insert(form[0].find("/DA"), "/XFA[]");
  writePdf(file("form.pdf"), "1.7", form);
  // Signs the other field, as the lock of the first is still the damaged one and would be a reason
  // of its own.
  const Result xfa = sign("form.pdf signed.pdf --field second --certify forms");
  EXPECT_TRUE(contains(xfa.errors, "It has an XFA form")) << xfa.errors;

  writePdf(file("form.pdf"), "1.7", lockingForm("/Action/All"));
  // Works on "first", and the later attempt on "second" must then fail for the whole document, not
  // for one field.
  ASSERT_EQ(sign("form.pdf final.pdf --field first --certify no-changes").status, 0);
  const Result locked = sign("final.pdf signed.pdf --field second");
  EXPECT_TRUE(contains(locked.errors, "its author allows no changes")) << locked.errors;
  // None of the three refusals may leave an output file behind.
  EXPECT_FALSE(std::filesystem::exists(file("signed.pdf")));
}
