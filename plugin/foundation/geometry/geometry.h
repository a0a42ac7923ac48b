// Page geometry in fixed-point numbers: rectangles, matrices, distances. Sums that leave the range of a
// number stop at its limits. Products, inverse matrices and mapped points are the host's.
//
// A normal rectangle has left <= right and bottom <= top. An out pointer may be one of the inputs.
#pragma once

#include "host/api/support.h"
#include "plugin/foundation/base/saturate.h"

inline constexpr QSFixed kFixedOne = 0x10000;
inline constexpr _t_QSFixedMatrix kIdentityMatrix{kFixedOne, 0, 0, kFixedOne, 0, 0};

// --- to floating point and back ---

// In single precision, as distances and angles take their coordinates.
constexpr double fixedToSingle(i64 value) { return static_cast<float>(static_cast<double>(value) * 0x1p-16); }
// Adds half a unit and cuts the fraction off, which makes -1.0 one unit more than it should be.
constexpr QSFixed fixedFromDouble(double value) { return saturate<QSFixed>(value * 65536.0 + 0.5); }

// --- points ---

constexpr bool operator==(const _t_QSFixedPoint& a, const _t_QSFixedPoint& b) {
  return a.h == b.h && a.v == b.v;
}
// Points on an edge count as inside.
bool QFFixedPointInRect(const _t_QSFixedRect* r, const _t_QSFixedPoint* p);
// For rectangles, turned ones too.
bool QFFixedPointInQuad(const _t_QSFixedQuad* q, const _t_QSFixedPoint* p);

// --- rectangles ---

// In the order of a PDF rectangle, not that of the record.
void QFFixedRectSet(_t_QSFixedRect* r, QSFixed left, QSFixed bottom, QSFixed right, QSFixed top);
void QFFixedRectInset(_t_QSFixedRect* r, QSFixed dh, QSFixed dv);
void QFFixedRectOffset(_t_QSFixedRect* r, QSFixed dh, QSFixed dv);
// Adds field to field.
void QFFixedRectDelta(_t_QSFixedRect* r, const _t_QSFixedRect* delta);
// Without width or height it is not yet empty.
bool QFFixedRectEmpty(const _t_QSFixedRect* r);
// Answers whether they meet, if only at an edge.
bool QFFixedRectIntersect(_t_QSFixedRect* out, const _t_QSFixedRect* a, const _t_QSFixedRect* b);
// Moves a rectangle by what it sticks out of the bounds and answers whether all of it is inside then. `out`
// may be null.
bool QFFixedRectContain(_t_QSFixedRect* out, const _t_QSFixedRect* bounds, const _t_QSFixedRect* r);
// The bounding box of the rectangle turned about the origin.
void QFFixedRectRotate(_t_QSFixedRect* out, const _t_QSFixedRect* r, i16 degrees);
void QFFixedRectGetMidPoint(const _t_QSFixedRect* r, _t_QSFixedPoint* out);
// The normal form.
void QSFixedRectUpright(_t_QSFixedRect* out, const _t_QSFixedRect* r);

// --- matrices: each change comes after what the matrix did before ---

void QFFixedMatrixSet(_t_QSFixedMatrix* m, QSFixed a, QSFixed b, QSFixed c, QSFixed d, QSFixed h, QSFixed v);
void QFFixedMatrixScale(_t_QSFixedMatrix* m, QSFixed sh, QSFixed sv);
void QFFixedMatrixTranslate(_t_QSFixedMatrix* m, QSFixed dh, QSFixed dv);
// Counterclockwise; a null matrix is left alone.
void QFFixedMatrixRotate(_t_QSFixedMatrix* m, i16 degrees);
// The rotation itself.
_t_QSFixedMatrix rotationMatrix(double radians);

// --- distances; a line is the segment between its ends ---

// Too long by an eighth at most.
QSFixed QFFastFixedHypot(QSFixed dx, QSFixed dy);
QSFixed QFFixedHypot(QSFixed dx, QSFixed dy);
// x × y ÷ z in single precision; by 0 a limit of the range.
QSFixed QFFixedMulDiv(QSFixed x, QSFixed y, QSFixed z);

double QFLineToPointDist(double x1, double y1, double x2, double y2, double px, double py);
// Stores the point of the line that is nearest, as all that end in Ex.
double QFLineToPointDistEx(double x1, double y1, double x2, double y2, double px, double py, double* x,
                           double* y);
QSFixed QFLineToPointDistFixed(const _t_QSFixedPoint* a, const _t_QSFixedPoint* b, const _t_QSFixedPoint* p);
QSFixed QFLineToPointDistFixedEx(const _t_QSFixedPoint* a, const _t_QSFixedPoint* b, const _t_QSFixedPoint* p,
                                 _t_QSFixedPoint* nearest);
// By QFFastFixedHypot.
QSFixed QFFastLineToPointDistFixed(const _t_QSFixedPoint* a, const _t_QSFixedPoint* b,
                                   const _t_QSFixedPoint* p);
QSFixed QFFastLineToPointDistFixedEx(const _t_QSFixedPoint* a, const _t_QSFixedPoint* b,
                                     const _t_QSFixedPoint* p, _t_QSFixedPoint* nearest);
