// Sums and extents of fixed numbers, which stop at the limits of the range.
#pragma once

#include "plugin/foundation/base/saturate.h"

namespace fixedmath {

constexpr QSFixed sum(i64 a, i64 b) { return saturate<QSFixed>(a + b); }
constexpr QSFixed difference(i64 a, i64 b) { return saturate<QSFixed>(a - b); }
constexpr QSFixed negated(QSFixed value) { return difference(0, value); }
constexpr QSFixed distance(QSFixed a, QSFixed b) { return a < b ? difference(b, a) : difference(a, b); }
constexpr QSFixed fromInteger(i64 number) { return saturate<QSFixed>(number * 0x10000); }

// In whichever order the rectangle has its sides.
constexpr QSFixed width(const _t_QSFixedRect& rect) { return distance(rect.left, rect.right); }
constexpr QSFixed height(const _t_QSFixedRect& rect) { return distance(rect.bottom, rect.top); }

}  // namespace fixedmath
