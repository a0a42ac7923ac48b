#include "plugin/modanalysis/looks/extent.h"

#include <algorithm>
#include <cmath>

namespace modanalysis {

Point Placement::operator()(Point point) const {
  return {point.x * a + point.y * c + e, point.x * b + point.y * d + f};
}

double Placement::scale() const { return std::max(std::hypot(a, b), std::hypot(c, d)); }

Placement Placement::within(const Placement& outer) const {
  const Point origin = outer({e, f});
  return {a * outer.a + b * outer.c,
          a * outer.b + b * outer.d,
          c * outer.a + d * outer.c,
          c * outer.b + d * outer.d,
          origin.x,
          origin.y};
}

Extent::Extent(std::span<const double> box) {
  if (box.size() != 4) return;
  add({box[0], box[1]});
  add({box[2], box[3]});
}

// What can't be reckoned lies outside of any box.
void Extent::add(Point point) {
  if (!std::isfinite(point.x) || !std::isfinite(point.y)) point = {kNowhere, kNowhere};
  m_low = {std::min(m_low.x, point.x), std::min(m_low.y, point.y)};
  m_high = {std::max(m_high.x, point.x), std::max(m_high.y, point.y)};
}

void Extent::add(const Extent& other, const Placement& placement) {
  if (other.isEmpty()) return;
  for (const double x : {other.m_low.x, other.m_high.x})
    for (const double y : {other.m_low.y, other.m_high.y}) add(placement({x, y}));
}

Extent Extent::widened(double margin) const {
  Extent wide;
  if (isEmpty()) return wide;
  wide.add({m_low.x - margin, m_low.y - margin});
  wide.add({m_high.x + margin, m_high.y + margin});
  return wide;
}

bool Extent::liesIn(const Extent& box) const {
  constexpr double kHair = 1e-3;  // of the shorter side
  const double hair = kHair * std::min(box.m_high.x - box.m_low.x, box.m_high.y - box.m_low.y);
  return isEmpty() || (m_low.x >= box.m_low.x - hair && m_low.y >= box.m_low.y - hair &&
                       m_high.x <= box.m_high.x + hair && m_high.y <= box.m_high.y + hair);
}

}  // namespace modanalysis
