// The host's tree of a navigation panel, whose items are handles that carry one object each.
#pragma once

#include "host/api/userinterface.h"
#include "plugin/foundation/base/guard.h"

// Of an item to another one; the other one is null for the top level.
enum PanelRelation : i32 { kPanelFirstChild = 0, kPanelLastChild = 1, kPanelBefore = 2, kPanelAfter = 3 };
enum QVPanelItemState : i32 { kPanelSelection = 0, kPanelExpansion = 1 };

// Looks at a panel and owns nothing. Null is the top level where an item is asked for, and none in an answer.
struct PanelTree {
  using Node = void*;

  Node firstChild(Node item) const {
    return hostQuenViewUserInterface_PanelGetRelatedItem(panel, kPanelFirstChild, item);
  }
  Node nextSibling(Node item) const {
    return hostQuenViewUserInterface_PanelGetRelatedItem(panel, kPanelAfter, item);
  }
  void invalidate(Node item) const { hostQuenViewUserInterface_PanelInvalidateItem(panel, item); }
  void expand(Node item, bool isOpen = true) const {
    hostQuenViewUserInterface_PanelItemSetState(panel, item, kPanelExpansion, isOpen);
  }
  // Their objects are destroyed before this returns.
  void removeChildren(Node item) const {
    while (Node child = firstChild(item)) hostQuenViewUserInterface_PanelRemoveItem(panel, child);
  }

  _t_QVPanelRec* panel;
};

// Has a node drawn anew, after all that is below it. For a panel, and any tree view that is walked like one.
template <class Tree>
void RedrawHierarchy(const Tree& tree, typename Tree::Node node) {
  for (auto child = tree.firstChild(node); child; child = tree.nextSibling(child))
    RedrawHierarchy(tree, child);
  tree.invalidate(node);
}
inline void RedrawHierarchy(_t_QVPanelRec* panel, void* item) { RedrawHierarchy(PanelTree{panel}, item); }

// The panel is drawn once, when all changes are made.
class PanelUpdate {
 public:
  explicit PanelUpdate(_t_QVPanelRec* panel) : m_panel(panel) {
    hostQuenViewUserInterface_PanelBeginUpdate(panel);
  }
  PanelUpdate(const PanelUpdate&) = delete;
  ~PanelUpdate() {
    guard([&] { hostQuenViewUserInterface_PanelEndUpdate(m_panel); }, swallow);
  }

 private:
  _t_QVPanelRec* m_panel;
};
