// The suites that make and run dialogs, and those that tell what the user did in them.
#include "host/core/journal.h"
#include "host/dialogs/life.h"
#include "host/dialogs/suites/offer.h"
#include "host/viewer/user.h"

namespace host::dialogs {
namespace {

// A null handle gives a blank dialog, so most procedures below need no check of their own.
Dialog& of(IKDMDialog handle) { return behind<Dialog>(handle); }

IKDMItem getItem(IKDMDialog dialog, i32 id) {
  // kKDMFirstItem is no id but asks for whatever item comes first in the tree, parents before
  // children.
  if (id != kKDMFirstItem) return of(dialog).top->findItem(id);
  const std::vector<Element*> items = of(dialog).top->items();
  return items.empty() ? nullptr : items.front();
}

IKDMItem getNextItem(IKDMDialog dialog, IKDMItem item) {
  const std::vector<Element*> items = of(dialog).top->items();
  const auto at = std::find(items.begin(), items.end(), item);
  // The distance to the end is 1 for the last item and 0 for one that isn't in this dialog; both
  // give null.
  return items.end() - at > 1 ? at[1] : nullptr;
}

KDMDialogSuite dialogSuite() {
  KDMDialogSuite suite{};
  fillProcedures<Dialog>(suite);
  fillTexts<Dialog>(suite);
  suite.Modal = [](TQPlugin* plugin, const char*, i32 layout, i32 style, auto init, void* userData, i32) {
    // The last value, false, is `hasToolkit`: in such a dialog an item moves without its contents,
    // and GetUITItem answers null.
    return runModal({plugin, layout, style, init, userData, false});
  };
  suite.DisplayAsModal = [](IKDMDialog) -> i32 { return kKDMCancel; };
  suite.EndModal = [](IKDMDialog dialog, i32 item, HostBool cancelling) {
    endRun(of(dialog), item);  // also where no memory is left for the note
    note("kdmDialog_EndModal " + nameOfItem(item) + " " + std::to_string(cancelling));
  };
  suite.Destroy = [](IKDMDialog dialog) {
    // A modal dialog is left to `runModal`, which destroys it when its run is over. Null must stop
    // here, because the blank dialog behind it isn't among the living ones.
    if (dialog && !of(dialog).isModal) destroy(of(dialog));
  };
  suite.GetItem = getItem;
  suite.GetNextItem = getNextItem;
  suite.GetBoundsRect = [](IKDMDialog dialog) { return of(dialog).bounds; };
  suite.SetBoundsRect = [](IKDMDialog dialog, const _t_QSRect* rect) {
    if (rect) of(dialog).setBounds(*rect);
  };
  // The same size with its corner at 0: left 100, top 50, right 400, bottom 250 becomes 0, 0, 300,
  // 200.
  suite.GetLocalRect = [](IKDMDialog dialog) { return movedTo(of(dialog).bounds, 0, 0); };
  suite.Move = [](IKDMDialog handle, i32 left, i32 top) {
    Dialog& dialog = of(handle);
    dialog.setBounds(movedTo(dialog.bounds, left, top));
  };
  suite.Size = [](IKDMDialog handle, i32 width, i32 height) {
    Dialog& dialog = of(handle);
    // Makes a rectangle of the new size at 0 and moves it to the old corner. With the corner at
    // 100, 50, a size of 300 by 200 ends at 400, 250.
    dialog.setBounds(movedTo({0, 0, width, height}, dialog.bounds.left, dialog.bounds.top));
  };
  suite.Show = [](IKDMDialog dialog, HostBool show) { of(dialog).isShown = show; };
  suite.Refresh = [](IKDMDialog dialog) { refresh(of(dialog)); };
  // Null is checked here because a blank dialog has `isUpdated` set and would answer true.
  suite.GetUpdateEnabled = [](IKDMDialog dialog) -> HostBool { return dialog && of(dialog).isUpdated; };
  suite.SetUpdateEnabled = [](IKDMDialog dialog, HostBool enabled) { of(dialog).isUpdated = enabled; };
  suite.GetDialogStyle = [](IKDMDialog dialog) { return of(dialog).style; };
  suite.GetWindowRef = [](IKDMDialog dialog) -> void* { return dialog; };
  return suite;
}

// These dialogs leave `hasToolkit` at its default, true, so their items can be turned into toolkit
// items and back.
KDMUITConversionSuite conversionSuite() {
  KDMUITConversionSuite suite{};
  suite.Modal = [](TQPlugin* plugin, const char*, i32 layout, i32 style, auto init, void* userData, i32,
                   void*) {
    return runModal({plugin, layout, style, init, userData});
  };
  suite.CreateDialog = [](TQPlugin* plugin, const char*, i32 layout, i32 style, auto init, void* userData,
                          i32, void*) -> IKDMDialog {
    // Not marked as modal, so the caller can end its life with Destroy of the dialog suite.
    return createDialog({plugin, layout, style, init, userData});
  };
  suite.FindItem = [](UITItem root, i32 id) -> IKDMItem { return behind<Element>(root).findItem(id); };
  suite.GetKDMItem = [](UITItem handle) -> IKDMItem {
    Element& element = behind<Element>(handle);
    // Null for panes and for rows or columns without an id. A null handle ends the same way, as a
    // blank element is a column with id 0.
    return element.isItem() ? &element : nullptr;
  };
  suite.GetUITItem = [](IKDMItem handle) -> UITItem {
    Element& element = behind<Element>(handle);
    // An element taken out of the tree has no dialog any more and gives null, as does a null
    // handle.
    return element.dialog() && element.dialog()->hasToolkit ? &element : nullptr;
  };
  return suite;
}

// Shared by all plug-ins; it is handed back as it was set and not used otherwise here.
void* modalParent = nullptr;

HostBool chooseColor(KDMPoint, const _t_QSRGBColor*, _t_QSRGBColor* out) {
  // Uses up one of the user's colours even when `out` is null. With none left it answers false and
  // leaves `out` untouched.
  const std::optional<_t_QSRGBColor> picked = next(dialogUser().colours);
  if (picked && out) *out = *picked;
  return picked.has_value();
}

HostBool isNotifierType(IKDMNotifier notifier, const char* type) {
  // Compares the text, since a plug-in's own copy of the name has another address.
  return notifier && type && std::string_view(notifier->type) == type;
}

// The procedures are matched to the members of a suite by position, so their order matters. A
// tracker holds nothing but a key, hence any tracker that isn't null counts as a key press.
const Offered offered{
    dialogSuite(),
    conversionSuite(),
    KDMUnixHostSuite{[] { return modalParent; }, [](void* window) { modalParent = window; }},
    KDMHostSuite{[] { note("kdmHost_OnOK"); }},
    KDMBasicSuite{chooseColor},
    KDMNotifierSuite{[](IKDMNotifier notifier) { return notifier ? notifier->item : nullptr; },
                     isNotifierType},
    KDMTrackerSuite{[](IKDMTracker tracker) { return tracker ? kKDMKeyPress : 0; },
                    [](IKDMTracker tracker) { return tracker ? tracker->key : 0; }},
};

}  // namespace
}  // namespace host::dialogs
