// A command in a menu: an object that answers the host's questions about one of its menu items. An item
// stands in one menu only, so a command that several menus offer has an object in each.
#pragma once

#include <memory>
#include <type_traits>

#include "host/api/view.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/string_ids.h"

// A reference to a menu or an item of the host.
struct ReleaseMenu {
  void operator()(_t_QVMenu* menu) const { hostQuenView_MenuRelease(menu); }
  void operator()(_t_QVMenuItem* item) const { hostQuenView_MenuItemRelease(item); }
};
using HeldMenu = std::unique_ptr<_t_QVMenu, ReleaseMenu>;
using HeldMenuItem = std::unique_ptr<_t_QVMenuItem, ReleaseMenu>;

// Every rule is asked afresh whenever the item is shown or run.
class CVeraneMenuItem : public CVeraneBase {
 public:
  CVeraneMenuItem(const CVeraneMenuItem&) = delete;

  _t_QVMenuItem* GetHostItem() const { return m_item.get(); }

  virtual bool ComputeEnabled() { return false; }
  virtual bool ComputeMarked() { return false; }
  virtual bool ComputeVisible() { return true; }
  // Only called while it is enabled.
  virtual void Execute() {}

 protected:
  CVeraneMenuItem(StrIDS label, const char* name);

 private:
  HeldMenuItem m_item;
};

// One whose label can speak of several fields.
class CVeranePluralMenuItem : public CVeraneMenuItem {
 public:
  void SetPlural(bool isPlural);

 protected:
  CVeranePluralMenuItem(StrIDS singular, StrIDS plural, const char* name)
      : CVeraneMenuItem(singular, name), m_singular(singular), m_plural(plural) {}

 private:
  const StrIDS m_singular, m_plural;
  bool m_isPlural = false;
};

// Items that a separator belongs to, which shows while one of them does. It doesn't own them.
class CVeraneMenuItemGroup : public CVeraneBase {
 public:
  CVeraneMenuItemGroup() : CVeraneBase(true) {}

  // All places are empty afterwards.
  void SetGroupSize(u32 count) { m_children.assign(count, nullptr); }
  // Nothing happens outside the group.
  void SetChild(u32 index, CVeraneMenuItem* item);
  bool ComputeVisible() const;
  // For the separator's item, with the group as data.
  static HostBool SeparatorComputeVisibleProc(void* group);

 private:
  miVector<CVeraneMenuItem*> m_children;
};

// --- building menus ---

// Stands for a separator among the classes of a menu's items.
struct MenuSeparator;
void AppendSeparator(_t_QVMenu* menu);

// Owns the objects behind menus, and has to last as long as the host may show those.
class CVeraneMenuItems {
 public:
  template <class Item>
  _t_QVMenuItem* NewItem() {
    return m_items.emplace_back(std::make_unique<Item>())->GetHostItem();
  }
  // With new items of these classes.
  template <class... Items>
  HeldMenu NewMenu(StrIDS title, const char* name) {
    HeldMenu menu = newEmptyMenu(title, name);
    (append<Items>(menu.get()), ...);
    return menu;
  }

  static constexpr i32 kAtTheEnd = 9999;

 private:
  static HeldMenu newEmptyMenu(StrIDS title, const char* name);
  template <class Item>
  void append(_t_QVMenu* menu) {
    if constexpr (std::is_same_v<Item, MenuSeparator>) {
      AppendSeparator(menu);
    } else {
      hostQuenView_MenuAddMenuItem(menu, NewItem<Item>(), kAtTheEnd);
    }
  }

  miVector<std::unique_ptr<CVeraneMenuItem>> m_items;
};

// One of the plug-in's texts as menus take it.
struct MenuTitle {
  explicit MenuTitle(StrIDS id);
  char bytes[256] = {};
};
