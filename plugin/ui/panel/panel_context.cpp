#include "plugin/ui/panel/panel_context.h"

void CVeranePanelContext::SetPanel(_t_QVPanelRec* panel) {
  RemoveAllItems();
  m_panel = panel;
}

// --- making ---

// Opening an item gives its children theirs.
template <class Object, class... Arguments>
Object* CVeranePanelContext::create(void*& item, PanelRelation relation, void* related,
                                    Arguments... arguments) {
  if (Object* existing = objectOf<Object>(item)) return existing;
  if (!item) item = hostQuenViewUserInterface_PanelNewItem(m_panel, relation, related);
  Object* const object = new Object(arguments..., m_panel, item);
  object->AttachTo(m_panel, item);
  PanelTree{m_panel}.expand(item);
  RedrawHierarchy(m_panel, nullptr);
  return object;
}

void CVeranePanelContext::CreateDocAuthSigItem(CVeraneSignature* signature) {
  create<CVeranePanelCertifiedDocItem>(m_author, kPanelFirstChild, nullptr, signature);
}

CVeranePanelSigListItem* CVeranePanelContext::CreateBlankSigListItem() {
  return create<CVeranePanelBlankSigItem>(m_blankList, m_author ? kPanelAfter : kPanelFirstChild, m_author);
}

CVeranePanelSigListItem* CVeranePanelContext::CreateSignedSigListItem() {
  return create<CVeranePanelSignedSigListItem>(m_signedList, m_dataList ? kPanelBefore : kPanelLastChild,
                                               m_dataList);
}

CVeranePanelDataSigListItem* CVeranePanelContext::CreateDataSigListItem() {
  return create<CVeranePanelDataSigListItem>(m_dataList, kPanelLastChild, nullptr);
}

// --- removing ---

void CVeranePanelContext::remove(void*& item) {
  if (item) hostQuenViewUserInterface_PanelRemoveItem(m_panel, std::exchange(item, nullptr));
}

void CVeranePanelContext::RemoveSignedSigListItem() {
  if (!m_signedList) return;
  remove(m_signedList);
  RedrawHierarchy(m_panel, nullptr);
}

void CVeranePanelContext::RemoveAllItems() {
  RemoveBlankSigListItem();
  RemoveDocAuthSigItem();
  RemoveSignedSigListItem();
  RemoveDataSigListItem();
}
