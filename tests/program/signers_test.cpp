// Whom `verane verify` names as the signer, and whose word it takes.
#include <algorithm>

#include "tests/program/fixture.h"
#include "tests/support/certificates.h"
#include "tests/support/hand_made.h"
#include "tests/support/made_elsewhere.h"

namespace {

// Makes signed PDFs from freshly issued certificates, runs the program's verify command on them
// and compares its output and exit status. signedBy() yields the bytes of a file with one
// signature; expectLine() writes them beside the trusted certificate, runs the command and judges
// the result. Tests about the structure of fields build their PDFs by hand and run the command
// themselves. The files keep what was last written, so a test may go on using the trusted.pem of
// an earlier expectLine().
class Signers : public Program {
 protected:
  // Reading the system's authorities would take most of the time.
  Signers() { setenv("SSL_CERT_FILE", "/dev/null", 1); }

  // The entries follow a /Name that contradicts the certificate. If verify believed that name, the
  // tests that expect "signed by" somebody else would fail.
  static std::string signedBy(const Holder& holder, const std::string& entries = "",
                              const char* digest = "SHA256") {
    const auto sign = [&](const std::string& bytes) { return holder.sign(bytes, 0, digest); };
    return makeSigned("adbe.pkcs7.detached", everythingElse, sign, {"", "/Name(The Queen)" + entries});
  }

  // Only what is valid ends with 0.
  template <class Trusted>
  void expectLine(const std::string& bytes, const Trusted& trusted, const std::string& beginning,
                  const std::string& reason = "") const {
    write(file("made.pdf"), bytes);
    trusted.writeCertificate(file("trusted.pem"));
    const Result result = verane("verify made.pdf --trust trusted.pem");
    // The comma closes the expected part: "signed by Ada" would not pass for "signed by Ada
    // Mallory".
    EXPECT_TRUE(result.output.starts_with("made: " + beginning + ",")) << result.output;
    // Without a reason the output must stop after the revision, so that an unexpected remark fails
    // too. A given reason may stand anywhere.
    EXPECT_TRUE(reason.empty() ? result.output.ends_with("revision 1 of 1\n")
                               : contains(result.output, reason))
        << result.output;
    EXPECT_EQ(result.status, beginning.starts_with("valid") ? 0 : 1);
  }

  const Authority root{"Root"};
};

}  // namespace

TEST_F(Signers, AreNamedByTheirCertificatesAlone) {
  // The lengths keep the zero bytes in the strings: "Ada\0Mallory" has 3 + 1 + 7 = 11 characters.
  // Inside a name such a byte becomes a space instead of cutting it to "Ada". A name of blanks
  // counts as none, even when they are no-break or zero-width spaces; then the e-mail address or
  // the serial number takes its place.
  const struct {
    Person person;
    const char* name;
  } cases[] = {
      {{.name = "", .serialNumber = "4711", .alternativeName = "DNS:example.org,email:mallory@example.org"},
       "mallory@example.org"},
      {{.name = " \t\u00A0\u200B", .serialNumber = "4711"}, "\"serialNumber=4711\""},
      {{.name = {"\0", 1}}, "somebody without a name"},
      {{.name = {"Ada\0Mallory", 11}}, "Ada Mallory"},
  };
  for (const auto& [person, name] : cases)
    expectLine(signedBy(root.issue(person)), root, std::string("valid, signed by ") + name);
}

// Each certificate is tried in every place of a chain.
TEST_F(Signers, AreNotTrustedWithAWeakOrLimitedCertificate) {
  // 1016 bits is just below the 1024 that the next test accepts. The purposes are refused because
  // nothing but web sites, or nothing but code, time stamps and OCSP, is among them.
  const struct {
    Person person;
    std::string reason;
  } cases[] = {
      {{.keyBits = 1016}, "has a key of only 1016 bits"},
      {{.digest = "MD5"}, "was issued with MD5"},
      {{.purposes = "serverAuth,clientAuth"}, "is for web sites"},
      {{.purposes = "codeSigning,msCodeInd,timeStamping,OCSPSigning"},
       "is only for code, time stamps or OCSP"},
  };
  // Each case is copied, since the person gets another name below.
  for (auto [person, reason] : cases) {
    SCOPED_TRACE(reason);
    const auto expect = [&](const Holder& signer, const auto& trusted, const std::string& whose) {
      expectLine(signedBy(signer), trusted, "signer not trusted", whose + " " + reason);
    };
    const Holder signer = root.issue(person);
    expect(signer, root, "The signer's certificate");
    // Trusting the signer's certificate itself doesn't excuse its weakness.
    expect(signer, signer, "The signer's certificate");

    // The reason must name the authority at fault, so it needs a name that can be recognized.
    person.name = "Doubtful";
    const Authority otherRoot(person), between(person, &root);
    // The signers issued here are ordinary ones. Only the authority can cause the refusal, first
    // as the trusted root itself, then between the root and the signer.
    expect(otherRoot.issue({}), otherRoot, "the authority Doubtful");
    expect(between.issue({}), root, "the authority Doubtful");
  }
}

TEST_F(Signers, StayTrustedWithOldCertificatesAndMixedPurposes) {
  // One purpose beyond web sites and code is enough, be it any use, e-mail or an unknown number
  // such as 1.2.3.4.
  const Person cases[] = {
      {.keyBits = 1024, .digest = "SHA1"},
      {.purposes = "serverAuth,anyExtendedKeyUsage"},
      {.purposes = "serverAuth,codeSigning,emailProtection"},
      {.purposes = "codeSigning,1.2.3.4"},
  };
  for (const Person& person : cases) {
    SCOPED_TRACE(person.purposes ? person.purposes : person.digest);
    // The authority and the signer get the same old or mixed properties, so both places of the
    // chain are tried at once.
    Person authority = person;
    authority.name = "Between";
    expectLine(signedBy(Authority(authority, &root).issue(person)), root, "valid");
  }
  // Who is trusted himself needs nobody to vouch for him.
  const Holder known = Authority({.name = "Sites", .purposes = "serverAuth"}, &root).issue({});
  // The authority Sites would be refused if the chain were judged, as the test before shows for
  // serverAuth.
  expectLine(signedBy(known), known, "valid");
}

// The first number marks the statements of qualified certificates, which verify accepts. The other
// stands for a demand that nobody knows, and that must not be passed over.
TEST_F(Signers, MayHaveAQualifiedCertificateButNoOtherUnknownDemand) {
  expectLine(signedBy(root.issue({.unusual = "1.3.6.1.5.5.7.1.3"})), root, "valid");
  expectLine(signedBy(root.issue({.unusual = "1.2.3.4.5"})), root, "signer not trusted",
             "unhandled critical extension");
}

TEST_F(Signers, AreTrustedByACertificateInDERToo) {
  const Holder ada = root.issue({});
  unsigned char* der = nullptr;
  // Given a null pointer, i2d_X509 allocates the buffer itself, and the caller has to free it.
  const int length = i2d_X509(ada.certificate.get(), &der);
  // The length is passed along because DER may contain zero bytes.
  write(file("ada.der"), {reinterpret_cast<char*>(der), static_cast<size_t>(length)});
  OPENSSL_free(der);
  write(file("made.pdf"), signedBy(ada));
  EXPECT_EQ(verane("verify made.pdf --trust ada.der").status, 0);
}

// Only the first place counts. Repeating the signer's certificate or adding a stranger's does no
// harm, but a list that begins with another certificate fails even if the signer's comes second.
TEST_F(Signers, AreTheFirstOfTheCertificatesThatTheyList) {
  Holder ada = Authority({.name = "Between"}, &root).issue({});
  const auto own = ada.certificate, other = ada.above.front(), stranger = root.issue({}).certificate;
  // Only the first element spells out its type; the braces after it take theirs from it.
  for (const auto& listed : {std::vector{own}, {own, own}, {own, other, stranger}}) {
    ada.listed = listed;
    expectLine(signedBy(ada), root, "valid");
  }
  for (const auto& listed : {std::vector{other}, {other, own}}) {
    ada.listed = listed;
    write(file("made.pdf"), signedBy(ada));
    // The trusted.pem is the one that expectLine() wrote in the loop above, so this loop can't
    // stand alone.
    EXPECT_TRUE(
        contains(verane("verify made.pdf --trust trusted.pem").output, "belongs to another certificate"));
  }
}

TEST_F(Signers, VouchAloneForTheDateWhenACertificateHasExpired) {
  // Nearly 55 years, so that the certificates were valid already on 1 June 2012, the date that the
  // signatures claim.
  constexpr int kLongAgo = -20000;
  const Authority old({.name = "Old", .firstDay = kLongAgo});
  const Authority gone({.name = "Gone", .firstDay = kLongAgo, .lastDay = -1}, &old);
  const auto expect = [&](const Holder& signer, const char* reason) {
    // An expired certificate leaves the signature valid and the status 0, but adds a remark. The
    // empty reason of the first call demands that there is none.
    expectLine(signedBy(signer, "/M(D:20120601120000Z)"), old, "valid", reason);
  };
  expect(old.issue({.firstDay = kLongAgo}), "");
  expect(old.issue({.firstDay = kLongAgo, .lastDay = -1}),
         "The signer's certificate has expired since, and only the signer vouches for the date.");
  // The signer's own certificate still holds here; the remark must come from the authority above
  // it.
  expect(gone.issue({.firstDay = kLongAgo}), "the authority Gone has expired since, and only the signer");
}

TEST_F(Signers, AreUnknownWhenTheAlgorithmIsBrokenOrNotChecked) {
  const Holder ada = root.issue({});
  // SHA-1 still passes with a warning, whereas MD5 below is not checked at all.
  expectLine(signedBy(ada, "", "SHA1"), root, "valid",
             "It was made with SHA-1, for which other documents can be forged.");
  std::string md5 = signedBy(ada, "", "MD5");
  expectLine(md5, root, "can't be checked", "It was made with MD5");
  const std::string number = "2A864886F70D0205";
  // Only the last digit of each number changes, from 5 to 4. So the length of the file stays, and
  // the loop ends because a changed number is no longer found.
  for (size_t at; (at = md5.find(number)) != md5.npos;) md5[at + number.size() - 1] = '4';
  expectLine(md5, root, "can't be checked", "It was made with MD4");

  // A forgery: the signer's algorithm is the last one named, and RSA becomes a curve with a parameter.
  const std::string rsa = "300D06092A864886F70D0101010500";
  for (const auto& [curve, last] : {std::pair("Ed25519", "70"), {"Ed448", "71"}}) {
    std::string bytes = signedBy(ada);
    // Both texts have 30 digits: 12 + 2 + 16 replace the old 30. No length around them and no
    // offset in the file has to change.
    bytes.replace(bytes.rfind(rsa), rsa.size(), std::string("300D06032B65") + last + "0406000000000000");
    expectLine(bytes, root, "can't be checked", std::string("It was made with ") + curve);
  }
}

// The type of a field, and its value, may be handed down to others below it.
TEST_F(Signers, AreListedOnceWhereTheySigned) {
  const Holder ada = root.issue({});
  root.writeCertificate(file("root.pem"));
  // Object 4 is the upper field, 5 its widget and 6 the signature. The arguments decide which of
  // the two holds /V and whether the widget has a name of its own.
  const auto lineOf = [&](const std::string& inGroup, const std::string& inWidget) {
    HandMadePdf pdf([&](const std::string& bytes) { return ada.sign(bytes); });
    pdf.put(1, "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]>>>>")
        .put(2, "<</Type/Pages/Kids[3 0 R]/Count 1>>")
        .put(3, "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Annots[5 0 R]>>")
        .put(4, "<</FT/Sig/T(group)/Kids[5 0 R]" + inGroup + ">>")
        .put(5, "<</Subtype/Widget/Rect[0 0 0 0]" + inWidget + ">>")
        .sign(6);
    write(file("made.pdf"), pdf.endRevision().bytes());
    const std::string output = verane("verify made.pdf --trust root.pem").output;
    // Only a single line is cut down to its name and verdict. A signature listed twice returns the
    // whole output, which equals none of the expected texts.
    return std::ranges::count(output, '\n') == 1 ? output.substr(0, output.find(',')) : output;
  };
  EXPECT_EQ(lineOf("", "/Parent 4 0 R/T(buyer)/V 6 0 R"), "group.buyer: valid");
  // The field that holds /V gives the name, so the buyer below it isn't mentioned.
  EXPECT_EQ(lineOf("/V 6 0 R", "/Parent 4 0 R/T(buyer)"), "group: valid");
  EXPECT_EQ(lineOf("/V 6 0 R", ""), "group: valid");
}

TEST_F(Signers, WhoCertifiedAreNotLostWithTheirField) {
  const Holder ada = root.issue({});
  root.writeCertificate(file("root.pem"));
  HandMadePdf certified([&](const std::string& bytes) { return ada.sign(bytes); });
  certified.put(1, "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]>>/Perms<</DocMDP 5 0 R>>>>")
      .put(2, "<</Type/Pages/Kids[3 0 R]/Count 1>>")
      .put(3, "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Annots[4 0 R]>>")
      .put(4, "<</Subtype/Widget/Rect[0 0 0 0]/FT/Sig/T(author)/V 5 0 R>>")
      .sign(5,
            "/SubFilter/adbe.pkcs7.detached/Reference[<</TransformMethod/DocMDP/TransformParams<</P 1>>>>]")
      .endRevision();
  // The PDF is taken by value, so that the revision added here doesn't remain in the caller's
  // copy.
  const auto expect = [&](HandMadePdf pdf, const std::string& verdict, int status) {
    write(file("made.pdf"), pdf.endRevision().bytes());
    const Result result = verane("verify made.pdf --trust root.pem");
    EXPECT_TRUE(contains(result.output, verdict)) << result.output;
    EXPECT_EQ(result.status, status) << result.output;
  };
  expect(certified, "author: valid", 0);

  const std::string lost = "Certification: can't be checked.";
  // While the page still leads to the field, its name can be told. Without /V or with another type
  // no signature field leads to object 5, and only /Perms shows that there was a certification.
  const struct {
    int object;
    const char *part, *replacement;
    std::string verdict;
  } tricks[] = {{1, "[4 0 R]", "[]", "author: INVALID"},  // its page still has it
                {4, "/V 5 0 R", "", lost},
                {4, "/FT/Sig", "/FT/Tx", lost}};
  for (const auto& [object, part, replacement, verdict] : tricks) {
    SCOPED_TRACE(part);
    HandMadePdf pdf = certified;
    expect(pdf.edit(object, part, replacement), verdict, 1);
    // The forger's signature joins the same trick and is put first in both lists. It must neither
    // replace the lost certification nor improve the verdict.
    expect(pdf.edit(1, "/Fields[", "/Fields[6 0 R ")
               .edit(3, "/Annots[", "/Annots[6 0 R ")
               .put(6, "<</Subtype/Widget/Rect[0 0 0 0]/FT/Sig/T(forger)/V 7 0 R>>")
               .sign(7),
           verdict, 1);
  }
}
