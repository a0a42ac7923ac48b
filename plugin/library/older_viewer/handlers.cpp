#include "plugin/library/older_viewer/handlers.h"

#include <cstddef>

#include "plugin/library/older_viewer/coordinates.h"

namespace {

// --- selections: their procedures aren't told their record ---

SelectionServerRec* serverOf(_t_QVDoc* document) {
  return hostQuenView_GetSelectionServerByType(hostQuenView_DocGetSelectionType(document));
}

HostBool CompatQVDocSelectionGetQVRectProc(_t_QVDoc* document, i32 page, oldQVRect* out, void* data) {
  const SelectionServerRec* const server = serverOf(document);
  if (!server) return false;
  QVRect found;
  const HostBool answer = server->getRect(document, page, &found, data);
  *out = narrowRect(found);
  return answer;
}

void CompatQVDocSelectionShowMenuProc(_t_QVDoc* document, void* data, i16 x, i16 y) {
  if (const SelectionServerRec* server = serverOf(document)) server->showMenu(document, data, x, y);
}

// --- annotations and tools ---

// The adaptor of a procedure that has only numbers to be widened. Its arguments follow from the place it is
// put.
template <auto current, class Record, class... Older>
HostBool widening(Record* record, Older... arguments) {
  return (record->*current)(record, arguments...);
}

template <auto current, class Record, class... Older>
void adapt(Record* record, Callback<HostBool(Record*, Older...)>& older) {
  if (record->*current) older = widening<current, Record, Older...>;
}

void CompatGetAnnotViewBBox(_t_AnnotHandlerRec* handler, CosObj annot, _t_QVPageView* view, oldQVRect* out) {
  QVRect found;
  handler->getViewBBox(handler, annot, view, &found);
  *out = narrowRect(found);
}

void CompatAnnotDrawEx(_t_AnnotHandlerRec* handler, CosObj annot, _t_QVPageView* view,
                       const oldQVRect* rect) {
  const QVRect wide = widenRect(*rect);
  handler->drawEx(handler, annot, view, &wide);
}

}  // namespace

HostBool QVDocRegisterSelectionServerCompatStub(SelectionServerRec* server) {
  if (server->getRect) server->getRectOld = CompatQVDocSelectionGetQVRectProc;
  if (server->showMenu) server->showMenuOld = CompatQVDocSelectionShowMenuProc;
  server->size = offsetof(SelectionServerRec, getRect);
  return hostQuenView_DocRegisterSelectionServerOld(server);
}

void QVAppRegisterAnnotHandlerCompatStub(_t_AnnotHandlerRec* handler) {
  adapt<&_t_AnnotHandlerRec::doLClick>(handler, handler->doLClickOld);
  adapt<&_t_AnnotHandlerRec::adjustCursor>(handler, handler->adjustCursorOld);
  adapt<&_t_AnnotHandlerRec::ptInViewBBox>(handler, handler->ptInViewBBoxOld);
  adapt<&_t_AnnotHandlerRec::doRClick>(handler, handler->doRClickOld);
  if (handler->getViewBBox) handler->getViewBBoxOld = CompatGetAnnotViewBBox;
  if (handler->drawEx) handler->drawExOld = CompatAnnotDrawEx;
  hostQuenView_RegisterAnnotHandlerOld(handler);
}

void QVAppRegisterToolCompatStub(ToolRec* tool) {
  adapt<&ToolRec::doClick>(tool, tool->doClickOld);
  adapt<&ToolRec::adjustCursor>(tool, tool->adjustCursorOld);
  adapt<&ToolRec::doRClick>(tool, tool->doRClickOld);
  hostQuenView_RegisterToolOld(tool);
}
