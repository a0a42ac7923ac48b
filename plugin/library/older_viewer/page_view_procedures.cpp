#include "plugin/library/older_viewer/page_view_procedures.h"

#include <algorithm>
#include <vector>

#include "plugin/foundation/base/guard.h"
#include "plugin/library/older_viewer/coordinates.h"

namespace {

// The clients of one adaptor. The host has the adaptor exactly as long as there are any.
template <class Procedure, const auto& registerAdaptor, const auto& unregisterAdaptor, auto adaptor>
class ProcList {
 public:
  struct Link {
    Procedure procedure;
    void* data = nullptr;
  };

  void CompatRegisterThisProc(Procedure procedure, void* data) {
    guard([&] { m_links.reserve(m_links.size() + 1); });
    if (m_links.empty()) registerAdaptor(adaptor, nullptr);
    m_links.insert(m_links.begin(), {procedure, data});
  }

  void UnregisterThisProc(Procedure procedure) {
    const auto link = std::ranges::find(m_links, procedure, &Link::procedure);
    if (link == m_links.end()) return;
    m_links.erase(link);
    if (m_links.empty()) unregisterAdaptor(adaptor);
  }

  // Until `call` answers true, and answers what it answered last. One that was unregistered meanwhile is
  // passed over: its data may be gone.
  HostBool callEach(auto call) const {
    for (const Link& link : guard([&] { return m_links; })) {
      const auto isSame = [&](const Link& kept) {
        return kept.procedure == link.procedure && kept.data == link.data;
      };
      if (std::ranges::none_of(m_links, isSame)) continue;
      if (const HostBool answer = call(link)) return answer;
    }
    return false;
  }

 private:
  std::vector<Link> m_links;
};

void CompatDoPageViewDrawCB(_t_QVPageView* view, const oldQVRect* rect, void*);
HostBool CompatDoPageViewClicksCB(_t_QVPageView* view, i16 x, i16 y, i32 flags, i32 clicks, void*);
HostBool CompatDoPageViewCursorCB(_t_QVPageView* view, i16 x, i16 y, void*);

ProcList<PageViewDrawProc, hostQuenView_RegisterForPageViewDrawingOld,
         hostQuenView_UnregisterForPageViewDrawingOld, CompatDoPageViewDrawCB>
    drawing;
ProcList<PageViewClickProc, hostQuenView_RegisterForPageViewClicksOld,
         hostQuenView_UnregisterForPageViewClicksOld, CompatDoPageViewClicksCB>
    clicking;
ProcList<PageViewCursorProc, hostQuenView_RegisterForPageViewAdjustCursorOld,
         hostQuenView_UnregisterForPageViewAdjustCursorOld, CompatDoPageViewCursorCB>
    pointing;

void CompatDoPageViewDrawCB(_t_QVPageView* view, const oldQVRect* rect, void*) {
  const QVRect wide = widenRect(*rect);
  drawing.callEach([&](const auto& link) {
    link.procedure(view, &wide, link.data);
    return false;
  });
}

HostBool CompatDoPageViewClicksCB(_t_QVPageView* view, i16 x, i16 y, i32 flags, i32 clicks, void*) {
  return clicking.callEach(
      [&](const auto& link) { return link.procedure(view, x, y, flags, clicks, link.data); });
}

HostBool CompatDoPageViewCursorCB(_t_QVPageView* view, i16 x, i16 y, void*) {
  return pointing.callEach([&](const auto& link) { return link.procedure(view, x, y, link.data); });
}

}  // namespace

void QVAppRegisterForPageViewDrawingCompatStub(PageViewDrawProc procedure, void* data) {
  drawing.CompatRegisterThisProc(procedure, data);
}
void QVAppRegisterForPageViewClicksCompatStub(PageViewClickProc procedure, void* data) {
  clicking.CompatRegisterThisProc(procedure, data);
}
void QVAppRegisterForPageViewAdjustCursorCompatStub(PageViewCursorProc procedure, void* data) {
  pointing.CompatRegisterThisProc(procedure, data);
}

void QVAppUnregisterForPageViewDrawingCompatStub(PageViewDrawProc procedure) {
  drawing.UnregisterThisProc(procedure);
}
void QVAppUnregisterForPageViewClicksCompatStub(PageViewClickProc procedure) {
  clicking.UnregisterThisProc(procedure);
}
void QVAppUnregisterForPageViewAdjustCursorCompatStub(PageViewCursorProc procedure) {
  pointing.UnregisterThisProc(procedure);
}
