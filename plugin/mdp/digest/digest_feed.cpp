/*
 * Turns plain PDF values into the bytes that a HashRec takes in. For MD5 a value is a type tag
 * followed by its data, with a length before text. The quick digest takes one number a call, so
 * text and stream data are first reduced to a number and fed as a pair. Everything runs on into
 * m_hash, so the order of calls is part of the result, and finish() comes last.
 */
#include "plugin/mdp/digest/digest_feed.h"

namespace {

constexpr i32 kUnknownType = 9999;

i32 countOf(std::string_view bytes) { return static_cast<i32>(bytes.size()); }

// The form feed stays.
void Normalize(std::string& bytes) {
  std::erase_if(bytes,
                [](char byte) { return std::string_view("\t\n\v\r ").find(byte) != std::string::npos; });
}

}  // namespace

void DigestFeed::HashTag(CosType type) {
  const u8 tag = static_cast<u8>(type);
  add(&tag, 1);
}

void DigestFeed::HashLength(i32 value) { add(ConvertUns32ToBigEndian(static_cast<u32>(value)).data(), 4); }

void DigestFeed::HashPair(i32 first, u32 second) {
  HashLength(first);
  HashLength(static_cast<i32>(second));
}

void DigestFeed::HashBytes(std::string_view bytes, bool withLength) {
  if (m_type == HashType::kQuick)
    return HashPair(kCosStream, HashRec::HashBytes(bytes.data(), countOf(bytes)));
  if (withLength) HashLength(countOf(bytes));
  add(bytes.data(), countOf(bytes));
}

void DigestFeed::HashBoolean(bool value) {
  HashTag(kCosBoolean);
  const u8 byte = value;
  add(&byte, 1);
}

void DigestFeed::HashInteger(i32 value) {
  HashTag(kCosInteger);
  HashLength(value);
}

void DigestFeed::HashFixed(QSFixed value) {
  HashTag(kCosReal);
  // Adding a half before the shift turns 1.5 (0x18000) into 2 and -1.5 into -1. The sum is made in
  // 64 bits, where the half can't overflow it.
  HashLength(static_cast<i32>((i64{value} + 0x8000) >> 16));
}

void DigestFeed::hashText(CosType type, std::string_view bytes) {
  if (m_type == HashType::kQuick) return HashPair(type, HashRec::HashBytes(bytes.data(), countOf(bytes)));
  // In MD5 the name "Off" becomes its tag, 00 00 00 03 and its three bytes; the length marks where
  // the text ends.
  HashTag(type);
  HashBytes(bytes, true);
}

void DigestFeed::HashNormalizedString(std::string bytes) {
  Normalize(bytes);
  HashString(bytes);
}

void DigestFeed::HashScalar(CCosObj object) {
  switch (object.getType()) {
    case kCosNull:
      return HashNull();
    case kCosInteger:
      return HashInteger(CCosInteger(object).value());
    case kCosReal:
      return HashFixed(CCosFixed(object).value());
    case kCosBoolean:
      return HashBoolean(CCosBoolean(object).value());
    case kCosName:
      return HashName(CCosName(object).value());
    case kCosString:
      return HashString(CCosString(object).value());
    default:
      // Arrays, dictionaries and streams have no plain value: whatever they hold, they become this
      // same pair.
      return HashPair(kUnknownType, 0);
  }
}

HashRec DigestFeed::finish() {
  m_hash.Final();
  return m_hash;
}

std::array<u8, 4> ConvertUns32ToBigEndian(u32 value) {
  return {static_cast<u8>(value >> 24), static_cast<u8>(value >> 16), static_cast<u8>(value >> 8),
          static_cast<u8>(value)};
}

std::array<char, 2> BinToHex(u8 byte) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  return {kDigits[byte >> 4], kDigits[byte & 15]};
}
