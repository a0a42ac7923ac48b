/*
 * Keeps a digest in m_digest and brings it forward with each Update. MD5 gathers its state in
 * m_running, from Init to Final, while the quick digest has its whole state in the first four
 * bytes, highest first.
 */
#include "plugin/mdp/digest/hash_record.h"

#include <algorithm>
#include <cstring>

// The number in the first bytes; missing ones at its end count as 0.
static u32 bigEndian(const void* bytes, i32 count, i32 width) {
  u32 value = 0;
  for (i32 i = 0; i < width; ++i) value = value << 8 | (i < count ? static_cast<const u8*>(bytes)[i] : 0u);
  return value;
}

u32 HashRec::quickStep(u32 state, u32 value) {
  const u32 mixed = state ^ value;
  // The constant comes in only when the shift loses a 1 bit. Order counts: from 0, the values 1
  // and 2 give 0, but 2 and 1 give 10.
  return mixed << 1 ^ (mixed >> 31 ? 0x04C11DB7 : 0);
}

HashRec::HashRec(HashType type, const void* digest) : m_type(type) {
  if (digest) std::memcpy(m_digest.data(), digest, length());
}

HashRec& HashRec::operator=(const HashRec& other) {
  m_type = other.m_type;
  m_digest = other.m_digest;
  m_running.reset();
  return *this;
}

void HashRec::Init() {
  m_digest = {};
  if (m_type == HashType::kMD5) m_running = std::make_unique<Checksum>(kDigestMD5);
}

void HashRec::Update(const void* bytes, i32 count) {
  if (m_type == HashType::kMD5) {
    // Of 70,000 bytes the first 4,464 count. A wider cast would change digests that documents
    // already hold.
    m_running->update(bytes, static_cast<u16>(count));
    return;
  }
  const bool isNumber = count == 1 || count == 2 || count == 4;
  const u32 state = quickStep(bigEndian(digest(), 4, 4), isNumber ? bigEndian(bytes, count, count) : 0);
  for (u32 i = 0; i < 4; ++i) m_digest[i] = static_cast<u8>(state >> (24 - 8 * i));
}

void HashRec::Final() {
  if (m_running) m_running->finish(m_digest.data());
}

void HashRec::CopyHash(void* out) const { std::memcpy(out, digest(), length()); }

bool operator<(const HashRec& a, const HashRec& b) {
  return std::memcmp(a.digest(), b.digest(), a.length()) < 0;
}

u32 HashRec::HashBytes(const char* bytes, i32 count) {
  u32 state = 0;
  // Five bytes take two steps, the second filled up with three zeros.
  for (; count > 0; bytes += 4, count -= 4) state = quickStep(state, bigEndian(bytes, count, 4));
  return state;
}
