// People run their scripts on documents.
#include "host/core/unfinished_file.h"
#include "tests/program/fixture.h"

namespace {

class Running : public Program {
 protected:
  Running() {
    std::filesystem::create_directory(file("temporary"));
    setenv("TMPDIR", file("temporary").c_str(), 1);
    std::filesystem::copy_file(TEST_FILES "/form_reportlab.pdf", file("form.pdf"));
    std::filesystem::permissions(file("form.pdf"), std::filesystem::perms::owner_write,
                                 std::filesystem::perm_options::add);
  }
  ~Running() override { EXPECT_TRUE(std::filesystem::is_empty(file("temporary"))); }

  // The first of the words is the document.
  Result run(const std::string& words, const std::string& script) const {
    write(file("script.js"), script);
    return verane("run " + words + " script.js");
  }
  auto countFiles() const { return std::distance(std::filesystem::directory_iterator(folder_), {}); }
};

const std::string kAddField = "var field = this.addField('Approval', 'signature', 0, [72, 120, 272, 60]);\n";

}  // namespace

TEST_F(Running, PreparesAFieldThatIsThenCertified) {
  const Result prepared = run("form.pdf --save prepared.pdf", kAddField + R"(
      var reasons = [];
      for (var i = 1; i <= 12; ++i) reasons.push('Grund ' + i);
      field.signatureSetSeedValue({reasons: reasons, mdp: 'allowNone', legalAttestations: ['Geprüft']});
      field.setLock({action: 'Include', fields: ['customer']}))");
  EXPECT_EQ(prepared.output + prepared.errors, "true\n");
  EXPECT_TRUE(bytesIn(file("prepared.pdf")).starts_with(bytesIn(file("form.pdf"))));

  const Result read = run("prepared.pdf", R"(
      var field = this.getField('Approval'), seed = field.signatureGetSeedValue();
      [seed.reasons.join().replace(/Grund /g, ''), seed.mdp, seed.legalAttestations, field.getLock()])");
  EXPECT_EQ(read.output + read.errors, R"(["1,2,3,4,5,6,7,8,9,10,11,12","allowNone",["Geprüft"],)"
                                       R"({"action":"Include","fields":["customer"]}])"
                                       "\n");

  const std::string objects = shell("qpdf --json prepared.pdf | tr -d ' \\n' | sed 's/[0-9]*0R/R/g'").output;
  for (const char* part : {R"("/SV":"R")", R"("/Lock":"R")", R"("/LegalAttestation":["u:Geprüft"],"/MDP":)",
                           R"({"/P":1})", R"("u:Grund11","u:Grund12"],"/Type":"/SV"})",
                           R"({"/Action":"/Include","/Fields":["u:customer"],"/Type":"/SigFieldLock"})"})
    EXPECT_TRUE(contains(objects, part)) << part;

  const Result signing = sign("prepared.pdf signed.pdf --reason 'Grund 3'");
  EXPECT_TRUE(contains(signing.output, "is signed, and certified: no changes")) << signing.errors;
  EXPECT_TRUE(contains(otherOpinion("signed.pdf"), "Signature is Valid"));
  EXPECT_EQ(run("signed.pdf --trust ada.pem",
                "var f = this.getField('Approval'); f.signatureValidate() + f.signatureInfo().mdp")
                .output,
            "4allowNone\n");
  const Result changed =
      run("signed.pdf --save changed.pdf", "this.addAnnot({type: 'Text', page: 0, point: [9, 9]})");
  EXPECT_TRUE(changed.status == 1 && !std::filesystem::exists(file("changed.pdf"))) << changed.errors;
}

TEST_F(Running, PrintsObjectsWhateverBecameOfJson) {
  for (const std::string change : {"JSON.stringify = function () { return {}; }", "JSON = null"})
    EXPECT_EQ(run("form.pdf", change + "; ({a: [1]})").output, "{\"a\":[1]}\n") << change;
}

TEST_F(Running, KeepsSignaturesValid) {
  const std::string script = kAddField + "field.signatureSign()";
  EXPECT_TRUE(contains(run("form.pdf --identity ada.p12", script).errors, "dropped"));
  ASSERT_EQ(run("form.pdf --identity ada.p12 --save signed.pdf", script).output, "true\n");
  EXPECT_TRUE(contains(otherOpinion("signed.pdf"), "Total document signed"));
  EXPECT_EQ(bytesIn(file("form.pdf")), bytesIn(TEST_FILES "/form_reportlab.pdf"));

  const std::string comment = "void this.addAnnot({type: 'Text', page: 0, point: [50, 50]})";
  const Result dropped = run("signed.pdf", comment);
  EXPECT_TRUE(dropped.status == 0 && dropped.output.empty() && contains(dropped.errors, "--save"))
      << dropped.errors;
  EXPECT_EQ(run("signed.pdf --save commented.pdf", comment).status, 0);
  const std::string opinion = otherOpinion("commented.pdf");
  EXPECT_TRUE(contains(opinion, "Signature is Valid") && contains(opinion, "Not total document")) << opinion;
}

// Nobody is trusted here, which makes no signature less intact.
TEST_F(Running, SavesNothingThatBreaksASignatureAndTellsOfRemovedOnes) {
  const std::string prepare = kAddField + R"(
      this.addField('Spare', 'signature', 0, [0, 0, 0, 0]);
      field.setLock({action: 'Include', fields: ['customer']}))";
  ASSERT_EQ(run("form.pdf --save prepared.pdf", prepare).status, 0);
  ASSERT_EQ(sign("prepared.pdf certified.pdf --field Approval --certify forms").status, 0);
  ASSERT_EQ(sign("prepared.pdf locked.pdf --field Approval").status, 0);
  std::filesystem::copy_file(file("locked.pdf"), file("broken.pdf"));
  replace("broken.pdf", "ReportLab", "RepartLab");

  const std::string addField = "this.addField('New', 'signature', 0, [0, 0, 0, 0])",
                    removeLocked = "this.removeField('customer')", invalid = "Approval: INVALID";
  const struct {
    std::string document, script;
    bool isSaved;
    std::string said;
  } cases[] = {
      {"certified.pdf", addField, false, invalid},
      {"certified.pdf", "this.removeField('Spare')", false, invalid},
      {"certified.pdf", "this.getField('Spare').signatureSetSeedValue({reasons: ['Yes']})", false, invalid},
      {"locked.pdf", removeLocked, false, invalid},
      {"prepared.pdf", "this.getField('Approval').signatureSign();" + removeLocked, false, invalid},
      {"locked.pdf",
       "Object.defineProperty(Object.prototype, 'bAltSecHdlr', {set: function () { throw 1; }})", false,
       "out.pdf"},
      {"certified.pdf", addField + ".signatureSign()", true, ""},
      {"broken.pdf", removeLocked, true, ""},
      {"locked.pdf", "this.removeField('Approval');" + kAddField + "field.signatureSign()", true,
       "removed the signature in the field Approval"},
  };
  for (const auto& [document, script, isSaved, said] : cases) {
    SCOPED_TRACE(document + ": " + script);
    const Result result = run(document + " --identity ada.p12 --save out.pdf", script);
    EXPECT_EQ(result.status, isSaved ? 0 : 1);
    EXPECT_EQ(std::filesystem::remove(file("out.pdf")), isSaved);
    EXPECT_TRUE(said.empty() ? result.errors.empty() : contains(result.errors, said)) << result.errors;
  }
}

// What it has signed stays when it fails later, and it goes on with the document in the new file.
TEST_F(Running, SignsSeveralFilesButNoneWithABrokenSignature) {
  const std::string signInto = R"(
      this.getField('Lock').signatureSign({cDIPath: 'one.pdf'});
      var add = function (name) { return this.addField(name, 'signature', 0, [0, 0, 0, 0]); }.bind(this);
      add('Second').signatureSign();
      add('Third').signatureSign({cDIPath: 'two.pdf'});
      this.removeField('customer');
      var refusals = ['one.pdf', 'three.pdf', ''].map(function (place, i) {
        try { add('Late' + i).signatureSign({cDIPath: place}) } catch (error) { return error.message }
      });
      throw refusals.join())";
  ASSERT_EQ(run("form.pdf --save prepared.pdf",
                "this.addField('Lock', 'signature', 0, [0, 0, 0, 0])"
                ".setLock({action: 'Include', fields: ['customer']})")
                .status,
            0);
  const Result result = run("prepared.pdf --identity ada.p12", signInto);
  EXPECT_EQ(result.status, 1);
  const std::string refusal = " isn't written, as the script's changes break what was signed. Lock: INVALID";
  for (const std::string place : {"one.pdf", "two.pdf", "three.pdf"})
    EXPECT_EQ(contains(result.errors, place + refusal), place != "two.pdf") << result.errors;
  EXPECT_FALSE(std::filesystem::exists(file("three.pdf")) || contains(shell("ls -A").output, "temporary-"));
  for (const auto& [place, last] : {std::pair("one.pdf", "Second"), {"two.pdf", "Third"}}) {
    const Result verified = verify(place);
    EXPECT_TRUE(verified.status == 0 && contains(verified.output, last + std::string(": valid")))
        << verified.output;
  }
}

// Another program has locked the place.
TEST_F(Running, LeavesAFieldUnsignedWhoseFileCannotBeWritten) {
  write(file("out.pdf"), "");
  const host::Place taken(file("out.pdf"), true);
  ASSERT_TRUE(taken.lock());
  const Result result = run("form.pdf --identity ada.p12 --save saved.pdf --replace", kAddField + R"(
      try { field.signatureSign({cDIPath: 'out.pdf'}) } catch (error) { var said = error.message }
      [said, field.signatureInfo().status])");
  EXPECT_TRUE(contains(result.output, "is locked by another program. Nothing was written.\",0]"))
      << result.output;
  EXPECT_TRUE(contains(verify("saved.pdf").errors, "has no signatures"));
}

TEST_F(Running, SavesAfterAScriptThatEndsWithARemovedField) {
  const Result result = run("form.pdf --save saved.pdf", kAddField + "this.removeField('Approval'); field");
  EXPECT_EQ(result.output + result.errors, "");
  EXPECT_TRUE(std::filesystem::exists(file("saved.pdf")));
}

// Each signing judges all the earlier ones again.
TEST_F(Running, MaySignManyLockedFields) {
  const Result result = run("form.pdf --identity ada.p12 --save signed.pdf", R"(
      for (var i = 0; i < 26; ++i)
        this.addField('Own' + i, 'signature', 0, [0, 0, 0, 0]).setLock({action: 'Include', fields: ['Own' + i]});
      for (i = 0; i < 26; ++i) this.getField('Own' + i).signatureSign();)");
  EXPECT_EQ(result.output + result.errors, "true\n");
}

TEST_F(Running, FlattensAFormAsItLooks) {
  const auto look = [](const std::string& marks) {
    return "<</Subtype/Form/BBox[0 0 100 40]/Resources<</Font<</F 7 0 R>>>>/Length " +
           std::to_string(marks.size()) + ">>\nstream\n" + marks + "\nendstream";
  };
  const std::string objects[] = {
      "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R 10 0 R]>>>>",
      "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 200]/Annots[4 0 R 5 0 R 10 0 R]>>",
      "<</Subtype/Widget/F 4/Rect[20 140 120 180]/FT/Tx/T(name)/V(Ada)/AP<</N 6 0 R>>>>",
      "<</Subtype/Stamp/F 4/Rect[80 20 280 100]/AP<</N 8 0 R>>>>",
      look("0 0 100 40 re S BT /F 20 Tf 5 12 Td (Ada) Tj ET"),
      "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
      look("1 0 0 RG 1 0 0 rg 4 w 2 2 96 36 re S BT /F 24 Tf 20 11 Td (PAID) Tj ET"),
      look("0 0 1 rg 10 10 80 20 re f"),
      "<</Subtype/Widget/F 4/Rect[200 150 225 160]/FT/Btn/T(box)/V/Yes/AS/Yes/AP<</N<</Yes 9 0 R>>>>>>"};
  writePdf(file("filled.pdf"), "1.7", objects);
  ASSERT_EQ(run("filled.pdf --save flat.pdf", "this.flattenPages()").status, 0);
  EXPECT_EQ(shell("qpdf --check flat.pdf").status, 0);
  const std::string left = shell("qpdf --qdf flat.pdf -").output;
  EXPECT_FALSE(contains(left, "/Widget") || contains(left, "/Stamp"));
  const std::string picture = shell("pdftoppm -r 72 filled.pdf").output;
  EXPECT_TRUE(picture.size() > 300 * 200 && shell("pdftoppm -r 72 flat.pdf").output == picture);

  ASSERT_EQ(sign("filled.pdf certified.pdf --certify comments").status, 0);
  const Result refused =
      run("certified.pdf --save same.pdf", "try { this.flattenPages() } catch (e) { e.message }");
  EXPECT_EQ(refused.output, "Operation not permitted: the document is certified\n");
  EXPECT_EQ(bytesIn(file("same.pdf")), bytesIn(file("certified.pdf")));
}

TEST_F(Running, LeavesNothingBehindAfterAnError) {
  const std::string original = bytesIn(file("form.pdf"));
  const struct {
    std::string script, report;
  } cases[] = {
      {kAddField + "field.signatureSign();\nthrow new Error('Second thoughts')",
       "script.js:3: Error: Second thoughts"},
      {kAddField + "field.setLock('Some')", "script.js:2: error 1: action"},
      {kAddField + "field.signatureSign({cDIPath: '" + file("form.pdf") + "'})", "script.js:2: error 14: "},
      {kAddField + "field.signatureSign({oInfo: {Reason: 'Seen'}})", "oInfo takes no Reason"},
      {kAddField + "field.signatureSign({oInfo: {date: ''}})", "The date to sign with is none."},
      {"\n\nvar = 1", "script.js:3: SyntaxError"},
      {"let x = 1", "Scripts are ECMAScript 5"},
      {"throw {why: 1}", R"(script.js: error: {"why":1})"},
      {"JSON.stringify = function () { return {}; }; throw {why: 2}", R"(script.js: error: {"why":2})"},
      {"var o = {}; o.o = o", "TypeError"},
  };
  write(file("script.js"), "");
  const auto files = countFiles();
  for (const auto& [script, report] : cases) {
    const Result result = run("form.pdf --identity ada.p12 --save out.pdf", script);
    EXPECT_EQ(result.status, 1) << script;
    EXPECT_TRUE(contains(result.errors, report)) << result.errors;
    EXPECT_EQ(countFiles(), files) << script;
  }
  EXPECT_TRUE(contains(verane("run form.pdf missing.js").errors, "missing.js can't be read"));
  EXPECT_EQ(bytesIn(file("form.pdf")), original);
}

TEST_F(Running, WritesOverNothingThatItWasGiven) {
  const std::string words = "form.pdf --identity ada.p12 --trust ada.pem",
                    script = kAddField + "field.signatureSign({cDIPath: 'link.pdf'})";
  write(file("script.js"), script);
  for (const std::string name : {"form.pdf", "script.js", "ada.p12", "ada.pem"}) {
    const std::string before = bytesIn(file(name));
    ASSERT_EQ(shell("ln -sf " + name + " link.pdf").status, 0);
    for (const std::string& place : {name, name + "/", std::string("link.pdf")}) {
      const Result result = run(words + " --save " + place, script);
      EXPECT_TRUE(result.status == 1 && contains(result.errors, name + " stays as it is")) << place;
    }
    EXPECT_TRUE(contains(run(words + " --replace", script).errors, "error 14")) << name;
    EXPECT_TRUE(bytesIn(file(name)) == before) << name;
  }
}
