// The writer's operators that build and paint paths.
#include <algorithm>

#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/appearance/content/layout.h"
#include "plugin/foundation/geometry/colour.h"

// --- building ---

void CLayout::moveto(const Point& to) {
  addSegment("m", {to});
  // closePath returns to this point, so it has to be kept apart from the current point, which each
  // later segment moves.
  state().subpathStart = to;
}

void CLayout::lineto(const Point& to) { addSegment("l", {to}); }

void CLayout::linetoEx(std::span<const double> coordinates) {
  // Numbers are taken in pairs and a last odd one is ignored: five numbers give two lines.
  for (size_t i = 0; i + 1 < coordinates.size(); i += 2) lineto(coordinates[i], coordinates[i + 1]);
}

void CLayout::curveto(const Point& first, const Point& second, const Point& to) {
  addSegment("c", {first, second, to});
}

void CLayout::curveto(Number x1, Number y1, Number x2, Number y2, Number x3, Number y3) {
  curveto({x1.fixed, y1.fixed}, {x2.fixed, y2.fixed}, {x3.fixed, y3.fixed});
}

// With v the current point serves as the first control point, and with y the end point serves as
// the second, so only two points are written.
void CLayout::curvetoV(const Point& second, const Point& to) { addSegment("v", {second, to}); }
void CLayout::curvetoY(const Point& first, const Point& to) { addSegment("y", {first, to}); }

// Nobody knows yet whether the path will be stroked, so the box leaves room for it.
void CLayout::addSegment(std::string_view name, std::initializer_list<Point> points) {
  for (const Point& point : points) {
    addPoint(point.h, point.v);
    // Control points count too. A curve never leaves the hull of its four points, so the box is
    // sure to hold it, though it may be larger than needed.
    updateBBox(point.h, point.v, true);
    state().currentPoint = point;
  }
  addOperator(name);
}

void CLayout::rect(const Rect& rectangle) {
  // The edges may come in either order, so the lower left corner is picked from both pairs. The
  // path also continues from there after the operator.
  const Point corner{std::min(rectangle.left, rectangle.right), std::min(rectangle.bottom, rectangle.top)};
  addOperator("re", {corner.h, corner.v, fixedmath::width(rectangle), fixedmath::height(rectangle)});
  state().currentPoint = state().subpathStart = corner;
  growBoxBy(rectangle, true);
}

void CLayout::rect(QSFixed x, QSFixed y, QSFixed width, QSFixed height) {
  rect({x, fixedmath::sum(y, height), fixedmath::sum(x, width), y});
}

void CLayout::rect(double x, double y, double width, double height) {
  rect({fixedFromDouble(x), fixedFromDouble(y + height), fixedFromDouble(x + width), fixedFromDouble(y)});
}

void CLayout::closePath() {
  addOperator("h");
  state().currentPoint = state().subpathStart;
}

// --- painting ---

void CLayout::stroke() {
  // Without a stroke colour the path still has to be ended, so newPath takes the place of the
  // operator.
  if (paints(Side::kStroke))
    strokeBy("S", false);
  else
    newPath();
}

void CLayout::closePathStroke() {
  if (paints(Side::kStroke)) return strokeBy("s", true);
  closePath();
  // A path that isn't ended would be painted with the next one.
  newPath();
}

void CLayout::fillBy(std::string_view name) {
  if (paints(Side::kFill))
    addOperator(name);
  else
    newPath();
}

void CLayout::strokeBy(std::string_view name, bool closes) {
  addOperator(name);
  // The width may change between paths, so the widest one that was really used for a stroke is
  // kept.
  m_maxLineWidth = std::max(m_maxLineWidth, getLineWidth());
  if (closes) state().currentPoint = state().subpathStart;
}

// Without a stroke colour fillBy decides, and ends the path if there is no fill colour either.
// With both colours the combined operator is used. With a stroke colour alone the path is stroked,
// and closed first if the combined operator would have closed it.
void CLayout::fillAndStrokeBy(std::string_view name, std::string_view fillAlone, bool closes) {
  if (!paints(Side::kStroke))
    fillBy(fillAlone);
  else if (paints(Side::kFill))
    strokeBy(name, closes);
  else if (closes)
    closePathStroke();
  else
    stroke();
}

bool CLayout::paints(Side side) { return !QFPDColorValueIs(&paint(side).colour, kNoColour); }
