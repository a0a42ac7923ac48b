// Gathers the pixels in which two drawings differ into rectangles. Rows count from the top.
#pragma once

#include <span>
#include <vector>

#include "host/api/types.h"

struct PixelRect {
  i32 top = 0, bottom = 0, left = 0, right = 0;
  bool operator==(const PixelRect&) const = default;
};

// One byte for each pixel, 1 where they differ.
using DiffMask = std::vector<u8>;
void BuildDiffImage(DiffMask& mask, std::span<const u16> a, std::span<const u16> b);

// A pixel joins a rectangle that it is close to, and rectangles merge when a corner of one is close to the
// other.
class PixelRects {
 public:
  // The next rows of the page.
  void FindRects(const DiffMask& mask, i32 width);
  // In the order of their first pixels.
  std::vector<PixelRect> all() const;

 private:
  struct Found : PixelRect {
    size_t order = 0;
  };

  void beginRow();
  void addRun(i32 first, i32 last);
  void PropagateRectChanges(Found changed);

  i32 m_row = 0;
  size_t m_made = 0;
  std::vector<Found> m_near;    // that the present row can reach, in order
  std::vector<Found> m_passed;  // the others, by their bottom
};

// Another way, one rectangle at a time, with two pixels around it. It takes the mask apart.
class RectSearch {
 public:
  RectSearch(DiffMask mask, i32 width);
  // False when there is none left.
  bool FindRect(PixelRect& rect);

 private:
  bool ClearRect(PixelRect& rect);
  template <class Note>
  bool clear(PixelRect area, Note note);

  DiffMask m_mask;
  i32 m_width, m_height;
  size_t m_position = 0;
};
