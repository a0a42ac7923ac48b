#include "plugin/ui/panel/data_signature_items.h"

#include "plugin/core/verane.h"
#include "plugin/foundation/time/host_date.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/ui/panel/panel_texts.h"

namespace {

constexpr StrIDS kUnknown = IDS_VERANEPANEL_DATASIG_UNKNOWN, kInvalid = IDS_VERANEPANEL_DATASIG_INVALID,
                 kValid = IDS_VERANEPANEL_DATASIG_DOUBLECHECK;

// By state: blank, not validated, invalid, identity unknown, valid.
constexpr StrIDS iDataSigValidStateToOverallStateString[] = {
    IDS_STATUS_BLANK, IDS_STATUS_UNKNOWN, IDS_STATUS_INVALID, IDS_STATUS_IDUNKNOWN, IDS_STATUS_VALID};
constexpr StrIDS iDataSigValidStateToDigestStateString[] = {kUnknown, kUnknown, kInvalid, kValid, kValid};
constexpr StrIDS iDataSigValidStateToIdentityStateString[] = {kUnknown, kUnknown, kInvalid, kUnknown, kValid};

// No text for what isn't a PDF date.
CQSText timeText(const _t_QSTextRec* pdfDate) {
  return guard(
      [&] {
        CQSDate time;
        time.Set(CQSText(pdfDate).getString(), 1);
        return panelTimeText(time);
      },
      fail(CQSText(nullptr)));
}

}  // namespace

// --- one signature ---

CVeranePanelDataSigItem::CVeranePanelDataSigItem(CVeranePanelItem* list, CVeraneDataSignature* signature,
                                                 _t_QVPanelRec* panel, void* item)
    : CVeranePanelItem(list, 0), m_signature(signature), m_panel(panel), m_item(item) {
  InitChildren();
  signature->SetPanelItem(this);
}

CVeranePanelDataSigItem::~CVeranePanelDataSigItem() {
  if (m_signature->GetPanelItem() != this) return;
  m_signature->SetPanelItem(nullptr);
  CVeranePanelDataSigItem::SetSelected(false);
}

void CVeranePanelDataSigItem::InitChildren() {
  AddChild<CVeranePanelDataSigStatusItem>(m_signature);
  const CQSCab& info = m_signature->GetInfoCab();
  if (!info) return;
  if (info.known("date"))
    AddChild<CVeranePanelStaticSubItem>(
        panelText(IDS_VERANEPANEL_SIGDATEITEM, timeText(info.getText("date"))));
  AddChild<CVeranePanelStaticSubItem>(panelText(IDS_VERANEPANEL_REAS, info.getText("reason")));
  if (info.known("location"))
    AddChild<CVeranePanelStaticSubItem>(panelText(IDS_VERANEPANEL_LOCA, info.getText("location")), kIndent);
}

// Its number changes when others come and go, and nobody tells it.
const char* CVeranePanelDataSigItem::GetString() {
  if (const _t_QSTextRec* signer = m_signature->GetInfoCab().getText("name")) {
    SetText(panelText(IDS_VERANEFRAG_SIGNED, signer));
  } else {
    CQSText numbered = localised(IDS_VERANEPANEL_DATASIGHEADER);
    numbered.replace("%sNUM%", CQSText(static_cast<u32>(m_signature->index()) + 1));
    SetText(numbered);
  }
  return CVeranePanelItem::GetString();
}

void CVeranePanelDataSigItem::SetSelected(bool isSelected) {
  CVeraneSelServer* const selection = gpMain->GetSelServer();
  if (!selection) return;
  if (!isSelected) {
    selection->RemoveFromSelection(m_signature);
  } else if (!DataSigListHasSig(selection->GetSelectedDataSigs(m_signature->GetDoc()), m_signature)) {
    selection->AddToSelection(m_signature);
  }
}

void CVeranePanelDataSigItem::UpdateStatus() {
  DestroyChildren(m_panel, m_item);
  InitChildren();
  CreateChildren(m_panel, m_item);
  hostQuenViewUserInterface_PanelInvalidateItem(m_panel, m_item);
}

CVeranePanelDataSigStatusItem::CVeranePanelDataSigStatusItem(CVeranePanelItem* parent,
                                                             const CVeraneDataSignature* signature)
    : CVeranePanelSigSubItem(parent, 0) {
  const auto line = [](StrIDS id, StrIDS verdict) { return panelText(id, localised(verdict)); };
  const VRSigStatus state = signature->GetStatus();
  SetText(line(IDS_VERANEPANEL_DATASIGSTATUS, iDataSigValidStateToOverallStateString[state]));
  AddChild<CVeranePanelStaticSubItem>(
      line(IDS_VERANEPANEL_DATASIGDOCVAL, iDataSigValidStateToDigestStateString[state]), kIndent);

  const CQSCab& info = signature->GetInfoCab();
  if (!info.known("idValidity")) return;
  const i32 identity = info.getInt32("idValidity", kSigBlank);
  const bool isState = identity >= kSigBlank && identity <= kSigValid;
  AddChild<CVeranePanelStaticSubItem>(
      line(IDS_VERANEPANEL_DATASIGIDVAL,
           isState ? iDataSigValidStateToIdentityStateString[identity] : kUnknown),
      kIndent);
}

// --- the list ---

bool CVeranePanelDataSigListItem::HasSig(const CVeraneDataSignature* signature) const {
  const CVeranePanelDataSigItem* const entry = signature->GetPanelItem();
  return entry && entry->GetParent() == this;
}

void CVeranePanelDataSigListItem::AddSignature(CVeraneDataSignature* signature) {
  if (HasSig(signature)) return;
  void* const item = hostQuenViewUserInterface_PanelNewItem(m_panel, kPanelLastChild, m_item);
  CVeranePanelDataSigItem* const entry = AddChild<CVeranePanelDataSigItem>(signature, m_panel, item);
  entry->AttachTo(m_panel, item);
  entry->CreateChildren(m_panel, item);
  RedrawHierarchy(m_panel, m_item);
}

void CVeranePanelDataSigListItem::RemoveSignature(const CVeraneDataSignature* signature) {
  if (!HasSig(signature)) return;
  hostQuenViewUserInterface_PanelRemoveItem(m_panel, signature->GetPanelItem()->GetQVPanelItem());
  RedrawHierarchy(m_panel, m_item);
}
