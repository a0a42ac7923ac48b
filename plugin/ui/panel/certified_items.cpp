#include "plugin/ui/panel/certified_items.h"

#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"
#include "plugin/ui/panel/panel_texts.h"

namespace {

CVeraneCertifiedSigFieldValue* certifyingValue(const CVeraneSignature* signature) {
  return static_cast<CVeraneCertifiedSigFieldValue*>(signature->GetSignatureValue());
}

// Empty for a level that nobody knows.
CQSText permissionText(VRMDPType level) {
  switch (level) {
    case kMDPNotCertified:
    case kMDPAllChanges:
      return localised(IDS_VERANEPANEL_MDP_ALLOWALL);
    case kMDPNoChanges:
      return localised(IDS_VERANEPANEL_MDP_ALLOWNONE);
    case kMDPFillAndSign:
      return localised(IDS_VERANEPANEL_MDP_ALLOWNATURAL);
    case kMDPComments:
      return localised(IDS_VERANEPANEL_MDP_ALLOWCOMMENTS);
  }
  return {};
}

}  // namespace

CVeranePanelCertifiedDocItem::CVeranePanelCertifiedDocItem(CVeraneSignature* signature, _t_QVPanelRec* panel,
                                                           void* item)
    : CVeranePanelSigItem(signature, panel, item) {
  SetText(localised(IDS_VERANEPANEL_DOCAUTHSIG));
  AddChild<CVeranePanelStaticSubItem>(localised(IDS_VERANEPANEL_DOCAUTHSIG_INFOSTRING));
  AddChild<CVeranePanelStaticSubItem>(permissionText(signature->GetMDPSetting()));
  AddChild<CVeranePanelCertifiedDocInfoRoot>(signature,
                                             !certifyingValue(signature)->GetBrisvaleWarnings().empty());
}

// --- the signer ---

CVeranePanelCertifiedDocInfoRoot::CVeranePanelCertifiedDocInfoRoot(CVeranePanelItem* parent,
                                                                   CVeraneSignature* signature,
                                                                   bool withWarnings)
    : CVeranePanelSigSubItem(parent, 0), m_signature(signature) {
  SetText(panelSignerText(signature));
  addSignatureDetails(this, signature, 0);
  if (withWarnings) AddChild<CVeranePanelBrisvaleWarningsItem>(signature, 0);
}

_t_QVIconBundleRec6* CVeranePanelCertifiedDocInfoRoot::GetIcon() { return m_signature->GetSmallStatusIcon(); }

// Until the signature is verified the name is only what the file claims; it must not stay beside a valid
// icon.
void CVeranePanelCertifiedDocInfoRoot::UpdateStatus(_t_QVPanelRec* panel, void* item) {
  SetText(panelSignerText(m_signature));
  if (GetSigStatusPanelItem(panel, item))
    hostQuenViewUserInterface_PanelEnumItems(panel, item, UpdateStatusEnumProc, nullptr);
}

void* CVeranePanelCertifiedDocInfoRoot::GetSigStatusPanelItem(_t_QVPanelRec* panel, void* item) {
  const PanelTree tree{panel};
  void* const first = tree.firstChild(item);
  return first ? tree.nextSibling(first) : nullptr;
}

// --- the warnings ---

CVeranePanelBrisvaleWarningsItem::CVeranePanelBrisvaleWarningsItem(CVeranePanelItem* parent,
                                                                   const CVeraneSignature* signature,
                                                                   i32 offset)
    : CVeranePanelSigSubItem(parent, offset) {
  SetText(localised(IDS_VERANEPANEL_DOCAUTHSIG_HEADER));
  CVeraneCertifiedSigFieldValue* const value = signature ? certifyingValue(signature) : nullptr;
  if (!value || value->GetBrisvaleWarnings().empty()) return;
  AddChild<CVeranePanelStaticSubItem>(localised(IDS_VERANEPANEL_DOCAUTHSIG_WARNINGSHEADER));
  for (const CQSText& warning : value->GetBrisvaleWarnings())
    AddChild<CVeranePanelStaticSubItem>(warning, kIndent);
  if (const CQSText comment = value->GetAuthorAttestation()) {
    AddChild<CVeranePanelStaticSubItem>(localised(IDS_VERANEPANEL_DOCAUTHSIG_ATTESTHEADER));
    AddChild<CVeranePanelStaticSubItem>(comment, kIndent);
  }
}

HostBool CountBrisvaleDictEntriesCB(CosObj, CosObj, void* counter) {
  ++*static_cast<i32*>(counter);
  return 1;
}
