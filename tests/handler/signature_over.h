// A detached signature, as a cryptographic library makes it.
#pragma once

#include <gtest/gtest.h>
#include <openssl/cms.h>

#include "tests/support/certificates.h"

// Signs the bytes with OpenSSL and returns the signature in DER, without the bytes themselves and
// without converting their line ends.
inline std::string signatureOver(const std::string& bytes, const Holder& holder, unsigned flags) {
  flags |= CMS_DETACHED | CMS_BINARY;
  BIO* const input = BIO_new_mem_buf(bytes.data(), static_cast<int>(bytes.size()));
  BIO* const output = BIO_new(BIO_s_mem());
  CMS_ContentInfo* const signature =
      CMS_sign(holder.certificate.get(), holder.key.get(), nullptr, input, flags);
  EXPECT_TRUE(signature && i2d_CMS_bio(output, signature));
  char* der = nullptr;
  const size_t length = BIO_get_mem_data(output, &der);
  // The pointer leads into the memory of output, so the result must be copied before that is
  // freed.
  const std::string result(der, length);
  CMS_ContentInfo_free(signature);
  BIO_free(input);
  BIO_free(output);
  return result;
}
