// A form on its way from its author to somebody who signs it, and on to a forger.
#include <regex>

#include "tests/program/fixture.h"
#include "tests/support/hand_made.h"

namespace {

class Story : public Program {
 protected:
  Result run(const std::string& words, const std::string& script) const {
    write(file("script.js"), script);
    return verane("run " + words + " script.js");
  }

  // Appends an object that holds the old words anew, with the new ones, as another program would.
  void update(const std::string& from, const std::string& name, const std::string& old,
              const std::string& replacement) const {
    // The last occurrence counts, so the newest version of the object is copied. Its start is
    // found by going back to " 0 obj" and on to the line break before it, so the object number has
    // to begin a line.
    std::string bytes = bytesIn(file(from));
    const size_t words = bytes.rfind(old), begin = bytes.rfind('\n', bytes.rfind(" 0 obj", words)) + 1;
    ASSERT_NE(words, bytes.npos);
    std::string object = bytes.substr(begin, bytes.find("endobj", words) + 6 - begin);
    object.replace(words - begin, old.size(), replacement);
    const size_t trailer = bytes.rfind("trailer"), pointer = bytes.rfind("startxref");
    std::string entries = bytes.substr(trailer, pointer - trailer);
    // The new trailer is the last one with /Prev turned to the section that was the newest so far.
    // An older /Prev has to go first, or the dictionary would hold the key twice.
    entries = std::regex_replace(entries, std::regex("/Prev [0-9]+"), "");
    entries.insert(entries.find("<<") + 2, "/Prev " + std::to_string(std::stol(bytes.substr(pointer + 9))));
    const std::string place = std::to_string(bytes.size());
    bytes += object + "\n";
    const std::string section = std::to_string(bytes.size());
    // stoi stops at the first blank, so "5 0 obj" gives the section "5 1", one entry for object 5.
    // An offset such as 1234 is padded with six zeros, since an entry needs ten digits.
    bytes += "xref\n" + std::to_string(std::stoi(object)) + " 1\n" + std::string(10 - place.size(), '0') +
             place + " 00000 n \n" + entries + "startxref\n" + section + "\n%%EOF\n";
    write(file(name), bytes);
  }
};

TEST_F(Story, OfACertifiedForm) {
  const std::string field = "<</Type/Annot/Subtype/Widget/F 4/FT/Tx/DA(/F 10 Tf)";
  const std::string objects[] = {
      "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[5 0 R 6 0 R]/DR 7 0 R>>>>",
      "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 300]/Contents 4 0 R/Resources 7 0 R/Annots[5 0 R 6 0 R]>>",
      streamOf("", "BT /F 12 Tf 20 260 Td (Pay within 30 days) Tj ET"),
      field + "/T(amount)/Rect[20 220 200 240]>>",
      field + "/T(name)/Rect[20 190 200 210]>>",
      "<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>"};
  writePdf(file("blank.pdf"), "1.7", objects);

  ASSERT_EQ(run("--save form.pdf blank.pdf",
                "this.addField('author', 'signature', 0, [20, 160, 190, 110]);"
                "this.addField('buyer', 'signature', 0, [200, 160, 390, 110]).setLock({action: 'Include', "
                "fields: ['amount']})")
                .errors,
            "");
  ASSERT_EQ(sign("form.pdf certified.pdf --field author --certify forms").errors, "");
  update("certified.pdf", "filled.pdf", "/T (amount)", "/T (amount) /V (EUR 100)");
  update("filled.pdf", "filled.pdf", "/T (name)", "/T (name) /V (Bob)");
  ASSERT_EQ(sign("filled.pdf signed.pdf").errors, "");

  const Result honest = verify("signed.pdf");
  EXPECT_EQ(honest.status, 0) << honest.output;
  for (const char* said :
       {"author: valid", "  Fields filled in: amount, name\n  Signatures added: buyer\n", "buyer: valid"})
    EXPECT_TRUE(contains(honest.output, said)) << honest.output;
  const std::string opinion = shell("pdfsig signed.pdf").output;
  // Two different places mean at least two valid signatures. If there is none, both searches give
  // npos and the check fails as well.
  EXPECT_NE(opinion.find("Signature is Valid"), opinion.rfind("Signature is Valid")) << opinion;

  // The lock of the buyer's signature includes the amount, so this breaks that signature, while
  // the author's certification allows forms to be filled in and holds.
  update("signed.pdf", "amount.pdf", "/V (EUR 100)", "/V (EUR 900)");
  const Result amount = verify("amount.pdf");
  EXPECT_EQ(amount.status, 1);
  EXPECT_TRUE(contains(amount.output, "author: valid") && contains(amount.output, "buyer: INVALID"))
      << amount.output;

  // Both texts are equally long, so the /Length of the content stream stays right. The author's
  // certification doesn't allow page content to change.
  update("signed.pdf", "text.pdf", "30 days", "90 days");
  const Result text = verify("text.pdf");
  EXPECT_EQ(text.status, 1);
  EXPECT_TRUE(contains(text.output, "author: INVALID") && contains(text.output, "1 page changed"))
      << text.output;
  // The file is compared with itself as it was when the buyer signed, so what changed since then
  // is the whole difference: 30 goes and 90 comes. Status 1 stands for a difference here.
  const Result compared = verane("compare text.pdf text.pdf report.pdf --a-at buyer --text");
  EXPECT_EQ(compared.status, 1) << compared.errors;
  EXPECT_TRUE(contains(compared.output, "1 word(s) added\n1 word(s) deleted")) << compared.output;
}

TEST_F(Story, OfWhatAScriptIsToldAfterwards) {
  ASSERT_EQ(sign(TEST_FILES "/two_pages.pdf signed.pdf").status, 0);
  // A count is named if it is above zero, a list if it isn't empty. Sorting makes the answer
  // independent of the order of the keys, and the program prints the value of the last expression.
  const char* const listing =
      "var m = this.getField('Signature1').signatureGetModifications(), said = [];"
      "for (var key in m) if (m[key] > 0 || m[key].length) said.push(key); said.sort().join()";
  const std::string comment = "this.addAnnot({page: 0, type: 'Square', rect: [0, 0, 9, 9]});";
  EXPECT_EQ(run("signed.pdf", listing).output, "");
  EXPECT_EQ(run("--save later.pdf signed.pdf", comment + listing).output, "annotsCreated\n")
      << "not saved yet";
  {
    const Doc document = open(file("later.pdf"));
    hostPDModel_DocDeletePages(document.get(), 1, 1, nullptr, nullptr);
    save(document.get());
  }
  EXPECT_EQ(run("later.pdf", listing).output, "annotsCreated,numPagesDeleted\n");
  // These bytes follow without a cross-reference section, and the script gets an error instead of
  // a list.
  write(file("later.pdf"), bytesIn(file("later.pdf")) + "99 0 obj null endobj\n");
  EXPECT_TRUE(contains(run("later.pdf", listing).errors, "error 14"));
}

}  // namespace
