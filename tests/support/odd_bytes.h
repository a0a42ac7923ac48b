// A signed page, and bytes behind it that readers may not agree on; also some that only look so.
#pragma once

#include <ostream>

#include "tests/support/hand_made.h"

struct OddBytes {
  const char* what;
  void (*append)(HandMadePdf& pdf);
  // Why nobody can tell what changed; empty when one can.
  const char* reason;
  // What the forger puts into the file before it is signed.
  void (*prepare)(HandMadePdf& pdf) = nullptr;

  // Signed in the field "signed".
  HandMadePdf make(HandMadePdf::Signer signer, const std::string& inSignature = "") const;
};

struct OddBytesGroup {
  friend std::ostream& operator<<(std::ostream& out, const OddBytesGroup& group) { return out << group.name; }
  const char* name;
  std::vector<OddBytes> cases;
};
const std::vector<OddBytesGroup>& oddBytes();
const OddBytes& oddBytes(const std::string& what);
