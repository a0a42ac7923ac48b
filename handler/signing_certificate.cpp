/*
 * Checks a certificate against the attributes in which a signature names its signer, of which
 * there are two versions. Each is fetched from the signature, cut down to its first certificate as
 * plain bytes and decoded again; then OpenSSL compares it with a list that holds just the one
 * certificate. The cut is needed because OpenSSL would look for the other named certificates in
 * that list too.
 */
#include "handler/signing_certificate.h"

#include <string_view>

namespace {

struct Element {
  std::string_view content, whole;
};

// The sequence of ASN.1 at the front of these bytes; empty when there is none.
Element frontOf(std::string_view bytes) {
  const auto* const begin = reinterpret_cast<const unsigned char*>(bytes.data());
  const unsigned char* at = begin;
  long length = 0;
  int tag = 0, kind = 0;
  // Primitive values, indefinite lengths and broken bytes give another result here, so they come
  // out empty. Otherwise the call has moved "at" behind the head.
  if (ASN1_get_object(&at, &length, &tag, &kind, static_cast<long>(bytes.size())) != V_ASN1_CONSTRUCTED)
    return {};
  const auto head = static_cast<size_t>(at - begin), size = static_cast<size_t>(length);
  return {bytes.substr(head, size), bytes.substr(0, head + size)};
}

std::string sequenceOf(std::string_view content) {
  const int length = static_cast<int>(content.size());
  // The size counts the head too: 200 bytes of content make 203, so the head gets 3.
  const int size = ASN1_object_size(1, length, V_ASN1_SEQUENCE);
  std::string head(static_cast<size_t>(size - length), '\0');
  auto* at = reinterpret_cast<unsigned char*>(head.data());
  ASN1_put_object(&at, 1, length, V_ASN1_SEQUENCE, V_ASN1_UNIVERSAL);
  return head.append(content);
}

// A list of certificates, and perhaps one of policies.
std::string withFirstCertificateOnly(std::string_view attribute) {
  const std::string_view list = frontOf(frontOf(attribute).content).content;
  return sequenceOf(sequenceOf(frontOf(list).whole));
}

template <class T, auto release, auto decode>
Owned<T, release> attributeOf(CMS_SignerInfo* signature, int type) {
  // With -3, OpenSSL gives nothing when the attribute occurs twice or hasn't exactly one value.
  const auto* sequence = static_cast<const ASN1_STRING*>(
      CMS_signed_get0_data_by_OBJ(signature, OBJ_nid2obj(type), -3, V_ASN1_SEQUENCE));
  if (!sequence) return nullptr;
  const std::string attribute =
      withFirstCertificateOnly({reinterpret_cast<const char*>(ASN1_STRING_get0_data(sequence)),
                                static_cast<size_t>(ASN1_STRING_length(sequence))});
  auto* bytes = reinterpret_cast<const unsigned char*>(attribute.data());
  return Owned<T, release>(decode(nullptr, &bytes, static_cast<long>(attribute.size())));
}

// Frees the list alone: the certificate in it is still the caller's.
void freeStack(STACK_OF(X509) * certificates) { sk_X509_free(certificates); }

}  // namespace

std::optional<bool> isNamedAsSigner(CMS_SignerInfo* signature, X509* certificate) {
  const auto first = attributeOf<ESS_SIGNING_CERT, ESS_SIGNING_CERT_free, d2i_ESS_SIGNING_CERT>(
      signature, NID_id_smime_aa_signingCertificate);
  const auto second = attributeOf<ESS_SIGNING_CERT_V2, ESS_SIGNING_CERT_V2_free, d2i_ESS_SIGNING_CERT_V2>(
      signature, NID_id_smime_aa_signingCertificateV2);
  if (!first && !second) return {};
  const Owned<STACK_OF(X509), freeStack> signer(sk_X509_new_null());
  sk_X509_push(signer.get(), certificate);
  // Where both attributes are present, both have to match. An error counts as a mismatch.
  return OSSL_ESS_check_signing_certs(first.get(), second.get(), signer.get(), 1) == 1;
}
