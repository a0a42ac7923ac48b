#include "plugin/library/older_viewer/windows.h"

#include <algorithm>
#include <list>

#include "plugin/foundation/base/guard.h"
#include "plugin/library/older_viewer/coordinates.h"

namespace {

struct WindowLink {
  _t_QVWindow* window = nullptr;  // null while the host is making it
  QVWindowHandler current;
  oldQVWindowHandler older;  // the host keeps its address
};

// The newest first. Nobody tells when a window closes, so links stay.
std::list<WindowLink> links;

// A window that isn't known is the one being made: the host may call before it has answered.
QVWindowHandler handlerOf(_t_QVWindow* window) {
  auto link = std::ranges::find(links, window, &WindowLink::window);
  if (link == links.end()) link = std::ranges::find(links, nullptr, &WindowLink::window);
  return link == links.end() ? QVWindowHandler() : link->current;
}

void CompatQVWindowMouseDownProc(_t_QVWindow* window, i16 x, i16 y, void* event) {
  if (const auto mouseDown = handlerOf(window).mouseDown) mouseDown(window, x, y, event);
}

void CompatQVWindowDrawProc(_t_QVWindow* window, const oldQVRect* rect) {
  QVRect wide = widenRect(*rect);
  if (const auto draw = handlerOf(window).draw) draw(window, &wide);
}

HostBool CompatQVWindowWillBeResizedProc(_t_QVWindow* window, oldQVRect* proposed) {
  const auto willBeResized = handlerOf(window).willBeResized;
  if (!willBeResized) return true;
  QVRect wide = widenRect(*proposed);
  const HostBool answer = willBeResized(window, &wide);
  *proposed = narrowRect(wide);
  return answer;
}

HostBool CompatQVWindowAdjustCursorProc(_t_QVWindow* window, i16 x, i16 y) {
  const auto adjustCursor = handlerOf(window).adjustCursor;
  return adjustCursor ? adjustCursor(window, x, y) : false;
}

void CompatQVWindowDidResizeProc(_t_QVWindow* window, const oldQVRect* rect) {
  QVRect wide = widenRect(*rect);
  if (const auto didResize = handlerOf(window).didResize) didResize(window, &wide);
}

oldQVWindowHandler FixupWindowHandler(const QVWindowHandler& current) {
  oldQVWindowHandler older;
  if (current.mouseDown) older.mouseDown = CompatQVWindowMouseDownProc;
  if (current.draw) older.draw = CompatQVWindowDrawProc;
  if (current.willBeResized) older.willBeResized = CompatQVWindowWillBeResizedProc;
  if (current.adjustCursor) older.adjustCursor = CompatQVWindowAdjustCursorProc;
  if (current.didResize) older.didResize = CompatQVWindowDidResizeProc;
  return older;
}

template <class Entry, class... More>
_t_QVWindow* newWindow(const Entry& entry, std::intptr_t first, std::intptr_t second,
                       const QVWindowHandler* handler, More... more) {
  if (!handler) return entry(first, second, nullptr, more...);
  const auto link = guard([&] {
    return links.insert(links.begin(), {nullptr, *handler, FixupWindowHandler(*handler)});
  });
  _t_QVWindow* const window = guard([&] { return entry(first, second, &link->older, more...); },
                                    [&](const HostError& error) -> _t_QVWindow* {
                                      links.erase(link);
                                      throw error;
                                    });
  link->window = window;
  if (!window) links.erase(link);
  return window;
}

}  // namespace

_t_QVWindow* QVWindowNewCompatStub(std::intptr_t first, std::intptr_t second, const QVWindowHandler* handler,
                                   std::intptr_t fourth) {
  return newWindow(hostQuenView_WindowNewOld, first, second, handler, fourth);
}

_t_QVWindow* QVWindowNewFromPlatformThingCompatStub(std::intptr_t first, std::intptr_t second,
                                                    const QVWindowHandler* handler, std::intptr_t fourth,
                                                    std::intptr_t platformThing) {
  return newWindow(hostQuenView_WindowNewFromPlatformThingOld, first, second, handler, fourth, platformThing);
}
