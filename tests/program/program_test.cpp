// The program as people and their scripts run it.
#include <pty.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>

#include "tests/program/fixture.h"

TEST_F(Program, SignsTheFilesOfManyMakers) {
  for (const char* name :
       {"cairo.pdf", "ghostscript.pdf", "libreoffice.pdf", "pdftex_form.pdf", "form_reportlab.pdf",
        "linearized.pdf", "object_streams.pdf", "encrypted_aes256.pdf", "signed_nss.pdf", "two_pages.pdf"}) {
    SCOPED_TRACE(name);
    const Result signing = sign(TEST_FILES "/" + std::string(name) + " signed.pdf --reason Agreed");
    EXPECT_EQ(signing.status, 0) << signing.errors;
    const std::string opinion = otherOpinion("signed.pdf");
    EXPECT_TRUE(contains(opinion, "Signature is Valid")) << opinion;
    EXPECT_TRUE(contains(opinion, "Total document signed")) << opinion;
    const Result verification = verify("signed.pdf");
    EXPECT_EQ(verification.status, 0) << verification.output;
    EXPECT_TRUE(contains(verification.output, ": valid, signed by Ada Lovelace, ")) << verification.output;
  }
}

// The key is derived from the identifier, also from one that isn't there.
TEST_F(Program, KeepsAnEncryptedFileWithoutIdentifierReadable) {
  ASSERT_EQ(sign(TEST_FILES "/encrypted_without_id.pdf once.pdf").status, 0);
  ASSERT_EQ(sign("once.pdf twice.pdf").status, 0);
  for (const std::string name : {"once.pdf", "twice.pdf"}) {
    EXPECT_EQ(shell("qpdf --check " + name).status, 0);
    EXPECT_TRUE(contains(shell("pdftotext " + name + " -").output, "Still readable"));
    EXPECT_EQ(verify(name).status, 0);
  }
}

// The second folder has the name that the first one gets when it is taken for a text.
TEST_F(Program, SignsInAFolderWhoseNameIsNoUtf8) {
  const std::string folder = "caf\xE9", lookalike = "café", output = folder + "/sign\xE9.pdf";
  for (const std::string& made : {folder, lookalike}) {
    std::filesystem::create_directory(file(made));
    EXPECT_EQ(sign(TEST_FILES "/cairo.pdf " + output).status, 0);
    EXPECT_EQ(verify(output).status, 0);
  }
  EXPECT_TRUE(std::filesystem::is_empty(file(lookalike)));
}

TEST_F(Program, SaysWhichSignaturesItCannotCheck) {
  ASSERT_EQ(sign(TEST_FILES "/cairo.pdf signed.pdf").status, 0);
  std::filesystem::copy_file(file("signed.pdf"), file("stamp.pdf"));
  replace("stamp.pdf", "/ETSI.CAdES.detached", "/ETSI.RFC3161       ");
  const std::string stamp = verify("stamp.pdf").output;
  EXPECT_TRUE(contains(stamp, "can't be checked") && contains(stamp, "It is a time stamp")) << stamp;

  // The signer's algorithm is the last one named: RSA with its parameter becomes plain ECDSA.
  std::string bytes = bytesIn(file("signed.pdf"));
  const size_t algorithm = bytes.rfind("300d06092a864886f70d0101");
  ASSERT_NE(algorithm, bytes.npos);
  write(file("signed.pdf"), bytes.replace(algorithm, 30, "300d06810a04007f00070101040103"));
  const std::string plain = verify("signed.pdf").output;
  EXPECT_TRUE(contains(plain, "can't be checked") && contains(plain, "0.4.0.127.0.7.1.1.4.1.3")) << plain;
}

TEST_F(Program, PassesOverFieldsThatCannotBeSigned) {
  const std::string objects[] = {
      "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R 5 0 R]>>>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Annots[4 0 R]>>",
      "<</Subtype/Widget/Rect[0 0 99 99]/FT/Sig/T(Closed)/Ff 1>>", "<</FT/Sig/T(Nowhere)>>"};
  writePdf(file("form.pdf"), "1.7", objects);
  EXPECT_TRUE(contains(sign("form.pdf out.pdf --field Closed").errors, "The field Closed is read-only"));
  EXPECT_TRUE(contains(sign("form.pdf out.pdf --field Nowhere").errors, "Nowhere has no place on any page"));
  EXPECT_TRUE(contains(sign("form.pdf out.pdf").output, "in the field Signature1"));

  replace("form.pdf", "/Kids[3 0 R]/Count 1", "/Kids[     ]/Count 0");
  EXPECT_TRUE(contains(sign("form.pdf out.pdf").errors, "form.pdf has no pages"));
}

TEST_F(Program, SaysWhatIsWrongWithASeedValue) {
  const struct {
    std::string seedValue, reason;
  } cases[] = {
      {"<</Filter/Other.Handler/Ff 1>>",
       "requires the signature handler Other.Handler, which isn't installed"},
      {"<</Reasons[1]>>", "has an entry of the wrong type"},
      {"[]", "is no dictionary"},
  };
  for (const auto& [seedValue, reason] : cases) {
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]>>>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Annots[4 0 R]>>",
        "<</Subtype/Widget/Rect[0 0 99 99]/FT/Sig/T(K\\344ufer)/SV" + seedValue + ">>"};
    writePdf(file("form.pdf"), "1.7", objects);
    EXPECT_EQ(sign("form.pdf out.pdf").errors,
              "verane: form.pdf: The field Käufer can't be signed: its seed value " + reason + ".\n");
  }
}

TEST_F(Program, OpensTheIdentitiesThatOpenSSLOpens) {
  ASSERT_EQ(shell("openssl x509 -in ada.pem -signkey key.pem -days 0 -out old.pem && sleep 1").status, 0);
  const struct {
    std::string certificates, options, password;
  } cases[] = {
      {"old.pem ada.pem", "-passout pass:secret", "secret"},
      {"ada.pem old.pem", "-passout pass:secret", "secret"},
      {"ada.pem", "-passout pass:secret -nomac", "secret"},
      {"ada.pem", "-passout pass:Käse", "Käse"},
      {"ada.pem", "-passout pass:KÃ¤se", "Käse"},  // as programs wrote it that took each byte for a letter
      {"ada.pem", "-passout pass:KÃ¤se -legacy", "Käse"},
      {"ada.pem", "-passout pass:", ""},
  };
  for (const auto& [certificates, options, password] : cases) {
    SCOPED_TRACE(certificates + " " + options);
    ASSERT_EQ(
        shell("cat key.pem " + certificates + " | openssl pkcs12 -export -out ada.p12 " + options).status, 0);
    setenv("VERANE_PASSWORD", password.c_str(), 1);
    EXPECT_EQ(sign(TEST_FILES "/cairo.pdf out.pdf").errors, "");
    EXPECT_TRUE(contains(verify("out.pdf").output, "valid, signed by Ada Lovelace"));
    setenv("VERANE_PASSWORD", "wrong", 1);
    EXPECT_TRUE(contains(sign(TEST_FILES "/cairo.pdf out.pdf").errors, "The password doesn't open"));
  }
}

// Usage rights, certifications that no field holds, and a field that the form doesn't list.
TEST_F(Program, KeepsEveryByteBelowAnOlderSignature) {
  for (const std::string key : {"UR", "UR3", "DocMDP", "V"}) {
    SCOPED_TRACE(key);
    const bool isOnPage = key == "V";
    const std::string objects[] = {
        "<</Type/Catalog/Pages 2 0 R" + (isOnPage ? "" : "/Perms<</" + key + " 4 0 R>>") + ">>",
        "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        std::string("<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]") +
            (isOnPage ? "/Annots[<</Subtype/Widget/FT/Sig/T(Other)/Rect[0 0 0 0]/V 4 0 R>>]>>" : ">>"),
        "<</Type/Sig/Filter/Other/ByteRange[0 1 2 3]/Contents<00>/Reference[<</TransformMethod/" + key +
            "/TransformParams<</P 2>>>>]>>"};
    writePdf(file("form.pdf"), "1.4", objects);
    EXPECT_EQ(sign("form.pdf out.pdf").errors, "");
    EXPECT_TRUE(bytesIn(file("out.pdf")).starts_with(bytesIn(file("form.pdf"))));
    EXPECT_TRUE(contains(otherOpinion("out.pdf"), "Signature is Valid"));
  }
}

TEST_F(Program, TellsWhatBecameOfASignature) {
  ASSERT_EQ(sign(TEST_FILES "/cairo.pdf signed.pdf").status, 0);
  const Result stranger = verane("verify signed.pdf");
  EXPECT_EQ(stranger.status, 1);
  EXPECT_TRUE(contains(stranger.output, "Signature1: signer not trusted, signed by Ada Lovelace"));
  EXPECT_TRUE(contains(stranger.errors, "--trust"));
  EXPECT_FALSE(contains(verify("signed.pdf").output, "changed"));

  std::filesystem::copy_file(file("signed.pdf"), file("longer.pdf"));
  lengthen("longer.pdf");
  const Result longer = verify("longer.pdf");
  EXPECT_EQ(longer.status, 3);
  EXPECT_TRUE(contains(longer.output, "Signature1: valid, ")) << longer.output;
  EXPECT_TRUE(contains(longer.output, "revision 1 of 2, the document changed since")) << longer.output;

  replace("signed.pdf", "/MediaBox [", "/MediaBox[ ");
  const Result changed = verify("signed.pdf");
  EXPECT_EQ(changed.status, 1);
  EXPECT_TRUE(contains(changed.output, "Signature1: INVALID, in the name of Ada Lovelace")) << changed.output;

  const Result others = verify(TEST_FILES "/signed_nss.pdf");
  EXPECT_EQ(others.status, 0);
  EXPECT_TRUE(contains(others.output, "Signature1: valid, signed by Grace Hopper, 20")) << others.output;
}

TEST_F(Program, CertifiesAsItsAuthorWants) {
  const struct {
    std::string level;
    bool allowsSigning;
    std::string result;
  } cases[] = {{"no-changes", false, "certified: no changes"},
               {"forms", true, "certified: no changes but to forms"},
               {"comments", true, "certified: no changes but to forms and comments"}};
  for (const auto& [level, allowsSigning, result] : cases) {
    SCOPED_TRACE(level);
    const Result certified = sign(TEST_FILES "/libreoffice.pdf " + level + ".pdf --certify " + level);
    EXPECT_EQ(certified.status, 0) << certified.errors;
    EXPECT_TRUE(contains(certified.output, ".pdf is signed, and " + result + ". ")) << certified.output;
    const Result verified = verify(level + ".pdf");
    EXPECT_EQ(verified.status, 0);
    EXPECT_TRUE(contains(verified.output, ", " + result + ", revision 1 of 1")) << verified.output;

    const Result again = sign(level + ".pdf again.pdf --certify forms");
    const char* const advice = allowsSigning ? "Leave --certify out" : "its author allows no changes";
    EXPECT_TRUE(contains(again.errors, advice)) << again.errors;
    const Result signing = sign(level + ".pdf " + level + "_signed.pdf");
    EXPECT_EQ(signing.status, allowsSigning ? 0 : 1) << signing.errors;
    EXPECT_EQ(contains(signing.errors, "its author allows no changes"), !allowsSigning) << signing.errors;
    if (allowsSigning) {
      EXPECT_EQ(verify(level + "_signed.pdf").status, 0);
    }
  }
  lengthen("no-changes.pdf");
  const Result changed = verify("no-changes.pdf");
  EXPECT_EQ(changed.status, 1);
  EXPECT_TRUE(contains(changed.output, "INVALID, signed by Ada Lovelace")) << changed.output;

  ASSERT_EQ(shell("qpdf forms.pdf rewritten.pdf").status, 0);
  const Result rewritten = verify("rewritten.pdf");
  EXPECT_TRUE(contains(rewritten.output, "INVALID") && contains(rewritten.output, "signer's own file"))
      << rewritten.output;
}

// Fields may share a name, and a name may hold what would pass for another line.
TEST_F(Program, KnowsFieldsApart) {
  std::filesystem::copy_file(TEST_FILES "/two_pages.pdf", file("form.pdf"));
  replace("form.pdf", "/Fields [5 0 R]", "/Fields [5 0 R 6 0 R]");
  replace("form.pdf", "/Subtype /Square", "/Subtype /Widget /FT /Sig /T (Other)");
  EXPECT_TRUE(contains(sign("form.pdf out.pdf").errors, "Choose one with --field: Signature1, Other"));
  EXPECT_EQ(sign("form.pdf out.pdf --field Other").status, 0);
  EXPECT_TRUE(contains(verify("out.pdf").output, "Other: valid"));

  replace("form.pdf", "/T (Other)", "/T (Signature1)");
  EXPECT_EQ(sign("form.pdf out.pdf --field Signature1").status, 0);
  EXPECT_EQ(sign("out.pdf both.pdf").status, 0);
  // A line for each signature, and one for what was done after the first.
  const std::string both = verify("both.pdf").output;
  EXPECT_EQ(std::ranges::count(both, '\n'), 3) << both;
  EXPECT_TRUE(contains(both, "\n  Signatures added: Signature1\n")) << both;

  replace("form.pdf", "/T (Signature1)", "/T (A\\nB: valid\\033[2K)");
  EXPECT_EQ(sign("form.pdf out.pdf --field Signature1").status, 0);
  EXPECT_EQ(sign("out.pdf both.pdf").status, 0);
  const std::string shown = verify("both.pdf").output;
  EXPECT_EQ(std::ranges::count(shown, '\n'), 3) << shown;
  EXPECT_FALSE(contains(shown, "\033")) << shown;
}

TEST_F(Program, RefusesWithAReasonAndLeavesTheResultAlone) {
  ASSERT_EQ(sign(TEST_FILES "/two_pages.pdf signed.pdf").status, 0);
  ASSERT_EQ(
      shell("qpdf " TEST_FILES "/cairo.pdf protected.pdf --encrypt '' owner 256 --modify=form --").status, 0);
  const std::string before = "what was there";
  write(file("out.pdf"), before);
  const struct {
    std::string words, reason;
  } cases[] = {
      {"sign " TEST_FILES "/cairo.pdf out.pdf", "--identity"},
      {"sign signed.pdf --identity ada.p12", "two files"},
      {"sign signed.pdf out.pdf --identity", "--identity needs a value"},
      {"sign signed.pdf out.pdf --identity missing.p12", "missing.p12 can't be read"},
      {"sign signed.pdf out.pdf --identity ada.pem", "ada.pem holds no identity"},
      {"sign signed.pdf out.pdf --identity ada.p12 --certify all", "no-changes, forms or comments"},
      {"sign signed.pdf out.pdf --identity ada.p12 --certify forms", "Cannot certify a signed document"},
      {"sign signed.pdf out.pdf --identity ada.p12 --field Signature1", "already signed"},
      {"sign signed.pdf out.pdf --identity ada.p12 --field Missing", "has no field Missing"},
      {"sign missing.pdf out.pdf --identity ada.p12", "missing.pdf can't be read. The file was not found"},
      {"sign ada.pem out.pdf --identity ada.p12", "It is no PDF file"},
      {"sign " TEST_FILES "/password.pdf out.pdf --identity ada.p12", "needs a password"},
      {"sign protected.pdf out.pdf --identity ada.p12", "its owner allows no such signature"},
      {"sign signed.pdf missing/out.pdf --identity ada.p12", "There is no folder"},
      {"sign signed.pdf . --identity ada.p12", ". is a folder"},
      {"sign signed.pdf new/ --identity ada.p12", "new/ can't be written. There is no such folder"},
      {"sign signed.pdf ada.p12 --identity ada.p12", "ada.p12 stays as it is"},
      {"verify " TEST_FILES "/cairo.pdf", "has no signatures"},
      {"verify missing.pdf", "missing.pdf can't be read"},
      {"verify .", ". is a folder"},
      {"verify signed.pdf --trust missing.pem", "missing.pem can't be read"},
      {"verify signed.pdf --trusted ada.pem", "no option --trusted"},
      {"seal signed.pdf", "no command seal"},
      {"", "See verane --help"},
  };
  const auto countFiles = [&] {
    return std::distance(std::filesystem::directory_iterator(folder_), std::filesystem::directory_iterator());
  };
  const auto files = countFiles();
  const auto expectRefusal = [&](const std::string& words, const std::string& reason) {
    SCOPED_TRACE(words);
    const Result result = verane(words.starts_with("sign") ? "sign --replace" + words.substr(4) : words);
    EXPECT_EQ(result.status, 1);
    EXPECT_TRUE(contains(result.errors, reason)) << result.errors;
    EXPECT_EQ(bytesIn(file("out.pdf")), before);
    EXPECT_EQ(countFiles(), files);
  };
  for (const auto& [words, reason] : cases) expectRefusal(words, reason);
  setenv("VERANE_PASSWORD", "wrong", 1);
  expectRefusal("sign signed.pdf out.pdf --identity ada.p12", "The password doesn't open the identity");
}

TEST_F(Program, AsksForThePasswordWithoutShowingIt) {
  unsetenv("VERANE_PASSWORD");
  int terminal = -1;
  const pid_t child = forkpty(&terminal, nullptr, nullptr, nullptr);
  if (child == 0) {
    const std::string identity = file("ada.p12"), output = file("out.pdf");
    execl(kVerane, kVerane, "sign", TEST_FILES "/cairo.pdf", output.c_str(), "--identity", identity.c_str(),
          nullptr);
    _exit(127);
  }
  ASSERT_GT(child, 0);
  std::string shown;
  char letter = 0;
  while (read(terminal, &letter, 1) == 1) {
    shown += letter;
    if (shown.ends_with("ada.p12: ")) {
      ASSERT_EQ(::write(terminal, "secret\n", 7), 7);
    }
  }
  close(terminal);
  int status = 0;
  waitpid(child, &status, 0);
  EXPECT_EQ(WEXITSTATUS(status), 0) << shown;
  EXPECT_FALSE(contains(shown, "secret")) << shown;
  EXPECT_TRUE(std::filesystem::exists(file("out.pdf")));
}
