#include "plugin/library/older_viewer/windows.h"

#include <algorithm>
#include <list>

#include "plugin/foundation/base/guard.h"
#include "plugin/library/older_viewer/coordinates.h"

namespace {

struct WindowLink {
  _t_QVWindow* window = nullptr;  // null until the host has called for it, or has made it
  QVWindowHandler current;
  oldQVWindowHandler older;  // the host keeps its address
};

// The newest first. Nobody tells when a window closes, so links stay.
std::list<WindowLink> links, linksBeingMade;

// The host may call for a window before it has answered which one it made. That can have the address of one
// that has closed, so until then it has adaptors of its own.
enum class Stage { kBeingMade, kMade };

template <Stage stage>
QVWindowHandler handlerOf(_t_QVWindow* window) {
  if constexpr (stage == Stage::kBeingMade) {
    auto link = std::ranges::find(linksBeingMade, window, &WindowLink::window);
    if (link == linksBeingMade.end()) link = std::ranges::find(linksBeingMade, nullptr, &WindowLink::window);
    if (link != linksBeingMade.end()) {
      link->window = window;
      return link->current;
    }
  }
  const auto link = std::ranges::find(links, window, &WindowLink::window);
  return link == links.end() ? QVWindowHandler() : link->current;
}

template <Stage stage>
void CompatQVWindowMouseDownProc(_t_QVWindow* window, i16 x, i16 y, void* event) {
  if (const auto mouseDown = handlerOf<stage>(window).mouseDown) mouseDown(window, x, y, event);
}

template <Stage stage>
void CompatQVWindowDrawProc(_t_QVWindow* window, const oldQVRect* rect) {
  QVRect wide = widenRect(*rect);
  if (const auto draw = handlerOf<stage>(window).draw) draw(window, &wide);
}

template <Stage stage>
HostBool CompatQVWindowWillBeResizedProc(_t_QVWindow* window, oldQVRect* proposed) {
  const auto willBeResized = handlerOf<stage>(window).willBeResized;
  if (!willBeResized) return true;
  QVRect wide = widenRect(*proposed);
  const HostBool answer = willBeResized(window, &wide);
  *proposed = narrowRect(wide);
  return answer;
}

template <Stage stage>
HostBool CompatQVWindowAdjustCursorProc(_t_QVWindow* window, i16 x, i16 y) {
  const auto adjustCursor = handlerOf<stage>(window).adjustCursor;
  return adjustCursor ? adjustCursor(window, x, y) : false;
}

template <Stage stage>
void CompatQVWindowDidResizeProc(_t_QVWindow* window, const oldQVRect* rect) {
  QVRect wide = widenRect(*rect);
  if (const auto didResize = handlerOf<stage>(window).didResize) didResize(window, &wide);
}

template <Stage stage>
oldQVWindowHandler FixupWindowHandler(const QVWindowHandler& current) {
  oldQVWindowHandler older;
  if (current.mouseDown) older.mouseDown = CompatQVWindowMouseDownProc<stage>;
  if (current.draw) older.draw = CompatQVWindowDrawProc<stage>;
  if (current.willBeResized) older.willBeResized = CompatQVWindowWillBeResizedProc<stage>;
  if (current.adjustCursor) older.adjustCursor = CompatQVWindowAdjustCursorProc<stage>;
  if (current.didResize) older.didResize = CompatQVWindowDidResizeProc<stage>;
  return older;
}

template <class Entry, class... More>
_t_QVWindow* newWindow(const Entry& entry, std::intptr_t first, std::intptr_t second,
                       const QVWindowHandler* handler, More... more) {
  if (!handler) return entry(first, second, nullptr, more...);
  const auto link = guard([&] {
    return linksBeingMade.insert(linksBeingMade.begin(),
                                 {nullptr, *handler, FixupWindowHandler<Stage::kBeingMade>(*handler)});
  });
  _t_QVWindow* const window = guard([&] { return entry(first, second, &link->older, more...); },
                                    [&](const HostError& error) -> _t_QVWindow* {
                                      linksBeingMade.erase(link);
                                      throw error;
                                    });
  if (!window) {
    linksBeingMade.erase(link);
    return nullptr;
  }
  link->window = window;
  link->older = FixupWindowHandler<Stage::kMade>(link->current);
  links.splice(links.begin(), linksBeingMade, link);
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
