#include "plugin/ui/menus/menu_item.h"

#include <algorithm>

#include "plugin/core/call_from_outside.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/platform/strings_resource.h"

namespace {

HeldMenuItem newHostItem(const char* title, const char* name) {
  return HeldMenuItem(hostQuenView_MenuItemNew(title, name, nullptr, 0, 0, 0, nullptr, gExtensionID));
}

template <bool (CVeraneMenuItem::*rule)()>
HostBool ask(void* item) {
  return (static_cast<CVeraneMenuItem*>(item)->*rule)();
}

void execute(void* item) { static_cast<CVeraneMenuItem*>(item)->Execute(); }

}  // namespace

MenuTitle::MenuTitle(StrIDS id) { mdGetString(id, bytes, sizeof bytes); }

CVeraneMenuItem::CVeraneMenuItem(StrIDS label, const char* name)
    : CVeraneBase(false), m_item(newHostItem(MenuTitle(label).bytes, name)) {
  hostQuenView_MenuItemSetComputeEnabledProc(m_item.get(), ask<&CVeraneMenuItem::ComputeEnabled>, this);
  hostQuenView_MenuItemSetComputeMarkedProc(m_item.get(), ask<&CVeraneMenuItem::ComputeMarked>, this);
  hostQuenView_MenuItemSetComputeVisibleProc(m_item.get(), ask<&CVeraneMenuItem::ComputeVisible>, this);
  hostQuenView_MenuItemSetExecuteProc(m_item.get(), fromOutside<execute>, this);
}

void CVeranePluralMenuItem::SetPlural(bool isPlural) {
  if (isPlural == m_isPlural) return;
  hostQuenView_MenuItemSetTitle(GetHostItem(), MenuTitle(isPlural ? m_plural : m_singular).bytes);
  m_isPlural = isPlural;
}

// --- groups ---

void CVeraneMenuItemGroup::SetChild(u32 index, CVeraneMenuItem* item) {
  if (index < m_children.size()) m_children[index] = item;
}

bool CVeraneMenuItemGroup::ComputeVisible() const {
  return std::ranges::any_of(m_children,
                             [](CVeraneMenuItem* item) { return item && item->ComputeVisible(); });
}

HostBool CVeraneMenuItemGroup::SeparatorComputeVisibleProc(void* group) {
  return static_cast<CVeraneMenuItemGroup*>(group)->ComputeVisible();
}

// --- building menus ---

void AppendSeparator(_t_QVMenu* menu) {
  hostQuenView_MenuAddMenuItem(menu, newHostItem("-", "Separator").get(), CVeraneMenuItems::kAtTheEnd);
}

HeldMenu CVeraneMenuItems::newEmptyMenu(StrIDS title, const char* name) {
  return HeldMenu(hostQuenView_MenuNew(MenuTitle(title).bytes, name, gExtensionID));
}
