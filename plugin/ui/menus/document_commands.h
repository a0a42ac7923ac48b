// Menu commands for the active document as a whole.
#pragma once

#include "plugin/ui/menus/menu_item.h"

struct CVeraneCompareMenuItem : CVeraneMenuItem {
  CVeraneCompareMenuItem() : CVeraneMenuItem(IDS_MENU_TOOLSCOMPAREDOCS, "VERANE:CompareDocuments") {}
  bool ComputeEnabled() override { return true; }
  void Execute() override;
};

struct CVeraneClearAllMenuItem : CVeraneMenuItem {
  CVeraneClearAllMenuItem() : CVeraneMenuItem(IDS_VERANE_CLEARALL, "VERANE:ClearAll") {}
  bool ComputeEnabled() override;
  bool ComputeVisible() override { return ComputeEnabled(); }
  void Execute() override;
};

struct CVeraneVerifyAllMenuItem : CVeraneMenuItem {
  CVeraneVerifyAllMenuItem() : CVeraneMenuItem(IDS_VERANE_VALIDALL, "VERANE:ValidateAll") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

// Shows what may change the document's look, and what its author said about that.
struct CVeraneShowBrisvaleWarningMenuItem : CVeraneMenuItem {
  CVeraneShowBrisvaleWarningMenuItem()
      : CVeraneMenuItem(IDS_VERANE_SHOWBRISVALEWARNING, "VERANE:ShowBrisvaleWarning") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

// Hands the user the host's tool for blank signature fields.
struct CVeraneCreateFieldItem : CVeraneMenuItem {
  CVeraneCreateFieldItem() : CVeraneMenuItem(IDS_VERANE_CREATEFIELD, "VERANE:SignUITaskCreateField") {}
  bool ComputeEnabled() override;
  bool ComputeVisible() override;
  void Execute() override;
};
