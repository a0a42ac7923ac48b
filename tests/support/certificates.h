// Throw-away certificates: an authority, and people whom it vouches for.
#pragma once

#include <openssl/evp.h>
#include <openssl/x509.h>

#include <memory>
#include <string>
#include <vector>

struct Person {
  std::string name = "Ada Lovelace";
  int firstDay = -1, lastDay = 30;  // from today
  const char* keyUsage = "digitalSignature";
  const char* purposes = nullptr;
  const char* keyKind = "RSA";
  int keyBits = 2048;
  const char* digest = "SHA256";          // with which it is issued
  const char* serialNumber = nullptr;     // in the subject
  const char* alternativeName = nullptr;  // as "email:ada@example.org"
  const char* unusual = nullptr;          // the number of one more critical extension
};

struct Holder {
  // What a cryptographic library makes of the bytes: a detached CMS signature, with these of its flags.
  std::string sign(const std::string& bytes, unsigned flags = 0, const char* digest = "SHA256") const;
  // What others need to trust it.
  void writeCertificate(const std::string& path) const;

  std::shared_ptr<EVP_PKEY> key;
  std::shared_ptr<X509> certificate;
  std::vector<std::shared_ptr<X509>> above{};   // but for the root; they go into its signatures
  std::vector<std::shared_ptr<X509>> listed{};  // as the certificates that signed, when it lists any
};

class Authority {
 public:
  explicit Authority(const char* name) : Authority(Person{.name = name}) {}
  // A root, when it has no issuer.
  explicit Authority(Person itself, const Authority* issuer = nullptr);
  Holder issue(const Person& person) const;
  const Holder& itself() const { return m_own; }
  void writeCertificate(const std::string& path) const { m_own.writeCertificate(path); }
  // A PKCS #12 file.
  void writeIdentity(const Holder& holder, const std::string& path, const char* password) const;
  // One with several keys.
  static void writeIdentities(const std::vector<Holder>& holders, const std::string& path,
                              const char* password);

 private:
  Holder make(const Person& person, const char* constraints) const;

  Holder m_own;
};
