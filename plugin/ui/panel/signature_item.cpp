#include "plugin/ui/panel/signature_item.h"

#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/ui/menus/field_commands.h"
#include "plugin/ui/panel/detail_lines.h"
#include "plugin/ui/panel/panel_texts.h"

CVeranePanelSigItem::CVeranePanelSigItem(CVeranePanelItem* list, CVeraneSignature* signature,
                                         _t_QVPanelRec* panel, void* item)
    : CVeranePanelItem(list, kIndent), m_signature(signature), m_panel(panel), m_item(item) {
  InitChildren();
  signature->SetPanelItem(this);
}

CVeranePanelSigItem::CVeranePanelSigItem(CVeraneSignature* signature, _t_QVPanelRec* panel, void* item)
    : CVeranePanelItem(nullptr, 0), m_signature(signature), m_panel(panel), m_item(item) {
  signature->SetPanelItem(this);
}

CVeranePanelSigItem::~CVeranePanelSigItem() {
  if (m_signature->GetPanelItem() != this) return;
  m_signature->SetPanelItem(nullptr);
  setSignatureSelected(m_signature, false);
}

void CVeranePanelSigItem::InitChildren() {
  if (!m_signature->IsSigned()) return;
  addSignatureDetails(this, m_signature, kIndent);
  AddChild<CVeranePanelSigRevNumItem>(m_signature);
}

i64 CVeranePanelSigItem::GetSortKey() const { return signedEnd(m_signature); }

// --- how it looks ---

const char* CVeranePanelSigItem::GetString() {
  if (!m_signature->IsSigned()) {
    SetText(panelFieldText(m_signature));
  } else if (const VRSigStatus status = m_signature->GetStatus(); status != m_labelStatus) {
    SetText(panelSignerText(m_signature));
    m_labelStatus = status;
  }
  return CVeranePanelItem::GetString();
}

_t_QVIconBundleRec6* CVeranePanelSigItem::GetIcon() { return m_signature->GetSmallStatusIcon(); }

bool CVeranePanelSigItem::IsEmphasised() { return m_signature->IsSigned(); }

void CVeranePanelSigItem::UpdateStatus() {
  hostQuenViewUserInterface_PanelEnumItems(m_panel, m_item, UpdateStatusEnumProc, nullptr);
  m_labelStatus.reset();
  hostQuenViewUserInterface_PanelInvalidateItem(m_panel, m_item);
}

// --- what the user does with it ---

void setSignatureSelected(CVeraneSignature* signature, bool isSelected) {
  CVeraneSelServer* const selection = gpMain->GetSelServer();
  if (!selection) return;
  if (isSelected) {
    selection->AddToSelection(signature);
  } else {
    selection->RemoveFromSelection(signature);
  }
}

void CVeranePanelSigItem::SetSelected(bool isSelected) { setSignatureSelected(m_signature, isSelected); }

void CVeranePanelSigItem::ItemAction() { m_signature->FocusPageView(); }

bool CVeranePanelSigItem::CanDelete() { return mayDeleteField(m_signature); }

void CVeranePanelSigItem::Delete() { m_signature->GetParentVeraneDoc()->DeleteSig(m_signature); }

void CVeranePanelSigItem::DoProperties() { showSignatureProperties(m_signature); }
