// Where a number stands decides whether it may be written as another type. Some readers take no real for what
// counts, numbers or turns something.
#pragma once

#include "plugin/foundation/base/atoms.h"

namespace modanalysis {

enum class NumberPlace : u8 {
  kCounting,       // as it is
  kZeroByDefault,  // the same, but readers that take no real have a zero there anyway
  kMeasuring,      // a whole real may become an integer
  kPrivate,        // the same, wherever no reader looks
  kInBoxOrColour,  // and the other way round
  kInStream,       // as it is, as is all below
};

// By the key below which it stands.
NumberPlace numberPlaceOf(Atom key);

}  // namespace modanalysis
