/*
 * Turns pages into pixels and pixels into a content stream. pictureOfPage takes the lower of the
 * resolution that the document permits and the one that the pixel limit affords, renders the media
 * box with it, and has BuildImageStream write the result as an inline image scaled to that box.
 */
#include "plugin/compare/report/page_pixels.h"

#include <algorithm>
#include <cmath>

#include "plugin/compare/report/markup_stream.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/model/document/document.h"

namespace {

i32 allowedResolution(CVeraneDocument* document) {
  constexpr u32 kDocument = 1;
  constexpr struct {
    u32 operation;
    i32 resolution;
  } kAllowed[] = {{21, 144}, {10, 72}, {11, 72}};
  // The first permitted operation decides, so the finest resolution has to stand first. With none
  // of the three permitted the page is drawn at 9 dots per inch.
  for (const auto [operation, resolution] : kAllowed)
    if (gpMain->IsOperationAllowed(document, nullptr, kDocument, operation)) return resolution;
  return 9;
}

char eightBits(u32 component) {
  component &= 0x1F;
  // Repeating the top three bits below stretches 0..31 over the whole of 0..255: 31 becomes 248 |
  // 7 = 255, and 16 becomes 128 | 4 = 132.
  return static_cast<char>(component << 3 | component >> 2);
}

}  // namespace

i32 affordableResolution(const _t_QSFixedRect& area) {
  // The extra point keeps an empty area from leading to a division by zero, and leaves room for
  // partly covered pixels at the edges.
  const auto points = [](double from, double to) { return std::abs(to - from) / 65536 + 1; };
  const double squarePoints = points(area.left, area.right) * points(area.bottom, area.top);
  // Pixels grow with the square of the resolution, hence the root. A page of 612 by 792 points
  // counts as 613 * 793 square points, which gives about 413 dots per inch. Huge areas still get
  // 1.
  return std::max(saturate<i32>(72 * std::sqrt(kMostPixels / squarePoints)), 1);
}

CosObj BuildImageStream(_t_CosDoc* document, std::span<const u16> pixels, i32 width, i32 height,
                        const _t_QSFixedRect& box) {
  const auto build = [&] {
    const auto whole = [](i64 fixed) { return std::to_string(nearestPoint(fixed)); };
    // The matrix stretches the unit square, in which PDF draws an image, over the box.
    std::string text = whole(i64{box.right} - box.left) + " 0 0 " + whole(i64{box.top} - box.bottom) + ' ' +
                       whole(box.left) + ' ' + whole(box.bottom) + " cm BI /BPC 8 /W " +
                       std::to_string(width) + " /H " + std::to_string(height) + " /CS /RGB ID ";
    text.reserve(text.size() + pixels.size() * 3 + 3);
    // Each pixel holds five bits per component, red uppermost, and becomes three bytes.
    for (const u32 pixel : pixels) text += {eightBits(pixel >> 10), eightBits(pixel >> 5), eightBits(pixel)};
    text += "\nEI";
    return BuildMarkup(document, text);
  };
  return guard(build, fail(CosObj()));
}

CosObj pictureOfPage(_t_CosDoc* destination, CVeraneDocument* document, i32 index) {
  CVeranePage page(*document, index);
  const _t_QSFixedRect box = page.GetMediaBox();
  page.SetDPI(std::min(allowedResolution(document), affordableResolution(box)));
  const PagePixels pixels(page, box);
  return BuildImageStream(destination, pixels.all(), pixels.width(), pixels.height(), box);
}
