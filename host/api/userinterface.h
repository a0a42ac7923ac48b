// "QuenViewUserInterface": localised strings, preferences that are written, the document status, icons and
// the navigation panels. Below version 0x60000 no status icons are drawn on pages.
#pragma once

#include "host/api/table.h"
#include "host/api/view_records.h"

HOST_TABLE(QuenViewUserInterface, "QuenViewUserInterface", 0x60000, gQuenViewUserInterfaceHFT,
           gQuenViewUserInterfaceVersion);

// --- strings --------------------------------------------------------------------

// The text of a tag that begins "$$$": added ones first, then the string dictionaries of the module now set
// for the plug-in, then of the plug-in itself. Unknown: empty.
HOST_OPERATION(QuenViewUserInterface, 1, GetZString,
               void(void* accessRef, const char* tag, _t_QSTextRec* out));
// "$$$key=text", split at the first '='. Replaces an earlier text for all later look-ups.
HOST_OPERATION(QuenViewUserInterface, 2, AddZString, void(void* accessRef, const char* entry));
// What `atof` expects in the process locale.
HOST_OPERATION(QuenViewUserInterface, 3, GetDecimalSeparator, char());
// Shows nothing, fills the text. Fonts that may not be embedded: 13 one, 15 one symbolic, 17 several, 19
// several with a symbolic one.
HOST_OPERATION(QuenViewUserInterface, 4, ShowBuiltInMessage, void(_t_QSTextRec* out, i32 number));
// First installed font, or null.
HOST_OPERATION(QuenViewUserInterface, 5, GetFontForText, _t_PDSysFont*(const _t_QSTextRec*, Atom context));

// --- preferences that are written: in memory at once, on disk at the next flush ------------
// "FeatureLockdown" is the administrator's section: writes to it are ignored.

HOST_OPERATION(QuenViewUserInterface, 6, PrefSetBool,
               void(const char* section, const char* key, HostBool value));
HOST_OPERATION(QuenViewUserInterface, 7, PrefSetInt32, void(const char* section, const char* key, i32 value));
HOST_OPERATION(QuenViewUserInterface, 8, PrefSetAtom, void(const char* section, const char* key, Atom value));
HOST_OPERATION(QuenViewUserInterface, 9, PrefSetDouble,
               void(const char* section, const char* key, double value));
HOST_OPERATION(QuenViewUserInterface, 10, PrefSetString,
               void(const char* section, const char* key, const char* value));
HOST_OPERATION(QuenViewUserInterface, 11, PrefSetText,
               void(const char* section, const char* key, const _t_QSTextRec* value));
// Takes the cabinet over; null removes the key.
HOST_OPERATION(QuenViewUserInterface, 12, PrefSetCab,
               void(const char* section, const char* key, _t_QSCabinet* value));
HOST_OPERATION(QuenViewUserInterface, 13, PrefSetPath,
               void(const char* section, const char* key, _t_QSFileSysRec*, _t_QSPathNameRec*));
HOST_OPERATION(QuenViewUserInterface, 14, PrefFlushSection, void(const char* section));
// A page of the preferences dialog, kept by address. In each run: load when first shown, show, hide; on OK
// validate, then saveData, of the pages loaded; dispose of them at the end.
HOST_OPERATION(QuenViewUserInterface, 15, RegisterPrefsPanel, void(const _t_PrefsPanelRec*));
HOST_OPERATION(QuenViewUserInterface, 16, UnregisterPrefsPanel, void(const _t_PrefsPanelRec*));

// --- documents ---------------------------------------------------------------------

// Only notes that the status is out of date: the status commands are asked when it is next read.
HOST_OPERATION(QuenViewUserInterface, 17, DocRefreshStatus, void(_t_QVDoc*, HostBool showDialog));
// Whether a refresh of the document had showDialog set.
HOST_OPERATION(QuenViewUserInterface, 18, DocStatusAlreadyHandled, HostBool(_t_QVDoc*));
// The standard procedure for document-open operations: asks for the password; 0 refused.
HOST_OPERATION(QuenViewUserInterface, 19, AuthorizeDocProcWithData, HostBool(_t_PDDoc*, void* data));
// A named file in the user's folder, 1 when found; the path is the caller's.
HOST_OPERATION(QuenViewUserInterface, 20, GetUserDataFilePath,
               HostBool(i32 folder, const _t_QSTextRec* name, _t_QSFileSysRec** fs, _t_QSPathNameRec** path));
// Around each modeless dialog window; never raise, also without a document.
HOST_OPERATION(QuenViewUserInterface, 21, DocAttachModelessWindow, void(_t_QVWindow*, _t_QVDoc*));
HOST_OPERATION(QuenViewUserInterface, 22, DocDetachModelessWindow, void(_t_QVDoc*));
// Around acquiring the dialog suites.
HOST_OPERATION(QuenViewUserInterface, 23, BeginDialogSupportInit, void());
HOST_OPERATION(QuenViewUserInterface, 24, FinishDialogSupportInit, void());
// The name comes from the document: it is noted, nothing is ever fetched, loaded or run.
HOST_OPERATION(QuenViewUserInterface, 25, DownloadMissingPlugIn,
               void(_t_QVDoc*, const char* empty, Atom requester, const char* filterName));
// 80 traditional, 81 simplified Chinese, 82 Korean, 83 Japanese. Only noted.
HOST_OPERATION(QuenViewUserInterface, 26, DownloadMissingResource,
               void(_t_PDDoc*, i32 code, const char* empty));

// --- icons, menus, colours ------------------------------------------------------------

// At a device point.
HOST_OPERATION(QuenViewUserInterface, 27, PageViewDrawIcon,
               void(_t_QVPageView*, _t_QVIconBundleRec6*, i32 left, i32 top, i32 one));
HOST_OPERATION(QuenViewUserInterface, 28, IconDrawInRect,
               void(_t_QVIconBundleRec6*, const _t_QSRect*, void* port, i32 mode));
// To be read through its handler; null when there is no image.
HOST_OPERATION(QuenViewUserInterface, 29, IconGetImageData, _t_QVIconBundleRec6*(_t_QVIconBundleRec6*));
// New reference or null: the menu bar first, then all other menus by age.
HOST_OPERATION(QuenViewUserInterface, 30, MenuAcquireByName, _t_QVMenu*(const char* name));
// The bundle stays the caller's.
HOST_OPERATION(QuenViewUserInterface, 31, MenuItemSetIcon, void(_t_QVMenuItem*, _t_QVIconBundleRec6*));
// Makes a dialog item a colour picker; null allowed.
HOST_OPERATION(QuenViewUserInterface, 32, ColorPickerNew, void*(ColorPickerParams*));
// The colour given, until a press of the item takes another one.
HOST_OPERATION(QuenViewUserInterface, 33, ColorPickerGetColor, void(void* picker, _t_PDColorValueRec* out));

// --- navigation panels: one for each window and handler, a tree of items -------------------
// Each item has one client-data pointer. State kinds: 0 selection, 1 expansion.

// Kept by address with the two records it names; every window opened from then on gets the panel.
HOST_OPERATION(QuenViewUserInterface, 34, RegisterPanelHandler, void(const _t_PanelHandlerRec*));
// Null when the document has none of this name.
HOST_OPERATION(QuenViewUserInterface, 35, DocGetPanel, _t_QVPanelRec*(_t_QVDoc*, const char* panelName));
HOST_OPERATION(QuenViewUserInterface, 36, PanelGetQVDoc, _t_QVDoc*(_t_QVPanelRec*));
HOST_OPERATION(QuenViewUserInterface, 37, PanelSetOption, void(_t_QVPanelRec*, i32 option));
// A nestable pair; only drawing waits.
HOST_OPERATION(QuenViewUserInterface, 38, PanelBeginUpdate, void(_t_QVPanelRec*));
HOST_OPERATION(QuenViewUserInterface, 39, PanelEndUpdate, void(_t_QVPanelRec*));
// Relation 0 first child, 1 last child, 2 sibling before, 3 sibling after; null: top level. Collapsed,
// unselected, without client data; nothing is asked about it before it has some.
HOST_OPERATION(QuenViewUserInterface, 40, PanelNewItem, void*(_t_QVPanelRec*, i32 relation, void* related));
HOST_OPERATION(QuenViewUserInterface, 41, PanelItemGetClientData, void*(_t_QVPanelRec*, void* item));
HOST_OPERATION(QuenViewUserInterface, 42, PanelItemSetClientData,
               void(_t_QVPanelRec*, void* item, void* object));
// Low 16 bits non-zero: selected, expanded.
HOST_OPERATION(QuenViewUserInterface, 43, PanelItemGetState, i32(_t_QVPanelRec*, void* item, i32 kind));
// Calls stateChanged before it returns, every time.
HOST_OPERATION(QuenViewUserInterface, 44, PanelItemSetState,
               void(_t_QVPanelRec*, void* item, i32 kind, i32 value));
// With all below it. Calls freeItem for each before it returns, children first.
HOST_OPERATION(QuenViewUserInterface, 45, PanelRemoveItem, void(_t_QVPanelRec*, void* item));
// 0 first child (item null: first top-level item), 3 next sibling; or null.
HOST_OPERATION(QuenViewUserInterface, 46, PanelGetRelatedItem,
               void*(_t_QVPanelRec*, i32 relation, void* item));
// Direct children in order; 0 stops. The procedure may change what is below the item it got.
HOST_OPERATION(QuenViewUserInterface, 47, PanelEnumItems,
               void(_t_QVPanelRec*, void* item,
                    Callback<HostBool(_t_QVPanelRec*, void* item, void* data)> procedure, void* data));
// (null, 0, 0): the number selected; (&item, 1, i): stores number i, in tree order.
HOST_OPERATION(QuenViewUserInterface, 48, PanelGetSelection,
               i32(_t_QVPanelRec*, void** items, i32 max, i32 first));
// Null: the top level.
HOST_OPERATION(QuenViewUserInterface, 49, PanelInvalidateItem, void(_t_QVPanelRec*, void* item));
