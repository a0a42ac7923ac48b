// The writer's round shapes, made of cubic curves.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/appearance/content/layout.h"

namespace {

using Point = CLayout::Point;

constexpr double kFullTurn = 2 * std::numbers::pi;
// The widest arc that one curve stands for.
constexpr double kWidestPiece = kFullTurn / 8;
// A quarter of an ellipse has its control points this share of the diameter away from the corner.
constexpr double kCornerDivisor = 4.5;

struct Arc {
  double x = 0, y = 0, radius = 0;
  double start = 0, sweep = 0;

  // With a start of 0 and a sweep of a quarter turn, half(0) covers the first eighth of a turn and
  // half(1) starts at that eighth and covers the next.
  Arc half(int which) const { return {x, y, radius, start + which * sweep / 2, sweep / 2}; }
};

// Angles are in radians, and the arc runs from the first angle upwards to the second. From 0 to
// minus a quarter turn thus becomes a sweep of three quarters. A sweep above a full turn is cut to
// one, and an empty one gives no arc.
std::optional<Arc> arcBetween(double x, double y, double radius, double from, double to) {
  double sweep = to - from;
  if (sweep < 0) sweep = std::fmod(sweep, kFullTurn);
  if (sweep < 0) sweep += kFullTurn;
  // The start needs no test of its own, since an angle that isn't finite makes the sweep infinite
  // or not a number as well.
  for (const double value : {x, y, radius, sweep})
    if (!std::isfinite(value)) return std::nullopt;
  if (sweep == 0) return std::nullopt;
  return Arc{x, y, radius, std::fmod(from, kFullTurn), std::min(sweep, kFullTurn)};
}

// Start, two control points and end: those of the unit circle around the angle 0, moved into place.
std::array<Point, 4> curveOf(const Arc& arc) {
  const double half = arc.sweep / 2, cosine = std::cos(half), sine = std::sin(half);
  // These control points make the middle of the curve fall exactly on the circle. For an eighth of
  // a turn the cosine is about 0.924, which gives controls near (1.025, -0.138) and (1.025, 0.138)
  // and a middle of (1, 0). The sine can't be zero, as drawArc passes sweeps above zero and up to
  // an eighth.
  const double controlX = (4 - cosine) / 3, controlY = (1 - cosine) * (cosine - 3) / (3 * sine);
  const auto point = [](double x, double y) { return Point{fixedFromDouble(x), fixedFromDouble(y)}; };
  std::array points{point(cosine, -sine), point(controlX, controlY), point(controlX, -controlY),
                    point(cosine, sine)};

  // The matrix turns by the arc's middle angle and scales by the radius at once, so the point (1,
  // 0) lands on the middle of the real arc.
  const double a = arc.radius * std::cos(arc.start + half), b = arc.radius * std::sin(arc.start + half);
  const _t_QSFixedMatrix place{fixedFromDouble(a), fixedFromDouble(b),     fixedFromDouble(-b),
                               fixedFromDouble(a), fixedFromDouble(arc.x), fixedFromDouble(arc.y)};
  for (Point& each : points) hostQuenSupport_FixedMatrixTransformPoint(&each, &place, &each);
  return points;
}

void drawArc(CLayout& layout, const Arc& arc, bool reverse, bool moveFirst) {
  // Halving goes on until a piece is no wider than an eighth of a turn, so a full circle takes
  // three rounds and gives eight curves.
  if (arc.sweep > kWidestPiece) {
    // In reverse the second half is drawn first, and each curve's points are reversed too. Only
    // the first piece drawn may move, because the others must continue the same subpath.
    drawArc(layout, arc.half(reverse ? 1 : 0), reverse, moveFirst);
    drawArc(layout, arc.half(reverse ? 0 : 1), reverse, false);
    return;
  }
  std::array<Point, 4> points = curveOf(arc);
  if (reverse) std::ranges::reverse(points);
  // Without the move the start point isn't written and the curve begins at the current point, so
  // the caller must already be there.
  if (moveFirst) layout.moveto(points[0]);
  layout.curveto(points[1], points[2], points[3]);
}

// The control point of a bulge beside one end of its chord.
Point bulgeControl(const Point& end, const Point& otherEnd, double share, double angle) {
  // The differences are taken in 64 bits, since two distant fixed-point values could overflow 32.
  // The angle is measured from the direction of the chord.
  const double dx = fixedToSingle(i64{otherEnd.h} - end.h), dy = fixedToSingle(i64{otherEnd.v} - end.v);
  const double length = share * std::sqrt(dx * dx + dy * dy), direction = std::atan2(dy, dx) + angle;
  return {fixedmath::sum(end.h, fixedFromDouble(length * std::cos(direction))),
          fixedmath::sum(end.v, fixedFromDouble(length * std::sin(direction)))};
}

}  // namespace

// --- arcs ---

void CLayout::arcto(Number x, Number y, Number radius, Number from, Number to, bool reverse, bool moveFirst) {
  // An empty arc, or one with numbers that aren't finite, writes nothing, not even the move.
  if (const auto shape = arcBetween(x.real, y.real, radius.real, from.real, to.real))
    drawArc(*this, *shape, reverse, moveFirst);
}

void CLayout::arcto(const Point& centre, Number radius, Number from, Number to, bool reverse,
                    bool moveFirst) {
  arcto(centre.h, centre.v, radius, from, to, reverse, moveFirst);
}

void CLayout::arc(Number x, Number y, Number radius, Number from, Number to) {
  const auto shape = arcBetween(x.real, y.real, radius.real, from.real, to.real);
  if (!shape) return;
  drawArc(*this, *shape, false, true);
  // Closing adds the straight chord from the end of the arc to its start, unless the arc is a full
  // turn.
  closePath();
}

void CLayout::arc(const Point& centre, Number radius, Number from, Number to) {
  arc(centre.h, centre.v, radius, from, to);
}

// --- bulges ---

void CLayout::bulgeto(const Point& to, double share, double angle) {
  const Point from = getCurrentPoint();
  // The angle is negated for the far end because its chord is seen the other way round, which puts
  // both controls on the same side. From (0, 0) to (100, 0) with a share of 0.5 and an angle of a
  // quarter turn they are (0, 50) and (100, 50).
  curveto(bulgeControl(from, to, share, angle), bulgeControl(to, from, share, -angle), to);
}

void CLayout::updateBulgeto(const Point& from, const Point& to, double share, double angle) {
  // Grows the box by the points that bulgeto would use, without writing a path or moving the
  // current point.
  for (const Point& point :
       {bulgeControl(from, to, share, angle), bulgeControl(to, from, share, -angle), to, from})
    updateBBox(point.h, point.v, true);
}

void CLayout::updateBulgeto(QSFixed x0, QSFixed y0, QSFixed x1, QSFixed y1, double share, double angle) {
  updateBulgeto({x0, y0}, {x1, y1}, share, angle);
}

// --- closed shapes, clockwise from the top ---

void CLayout::roundRect(Number x, Number y, Number width, Number height, Number radius) {
  const double left = x.real, bottom = y.real, right = left + width.real, top = bottom + height.real;
  // A negative radius asks for the roundest corners that fit: a shape of 100 by 40 gets a radius
  // of 20.
  const double r = radius.real < 0 ? std::min(width.real, height.real) / 2 : radius.real;
  // This is the distance of the control points from the corner. A radius of 9 has a diameter of
  // 18, and 18 / 4.5 gives 4.
  const double k = 2 * r / kCornerDivisor;
  moveto(right - r, top);
  curveto(right - k, top, right, top - k, right, top - r);
  lineto(right, bottom + r);
  curveto(right, bottom + k, right - k, bottom, right - r, bottom);
  lineto(left + r, bottom);
  curveto(left + k, bottom, left, bottom + k, left, bottom + r);
  lineto(left, top - r);
  curveto(left, top - k, left + k, top, left + r, top);
  closePath();
}

void CLayout::roundRect(const Rect& rectangle, QSFixed radius) {
  roundRect(rectangle.left, rectangle.bottom, fixedmath::width(rectangle), fixedmath::height(rectangle),
            radius);
}

void CLayout::ellipse(Number x, Number y, Number width, Number height) {
  const double left = x.real, bottom = y.real, right = left + width.real, top = bottom + height.real;
  const double middleX = left + width.real / 2, middleY = bottom + height.real / 2;
  // Each axis has its own distance, so the curves fit when the sides differ: a shape of 90 by 45
  // gives 20 across and 10 upwards.
  const double kx = width.real / kCornerDivisor, ky = height.real / kCornerDivisor;
  moveto(middleX, top);
  curveto(right - kx, top, right, top - ky, right, middleY);
  curveto(right, bottom + ky, right - kx, bottom, middleX, bottom);
  curveto(left + kx, bottom, left, bottom + ky, left, middleY);
  curveto(left, top - ky, left + kx, top, middleX, top);
  closePath();
}

void CLayout::ellipse(const Rect& rectangle) {
  ellipse(rectangle.left, rectangle.bottom, fixedmath::width(rectangle), fixedmath::height(rectangle));
}
