// Device coordinates between their two widths: 32 bits for us, 16 for the older entries of the viewer.
// Nothing is rounded or clipped; what doesn't fit raises kErrBadParameter.
#pragma once

#include <utility>

#include "host/api/core.h"
#include "host/api/view_records.h"

inline i16 narrowCoordinate(i32 coordinate) {
  if (!std::in_range<i16>(coordinate)) hostCore_Raise(kErrBadParameter);
  return static_cast<i16>(coordinate);
}

inline oldQVRect narrowRect(const QVRect& rect) {
  return {narrowCoordinate(rect.left), narrowCoordinate(rect.top), narrowCoordinate(rect.right),
          narrowCoordinate(rect.bottom)};
}

inline QVRect widenRect(const oldQVRect& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
