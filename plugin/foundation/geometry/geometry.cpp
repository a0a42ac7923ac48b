/*
 * Does plane geometry on fixed-point numbers: points, rectangles, quads, matrices and the distance
 * from a point to a line segment. The vertical axis points up, so top is the larger value, and a
 * rectangle's record holds left, top, right and bottom in that order. Coordinates are added in 64
 * bits by sum and then saturated, so they don't wrap at the limits. Distances come in two sorts:
 * the precise ones go through doubles to QFLineToPointDistEx, the fast ones through nearestPoint
 * and fastLength, which use whole numbers and estimate the length.
 */
#include "plugin/foundation/geometry/geometry.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

namespace {

using Wide = __int128;

struct Vector {
  double x = 0, y = 0;
};

// The parameters are 64 bits wide so that callers can negate as -i64{x}; the smallest QSFixed has
// no positive counterpart in 32 bits.
QSFixed sum(i64 a, i64 b) { return saturate<QSFixed>(a + b); }
Vector single(const _t_QSFixedPoint& p) { return {fixedToSingle(p.h), fixedToSingle(p.v)}; }

_t_QSFixedRect moved(const _t_QSFixedRect& r, i64 dh, i64 dv) {
  return {sum(r.left, dh), sum(r.top, dv), sum(r.right, dh), sum(r.bottom, dv)};
}

// Fixed-point, so that no step takes a square root.
_t_QSFixedPoint nearestPoint(const _t_QSFixedPoint& a, const _t_QSFixedPoint& b, const _t_QSFixedPoint& p) {
  // Squares of lengths above 181 units don't fit into a QSFixed.
  const Wide dh = i64{b.h} - a.h, dv = i64{b.v} - a.v;
  // Differences can take 33 bits, so their squares and the scaled product below can outgrow 64
  // bits.
  const Wide length2 = dh * dh + dv * dv;
  const Wide along = (i64{p.h} - a.h) * dh + (i64{p.v} - a.v) * dv;
  // This also catches a segment of no length: `along` is 0 then, and the division below isn't
  // reached.
  if (along <= 0) return a;
  if (along >= length2) return b;
  // Here 0 < along < length2, so t stays below 1.0 and fits. From (0, 0) to (10, 0) with p at (4,
  // 3), t is 40/100, stored as 26214, and the point found is close to (4, 0).
  const auto t = static_cast<QSFixed>(along * kFixedOne / length2);
  return {sum(a.h, hostQuenSupport_FixedMul(t, sum(b.h, -i64{a.h}))),
          sum(a.v, hostQuenSupport_FixedMul(t, sum(b.v, -i64{a.v})))};
}

QSFixed fastLength(i64 dx, i64 dy) {
  dx = std::abs(dx), dy = std::abs(dy);
  // The longer side plus half the shorter: 3 and 4 give 5.5 where the true length is 5. Apart from
  // rounding and saturation the estimate is at most about 12 percent too long and not too short.
  return saturate<QSFixed>(dx + dy - (std::min(dx, dy) >> 1));
}

}  // namespace

// --- points ---

bool QFFixedPointInRect(const _t_QSFixedRect* r, const _t_QSFixedPoint* p) {
  // All four edges belong to the rectangle, which must be upright: with left and right swapped no
  // point between them is found.
  return r->left <= p->h && p->h <= r->right && r->bottom <= p->v && p->v <= r->top;
}

bool QFFixedPointInQuad(const _t_QSFixedQuad* q, const _t_QSFixedPoint* p) {
  const Vector point = single(*p);
  const Vector corners[] = {single(q->tl), single(q->tr), single(q->br), single(q->bl), single(q->tl)};
  for (int edge = 0; edge < 4; ++edge) {
    const Vector from = corners[edge], to = corners[edge + 1];
    // A negative dot product puts the point behind the start of an edge. Going round, opposite
    // edges bound the point from both sides, at any angle of the rectangle and in either
    // direction. With corners from (0, 0) to (20, 10), the point (25, 5) fails at the edge from br
    // to bl: -20 * 5 is negative.
    if ((to.x - from.x) * (point.x - from.x) + (to.y - from.y) * (point.y - from.y) < 0) return false;
  }
  return true;
}

// --- rectangles ---

void QFFixedRectSet(_t_QSFixedRect* r, QSFixed left, QSFixed bottom, QSFixed right, QSFixed top) {
  *r = {left, top, right, bottom};
}

// Positive amounts shrink and negative ones grow. Insetting a width of 10 by 6 leaves left at 6
// and right at 4, which QFFixedRectEmpty calls empty.
void QFFixedRectInset(_t_QSFixedRect* r, QSFixed dh, QSFixed dv) {
  *r = {sum(r->left, dh), sum(r->top, -i64{dv}), sum(r->right, -i64{dh}), sum(r->bottom, dv)};
}

void QFFixedRectOffset(_t_QSFixedRect* r, QSFixed dh, QSFixed dv) { *r = moved(*r, dh, dv); }

void QFFixedRectDelta(_t_QSFixedRect* r, const _t_QSFixedRect* delta) {
  *r = {sum(r->left, delta->left), sum(r->top, delta->top), sum(r->right, delta->right),
        sum(r->bottom, delta->bottom)};
}

// A rectangle without width or height isn't empty, in line with QFFixedPointInRect, which finds
// points on the edges.
bool QFFixedRectEmpty(const _t_QSFixedRect* r) { return r->left > r->right || r->bottom > r->top; }

// The result is stored even when it is empty. Rectangles that share just an edge do intersect.
bool QFFixedRectIntersect(_t_QSFixedRect* out, const _t_QSFixedRect* a, const _t_QSFixedRect* b) {
  *out = {std::max(a->left, b->left), std::min(a->top, b->top), std::min(a->right, b->right),
          std::max(a->bottom, b->bottom)};
  return !QFFixedRectEmpty(out);
}

// Moves the rectangle by the least that brings it into the bounds and keeps its size: 90 to 120 in
// bounds of 0 to 100 moves by -20 to 70 to 100. One that is too large stays partly outside, and
// the answer is false.
bool QFFixedRectContain(_t_QSFixedRect* out, const _t_QSFixedRect* bounds, const _t_QSFixedRect* r) {
  i64 dh = 0, dv = 0;
  if (r->left < bounds->left)
    dh = i64{bounds->left} - r->left;
  else if (r->right > bounds->right)
    dh = i64{bounds->right} - r->right;
  if (r->top > bounds->top)
    dv = i64{bounds->top} - r->top;
  else if (r->bottom < bounds->bottom)
    dv = i64{bounds->bottom} - r->bottom;

  const _t_QSFixedRect result = moved(*r, dh, dv);
  const bool inside = result.left >= bounds->left && result.right <= bounds->right &&
                      result.top <= bounds->top && result.bottom >= bounds->bottom;
  // Stored last, after the bounds were used, so `out` may be either input; null asks for the
  // answer alone.
  if (out) *out = result;
  return inside;
}

// The matrix has no translation, so the turn is about the origin and not about the middle of the
// rectangle.
void QFFixedRectRotate(_t_QSFixedRect* out, const _t_QSFixedRect* r, i16 degrees) {
  _t_QSFixedMatrix rotation = kIdentityMatrix;
  QFFixedMatrixRotate(&rotation, degrees);
  hostQuenSupport_FixedMatrixTransformRect(out, &rotation, r);
}

// Adding as floating-point numbers keeps the sum of two large coordinates from overflowing.
void QFFixedRectGetMidPoint(const _t_QSFixedRect* r, _t_QSFixedPoint* out) {
  *out = {fixedFromDouble((fixedToSingle(r->left) + fixedToSingle(r->right)) * 0.5),
          fixedFromDouble((fixedToSingle(r->top) + fixedToSingle(r->bottom)) * 0.5)};
}

void QSFixedRectUpright(_t_QSFixedRect* out, const _t_QSFixedRect* r) {
  *out = {std::min(r->left, r->right), std::max(r->top, r->bottom), std::max(r->left, r->right),
          std::min(r->top, r->bottom)};
}

// --- matrices ---

void QFFixedMatrixSet(_t_QSFixedMatrix* m, QSFixed a, QSFixed b, QSFixed c, QSFixed d, QSFixed h, QSFixed v) {
  *m = {a, b, c, d, h, v};
}

// Scales what the matrix yields, and so its translation too: with h at 10 and sh at 2, h becomes
// 20.
void QFFixedMatrixScale(_t_QSFixedMatrix* m, QSFixed sh, QSFixed sv) {
  for (QSFixed* value : {&m->a, &m->c, &m->h}) *value = hostQuenSupport_FixedMul(*value, sh);
  for (QSFixed* value : {&m->b, &m->d, &m->v}) *value = hostQuenSupport_FixedMul(*value, sv);
}

void QFFixedMatrixTranslate(_t_QSFixedMatrix* m, QSFixed dh, QSFixed dv) {
  m->h = sum(m->h, dh);
  m->v = sum(m->v, dv);
}

_t_QSFixedMatrix rotationMatrix(double radians) {
  const QSFixed c = fixedFromDouble(std::cos(radians)), s = fixedFromDouble(std::sin(radians));
  // A positive angle turns counter-clockwise: at 90 degrees c is 0 and s is 1, which takes (1, 0)
  // to (0, 1).
  return {c, s, -s, c, 0, 0};
}

void QFFixedMatrixRotate(_t_QSFixedMatrix* m, i16 degrees) {
  if (!m) return;
  const _t_QSFixedMatrix rotation = rotationMatrix(degrees * std::numbers::pi / 180.0);
  hostQuenSupport_FixedMatrixConcat(m, &rotation, m);
}

// --- distances ---

QSFixed QFFastFixedHypot(QSFixed dx, QSFixed dy) { return fastLength(dx, dy); }

QSFixed QFFixedHypot(QSFixed dx, QSFixed dy) {
  const double x = fixedToSingle(dx), y = fixedToSingle(dy);
  return fixedFromDouble(std::sqrt(x * x + y * y));
}

QSFixed QFFixedMulDiv(QSFixed x, QSFixed y, QSFixed z) {
  const auto single = [](QSFixed value) { return static_cast<float>(fixedToSingle(value)); };
  // Division by zero gives the limit with the sign of x * y, where 0 counts as positive; 0 / 0 is
  // thus INT32_MAX.
  if (z == 0) return (x < 0) != (y < 0) ? INT32_MIN : INT32_MAX;
  // The product may exceed the range of a QSFixed as long as the quotient fits: 300 * 300 / 400
  // passes through 90000 and gives 225.
  return fixedFromDouble(single(x) * single(y) / single(z));
}

double QFLineToPointDist(double x1, double y1, double x2, double y2, double px, double py) {
  double x, y;
  return QFLineToPointDistEx(x1, y1, x2, y2, px, py, &x, &y);
}

double QFLineToPointDistEx(double x1, double y1, double x2, double y2, double px, double py, double* x,
                           double* y) {
  const double dx = x2 - x1, dy = y2 - y1, length2 = dx * dx + dy * dy;
  // t is how far along the segment the nearest point lies, from 0 to 1. Ends that all but coincide
  // count as one point, which avoids dividing by zero.
  const double t = length2 <= 1e-30 ? 0 : ((px - x1) * dx + (py - y1) * dy) / length2;
  // Held to the ends, so this measures to the segment and not to the endless line. From (0, 0) to
  // (10, 0) with the point (13, 4), t is 1.3, the nearest point is (10, 0) and the distance 5.
  if (t <= 0)
    *x = x1, *y = y1;
  else if (t > 1)
    *x = x2, *y = y2;
  else
    *x = x1 + t * dx, *y = y1 + t * dy;
  return std::sqrt((px - *x) * (px - *x) + (py - *y) * (py - *y));
}

QSFixed QFLineToPointDistFixed(const _t_QSFixedPoint* a, const _t_QSFixedPoint* b, const _t_QSFixedPoint* p) {
  _t_QSFixedPoint nearest;
  return QFLineToPointDistFixedEx(a, b, p, &nearest);
}

QSFixed QFLineToPointDistFixedEx(const _t_QSFixedPoint* a, const _t_QSFixedPoint* b, const _t_QSFixedPoint* p,
                                 _t_QSFixedPoint* nearest) {
  const Vector from = single(*a), to = single(*b), point = single(*p);
  Vector found;
  const double distance =
      QFLineToPointDistEx(from.x, from.y, to.x, to.y, point.x, point.y, &found.x, &found.y);
  *nearest = {fixedFromDouble(found.x), fixedFromDouble(found.y)};
  return fixedFromDouble(distance);
}

QSFixed QFFastLineToPointDistFixed(const _t_QSFixedPoint* a, const _t_QSFixedPoint* b,
                                   const _t_QSFixedPoint* p) {
  _t_QSFixedPoint nearest;
  return QFFastLineToPointDistFixedEx(a, b, p, &nearest);
}

QSFixed QFFastLineToPointDistFixedEx(const _t_QSFixedPoint* a, const _t_QSFixedPoint* b,
                                     const _t_QSFixedPoint* p, _t_QSFixedPoint* nearest) {
  // Copied because `nearest` may be the same record as `p`, which is needed again after the store.
  const _t_QSFixedPoint point = *p;
  *nearest = nearestPoint(*a, *b, point);
  return fastLength(i64{point.h} - nearest->h, i64{point.v} - nearest->v);
}
