// Throw-away certificates: an authority, and people whom it vouches for.
#pragma once

#include <openssl/evp.h>
#include <openssl/x509.h>

#include <memory>
#include <string>

struct Person {
  const char* name = "Ada Lovelace";
  int firstDay = -1, lastDay = 30;  // from today
  const char* keyUsage = "digitalSignature";
  const char* purposes = nullptr;
};

struct Holder {
  // What a cryptographic library makes of the bytes: a detached CMS signature, with these of its flags.
  std::string sign(const std::string& bytes, unsigned flags = 0) const;

  std::shared_ptr<EVP_PKEY> key;
  std::shared_ptr<X509> certificate;
};

class Authority {
 public:
  explicit Authority(const char* name);
  Holder issue(const Person& person) const;
  // What others need to trust it.
  void writeCertificate(const std::string& path) const;
  // A PKCS #12 file.
  void writeIdentity(const Holder& holder, const std::string& path, const char* password) const;

 private:
  Holder make(const Person& person, const char* constraints) const;

  Holder m_own;
};
