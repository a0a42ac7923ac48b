// Where two pages differ to the eye.
#pragma once

#include <compare>
#include <vector>

#include "plugin/compare/report/page_pixels.h"
#include "plugin/compare/run/page_looks.h"
#include "plugin/compare/visual/pixel_rects.h"

// In whole points of page space.
struct PageRect {
  i64 top = 0, bottom = 0, left = 0, right = 0;
  auto operator<=>(const PageRect&) const = default;
};

struct PageDifferences {
  std::vector<PageRect> rects;
  // By more than a point in size or position of their boxes, in rotation or in scale. No rectangles are
  // looked for then.
  bool sizeDiffers = false;
  // What couldn't be drawn may differ anywhere.
  bool areDrawnWholly = true;

  bool any() const { return !rects.empty() || isWholePage(); }
  // As far as they could be drawn.
  bool lookAlike() const { return rects.empty() && !sizeDiffers; }
  // In no place that could be named.
  bool isWholePage() const { return sizeDiffers || (lookAlike() && !areDrawnWholly); }
};
// Around all that the page shows.
PageRect frameOf(const CVeranePage& page);

// Keeps its pixels from one pair of pages to the next: fresh memory for each costs a third of the time.
class PixelComparer {
 public:
  // A page with more pixels than this is drawn in bands.
  explicit PixelComparer(i64 mostPixels = kMostPixels) : m_mostPixels(mostPixels) {}

  // Both pages have the resolution of the comparison.
  PageDifferences GetDifferenceRectsEx(const CVeranePage& a, const CVeranePage& b);
  // The same by the search for one rectangle at a time.
  PageDifferences GetDifferenceRects(const CVeranePage& a, const CVeranePage& b);

  // Whether the pages that were compared last had one colour all over.
  bool wereBlank() const;
  // Hashes of their pictures, and of another page's. Of a page that is drawn in bands they tell of one band
  // only.
  std::pair<size_t, size_t> pictures() const;
  size_t pictureOf(const CVeranePage& page);
  // The page that was drawn last, for whoever has to say where that failed.
  const CVeranePage* drawnPage() const { return m_drawnPage; }

 private:
  template <class Take>
  PageDifferences compareBands(const CVeranePage& a, const CVeranePage& b, Take take);

  bool draw(const CVeranePage& page, const _t_QSFixedRect& band, i32 columns, i32 rows,
            std::vector<u16>& pixels);

  const i64 m_mostPixels;
  const CVeranePage* m_drawnPage = nullptr;
  std::vector<u16> m_pixelsA, m_pixelsB;
  DiffMask m_mask;
};

// The places of those that only one of two pages has.
std::vector<PageRect> differingAnnotations(const std::vector<PageLooks::Annotation>& a,
                                           const std::vector<PageLooks::Annotation>& b);
