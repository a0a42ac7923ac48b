// A digest while it is being made, and the bytes that each plain value becomes in it: a tag of one byte for
// its type, numbers in four bytes with the highest first.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "plugin/foundation/cos/cos_object.h"
#include "plugin/mdp/digest/hash_record.h"

class DigestFeed {
 public:
  explicit DigestFeed(HashType type) : m_type(type), m_hash(type) { m_hash.Init(); }

  void HashTag(CosType type);
  void HashLength(i32 value);
  void HashPair(i32 first, u32 second);
  // A piece of a stream's data.
  void HashBytes(std::string_view bytes, bool withLength = false);

  void HashNull() { HashTag(kCosNull); }
  void HashBoolean(bool value);
  void HashInteger(i32 value);
  // Only the nearest whole number counts, halves upwards.
  void HashFixed(QSFixed value);
  void HashName(Atom name) { hashText(kCosName, hostCore_AtomGetString(name)); }
  void HashString(std::string_view bytes) { hashText(kCosString, bytes); }
  // Without its white space.
  void HashNormalizedString(std::string bytes);
  // Any object that holds no others, by the rule for its type.
  void HashScalar(CCosObj object);

  // As they are, in one HashRec::Update.
  void add(const void* bytes, i32 count) { m_hash.Update(bytes, count); }
  void add(const HashRec& part) { add(part.digest(), static_cast<i32>(part.length())); }

  // Nothing can be fed afterwards.
  HashRec finish();

 private:
  void hashText(CosType type, std::string_view bytes);

  const HashType m_type;
  HashRec m_hash;
};

std::array<u8, 4> ConvertUns32ToBigEndian(u32 value);
// Upper case, the high digit first.
std::array<char, 2> BinToHex(u8 byte);
