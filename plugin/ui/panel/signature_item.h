// A signature field in the panel: who signed it with the details below, or the name of an unsigned one. When
// a field is signed or cleared it gets a new item.
#pragma once

#include <optional>

#include "host/api/verane.h"
#include "plugin/ui/panel/panel_item.h"

class CVeraneSignature;

// The signature is the document's own, and knows its item as long as that lives.
class CVeranePanelSigItem : public CVeranePanelItem {
 public:
  CVeranePanelSigItem(CVeranePanelItem* list, CVeraneSignature* signature, _t_QVPanelRec* panel, void* item);
  ~CVeranePanelSigItem() override;

  CVeraneSignature* GetSignature() const { return m_signature; }
  _t_QVPanelRec* GetQVPanel() const { return m_panel; }
  void* GetQVPanelItem() const { return m_item; }
  // The end of the signed range, -1 when unsigned.
  i64 GetSortKey() const;

  const char* GetString() override;
  _t_QVIconBundleRec6* GetIcon() override;

  void SetSelected(bool isSelected) override;
  void ItemAction() override;
  bool CanDelete() override;
  void Delete() override;
  bool CanDoProperties() override { return true; }
  void DoProperties() override;

  // Renews the label and all lines that depend on the status.
  void UpdateStatus();
  using CVeranePanelItem::UpdateStatus;

 protected:
  // At the top level, without children.
  CVeranePanelSigItem(CVeraneSignature* signature, _t_QVPanelRec* panel, void* item);

  bool IsEmphasised() override;

 private:
  void InitChildren();

  CVeraneSignature* const m_signature;
  _t_QVPanelRec* const m_panel;
  void* const m_item;
  // For which the signer was named.
  std::optional<VRSigStatus> m_labelStatus;
};

// Makes what commands act on follow the user's selection in the panel.
void setSignatureSelected(CVeraneSignature* signature, bool isSelected);
