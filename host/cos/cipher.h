// How strings and streams of one object are encrypted.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/api/types.h"

class QPDFCryptoImpl;

namespace host::cos {

struct Cipher {
  enum class Method : u8 { kNone, kRc4, kAes };
  Method method = Method::kNone;
  std::string key;

  std::string encrypt(std::string_view bytes) const;
  std::string decrypt(std::string_view bytes) const;
  i64 encryptedLength(i64 length) const;
  // Whether these encrypted bytes end as they should. Where they don't, readers differ in what they remove.
  bool isPadded(std::string_view bytes) const;
  friend bool operator==(const Cipher&, const Cipher&) = default;
};

// Encrypts or decrypts data that comes in pieces.
class CipherRun {
 public:
  enum Direction { kEncrypt, kDecrypt };
  CipherRun(const Cipher& cipher, Direction direction);
  ~CipherRun();

  // What the piece gives; the rest comes with the last one, which may be empty.
  std::string process(std::string_view piece, bool isLast);

 private:
  std::string processBlocks(std::string_view piece, bool isLast);
  void start(std::string_view vector);

  Cipher cipher_;
  Direction direction_;
  std::shared_ptr<QPDFCryptoImpl> implementation_;
  std::string pending_;
  bool isStarted_ = false;
};

}  // namespace host::cos
