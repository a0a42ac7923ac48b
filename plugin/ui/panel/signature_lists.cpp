#include "plugin/ui/panel/signature_lists.h"

#include "plugin/model/signature/signature.h"
#include "plugin/ui/panel/detail_lines.h"
#include "plugin/ui/panel/panel_texts.h"
#include "plugin/ui/panel/signature_item.h"

CVeranePanelListItem::CVeranePanelListItem(_t_QVPanelRec* panel, void* item, StrIDS label, StrIDS explanation)
    : CVeranePanelItem(nullptr, 0), m_panel(panel), m_item(item) {
  SetText(localised(label));
  if (explanation != kNoExplanation)
    m_explanation = AddChild<CVeranePanelStaticSubItem>(localised(explanation));
}

void CVeranePanelListItem::RemoveChild(CVeranePanelItem* child) {
  if (child == m_explanation) m_explanation = nullptr;
  CVeranePanelItem::RemoveChild(child);
}

// --- lists of fields ---

// A signature whose field is gone can only be told by its item.
bool CVeranePanelSigListItem::HasSig(const CVeraneSignature* signature) const {
  const CVeranePanelSigItem* const entry = signature->GetPanelItem();
  return entry ? entry->GetParent() == this : m_signatures.HasSig(signature);
}

CVeranePanelItem* CVeranePanelSigListItem::GetChild(i32 index) const {
  if (m_explanation && index == 0) return m_explanation;
  const CVeraneSignature* const clone = m_signatures.GetSig(m_explanation ? index - 1 : index);
  return clone ? clone->GetPanelItem() : nullptr;
}

// An entry that can't be read leaves no clone behind, which would outlive its signature.
void CVeranePanelSigListItem::AddSignature(CVeraneSignature* signature) {
  if (HasSig(signature)) return;
  const std::shared_ptr<CVeraneSignature> clone = signature->Clone();
  void* item = nullptr;
  CVeranePanelSigItem* const entry = guard(
      [&] {
        item = place(clone);
        return AddChild<CVeranePanelSigItem>(signature, m_panel, item);
      },
      [&](const HostError& error) -> CVeranePanelSigItem* {
        m_signatures.Remove(clone.get());
        hostQuenViewUserInterface_PanelRemoveItem(m_panel, item);
        throw error;
      });
  clone->SetPanelItem(entry);
  entry->AttachTo(m_panel, item);
  if (entry->GetNumChildren() > 0) {
    entry->CreateChildren(m_panel, item);
    PanelTree{m_panel}.expand(item);
  }
}

void CVeranePanelSigListItem::RemoveSignature(const CVeraneSignature* signature) {
  const CVeranePanelSigItem* const entry = signature->GetPanelItem();
  if (!entry || entry->GetParent() != this) return;
  hostQuenViewUserInterface_PanelRemoveItem(m_panel, entry->GetQVPanelItem());
  RedrawHierarchy(m_panel, m_item);
}

void CVeranePanelSigListItem::RemoveChild(CVeranePanelItem* child) {
  for (i32 i = 0; const CVeraneSignature* clone = m_signatures.GetSig(i); ++i) {
    if (clone->GetPanelItem() != child) continue;
    m_signatures.Remove(clone);
    break;
  }
  CVeranePanelListItem::RemoveChild(child);
}

void* CVeranePanelBlankSigItem::place(std::shared_ptr<CVeraneSignature> clone) {
  m_signatures.AddUnsorted(std::move(clone));
  return hostQuenViewUserInterface_PanelNewItem(m_panel, kPanelLastChild, m_item);
}

void* CVeranePanelSignedSigListItem::place(std::shared_ptr<CVeraneSignature> clone) {
  const CVeraneSignature* const before = m_signatures.GetSig(m_signatures.Add(std::move(clone)) - 1);
  if (!before && !m_explanation)
    return hostQuenViewUserInterface_PanelNewItem(m_panel, kPanelFirstChild, m_item);
  void* const above =
      before ? before->GetPanelItem()->GetQVPanelItem() : PanelTree{m_panel}.firstChild(m_item);
  return hostQuenViewUserInterface_PanelNewItem(m_panel, kPanelAfter, above);
}
