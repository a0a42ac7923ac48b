// Who signs: a private key, its certificate and those above it.
#pragma once

#include "handler/certificate.h"
#include "handler/digest.h"

class Identity {
 public:
  // The one that the run's settings name. Throws a Refusal when it can't be had.
  static Identity load();

  // Throws a Refusal when its certificate or its kind of key doesn't allow to sign now.
  void check() const;
  // The signature over bytes with this digest: DER of a detached CMS signature, which names its certificate
  // as CAdES asks for.
  std::string sign(const Digest& digest) const;

  X509* certificate() const { return m_certificate.get(); }
  std::string name() const { return holderName(certificate()); }

 private:
  PrivateKey m_key;
  Certificate m_certificate;
  Certificates m_others;
};
