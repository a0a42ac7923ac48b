// Who signs: a private key, its certificate and those above it.
#pragma once

#include "handler/digest.h"

class Identity {
 public:
  // The one that the run's settings name. Throws a Refusal when it can't be had.
  static Identity load();

  // Throws a Refusal when its certificate doesn't allow to sign now.
  void check() const;
  // The signature over bytes with this digest: DER of a detached CMS signature, which names its certificate
  // as CAdES asks for.
  std::string sign(const Digest& digest) const;

  X509* certificate() const { return m_certificate.get(); }
  std::string name() const { return displayName(X509_get_subject_name(certificate())); }

 private:
  Owned<EVP_PKEY, EVP_PKEY_free> m_key;
  Certificate m_certificate;
  Certificates m_others;
};
