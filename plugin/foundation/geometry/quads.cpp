#include "plugin/foundation/geometry/quads.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <span>
#include <utility>

namespace {

using Point = _t_QSFixedPoint;
using Quad = _t_QSFixedQuad;

QSFixed difference(QSFixed a, QSFixed b) { return saturate<QSFixed>(i64{a} - b); }

double angleOf(const Point& from, const Point& to) {
  return std::atan2(fixedToSingle(i64{to.v} - from.v), fixedToSingle(i64{to.h} - from.h));
}

// A merge sort. It stays inside the items and ends even when the order is none: a quad may stand on one line
// with each of two others that don't stand on one line with each other.
template <class Item, class Less>
void sortAnyhow(std::span<Item> items, const Less& less) {
  if (items.size() < 2) return;
  const std::span<Item> left = items.first(items.size() / 2), right = items.subspan(items.size() / 2);
  sortAnyhow(left, less);
  sortAnyhow(right, less);
  std::vector<Item> merged;
  merged.reserve(items.size());
  auto a = left.begin(), b = right.begin();
  while (a != left.end() && b != right.end()) merged.push_back(less(*b, *a) ? *b++ : *a++);
  merged.insert(merged.end(), a, left.end());
  merged.insert(merged.end(), b, right.end());
  std::ranges::copy(merged, items.begin());
}

// Turns the text of two quads level, if it runs in one direction.
class Levelled {
 public:
  Levelled(const Quad& x, const Quad& y) : x_(angleOf(x.tl, x.tr)), y_(angleOf(y.tl, y.tr)) {
    // Text upside down has angles just below half a turn and just above minus half a turn.
    const double difference = std::remainder(y_ - x_, 2 * std::numbers::pi);
    m_sameDirection = std::abs(difference) <= 0.01;
    m_matrix = rotationMatrix(-(x_ + difference * 0.5));
  }

  bool sameDirection() const { return m_sameDirection; }
  bool xTurnsLess() const { return x_ < y_; }
  Point operator()(const Point& point) const {
    Point level;
    hostQuenSupport_FixedMatrixTransformPoint(&level, &m_matrix, &point);
    return level;
  }

 private:
  double x_ = 0, y_ = 0;
  bool m_sameDirection = false;
  _t_QSFixedMatrix m_matrix;
};

bool readsBefore(const Quad& x, const Quad& y) {
  const Levelled level(x, y);
  if (!level.sameDirection()) return level.xTurnsLess();
  const Point xTop = level(x.tl), yTop = level(y.tl);
  const QSFixed height = std::min(difference(xTop.v, level(x.bl).v), difference(yTop.v, level(y.bl).v));
  const QSFixed tolerance = hostQuenSupport_FixedDiv(height, 16 * kFixedOne);
  if (std::abs(i64{xTop.v} - yTop.v) <= tolerance) return xTop.h < yTop.h;
  return xTop.v > yTop.v;
}

// Where a quad comes in text turned by this angle: its line, then its place in the line.
std::pair<i64, i64> placeInText(const Quad& quad, i16 angle) {
  switch (angle) {
    case 90:
      return {quad.tr.h, quad.tr.v};
    case 180:
      return {quad.br.v, -i64{quad.br.h}};
    case 270:
      return {-i64{quad.bl.h}, -i64{quad.bl.v}};
    default:
      return {-i64{quad.tl.v}, quad.tl.h};
  }
}

// How quads follow one another along an axis of the page: from the edge `start` to the edge `end`.
struct Line {
  Point Quad::*start[2];
  Point Quad::*end[2];
  QSFixed Point::*along;
  QSFixed Point::*across;
  i64 direction;
};
constexpr Line kRightward{{&Quad::tl, &Quad::bl}, {&Quad::tr, &Quad::br}, &Point::h, &Point::v, 1};
constexpr Line kDownward{{&Quad::tl, &Quad::tr}, {&Quad::bl, &Quad::br}, &Point::v, &Point::h, -1};

constexpr i64 kNear = 0x7FFFF;  // just under 8 units

bool glomAlong(const Line& line, Quad& a, const Quad& b) {
  const auto level = [&](const Point& x, const Point& y) {
    return std::abs(i64{x.*line.across} - y.*line.across) <= kNear;
  };
  const i64 height = std::abs(i64{a.tl.*line.across} - a.br.*line.across);
  const auto follows = [&](const Quad& first, const Quad& second, int side) {
    const i64 gap =
        (i64{(second.*line.start[side]).*line.along} - (first.*line.end[side]).*line.along) * line.direction;
    return 0 < gap && gap < height;
  };

  for (int side : {0, 1}) {
    const Point &aStart = a.*line.start[side], &bStart = b.*line.start[side];
    if (!level(aStart, a.*line.end[side]) || !level(bStart, b.*line.end[side]) || !level(aStart, bStart))
      return false;
  }
  // In turned or mirrored text a quad may run the other way, and then seem to follow one that it overlaps.
  const auto grow = [&](const auto& edge, const auto& opposite) {
    const auto lengthWith = [&](const Quad& quad) {
      return std::abs(i64{(quad.*edge[0]).*line.along} - (a.*opposite[0]).*line.along);
    };
    if (lengthWith(b) <= lengthWith(a)) return false;
    for (const auto corner : edge) a.*corner = b.*corner;
    return true;
  };
  return (follows(b, a, 0) && follows(b, a, 1) && grow(line.start, line.end)) ||
         (follows(a, b, 0) && follows(a, b, 1) && grow(line.end, line.start));
}

template <class Glom>
void glomNeighbours(FixedQuadVector& quads, Glom glom) {
  if (quads.empty()) return;
  auto kept = quads.begin();
  for (auto next = kept + 1; next != quads.end(); ++next)
    if (!glom(&*kept, &*next)) *++kept = *next;
  quads.erase(kept + 1, quads.end());
}

}  // namespace

// --- corners ---

void FixedQuadCenter(_t_QSFixedPoint* out, const _t_QSFixedQuad* quad) {
  const auto mean = [&](QSFixed Point::*axis) {
    const i64 sum = i64{quad->tl.*axis} + quad->tr.*axis + quad->bl.*axis + quad->br.*axis;
    return static_cast<QSFixed>((sum + (sum < 0 ? -2 : 2)) / 4);
  };
  *out = {mean(&Point::h), mean(&Point::v)};
}

void FixedQuadUpright(_t_QSFixedQuad* quad) {
  struct Corner {
    Point point;
    double angle = 0;
  };
  Point center;
  FixedQuadCenter(&center, quad);
  Corner corners[4];
  for (Corner* corner = corners; const Point& point : {quad->tl, quad->tr, quad->bl, quad->br})
    *corner++ = {point, angleOf(center, point)};
  // Angles closer than a thousandth count as equal.
  sortAnyhow(std::span<Corner>(corners),
             [](const Corner& x, const Corner& y) { return (x.angle - y.angle) * 1000 <= -1; });
  *quad = {.tl = corners[3].point, .tr = corners[2].point, .bl = corners[0].point, .br = corners[1].point};
}

void QSFixedQuadQuickNormalize(_t_QSFixedQuad* quad) {
  if (quad->bl.h > quad->br.h) {
    std::swap(quad->tl, quad->tr);
    std::swap(quad->bl, quad->br);
  }
  if (quad->bl.v > quad->tl.v) {
    std::swap(quad->tl, quad->bl);
    std::swap(quad->tr, quad->br);
  }
}

// --- reading order ---

void FixedQuadVectorSort(FixedQuadVector& quads) { sortAnyhow(std::span(quads), readsBefore); }

void FixedQuadVectorXYSort(FixedQuadVector& quads, i16 angle) {
  std::ranges::sort(quads, {}, [angle](const Quad& quad) { return placeInText(quad, angle); });
}

// --- joining ---

bool GlomQuads(_t_QSFixedQuad* a, const _t_QSFixedQuad* b) {
  const Levelled level(*a, *b);
  if (!level.sameDirection()) return false;
  const Point aTop = level(a->tr), aBottom = level(a->br);
  const Point bTop = level(b->tl), bBottom = level(b->bl), bEnd = level(b->tr);
  const QSFixed height = std::min(difference(aTop.v, aBottom.v), difference(bTop.v, bBottom.v));
  const QSFixed gap = hostQuenSupport_FixedMul(fixedFromDouble(0.75), height);
  if (i64{aTop.h} + gap < bTop.h) return false;

  const QSFixed tolerance = hostQuenSupport_FixedDiv(gap, 16 * kFixedOne);
  if (std::abs(i64{aTop.v} - bTop.v) > tolerance || std::abs(i64{aBottom.v} - bBottom.v) > tolerance)
    return false;
  if (aTop.h < bEnd.h) {
    a->tr = b->tr;
    a->br = b->br;
  }
  return true;
}

bool GlomQuadsH(_t_QSFixedQuad* a, const _t_QSFixedQuad* b) { return glomAlong(kRightward, *a, *b); }
bool GlomQuadsV(_t_QSFixedQuad* a, const _t_QSFixedQuad* b) { return glomAlong(kDownward, *a, *b); }

void FixedQuadVectorGlom(FixedQuadVector& quads) { glomNeighbours(quads, GlomQuads); }

void FixedQuadVectorGlomQuads(FixedQuadVector& quads, i16 angle) {
  glomNeighbours(quads, angle % 180 ? GlomQuadsV : GlomQuadsH);
}
