// MD5 and SHA-1 of bytes that come in pieces.
#pragma once

#include <memory>

#include "host/api/verane.h"

struct _GChecksum;

class Checksum {
 public:
  explicit Checksum(VRDigestMethod method);
  void update(const void* bytes, size_t count);
  // 16 bytes for MD5, 20 for SHA-1. The digest ends here.
  u32 length() const;
  void finish(u8* digest);

 private:
  struct Free {
    void operator()(_GChecksum* checksum) const;
  };

  VRDigestMethod m_method;
  std::unique_ptr<_GChecksum, Free> m_state;
};
