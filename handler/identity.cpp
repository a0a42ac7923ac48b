/*
 * Takes a private key and its certificate from the PKCS #12 file that the settings name, and signs
 * digests with them. load() pairs the keys with the certificates that fit them and prefers a pair
 * that can sign now. check() asks the same question again, of the chosen pair alone; sign()
 * doesn't call it. The signature is a PKCS7 structure whose signed attributes carry the digest, so
 * the signed bytes themselves aren't needed here.
 */
#include "handler/identity.h"

#include <openssl/err.h>

#include <algorithm>
#include <vector>

#include "handler/identity_file.h"
#include "handler/refusal.h"
#include "host/api/core.h"
#include "host/api/signing.h"

namespace {

const char* setting(const char* key) { return hostCore_GetConfiguration(hostCore_AtomFromString(key)); }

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
  // The string takes der over and frees it, so there is no OPENSSL_free here as there is in
  // sign().
  ASN1_STRING_set0(sequence.get(), der, length);
  require(PKCS7_add_signed_attribute(signer, NID_id_smime_aa_signingCertificateV2, V_ASN1_SEQUENCE,
                                     sequence.get()));
  // From here on the signer's attribute owns it. Released only after the call has succeeded, since
  // a failed one leaves it with us.
  sequence.release();
}

// Borrowed from the IdentityFile, which has to outlive the pair.
struct Pair {
  EVP_PKEY* key;
  X509* certificate;
};

std::vector<Pair> pairsIn(const IdentityFile& file) {
  std::vector<Pair> pairs;
  for (const PrivateKey& key : file.keys)
    for (const Certificate& certificate : file.certificates)
      if (X509_check_private_key(certificate.get(), key.get()))
        pairs.push_back({key.get(), certificate.get()});
  // Each key is tried with each certificate, and those that don't fit leave errors behind that
  // mean nothing.
  ERR_clear_error();
  return pairs;
}

// What keeps it from signing now: words that follow "The certificate". Empty when nothing does.
std::string obstacleTo(const Pair& pair) {
  if (X509_cmp_current_time(X509_get0_notAfter(pair.certificate)) < 0) return "has expired";
  if (X509_cmp_current_time(X509_get0_notBefore(pair.certificate)) > 0) return "isn't valid yet";
  if (const std::string flaw = flawAsSigner(pair.certificate); !flaw.empty()) return flaw;
  // RSA-PSS is a type of its own to OpenSSL, so a plain RSA key isn't caught by it.
  for (const std::string kind : {"Ed25519", "Ed448", "RSA-PSS"})
    if (EVP_PKEY_is_a(pair.key, kind.c_str()))
      return "has an " + kind + " key, which can't sign here. A plain RSA or an ECDSA key can";
  return {};
}

}  // namespace

// Old certificates stand there beside renewed ones, and keys that only decrypt.
Identity Identity::load() {
  const char* path = setting(kSigningIdentity);
  if (!path || !*path) throw Refusal{"There is no identity to sign with. Name its PKCS #12 file."};
  const char* password = setting(kSigningPassword);
  const IdentityFile file = readIdentityFile(path, password ? password : "");
  const std::vector<Pair> pairs = pairsIn(file);
  if (pairs.empty()) throw Refusal{std::string(path) + " holds no private key with its certificate."};
  const auto usable = std::ranges::find_if(pairs, [](const Pair& pair) { return obstacleTo(pair).empty(); });
  // With no usable pair the first is taken all the same, so that check() can say what stands in
  // its way.
  const Pair& chosen = usable == pairs.end() ? pairs.front() : *usable;

  Identity identity;
  // The file frees its own reference when load() returns.
  EVP_PKEY_up_ref(chosen.key);
  identity.m_key.reset(chosen.key);
  identity.m_certificate = share(chosen.certificate);
  identity.m_others.reset(sk_X509_new_null());
  // Compared by address, as the chosen one comes from this same list.
  for (const Certificate& other : file.certificates)
    if (other.get() != chosen.certificate)
      sk_X509_push(identity.m_others.get(), share(other.get()).release());
  return identity;
}

void Identity::check() const {
  if (const std::string obstacle = obstacleTo({m_key.get(), certificate()}); !obstacle.empty())
    throw Refusal{"The certificate of " + name() + " " + obstacle + "."};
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
  // The signature covers the attributes, and the document only through the digest among them, so
  // all of them must be added before PKCS7_SIGNER_INFO_sign(). No type given means plain data.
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
