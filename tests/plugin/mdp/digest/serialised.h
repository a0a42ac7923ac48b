// Objects as an MD5 digest sees them, spelt out apart from the code that makes digests.
#pragma once

#include <string>

#include "plugin/mdp/digest/checksum.h"

namespace serialised {

// Spells out the bytes that stand for each kind of object: a tag byte, then a number or a length
// with its text. Containers are reduced to a raw 16-byte MD5, so they can be nested as parts of
// one another.
inline std::string md5(const std::string& bytes) {
  Checksum checksum(kDigestMD5);
  checksum.update(bytes.data(), bytes.size());
  std::string digest(16, '\0');
  checksum.finish(reinterpret_cast<u8*>(digest.data()));
  return digest;
}

// Four bytes, highest first: 258 gives 00 00 01 02.
inline std::string number(i32 value) {
  std::string bytes;
  for (const int shift : {24, 16, 8, 0}) bytes += static_cast<char>(value >> shift);
  return bytes;
}
inline std::string integer(i32 value) { return "\1" + number(value); }
inline std::string real(i32 value) { return "\2" + number(value); }
inline std::string text(char tag, const std::string& bytes) {
  return tag + number(static_cast<i32>(bytes.size())) + bytes;
}
inline std::string name(const std::string& bytes) { return text('\4', bytes); }
inline std::string string(const std::string& bytes) { return text('\5', bytes); }
// The parts are digested on their own first; tag, count and any stream data join that result in a
// second digest.
inline std::string container(char tag, i32 count, const std::string& parts, const std::string& data = "") {
  return md5(tag + number(count) + md5(parts) + data);
}
inline std::string dict(i32 count, const std::string& entries) { return container('\6', count, entries); }
inline std::string array(i32 count, const std::string& elements) { return container('\7', count, elements); }

// The lengths are given because a literal "\0" would make an empty string. kNothing is as long as
// the MD5 it replaces.
inline const std::string kNull(1, '\0'), kNothing(16, '\0');

}  // namespace serialised
