#include "plugin/ui/panel/panel_item.h"

#include <algorithm>

CVeranePanelItem* CVeranePanelItem::Of(_t_QVPanelRec* panel, void* item) {
  return static_cast<CVeranePanelItem*>(hostQuenViewUserInterface_PanelItemGetClientData(panel, item));
}

void CVeranePanelItem::AttachTo(_t_QVPanelRec* panel, void* item) {
  hostQuenViewUserInterface_PanelItemSetClientData(panel, item, this);
}

// --- how it looks ---

bool CVeranePanelItem::GetStyle(i32* style) {
  constexpr i32 kEmphasised = 1;
  if (!IsEmphasised()) return false;
  *style |= kEmphasised;
  return true;
}

i32 CVeranePanelItem::GetItemOffset() {
  if (!m_parent) return m_offset;
  return m_parent->GetItemOffset() + m_offset + (m_parent->GetIcon() || GetIcon() ? kIndent : 0);
}

// --- the tree ---

CVeranePanelItem* CVeranePanelItem::GetChild(i32 index) const {
  return index >= 0 && index < GetNumChildren() ? m_children[static_cast<size_t>(index)].get() : nullptr;
}

void CVeranePanelItem::RemoveChild(CVeranePanelItem* child) {
  const auto found = std::ranges::find(m_children, child, &std::unique_ptr<CVeranePanelItem>::get);
  if (found == m_children.end()) return;
  const std::unique_ptr<CVeranePanelItem> removed = std::move(*found);
  m_children.erase(found);
}

void CVeranePanelItem::DestroyChildren(_t_QVPanelRec* panel, void* item) {
  PanelTree{panel}.removeChildren(item);
  m_children.clear();
}

void CVeranePanelItem::CreateChildren(_t_QVPanelRec* panel, void* item) const {
  for (i32 i = 0; i < GetNumChildren(); ++i) {
    if (CVeranePanelItem* child = GetChild(i)) child->CreateTreeViewItem(panel, item);
  }
}

void CVeranePanelItem::CreateTreeViewItem(_t_QVPanelRec* panel, void* parentItem) {
  void* const item = hostQuenViewUserInterface_PanelNewItem(panel, kPanelLastChild, parentItem);
  AttachTo(panel, item);
  if (GetNumChildren() == 0) return;
  CreateChildren(panel, item);
  // The host learns that an item has children when it is opened.
  const PanelTree tree{panel};
  tree.expand(item);
  tree.expand(item, false);
}

miVector<CVeranePanelItem*> selectedObjects(_t_QVPanelRec* panel) {
  miVector<CVeranePanelItem*> objects;
  const i32 count = hostQuenViewUserInterface_PanelGetSelection(panel, nullptr, 0, 0);
  for (i32 i = 0; i < count; ++i) {
    void* item = nullptr;
    hostQuenViewUserInterface_PanelGetSelection(panel, &item, 1, i);
    objects.push_back(CVeranePanelItem::Of(panel, item));
  }
  return objects;
}

HostBool UpdateStatusEnumProc(_t_QVPanelRec* panel, void* item, void*) {
  if (CVeranePanelItem* object = CVeranePanelItem::Of(panel, item)) object->UpdateStatus(panel, item);
  return 1;
}
