/*
 * Serves the operations on a page view: which page is shown, zoom, scrolling, and the way between
 * page and device coordinates. The conversions go through pageToDevice, which builds its matrix
 * afresh from the shown page and the zoom, so nothing has to be updated when either changes.
 * Scrolling isn't part of that matrix; it only moves the aperture. Pages acquired on the way stay
 * in lentPages until returnPages gives them back.
 */
#include "host/viewer/page_view.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/view.h"
#include "host/core/notifications.h"
#include "host/core/provide.h"
#include "host/viewer/menu.h"
#include "host/viewer/noted.h"
#include "host/viewer/signature_widget.h"
#include "host/viewer/user.h"
#include "host/viewer/window.h"

namespace host {
namespace {

// What the window shows of a page at once, in pixels.
constexpr i32 kWindowWidth = 800, kWindowHeight = 1000;

// The clamp comes before the cast, because converting a double outside the range of i32 is
// undefined. Halves round away from zero.
i32 rounded(double value) {
  using Limits = std::numeric_limits<i32>;
  return i32(std::clamp(std::round(value), double(Limits::min()), double(Limits::max())));
}
// QSFixed has 16 fraction bits: 0x18000 is 1.5.
double number(QSFixed value) { return value / 65536.0; }
QSFixed fixed(double value) { return rounded(value * 65536.0); }

// x' = a x + c y + h, y' = b x + d y + v.
struct Matrix {
  double a = 1, b = 0, c = 0, d = 1, h = 0, v = 0;

  // The determinant must not be zero. For a = 2, d = -2, v = 100, that is y' = 100 - 2y, it is -4,
  // and the inverse gets a = 0.5, d = -0.5, v = 50.
  Matrix inverse() const {
    const double area = a * d - b * c;
    return {d / area, -b / area, -c / area, a / area, (c * v - d * h) / area, (b * h - a * v) / area};
  }
};

struct Box {
  double left, low, right, high;
};
// Maps all four corners, since under a matrix that turns the page two opposite ones needn't give
// the extremes. The translation shifts them all alike and is added at the end. low is the smallest
// y, which on the device is the upper side.
Box mapped(const Matrix& m, double x1, double y1, double x2, double y2) {
  const auto xs =
      std::minmax({m.a * x1 + m.c * y1, m.a * x1 + m.c * y2, m.a * x2 + m.c * y1, m.a * x2 + m.c * y2});
  const auto ys =
      std::minmax({m.b * x1 + m.d * y1, m.b * x1 + m.d * y2, m.b * x2 + m.d * y1, m.b * x2 + m.d * y2});
  return {xs.first + m.h, ys.first + m.v, xs.second + m.h, ys.second + m.v};
}

// 0 when the view or either document is missing, so the range tests of the callers fail without
// null tests of their own.
i32 pageCount(const _t_QVPageView* view) {
  return view && view->document && view->document->document
             ? hostPDModel_DocGetNumPages(view->document->document)
             : 0;
}

// The stored page may lie beyond the end if the document has become shorter: stored page 7 with 5
// pages gives 4. Without pages the result is -1, which callers take for no page.
i32 getPageNum(_t_QVPageView* view) { return view ? std::min(view->page, pageCount(view) - 1) : -1; }

// Keeps the scroll position, unlike goTo. A page out of range changes nothing.
void setPageNum(_t_QVPageView* view, i32 page) {
  if (page >= 0 && page < pageCount(view)) view->page = page;
}

void goTo(_t_QVPageView* view, i32 page) {
  if (page < 0 || page >= pageCount(view)) return;
  view->page = page;
  view->scrolledX = view->scrolledY = 0;
}

// The default matrix counts y upward and the device downward, so y is negated and shifted by the
// height. For an unturned page 792 points high at zoom 2, y' = 1584 - 2y: the upper edge lands on
// 0, the lower one on 1584. Without a page the result is the identity.
Matrix pageToDevice(_t_QVPageView* view) {
  _t_PDPage* page = shownPage(view);
  if (!page) return {};
  _t_QSFixedMatrix shown;
  _t_QSFixedRect crop;
  hostPDModel_PageGetDefaultMatrix(page, &shown);
  hostPDModel_PageGetCropBox(page, &crop);
  const Matrix m{number(shown.a), number(shown.b), number(shown.c),
                 number(shown.d), number(shown.h), number(shown.v)};
  // The highest y of the crop box once it is mapped. Taken after the mapping, it is right for
  // turned pages too, whose width and height change places.
  const double height =
      mapped(m, number(crop.left), number(crop.bottom), number(crop.right), number(crop.top)).high;
  const double zoom = number(view->zoom);
  return {zoom * m.a, -zoom * m.b, zoom * m.c, -zoom * m.d, zoom * m.h, zoom * (height - m.v)};
}

// The entries are rounded to 1/65536 here, while the rectangle conversions below work with the
// unrounded matrix.
void getPageToDevMatrix(_t_QVPageView* view, _t_QSFixedMatrix* out) {
  if (!view || !out) return;
  const Matrix m = pageToDevice(view);
  *out = {fixed(m.a), fixed(m.b), fixed(m.c), fixed(m.d), fixed(m.h), fixed(m.v)};
}

// The side with the larger y on the page has the smaller one on the device, so box.low becomes the
// top.
void rectToDevice(_t_QVPageView* view, const _t_QSFixedRect* rect, QVRect* out) {
  if (!view || !rect || !out) return;
  const Box box = mapped(pageToDevice(view), number(rect->left), number(rect->bottom), number(rect->right),
                         number(rect->top));
  *out = {rounded(box.left), rounded(box.low), rounded(box.right), rounded(box.high)};
}

// The way back, where high and low change places: on an unturned page 792 points high at zoom 1,
// device rows 92 to 192 become y 700 and 600.
void deviceRectToPage(_t_QVPageView* view, const QVRect* rect, _t_QSFixedRect* out) {
  if (!view || !rect || !out) return;
  const Box box = mapped(pageToDevice(view).inverse(), rect->left, rect->top, rect->right, rect->bottom);
  *out = {fixed(box.left), fixed(box.high), fixed(box.right), fixed(box.low)};
}

void getAnnotRect(_t_QVPageView* view, CosObj annot, QVRect* out) {
  if (!view || !out) return;
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(annot, &rect);
  rectToDevice(view, &rect, out);
}

// Anything but kind 0 with a positive zoom throws before the view is changed. With a zoom of 0 the
// matrix of pageToDevice would have no inverse.
void zoomTo(_t_QVPageView* view, i32 kind, QSFixed zoom) {
  if (!view) return;
  if (kind != 0 || zoom <= 0) throw HostError{kErrBadParameter, "zoom"};
  view->zoom = zoom;
}

void getAperture(_t_QVPageView* view, QVRect* out) {
  if (!view || !out) return;
  *out = {view->scrolledX, view->scrolledY, view->scrolledX + kWindowWidth, view->scrolledY + kWindowHeight};
}

// The shortest way that brings the span into the window; its beginning, when it is longer.
i32 scrolledTo(i32 now, i32 window, i64 first, i64 last) {
  // Moves forward just far enough to show the end, then back if that hides the beginning. With a
  // window of 800 standing at 0, the span 900 to 1000 gives 200; the span 900 to 2000 gives 1200
  // first and then 900.
  i64 there = std::max<i64>(now, last - window);
  there = std::min(there, first);
  // The upper bound leaves room for the window, so that getAperture can add its size without
  // overflow.
  return i32(
      std::clamp<i64>(there, std::numeric_limits<i32>::min(), std::numeric_limits<i32>::max() - window));
}
void scrollToRect(_t_QVPageView* view, const QVRect* rect, HostBool, HostBool, i32 margin) {
  if (!view || !rect) return;
  // Widened to i64 before the margin is applied, since a side near the limits of i32 would
  // overflow.
  view->scrolledX =
      scrolledTo(view->scrolledX, kWindowWidth, i64{rect->left} - margin, i64{rect->right} + margin);
  view->scrolledY =
      scrolledTo(view->scrolledY, kWindowHeight, i64{rect->top} - margin, i64{rect->bottom} + margin);
}

// When user().drags yields nothing, the answer is an empty rectangle at the given point.
void dragOutNewRect(_t_QVPageView* view, i32 x, i32 y, QVRect* out) {
  if (view && out) *out = next(user().drags).value_or(QVRect{x, y, x, y});
}

_t_QVMenuItem* doPopupMenu(_t_QVPageView* view, _t_QVMenu* menu, i32, i32, HostBool, i32) {
  return view && menu ? popUp(menu) : nullptr;
}

_t_QVDoc* getDocument(_t_QVPageView* view) { return view ? view->document : nullptr; }
QSFixed getZoom(_t_QVPageView* view) { return view ? view->zoom : 0; }
void getColor(_t_QVPageView* view, _t_PDColorValueRec* out) {
  if (view && out) *out = view->colour;
}
void setColor(_t_QVPageView* view, const _t_PDColorValueRec* colour) {
  if (view && colour) view->colour = *colour;
}

const Provided provided{{hostQuenView_PageViewGetQVDoc, getDocument},
                        {hostQuenView_PageViewGetPage, shownPage},
                        {hostQuenView_PageViewGetPageNum, getPageNum},
                        {hostQuenView_PageViewSetPageNum, setPageNum},
                        {hostQuenView_PageViewGoTo, goTo},
                        {hostQuenView_PageViewGetZoom, getZoom},
                        {hostQuenView_PageViewZoomTo, zoomTo},
                        noted<hostQuenView_PageViewBeginChanges>(),
                        noted<hostQuenView_PageViewEndChanges>(),
                        {hostQuenView_PageViewScrollToRect, scrollToRect},
                        {hostQuenView_PageViewGetAperture, getAperture},
                        {hostQuenView_PageViewGetAnnotRect, getAnnotRect},
                        noted<hostQuenView_PageViewFocusAnnot>(),
                        noted<hostQuenView_PageViewInvalidateRect>(),
                        {hostQuenView_PageViewRectToDevice, rectToDevice},
                        {hostQuenView_PageViewDeviceRectToPage, deviceRectToPage},
                        {hostQuenView_PageViewGetPageToDevMatrix, getPageToDevMatrix},
                        {hostQuenView_PageViewDragOutNewRect, dragOutNewRect},
                        {hostQuenView_PageViewDoPopupMenu, doPopupMenu},
                        {hostQuenView_PageViewGetColor, getColor},
                        {hostQuenView_PageViewSetColor, setColor},
                        noted<hostQuenView_PageViewDrawRectOutline>(),
                        noted<hostQuenView_PageViewDrawRectOutlineWithHandles>()};

}  // namespace

// Each acquisition brings a reference that must be released. The first one for a page is kept in
// lentPages and later ones go back at once, so the view holds a single reference to a page however
// often it is asked, and callers needn't release anything.
_t_PDPage* shownPage(_t_QVPageView* view) {
  const i32 number = getPageNum(view);
  if (number < 0) return nullptr;
  _t_PDPage* page = hostPDModel_DocAcquirePage(view->document->document, number);
  if (std::find(view->lentPages.begin(), view->lentPages.end(), page) == view->lentPages.end())
    view->lentPages.push_back(page);
  else
    hostPDModel_PageRelease(page);
  return page;
}

// The list is emptied before the releases, so a second call finds nothing to release twice.
void returnPages(_t_QVPageView& view) {
  for (_t_PDPage* page : std::exchange(view.lentPages, {})) hostPDModel_PageRelease(page);
}

// The widgets come after the notification and look up the shown page again, so if a listener turns
// to another page, that page's widgets are drawn.
void drawPage(_t_QVPageView* view) {
  if (!view || getPageNum(view) < 0) return;
  notify<_t_QVPageView*>(kNotifyPageWillDraw, view);
  drawSignatureWidgets(view);
}

}  // namespace host
