// What the marks on the pages of a report are written with.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>

#include "host/api/cos.h"

// A content stream of the document, compressed unless it is short. The null object for no operators.
CosObj BuildMarkup(_t_CosDoc* document, std::string_view operators);

struct MarkColour {
  double red = 0, green = 0, blue = 0;
};
inline constexpr MarkColour kDeletedColour{1, 0, 0}, kAddedColour{0, 0, 1};

// "1.000000 0.000000 1.000000 RG 1.000000 0.000000 1.000000 rg", by the number of components: 1, 3 or 4.
std::string strokeAndFillColour(std::initializer_list<double> components);

struct MarkupPoint {
  i64 x = 0, y = 0;
};
// "x y m x y l … " and the operator that paints the path, as one line.
std::string markupPath(std::initializer_list<MarkupPoint> points, char paint);

inline _t_QSFixedRect rectAround(const _t_QSFixedRect& a, const _t_QSFixedRect& b) {
  return {std::min(a.left, b.left), std::max(a.top, b.top), std::max(a.right, b.right),
          std::min(a.bottom, b.bottom)};
}

// The nearest whole number of a 16.16 one, halves up.
constexpr i64 nearestPoint(i64 fixed) { return (fixed + 0x8000) >> 16; }
