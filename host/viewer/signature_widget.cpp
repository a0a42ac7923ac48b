/*
 * Finds the signature widgets on the shown page and hands their drawing and clicks to procedures
 * that a plug-in exports. Widgets and procedures are looked up in each call, so nothing has to be
 * kept in step when pages or plug-ins change. Without the procedure nothing is drawn and clicks
 * answer false.
 */
#include "host/viewer/signature_widget.h"

#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "host/api/view.h"
#include "host/core/tables.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/pages.h"
#include "host/viewer/page_view.h"

namespace host {
namespace {

constexpr u32 kHidden = 0x2, kNoView = 0x20;

// The visible ones of the page shown, in drawing order.
std::vector<CosObj> signatureWidgets(_t_QVPageView* view) {
  std::vector<CosObj> widgets;
  _t_PDPage* page = shownPage(view);
  const i32 count = page ? hostPDModel_PageGetAnnotCount(page) : 0;
  for (i32 i = 0; i < count; ++i) {
    const CosObj annot = hostPDModel_PageGetAnnot(page, i);
    // The field type may stand in a parent field instead of the widget, hence the inherited
    // lookup.
    if (hostPDModel_AnnotGetSubtype(annot) == "Widget"_name &&
        nameOf(inheritedEntry(annot, "FT"_name)) == "Sig"_name &&
        !(hostPDModel_AnnotGetFlags(annot) & (kHidden | kNoView)))
      widgets.push_back(annot);
  }
  return widgets;
}

// The topmost one at this point; the null object when there is none.
CosObj widgetAt(_t_QVPageView* view, i32 x, i32 y) {
  CosObj top;
  for (CosObj widget : signatureWidgets(view)) {
    QVRect rect;
    hostQuenView_PageViewGetAnnotRect(view, widget, &rect);
    // Later widgets lie over earlier ones, so the last hit wins. Right and bottom are outside: a
    // widget from 10 to 20 is hit at 10 but not at 20.
    if (x >= rect.left && x < rect.right && y >= rect.top && y < rect.bottom) top = widget;
  }
  return top;
}

}  // namespace

void drawSignatureWidgets(_t_QVPageView* view) {
  const auto draw = exportedProcedure(hostVerane_Draw);
  if (!draw) return;
  for (CosObj widget : signatureWidgets(view)) draw(widget, view, 0);
}

// True means that the click was handed over, whatever the plug-in made of it.
bool clickSignatureWidget(_t_QVPageView* view, i32 x, i32 y) {
  const auto click = exportedProcedure(hostVerane_Click);
  const CosObj widget = widgetAt(view, x, y);
  if (!click || widget == CosObj{}) return false;
  click(widget, view, u16(x), u16(y), 0, 1);
  return true;
}

bool rightClickSignatureWidget(_t_QVPageView* view, i32 x, i32 y) {
  const auto click = exportedProcedure(hostVerane_RightClick);
  const CosObj widget = widgetAt(view, x, y);
  if (!click || widget == CosObj{}) return false;
  click(widget, view, i16(x), i16(y), 0, 1);
  return true;
}

}  // namespace host
