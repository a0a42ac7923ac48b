#include "plugin/compare/visual/pixel_rects.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <utility>

namespace {

constexpr i32 diffMargin = 5;

bool CanMergeRectWithPoint(const PixelRect& rect, i32 x, i32 y) {
  return x > rect.left - diffMargin && x < rect.right + diffMargin && y > rect.top - diffMargin &&
         y < rect.bottom + diffMargin;
}

bool hasCornerNear(const PixelRect& rect, const PixelRect& other) {
  for (const i32 x : {rect.left, rect.right})
    for (const i32 y : {rect.top, rect.bottom})
      if (CanMergeRectWithPoint(other, x, y)) return true;
  return false;
}

bool CanMergeRects(const PixelRect& a, const PixelRect& b) {
  return hasCornerNear(b, a) || hasCornerNear(a, b);
}

void MergeRects(PixelRect& into, const PixelRect& other) {
  into = {std::min(into.top, other.top), std::max(into.bottom, other.bottom), std::min(into.left, other.left),
          std::max(into.right, other.right)};
}

}  // namespace

void BuildDiffImage(DiffMask& mask, std::span<const u16> a, std::span<const u16> b) {
  mask.resize(a.size());
  std::ranges::transform(a, b, mask.begin(), std::not_equal_to());
}

// --- all at once ---

void PixelRects::FindRects(const DiffMask& mask, i32 width) {
  for (const u8* row = mask.data(); row != mask.data() + mask.size(); row += width, ++m_row) {
    beginRow();
    const auto next = [&](i32 from, u8 value) {
      const void* const found = std::memchr(row + from, value, static_cast<size_t>(width - from));
      return found ? static_cast<i32>(static_cast<const u8*>(found) - row) : width;
    };
    for (i32 first = next(0, 1), end; first < width; first = next(end, 1)) {
      end = next(first, 0);
      addRun(first, end - 1);
    }
  }
}

void PixelRects::beginRow() {
  const auto isPassed = [this](const Found& rect) { return rect.bottom + diffMargin <= m_row; };
  std::ranges::copy_if(m_near, std::back_inserter(m_passed), isPassed);
  std::erase_if(m_near, isPassed);
}

void PixelRects::addRun(i32 first, i32 last) {
  const auto near = std::ranges::find_if(
      m_near, [&](const Found& rect) { return CanMergeRectWithPoint(rect, first, m_row); });
  Found changed = near != m_near.end() ? *near : Found{{m_row, m_row + 1, first, first + 1}, m_made++};
  MergeRects(changed, {m_row, m_row, first, last});
  if (near != m_near.end()) {
    if (changed == *near) return;
    m_near.erase(near);
  }
  PropagateRectChanges(changed);
}

void PixelRects::PropagateRectChanges(Found changed) {
  // Answers whether it has grown.
  const auto takeIn = [&changed](std::vector<Found>& rects, std::vector<Found>::iterator from) {
    const auto merges = [&changed](const Found& other) {
      if (!CanMergeRects(changed, other)) return false;
      MergeRects(changed, other);
      changed.order = std::min(changed.order, other.order);
      return true;
    };
    const size_t before = rects.size();
    rects.erase(std::remove_if(from, rects.end(), merges), rects.end());
    return rects.size() < before;
  };
  const auto firstInReach = [&] {
    return std::ranges::upper_bound(m_passed, changed.top - diffMargin, {}, &Found::bottom);
  };
  while (takeIn(m_near, m_near.begin()) || takeIn(m_passed, firstInReach())) continue;
  m_near.insert(std::ranges::upper_bound(m_near, changed.order, {}, &Found::order), changed);
}

std::vector<PixelRect> PixelRects::all() const {
  std::vector<Found> found = m_passed;
  found.insert(found.end(), m_near.begin(), m_near.end());
  std::ranges::sort(found, {}, &Found::order);
  return {found.begin(), found.end()};
}

// --- one at a time ---

RectSearch::RectSearch(DiffMask mask, i32 width)
    : m_mask(std::move(mask)), m_width(width), m_height(static_cast<i32>(std::ssize(m_mask) / width)) {}

bool RectSearch::FindRect(PixelRect& rect) {
  constexpr i32 kGrowth = 2;
  while (m_position < m_mask.size() && !m_mask[m_position]) ++m_position;
  if (m_position == m_mask.size()) return false;
  m_mask[m_position] = 0;
  const i32 row = static_cast<i32>(m_position) / m_width, column = static_cast<i32>(m_position) % m_width;
  rect = {row, row + 1, column, column + 1};
  while (ClearRect(rect)) continue;
  rect = {std::max(rect.top - kGrowth, 0), std::min(rect.bottom + kGrowth, m_height - 1),
          std::max(rect.left - kGrowth, 0), std::min(rect.right + kGrowth, m_width - 1)};
  return true;
}

// Takes in what lies to the right, below and to the left. False when there was nothing.
bool RectSearch::ClearRect(PixelRect& rect) {
  const auto [top, bottom, left, right] = rect;
  const bool toTheRight =
      clear({top, bottom + diffMargin, right, right + diffMargin}, [&](i32 row, i32 column) {
        rect.bottom = std::max(rect.bottom, row + 1);
        rect.right = std::max(rect.right, column + 1);
      });
  const bool below = clear({bottom, bottom + diffMargin, left - diffMargin, right}, [&](i32 row, i32 column) {
    rect.bottom = std::max(rect.bottom, row + 1);
    rect.left = std::min(rect.left, column);
  });
  const bool toTheLeft = clear({top - diffMargin, bottom, left - diffMargin, left}, [&](i32 row, i32 column) {
    rect.top = std::min(rect.top, row);
    rect.left = std::min(rect.left, column);
  });
  return toTheRight || below || toTheLeft;
}

template <class Note>
bool RectSearch::clear(PixelRect area, Note note) {
  bool any = false;
  for (i32 row = std::max(area.top, 0); row < std::min(area.bottom, m_height); ++row) {
    for (i32 column = std::max(area.left, 0); column < std::min(area.right, m_width); ++column) {
      if (!std::exchange(m_mask[static_cast<size_t>(row * m_width + column)], 0)) continue;
      note(row, column);
      any = true;
    }
  }
  return any;
}
