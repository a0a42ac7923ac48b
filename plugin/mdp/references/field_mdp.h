// Form fields that a signature locks.
#pragma once

#include "host/api/verane.h"
#include "plugin/foundation/text/text.h"

class CFieldMDPHandler {
 public:
  // Whether there is a field of this full name that /Action and /Fields of the dictionary lock: a /Lock or
  // the parameters of a signature reference.
  static bool WillFieldBeLocked(_t_PDDoc* document, CosObj lock, const CQSText& name);
};
