// The arithmetic of putting a drawing into a rectangle, whichever way round the corners are given.
#pragma once

#include <algorithm>

#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/foundation/geometry/geometry.h"

struct FixedExtent {
  QSFixed width = 0, height = 0;

  bool isEmpty() const { return width <= 0 || height <= 0; }
};

inline FixedExtent extentOf(const _t_QSFixedRect& rect) {
  return {fixedmath::width(rect), fixedmath::height(rect)};
}

// The largest at which the drawing, which isn't empty, has room.
inline QSFixed scaleToFit(FixedExtent drawing, FixedExtent room) {
  return std::min(hostQuenSupport_FixedDiv(room.width, drawing.width),
                  hostQuenSupport_FixedDiv(room.height, drawing.height));
}

// The shift that brings this coordinate of the scaled drawing to that of the target.
inline QSFixed shiftOnto(i64 target, QSFixed drawing, QSFixed scale) {
  return fixedmath::difference(target, hostQuenSupport_FixedMul(scale, drawing));
}

// Scales the box, and puts its middle on that of the target.
inline _t_QSFixedMatrix centredIn(const _t_QSFixedRect& target, const _t_QSFixedRect& box, QSFixed scale) {
  const auto middle = [](i64 a, i64 b) { return static_cast<QSFixed>((a + b) / 2); };
  const QSFixed h = shiftOnto(middle(target.left, target.right), middle(box.left, box.right), scale),
                v = shiftOnto(middle(target.top, target.bottom), middle(box.top, box.bottom), scale);
  return {scale, 0, 0, scale, h, v};
}
