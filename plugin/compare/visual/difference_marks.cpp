/*
 * Marks the places where two pages differ, in two ways. hexagonsAround() writes drawing operators,
 * with the colour and dashes set once in front of all hexagons. DifferenceClouds adds comments to
 * the newer document instead: add() makes one form of the older page, clipped to the rectangles,
 * and for each place cuts a stamp from it and puts a cloud there.
 */
#include "plugin/compare/visual/difference_marks.h"

#include "plugin/compare/report/markup_stream.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/page_form.h"
#include "plugin/foundation/geometry/colour.h"

namespace {

std::string CreateMarkupColorPrefix(const _t_PDColorValueRec& colour) {
  // Components are in fixed point, with 65536 for 1: 32768 gives 0.5.
  const auto part = [&](int i) { return colour.value[i] / 65536.0; };
  switch (colour.space) {
    case kGray:
      return strokeAndFillColour({part(0)});
    case kRGB:
      return strokeAndFillColour({part(0), part(1), part(2)});
    case kCMYK:
      return strokeAndFillColour({part(0), part(1), part(2), part(3)});
    default:
      return "1 0 1 RG 1 0 1 rg";
  }
}

void AddStroke(std::string& strokes, const PageRect& rect) {
  constexpr i64 kPoint = 4;
  const auto [top, bottom, left, right] = rect;
  // The tips at the two sides stand 4 out at half height: for left 100, right 200, bottom 10 and
  // top 20 they lie at 96, 15 and 204, 15.
  const i64 middle = (top + bottom) / 2;
  strokes += markupPath({{left, bottom},
                         {right, bottom},
                         {right + kPoint, middle},
                         {right, top},
                         {left, top},
                         {left - kPoint, middle}},
                        's');
}

_t_QSFixedRect fixedRectOf(const PageRect& rect) {
  // Places have 64 bits; what is too large for fixed point is held at the limit and doesn't wrap
  // round.
  const auto fixed = [](i64 points) { return saturate<QSFixed>(points * kFixedOne); };
  return {fixed(rect.left), fixed(rect.top), fixed(rect.right), fixed(rect.bottom)};
}

CosObj partOf(CosObj form, const _t_QSFixedRect& rect) {
  const CosObj part = PKStreamToXObject(PKXObjectToStream(form, nullptr, &rect), nullptr, nullptr, true);
  return QFPDFormMakeStampAppearance(part, 0, nullptr);
}

}  // namespace

std::string hexagonsAround(std::span<const PageRect> rects, const _t_PDColorValueRec& colour) {
  if (rects.empty()) return {};
  std::string strokes = "1 0 0 1 0 0 cm 1 w " + CreateMarkupColorPrefix(colour) + " [5 1] 0 d ";
  for (const PageRect& rect : rects) AddStroke(strokes, rect);
  return strokes;
}

void DifferenceClouds::add(const CVeranePage& older, i32 page, std::span<const PageRect> rects) {
  if (rects.empty()) return;
  const CosObj form = formOf(older, rects);
  for (const PageRect& place : rects) {
    const _t_QSFixedRect rect = fixedRectOf(place);
    // Without a form there is no stamp, but the place still gets its cloud.
    if (form != CosObj()) m_comments.addStamp(page, rect, partOf(form, rect));
    m_comments.addCloud(page, rect, m_colour);
  }
}

void DifferenceClouds::addFrame(i32 page) {
  m_comments.addCloud(page, fixedRectOf(frameOf(CVeranePage(m_newer, page))), m_colour);
}

// One for all stamps of a page. They are turned with their page, so it stays in page space.
CosObj DifferenceClouds::formOf(const CVeranePage& older, std::span<const PageRect> rects) {
  // Needs at least one rectangle, which add() makes sure of. The clip grows to hold all of them,
  // so that each stamp finds its part in the one form.
  _t_QSFixedRect all = fixedRectOf(rects.front());
  for (const PageRect& rect : rects) all = rectAround(all, fixedRectOf(rect));
  const CCosDict form =
      QFPDFormFromPage(hostPDModel_DocGetCosDoc(m_newer), older,
                       {.whiteBackground = true, .clip = &all, .flatten = true, .sharesCopies = true});
  if (form != CosObj()) form.remove(Matrix_K);
  return form;
}
