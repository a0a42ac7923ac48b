/*
 * Reads a widget's border and writes the operators that paint it. borderOf reduces /BS, or else
 * /Border, to a width and a style, and drawBorder turns that record into a background, shaded
 * edges and a stroked line, in this order, so that later ones lie on top. Each of these steps
 * stands between its own q and Q, so that no colour, width or dash reaches what follows.
 */
#include "host/forms/border.h"

#include <algorithm>

#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

enum BorderStyle : i32 { kSolid, kDashed, kBeveled, kInset, kUnderlined };

}  // namespace

_QFPDWidgetBorderRec borderOf(CosObj widget) {
  _QFPDWidgetBorderRec border;
  // Widths are 16.16 fixed-point, so this is 1. A /BS without a readable /W keeps it, even if
  // /Border has a width.
  border.width = 65536;
  const CosObj style = entryOf(widget, "BS"_name), old = entryOf(widget, "Border"_name);
  if (isDict(style)) {
    border.width = fixedOf(entryOf(style, "W"_name)).value_or(border.width);
    const Atom name = nameOf(entryOf(style, "S"_name));
    border.style = name == "D"_name   ? kDashed
                   : name == "B"_name ? kBeveled
                   : name == "I"_name ? kInset
                   : name == "U"_name ? kUnderlined
                                      : kSolid;
  } else if (isArray(old)) {
    // [0 0 2 [4 1]] gives width 2 and dashes; the lengths 4 and 1 aren't kept.
    border.width = fixedOf(elementOf(old, 2)).value_or(border.width);
    if (lengthOf(elementOf(old, 3)) > 0) border.style = kDashed;
  }
  border.width = std::max(border.width, 0);
  return border;
}

void drawBorder(ContentWriter& out, const Box& box, const _QFPDWidgetBorderRec& border,
                const _t_PDColorValueRec& background, const _t_PDColorValueRec& borderColour) {
  if (background.space != kNoColour) {
    out.op("q");
    out.colour(background, Paint::kFill);
    out.rectangle(box);
    out.op("f\nQ");
  }
  const double width = toDouble(border.width);
  if (width <= 0) return;
  if (border.style == kBeveled || border.style == kInset) {
    // The upper left edge and the lower right one, in the light from above.
    const Box outer = box.inset(width), inner = box.inset(2 * width);
    // Fills an L-shaped band from the lower left corner to the upper right one, by way of the
    // corner passed in. With width 1 it lies 1 to 2 points inside the box, which leaves the
    // outermost point to the line.
    const auto edge = [&](double gray, double x, double y, double innerX, double innerY) {
      out.op("g", gray);
      out.op("m", outer.left, outer.bottom);
      out.op("l", x, y);
      out.op("l", outer.right, outer.top);
      out.op("l", inner.right, inner.top);
      out.op("l", innerX, innerY);
      out.op("l", inner.left, inner.bottom);
      out.op("f");
    };
    out.op("q");
    const bool isRaised = border.style == kBeveled;
    edge(isRaised ? 1 : 0.5, outer.left, outer.top, inner.left, inner.top);
    edge(isRaised ? 0.5 : 0.75, outer.right, outer.bottom, inner.right, inner.bottom);
    out.op("Q");
  }
  if (borderColour.space == kNoColour) return;
  out.op("q");
  out.colour(borderColour, Paint::kStroke);
  out.op("w", width);
  if (border.style == kDashed) out.op("[3] 0 d");
  // A stroke spreads half its width to either side of its path: with width 2, a path 1 inside the
  // box covers 0 to 2.
  const Box line = box.inset(width / 2);
  if (border.style == kUnderlined) {
    out.op("m", box.left, line.bottom);
    out.op("l", box.right, line.bottom);
  } else {
    out.rectangle(line);
  }
  out.op("S\nQ");
}

}  // namespace host
