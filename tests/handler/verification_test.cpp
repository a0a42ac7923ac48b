// What is said about signatures that others made, honest ones and others.
#include <openssl/cms.h>

#include <cstdio>
#include <functional>

#include "tests/support/made_elsewhere.h"
#include "tests/support/with_identity.h"

namespace {

using Verification = WithIdentity;

// Makes signatures the way other programs would, with chosen certificates, flags and byte ranges,
// and checks the status that verification gives. The file is signed over whatever range the caller
// chooses, so a bad range comes with a signature that is correct for it, and only a check of the
// range itself can notice. The tests write the bytes, open them and verify the field; a later one
// appends revisions to an honest file.
std::string makeSignedBy(const Holder& holder, const char* form, unsigned flags,
                         const std::function<Range(Gap)>& choose) {
  return makeSigned(form, choose, [&](const std::string& bytes) { return holder.sign(bytes, flags); });
}

}  // namespace

TEST_F(Verification, KnowsTheFilesOfOtherPrograms) {
  const std::string original = TEST_FILES "/signed_nss.pdf";
  open(original);
  // The signature is intact but its issuer isn't trusted yet. Adding the certificate to the list,
  // one path on each line, is all that changes before it becomes valid.
  EXPECT_EQ(verify(field("Signature1")), kSigIdentityUnknown);
  host::setConfiguration(kTrustedCertificates, path("authority.pem") + "\n" TEST_FILES "/signed_nss.pem");
  EXPECT_EQ(verify(field("Signature1")), kSigValid);
  hostVerane_DoProperties(window, field("Signature1"));
  EXPECT_NE(logged().find("Signed by Grace Hopper, certificate issued by Other Authority"), std::string::npos)
      << logged();

  std::string changed = contents(original);
  // One letter for another, so that the length and all offsets remain and nothing but the digest
  // can tell.
  changed[changed.find("Grace Hopper")] = 'T';
  write(path("changed.pdf"), changed);
  open(path("changed.pdf"));
  EXPECT_EQ(verify(field("Signature1")), kSigInvalid);
}

TEST_F(Verification, CoversAllButTheSignatureItself) {
  const Holder holder = authority.issue({});
  const Holder expired = authority.issue({.firstDay = -20, .lastDay = -10});
  const Holder encrypter = authority.issue({.keyUsage = "keyEncipherment"});
  const Holder site = authority.issue({.purposes = "serverAuth,clientAuth"});
  const Holder correspondent = authority.issue({.purposes = "clientAuth,emailProtection"});
  const Holder stranger = Authority("Nobody").issue({});

  // Faults in the certificate leave the identity unknown, as the bytes are still as signed. Faults
  // in the range or the signature make it invalid, and a form that nobody knows isn't judged at
  // all.
  const struct {
    const char* name;
    const Holder& holder;
    const char* form;
    unsigned flags;
    std::function<Range(Gap)> range;
    VRSigStatus expected;
  } cases[] = {
      {"honest", holder, "adbe.pkcs7.detached", 0, everythingElse, kSigValid},
      {"without attributes", holder, "adbe.pkcs7.detached", CMS_NOATTR, everythingElse, kSigValid},
      {"names its certificate", holder, "ETSI.CAdES.detached", CMS_CADES, everythingElse, kSigValid},
      {"names none", holder, "ETSI.CAdES.detached", 0, everythingElse, kSigInvalid},
      {"unknown form", holder, "other.form", 0, everythingElse, kSigNotValidated},
      {"holds no certificate", holder, "adbe.pkcs7.detached", CMS_NOCERTS, everythingElse, kSigInvalid},

      {"expired", expired, "adbe.pkcs7.detached", 0, everythingElse, kSigIdentityUnknown},
      {"not for signatures", encrypter, "adbe.pkcs7.detached", 0, everythingElse, kSigIdentityUnknown},
      {"a web site's", site, "adbe.pkcs7.detached", 0, everythingElse, kSigIdentityUnknown},
      {"for letters", correspondent, "adbe.pkcs7.detached", 0, everythingElse, kSigValid},
      {"nobody trusted", stranger, "adbe.pkcs7.detached", 0, everythingElse, kSigIdentityUnknown},

      {"not from the beginning", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         return {9, gap.begin - 9, gap.end, gap.fileEnd - gap.end};
       },
       kSigInvalid},
      {"not to the end", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // The last 60 bytes are unsigned and could be changed unnoticed.
         return {0, gap.begin, gap.end, gap.fileEnd - gap.end - 60};
       },
       kSigInvalid},
      {"beyond the end", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         return {0, gap.begin, gap.end, gap.fileEnd};
       },
       kSigInvalid},
      {"beyond 2 GiB in a small file", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // More than 2147483647, the largest 32-bit signed number, so a length that is cut down to
         // 32 bits would turn negative.
         return {0, gap.begin, gap.end, 3000000000};
       },
       kSigInvalid},
      {"wider gap", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // The gap begins at 200, well before the signature's contents, and leaves signed-looking
         // text uncovered.
         return {0, 200, gap.end, gap.fileEnd - gap.end};
       },
       kSigInvalid},
      {"gap elsewhere", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // Leaves out bytes 100 to 199 and stops where the contents begin, so the gap isn't around
         // the contents.
         return {0, 100, 200, gap.begin - 200};
       },
       kSigInvalid},
      {"second gap", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range { return {0, 100, 200, gap.begin - 200, gap.end, gap.fileEnd - gap.end}; },
       kSigInvalid},
      {"overlapping", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // The second part begins at 100, inside the first.
         return {0, gap.begin, 100, gap.fileEnd - 100 - 2 * long{kMostContents}};
       },
       kSigInvalid},
      {"odd", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // Three numbers: the last offset has no length.
         return {0, gap.begin, gap.end};
       },
       kSigInvalid},
      {"nothing", holder, "adbe.pkcs7.detached", 0, [](Gap) { return Range{}; }, kSigInvalid},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.name);
    write(path("made.pdf"), makeSignedBy(one.holder, one.form, one.flags, one.range));
    open(path("made.pdf"));
    EXPECT_EQ(verify(field("made")), one.expected);
  }
}

// The signed bytes are all there, but the document reads something else in their place.
TEST_F(Verification, NoticesWordsThatWereReplacedLater) {
  const std::string honest = makeSignedBy(authority.issue({}), "adbe.pkcs7.detached", 0, everythingElse);
  const auto append = [&](const std::string& object) {
    // Takes one digit, so the object's number must be below 10.
    const std::string number = object.substr(0, 1);
    char place[32];
    // An entry of the cross-reference table has exactly 20 bytes: ten digits, a space, five
    // digits, a space, the letter, a space and the line end. The object begins where the honest
    // file ended.
    std::snprintf(place, sizeof place, "%010zu 00000 n \n", honest.size());
    const size_t start = honest.size() + object.size();
    // Adds a revision as a program would, with a table for the one object. Prev is the text
    // between the last startxref line, 10 characters long, and the last %%EOF, which is the offset
    // of the older table.
    write(path("later.pdf"), honest + object + "xref\n" + number + " 1\n" + place +
                                 "trailer\n<</Size 6/Root 1 0 R/Prev " +
                                 honest.substr(honest.rfind("startxref\n") + 10,
                                               honest.rfind("\n%%EOF") - honest.rfind("startxref\n") - 10) +
                                 ">>\nstartxref\n" + std::to_string(start) + "\n%%EOF\n");
    open(path("later.pdf"));
  };
  // A changed page is no fault here, since this signature carries no certification.
  append("3 0 obj\n<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]/Annots[4 0 R]>>\nendobj\n");
  EXPECT_EQ(verify(field("made")), kSigValid);

  const size_t signature = honest.find("5 0 obj");
  // Copies the signature's own object and changes its reason. The range still fits the old bytes,
  // but the document now reads the copy, which isn't covered.
  std::string replaced = honest.substr(signature, honest.find("xref\n") - signature);
  replaced.replace(replaced.find("Agreed"), 6, "Denied");
  append(replaced);
  EXPECT_EQ(verify(field("made")), kSigInvalid);
}
