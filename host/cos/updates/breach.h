// How a file is refused that other readers might take otherwise than we do.
#pragma once

#include "host/api/error.h"

namespace host::cos {

// The reason is shown to the user, behind the word "since".
inline void require(bool holds, const char* otherwise) {
  if (!holds) throw HostError{kErrFailed, otherwise};
}

}  // namespace host::cos
