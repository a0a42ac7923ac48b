// The object behind an item of the signatures panel, which answers the host's questions about it. An object
// belongs to its parent, one of the top level to its item; either way it dies when the host frees the item.
#pragma once

#include <memory>

#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"
#include "plugin/ui/panel/tree.h"

class CVeranePanelItem : public CVeraneBase {
 public:
  // What an icon takes, and what a line moves to the right to stand below another one.
  static constexpr i32 kIndent = 16;

  CVeranePanelItem(const CVeranePanelItem&) = delete;

  // Null for an item without an object.
  static CVeranePanelItem* Of(_t_QVPanelRec* panel, void* item);
  void AttachTo(_t_QVPanelRec* panel, void* item);

  // --- how it looks ---

  // PDF text, which stays the object's until it is asked again.
  virtual const char* GetString() { return m_text.get() ? m_text.get() : ""; }
  virtual _t_QVIconBundleRec6* GetIcon() { return nullptr; }
  bool CanShowIcon() { return GetIcon(); }
  // False when it has nothing to add to the host's style.
  bool GetStyle(i32* style);
  i32 GetItemOffset();

  // --- what the user does with it ---

  virtual void SetSelected(bool) {}
  // A double click.
  virtual void ItemAction() {}
  virtual bool CanDelete() { return false; }
  // Deletes what it stands for, and with that the object itself.
  virtual void Delete() {}
  virtual bool CanDoProperties() { return false; }
  virtual void DoProperties() {}

  // --- the tree ---

  CVeranePanelItem* GetParent() const { return m_parent; }
  i32 GetNumChildren() const { return static_cast<i32>(m_children.size()); }
  // Null outside.
  virtual CVeranePanelItem* GetChild(i32 index) const;
  // Makes a child, which has no item of the host yet.
  template <class Child, class... Arguments>
  Child* AddChild(Arguments&&... arguments) {
    auto child = std::make_unique<Child>(this, std::forward<Arguments>(arguments)...);
    return static_cast<Child*>(m_children.emplace_back(std::move(child)).get());
  }
  // Destroys it.
  virtual void RemoveChild(CVeranePanelItem* child);

  // Gives the children items below this object's own.
  void CreateChildren(_t_QVPanelRec* panel, void* item) const;
  // Gives the object an item, the last below the parent's, with all its children hidden in it.
  void CreateTreeViewItem(_t_QVPanelRec* panel, void* parentItem);
  // The signature that it tells of has a new status; the item is the object's own.
  virtual void UpdateStatus(_t_QVPanelRec*, void*) {}

 protected:
  CVeranePanelItem(CVeranePanelItem* parent, i32 offset)
      : CVeraneBase(true), m_parent(parent), m_offset(offset) {}

  virtual bool IsEmphasised() { return false; }
  // What GetString answers from now on. Null is empty.
  virtual void SetText(const _t_QSTextRec* text) { m_text = CQSText(text).getStringCopy(nullptr); }
  // With their items.
  void DestroyChildren(_t_QVPanelRec* panel, void* item);

 private:
  CVeranePanelItem* const m_parent;
  const i32 m_offset;
  HostBlock<char> m_text;
  miVector<std::unique_ptr<CVeranePanelItem>> m_children;
};

// Those of the selected items, in their order; null for an item without one.
miVector<CVeranePanelItem*> selectedObjects(_t_QVPanelRec* panel);

// For the host's walk over the items below one: each object hears of the new status.
HostBool UpdateStatusEnumProc(_t_QVPanelRec* panel, void* item, void*);
