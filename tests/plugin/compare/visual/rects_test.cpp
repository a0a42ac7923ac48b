// Rectangles of pixels.
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "plugin/compare/visual/pixel_rects.h"

namespace {

using Rects = std::vector<PixelRect>;

constexpr i32 kWidth = 60;

DiffMask maskWith(std::initializer_list<std::pair<i32, i32>> rowsAndColumns) {
  DiffMask mask(kWidth * kWidth);
  for (const auto& [row, column] : rowsAndColumns) mask[row * kWidth + column] = 1;
  return mask;
}

Rects gathered(const DiffMask& mask) {
  PixelRects rects;
  rects.FindRects(mask, kWidth);
  return rects.all();
}

TEST(PixelRects, JoinWhatIsLessThanFivePixelsApart) {
  EXPECT_EQ(gathered(maskWith({{0, 0}, {0, 5}})), (Rects{{0, 1, 0, 5}}));
  EXPECT_EQ(gathered(maskWith({{0, 0}, {0, 7}, {9, 3}})), (Rects{{0, 1, 0, 1}, {0, 1, 7, 8}, {9, 10, 3, 4}}));

  // A rectangle that rows have long passed is taken in by one that grows towards it.
  DiffMask corner = maskWith({{2, 30}});
  for (i32 i = 0; i < 40; ++i) corner[i * kWidth] = corner[39 * kWidth + i] = 1;
  EXPECT_EQ(gathered(corner), (Rects{{0, 39, 0, 39}}));
}

TEST(PixelRects, CoverEveryPixelByEitherWay) {
  std::mt19937 chance(1);
  for (u32 round = 0; round < 100; ++round) {
    DiffMask mask(kWidth * kWidth);
    for (u32 i = 0; i < round; ++i) std::fill_n(&mask[chance() % (mask.size() - 8)], 1 + chance() % 8, 1);
    Rects searched;
    RectSearch search(mask, kWidth);
    for (PixelRect rect; search.FindRect(rect);) searched.push_back(rect);
    for (const Rects& rects : {gathered(mask), searched}) {
      for (i32 i = 0; i < std::ssize(mask); ++i) {
        const auto holds = [row = i / kWidth, column = i % kWidth](const PixelRect& rect) {
          return row >= rect.top && row <= rect.bottom && column >= rect.left && column <= rect.right;
        };
        ASSERT_TRUE(!mask[i] || std::ranges::any_of(rects, holds)) << round;
      }
    }
  }
}

}  // namespace
