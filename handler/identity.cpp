#include "handler/identity.h"

#include <openssl/err.h>

#include "handler/refusal.h"
#include "host/api/core.h"
#include "host/api/signing.h"

namespace {

const char* setting(const char* key) { return hostCore_GetConfiguration(hostCore_AtomFromString(key)); }

Owned<PKCS12, PKCS12_free> readFile(const char* path) {
  const Owned<BIO, BIO_free> file(BIO_new_file(path, "rb"));
  if (!file) throw Refusal{"The identity can't be read from " + std::string(path) + "."};
  Owned<PKCS12, PKCS12_free> contents(d2i_PKCS12_bio(file.get(), nullptr));
  if (!contents) throw Refusal{std::string(path) + " holds no identity. A PKCS #12 file is needed."};
  return contents;
}

void require(bool isDone) {
  if (!isDone) throw Refusal{"The private key of the identity can't sign."};
}

// Ties the signature to this very certificate, so that no other one with the same key passes for it.
void nameCertificate(PKCS7_SIGNER_INFO* signer, X509* certificate) {
  const Owned<ESS_SIGNING_CERT_V2, ESS_SIGNING_CERT_V2_free> reference(
      OSSL_ESS_signing_cert_v2_new_init(EVP_sha256(), certificate, nullptr, 1));
  unsigned char* der = nullptr;
  const int length = i2d_ESS_SIGNING_CERT_V2(reference.get(), &der);
  require(length > 0);
  Owned<ASN1_STRING, ASN1_STRING_free> sequence(ASN1_STRING_new());
  ASN1_STRING_set0(sequence.get(), der, length);
  require(PKCS7_add_signed_attribute(signer, NID_id_smime_aa_signingCertificateV2, V_ASN1_SEQUENCE,
                                     sequence.get()));
  sequence.release();
}

}  // namespace

Identity Identity::load() {
  const char* path = setting(kSigningIdentity);
  if (!path || !*path) throw Refusal{"There is no identity to sign with. Name its PKCS #12 file."};
  const auto file = readFile(path);
  const char* password = setting(kSigningPassword);
  // Files made years ago are encrypted in ways that OpenSSL has put aside.
  const Owned<OSSL_PROVIDER, OSSL_PROVIDER_unload> legacy(OSSL_PROVIDER_try_load(nullptr, "legacy", 1));

  EVP_PKEY* key = nullptr;
  X509* certificate = nullptr;
  STACK_OF(X509)* others = nullptr;
  const bool isOpen = PKCS12_parse(file.get(), password ? password : "", &key, &certificate, &others);
  Identity identity;
  identity.m_key.reset(key);
  identity.m_certificate.reset(certificate);
  identity.m_others.reset(others);
  const bool isPassword = isOpen || ERR_GET_REASON(ERR_peek_last_error()) != PKCS12_R_MAC_VERIFY_FAILURE;
  ERR_clear_error();
  if (!isPassword) throw Refusal{"The password doesn't open the identity in " + std::string(path) + "."};
  if (!isOpen || !key || !certificate)
    throw Refusal{std::string(path) + " holds no private key with its certificate."};
  return identity;
}

void Identity::check() const {
  const std::string whose = "The certificate of " + name();
  if (X509_cmp_current_time(X509_get0_notAfter(certificate())) < 0) throw Refusal{whose + " has expired."};
  if (X509_cmp_current_time(X509_get0_notBefore(certificate())) > 0)
    throw Refusal{whose + " isn't valid yet."};
  if (const std::string flaw = flawAsSigner(certificate()); !flaw.empty())
    throw Refusal{whose + " " + flaw + "."};
  for (const std::string kind : {"Ed25519", "Ed448", "RSA-PSS"}) {
    if (EVP_PKEY_is_a(m_key.get(), kind.c_str()))
      throw Refusal{whose + " has an " + kind +
                    " key, which can't sign here. A plain RSA or an ECDSA key can."};
  }
}

// By the older of OpenSSL's two interfaces: the newer one always adds a time, which has to stand in the
// signature dictionary alone.
std::string Identity::sign(const Digest& digest) const {
  const Owned<PKCS7, PKCS7_free> signature(PKCS7_new());
  require(PKCS7_set_type(signature.get(), NID_pkcs7_signed) &&
          PKCS7_content_new(signature.get(), NID_pkcs7_data) && PKCS7_set_detached(signature.get(), 1));
  PKCS7_SIGNER_INFO* const signer =
      PKCS7_add_signature(signature.get(), m_certificate.get(), m_key.get(), EVP_sha256());
  require(signer && PKCS7_add_certificate(signature.get(), m_certificate.get()));
  for (int i = 0; i < sk_X509_num(m_others.get()); ++i)
    require(PKCS7_add_certificate(signature.get(), sk_X509_value(m_others.get(), i)));
  require(PKCS7_add_attrib_content_type(signer, nullptr) &&
          PKCS7_add1_attrib_digest(signer, digest.data(), digest.size()));
  nameCertificate(signer, m_certificate.get());
  require(PKCS7_SIGNER_INFO_sign(signer));

  unsigned char* der = nullptr;
  const int length = i2d_PKCS7(signature.get(), &der);
  require(length > 0);
  const std::string bytes(reinterpret_cast<char*>(der), static_cast<size_t>(length));
  OPENSSL_free(der);
  return bytes;
}
