// What a signer can put into a signature that is sound in itself, or behind it: the first byte says what the
// others are.
#include <openssl/cms.h>
#include <openssl/ec.h>
#include <openssl/err.h>
#include <openssl/x509.h>

#include <cctype>
#include <memory>
#include <tuple>

#include "fuzz/signed_document.h"
#include "host/api/cos.h"
#include "host/api/script.h"
#include "host/api/verane.h"
#include "host/core/paths.h"
#include "host/test/script_driver.h"
#include "tests/support/made_elsewhere.h"

namespace {

// The first byte modulo kParts picks one of these: byte 10 gives 10 % 8 = 2, which is kName.
// kParts is the divisor and must stay last, and another order would give stored inputs another
// meaning.
enum Part : u8 { kContents, kAttribute, kName, kExtension, kEntries, kRange, kUpdate, kData, kParts };

template <auto release>
struct Release {
  void operator()(auto* object) const { release(object); }
};
template <class T, auto release>
using Owned = std::unique_ptr<T, Release<release>>;

// Makes a new self-signed certificate for each input, with the bytes put in as its name or
// extension, or kept as an attribute for sign(). Bytes that do not parse are left out, and signing
// goes on without them.
class Signer {
 public:
  Signer(Part part, std::string_view bytes) {
    // One key serves the whole process, so inputs do not pay for making their own. It is not
    // freed, and key_ merely borrows it.
    static EVP_PKEY* const key = EVP_EC_gen("P-256");
    const auto* der = reinterpret_cast<const unsigned char*>(bytes.data());
    const long size = static_cast<long>(bytes.size());
    // The value 2 stands for X.509 version 3, the first that allows extensions.
    X509_set_version(certificate_.get(), 2);
    X509_time_adj_ex(X509_getm_notBefore(certificate_.get()), -1, 0, nullptr);
    X509_time_adj_ex(X509_getm_notAfter(certificate_.get()), 1, 0, nullptr);
    X509_set_pubkey(certificate_.get(), key);
    if (part == kName) {
      const Owned<X509_NAME, X509_NAME_free> name(d2i_X509_NAME(nullptr, &der, size));
      if (name) {
        X509_set_subject_name(certificate_.get(), name.get());
        X509_set_issuer_name(certificate_.get(), name.get());
      }
    } else if (part == kExtension) {
      const Owned<X509_EXTENSION, X509_EXTENSION_free> extension(d2i_X509_EXTENSION(nullptr, &der, size));
      if (extension) X509_add_ext(certificate_.get(), extension.get(), -1);
    } else if (part == kAttribute) {
      attribute_.reset(d2i_X509_ATTRIBUTE(nullptr, &der, size));
    }
    // Has to follow the name and the extension, because the certificate's signature covers both.
    X509_sign(certificate_.get(), key, EVP_sha256());
    key_ = key;
  }

  std::string sign(const std::string& document) const {
    // CMS_PARTIAL keeps CMS_sign from finishing, so that the signer and the attribute can still be
    // added before CMS_final computes digest and signature.
    constexpr unsigned kFlags = CMS_DETACHED | CMS_BINARY | CMS_PARTIAL | CMS_NOSMIMECAP;
    const Owned<BIO, BIO_free> input(BIO_new_mem_buf(document.data(), static_cast<int>(document.size())));
    const Owned<CMS_ContentInfo, CMS_ContentInfo_free> cms(
        CMS_sign(nullptr, nullptr, nullptr, nullptr, kFlags));
    CMS_SignerInfo* const signer = CMS_add1_signer(cms.get(), certificate_.get(), key_, EVP_sha256(), kFlags);
    if (!signer) return "";
    // The signature covers this attribute, so it must be in place before CMS_final. OpenSSL adds a
    // copy, and attribute_ keeps its own.
    if (attribute_) CMS_signed_add1_attr(signer, attribute_.get());
    if (!CMS_final(cms.get(), input.get(), nullptr, kFlags)) return "";
    unsigned char* der = nullptr;
    const int size = i2d_CMS_ContentInfo(cms.get(), &der);
    const std::string bytes(reinterpret_cast<char*>(der), size > 0 ? static_cast<size_t>(size) : 0);
    OPENSSL_free(der);
    return bytes;
  }

 private:
  Owned<X509, X509_free> certificate_{X509_new()};
  Owned<X509_ATTRIBUTE, X509_ATTRIBUTE_free> attribute_;
  EVP_PKEY* key_ = nullptr;
};

// Two bytes a number: one of those that matter, and how far beside it.
Range rangeFrom(std::string_view bytes, Gap gap) {
  Range range = everythingElse(gap);
  // A copy, so that numbers already replaced do not feed into later ones. With 01 FF as the first
  // pair, range[0] becomes usual[1] - 1. Numbers without a full pair of bytes keep their usual
  // value.
  const Range usual = range;
  for (size_t i = 0; i < range.size() && 2 * i + 1 < bytes.size(); ++i)
    range[i] = usual[static_cast<u8>(bytes[2 * i]) % usual.size()] + static_cast<i8>(bytes[2 * i + 1]);
  return range;
}

// A later revision with these objects.
std::string updated(std::string file, std::string_view objects) {
  const std::string previous = file.substr(file.rfind("startxref\n") + 10, 10);
  std::string table = "xref\n0 0\n";
  // The digits before " 0 obj" become the object's number. For "5 0 obj" at the very start of
  // objects, start is 0 and the entry reads "5 1" with the offset file.size(), which is where
  // objects gets appended below.
  for (size_t end = objects.find(" 0 obj"); end != objects.npos; end = objects.find(" 0 obj", end + 1)) {
    size_t start = end;
    while (start > 0 && std::isdigit(static_cast<u8>(objects[start - 1]))) --start;
    char entry[32];
    std::snprintf(entry, sizeof entry, " 1\n%010zu 00000 n \n", file.size() + start);
    table += std::string(objects.substr(start, end - start)) + entry;
  }
  file += objects;
  // The 1 is for the newline between objects and table, so that startxref points exactly at the
  // word xref.
  const size_t start = file.size() + 1;
  return file + "\n" + table + "trailer\n<</Size 99/Root 1 0 R/Prev " + std::to_string(std::stoul(previous)) +
         ">>\nstartxref\n" + std::to_string(start) + "\n%%EOF\n";
}

// Forms data in no document: whatever is in them, they are as the signer left them.
void signData(std::string_view objects) {
  static const Folder folder;
  static const bool isSigner = (makeSigner(folder), true);
  std::ignore = isSigner;
  const std::string file =
      folder.write("data.fdf", "%FDF-1.2\n" + std::string(objects) + "\ntrailer <</Root 1 0 R>>\n%%EOF\n");
  const host::OwnedPath path(host::newPath(file));
  const HostCosOpenParams params{.path = path.get(), .header = "%FDF-"};
  _t_CosDoc* data = nullptr;
  succeeds([&] { data = hostCos_DocOpenWithParams(&params); });
  if (!data) return;
  succeeds([&] {
    _s_JVObjectRec* const object = hostTest_MakeFDF(data);
    hostTest_SetGlobal("data", object);
    hostJV_ObjectDestroy(object);
    const auto run = [](const char* script) {
      std::string result;
      hostTest_RunScript("Console", "Exec", nullptr, script, &result);
      return result;
    };
    const bool isSigned = run("data.signatureSign({oSig: {name: 'Kelvo.TRKLite'}, nUI: 0})") == "true";
    const std::string status = run("data.signatureValidate().status");
    // A refused signing proves nothing and passes. Once signing has said "true", nothing has
    // changed the data since, so an invalid status means that signing and validating disagree.
    require(!isSigned || status != std::to_string(kSigInvalid), "signed data are valid");
  });
  hostCos_DocClose(data);
}

constexpr const char* kCertifying =
    "/Reference[<</TransformMethod/DocMDP/TransformParams<</Type/TransformParams/P 2/V/1.2>>>>]";

}  // namespace

int LLVMFuzzerTestOneInput(const u8* data, size_t size) {
  if (size == 0 || size > kMostContents) return 0;
  const Part part = static_cast<Part>(data[0] % kParts);
  if (part == kData) {
    startPlugins();
    signData(text(data, size).substr(1));
    return 0;
  }
  // The quotient picks the form independently of the part: bytes 2 and 10 both mean kName, but 10
  // / 8 = 1 is odd and gives ETSI.CAdES.detached.
  const char* const form = data[0] / kParts % 2 ? "ETSI.CAdES.detached" : "adbe.pkcs7.detached";
  const std::string_view bytes = text(data, size).substr(1);
  const Signer signer(part, bytes);
  const auto choose = [&](Gap gap) { return part == kRange ? rangeFrom(bytes, gap) : everythingElse(gap); };
  const auto sign = [&](const std::string& signedBytes) {
    return part == kContents ? std::string(bytes) : signer.sign(signedBytes);
  };
  MoreEntries more;
  if (part == kEntries || part == kUpdate)
    more = {"/Perms<</DocMDP 5 0 R>>", part == kEntries ? std::string(bytes) : kCertifying};
  std::string document = makeSigned(form, choose, sign, more);
  if (part == kUpdate) document = updated(std::move(document), bytes);
  // Input that failed to parse leaves entries in OpenSSL's error queue, which would otherwise
  // still be there during the examination.
  ERR_clear_error();
  // The certificate is signed with its own key and made up on the spot, so even a sound signature
  // must stay below kSigValid.
  require(examineSignatures(document) < kSigValid, "nobody unknown is trusted");
  return 0;
}
