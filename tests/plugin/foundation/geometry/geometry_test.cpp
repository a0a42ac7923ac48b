/*
 * Checks the arithmetic on rectangles, matrices, points and distances in 16.16 fixed-point
 * numbers. The helpers turn plain numbers into fixed ones and structures into tuples, so that a
 * single comparison covers all their fields. Much of the weight lies on exact results at the
 * edges: shapes that just touch, values at the ends of the 32-bit range, and products too large
 * for it.
 */
#include "plugin/foundation/geometry/geometry.h"

#include <gtest/gtest.h>

#include <tuple>

namespace {

// The cast cuts towards zero. Values must lie from -32768 up to, but not including, 32768.
constexpr QSFixed units(double value) { return static_cast<QSFixed>(value * kFixedOne); }

_t_QSFixedRect rect(double left, double bottom, double right, double top) {
  _t_QSFixedRect r;
  QFFixedRectSet(&r, units(left), units(bottom), units(right), units(top));
  return r;
}
auto fields(const _t_QSFixedRect& r) { return std::tuple(r.left, r.bottom, r.right, r.top); }
auto fields(const _t_QSFixedMatrix& m) { return std::tuple(m.a, m.b, m.c, m.d, m.h, m.v); }

}  // namespace

TEST(Rectangles, MeetAndMove) {
  _t_QSFixedRect out;
  const _t_QSFixedRect left = rect(0, 0, 10, 10), right = rect(10, 5, 20, 20), far = rect(11, 0, 20, 10);
  // Both share the edge at 10, so the result is a rectangle of no width from height 5 to 10, and
  // it still counts as a meeting.
  EXPECT_TRUE(QFFixedRectIntersect(&out, &left, &right)) << "they touch";
  EXPECT_EQ(fields(out), fields(rect(10, 5, 10, 10)));
  out = left;
  // The result is also an input here, so the function may not write a field before it has read
  // those it needs.
  EXPECT_FALSE(QFFixedRectIntersect(&out, &out, &far));

  const struct {
    _t_QSFixedRect r, moved;
    bool inside;
  } cases[] = {
      {rect(-5, 12, 5, 22), rect(0, 0, 10, 10), true},
      {rect(18, -3, 21, 2), rect(7, 0, 10, 5), true},
      {rect(2, 2, 8, 8), rect(2, 2, 8, 8), true},
      {rect(-5, 0, 15, 5), rect(0, 0, 20, 5), false},
  };
  for (const auto& each : cases) {
    // The rectangle moves by the smallest shift that brings it inside: (-5, 12) goes by 5 and -12
    // to (0, 0). One that is 20 wide can't fit into 10. It is put at the left edge, and the answer
    // is false.
    EXPECT_EQ(QFFixedRectContain(&out, &left, &each.r), each.inside);
    EXPECT_EQ(fields(out), fields(each.moved));
  }

  const _t_QSFixedRect flipped{.left = 10, .top = 0, .right = 0, .bottom = 5};
  QSFixedRectUpright(&out, &flipped);
  EXPECT_EQ(fields(out), std::tuple(0, 0, 10, 5));
}

TEST(Rectangles, StopAtTheLimitsOfTheRange) {
  _t_QSFixedRect r = rect(-32768, -32768, 32767, 32767);
  // Sides that would leave the range stop at its end while the others move: -32768 + 10 is -32758,
  // but 32767 + 10 becomes INT32_MAX.
  QFFixedRectOffset(&r, units(10), units(-10));
  EXPECT_EQ(fields(r), std::tuple(units(-32758), INT32_MIN, INT32_MAX, units(32757)));
  r = rect(-32768, -32768, 32767, 32767);
  // An inset of INT32_MIN can't be negated in 32 bits, yet it has to act as growth on all four
  // sides.
  QFFixedRectInset(&r, INT32_MIN, INT32_MIN);
  EXPECT_EQ(fields(r), std::tuple(INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX));
  _t_QSFixedMatrix m{.h = INT32_MAX};
  QFFixedMatrixTranslate(&m, 1, -1);
  EXPECT_EQ(m.h, INT32_MAX);
}

TEST(Matrices, TurnMoveAndScaleInTheOrderOfTheCalls) {
  _t_QSFixedMatrix m = kIdentityMatrix;
  QFFixedMatrixTranslate(&m, units(10), units(20));
  // Later calls work on the result of the earlier ones: a quarter turn takes the shift (10, 20) to
  // (-20, 10), and the scale then makes it (-40, 30).
  QFFixedMatrixRotate(&m, 90);
  EXPECT_EQ(fields(m), std::tuple(0, kFixedOne, -kFixedOne, 0, units(-20), units(10)));
  QFFixedMatrixScale(&m, units(2), units(3));
  EXPECT_EQ(fields(m), std::tuple(0, units(3), units(-2), 0, units(-40), units(30)));
  QFFixedMatrixRotate(&m, 360);
  EXPECT_EQ(fields(m), std::tuple(0, units(3), units(-2), 0, units(-40), units(30)));

  _t_QSFixedRect turned, r = rect(0, 0, 200, 100);
  QFFixedRectRotate(&turned, &r, 180);
  // An error of one unit in the matrix grows with the coordinate: 200 wide times one unit is 200
  // units, about 0.003.
  EXPECT_NEAR(turned.left, units(-200), 200) << "half a turn is one unit off";
  EXPECT_NEAR(turned.top, 0, 200);
}

TEST(Distances, GoToTheNearestPointOfALine) {
  EXPECT_EQ(QFFixedHypot(units(3), units(-4)), units(5));
  // The fast form adds half the shorter side to the longer one: 4 + 3 / 2 = 5.5 where the true
  // length is 5.
  EXPECT_EQ(QFFastFixedHypot(units(3), units(-4)), units(5.5));
  EXPECT_EQ(QFFastFixedHypot(INT32_MIN, INT32_MIN), INT32_MAX);
  // 300 times 300 is already beyond the fixed-point range, so the product needs 64 bits. For this
  // negative result the rounding ends one unit nearer to zero.
  EXPECT_EQ(QFFixedMulDiv(units(300), units(-300), units(400)), units(-225) + 1);

  // The width of a page: its square doesn't fit into a fixed-point number.
  const _t_QSFixedPoint a{0, 0}, b{units(600), 0};
  const struct {
    _t_QSFixedPoint a, b, p, nearest;
    QSFixed distance;
  } cases[] = {
      {a, b, {units(150), units(7)}, {units(150), 0}, units(7)},
      {a, b, {units(-8), 0}, a, units(8)},
      {a, b, {units(608), 0}, b, units(8)},
      {b, b, {units(600), units(9)}, b, units(9)},
  };
  for (const auto& each : cases) {
    _t_QSFixedPoint nearest;
    EXPECT_EQ(QFLineToPointDistFixedEx(&each.a, &each.b, &each.p, &nearest), each.distance);
    EXPECT_TRUE(nearest == each.nearest);
    // The fast distance agrees exactly because each offset here runs along one axis, so half of
    // the shorter side is 0. Points beyond an end, such as -8 or 608, take that end as the nearest
    // point, and a line of no length takes its single point.
    EXPECT_EQ(QFFastLineToPointDistFixedEx(&each.a, &each.b, &each.p, &nearest), each.distance);
    EXPECT_TRUE(nearest == each.nearest);
  }
}

TEST(Points, OnTheEdgeOfATurnedQuadAreInside) {
  const _t_QSFixedQuad diamond{
      .tl = {0, units(1)}, .tr = {units(1), 0}, .bl = {units(-1), 0}, .br = {0, units(-1)}};
  for (const auto& [h, v, inside] : {std::tuple{0.5, 0.5, true}, {0.0, 0.0, true}, {0.75, 0.5, false}}) {
    const _t_QSFixedPoint p{units(h), units(v)};
    // Inside means |h| + |v| is at most 1: 0.5 and 0.5 lie on the edge, while 0.75 and 0.5 make
    // 1.25.
    EXPECT_EQ(QFFixedPointInQuad(&diamond, &p), inside) << h;
  }
}
