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

// The function is part of the type, so the deleter has no state to carry along.
template <auto release>
struct Release {
  template <class T>
  void operator()(T* object) const {
    release(object);
  }
};
template <class T, auto release>
using Owned = std::unique_ptr<T, Release<release>>;

// Frees the certificates with the stack, so each one pushed has to bring a reference of its own.
inline void freeCertificates(STACK_OF(X509) * certificates) { sk_X509_pop_free(certificates, X509_free); }

using PrivateKey = Owned<EVP_PKEY, EVP_PKEY_free>;
using Certificate = Owned<X509, X509_free>;
using Certificates = Owned<STACK_OF(X509), freeCertificates>;

// The caller keeps its reference, and the result holds another one.
inline Certificate share(X509* certificate) {
  X509_up_ref(certificate);
  return Certificate(certificate);
}

// As "1.2.840.113549.2.5".
inline std::string numberOf(const ASN1_OBJECT* identifier) {
  char number[80] = "";
  // The last argument asks for digits even where OpenSSL knows a name.
  OBJ_obj2txt(number, sizeof number, identifier, 1);
  return number;
}
