// What stands at the top level of one document's panel, always in this order: the author's signature, the
// unsigned fields, the signed ones, the data signatures. A list is only there while it has entries.
#pragma once

#include "plugin/core/verane_base.h"
#include "plugin/ui/panel/certified_items.h"
#include "plugin/ui/panel/data_signature_items.h"
#include "plugin/ui/panel/signature_lists.h"

// Keeps handles only: the objects belong to their items.
class CVeranePanelContext : public CVeraneBase {
 public:
  CVeranePanelContext(CVeraneDocument* document, _t_QVPanelRec* panel)
      : CVeraneBase(true), m_document(document), m_panel(panel) {}

  CVeraneDocument* GetDoc() const { return m_document; }
  _t_QVPanelRec* GetPanel() const { return m_panel; }
  // Leaves nothing behind in the panel before.
  void SetPanel(_t_QVPanelRec* panel);

  // Null when it isn't there.
  CVeranePanelCertifiedDocItem* GetDocAuthSigItem() const {
    return objectOf<CVeranePanelCertifiedDocItem>(m_author);
  }
  CVeranePanelSigListItem* GetBlankSigListItem() const {
    return objectOf<CVeranePanelSigListItem>(m_blankList);
  }
  CVeranePanelSigListItem* GetSignedSigListItem() const {
    return objectOf<CVeranePanelSigListItem>(m_signedList);
  }
  CVeranePanelDataSigListItem* GetDataSigListItem() const {
    return objectOf<CVeranePanelDataSigListItem>(m_dataList);
  }

  // All are open from the start. A list that is there already stays as it is.
  void CreateDocAuthSigItem(CVeraneSignature* signature);
  CVeranePanelSigListItem* CreateBlankSigListItem();
  CVeranePanelSigListItem* CreateSignedSigListItem();
  CVeranePanelDataSigListItem* CreateDataSigListItem();

  // Nothing happens when it isn't there.
  void RemoveDocAuthSigItem() { remove(m_author); }
  void RemoveBlankSigListItem() { remove(m_blankList); }
  void RemoveSignedSigListItem();
  void RemoveDataSigListItem() { remove(m_dataList); }
  void RemoveAllItems();

 private:
  template <class Object>
  Object* objectOf(void* item) const {
    return item ? static_cast<Object*>(CVeranePanelItem::Of(m_panel, item)) : nullptr;
  }
  template <class Object, class... Arguments>
  Object* create(void*& item, PanelRelation relation, void* related, Arguments... arguments);
  void remove(void*& item);

  CVeraneDocument* const m_document;
  _t_QVPanelRec* m_panel;
  void *m_author = nullptr, *m_blankList = nullptr, *m_signedList = nullptr, *m_dataList = nullptr;
};
