// The plug-in's page in the host's preferences: whether documents are verified when they open, the signature
// appearances, and the way to the advanced preferences. gpMain owns it.
//
// The appearances belong to another plug-in, without which that part is disabled. Changes to them are one
// batch, which only OK commits.
#pragma once

#include <optional>

#include "plugin/core/verane_base.h"
#include "plugin/ui/framework/items.h"
#include "plugin/ui/framework/prefs_panel.h"

class CVeranePrefsDialog : public CQuenKDMPrefsPanel, public CVeraneBase {
 public:
  CVeranePrefsDialog();

 private:
  void InitSelf() override;
  bool Validate() override { return true; }
  void Save() override;
  void DestroySelf() override;

  void UpdateControls();
  void offerAppearances();
  void onChange(i32 item, void (CVeranePrefsDialog::*action)());

  // -1 selects none.
  void FillSigAPList(i32 selected);
  void EnableAPButtons();
  // None unless exactly one is selected.
  std::optional<i32> selectedAppearance() const;

  void AdvancedAction();
  void NewAPButtonAction();
  void EditAPButtonAction();
  void CopyAPButtonAction();
  void DeleteAPButtonAction();

  miVector<std::unique_ptr<KDMActionItem>> m_actionItems;
  bool m_editsAppearances = false;
};
