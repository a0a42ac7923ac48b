// Takes what is fed to it into one digest: a quick one of 4 bytes, for comparisons within a run, or MD5 for
// digests that documents keep. The same code feeds both.
#pragma once

#include <array>
#include <memory>

#include "plugin/mdp/digest/checksum.h"

enum class HashType : u32 {
  kQuick = 0,  // 4 bytes; compared only within one run
  kMD5 = 1,    // 16 bytes; stored in documents
};

// HashRec hash(type); hash.Init(); hash.Update(…); …; hash.Final(); hash.CopyHash(digest);
//
// A copy has the digest, but can't be fed on.
class HashRec {
 public:
  // Holds this digest, or zeros.
  explicit HashRec(HashType type, const void* digest = nullptr);
  HashRec(const HashRec& other) : m_type(other.m_type), m_digest(other.m_digest) {}
  HashRec& operator=(const HashRec& other);

  void Init();
  // MD5 takes count modulo 65,536 bytes: digests in signed documents were made so. The quick digest takes one
  // number a call, big-endian in 1, 2 or 4 bytes, and 0 for any other count.
  void Update(const void* bytes, i32 count);
  void Final();

  const u8* digest() const { return m_digest.data(); }
  u32 length() const { return m_type == HashType::kMD5 ? 16 : 4; }
  void CopyHash(void* out) const;
  // By the bytes of digests of one type.
  friend bool operator<(const HashRec& a, const HashRec& b);
  friend bool operator==(const HashRec& a, const HashRec& b) { return a.m_digest == b.m_digest; }

  // The quick digest of a string as a number, four bytes a step.
  static u32 HashBytes(const char* bytes, i32 count);
  // What one number makes of a quick digest.
  static u32 quickStep(u32 state, u32 value);

 private:
  HashType m_type;
  std::array<u8, 16> m_digest = {};
  std::unique_ptr<Checksum> m_running;
};
