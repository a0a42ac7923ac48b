// Fixed-point arithmetic: computed exactly, rounded once, halves away from zero, saturated.
#include <algorithm>
#include <array>
#include <limits>
#include <string>

#include "host/api/support.h"
#include "host/core/provide.h"

namespace host {
namespace {

using Wide = __int128;

// 1.0 with 16 bits after the point, so 0x18000 is 1.5.
constexpr QSFixed kOne = 0x10000;
constexpr _t_QSFixedMatrix kIdentity{kOne, 0, 0, kOne, 0, 0};

// Division drops the fraction towards zero, so half a unit with the numerator's sign is added
// first; doubling both sides keeps that half whole. 5/2 becomes (10 + 2) / 4 = 3, and -5/2 becomes
// (-10 - 2) / 4 = -3. The denominator must not be 0.
Wide rounded(Wide numerator, Wide denominator) {
  // With the sign moved to the numerator, the test below sees the sign of the result.
  if (denominator < 0) numerator = -numerator, denominator = -denominator;
  const Wide half = numerator < 0 ? -denominator : denominator;
  return (2 * numerator + half) / (2 * denominator);
}

QSFixed quotient(Wide numerator, Wide denominator) {
  constexpr Wide kLeast = std::numeric_limits<QSFixed>::min();
  constexpr Wide kMost = std::numeric_limits<QSFixed>::max();
  // Clamped while still wide; narrowing first would wrap around.
  return QSFixed(std::clamp(rounded(numerator, denominator), kLeast, kMost));
}

// a·b + c·d + e
QSFixed sumOfProducts(Wide a, Wide b, Wide c, Wide d, Wide e = 0) {
  // The products carry 32 bits after the point and e only 16, so e is scaled up to match. 1.5·2.0
  // + 0.5 is 0x300000000 + 0x80000000, which divided by kOne gives 0x38000, or 3.5.
  return quotient(a * b + c * d + e * kOne, kOne);
}

QSFixed fixedMul(QSFixed a, QSFixed b) { return quotient(Wide(a) * b, kOne); }

QSFixed fixedDiv(QSFixed a, QSFixed b) {
  // Zero divided by zero counts as positive and gives the largest value.
  if (b == 0) return a < 0 ? std::numeric_limits<QSFixed>::min() : std::numeric_limits<QSFixed>::max();
  return quotient(Wide(a) * kOne, b);
}

// The result applies first and then second, with points as rows. Swapping the two gives a
// different matrix in general.
void fixedMatrixConcat(_t_QSFixedMatrix* out, const _t_QSFixedMatrix* second, const _t_QSFixedMatrix* first) {
  // These are copies, so out may be one of the two inputs.
  const auto [a, b, c, d, h, v] = *second;
  const auto [fa, fb, fc, fd, fh, fv] = *first;
  *out = {sumOfProducts(fa, a, fb, c), sumOfProducts(fa, b, fb, d),    sumOfProducts(fc, a, fd, c),
          sumOfProducts(fc, b, fd, d), sumOfProducts(fh, a, fv, c, h), sumOfProducts(fh, b, fv, d, v)};
}

void fixedMatrixInvert(_t_QSFixedMatrix* out, const _t_QSFixedMatrix* matrix) {
  const Wide a = matrix->a, b = matrix->b, c = matrix->c, d = matrix->d, h = matrix->h, v = matrix->v;
  const Wide determinant = a * d - b * c;
  // Such a matrix squeezes the plane onto a line or a point and has no inverse; the caller gets
  // the identity and no error.
  if (determinant == 0) {
    *out = kIdentity;
    return;
  }
  // The determinant has 32 bits after the point, so entries with 16 need 32 more to come out with
  // 16. For a scale of 2, 0x20000 · 2^32 / 0x400000000 is 0x8000, or 0.5. The offsets below are
  // products already and need just one kOne.
  constexpr Wide kOneSquared = Wide(kOne) * kOne;
  *out = {quotient(d * kOneSquared, determinant),        quotient(-b * kOneSquared, determinant),
          quotient(-c * kOneSquared, determinant),       quotient(a * kOneSquared, determinant),
          quotient((c * v - d * h) * kOne, determinant), quotient((b * h - a * v) * kOne, determinant)};
}

void fixedMatrixTransformPoint(_t_QSFixedPoint* out, const _t_QSFixedMatrix* matrix,
                               const _t_QSFixedPoint* point) {
  const auto [a, b, c, d, h, v] = *matrix;
  // Copied before out is written: fixedMatrixTransformRect passes the same point as input and
  // output.
  const auto [x, y] = *point;
  *out = {sumOfProducts(a, x, c, y, h), sumOfProducts(b, x, d, y, v)};
}

void fixedMatrixTransformRect(_t_QSFixedRect* out, const _t_QSFixedMatrix* matrix,
                              const _t_QSFixedRect* rect) {
  // All four corners are needed, since after a rotation or skew any of them may be the outermost.
  // The result is the upright box around them, in order even when the input's sides were swapped.
  std::array<_t_QSFixedPoint, 4> corners{{{rect->left, rect->top},
                                          {rect->right, rect->top},
                                          {rect->right, rect->bottom},
                                          {rect->left, rect->bottom}}};
  for (_t_QSFixedPoint& corner : corners) fixedMatrixTransformPoint(&corner, matrix, &corner);
  const auto [left, right] = std::ranges::minmax(corners, {}, &_t_QSFixedPoint::h);
  const auto [bottom, top] = std::ranges::minmax(corners, {}, &_t_QSFixedPoint::v);
  *out = {left.h, top.v, right.h, bottom.v};
}

void fixedToCString(QSFixed value, char* buffer, i32 size, i32 decimals) {
  if (!buffer || size < 1) return;
  const size_t places = size_t(std::clamp(decimals, 0, 9));
  i64 scale = 1;
  for (size_t place = 0; place < places; ++place) scale *= 10;
  // Rounded once, as a whole number of the last decimal place. -0.25 with one decimal is -2.5 of
  // them and becomes -3.
  const i64 number = i64(rounded(Wide(value) * scale, kOne));

  std::string text = std::to_string(number < 0 ? -number : number);
  // Ensures a digit before the point: "3" with one place becomes "03", then "0.3".
  if (text.size() <= places) text.insert(0, places + 1 - text.size(), '0');
  // Inserted even without decimals, because it stops the next line from eating zeros of the whole
  // part: "10." stays, where "10" would become "1".
  text.insert(text.size() - places, ".");
  text.erase(text.find_last_not_of('0') + 1);
  if (text.back() == '.') text.pop_back();
  // Asks the rounded number, so a small negative value that rounds to zero doesn't become "-0".
  if (number < 0) text.insert(0, "-");
  // Text that doesn't fit is cut off; size counts the closing zero.
  buffer[text.copy(buffer, size_t(size - 1))] = 0;
}

const Provided provided{
    {hostQuenSupport_FixedMul, fixedMul},
    {hostQuenSupport_FixedDiv, fixedDiv},
    {hostQuenSupport_FixedMatrixConcat, fixedMatrixConcat},
    {hostQuenSupport_FixedMatrixInvert, fixedMatrixInvert},
    {hostQuenSupport_FixedMatrixTransformPoint, fixedMatrixTransformPoint},
    {hostQuenSupport_FixedMatrixTransformRect, fixedMatrixTransformRect},
    {hostQuenSupport_FixedToCString, fixedToCString},
};

}  // namespace
}  // namespace host
