// The test driver: a test starts the host, acts as its user and reads what happened.
//
// Queues are first in, first out. Scripts: host/test/script_driver.h. Dialogs: host/test/dialog_driver.h.
#pragma once

#include <functional>
#include <string>
#include <type_traits>
#include <vector>

#include "host/api/table.h"
#include "host/api/view_records.h"
#include "host/core/notifications.h"
#include "host/core/tables.h"

// --- start and end: each once a process -------------------------------------------------

// Loads the shared objects in this order and runs the start; 0 when one was refused. An empty name is the
// plug-in that is linked into the program itself.
HostBool hostTest_Start(std::vector<std::string> extensions);
void hostTest_End();

// Puts a procedure in the place of the host's own, behind what extensions put in front; null: the host's own
// again. Answers the one that stood there, so that a spy can call it. Works before the start too.
template <class Signature>
Callback<Signature> hostTest_Replace(const Operation<Signature>& operation,
                                     std::type_identity_t<Callback<Signature>> procedure) {
  return host::replaceOwn(operation, procedure).template as<Signature>();
}

// Offers a table, the optional ones too, at this version; 0 hides it, 0xFFFFFFFF: version not known.
void hostTest_SetTable(const char* name, u32 version, HostBool usable);
// Before the plug-in loads. The preferences live in (0, 2), the administrator's section in (1, 0).
void hostTest_SetFolder(i32 category, i32 folder, const char* path);
// While on, PrefSet… may write "FeatureLockdown".
void hostTest_AdminPrefs(HostBool on);
// Refused for this document while no grant holds.
void hostTest_RefusePermission(_t_PDDoc*, u32 object, u32 operation);

// --- documents ------------------------------------------------------------------------------

// Opens a file in a new active window. Incomplete goes with inBrowser: pages are still to be delivered.
_t_QVDoc* hostTest_OpenDoc(const char* path, HostBool inBrowser = 0, HostBool incomplete = 0);
void hostTest_SetActiveDoc(_t_QVDoc*);
// The next pages of an incomplete file arrive (1), fail (2) or are cancelled (3). After the last one the
// whole file is there.
void hostTest_Deliver(_t_QVDoc*, i32 pages, i8 status);
// Sends a notification that no operation here causes. Name the argument types when a literal has another one:
// hostTest_Notify<_t_PDDoc*, u8>(0x18, document, 4).
template <class... Arguments>
void hostTest_Notify(i32 number, Arguments... arguments) {
  host::notify<Arguments...>(number, arguments...);
}

// --- time ---------------------------------------------------------------------------------

// Each pass moves the idle clock by one tick and runs every idle procedure that is due once.
void hostTest_Idle(i32 passes);
// The user cancels the next long operation at this poll: 0 at the first.
void hostTest_CancelAfter(i32 polls);

// --- answers ------------------------------------------------------------------------------

// Of the next alert. Without one the last button shown is pressed.
void hostTest_QueueAlert(i32 button, HostBool tickBox = 0);
// Next file name, password or appearance name; null or an empty queue cancels.
void hostTest_QueueAnswer(const char* answer);

// --- menus, pages and tools ------------------------------------------------------------------

// Runs an item of the menu bar if it is visible and enabled now; 0 if not.
HostBool hostTest_ChooseMenuItem(const char* name);
// 1 visible + 2 enabled + 4 marked.
i32 hostTest_MenuItemState(const char* name);
// The items of any menu as they are now, hidden ones and separators too.
struct ListedMenuItem {
  std::string name, title;
  i32 state = 0;  // as above
};
std::vector<ListedMenuItem> hostTest_ListMenu(_t_QVMenu*);
// Choice in the next popup menu; null dismisses it.
void hostTest_QueueMenuChoice(const char* name);

// To the active tool; with the default tool to the signature widget at that point.
void hostTest_Click(_t_QVPageView*, i32 x, i32 y, i32 flags = 0, i32 clicks = 1);
void hostTest_RightClick(_t_QVPageView*, i32 x, i32 y);
// What the user drags out next.
void hostTest_QueueDrag(QVRect rect);
// Draws the page shown, with its signature widgets.
void hostTest_DrawPage(_t_QVPageView*);

// --- panels, commands and preferences --------------------------------------------------------

// One line for each visible item: two blanks a level; "-" expanded or "+" collapsed, "*" selected,
// "!" emphasised; a blank and the text in UTF-8. Icons shown are lines of the log.
std::string hostTest_PanelTree(_t_QVPanelRec*);
// The first item with this text, in tree order; null when there is none.
void* hostTest_PanelFind(_t_QVPanelRec*, const char* text);
// "activate"; on the selection "delete", "properties", "optionsMenu", "contextMenu". 0 when refused.
HostBool hostTest_PanelDo(_t_QVPanelRec*, void* item, const char* action);

// What a status or task button shows now; new cabinet.
_t_QSCabinet* hostTest_CommandProps(Atom command, _t_QVDoc*);
// SetParams with "DialogType", then Work.
i32 hostTest_RunCommand(Atom command, _t_QVDoc*, i32 dialogType);

// Opens the preferences dialog on a page, calls act, ends with OK or Cancel; 0 when a page refuses.
HostBool hostTest_RunPrefs(Atom panelId, std::function<void(_Opaque_KDMDialog*)> act, HostBool ok);

// --- what happened ------------------------------------------------------------------------------

// One line for each alert, icon drawn and call that is only noted, texts and arguments included.
std::vector<std::string>& hostTest_Log();
// Empties queues and log.
void hostTest_Reset();
