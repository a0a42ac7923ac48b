// The base of the plug-in's dialogs. It gives a dialog its window, its place, and its OK and Help buttons;
// the dialog itself fills its items in InitSelf, and reads them in Validate and Save:
//
//   CVeraneSomeDialog dialog(inputs);
//   if (dialog.RunModal("VeraneSome", 129) == kKDMOK) use(dialog.result());
#pragma once

#include <memory>

#include "host/api/view_records.h"
#include "plugin/core/verane_base.h"
#include "plugin/ui/framework/base_dialog.h"

class BaseKDMItem;

// The time that the process has been computing, in units of 16 ms.
u32 QSTicks();

// For a window of the viewer whose cursor is never to change.
inline void DummyAdjustCursorProc(_t_QVWindow*, i32, i32) {}

// No bounds were saved.
inline constexpr _t_QSRect kDefaultDialogLoc{};

class CQuenKDMDialog : public BaseKDMDialog {
 public:
  // It belongs to this document; null: the active one.
  explicit CQuenKDMDialog(_t_QVDoc* document = nullptr);
  ~CQuenKDMDialog() override;

  static _t_QVDoc* DefaultParent();
  // Modal, with the plug-in's layouts and texts in the user's language.
  i32 RunModal(const char* name, i32 layout, _t_QVDoc* parent = DefaultParent(),
               eDialogType type = kToolkitDialog);

  virtual void Show(bool show);
  virtual void Hide();
  // Hides it, and deletes the object a little later. For one that was made with `new`, from its own
  // callbacks.
  void RegisterForDestruction();

  virtual void DoHelp();
  // The topic that Help shows; may be null.
  virtual void SetContextHelpID(const char* id);
  // OK was pressed. False keeps the dialog open.
  virtual bool NotifyOK();

  // For long work: lets the host handle what the user did meanwhile, once in 6 ticks at most.
  virtual void ProcessEvent();
  // The same, unless the user has cancelled.
  virtual void ProcessEventOrCancelKeystroke(bool& cancelled);

 protected:
  virtual void InitSelf() = 0;
  virtual bool ValidateAndSave();
  virtual bool Validate() { return false; }
  virtual void Save() {}
  // The items are still there. Also called when InitSelf never was, or didn't finish.
  virtual void DestroySelf() {}

  // A dialog that keeps these opens where the user left it. Without a size they only give the place.
  virtual _t_QSRect GetPrefBounds() { return kDefaultDialogLoc; }
  virtual void SetPrefBounds(_t_QSRect) {}

  virtual i32 DetermineQVWindowLayer();
  virtual u32 DetermineQVWindowFlags();

  i32 Init() override;
  i32 Track(IKDMTracker tracker) override;
  void Notify(IKDMNotifier notifier) override;
  void Destroy() override;

  bool IsChecked(i32 id) const { return kdmItem_GetBooleanValue(GetItem(id)); }
  void SetChecked(i32 id, bool checked) const { kdmItem_SetBooleanValue(GetItem(id), checked); }

 private:
  i32 makeWindow();
  void takePlace();
  void CleanUp();
  static void DoIdleDelete(void* dialog);

  _t_QVDoc* m_document = nullptr;
  _t_QVWindow* m_window = nullptr;
  i32 m_layer = 0;
  std::unique_ptr<BaseKDMItem> m_okButton, m_helpButton;
  HostBlock<char> m_helpID;
  u32 m_lastEventTick = 0;
  bool m_awaitsDeletion = false;
};

class CVeraneDialog : public CQuenKDMDialog, public CVeraneBase {
 public:
  explicit CVeraneDialog(_t_QVDoc* document = nullptr) : CQuenKDMDialog(document), CVeraneBase(false) {}
};
