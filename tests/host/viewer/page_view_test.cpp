/*
 * Opens a two-page document in each test and checks the device coordinates that its page view
 * reports. One test measures an annotation, zooms and maps the rectangle back to the page; the
 * other scrolls and compares apertures. Device rectangles hold plain integers that grow downward,
 * page rectangles hold 16.16 fixed point that grows upward.
 */
#include <gtest/gtest.h>

#include "host/api/pdmodel.h"
#include "host/api/view.h"
#include "host/test/driver.h"

namespace {

void expectRect(const QVRect& rect, i32 left, i32 top, i32 right, i32 bottom) {
  EXPECT_EQ((std::array{rect.left, rect.top, rect.right, rect.bottom}),
            (std::array{left, top, right, bottom}));
}

// The second page is cropped to (100 50 500 650) and turned by 90 degrees.
TEST(PageView, MeasuresOnATurnedAndCroppedPage) {
  _t_QVPageView* view = hostQuenView_DocGetPageView(hostTest_OpenDoc(TEST_FILES "/two_pages.pdf"));
  ASSERT_EQ(hostQuenView_PageViewGetPageNum(view), 0);
  hostQuenView_PageViewGoTo(view, 1);
  _t_PDPage* page = hostQuenView_PageViewGetPage(view);
  ASSERT_EQ(hostPDModel_PageGetNumber(page), 1);
  const CosObj square = hostPDModel_PageGetAnnot(page, 0);

  QVRect rect;
  hostQuenView_PageViewGetAnnotRect(view, square, &rect);
  expectRect(rect, 20, 20, 50, 120);
  // The zoom is 16.16 fixed point: 0x20000 is 2, so every side doubles, such as 20 to 40.
  hostQuenView_PageViewZoomTo(view, 0, 0x20000);
  hostQuenView_PageViewGetAnnotRect(view, square, &rect);
  expectRect(rect, 40, 40, 100, 240);
  _t_QSFixedRect back;
  hostQuenView_PageViewDeviceRectToPage(view, &rect, &back);
  // On the turned page device y runs along page x: 40 / 2 + 100 = 120 and 240 / 2 + 100 = 220.
  // Device x runs along page y: 40 / 2 + 50 = 70 and 100 / 2 + 50 = 100.
  EXPECT_EQ((std::array{back.left >> 16, back.top >> 16, back.right >> 16, back.bottom >> 16}),
            (std::array{120, 100, 220, 70}));

  // Measuring on another page moves nothing; a page that isn't there changes nothing.
  hostQuenView_PageViewSetPageNum(view, 0);
  hostQuenView_PageViewSetPageNum(view, 7);
  EXPECT_EQ(hostQuenView_PageViewGetPageNum(view), 0);
}

TEST(PageView, ScrollsJustFarEnough) {
  _t_QVPageView* view = hostQuenView_DocGetPageView(hostTest_OpenDoc(TEST_FILES "/two_pages.pdf"));
  QVRect before, after;
  hostQuenView_PageViewGetAperture(view, &before);
  const QVRect visible{before.left + 10, before.top + 10, before.left + 20, before.top + 20};
  hostQuenView_PageViewScrollToRect(view, &visible, 1, 1, 0);
  hostQuenView_PageViewGetAperture(view, &after);
  expectRect(after, before.left, before.top, before.right, before.bottom);
  // Ends 70 below the aperture, so 70 is the smallest shift that shows all of it.
  const QVRect below{10, before.bottom + 50, 20, before.bottom + 70};
  hostQuenView_PageViewScrollToRect(view, &below, 1, 1, 0);
  hostQuenView_PageViewGetAperture(view, &after);
  expectRect(after, before.left, before.top + 70, before.right, before.bottom + 70);
}

}  // namespace
