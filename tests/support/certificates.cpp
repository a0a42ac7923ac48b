#include "tests/support/certificates.h"

#include <openssl/cms.h>
#include <openssl/ess.h>
#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/rand.h>
#include <openssl/rsa.h>
#include <openssl/x509v3.h>
#include <stdexcept>

#include <cstdint>
#include <cstdlib>
#include <string_view>

namespace {

void require(bool isDone) {
  if (!isDone) std::abort();
}

void extend(X509* certificate, int type, const char* value) {
  X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, type, value);
  require(extension && X509_add_ext(certificate, extension, -1));
  X509_EXTENSION_free(extension);
}

void demand(X509* certificate, const char* number) {
  ASN1_OCTET_STRING* const nothing = ASN1_OCTET_STRING_new();
  ASN1_OCTET_STRING_set(nothing, reinterpret_cast<const unsigned char*>("\5"), 2);
  ASN1_OBJECT* const kind = OBJ_txt2obj(number, 1);
  X509_EXTENSION* extension = X509_EXTENSION_create_by_OBJ(nullptr, kind, 1, nothing);
  require(extension && X509_add_ext(certificate, extension, -1));
  X509_EXTENSION_free(extension);
  ASN1_OBJECT_free(kind);
  ASN1_OCTET_STRING_free(nothing);
}

// Without the checks of its length that a careful authority makes.
void addToSubject(X509* certificate, const char* key, const std::string& text) {
  require(X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), key, V_ASN1_UTF8STRING,
                                     reinterpret_cast<const unsigned char*>(text.data()),
                                     static_cast<int>(text.size()), -1, 0));
}

EVP_PKEY* makeKey(const Person& person) {
  EVP_PKEY_CTX* const maker = EVP_PKEY_CTX_new_from_name(nullptr, person.keyKind, nullptr);
  require(maker && EVP_PKEY_keygen_init(maker) == 1);
  if (std::string_view(person.keyKind).starts_with("RSA"))
    EVP_PKEY_CTX_set_rsa_keygen_bits(maker, person.keyBits);
  EVP_PKEY* key = nullptr;
  require(EVP_PKEY_generate(maker, &key) == 1);
  EVP_PKEY_CTX_free(maker);
  return key;
}

void listCertificates(CMS_SignerInfo* signer, const std::vector<std::shared_ptr<X509>>& listed) {
  STACK_OF(X509)* const others = sk_X509_new_null();
  for (size_t i = 1; i < listed.size(); ++i) sk_X509_push(others, listed[i].get());
  ESS_SIGNING_CERT_V2* const list =
      OSSL_ESS_signing_cert_v2_new_init(EVP_sha256(), listed.front().get(), others, 1);
  unsigned char* der = nullptr;
  const int length = i2d_ESS_SIGNING_CERT_V2(list, &der);
  require(length > 0 && CMS_signed_add1_attr_by_NID(signer, NID_id_smime_aa_signingCertificateV2,
                                                    V_ASN1_SEQUENCE, der, length));
  OPENSSL_free(der);
  ESS_SIGNING_CERT_V2_free(list);
  sk_X509_free(others);
}

}  // namespace

Authority::Authority(Person itself, const Authority* issuer) {
  itself.keyUsage = "keyCertSign";
  m_own = (issuer ? issuer : this)->make(itself, "critical,CA:TRUE");
}

Holder Authority::issue(const Person& person) const { return make(person, "CA:FALSE"); }

Holder Authority::make(const Person& person, const char* constraints) const {
  Holder holder{{makeKey(person), EVP_PKEY_free}, {X509_new(), X509_free}};
  const Holder& issuer = m_own.key ? m_own : holder;
  X509* const certificate = holder.certificate.get();
  X509_set_version(certificate, 2);
  std::uint64_t serial = 0;
  RAND_bytes(reinterpret_cast<unsigned char*>(&serial), 7);
  ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificate), serial);
  X509_time_adj_ex(X509_getm_notBefore(certificate), person.firstDay, 0, nullptr);
  X509_time_adj_ex(X509_getm_notAfter(certificate), person.lastDay, 0, nullptr);
  addToSubject(certificate, "CN", person.name);
  if (person.serialNumber) addToSubject(certificate, "serialNumber", person.serialNumber);
  X509_set_issuer_name(certificate, X509_get_subject_name(issuer.certificate.get()));
  X509_set_pubkey(certificate, holder.key.get());
  extend(certificate, NID_basic_constraints, constraints);
  extend(certificate, NID_key_usage, person.keyUsage);
  if (person.purposes) extend(certificate, NID_ext_key_usage, person.purposes);
  if (person.alternativeName) extend(certificate, NID_subject_alt_name, person.alternativeName);
  if (person.unusual) demand(certificate, person.unusual);
  require(X509_sign(certificate, issuer.key.get(), EVP_get_digestbyname(person.digest)));
  holder.above = issuer.above;
  if (X509_self_signed(issuer.certificate.get(), 1) != 1) holder.above.push_back(issuer.certificate);
  return holder;
}

void Holder::writeCertificate(const std::string& path) const {
  BIO* file = BIO_new_file(path.c_str(), "wb");
  require(file && PEM_write_bio_X509(file, certificate.get()));
  BIO_free(file);
}

static void writeFile(PKCS12* identity, const std::string& path) {
  BIO* const file = BIO_new_file(path.c_str(), "wb");
  require(identity && file && i2d_PKCS12_bio(file, identity));
  BIO_free(file);
  PKCS12_free(identity);
}

void Authority::writeIdentities(const std::vector<Holder>& holders, const std::string& path,
                                const char* password) {
  constexpr int kPlain = -1;
  STACK_OF(PKCS12_SAFEBAG)* bags = nullptr;
  for (const Holder& holder : holders)
    require(PKCS12_add_cert(&bags, holder.certificate.get()) &&
            PKCS12_add_key(&bags, holder.key.get(), 0, 1, kPlain, nullptr));
  STACK_OF(PKCS7)* safes = nullptr;
  require(PKCS12_add_safe(&safes, bags, kPlain, 0, nullptr));
  PKCS12* const identity = PKCS12_add_safes(safes, 0);
  require(PKCS12_set_mac(identity, password, -1, nullptr, 0, 1, nullptr));
  sk_PKCS12_SAFEBAG_pop_free(bags, PKCS12_SAFEBAG_free);
  sk_PKCS7_pop_free(safes, PKCS7_free);
  writeFile(identity, path);
}

void Authority::writeIdentity(const Holder& holder, const std::string& path, const char* password) const {
  STACK_OF(X509)* const others = sk_X509_new_null();
  sk_X509_push(others, m_own.certificate.get());
  PKCS12* identity =
      PKCS12_create(password, "identity", holder.key.get(), holder.certificate.get(), others, 0, 0, 0, 0, 0);
  sk_X509_free(others);
  writeFile(identity, path);
}

std::string Holder::sign(const std::string& bytes, unsigned flags, const char* digest) const {
  flags |= CMS_DETACHED | CMS_BINARY;
  BIO* const input = BIO_new_mem_buf(bytes.data(), static_cast<int>(bytes.size()));
  BIO* const output = BIO_new(BIO_s_mem());
  CMS_ContentInfo* const signature = CMS_sign(nullptr, nullptr, nullptr, nullptr, flags | CMS_PARTIAL);
  for (const auto& other : above) CMS_add1_cert(signature, other.get());
  CMS_SignerInfo* const signer =
      CMS_add1_signer(signature, certificate.get(), key.get(), EVP_get_digestbyname(digest), flags);
  if (!listed.empty()) listCertificates(signer, listed);
  if (!signer || !CMS_final(signature, input, nullptr, flags) || !i2d_CMS_bio(output, signature))
    throw std::runtime_error("no signature");
  char* der = nullptr;
  const size_t length = BIO_get_mem_data(output, &der);
  const std::string result(der, length);
  CMS_ContentInfo_free(signature);
  BIO_free(input);
  BIO_free(output);
  return result;
}
