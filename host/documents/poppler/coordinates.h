// Places and sizes as the library has them, and back.
#pragma once

#include <Page.h>

#include <algorithm>
#include <cmath>

#include "host/api/types.h"

namespace host {

inline constexpr double kPointsPerInch = 72;

constexpr double toDouble(QSFixed value) { return value / 65536.0; }
inline QSFixed toFixed(double value) {
  constexpr double kLargest = 0x7FFFFFFF;
  return static_cast<QSFixed>(std::clamp(std::round(value * 65536.0), -kLargest - 1, kLargest));
}
inline PDFRectangle toRectangle(const _t_QSFixedRect& rect) {
  return {toDouble(rect.left), toDouble(rect.bottom), toDouble(rect.right), toDouble(rect.top)};
}

}  // namespace host
