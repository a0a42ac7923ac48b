#include "host/viewer/signature_widget.h"

#include "host/api/core.h"
#include "host/api/cos.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "host/api/view.h"
#include "host/viewer/page_view.h"

namespace host {
namespace {

constexpr u32 kHidden = 0x2, kNoView = 0x20;
constexpr int kDeepestField = 32;

// The type may stand in a field above the widget.
bool isSignature(CosObj widget) {
  static const Atom type = hostCore_AtomFromString("FT"), parent = hostCore_AtomFromString("Parent"),
                    signature = hostCore_AtomFromString("Sig");
  CosObj field = widget;
  for (int depth = 0; depth < kDeepestField && hostCos_ObjGetType(field) == kCosDict; ++depth) {
    const CosObj found = hostCos_DictGet(field, type);
    if (hostCos_ObjGetType(found) == kCosName) return hostCos_NameValue(found) == signature;
    field = hostCos_DictGet(field, parent);
  }
  return false;
}

// The visible ones of the page shown, in drawing order.
std::vector<CosObj> signatureWidgets(_t_QVPageView* view) {
  static const Atom subtype = hostCore_AtomFromString("Widget");
  std::vector<CosObj> widgets;
  _t_PDPage* page = shownPage(view);
  const i32 count = page ? hostPDModel_PageGetAnnotCount(page) : 0;
  for (i32 i = 0; i < count; ++i) {
    const CosObj annot = hostPDModel_PageGetAnnot(page, i);
    if (hostPDModel_AnnotGetSubtype(annot) == subtype && isSignature(annot) &&
        !(hostPDModel_AnnotGetFlags(annot) & (kHidden | kNoView)))
      widgets.push_back(annot);
  }
  return widgets;
}

// Asked for each time: plug-ins come and go. Null without the procedure.
template <class Signature>
Callback<Signature> procedureOf(const Operation<Signature>& operation) {
  const HostTable* table = hostCore_GetFunctionTable(hostCore_AtomFromString(operation.table().name), 1);
  if (!table || !table->provides(operation.slot())) return nullptr;
  return table->entry(operation.slot()).template as<Signature>();
}

// The topmost one at this point; the null object when there is none.
CosObj widgetAt(_t_QVPageView* view, i32 x, i32 y) {
  CosObj top;
  for (CosObj widget : signatureWidgets(view)) {
    QVRect rect;
    hostQuenView_PageViewGetAnnotRect(view, widget, &rect);
    if (x >= rect.left && x < rect.right && y >= rect.top && y < rect.bottom) top = widget;
  }
  return top;
}

}  // namespace

void drawSignatureWidgets(_t_QVPageView* view) {
  const auto draw = procedureOf(hostVerane_Draw);
  if (!draw) return;
  for (CosObj widget : signatureWidgets(view)) draw(widget, view, 0);
}

bool clickSignatureWidget(_t_QVPageView* view, i32 x, i32 y) {
  const auto click = procedureOf(hostVerane_Click);
  const CosObj widget = widgetAt(view, x, y);
  if (!click || widget == CosObj{}) return false;
  click(widget, view, u16(x), u16(y), 0, 1);
  return true;
}

bool rightClickSignatureWidget(_t_QVPageView* view, i32 x, i32 y) {
  const auto click = procedureOf(hostVerane_RightClick);
  const CosObj widget = widgetAt(view, x, y);
  if (!click || widget == CosObj{}) return false;
  click(widget, view, i16(x), i16(y), 0, 1);
  return true;
}

}  // namespace host
