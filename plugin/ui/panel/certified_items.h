// The certifying signature, which stands first in the panel: what it allows, who signed, and what the author
// vouches for.
#pragma once

#include "plugin/ui/panel/detail_lines.h"
#include "plugin/ui/panel/signature_item.h"

// "Author Signature". Icon and selection belong to the signer's line below it.
class CVeranePanelCertifiedDocItem : public CVeranePanelSigItem {
 public:
  CVeranePanelCertifiedDocItem(CVeraneSignature* signature, _t_QVPanelRec* panel, void* item);

  const char* GetString() override { return CVeranePanelItem::GetString(); }
  _t_QVIconBundleRec6* GetIcon() override { return nullptr; }
  void SetSelected(bool) override {}

 private:
  bool IsEmphasised() override { return true; }
};

// The signer's line, with the details below.
class CVeranePanelCertifiedDocInfoRoot : public CVeranePanelSigSubItem {
 public:
  CVeranePanelCertifiedDocInfoRoot(CVeranePanelItem* parent, CVeraneSignature* signature, bool withWarnings);

  _t_QVIconBundleRec6* GetIcon() override;
  void SetSelected(bool isSelected) override { setSignatureSelected(m_signature, isSelected); }
  void UpdateStatus(_t_QVPanelRec* panel, void* item) override;

  // The second item below this line's own; null while the details have none.
  static void* GetSigStatusPanelItem(_t_QVPanelRec* panel, void* item);

 private:
  bool IsEmphasised() override { return true; }

  CVeraneSignature* const m_signature;
};

// Contents that may change the document's look, and the author's comment on them.
class CVeranePanelBrisvaleWarningsItem : public CVeranePanelSigSubItem {
 public:
  CVeranePanelBrisvaleWarningsItem(CVeranePanelItem* parent, const CVeraneSignature* signature, i32 offset);

 private:
  bool IsEmphasised() override { return true; }
};

// For the host's walk over a dictionary; the counter is an i32.
HostBool CountBrisvaleDictEntriesCB(CosObj key, CosObj value, void* counter);
