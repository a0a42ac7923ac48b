// A dialog of tabs, each with a layout of its own that is loaded when the tab is first shown. OK validates
// the tab in front and saves all that were loaded.
#pragma once

#include <span>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/ui/framework/dialog.h"

class CTabbedDialog;

// One tab.
class CTabPanelHandler {
 public:
  CTabPanelHandler(StrIDS title, i32 layout) : m_title(title), m_layout(layout) {}
  virtual ~CTabPanelHandler() = default;

  // As its last tab.
  void AddTo(UITTabGroup group);
  void UsingHelp(CTabbedDialog* owner) { m_owner = owner; }
  // Forgets its dialog, which is going.
  void Leave();
  UITTab GetTab() const { return m_tab; }
  // Null when it has none, or isn't loaded.
  IKDMItem GetItem(i32 id) const { return kdmUITConversion_FindItem(m_pane, id); }
  // That of its layout, with left and top 0.
  _t_QSRect GetMinSize() const;

  virtual void Load();
  virtual void InitSelf() {}
  virtual bool Validate() { return true; }
  virtual void Save() {}
  virtual void DestroySelf() {}
  // Those of the whole dialog, while this tab is in front.
  virtual void Notify(IKDMNotifier) {}

  virtual void Show(bool show);
  virtual void Hide() { Show(false); }
  virtual void SetTabSize(i32 height, i32 width);
  // Called each time that it is shown.
  virtual void SetHelpContextForPanel() {}
  virtual void SetContextHelpID(const char* id);
  // Called with the hidden dialog that its items come from.
  virtual void WillReparentDialog(IKDMDialog) {}

 private:
  const StrIDS m_title;
  const i32 m_layout;
  CTabbedDialog* m_owner = nullptr;
  UITTab m_tab = nullptr;
  UITItem m_pane = nullptr;
};

// Its layout has the tab group 'Tabs'.
class CTabbedDialog : public CQuenKDMDialog {
 public:
  using CQuenKDMDialog::CQuenKDMDialog;

  // True when it ended with OK. The tabs stay the caller's.
  virtual bool Run(i32 layout, std::span<CTabPanelHandler* const> panels);

  virtual u32 FirstPanelToShow() { return 0; }
  virtual u32 GetCurrentTabIndex() { return m_current; }
  // Nothing when there is no such tab.
  virtual void ShowPanelIndex(u32 index);
  virtual void HidePanelIndex(u32 index);
  // Fits the tabs, and the dialog around them, to the largest of their layouts.
  void GetTheSizeRight();

 protected:
  void InitSelf() override;
  void Notify(IKDMNotifier notifier) override;
  bool ValidateAndSave() override;
  void DestroySelf() override;

 private:
  struct Panel {
    CTabPanelHandler* handler = nullptr;
    bool isLoaded = false;
  };

  static void TabSelChanged(UITEvent event);
  void NotifyTabPanelSelected();
  UITTabGroup tabGroup() const;
  CTabPanelHandler* panelAt(u32 index) const {
    return index < m_panels.size() ? m_panels[index].handler : nullptr;
  }
  // Null before one was shown.
  CTabPanelHandler* panelInFront() const {
    return m_current < m_panels.size() && m_panels[m_current].isLoaded ? m_panels[m_current].handler
                                                                       : nullptr;
  }

  miVector<Panel> m_panels;
  u32 m_current = 0;
};
