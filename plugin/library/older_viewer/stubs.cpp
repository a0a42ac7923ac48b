#include "plugin/library/older_viewer/stubs.h"

#include "host/api/extra.h"

void QVDocGetViewDefCompatStub(_t_QVDoc* document, _t_QVDocViewDef* out) {
  _t_oldQVDocViewDef found;
  hostQuenView_DocGetViewDefOld(document, &found);
  oldQVDocVD_to_QVDocVD(found, out);
}

void QVDocPrintPagesWithParamsCompatStub(_t_QVDoc* document, QVDocPrintParams* params) {
  // The older entry has a flag of its own for the opposite of a current one.
  constexpr u32 kCurrentFlag = 0x8, kOlderOpposite = 0x8000;
  params->flags =
      params->flags & kCurrentFlag ? params->flags & ~kOlderOpposite : params->flags | kOlderOpposite;
  hostQuenView_DocPrintPagesWithParamsOld(document, params);
}

void QVPageViewSnapPointCompatStub(_t_QVPageView* view, i32* x, i32* y, u8 flag) {
  i16 snappedX = narrowCoordinate(*x), snappedY = narrowCoordinate(*y);
  hostQuenView_PageViewSnapPointOld(view, &snappedX, &snappedY, flag);
  *x = snappedX;
  *y = snappedY;
}

void QVWindowGetTitleCompatStub(_t_QVWindow* window, _t_QSTextRec* out) {
  char title[1024] = {};
  hostQuenView_WindowGetTitleOld(window, title, sizeof title);
  hostQSExtra_TextSetEncoded(out, title, hostQuenView_GetUIEncoding());
}

void QVAppRegisterToolBarPositionCompatStub(const char* name, u16 flag, const QVToolBarPosition* position) {
  oldQVToolBarPosition narrowed = olderToolBarPosition(*position);
  hostQuenView_RegisterToolBarPositionOld(name, flag, &narrowed);
}
