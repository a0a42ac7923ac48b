// The address of a server, put together from its parts.
#pragma once

#include "plugin/foundation/text/text.h"

struct SUrlParts {
  CQSText scheme, host;
  u16 port = 0;  // 0: the usual one of the scheme
  CQSText path;
};

// Without the port where that is the usual one.
CQSText iCreateURLToDisplay(const SUrlParts& parts);
// With the port wherever one is known.
CQSText iCreateURLToStore(const SUrlParts& parts);
