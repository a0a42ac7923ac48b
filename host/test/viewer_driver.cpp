// The user in front of the viewer: opens files, waits, answers, chooses and clicks.
#include <memory>

#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/paths.h"
#include "host/documents/loading.h"
#include "host/documents/permissions.h"
#include "host/test/driver.h"
#include "host/values/preferences.h"
#include "host/viewer/idle.h"
#include "host/viewer/menu.h"
#include "host/viewer/tool.h"
#include "host/viewer/user.h"
#include "host/viewer/window.h"

namespace {

std::optional<std::string> orNone(const char* text) {
  return text ? std::optional<std::string>(text) : std::nullopt;
}

// Adds up 1 for visible, 2 for enabled and 4 for marked, so a visible, enabled item without a mark
// gives 1 + 2 = 3.
i32 stateOf(const _t_QVMenuItem& item) {
  return item.visible.answer(true) + 2 * item.enabled.answer(true) + 4 * item.marked.answer(false);
}

}  // namespace

void hostTest_AdminPrefs(HostBool on) { host::letAdministratorWrite(on); }

void hostTest_RefusePermission(_t_PDDoc* document, u32 object, u32 operation) {
  host::refusePermission(document, object, operation);
}

_t_QVDoc* hostTest_OpenDoc(const char* path, HostBool inBrowser, HostBool incomplete) {
  const host::OwnedPath file(host::newPath(host::absolutePath(path)));
  _t_PDDoc* document =
      hostPDModel_DocOpen(file.get(), nullptr, hostQuenViewUserInterface_AuthorizeDocProcWithData, 1);
  // Until a window is returned, the caller has nothing through which to close the document, so a
  // throw from either call must release it here.
  try {
    // Comes before the window opens, so that the window meets a document that is already loading.
    if (incomplete) host::beginLoading(document);
    return host::openWindow(document, nullptr, inBrowser);
  } catch (...) {
    hostPDModel_DocRelease(document);
    throw;
  }
}

void hostTest_SetActiveDoc(_t_QVDoc* document) { host::makeActive(document); }

void hostTest_Deliver(_t_QVDoc* document, i32 pages, i8 status) {
  host::deliverPages(hostQuenView_DocGetPDDoc(document), pages, status);
}

// Zero or a negative count makes no pass.
void hostTest_Idle(i32 passes) {
  while (passes-- > 0) host::passIdleTime();
}

void hostTest_CancelAfter(i32 polls) { host::user().pollsBeforeCancel = polls; }

void hostTest_QueueAlert(i32 button, HostBool tickBox) {
  host::user().alerts.push_back({button, tickBox != 0});
}
// A null answer is queued as no answer, which differs from an empty string.
void hostTest_QueueAnswer(const char* answer) { host::user().answers.push_back(orNone(answer)); }
void hostTest_QueueMenuChoice(const char* name) { host::user().menuChoices.push_back(orNone(name)); }
void hostTest_QueueDrag(QVRect rect) { host::user().drags.push_back(rect); }

// A name that isn't found and an item that isn't visible both give 0 without running anything.
HostBool hostTest_ChooseMenuItem(const char* name) {
  _t_QVMenuItem* item = host::findItem(host::menubar().menus, name);
  return item && item->visible.answer(true) && host::executeItem(item);
}

// The answer 0 is ambiguous: it stands for an unknown name as well as for an item that is hidden,
// disabled and unmarked.
i32 hostTest_MenuItemState(const char* name) {
  const _t_QVMenuItem* item = host::findItem(host::menubar().menus, name);
  return item ? stateOf(*item) : 0;
}

std::vector<ListedMenuItem> hostTest_ListMenu(_t_QVMenu* menu) {
  std::vector<ListedMenuItem> listed;
  if (!menu) return listed;
  // Walks over a copy of the list, because working out an item's state may change the menu and
  // would then upset the loop.
  for (const auto& item : std::vector(menu->items))
    listed.push_back({item->name, item->title, stateOf(*item.get())});
  return listed;
}

// A null view is ignored here and in the right click below.
void hostTest_Click(_t_QVPageView* view, i32 x, i32 y, i32 flags, i32 clicks) {
  if (view) host::clickPage(view, x, y, flags, clicks);
}
void hostTest_RightClick(_t_QVPageView* view, i32 x, i32 y) {
  if (view) host::rightClickPage(view, x, y);
}
void hostTest_DrawPage(_t_QVPageView* view) { host::drawPage(view); }
