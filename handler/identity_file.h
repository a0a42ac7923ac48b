// PKCS #12 files: private keys and certificates, which a password protects.
#pragma once

#include <string>
#include <vector>

#include "handler/openssl.h"

struct IdentityFile {
  std::vector<PrivateKey> keys;
  std::vector<Certificate> certificates;  // in any order, also of others
};

// Throws a Refusal when there is no such file, or the password doesn't open it.
IdentityFile readIdentityFile(const std::string& path, const std::string& password);
