// Signatures over the data of an XFA form, which stand last in the panel. All that is known of them is what
// the XFA extension reported last.
#pragma once

#include "plugin/model/signature/data_signature.h"
#include "plugin/ui/panel/detail_lines.h"
#include "plugin/ui/panel/signature_lists.h"

// The signature knows its item as long as that lives.
class CVeranePanelDataSigItem : public CVeranePanelItem {
 public:
  CVeranePanelDataSigItem(CVeranePanelItem* list, CVeraneDataSignature* signature, _t_QVPanelRec* panel,
                          void* item);
  ~CVeranePanelDataSigItem() override;

  CVeraneDataSignature* GetSignature() const { return m_signature; }
  _t_QVPanelRec* GetQVPanel() const { return m_panel; }
  void* GetQVPanelItem() const { return m_item; }
  i32 GetSortKey() const { return m_signature->index(); }

  const char* GetString() override;
  _t_QVIconBundleRec6* GetIcon() override { return m_signature->GetSmallStatusIcon(); }

  void SetSelected(bool isSelected) override;
  bool CanDoProperties() override { return true; }
  void DoProperties() override { m_signature->Properties(); }

  // Makes all lines below it anew.
  void UpdateStatus();
  using CVeranePanelItem::UpdateStatus;

 private:
  bool IsEmphasised() override { return true; }
  void InitChildren();

  CVeraneDataSignature* const m_signature;
  _t_QVPanelRec* const m_panel;
  void* const m_item;
};

// The verdict, and below it the two things that it is made of.
class CVeranePanelDataSigStatusItem : public CVeranePanelSigSubItem {
 public:
  CVeranePanelDataSigStatusItem(CVeranePanelItem* parent, const CVeraneDataSignature* signature);
};

// As they were added.
class CVeranePanelDataSigListItem : public CVeranePanelListItem {
 public:
  CVeranePanelDataSigListItem(_t_QVPanelRec* panel, void* item)
      : CVeranePanelListItem(panel, item, IDS_VERANEPANEL_DATASIGLISTHEADER,
                             IDS_VERANEPANEL_DATASIGLISTEXPLSTRING) {}

  i32 GetNumSigs() const { return GetNumChildren() - (m_explanation ? 1 : 0); }
  bool HasSig(const CVeraneDataSignature* signature) const;
  // Nothing happens when it is listed already.
  void AddSignature(CVeraneDataSignature* signature);
  // With its item. Nothing happens when it isn't listed.
  void RemoveSignature(const CVeraneDataSignature* signature);
};
