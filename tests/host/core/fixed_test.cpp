/*
 * Pins down arithmetic on fixed-point numbers with 16 bits of fraction: products and quotients,
 * matrices, and conversion to text. Values are written as decimals through one(), and results are
 * compared exactly, matrices by way of their text. The matrix test carries its results along from
 * one step to the next, so the order of its steps matters.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/api/support.h"

namespace {

constexpr QSFixed kMost = 0x7FFFFFFF;
constexpr QSFixed kLeast = i32(0x80000000);
// The cast cuts towards zero: 0.05 becomes 3276 instead of 3276.8, which is why its text below is
// 0.049988.
constexpr QSFixed one(double value) { return QSFixed(value * 0x10000); }

TEST(Fixed, RoundsOnceAndSaturates) {
  struct Case {
    QSFixed a, b, product, quotient;
  };
  // Halves round away from zero: 1 times 0x8000 is half a step and gives 1. Results out of range
  // stop at the nearest limit, such as kLeast times -1. Dividing by zero gives the limit with the
  // sign of the dividend, and zero counts as positive.
  const Case cases[] = {
      {one(1.5), one(2), one(3), one(0.75)},
      {1, 0x8000, 1, 2},  // half a step away from zero
      {-1, 0x8000, -1, -2},
      {1, 0x7FFF, 0, 2},
      {2, 3 * 0x10000, 6, 1},  // two thirds
      {kMost, one(2), kMost, one(8192) * 2},
      {kLeast, one(-1), kMost, kMost},
      {kLeast, one(2), kLeast, one(-16384)},
      {5, 0, 0, kMost},
      {-5, 0, 0, kLeast},
      {0, 0, 0, kMost},
  };
  for (const Case& each : cases) {
    EXPECT_EQ(hostQuenSupport_FixedMul(each.a, each.b), each.product) << each.a << " * " << each.b;
    EXPECT_EQ(hostQuenSupport_FixedDiv(each.a, each.b), each.quotient) << each.a << " / " << each.b;
  }
}

std::string text(const _t_QSFixedMatrix& m) {
  std::string all;
  for (const QSFixed value : {m.a, m.b, m.c, m.d, m.h, m.v}) {
    char buffer[18];
    hostQuenSupport_FixedToCString(value, buffer, sizeof buffer, 4);
    all += std::string(all.empty() ? "" : " ") + buffer;
  }
  return all;
}

TEST(Fixed, MatricesApplyTheSecondFirst) {
  const _t_QSFixedMatrix quarterTurn{0, one(1), one(-1), 0, 0, 0};
  _t_QSFixedMatrix move{one(1), 0, 0, one(1), one(10), one(20)};
  _t_QSFixedMatrix both;
  // The point is moved first and then turned, where turning maps (x, y) to (-y, x). The origin
  // goes to (10, 20) and on to (-20, 10), the last two numbers of the text.
  hostQuenSupport_FixedMatrixConcat(&both, &quarterTurn, &move);
  EXPECT_EQ(text(both), "0 1 -1 0 -20 10");

  _t_QSFixedPoint point{one(1), one(2)};
  // Input and output are the same point, so both coordinates must be read before one is written:
  // (1, 2) moves to (11, 22) and turns to (-22, 11).
  hostQuenSupport_FixedMatrixTransformPoint(&point, &both, &point);
  EXPECT_EQ(point.h, one(-22));
  EXPECT_EQ(point.v, one(11));

  const _t_QSFixedRect upsideDown{one(3), one(0), one(1), one(2)};
  _t_QSFixedRect box;
  // The sides are given in reverse, from 3 to 1. The result must come out sorted: -2 to 0 across
  // and 1 to 3 upwards.
  hostQuenSupport_FixedMatrixTransformRect(&box, &quarterTurn, &upsideDown);
  EXPECT_EQ(box.left, one(-2));
  EXPECT_EQ(box.right, 0);
  EXPECT_EQ(box.bottom, one(1));
  EXPECT_EQ(box.top, one(3));

  _t_QSFixedMatrix back;
  hostQuenSupport_FixedMatrixInvert(&back, &both);
  EXPECT_EQ(text(back), "0 -1 1 0 -10 -20");
  hostQuenSupport_FixedMatrixConcat(&move, &back, &both);  // into one of the inputs' neighbours
  EXPECT_EQ(text(move), "1 0 0 1 0 0");

  const _t_QSFixedMatrix large{kMost, kMost, kMost, kMost, kMost, kMost};
  hostQuenSupport_FixedMatrixConcat(&both, &large, &large);
  EXPECT_EQ(both.h, kMost);
  // With equal entries a*d - b*c is zero, so there is no inverse and the identity is answered
  // instead.
  hostQuenSupport_FixedMatrixInvert(&back, &large);
  EXPECT_EQ(text(back), "1 0 0 1 0 0");
}

TEST(Fixed, TextsAreShortAndExact) {
  struct Case {
    QSFixed value;
    i32 size, decimals;
    const char* text;
  };
  // Trailing zeros are dropped, and a value that rounds to nothing loses its minus sign. The size
  // includes the closing zero: the 16 characters of -32767.999984741 just fit into 17, while 12.5
  // in 4 is cut to "12.".
  const Case cases[] = {
      {one(1), 20, 4, "1"},
      {one(0.45), 20, 4, "0.45"},
      {one(-12.3456), 20, 4, "-12.3456"},
      {-1, 20, 4, "0"},
      {0, 20, 9, "0"},
      {one(100), 20, 0, "100"},
      {kLeast + 1, 17, 9, "-32767.999984741"},
      {one(0.05), 20, 6, "0.049988"},
      {one(12.5), 4, 4, "12."},
  };
  for (const Case& each : cases) {
    char buffer[20] = {};
    hostQuenSupport_FixedToCString(each.value, buffer, each.size, each.decimals);
    EXPECT_STREQ(buffer, each.text);
  }
}

}  // namespace
