// Where things lie that a content draws.
#pragma once

#include <limits>
#include <span>

namespace modanalysis {

struct Point {
  double x = 0, y = 0;
};

// From the units of what is drawn to those of what draws it.
struct Placement {
  double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

  Point operator()(Point point) const;
  // How much larger things become.
  double scale() const;
  // Of what stands in something that is itself placed so.
  Placement within(const Placement& outer) const;
  bool operator==(const Placement&) const = default;
};

// The smallest upright rectangle around all that was added.
class Extent {
 public:
  Extent() = default;
  // Of a /BBox; empty for another array.
  explicit Extent(std::span<const double> box);

  void add(Point point);
  void add(const Extent& other, const Placement& placement);

  // By this on each side.
  Extent widened(double margin) const;
  bool isEmpty() const { return m_low.x > m_high.x; }
  // A hair over an edge, as programs round, counts as inside.
  bool liesIn(const Extent& box) const;

 private:
  static constexpr double kNowhere = std::numeric_limits<double>::max();
  Point m_low{kNowhere, kNowhere}, m_high{-kNowhere, -kNowhere};
};

}  // namespace modanalysis
