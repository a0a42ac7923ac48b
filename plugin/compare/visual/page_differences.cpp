/*
 * Draws two pages band by band into pixel buffers, compares them and gives the places that differ
 * as rectangles in whole points. compareBands() leads both searches: it turns away pages of unlike
 * geometry, lays one grid over both and, for each band, draws both pages and builds the mask
 * before the search looks at it. The buffers stay in the comparer, so wereBlank() and pictures()
 * tell only of what was drawn last. Annotations are compared apart from the pixels, by look and
 * place.
 */
#include "plugin/compare/visual/page_differences.h"

#include <algorithm>
#include <functional>
#include <map>
#include <string_view>

#include "plugin/compare/report/markup_stream.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

// Counts pixels where onPage() grows a rectangle, but points for annotations: with 2 points to a
// pixel, a difference gets 4 points around it.
constexpr i32 rectBuffer = 2;  // around each difference

// What decides how a page is shown, but not its pixels. A scan, or a print of another program, may miss the
// size by a little.
struct Geometry {
  explicit Geometry(const CVeranePage& page) : rotation(hostPDModel_PageGetRotation(page)) {
    _t_QSFixedRect crop;
    hostPDModel_PageGetCropBox(page, &crop);
    for (const _t_QSFixedRect& box : {page.GetMediaBox(), crop})
      for (const i64 side :
           {i64{box.left}, i64{box.bottom}, i64{box.right} - box.left, i64{box.top} - box.bottom})
        boxes.push_back(side);
    const CCosObj userUnit = CCosDict(hostPDModel_PageGetCosObj(page)).get(UserUnit_K);
    if (userUnit.getType() == kCosInteger || userUnit.getType() == kCosReal)
      unit = hostCos_DoubleValue(userUnit);
  }
  bool isLike(const Geometry& other) const {
    // One point more or less still counts as like: widths of 612 and 613 do, 612 and 614 don't.
    const auto isNear = [](i64 one, i64 another) { return std::abs(one - another) <= kFixedOne; };
    return rotation == other.rotation && unit == other.unit && std::ranges::equal(boxes, other.boxes, isNear);
  }

  i32 rotation;
  std::vector<i64> boxes;
  double unit = 1;
};

// Whole pixels over all of both pages, from their upper left corner. What only one of them has is blank on
// the other.
class PixelGrid {
 public:
  // The resolution may not be above 72: the scale in whole points would be 0, and pixelsIn()
  // divides by it.
  PixelGrid(const CVeranePage& a, const CVeranePage& b)
      : m_box(rectAround(a.GetMediaBox(), b.GetMediaBox())),
        m_scale(72 / a.GetDPI()),
        m_columns(pixelsIn(i64{m_box.right} - m_box.left)),
        m_rows(pixelsIn(i64{m_box.top} - m_box.bottom)) {}

  i32 columns() const { return m_columns; }
  i32 rows() const { return m_rows; }
  // False for pages that reach beyond what positions can say.
  bool coversPages() const {
    // band() holds values at the limits of 32 bits, so one that lies at a limit may have been cut
    // off.
    const _t_QSFixedRect all = band(0, m_rows);
    return std::min(all.left, all.bottom) > INT32_MIN && std::max(all.top, all.right) < INT32_MAX;
  }
  // Rows count downwards from the top of the box: with 1 point to a pixel and a top of 792, rows
  // 10 to 20 reach from 782 down to 772.
  _t_QSFixedRect band(i32 first, i32 end) const {
    return {m_box.left, saturate<QSFixed>(m_box.top - first * pixel()),
            saturate<QSFixed>(m_box.left + m_columns * pixel()),
            saturate<QSFixed>(m_box.top - end * pixel())};
  }
  // At least one row, even if that alone has more pixels than wanted: with none, the loop in
  // compareBands() would never get on.
  i32 rowsOfBand(i64 mostPixels) const {
    return static_cast<i32>(std::clamp<i64>(mostPixels / m_columns, 1, m_rows));
  }
  PageRect onPage(const PixelRect& rect, i32 growth) const {
    // Rows are held inside the grid before they become points, so growth at an edge doesn't reach
    // beyond it.
    const auto y = [&](i32 row) { return nearestPoint(m_box.top) - std::clamp(row, 0, m_rows) * m_scale; };
    const auto x = [&](i32 column) {
      return nearestPoint(m_box.left) + std::clamp(column, 0, m_columns) * m_scale;
    };
    return {y(rect.top - growth), y(rect.bottom + growth), x(rect.left - growth), x(rect.right + growth)};
  }

 private:
  i64 pixel() const { return m_scale * kFixedOne; }
  // Rounded up, so that a last strip narrower than a pixel is drawn too: 613 points at 2 points to
  // a pixel give 307.
  i32 pixelsIn(i64 length) const { return static_cast<i32>((length + pixel() - 1) / pixel()); }

  // The order matters: the counts are worked out from the box and the scale, which must be set
  // before them.
  _t_QSFixedRect m_box;
  i64 m_scale;
  i32 m_columns, m_rows;
};

// Programs that write a page anew round numbers otherwise.
bool isSamePlace(const _t_QSFixedRect& a, const _t_QSFixedRect& b) {
  constexpr i64 kUnseen = kFixedOne / 100;
  const auto isNear = [](QSFixed one, QSFixed other) { return std::abs(i64{one} - other) <= kUnseen; };
  return isNear(a.left, b.left) && isNear(a.top, b.top) && isNear(a.right, b.right) &&
         isNear(a.bottom, b.bottom);
}

size_t hashOf(std::span<const u16> pixels) {
  // std::hash promises the same value only within one run of the program, so these are not to be
  // stored.
  return std::hash<std::string_view>()(
      {reinterpret_cast<const char*>(pixels.data()), pixels.size() * sizeof(u16)});
}

// A page that can't be drawn has no marks that anybody knows of, but isn't blank.
bool isBlank(_t_PDPage* page) {
  const auto hasNoMarks = [page] {
    _t_QSFixedRect marks;
    hostPDModel_PageGetContentsBBox(page, &marks);
    return marks.left > marks.right;
  };
  return hostPDModel_PageGetAnnotCount(page) == 0 && guard(hasNoMarks, fail(false));
}

}  // namespace

// Answers whether all could be drawn.
bool PixelComparer::draw(const CVeranePage& page, const _t_QSFixedRect& band, i32 columns, i32 rows,
                         std::vector<u16>& pixels) {
  // Set before the drawing, so that drawnPage() names the right page if the host raises an error
  // there. It points to the caller's page and is of no use once that is gone.
  m_drawnPage = &page;
  pixels.resize(static_cast<size_t>(columns * rows));
  return hostPDModel_PageDrawToPixels(page, &band, page.GetDPI(), pixels.data(), columns, rows) ==
         kDrawnWholly;
}

// Calls take(first row) for each band from the top, when the mask is its own.
template <class Take>
PageDifferences PixelComparer::compareBands(const CVeranePage& a, const CVeranePage& b, Take take) {
  if (!Geometry(a).isLike(Geometry(b))) return {.rects = {}, .sizeDiffers = true};
  const PixelGrid grid(a, b);
  PageDifferences found{.rects = {}, .areDrawnWholly = grid.coversPages()};
  if (!found.areDrawnWholly) return found;
  const i32 mostRows = grid.rowsOfBand(m_mostPixels);
  // Of large pages without any marks, the first row tells whether all could be drawn.
  const i32 end = mostRows < grid.rows() && isBlank(a) && isBlank(b) ? 1 : grid.rows();
  for (i32 first = 0; first < end; first += mostRows) {
    const i32 rows = std::min(mostRows, end - first);
    const _t_QSFixedRect band = grid.band(first, first + rows);
    // &= takes no short cut: b is drawn even if a failed, so the mask is made from the same band
    // of both.
    found.areDrawnWholly &= draw(a, band, grid.columns(), rows, m_pixelsA);
    found.areDrawnWholly &= draw(b, band, grid.columns(), rows, m_pixelsB);
    BuildDiffImage(m_mask, m_pixelsA, m_pixelsB);
    take(first);
  }
  return found;
}

bool PixelComparer::wereBlank() const {
  return std::ranges::adjacent_find(m_pixelsA, std::not_equal_to()) == m_pixelsA.end() &&
         m_pixelsA == m_pixelsB;
}

std::pair<size_t, size_t> PixelComparer::pictures() const { return {hashOf(m_pixelsA), hashOf(m_pixelsB)}; }

size_t PixelComparer::pictureOf(const CVeranePage& page) {
  const PixelGrid grid(page, page);
  if (!grid.coversPages()) return 0;
  // Only the first band is drawn, into the buffer for A: what wereBlank() and pictures() could say
  // of the pair before is lost.
  const i32 rows = grid.rowsOfBand(m_mostPixels);
  draw(page, grid.band(0, rows), grid.columns(), rows, m_pixelsA);
  return hashOf(m_pixelsA);
}

PageDifferences PixelComparer::GetDifferenceRectsEx(const CVeranePage& a, const CVeranePage& b) {
  const PixelGrid grid(a, b);
  PixelRects rects;
  // The row is not passed on: the collection depends on getting each band once, in order from the
  // top.
  PageDifferences found = compareBands(a, b, [&](i32) { rects.FindRects(m_mask, grid.columns()); });
  for (const PixelRect& rect : rects.all()) found.rects.push_back(grid.onPage(rect, rectBuffer));
  return found;
}

PageDifferences PixelComparer::GetDifferenceRects(const CVeranePage& a, const CVeranePage& b) {
  const PixelGrid grid(a, b);
  std::vector<PageRect> rects;
  PageDifferences found = compareBands(a, b, [&](i32 first) {
    // Starts anew with each band, so a difference that crosses the edge between two bands gives a
    // rectangle in each. Rows of the mask begin at 0 and need the band's first row added.
    RectSearch search(m_mask, grid.columns());
    for (PixelRect rect; search.FindRect(rect);)
      rects.push_back(grid.onPage({first + rect.top, first + rect.bottom, rect.left, rect.right}, 0));
  });
  found.rects = std::move(rects);
  return found;
}

PageRect frameOf(const CVeranePage& page) {
  constexpr i64 kMargin = 6;  // for the mark around it
  _t_QSFixedRect shown;
  hostPDModel_PageGetCropBox(page, &shown);
  return {nearestPoint(shown.top) - kMargin, nearestPoint(shown.bottom) + kMargin,
          nearestPoint(shown.left) + kMargin, nearestPoint(shown.right) - kMargin};
}

std::vector<PageRect> differingAnnotations(const std::vector<PageLooks::Annotation>& a,
                                           const std::vector<PageLooks::Annotation>& b) {
  std::vector<PageRect> rects;
  const auto addMissing = [&](const auto& annotations, const auto& others) {
    std::multimap<Sha256, _t_QSFixedRect> unclaimed;
    for (const auto& [look, rect] : others)
      if (look) unclaimed.emplace(*look, rect);
    const auto claim = [&unclaimed](const PageLooks::Annotation& wanted) {
      const auto [first, end] = unclaimed.equal_range(wanted.look.value_or(Sha256()));
      const auto found =
          std::find_if(first, end, [&](const auto& other) { return isSamePlace(other.second, wanted.rect); });
      if (found == end) return false;
      // Each can be claimed once: of two equal annotations against one, the second finds none left
      // and is marked.
      unclaimed.erase(found);
      return true;
    };
    for (const PageLooks::Annotation& annotation : annotations) {
      if (claim(annotation)) continue;
      const _t_QSFixedRect& rect = annotation.rect;
      rects.push_back({nearestPoint(rect.top) + rectBuffer, nearestPoint(rect.bottom) - rectBuffer,
                       nearestPoint(rect.left) - rectBuffer, nearestPoint(rect.right) + rectBuffer});
    }
  };
  addMissing(a, b);
  addMissing(b, a);
  // One that has changed in its place is marked once.
  std::ranges::sort(rects, std::greater());
  rects.erase(std::unique(rects.begin(), rects.end()), rects.end());
  return rects;
}
