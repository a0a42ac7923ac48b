// Pages as pixels: to compare them, and to show one that can't be copied.
#pragma once

#include <span>

#include "plugin/model/document/page.h"

class CVeraneDocument;

// No drawing of a comparison has more pixels at a time.
inline constexpr i64 kMostPixels = 16'000'000;
// The finest resolution at which the area has no more.
i32 affordableResolution(const _t_QSFixedRect& area);

// A part of a page at the page's resolution, as the host draws it.
class PagePixels {
 public:
  PagePixels(const CVeranePage& page, const _t_QSFixedRect& area)
      : m_block(page.RenderPageSegment(&m_width, &m_height, area)) {}

  i32 width() const { return m_width; }
  i32 height() const { return m_height; }
  std::span<const u16> all() const {
    return {reinterpret_cast<const u16*>(m_block.get()), static_cast<size_t>(i64{m_width} * m_height)};
  }

 private:
  i32 m_width = 0, m_height = 0;
  HostBlock<char> m_block;
};

// A content stream that lays the pixels over this box. The null object when that fails.
CosObj BuildImageStream(_t_CosDoc* document, std::span<const u16> pixels, i32 width, i32 height,
                        const _t_QSFixedRect& box);
// The same for a page, as finely as its document allows. Raises when it can't be drawn.
CosObj pictureOfPage(_t_CosDoc* destination, CVeraneDocument* document, i32 page);
