// Whether a signature holds: its bytes are those that were signed, and somebody trusted knows the signer.
#pragma once

#include "handler/openssl.h"
#include "host/api/verane.h"

struct Findings {
  VRSigStatus status = kSigNotValidated;
  std::string reason;  // why it isn't valid, or what limits a valid one; in words for the user
  Certificate signer;  // null while it isn't known whose it is
  std::string date;    // when it was signed, if the signature itself says so; as PDF files write it
};

bool isKnownForm(CosObj signature);
Findings verify(_t_PDDoc* document, CosObj signature);
// Of forms data.
Findings verify(_t_CosDoc* data, CosObj signature);
