// Menu commands that begin a signing or a certification. Each finds out from the document and the user what
// is wanted, and leaves the rest to a workflow or to the signature tool.
#pragma once

#include "plugin/ui/menus/menu_item.h"

class CVeraneDocument;

// In an existing field, in a new one, or invisibly.
struct CVeraneSignDocMenuItem : CVeraneMenuItem {
  CVeraneSignDocMenuItem() : CVeraneMenuItem(IDS_VERANE_PLACE, "VERANE:PlaceSigPullRight") {}
  bool ComputeEnabled() override;
  void Execute() override;

 private:
  static void Begin(CVeraneDocument* document);
  static void ProvideSigningOptions(CVeraneDocument* document);
  static void InvisiblySignDoc(CVeraneDocument* document);
};

struct CVeraneSignFieldMenuItem : CVeraneMenuItem {
  CVeraneSignFieldMenuItem() : CVeraneMenuItem(IDS_VERANE_SIGNSIG, "VERANE:SignSigPullRight") {}
  bool ComputeEnabled() override;
  void Execute() override;
};

// Certifies in a new field.
struct CVeraneSaveAuthMenuItem : CVeraneMenuItem {
  static constexpr const char* kName = "VERANE:SaveAndAuthenticate";
  CVeraneSaveAuthMenuItem() : CVeraneMenuItem(IDS_VERANE_AUTHDOC, kName) {}
  bool ComputeEnabled() override;
  void Execute() override;
};
