// The user at the edges of the window: navigation panels, status icons, task buttons, preferences.
#include <algorithm>
#include <string_view>

#include "host/api/userinterface.h"
#include "host/test/driver.h"
#include "host/values/text.h"
#include "host/viewer/command.h"
#include "host/viewer/menu.h"
#include "host/viewer/noted.h"
#include "host/viewer/panel.h"
#include "host/viewer/records.h"

namespace {

using host::PanelItem;

// Nothing is asked about an item that has no object yet.
std::string textOf(_t_QVPanelRec* panel, PanelItem& item) {
  // The callbacks of the handler are optional: without getText the item counts as having no text.
  const auto getText = host::readRecord(panel->handler->items).getText;
  const char* bytes = getText && item.clientData ? getText(panel, &item, 0) : nullptr;
  _t_QSTextRec* text = hostQSExtra_TextFromPdfString(bytes);
  std::string line = host::utf8(text);
  // The line is a copy, so the text can go before it is returned.
  hostQSExtra_TextDestroy(text);
  // Keeps an item on one line of the tree; CR LF becomes two blanks. hostTest_PanelFind compares
  // this form too, so it must be given blanks in place of line breaks.
  std::replace_if(
      line.begin(), line.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
  return line;
}

// The style counts only if getStyle answers nonzero, and then only its lowest bit: 3 is
// emphasised, 2 is not.
bool isEmphasised(_t_QVPanelRec* panel, PanelItem& item) {
  const auto getStyle = host::readRecord(panel->handler->items).getStyle;
  i32 style = 0;
  return getStyle && item.clientData && getStyle(panel, &item, &style) && (style & 1);
}

// Drawn like every icon: a line in the log.
void drawIcon(_t_QVPanelRec* panel, PanelItem& item) {
  const _t_PanelItemCallbacks items = host::readRecord(panel->handler->items);
  // A handler without canShowIcon is taken to allow the icon; one without getIcon has none to
  // draw.
  if (!item.clientData || !items.getIcon || (items.canShowIcon && !items.canShowIcon(panel, &item))) return;
  _t_QVIconBundleRec6* icon = items.getIcon(panel, &item);
  if (icon) host::noteCall("draw", icon, items.getOffset ? items.getOffset(panel, &item) : 0);
}

// A selected, expanded item at level 1 gives two blanks, "-*", a blank and its text. Children of a
// collapsed item are left out, and their icons are not logged either. The root itself gets no
// line, as the walk starts with its children.
void addLines(_t_QVPanelRec* panel, PanelItem& parent, int level, std::string& lines) {
  for (const auto& child : parent.children) {
    drawIcon(panel, *child);
    lines += std::string(2 * level, ' ') + (child->isExpanded ? '-' : '+');
    if (child->isSelected) lines += '*';
    if (isEmphasised(panel, *child)) lines += '!';
    lines += ' ' + textOf(panel, *child) + '\n';
    if (child->isExpanded) addLines(panel, *child, level + 1, lines);
  }
}

// Tests a child, then everything below it, then the next sibling. Unlike addLines it also enters
// collapsed items. The pointer is borrowed: the item stays owned by its parent.
PanelItem* find(_t_QVPanelRec* panel, PanelItem& parent, std::string_view text) {
  for (const auto& child : parent.children) {
    if (textOf(panel, *child) == text) return child.get();
    if (PanelItem* found = find(panel, *child, text)) return found;
  }
  return nullptr;
}

// Asks the handler for the menu with 1 for the options menu and 0 for the context menu. No menu
// and a dismissed one both answer 0.
HostBool openMenu(_t_QVPanelRec* panel, u16 options) {
  const auto getMenu = host::readRecord(panel->handler).getMenu;
  _t_QVMenu* menu = getMenu ? getMenu(panel, options) : nullptr;
  if (!menu) return 0;
  // Keeps the menu until popUp has returned.
  const host::Held<_t_QVMenu> held = host::hold(menu);
  return host::popUp(menu) != nullptr;
}

}  // namespace

std::string hostTest_PanelTree(_t_QVPanelRec* panel) {
  std::string lines;
  if (panel) addLines(panel, panel->root, 0, lines);
  return lines;
}

void* hostTest_PanelFind(_t_QVPanelRec* panel, const char* text) {
  return panel ? find(panel, panel->root, text) : nullptr;
}

HostBool hostTest_PanelDo(_t_QVPanelRec* panel, void* item, const char* action) {
  if (!panel) return 0;
  const std::string_view wanted = action;
  if (wanted == "activate") {
    // This action goes by the item passed in; the others ignore it and work on the panel or its
    // selection.
    const auto activate = host::readRecord(panel->handler->items).action;
    if (!item || !activate) return 0;
    activate(panel, item);
    return 1;
  }
  if (wanted == "optionsMenu" || wanted == "contextMenu") return openMenu(panel, wanted == "optionsMenu");
  const auto selection = host::readRecord(panel->handler->selection);
  // The permission is asked before deleting, and the result is that of deleteSelection itself, so
  // a failed deletion also answers 0.
  if (wanted == "delete")
    return selection.canDelete && selection.canDelete(panel) && selection.deleteSelection &&
           selection.deleteSelection(panel);
  if (wanted == "properties") {
    // doProperties is not asked for a result: 1 means that it was called.
    if (!selection.canDoProperties || !selection.canDoProperties(panel) || !selection.doProperties) return 0;
    selection.doProperties(panel);
    return 1;
  }
  // A misspelt action throws, so that it can't be mistaken for a refusal, which answers 0.
  throw HostError{kErrBadParameter, "no such action of a panel"};
}

// Released from its owner, the cabinet belongs to the caller. An unknown command gives null.
_t_QSCabinet* hostTest_CommandProps(Atom command, _t_QVDoc* document) {
  _t_QVCommand* needed = host::needCommand(command);
  return needed ? host::commandProps(*needed, document).release() : nullptr;
}

i32 hostTest_RunCommand(Atom command, _t_QVDoc* document, i32 dialogType) {
  _t_QVCommand* needed = host::needCommand(command);
  if (!needed) return 0;
  // Stays with this function, which frees it once the command has run.
  const host::OwnCabinet params(hostQSExtra_CabNew());
  hostQSExtra_CabPutInt(params.get(), "DialogType", dialogType);
  return host::runCommand(*needed, document, params.get());
}
