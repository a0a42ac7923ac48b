#include "host/viewer/menu.h"

#include <algorithm>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/extensions.h"
#include "host/core/provide.h"
#include "host/values/text.h"
#include "host/viewer/noted.h"
#include "host/viewer/user.h"

namespace host {
namespace {

// By age. Menus may outlive every other static object, so this list is never destroyed.
std::vector<_t_QVMenu*>& allMenus() {
  static auto& all = *new std::vector<_t_QVMenu*>;
  return all;
}

std::string orEmpty(const char* text) { return text ? text : ""; }

_t_QVMenuItem* newItem(std::string title, const char* name, _t_QVMenu* submenu, _t_QVIconBundleRec6* icon,
                       ExtID extension) {
  auto* item = new _t_QVMenuItem;
  item->title = std::move(title);
  item->name = orEmpty(name);
  item->submenu = Held<_t_QVMenu>(submenu);
  item->icon = icon;
  item->extension = extension;
  return item;
}

void addItem(_t_QVMenu* menu, _t_QVMenuItem* item, i32 position) {
  if (!menu || !item) return;
  const Held<_t_QVMenuItem> held(item);
  if (item->menu) item->menu->take(item);
  const auto end = i32(menu->items.size());
  menu->items.insert(menu->items.begin() + (position < 0 || position > end ? end : position), held);
  item->menu = menu;
}

i32 indexOf(_t_QVMenu* menu, _t_QVMenuItem* item) {
  return menu && item && item->menu == menu ? i32(menu->find(item) - menu->items.begin()) : -1;
}

_t_QVMenu* findMenu(const std::vector<Held<_t_QVMenu>>& menus, const std::string& name) {
  for (const auto& menu : menus) {
    if (menu->name == name) return menu.get();
    for (const auto& item : menu->items)
      if (item->submenu)
        if (_t_QVMenu* found = findMenu({item->submenu}, name)) return found;
  }
  return nullptr;
}

template <class Object>
Object* acquire(Object* object) {
  if (object) ++object->references;
  return object;
}

_t_QVMenu* newMenu(const char* title, const char* name, ExtID extension) {
  return new _t_QVMenu(orEmpty(title), orEmpty(name), extension);
}

_t_QVMenubar makeMenubar() {
  _t_QVMenubar bar;
  const auto add = [&](const char* title, const char* name, std::initializer_list<const char*> items) {
    Held<_t_QVMenu> menu = hold(newMenu(title, name, 0));
    for (const char* item : items) {
      const bool isSeparator = std::string(item).starts_with("end");
      addItem(menu.get(), hold(newItem(isSeparator ? "-" : item, item, nullptr, nullptr, 0)).get(), 9999);
    }
    bar.menus.push_back(menu);
  };
  add("&File", "File", {"Revert"});
  add("&Document", "Document", {"endDocCompareGroup", "endDocSignaturesGroup"});
  return bar;
}

// Shown and usable now, in this menu or one below it.
_t_QVMenuItem* findUsable(const _t_QVMenu& menu, const std::string& name) {
  for (const auto& item : std::vector(menu.items)) {
    if (!item->visible.answer(true) || !item->enabled.answer(true)) continue;
    if (item->name == name) return item.get();
    if (item->submenu)
      if (_t_QVMenuItem* found = findUsable(*item->submenu.get(), name)) return found;
  }
  return nullptr;
}

const Provided view{
    {hostQuenView_GetMenubar, [] { return &menubar(); }},
    {hostQuenView_MenubarAcquireMenuByName,
     [](_t_QVMenubar* bar, const char* name) -> _t_QVMenu* {
       return bar && name ? acquire(findMenu(bar->menus, name)) : nullptr;
     }},
    {hostQuenView_MenubarAcquireMenuItemByName,
     [](_t_QVMenubar* bar, const char* name) -> _t_QVMenuItem* {
       return bar && name ? acquire(findItem(bar->menus, name)) : nullptr;
     }},
    {hostQuenView_MenuNew, newMenu},
    {hostQuenView_MenuAcquire, acquire<_t_QVMenu>},
    {hostQuenView_MenuRelease, release<_t_QVMenu>},
    {hostQuenView_MenuAddMenuItem, addItem},
    {hostQuenView_MenuGetMenuItemIndex, indexOf},
    {hostQuenView_MenuItemNew,
     [](const char* title, const char* name, _t_QVMenu* submenu, u16, char, i16, _t_QVIconBundleRec6* icon,
        ExtID extension) { return newItem(orEmpty(title), name, submenu, icon, extension); }},
    {hostQuenView_MenuItemNewWithQSText,
     [](const _t_QSTextRec* title, const char* name, _t_QVMenu* submenu, u16, char, i16,
        _t_QVIconBundleRec6* icon,
        ExtID extension) { return newItem(utf8(title), name, submenu, icon, extension); }},
    {hostQuenView_MenuItemAcquire, acquire<_t_QVMenuItem>},
    {hostQuenView_MenuItemRelease, release<_t_QVMenuItem>},
    {hostQuenView_MenuItemSetTitle,
     [](_t_QVMenuItem* item, const char* title) {
       if (item) item->title = orEmpty(title);
     }},
    {hostQuenView_MenuItemSetExecuteProc,
     [](_t_QVMenuItem* item, Callback<void(void*)> procedure, void* data) {
       if (item) item->execute = procedure, item->executeData = data;
     }},
    {hostQuenView_MenuItemSetComputeEnabledProc,
     [](_t_QVMenuItem* item, Callback<HostBool(void*)> procedure, void* data) {
       if (item) item->enabled = {procedure, data};
     }},
    {hostQuenView_MenuItemSetComputeMarkedProc,
     [](_t_QVMenuItem* item, Callback<HostBool(void*)> procedure, void* data) {
       if (item) item->marked = {procedure, data};
     }},
    {hostQuenView_MenuItemSetComputeVisibleProc,
     [](_t_QVMenuItem* item, Callback<HostBool(void*)> procedure, void* data) {
       if (item) item->visible = {procedure, data};
     }},
    {hostQuenView_MenuItemExecute, [](_t_QVMenuItem* item) { executeItem(item); }}};

const Provided userInterface{
    {hostQuenViewUserInterface_MenuAcquireByName,
     [](const char* name) -> _t_QVMenu* {
       if (!name) return nullptr;
       if (_t_QVMenu* menu = findMenu(menubar().menus, name)) return acquire(menu);
       for (_t_QVMenu* menu : allMenus())
         if (menu->name == name) return acquire(menu);
       return nullptr;
     }},
    {hostQuenViewUserInterface_MenuItemSetIcon, [](_t_QVMenuItem* item, _t_QVIconBundleRec6* icon) {
       if (item) item->icon = icon;
     }}};

// Items whose procedures have gone leave their menus, as do those that only open a menu of that extension.
const WhenExtensionGone whenGone([](const Extension& extension) {
  for (_t_QVMenu* menu : std::vector(allMenus())) {
    for (const auto& item : std::vector(menu->items)) {
      const bool opensItsMenu = item->submenu && item->submenu->extension == extension.id;
      if (item->extension == extension.id || opensItsMenu) menu->take(item.get());
    }
  }
});

}  // namespace

_t_QVMenubar& menubar() {
  static auto& bar = *new _t_QVMenubar(makeMenubar());
  return bar;
}

_t_QVMenuItem* findItem(const std::vector<Held<_t_QVMenu>>& menus, const std::string& name) {
  for (const auto& menu : menus) {
    for (const auto& item : menu->items) {
      if (item->name == name) return item.get();
      if (item->submenu)
        if (_t_QVMenuItem* found = findItem({item->submenu}, name)) return found;
    }
  }
  return nullptr;
}

_t_QVMenuItem* popUp(_t_QVMenu* menu) {
  const Held<_t_QVMenu> shown(menu);
  const std::optional<std::string> choice = next(user().menuChoices).value_or(std::nullopt);
  noteCall("popup", menu->name.c_str(), choice ? choice->c_str() : nullptr);
  _t_QVMenuItem* item = choice ? findUsable(*menu, *choice) : nullptr;
  if (item) executeItem(item);
  return item;
}

bool executeItem(_t_QVMenuItem* item) {
  const Held<_t_QVMenuItem> held(item);
  if (!item || !item->enabled.answer(true)) return false;
  if (item->execute) item->execute(item->executeData);
  return true;
}

}  // namespace host

_t_QVMenu::_t_QVMenu(std::string title, std::string name, ExtID extension)
    : title(std::move(title)), name(std::move(name)), extension(extension) {
  host::allMenus().push_back(this);
}

_t_QVMenu::~_t_QVMenu() {
  std::erase(host::allMenus(), this);
  for (const auto& item : items) item->menu = nullptr;
}

std::vector<host::Held<_t_QVMenuItem>>::iterator _t_QVMenu::find(_t_QVMenuItem* item) {
  return std::find_if(items.begin(), items.end(), [&](const auto& one) { return one.get() == item; });
}

void _t_QVMenu::take(_t_QVMenuItem* item) {
  const auto place = find(item);
  if (place == items.end()) return;
  const host::Held<_t_QVMenuItem> held = *place;
  items.erase(place);
  item->menu = nullptr;
}
