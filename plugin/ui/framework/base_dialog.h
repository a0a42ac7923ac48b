// The object that stands for one dialog of the host: it runs the dialog, and gets the host's callbacks as
// virtual operations. Dialogs of the plug-in derive from CVeraneDialog (plugin/ui/framework/dialog.h).
#pragma once

#include "plugin/ui/framework/suite_calls.h"

class BaseKDMDialog {
 public:
  // Whether the items are the toolkit's, or the dialog manager's own.
  enum eDialogType { kToolkitDialog, kOldStyleDialog };

  BaseKDMDialog() = default;
  BaseKDMDialog(const BaseKDMDialog&) = delete;
  BaseKDMDialog& operator=(const BaseKDMDialog&) = delete;
  // Takes a dialog that isn't modal with it.
  virtual ~BaseKDMDialog();

  // Answers the id of the item that ended the run. Cancel at once when a dialog of this layout is running,
  // unless that is 0. The object outlives the run.
  i32 Modal(eDialogType type, TQPlugin* plugin, _t_QVDoc* parent, const char* name, i32 layout,
            KDMDialogStyle style, i32 options);
  virtual i32 DisplayAsModal() { return kdmDialog_DisplayAsModal(m_dialog); }

  // For a dialog whose user data is such an object. Outside Modal the object must be made with `new`: it goes
  // with its dialog.
  static i32 InitProc(IKDMDialog dialog);

  // Null before and after the dialog's life.
  IKDMDialog GetDialog() const { return m_dialog; }
  // Null when the layout has none.
  IKDMItem GetItem(i32 id) const { return kdmDialog_GetItem(m_dialog, id); }
  // The run ends with this item once the caller has returned.
  void EndModal(i32 item) const { kdmDialog_EndModal(m_dialog, item, item != kKDMOK); }

 protected:
  // 0, or an error code: the dialog is then not shown, but destroyed.
  virtual i32 Init();
  // Errors of Draw, Notify and Destroy are dropped. Track and Notify aren't called before Init has returned.
  virtual void Draw(IKDMDrawer drawer) { kdmDialog_DefaultDraw(m_dialog, drawer); }
  virtual i32 Track(IKDMTracker tracker) { return kdmDialog_DefaultTrack(m_dialog, tracker); }
  // Ends the run for OK and Cancel.
  virtual void Notify(IKDMNotifier notifier) { kdmDialog_DefaultNotify(m_dialog, notifier); }
  virtual void Destroy() {}

 private:
  static void DrawProc(IKDMDialog dialog, IKDMDrawer drawer);
  static i32 TrackProc(IKDMDialog dialog, IKDMTracker tracker);
  static void NotifyProc(IKDMDialog dialog, IKDMNotifier notifier);
  static void DestroyProc(IKDMDialog dialog);
  void detach();

  IKDMDialog m_dialog = nullptr;
  bool m_modal = false;
  bool m_initialised = false;
};
