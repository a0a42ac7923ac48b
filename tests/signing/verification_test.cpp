// What is said about signatures that others made, honest ones and others.
#include <openssl/cms.h>

#include <cstdio>
#include <functional>

#include "tests/signing/fixture.h"

namespace {

using Verification = WithIdentity;

// Two digits hold a byte, so a signature may take up to 2000 bytes. A longer one would overwrite
// what follows.
constexpr int kReserved = 4000;  // hexadecimal digits

// A document with one signature, as a small program writes it. The digits of /ByteRange and /Contents are
// still to be filled in.
std::string draft(const char* form) {
  // Their place in the list is their number, 1 to 5. The blanks in /ByteRange give way to as many
  // characters later, so the offsets in the table stay right.
  const std::string objects[] = {
      "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]/SigFlags 3>>>>",
      "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Annots[4 0 R]>>",
      "<</Type/Annot/Subtype/Widget/Rect[0 0 0 0]/FT/Sig/T(made)/P 3 0 R/V 5 0 R>>",
      std::string("<</Type/Sig/Filter/Other.Program/Reason(Agreed)/SubFilter/") + form + "/ByteRange[" +
          std::string(43, ' ') + "]/Contents<" + std::string(kReserved, '0') + ">>>"};
  std::string file = "%PDF-1.7\n", table = "0000000000 65535 f \n";
  int number = 0;
  for (const std::string& object : objects) {
    char line[32];
    // The size before the object is added is its offset. An entry takes 20 bytes, as the format
    // demands.
    std::snprintf(line, sizeof line, "%010zu 00000 n \n", file.size());
    table += line;
    file += std::to_string(++number) + " 0 obj\n" + object + "\nendobj\n";
  }
  const size_t start = file.size();
  return file + "xref\n0 6\n" + table + "trailer\n<</Size 6/Root 1 0 R>>\nstartxref\n" +
         std::to_string(start) + "\n%%EOF\n";
}

// What it signs: offsets and lengths.
using Range = std::vector<long>;
// Offsets of the bracket before the digits, of the byte after the closing one, and of the end of
// the file.
struct Gap {
  long begin, end, fileEnd;
};
// With a gap from 500 to 4502 in a file of 5000 bytes this is 0, 500, 4502, 498.
Range everythingElse(Gap gap) { return {0, gap.begin, gap.end, gap.fileEnd - gap.end}; }

std::string signatureOver(const std::string& bytes, const Holder& holder, unsigned flags) {
  // Detached leaves the signed bytes out of the signature, and binary keeps OpenSSL from changing
  // line ends in them, which would alter what is signed.
  flags |= CMS_DETACHED | CMS_BINARY;
  BIO* const input = BIO_new_mem_buf(bytes.data(), static_cast<int>(bytes.size()));
  BIO* const output = BIO_new(BIO_s_mem());
  CMS_ContentInfo* const signature =
      CMS_sign(holder.certificate.get(), holder.key.get(), nullptr, input, flags);
  EXPECT_TRUE(signature && i2d_CMS_bio(output, signature));
  char* der = nullptr;
  const std::string result(der, static_cast<size_t>(BIO_get_mem_data(output, &der)));
  CMS_ContentInfo_free(signature);
  BIO_free(input);
  BIO_free(output);
  return result;
}

// The order matters: the range is written into the file before the bytes are gathered, since it is
// signed itself. The digits come last and fall into the gap, so they don't disturb an honest
// range.
std::string makeSigned(const Holder& holder, const char* form, unsigned flags,
                       const std::function<Range(Gap)>& choose) {
  std::string file = draft(form);
  const size_t contents = file.find("/Contents<") + 9;
  const Range range = choose({static_cast<long>(contents), static_cast<long>(contents + kReserved + 2),
                              static_cast<long>(file.size())});
  std::string numbers, bytes;
  for (const long number : range) numbers += std::to_string(number) + ' ';
  file.replace(file.find("/ByteRange[") + 11, numbers.size(), numbers);
  // An odd number at the end is passed over, and substr stops at the end of the file. So a
  // signature is made even over ranges that a reader has to refuse.
  for (size_t i = 0; i + 1 < range.size(); i += 2) bytes += file.substr(range[i], range[i + 1]);

  std::string digits;
  // As a signed char, a byte such as 0x80 would be printed as FFFFFF80.
  for (const unsigned char byte : signatureOver(bytes, holder, flags)) {
    char text[3];
    std::snprintf(text, sizeof text, "%02X", byte);
    digits += text;
  }
  return file.replace(contents + 1, digits.size(), digits);
}

}  // namespace

TEST_F(Verification, KnowsTheFilesOfOtherPrograms) {
  const std::string original = TEST_FILES "/signed_nss.pdf";
  open(original);
  EXPECT_EQ(verify(field("Signature1")), kSigIdentityUnknown);
  host::setConfiguration(kTrustedCertificates, path("authority.pem") + "\n" TEST_FILES "/signed_nss.pem");
  EXPECT_EQ(verify(field("Signature1")), kSigValid);
  hostVerane_DoProperties(window, field("Signature1"));
  EXPECT_NE(logged().find("Signed by Grace Hopper, certificate issued by Other Authority"), std::string::npos)
      << logged();

  std::string changed = contents(original);
  // One letter for another keeps the length, so the signed range still fits and the contents are
  // what fails.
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

  // The signature is made over the range that the file claims, so even one that leaves something
  // out gets a signature to go with it. The cases hold references to the holders above, which
  // therefore have to live as long.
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
         // The 9 bytes of the first line, with its line break, are left out.
         return {9, gap.begin - 9, gap.end, gap.fileEnd - gap.end};
       },
       kSigInvalid},
      {"not to the end", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         return {0, gap.begin, gap.end, gap.fileEnd - gap.end - 60};
       },
       kSigInvalid},
      {"beyond the end", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // The second part is as long as the whole file, though it begins at gap.end. makeSigned
         // signs just up to the end of the file, so the bytes match and the length is what has to
         // be refused.
         return {0, gap.begin, gap.end, gap.fileEnd};
       },
       kSigInvalid},
      {"wider gap", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // The bytes from 200 up to the digits aren't signed and could be changed unnoticed.
         return {0, 200, gap.end, gap.fileEnd - gap.end};
       },
       kSigInvalid},
      {"gap elsewhere", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // The gap lies between 100 and 200, and the second part ends where the digits begin, so
         // they and the rest of the file are left out.
         return {0, 100, 200, gap.begin - 200};
       },
       kSigInvalid},
      {"second gap", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range { return {0, 100, 200, gap.begin - 200, gap.end, gap.fileEnd - gap.end}; },
       kSigInvalid},
      {"overlapping", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         // The second part begins inside the first, so the bytes from 100 up to the digits are
         // counted twice.
         return {0, gap.begin, 100, gap.fileEnd - 100 - kReserved};
       },
       kSigInvalid},
      {"odd", holder, "adbe.pkcs7.detached", 0,
       [](Gap gap) -> Range {
         return {0, gap.begin, gap.end};
       },
       kSigInvalid},
      {"nothing", holder, "adbe.pkcs7.detached", 0, [](Gap) { return Range{}; }, kSigInvalid},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.name);
    write(path("made.pdf"), makeSigned(one.holder, one.form, one.flags, one.range));
    open(path("made.pdf"));
    EXPECT_EQ(verify(field("made")), one.expected);
  }
}

// The signed bytes are all there, but the document reads something else in their place.
TEST_F(Verification, NoticesWordsThatWereReplacedLater) {
  const std::string honest = makeSigned(authority.issue({}), "adbe.pkcs7.detached", 0, everythingElse);
  const auto append = [&](const std::string& object) {
    // One character is enough, as the objects have numbers below 10. Both calls start from the
    // honest file, so the second change doesn't build on the first.
    const std::string number = object.substr(0, 1);
    char place[32];
    std::snprintf(place, sizeof place, "%010zu 00000 n \n", honest.size());
    const size_t start = honest.size() + object.size();
    // The 10 skips the word startxref and its line break, so /Prev gets the offset of the old
    // section.
    write(path("later.pdf"), honest + object + "xref\n" + number + " 1\n" + place +
                                 "trailer\n<</Size 6/Root 1 0 R/Prev " +
                                 honest.substr(honest.rfind("startxref\n") + 10,
                                               honest.rfind("\n%%EOF") - honest.rfind("startxref\n") - 10) +
                                 ">>\nstartxref\n" + std::to_string(start) + "\n%%EOF\n");
    open(path("later.pdf"));
  };
  // Another page size is a change after the signature, but it leaves the signed bytes and the
  // signature object alone.
  append("3 0 obj\n<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]/Annots[4 0 R]>>\nendobj\n");
  EXPECT_EQ(verify(field("made")), kSigValid);

  // Object 5 is the last one, so it reaches up to the table. The copy keeps its range and digits,
  // which still fit the old bytes; what betrays it is that the document now takes the reason from
  // outside them.
  const size_t signature = honest.find("5 0 obj");
  std::string replaced = honest.substr(signature, honest.find("xref\n") - signature);
  replaced.replace(replaced.find("Agreed"), 6, "Denied");
  append(replaced);
  EXPECT_EQ(verify(field("made")), kSigInvalid);
}
