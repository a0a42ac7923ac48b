// The older form of the advanced preferences, on one page: revocation, the time of verification, the time
// stamp server, and a button that forgets the chosen handlers.
#pragma once

#include "plugin/ui/framework/dialog.h"
#include "plugin/ui/framework/items.h"

class CVeranePrefsAdvancedDialog : public CVeraneDialog {
 public:
  // True when it ended with OK, which has written the preferences to disk.
  bool Run() { return RunModal("VeranePrefsAdvanced", 134) == kKDMOK; }

 private:
  void InitSelf() override;
  bool Validate() override { return true; }
  void Save() override;
  void DestroySelf() override { m_resetButton.reset(); }

  void UpdateControls();
  void ResetAction();
  void storeTimeStampServer();

  std::unique_ptr<KDMActionItem> m_resetButton;
};
