/*
 * Shows a plug-in's page inside a dialog with OK and Cancel. `runPreferences` finds the page and
 * runs the dialog with `loadPage` as its init, which hooks up the notifier and the disposal. The
 * three share a Visit through the dialog's userData.
 */
#include "host/dialogs/preferences_dialog.h"

#include "host/dialogs/callbacks.h"
#include "host/dialogs/kinds.h"
#include "host/dialogs/life.h"
#include "host/viewer/prefs_page.h"
#include "host/viewer/records.h"

namespace host::dialogs {
namespace {

// The buttons come first, so that the page can grow downward.
constexpr const char* kLayout = R"(dialog "Preferences"
buttons ok cancel
column 'page' width=panel)";

// Lives on the stack of `runPreferences`, which is long enough because `runModal` destroys the
// dialog before it returns.
struct Visit {
  _t_PrefsPanelRec page;
  bool wasRefused = false;
};

Visit& visitOf(IKDMDialog dialog) { return *static_cast<Visit*>(behind<Dialog>(dialog).userData); }

void onNotifier(IKDMDialog dialog, IKDMNotifier notifier) {
  Visit& visit = visitOf(dialog);
  const _t_PrefsPanelRec& page = visit.page;
  const i32 id = behind<Element>(notifier->item).id;
  if (id == kKDMOK) {
    visit.wasRefused = page.validate && !page.validate(page.clientData);
    // Skips `defaultNotify`, so a refused OK leaves the dialog open.
    if (visit.wasRefused) return;
    if (page.saveData) page.saveData(page.clientData);
  } else if (id != kKDMCancel && notifier->item && page.notifyEvent) {
    page.notifyEvent(page.clientData, notifier);
  }
  defaultNotify(behind<Dialog>(dialog), notifier);
}

void disposeOfPage(IKDMDialog dialog) {
  const _t_PrefsPanelRec& page = visitOf(dialog).page;
  // Runs as the destroy procedure, before the items go, so the page can still reach them.
  if (page.hide) page.hide(page.clientData);
  if (page.dispose) page.dispose(page.clientData);
}

i32 loadPage(IKDMDialog handle) {
  Dialog& dialog = behind<Dialog>(handle);
  const _t_PrefsPanelRec& page = visitOf(handle).page;
  dialog.notifyProc = onNotifier;
  dialog.destroyProc = disposeOfPage;
  Element& place = *dialog.top->findItem("page"_item);
  // The page gets the address of the bounds and may change them, so the dialog is fitted
  // afterwards. It may grow wider but not narrower.
  if (page.load) page.load(&place, &place.bounds, page.clientData);
  dialog.setBounds(
      {0, 0, std::max(dialog.bounds.right, place.bounds.right + kPad), place.bounds.bottom + kPad});
  if (page.show) page.show(page.clientData);
  return 0;
}

}  // namespace

bool runPreferences(Atom pageID, const Answer& answer) {
  for (const _t_PrefsPanelRec* page : preferencePages()) {
    Visit visit{readRecord(page)};
    if (visit.page.panelId != pageID) continue;
    runModal({.init = loadPage, .userData = &visit, .ownLayout = kLayout}, answer);
    // Cancel after a refused OK still gives false; an accepted OK clears the mark.
    return !visit.wasRefused;
  }
  return false;
}

}  // namespace host::dialogs
