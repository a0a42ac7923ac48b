/*
 * Checks how the boxes around runs of text are sorted into reading order and joined into one box
 * per line. Sorting has to come before joining when the runs arrive in mixed order, as joining
 * goes by neighbours. The helper for runs builds boxes of known place and angle, and the tests
 * compare all four corners of the result. Other tests cover joins along or across the line, orders
 * that contradict themselves, and corners given in the wrong places.
 */
#include "plugin/foundation/geometry/quads.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>
#include <random>

namespace {

constexpr QSFixed units(double value) { return static_cast<QSFixed>(value * kFixedOne); }

// A run 10 units high, turned about the origin.
_t_QSFixedQuad run(double left, double right, double bottom, double degrees = 0) {
  // The matrix takes radians. Corners are first placed upright and then turned, so left, right and
  // bottom are measured along the text and not along the page.
  const _t_QSFixedMatrix rotation = rotationMatrix(degrees * std::numbers::pi / 180);
  const auto corner = [&](double h, double v) {
    _t_QSFixedPoint p{units(h), units(v)};
    // The point is both input and output, so the call has to work in place.
    hostQuenSupport_FixedMatrixTransformPoint(&p, &rotation, &p);
    return p;
  };
  return {corner(left, bottom + 10), corner(right, bottom + 10), corner(left, bottom), corner(right, bottom)};
}

bool same(const _t_QSFixedQuad& a, const _t_QSFixedQuad& b) {
  return a.tl == b.tl && a.tr == b.tr && a.bl == b.bl && a.br == b.br;
}

}  // namespace

TEST(Quads, OfTwoLinesBecomeTwoWhateverTheirOrder) {
  // The fixed seed makes a failure repeatable.
  std::mt19937 random(1);
  for (const double degrees : {0, 30, 90, 180, 270}) {
    FixedQuadVector words;
    for (const double bottom : {700, 686})
      for (const double left : {72, 110, 148, 186}) words.push_back(run(left, left + 33, bottom, degrees));
    for (int round = 0; round < 20; ++round) {
      FixedQuadVector quads = words;
      std::ranges::shuffle(quads, random);
      FixedQuadVectorSort(quads);
      // The words were pushed in reading order, upper line first and from left to right, so they
      // serve as the expected order at any angle.
      ASSERT_TRUE(std::ranges::equal(quads, words, same)) << degrees;
      FixedQuadVectorGlom(quads);
      ASSERT_EQ(quads.size(), 2u) << degrees;
      for (size_t line : {0, 1}) {
        const _t_QSFixedQuad &first = words[4 * line], &last = words[4 * line + 3];
        // A joined line takes its left corners from its first word and its right corners from its
        // fourth.
        EXPECT_TRUE(same(quads[line], {first.tl, last.tr, first.bl, last.br}));
      }
    }
  }
}

TEST(Quads, JoinOnlyWithNeighboursOnTheirLine) {
  const _t_QSFixedQuad a = run(0, 50, 100);
  const auto joined = [&](auto glom, _t_QSFixedQuad b) {
    // Joining changes the first quad, so each check starts from a copy of a.
    _t_QSFixedQuad kept = a;
    return glom(&kept, &b);
  };
  EXPECT_TRUE(joined(GlomQuads, run(55, 80, 100)));
  EXPECT_FALSE(joined(GlomQuads, run(58, 80, 100))) << "three quarters of the height are 7.5";
  EXPECT_FALSE(joined(GlomQuads, run(55, 80, 99)));
  EXPECT_FALSE(joined(GlomQuads, run(52, 80, 100, 1.2))) << "0.02 radian";
  EXPECT_TRUE(joined(GlomQuads, run(20, 30, 100))) << "covered already";

  // This form wants a real gap. One fixed-point unit is enough, while edges at the same place are
  // refused.
  EXPECT_TRUE(joined(GlomQuadsH, run(50 + 1.0 / kFixedOne, 80, 100)));
  EXPECT_FALSE(joined(GlomQuadsH, run(50, 80, 100))) << "they touch";
  // The neighbour may also stand on the left. A baseline 4 units higher is accepted, one 8 higher
  // isn't.
  EXPECT_TRUE(joined(GlomQuadsH, run(-30, -5, 104)));
  EXPECT_FALSE(joined(GlomQuadsH, run(-30, -5, 108)));
  // The gap between the boxes is 10 here, as it is for the one above whose sides are 3 units
  // shorter. A box that touches, with its top at 100, is refused.
  EXPECT_TRUE(joined(GlomQuadsV, run(0, 50, 80)));
  EXPECT_TRUE(joined(GlomQuadsV, run(3, 47, 120)));
  EXPECT_FALSE(joined(GlomQuadsV, run(0, 50, 90)));
  FixedQuadVector column{a, run(0, 50, 80), run(0, 50, 60)};
  // At 270 degrees the three boxes form one column, which reaches from the top of the first to the
  // bottom of the last at 60.
  FixedQuadVectorGlomQuads(column, 270);
  ASSERT_EQ(column.size(), 1u);
  EXPECT_TRUE(column[0].tl == a.tl && column[0].br.v == units(60));
}

TEST(Quads, OnlyGrowWhenOthersJoinThem) {
  // From the corner tl to br, which in turned or mirrored text may stand on any side of it.
  const auto box = [](double left, double top, double right, double bottom) {
    // Nothing is put in order: a top below its bottom or a left beyond its right is kept, which is
    // the point of these cases.
    return _t_QSFixedQuad{{units(left), units(top)},
                          {units(right), units(top)},
                          {units(left), units(bottom)},
                          {units(right), units(bottom)}};
  };
  const _t_QSFixedQuad standing = box(0, 0, 100, 10), mirrored = box(10, 100, 0, 0);
  const struct {
    decltype(GlomQuadsV)* glom;
    _t_QSFixedQuad kept, next;
    bool isJoined;
    _t_QSFixedQuad grown;
  } cases[] = {
      {GlomQuadsV, standing, box(0, 5, 100, 15), true, box(0, 0, 100, 15)},
      {GlomQuadsV, standing, box(0, -5, 100, 5), true, box(0, -5, 100, 10)},
      {GlomQuadsV, standing, box(0, 2, 100, 4), false, standing},
      {GlomQuadsV, standing, box(0, 12, 100, 20), false, standing},
      {GlomQuadsH, mirrored, box(15, 100, 5, 0), true, box(15, 100, 0, 0)},
      {GlomQuadsH, mirrored, box(5, 100, -5, 0), true, box(10, 100, -5, 0)},
  };
  for (const auto& [glom, kept, next, isJoined, grown] : cases) {
    _t_QSFixedQuad quad = kept;
    // The side that grows depends on the direction of the kept quad. With a top at 0 and a bottom
    // at 10, a box from 5 to 15 moves the bottom to 15, and one from -5 to 5 moves the top to -5.
    // A box that lies within, from 2 to 4, or across a gap of 2 changes nothing.
    EXPECT_EQ(glom(&quad, &next), isJoined) << &next - &cases[0].next;
    EXPECT_TRUE(same(quad, grown));
  }
}

TEST(Quads, SurviveAnOrderThatIsNone) {
  // Each stands on one line with the next, but not with the one after that.
  FixedQuadVector stairs;
  // Such a relation isn't transitive, so it is no ordering that std::sort could work with. The
  // sorts must still end, lose no quad and put the leftmost and highest step first.
  for (int i = 0; i < 1000; ++i) stairs.push_back(run(1000 - i, 1001 - i, i * 0.5));
  std::ranges::shuffle(stairs, std::mt19937(2));
  FixedQuadVectorSort(stairs);
  FixedQuadVectorXYSort(stairs, 0);
  for (int i = 0; i < 1000; ++i) ASSERT_TRUE(same(stairs[999 - i], run(1000 - i, 1001 - i, i * 0.5)));
  FixedQuadVector none;
  FixedQuadVectorSort(none);
  FixedQuadVectorGlom(none);
  EXPECT_TRUE(none.empty());
}

TEST(Quads, FindTheirCorners) {
  const _t_QSFixedQuad upright = run(9000, 9050, 20000);
  _t_QSFixedPoint center;
  // The heights 20000 and 20010 add up to more than 32767, so the sum has to be formed in a wider
  // type or halved first.
  FixedQuadCenter(&center, &upright);
  EXPECT_TRUE(center == (_t_QSFixedPoint{units(9025), units(20005)}));
  // Opposite corners are swapped, as after half a turn. Both functions below must put them back.
  _t_QSFixedQuad mixed{upright.br, upright.bl, upright.tr, upright.tl};
  FixedQuadUpright(&mixed);
  EXPECT_TRUE(same(mixed, upright));
  _t_QSFixedQuad mirrored{upright.br, upright.bl, upright.tr, upright.tl};
  QSFixedQuadQuickNormalize(&mirrored);
  EXPECT_TRUE(same(mirrored, upright));
}
