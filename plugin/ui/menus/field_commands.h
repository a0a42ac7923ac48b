// Menu commands for the signatures that are selected in the panel, or for the one that was clicked on a page.
#pragma once

#include "host/api/cos.h"
#include "plugin/ui/menus/menu_item.h"

class CVeraneDocument;
class CVeraneSignature;

// Opens what was signed in a window of its own.
struct CVeraneRollbackMenuItem : CVeraneMenuItem {
  CVeraneRollbackMenuItem() : CVeraneMenuItem(IDS_VERANE_ROLLBACK, "VERANE:RollbackPullRight") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

struct CVeraneRollbackAndCompareMenuItem : CVeraneMenuItem {
  CVeraneRollbackAndCompareMenuItem()
      : CVeraneMenuItem(IDS_VERANE_ROLLANDCOMPARE, "VERANE:DifferencePullRight") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

struct CVeraneClearMenuItem : CVeranePluralMenuItem {
  CVeraneClearMenuItem()
      : CVeranePluralMenuItem(IDS_VERANE_CLEAR, IDS_VERANE_CLEAR_PLURAL, "VERANE:ClearPullRight") {}
  bool ComputeEnabled() override { return true; }
  bool ComputeVisible() override;
  void Execute() override;
};

struct CVeraneDeleteFieldMenuItem : CVeranePluralMenuItem {
  CVeraneDeleteFieldMenuItem()
      : CVeranePluralMenuItem(IDS_VERANE_DELETE, IDS_VERANE_DELETE_PLURAL, "VERANE:DeletePullRight") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

struct CVeraneVerifyMenuItem : CVeranePluralMenuItem {
  CVeraneVerifyMenuItem()
      : CVeranePluralMenuItem(IDS_VERANE_VALIDSIG, IDS_VERANE_VALIDSIG_PLURAL, "VERANE:ValidSigPullRight") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

struct CVeranePropertiesMenuItem : CVeraneMenuItem {
  CVeranePropertiesMenuItem() : CVeraneMenuItem(IDS_VERANE_PROPERTIES, "VERANE:PropertiesPullRight") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

// The legal notice of the handler that verifies the certification.
struct CVeraneDisclaimerMenuItem : CVeraneMenuItem {
  CVeraneDisclaimerMenuItem() : CVeraneMenuItem(IDS_VERANE_DISCLAIMER, "VERANE:DisclaimerPullRight") {}
  bool ComputeEnabled() override;
  bool ComputeVisible() override { return ComputeEnabled(); }
  void Execute() override;
};

struct CVeraneGoToFieldItem : CVeraneMenuItem {
  CVeraneGoToFieldItem() : CVeraneMenuItem(IDS_VERANE_GOTOFIELD, "VERANE:GoToSignatureField") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

struct CVeraneDataSigVerifyItem : CVeraneMenuItem {
  CVeraneDataSigVerifyItem() : CVeraneMenuItem(IDS_VERANE_VALIDSIG, "VERANE:VeraneDataSigValidate") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

// --- what the panel does for its own keys too; the two that act report their failures ---

bool mayDeleteField(const CVeraneSignature* signature);
// Passes over those that may not be deleted.
void deleteSignatureFields(CVeraneDocument* document, const miVector<CosObj>& fields);
void showSignatureProperties(CVeraneSignature* signature);
