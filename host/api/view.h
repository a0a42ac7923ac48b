// "QuenView": documents in windows, page views, tools, menus, commands, notifications, alerts, files and
// folders, preferences that are read. Required, also without a user interface.
//
// Null handles are accepted everywhere: nothing happens; the answer is null, 0 or false. Byte strings are
// UTF-8. Texts, titles, names and values passed in are copied, unless said otherwise. Device coordinates are
// pixels, y downward, from the upper left corner of the page shown; scrolling does not change them.
#pragma once

#include "host/api/table.h"
#include "host/api/view_records.h"

HOST_TABLE(QuenView, "QuenView", 0x70000, gQuenViewHFT, gQuenViewVersion);

// --- viewer documents -----------------------------------------------------------

// Null when none.
HOST_OPERATION(QuenView, 1, GetActiveDoc, _t_QVDoc*());
// In order of opening; 0 from the procedure stops.
HOST_OPERATION(QuenView, 2, EnumDocs, void(Callback<HostBool(_t_QVDoc*, void* data)> procedure, void* data));
// Null for a document without a window.
HOST_OPERATION(QuenView, 3, DocFromPDDoc, _t_QVDoc*(_t_PDDoc*));
// No new reference; still answers in notification 8.
HOST_OPERATION(QuenView, 4, DocGetPDDoc, _t_PDDoc*(_t_QVDoc*));
HOST_OPERATION(QuenView, 5, DocGetWindow, _t_QVWindow*(_t_QVDoc*));
// The current page view, host-owned; null when none.
HOST_OPERATION(QuenView, 6, DocGetPageView, _t_QVPageView*(_t_QVDoc*));
// Opens a window, title null: file name; params null or of size 0 allowed. The window takes over one
// reference of the caller's, on failure it raises and takes none. All of the opening is over on return.
HOST_OPERATION(QuenView, 7, DocOpenFromPDDocWithParams,
               _t_QVDoc*(_t_PDDoc*, const _t_QSTextRec* title, const _t_QVDocOpenParams* params));
// Drops the window's reference to the document. Without discard it asks about a changed document; 0 when the
// user cancels.
HOST_OPERATION(QuenView, 8, DocClose, HostBool(_t_QVDoc*, HostBool discard));
// Asks for a path and saves the whole document there; it moves to the new file. 0 when cancelled; raises on
// errors.
HOST_OPERATION(QuenView, 9, DocDoSaveAs, HostBool(_t_QVDoc*, SaveAsParams*));
// Shown inside a web browser.
HOST_OPERATION(QuenView, 10, DocIsExternal, HostBool(_t_QVDoc*));
// Parts of the file are missing.
HOST_OPERATION(QuenView, 11, DocIsDownloading, HostBool(_t_QVDoc*));
// Only noted.
HOST_OPERATION(QuenView, 12, DocRefreshView, void(_t_QVDoc*));

// --- selection ------------------------------------------------------------------

// Kept by address until shutdown.
HOST_OPERATION(QuenView, 13, DocRegisterSelectionServer, HostBool(SelectionServerRec*));
// The registered address, or null.
HOST_OPERATION(QuenView, 14, GetSelectionServerByType, SelectionServerRec*(Atom type));
// One selection for each document; replaces the old one. Data goes to the server's procedures.
HOST_OPERATION(QuenView, 15, DocSetSelection, HostBool(_t_QVDoc*, Atom type, void* data, HostBool highlight));
// Calls nothing back.
HOST_OPERATION(QuenView, 16, DocClearSelection, HostBool(_t_QVDoc*, HostBool highlight));
// 0xFFFF: nothing selected.
HOST_OPERATION(QuenView, 17, DocGetSelectionType, Atom(_t_QVDoc*));

// --- page views: zoom 1.0 is one pixel a point, the page's rotation is applied -------

// May be null.
HOST_OPERATION(QuenView, 18, PageViewGetQVDoc, _t_QVDoc*(_t_QVPageView*));
// The page shown, borrowed; null when none.
HOST_OPERATION(QuenView, 19, PageViewGetPage, _t_PDPage*(_t_QVPageView*));
// From 0; -1 when no page is shown and for null.
HOST_OPERATION(QuenView, 20, PageViewGetPageNum, i32(_t_QVPageView*));
// For measuring only, without scrolling or drawing; callers set it back at once.
HOST_OPERATION(QuenView, 21, PageViewSetPageNum, void(_t_QVPageView*, i32 page));
HOST_OPERATION(QuenView, 22, PageViewGoTo, void(_t_QVPageView*, i32 page));
HOST_OPERATION(QuenView, 23, PageViewGetZoom, QSFixed(_t_QVPageView*));
// Kind 0: exactly this zoom.
HOST_OPERATION(QuenView, 24, PageViewZoomTo, void(_t_QVPageView*, i32 kind, QSFixed zoom));
// A nestable pair; nothing is redrawn between.
HOST_OPERATION(QuenView, 25, PageViewBeginChanges, void(_t_QVPageView*));
HOST_OPERATION(QuenView, 26, PageViewEndChanges, void(_t_QVPageView*));
HOST_OPERATION(QuenView, 27, PageViewScrollToRect,
               void(_t_QVPageView*, const QVRect*, HostBool favourHorizontal, HostBool favourVertical,
                    i32 margin));
// The visible part.
HOST_OPERATION(QuenView, 28, PageViewGetAperture, void(_t_QVPageView*, QVRect* out));
// Measured on the current page number.
HOST_OPERATION(QuenView, 29, PageViewGetAnnotRect, void(_t_QVPageView*, CosObj annot, QVRect* out));
// Only noted.
HOST_OPERATION(QuenView, 30, PageViewFocusAnnot, void(_t_QVPageView*, CosObj annot, i32 flag));
// Null: all of it. Draws nothing inside the call.
HOST_OPERATION(QuenView, 31, PageViewInvalidateRect, void(_t_QVPageView*, const QVRect*));
// Out: left <= right, top <= bottom.
HOST_OPERATION(QuenView, 32, PageViewRectToDevice, void(_t_QVPageView*, const _t_QSFixedRect*, QVRect* out));
// Out: left <= right, top >= bottom.
HOST_OPERATION(QuenView, 33, PageViewDeviceRectToPage,
               void(_t_QVPageView*, const QVRect*, _t_QSFixedRect* out));
HOST_OPERATION(QuenView, 34, PageViewGetPageToDevMatrix, void(_t_QVPageView*, _t_QSFixedMatrix* out));
// The user drags from the point clicked; a plain click gives an empty rectangle there. The active tool may
// change meanwhile.
HOST_OPERATION(QuenView, 35, PageViewDragOutNewRect, void(_t_QVPageView*, i32 x, i32 y, QVRect* out));
// Called with 1, 0 at the end. The chosen item, borrowed, has run before this returns; null when dismissed.
HOST_OPERATION(QuenView, 36, PageViewDoPopupMenu,
               _t_QVMenuItem*(_t_QVPageView*, _t_QVMenu*, i32 x, i32 y, HostBool flag, i32 zero));
// The drawing colour; callers restore it.
HOST_OPERATION(QuenView, 37, PageViewGetColor, void(_t_QVPageView*, _t_PDColorValueRec* out));
HOST_OPERATION(QuenView, 38, PageViewSetColor, void(_t_QVPageView*, const _t_PDColorValueRec*));
// Only noted, both.
HOST_OPERATION(QuenView, 39, PageViewDrawRectOutline,
               void(_t_QVPageView*, const QVRect*, i32 width, const QSFixed* dash, i32 dashCount));
HOST_OPERATION(QuenView, 40, PageViewDrawRectOutlineWithHandles,
               void(_t_QVPageView*, const QVRect*, HostBool, HostBool, const QSFixed* dash, i32 dashCount));

// --- tools and cursors -------------------------------------------------------------

// Kept by address; the address is the handle that its procedures get.
HOST_OPERATION(QuenView, 41, RegisterTool, void(ToolRec*));
// By what each tool's getType answers.
HOST_OPERATION(QuenView, 42, GetToolByName, _t_QVTool*(Atom name));
// Never null, both.
HOST_OPERATION(QuenView, 43, GetActiveTool, _t_QVTool*());
HOST_OPERATION(QuenView, 44, GetDefaultTool, _t_QVTool*());
// Calls deactivate of the old tool, then activate, before it returns; the active tool gets only activate.
HOST_OPERATION(QuenView, 45, SetActiveTool, void(_t_QVTool*, HostBool persistent));
HOST_OPERATION(QuenView, 46, GetCursor, _t_QVCursor*());
HOST_OPERATION(QuenView, 47, SetCursor, void(_t_QVCursor*));
// 0 normal, 1000 signature tool, 1112 wait.
HOST_OPERATION(QuenView, 48, GetCursorResource, _t_QVCursor*(i32 id));
// Keys held now; bit 0x8 makes a chosen tool persistent.
HOST_OPERATION(QuenView, 49, GetModifierKeys, u32());

// --- menus: New and Acquire give the caller one reference ------------------------------

// Host-owned.
HOST_OPERATION(QuenView, 50, GetMenubar, _t_QVMenubar*());
// New reference or null, both. First match in the bar's menus and submenus only.
HOST_OPERATION(QuenView, 51, MenubarAcquireMenuByName, _t_QVMenu*(_t_QVMenubar*, const char* name));
HOST_OPERATION(QuenView, 52, MenubarAcquireMenuItemByName, _t_QVMenuItem*(_t_QVMenubar*, const char* name));
HOST_OPERATION(QuenView, 53, MenuNew, _t_QVMenu*(const char* title, const char* name, ExtID));
// The same menu, one reference more.
HOST_OPERATION(QuenView, 54, MenuAcquire, _t_QVMenu*(_t_QVMenu*));
// Also the destroy procedure of menus in cabinets.
HOST_OPERATION(QuenView, 55, MenuRelease, void(_t_QVMenu*));
// Before the item now at the position; 9999 or past the end appends.
HOST_OPERATION(QuenView, 56, MenuAddMenuItem, void(_t_QVMenu*, _t_QVMenuItem*, i32 position));
// -1 when absent.
HOST_OPERATION(QuenView, 57, MenuGetMenuItemIndex, i32(_t_QVMenu*, _t_QVMenuItem*));
// Title "-" is a separator, '&' marks the mnemonic. The item holds its submenu.
HOST_OPERATION(QuenView, 58, MenuItemNew,
               _t_QVMenuItem*(const char* title, const char* name, _t_QVMenu* submenu, u16 option,
                              char shortcut, i16 flags, _t_QVIconBundleRec6*, ExtID));
HOST_OPERATION(QuenView, 59, MenuItemNewWithQSText,
               _t_QVMenuItem*(const _t_QSTextRec* title, const char* name, _t_QVMenu* submenu, u16 option,
                              char shortcut, i16 flags, _t_QVIconBundleRec6*, ExtID));
HOST_OPERATION(QuenView, 60, MenuItemAcquire, _t_QVMenuItem*(_t_QVMenuItem*));
HOST_OPERATION(QuenView, 61, MenuItemRelease, void(_t_QVMenuItem*));
HOST_OPERATION(QuenView, 62, MenuItemSetTitle, void(_t_QVMenuItem*, const char* title));
HOST_OPERATION(QuenView, 63, MenuItemSetExecuteProc,
               void(_t_QVMenuItem*, Callback<void(void* data)> procedure, void* data));
// Asked afresh each time the item is shown or run. Without them: enabled, unmarked, visible.
HOST_OPERATION(QuenView, 64, MenuItemSetComputeEnabledProc,
               void(_t_QVMenuItem*, Callback<HostBool(void* data)> procedure, void* data));
HOST_OPERATION(QuenView, 65, MenuItemSetComputeMarkedProc,
               void(_t_QVMenuItem*, Callback<HostBool(void* data)> procedure, void* data));
HOST_OPERATION(QuenView, 66, MenuItemSetComputeVisibleProc,
               void(_t_QVMenuItem*, Callback<HostBool(void* data)> procedure, void* data));
// At once, also from inside another item; nothing when the item is disabled.
HOST_OPERATION(QuenView, 67, MenuItemExecute, void(_t_QVMenuItem*));

// --- commands and how-to panes ----------------------------------------------------------

// Kept by address; one record may serve many names. Init and RegisterCommands follow when the host first
// needs the command, never inside this call; Term comes once at shutdown.
HOST_OPERATION(QuenView, 68, RegisterCommandHandler, void(Atom name, const CommandHandlerRec*));
// Calls the handler's Created before it returns.
HOST_OPERATION(QuenView, 69, CommandNew, _t_QVCommand*(Atom name));
// Makes it findable; the host owns it from now on.
HOST_OPERATION(QuenView, 70, CommandRegister, void(_t_QVCommand*));
// Null when not registered; calls nothing.
HOST_OPERATION(QuenView, 71, CommandFindByName, _t_QVCommand*(Atom name));
HOST_OPERATION(QuenView, 72, CommandGetName, Atom(_t_QVCommand*));
// The documents to serve now, set before the handler is called: both, the second alone, or none.
HOST_OPERATION(QuenView, 73, CommandGetQVDoc, _t_QVDoc*(_t_QVCommand*));
HOST_OPERATION(QuenView, 74, CommandGetPDDoc, _t_PDDoc*(_t_QVCommand*));
// "Params" or "Private", owned by the command; null when absent and not to be created.
HOST_OPERATION(QuenView, 75, CommandGetCab, _t_QSCabinet*(_t_QVCommand*, const char* name, HostBool create));
// Takes the cabinet over; null removes.
HOST_OPERATION(QuenView, 76, CommandPutCab, void(_t_QVCommand*, const char* name, _t_QSCabinet*));
// Found by the task's atom and by the atom of the pane's own name. Only noted, like the rest of them.
HOST_OPERATION(QuenView, 77, RegisterHowToPanel,
               void(Atom task, const char* paneName, _t_QVIconBundleRec6*, const _t_QSTextRec* title, i32 one,
                    i32 zero, u32 flags));
HOST_OPERATION(QuenView, 78, HowToPanelSetComputeVisibleProc,
               void(Atom task, Callback<HostBool(void* data)> procedure, void* data));
HOST_OPERATION(QuenView, 79, HowToPanelSetExtraText, void(Atom pane, const _t_QSTextRec*));
HOST_OPERATION(QuenView, 80, HowToPanelSetFlag, void(Atom pane, i32 flag));
HOST_OPERATION(QuenView, 81, ShowHowToPanel, void(_t_QVDoc*, Atom task));

// --- notifications and idle procedures ----------------------------------------------------

// The procedure gets the notification's arguments, then its data, inside the operation that causes the
// change. Handlers run in order of registration and may come and go meanwhile.
HOST_OPERATION(QuenView, 82, RegisterNotification,
               void(i32 number, ExtID, AnyCallback procedure, void* data));
// All four must match; else nothing.
HOST_OPERATION(QuenView, 83, UnregisterNotification,
               void(i32 number, ExtID, AnyCallback procedure, void* data));
// Called after each period of 1/60 s (0: every pass) between events and in modal dialogs, never inside any
// other call. The same pair again only changes the period.
HOST_OPERATION(QuenView, 84, RegisterIdleProc,
               void(Callback<void(void* data)> procedure, void* data, u32 period));
HOST_OPERATION(QuenView, 85, UnregisterIdleProc, void(Callback<void(void* data)> procedure, void* data));

// --- alerts -------------------------------------------------------------------------------

// Number of the button pressed, 1 to 3 (1 confirms); writes the check box back. May raise.
HOST_OPERATION(QuenView, 86, AlertWithParams, i32(AlertParams*));
// The same with bytes; icon 0 none, a null label means no button.
HOST_OPERATION(QuenView, 87, Alert,
               i32(i32 icon, const char* message, const char* button1, const char* button2,
                   const char* button3, HostBool beep));
// 0 nothing remembered, 1 skip the alert. Kept with the preferences.
HOST_OPERATION(QuenView, 88, AlertGetSavedReturnValue, i32(const char* key));
HOST_OPERATION(QuenView, 89, AlertSetSavedReturnValue, void(const char* key, i32 value));

// --- application -----------------------------------------------------------------------------

// A modal dialog runs or the busy state is on.
HOST_OPERATION(QuenView, 90, AppIsBusy, HostBool());
// Counted: (1, 0) and (0, 0) around long operations.
HOST_OPERATION(QuenView, 91, SetBusyState, void(HostBool busy, i32 zero));
// Host-owned.
HOST_OPERATION(QuenView, 92, GetProgressMonitor, ProgressMonitor*(void** data));
// True: cancelled by the user; polled between steps. Never null.
HOST_OPERATION(QuenView, 93, GetCancelProc, Callback<HostBool(void* data)>(void** data));
// A comparison has succeeded. The document that shows what it found gets its window afterwards. Without a
// user interface it closes then, unless somebody has acquired it here. The lines are those of its summary,
// and stay the caller's.
HOST_OPERATION(QuenView, 140, ComparisonDidSucceed,
               void(_t_PDDoc* result, HostBool isSame, const _t_QSTextRec* const* lines, i32 count));
// 53 linearise full saves, 64 download in the background without asking; not kept over restarts.
HOST_OPERATION(QuenView, 94, GetPref, i32(i32 number));
HOST_OPERATION(QuenView, 95, SetPref, void(i32 number, i32 value));
// "ENU", "JPN", "CHS", …
HOST_OPERATION(QuenView, 96, GetLanguage, const char*());
// UTF-8, one value for the process.
HOST_OPERATION(QuenView, 97, GetUIEncoding, HostEncoding());
// Readable date and time in a new block; null on failure.
HOST_OPERATION(QuenView, 98, TimeRecToLocaleString, char*(const _t_QSTimeRec*));
// The registry of hostPDModel_GetAnnotHandler; null when none.
HOST_OPERATION(QuenView, 99, GetAnnotHandlerByName, _t_AnnotHandlerRec*(Atom subtype));
HOST_OPERATION(QuenView, 100, ShowHelpTopic, void(i32 zero, const char* topic));

// --- files and folders: paths given out are the caller's, file systems are not ----------------

// 0 found, else both are null. (1, 0): folder of the installation whose parent holds "Resource". (0, 2): data
// of plug-ins for this user.
HOST_OPERATION(QuenView, 101, GetSpecialFolderPath,
               i32(i32 category, i32 folder, HostBool create, _t_QSFileSysRec** fs, _t_QSPathNameRec** path));
// The file need not exist.
HOST_OPERATION(QuenView, 102, GetSpecialFilePath,
               i32(i32 category, i32 folder, const char* name, _t_QSFileSysRec** fs,
                   _t_QSPathNameRec** path));
HOST_OPERATION(QuenView, 103, GetSpecialFilePathQSText,
               i32(i32 category, i32 folder, const _t_QSTextRec* name, _t_QSFileSysRec** fs,
                   _t_QSPathNameRec** path));
// New blocks; the extension comes without its dot, null when there is none. Count 0 splits at the last dot.
HOST_OPERATION(QuenView, 104, GetBaseNameAndExtension,
               HostBool(_t_QSFileSysRec*, _t_QSPathNameRec*, i32 extensionCount,
                        const char* const* extensions, char** base, char** extension));
HOST_OPERATION(QuenView, 105, GetBaseNameAndExtensionQSText,
               HostBool(_t_QSFileSysRec*, _t_QSPathNameRec*, i32 extensionCount,
                        const char* const* extensions, _t_QSTextRec* base, char** extension));
// 0 cancelled. The caller releases each path and frees the list; each out argument may be null.
HOST_OPERATION(QuenView, 106, OpenDialog,
               HostBool(QVOpenSaveDialogParamsRec*, _t_QSFileSysRec** fs, _t_QSPathNameRec*** paths,
                        i32* count, i32* filter));

// --- windows and icons ----------------------------------------------------------------------

struct QVWindowHandler;

// Fills the caller's text; the same for the same file in every run.
HOST_OPERATION(QuenView, 107, WindowGetTitle, void(_t_QVWindow*, _t_QSTextRec* out));
// Wraps a dialog's window; layer 2, or 3 for a modeless one. May raise: the dialog is then not shown.
HOST_OPERATION(QuenView, 108, WindowNewFromPlatformThing,
               _t_QVWindow*(i32 layer, u32 flags, QVWindowHandler*, ExtID, void* nativeWindow));
// The wrapper only.
HOST_OPERATION(QuenView, 109, WindowDestroy, void(_t_QVWindow*));
HOST_OPERATION(QuenView, 110, WindowCenter, void(_t_QVWindow*));
HOST_OPERATION(QuenView, 111, WindowEnsureVisible, void(_t_QVWindow*));
HOST_OPERATION(QuenView, 112, WindowShow, void(_t_QVWindow*));
HOST_OPERATION(QuenView, 113, WindowHide, void(_t_QVWindow*));
// Kind 0: one PNG stream a state; 1: one stream with a whole bundle. Takes the streams over, not the array.
// Lives for the process.
HOST_OPERATION(QuenView, 114, CreateIconBundle,
               _t_QVIconBundleRec6*(i32 kind, const _t_IconImageEntry*, i32 count));

// --- preferences that are read: missing or of another type gives the default, or null -------------

HOST_OPERATION(QuenView, 115, PrefGetBool,
               HostBool(const char* section, const char* key, HostBool otherwise));
HOST_OPERATION(QuenView, 116, PrefGetInt32, i32(const char* section, const char* key, i32 otherwise));
HOST_OPERATION(QuenView, 117, PrefGetAtom, Atom(const char* section, const char* key, Atom otherwise));
HOST_OPERATION(QuenView, 118, PrefGetDouble, double(const char* section, const char* key, double otherwise));
// A new block with any bytes but 0; may begin FE FF.
HOST_OPERATION(QuenView, 119, PrefGetString, char*(const char* section, const char* key));
// New text, new copy.
HOST_OPERATION(QuenView, 120, PrefGetText, _t_QSTextRec*(const char* section, const char* key));
HOST_OPERATION(QuenView, 121, PrefGetCab, _t_QSCabinet*(const char* section, const char* key));
// The path is the caller's.
HOST_OPERATION(QuenView, 122, PrefGetPath,
               HostBool(const char* section, const char* key, _t_QSFileSysRec** fs, _t_QSPathNameRec** path));
