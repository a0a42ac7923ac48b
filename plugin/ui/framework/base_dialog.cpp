/*
 * Connects a host dialog to its C++ object through the dialog's user data. Modal starts a run with
 * InitProc, which stores the handle and calls Init; Init installs the static callbacks, and these
 * find the object again and forward to its virtual methods. Exceptions from most of these calls
 * are stopped by guard before they reach the host. The m_modal flag decides who owns the object:
 * the caller of Modal, or the dialog itself.
 */
#include "plugin/ui/framework/base_dialog.h"

#include <algorithm>
#include <vector>

#include "host/api/unix.h"
#include "plugin/foundation/base/guard.h"

namespace {

// The layouts of the modal dialogs that are running. Runs nest, so the last one ends first.
std::vector<i32> dialog_id_list;

// Removes its entry on every way out of Modal, early returns included.
struct RunningDialog {
  explicit RunningDialog(i32 layout) { dialog_id_list.push_back(layout); }
  ~RunningDialog() { dialog_id_list.pop_back(); }
};

class ModalParent {
 public:
  explicit ModalParent(void* window) { kdmUnixHost_SetModalParent(window); }
  ~ModalParent() {
    guard([&] { kdmUnixHost_SetModalParent(m_previous); }, swallow);
  }

 private:
  // Initialised before the constructor's body runs, so it holds the parent from before the change,
  // which the destructor puts back.
  void* const m_previous = kdmUnixHost_GetModalParent();
};

void* GetAppropriateParentWindow(_t_QVDoc* document) {
  return document ? hostUnix_GetAppTopLevelWidget() : nullptr;
}

// The user data must have been stored as a BaseKDMDialog pointer. With several base classes, a
// derived pointer stored as void* could have another address.
BaseKDMDialog* objectOf(IKDMDialog dialog) {
  return static_cast<BaseKDMDialog*>(kdmDialog_GetUserData(dialog));
}

}  // namespace

BaseKDMDialog::~BaseKDMDialog() {
  if (m_dialog && !m_modal) guard([&] { detach(); }, swallow);
}

// The user data goes first, so that a callback during kdmDialog_Destroy finds no object. Otherwise
// DestroyProc could delete an object whose destructor is already running.
void BaseKDMDialog::detach() {
  kdmDialog_SetUserData(m_dialog, nullptr);
  kdmDialog_SetDrawProc(m_dialog, nullptr);
  kdmDialog_SetNotifyProc(m_dialog, nullptr);
  kdmDialog_SetDestroyProc(m_dialog, nullptr);
  kdmDialog_Destroy(std::exchange(m_dialog, nullptr));
}

i32 BaseKDMDialog::Modal(eDialogType type, TQPlugin* plugin, _t_QVDoc* parent, const char* name, i32 layout,
                         KDMDialogStyle style, i32 options) {
  // Must come before RunningDialog adds this layout, or the run would find itself and cancel.
  // Layout 0 skips the test, so such dialogs may nest.
  if (layout != 0 && std::ranges::count(dialog_id_list, layout)) return kKDMCancel;
  const RunningDialog running(layout);
  if (!getSuite<KDMDialogSuite>()) return kKDMCancel;
  // Set before the run, since DestroyProc reads it and would otherwise delete the caller's object.
  m_modal = true;
  m_initialised = false;
  void* window = GetAppropriateParentWindow(parent);
  if (type == kOldStyleDialog) {
    const ModalParent modalParent(window);
    return kdmDialog_Modal(plugin, name, layout, style, InitProc, this, options);
  }
  if (!getSuite<KDMUITConversionSuite>()) return kKDMCancel;
  return kdmUITConversion_Modal(plugin, name, layout, style, InitProc, this, options, window);
}

i32 BaseKDMDialog::Init() {
  kdmDialog_SetDrawProc(m_dialog, DrawProc);
  kdmDialog_SetTrackProc(m_dialog, TrackProc);
  kdmDialog_SetNotifyProc(m_dialog, NotifyProc);
  kdmDialog_SetDestroyProc(m_dialog, DestroyProc);
  return 0;
}

i32 BaseKDMDialog::InitProc(IKDMDialog dialog) {
  BaseKDMDialog* object = objectOf(dialog);
  if (!object) return kKDMBadParameter;
  // Init and the overrides reach the dialog through m_dialog, so it has to be set first.
  object->m_dialog = dialog;
  return guard(
      [&] {
        const i32 error = object->Init();
        // Reached when Init returns an error code too, but not when it throws; then the callbacks
        // keep to the host's default handling.
        object->m_initialised = true;
        return error;
      },
      fail(kKDMBadParameter));
}

void BaseKDMDialog::DrawProc(IKDMDialog dialog, IKDMDrawer drawer) {
  BaseKDMDialog* object = objectOf(dialog);
  if (object && object->m_dialog == dialog) guard([&] { object->Draw(drawer); }, swallow);
}

i32 BaseKDMDialog::TrackProc(IKDMDialog dialog, IKDMTracker tracker) {
  BaseKDMDialog* object = objectOf(dialog);
  if (!object || object->m_dialog != dialog) return 0;
  return object->m_initialised ? object->Track(tracker) : kdmDialog_DefaultTrack(dialog, tracker);
}

void BaseKDMDialog::NotifyProc(IKDMDialog dialog, IKDMNotifier notifier) {
  BaseKDMDialog* object = objectOf(dialog);
  if (!object) return;
  if (object->m_initialised)
    guard([&] { object->Notify(notifier); }, swallow);
  else
    kdmDialog_DefaultNotify(dialog, notifier);
}

void BaseKDMDialog::DestroyProc(IKDMDialog dialog) {
  BaseKDMDialog* object = objectOf(dialog);
  if (!object) return;
  // Destroy still needs m_dialog to reach the items. Clearing it afterwards keeps the destructor
  // from detaching a dialog that is already going, and the deletion comes last because the object
  // is used until then.
  guard([&] { object->Destroy(); }, swallow);
  object->m_dialog = nullptr;
  if (!object->m_modal) delete object;
}
