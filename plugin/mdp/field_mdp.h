// Form fields that a signature locks.
#pragma once

#include "host/api/verane.h"
#include "plugin/foundation/text.h"

class CFieldMDPHandler {
 public:
  // Adds the handler for the transform method FieldMDP to gpMain's registry.
  static bool Register();

  // Whether a field of this full name is locked by /Action and /Fields of the dictionary, a /Lock or the
  // parameters of a signature reference.
  static bool WillFieldBeLocked(_t_PDDoc* document, CosObj lock, const CQSText& name);
};
