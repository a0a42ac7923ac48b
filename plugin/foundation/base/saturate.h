// Numbers that go into a smaller integer type stop at its limits.
#pragma once

#include <concepts>
#include <limits>
#include <utility>

#include "host/api/types.h"

// The fraction is cut off. Not-a-number counts as infinity of its sign.
template <std::integral Integer>
constexpr Integer saturate(std::floating_point auto value) {
  using Limits = std::numeric_limits<Integer>;
  // The largest integer may not be a floating-point number; the power of two above it is.
  constexpr double above = static_cast<double>(Limits::max() / 2 + 1) * 2;
  if (value != value) return __builtin_signbit(value) ? Limits::min() : Limits::max();
  if (value >= above) return Limits::max();
  if (value <= static_cast<double>(Limits::min())) return Limits::min();
  return static_cast<Integer>(value);
}

template <std::integral Integer>
constexpr Integer saturate(std::integral auto value) {
  using Limits = std::numeric_limits<Integer>;
  if (std::cmp_less(value, Limits::min())) return Limits::min();
  if (std::cmp_greater(value, Limits::max())) return Limits::max();
  return static_cast<Integer>(value);
}

// a × b ÷ c in double precision, the fraction cut off. By 0: the limit on the product's side.
constexpr i32 MulDiv(i32 a, i32 b, i32 c) {
  const double product = static_cast<double>(a) * b;
  if (c == 0) return product < 0 ? INT32_MIN : INT32_MAX;
  return saturate<i32>(product / c);
}
