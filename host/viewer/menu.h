// Menus and their items. A menu holds its items, an item its submenu; plug-ins hold references of their own.
#pragma once

#include <string>
#include <vector>

#include "host/api/view_records.h"
#include "host/viewer/counted.h"

struct _t_QVMenuItem;

struct _t_QVMenu : host::Counted {
  std::string title, name;
  ExtID extension = 0;
  std::vector<host::Held<_t_QVMenuItem>> items;

  _t_QVMenu(std::string title, std::string name, ExtID extension);
  ~_t_QVMenu();
  _t_QVMenu(const _t_QVMenu&) = delete;
  _t_QVMenu& operator=(const _t_QVMenu&) = delete;

  std::vector<host::Held<_t_QVMenuItem>>::iterator find(_t_QVMenuItem* item);
  void take(_t_QVMenuItem* item);  // out of the menu
};

struct _t_QVMenuItem : host::Counted {
  // Asked afresh each time.
  struct Question {
    Callback<HostBool(void* data)> procedure;
    void* data = nullptr;
    bool answer(bool otherwise) const { return procedure ? procedure(data) != 0 : otherwise; }
  };

  std::string title, name;
  host::Held<_t_QVMenu> submenu;
  _t_QVMenu* menu = nullptr;  // that it stands in
  _t_QVIconBundleRec6* icon = nullptr;
  ExtID extension = 0;
  Callback<void(void* data)> execute;
  void* executeData = nullptr;
  Question enabled, marked, visible;
};

struct _t_QVMenubar {
  std::vector<host::Held<_t_QVMenu>> menus;
};

namespace host {

_t_QVMenubar& menubar();

// The first item of this name in the menus and their submenus; null when there is none.
_t_QVMenuItem* findItem(const std::vector<Held<_t_QVMenu>>& menus, const std::string& name);

// Runs the item that the user chooses in this menu; null when it is dismissed.
_t_QVMenuItem* popUp(_t_QVMenu* menu);

// False, and nothing happens, when the item is disabled.
bool executeItem(_t_QVMenuItem* item);

}  // namespace host
