// OpenSSL's objects, owned.
#pragma once

#include <openssl/bio.h>
#include <openssl/cms.h>
#include <openssl/ess.h>
#include <openssl/evp.h>
#include <openssl/pkcs12.h>
#include <openssl/pkcs7.h>
#include <openssl/provider.h>
#include <openssl/x509.h>
#include <openssl/x509_vfy.h>
#include <openssl/x509v3.h>

#include <memory>
#include <string>

template <auto release>
struct Release {
  template <class T>
  void operator()(T* object) const {
    release(object);
  }
};
template <class T, auto release>
using Owned = std::unique_ptr<T, Release<release>>;

inline void freeCertificates(STACK_OF(X509) * certificates) { sk_X509_pop_free(certificates, X509_free); }

using Certificate = Owned<X509, X509_free>;
using Certificates = Owned<STACK_OF(X509), freeCertificates>;

inline Certificate share(X509* certificate) {
  X509_up_ref(certificate);
  return Certificate(certificate);
}

// An entry of a certificate's subject or issuer in UTF-8; empty when there is none.
inline std::string nameEntry(const X509_NAME* name, int entry) {
  const int index = X509_NAME_get_index_by_NID(name, entry, -1);
  if (index < 0) return {};
  unsigned char* text = nullptr;
  const int length = ASN1_STRING_to_UTF8(&text, X509_NAME_ENTRY_get_data(X509_NAME_get_entry(name, index)));
  if (length < 0) return {};
  const std::string result(reinterpret_cast<char*>(text), static_cast<size_t>(length));
  OPENSSL_free(text);
  return result;
}

// What people call the one it was made out to.
inline std::string displayName(const X509_NAME* name) {
  for (const int entry : {NID_commonName, NID_organizationName, NID_pkcs9_emailAddress}) {
    if (std::string text = nameEntry(name, entry); !text.empty()) return text;
  }
  return {};
}

// A certificate that names no purposes may be used for all. Those of web sites are no person's, and
// authorities that the system trusts give them to anybody who has a site.
inline bool maySignDocuments(X509* certificate) {
  const uint32_t purposes = X509_get_extended_key_usage(certificate);
  const bool isForSites = (purposes & XKU_SSL_SERVER) && !(purposes & (XKU_SMIME | XKU_ANYEKU));
  return !isForSites && (X509_get_key_usage(certificate) & (KU_DIGITAL_SIGNATURE | KU_NON_REPUDIATION));
}
