// SHA-256 of bytes that come in pieces.
#pragma once

#include <array>

#include "handler/openssl.h"

using Digest = std::array<unsigned char, 32>;

class Sha256 {
 public:
  Sha256() : m_state(EVP_MD_CTX_new()) { EVP_DigestInit_ex(m_state.get(), EVP_sha256(), nullptr); }
  void update(const void* bytes, size_t size) { EVP_DigestUpdate(m_state.get(), bytes, size); }
  // Good for one call: EVP_DigestFinal_ex ends the state, which isn't set up again here. SHA-256
  // gives 32 bytes, just what a Digest holds.
  Digest finish() {
    Digest digest;
    EVP_DigestFinal_ex(m_state.get(), digest.data(), nullptr);
    return digest;
  }

 private:
  Owned<EVP_MD_CTX, EVP_MD_CTX_free> m_state;
};
