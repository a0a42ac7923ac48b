// Encrypted documents: the key that a password opens, and which cipher each string and stream has.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "host/cos/cipher.h"
#include "host/cos/objects.h"

namespace host::cos {

// Some programs write the 32 bits of /P without a sign, which is too large for an integer. Makes it the one
// with the same bits.
void readPermissionsAsSigned(ObjectStore& store, Slot trailer);

class Encryption {
 public:
  // Null when the password doesn't fit. Raises kErrCannotOpen for a kind of encryption that nobody here
  // knows.
  static std::shared_ptr<const Encryption> unlock(ObjectStore& store, Slot trailer,
                                                  const std::string& password);

  const std::string& password() const { return password_; }
  // What the password allows, as /P has it. The owner's allows everything.
  u32 permissions() const { return permissions_; }
  Cipher forStrings(u32 number, u16 generation) const;
  Cipher forContainer(u32 number) const { return cipher(streams_, number, 0); }
  Cipher forStream(ObjectStore& store, Slot dict, u32 number, u16 generation) const;

 private:
  using Method = Cipher::Method;
  Cipher cipher(Method method, u32 number, u16 generation) const;

  std::string password_, key_;
  int version_ = 0, revision_ = 0;
  u32 permissions_ = 0;
  Method strings_ = Method::kNone, streams_ = Method::kNone;
  std::map<std::string, Method, std::less<>> filters_;  // crypt filters by name
  bool hasPlainMetadata_ = false;
};

// The entry that is never encrypted because others write it into the finished file: /Contents of a signature,
// /DigestValue of a signature reference; else empty.
std::string_view plainEntry(const ObjectStore& store, const Dict& dict);

}  // namespace host::cos
