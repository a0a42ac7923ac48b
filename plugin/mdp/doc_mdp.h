// Certified documents: the signature of the author, and what it lets others change.
#pragma once

#include "host/api/verane.h"

class CDocMDPHandler {
 public:
  // Adds the handler for the transform method DocMDP to gpMain's registry.
  static bool Register();

  // The certifying signature's dictionary, from the catalog's /Perms; the null object when there is none.
  static CosObj GetAuthorSig(_t_PDDoc* document);
  // What a signature allows; kMDPNotCertified when it certifies nothing.
  static VRMDPType GetMDPType(CosObj sigDict);
};
