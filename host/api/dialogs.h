// The dialog manager's suites: dialogs made from layouts, their items and lists, and drawing in them.
//
// A null handle is accepted everywhere: nothing happens, and the answer is 0, null or an empty rectangle.
// Coordinates are the dialog's, whose content starts at (0, 0). Texts are UTF-16 in machine order and are
// copied. Only what the user does sends notifiers; changes made by code send nothing. A handle that is
// destroyed stays usable until the outermost call into the dialog manager returns.
#pragma once

#include "host/api/suites.h"

struct TQPlugin;
struct _Opaque_UITItem;

using IKDMDialog = struct _Opaque_KDMDialog*;
using IKDMItem = struct _Opaque_KDMItem*;
using IKDMList = struct _Opaque_KDMList*;
using IKDMEntry = struct _Opaque_KDMEntry*;
using IKDMHierarchyList = struct _Opaque_KDMHierarchyList*;
using IKDMListEntry = struct _Opaque_KDMListEntry*;  // of a hierarchy list
using IKDMDrawer = struct _Opaque_KDMDrawer*;
using IKDMImage = struct _Opaque_KDMImage*;
using IKDMNotifier = struct _Opaque_KDMNotifier*;
using IKDMTracker = struct _Opaque_KDMTracker*;

// Ids of the buttons that end a dialog. All other items have four characters: "DocA"_item.
enum : i32 { kKDMFirstItem = -1, kKDMOK = 1, kKDMCancel = 2, kKDMOther = 3, kKDMHelp = 4 };

constexpr i32 itemIDOf(std::string_view code) {
  u32 id = 0;
  for (char character : code) id = id << 8 | static_cast<u8>(character);
  return static_cast<i32>(id);
}
consteval i32 operator""_item(const char* code, size_t length) { return itemIDOf({code, length}); }

// What an init procedure answers when it can't work with what it was given.
inline constexpr i32 kKDMBadParameter = "PARM"_item;
// Of an item's style: several entries may be selected.
inline constexpr i32 kKDMMultiSelect = 1;
// Of a tracker.
inline constexpr i32 kKDMKeyPress = -15, kKDMHelpKey = 14;

inline constexpr const char* kKDMUserChangedNotifier = "KDM User Changed Notifier";
inline constexpr const char* kKDMBoundsChangedNotifier = "KDM Bounds Changed Notifier";
inline constexpr const char* kKDMWindowMovedNotifier = "KDM Window Moved By Drag";

inline constexpr const char* kKDMItemGroupType = "KDM Item Group Type";
inline constexpr const char* kKDMListBoxType = "KDM List Box Type";

struct KDMPoint {
  i32 x = 0, y = 0;
};
struct KDMRectStyle {
  i32 style = 0, zero = 0;
};
using KDMDialogStyle = i32;

// --- what dialogs, items, lists and entries have in common ---

// A procedure takes the place of the default, which it may call; null removes it.
//
// A notifier goes from the entry to its list, the item and the dialog, where it ends the run for OK and
// Cancel. Each default passes it on one step: whoever doesn't call his stops it.
template <class Handle>
struct KDMProcedures {
  void* (*GetUserData)(Handle);
  void (*SetUserData)(Handle, void* data);
  void (*SetDrawProc)(Handle, void (*)(Handle, IKDMDrawer));
  // Answers whether it handled the event. Only a dialog's is ever called.
  void (*SetTrackProc)(Handle, i32 (*)(Handle, IKDMTracker));
  void (*SetNotifyProc)(Handle, void (*)(Handle, IKDMNotifier));
  // Called once. A dialog still has all its items then, also after its init procedure failed.
  void (*SetDestroyProc)(Handle, void (*)(Handle));
  void (*DefaultDraw)(Handle, IKDMDrawer);
  i32 (*DefaultTrack)(Handle, IKDMTracker);
  void (*DefaultNotify)(Handle, IKDMNotifier);
};

// A dialog's title, an item's label with its '&', the text of a field or an entry.
template <class Handle>
struct KDMTexts {
  i32 (*GetTextLengthW)(Handle);
  // At most capacity - 1 units, and a zero one.
  void (*GetTextW)(Handle, char16_t* buffer, i32 capacity);
  // Moves and resizes nothing.
  void (*SetTextW)(Handle, const char16_t* text);
};

// --- dialogs ---

struct KDMDialogSuite : KDMProcedures<IKDMDialog>, KDMTexts<IKDMDialog> {
  static constexpr size_t kRow = suiteRow("KDM Dialog Suite");
  // As the conversion suite's, but the items are not the toolkit's, and the parent is the Unix suite's.
  i32 (*Modal)(TQPlugin*, const char* name, i32 layout, KDMDialogStyle, i32 (*init)(IKDMDialog),
               void* userData, i32 options);
  // Answers 2.
  i32 (*DisplayAsModal)(IKDMDialog);
  // The run ends with this item once the caller has returned. The first call decides.
  void (*EndModal)(IKDMDialog, i32 item, HostBool cancelling);
  // For those of CreateDialog. Items that were moved elsewhere stay.
  void (*Destroy)(IKDMDialog);
  // Null when there is none. The order is that of the layout, parents first.
  IKDMItem (*GetItem)(IKDMDialog, i32 id);
  IKDMItem (*GetNextItem)(IKDMDialog, IKDMItem);
  // On the screen.
  _t_QSRect (*GetBoundsRect)(IKDMDialog);
  void (*SetBoundsRect)(IKDMDialog, const _t_QSRect*);
  _t_QSRect (*GetLocalRect)(IKDMDialog);
  void (*Move)(IKDMDialog, i32 left, i32 top);
  void (*Size)(IKDMDialog, i32 width, i32 height);
  void (*Show)(IKDMDialog, HostBool show);
  // Draws now, when it is shown and updates are enabled.
  void (*Refresh)(IKDMDialog);
  HostBool (*GetUpdateEnabled)(IKDMDialog);
  void (*SetUpdateEnabled)(IKDMDialog, HostBool enabled);
  KDMDialogStyle (*GetDialogStyle)(IKDMDialog);
  // The native window.
  void* (*GetWindowRef)(IKDMDialog);
};

struct KDMUITConversionSuite {
  static constexpr size_t kRow = suiteRow("KDM UIT Conversion Suite");
  // Makes a dialog from the plug-in's layout, calls init, shows the dialog until it is ended, and destroys
  // it. Answers the item that ended it; 2 without a layout or when init answers anything but 0. Runs may
  // nest.
  i32 (*Modal)(TQPlugin*, const char* name, i32 layout, KDMDialogStyle, i32 (*init)(IKDMDialog),
               void* userData, i32 options, void* parentWindow);
  // Only makes it, hidden, and calls init. Null when that fails; else the caller destroys it.
  IKDMDialog (*CreateDialog)(TQPlugin*, const char* name, i32 layout, KDMDialogStyle, i32 (*init)(IKDMDialog),
                             void* userData, i32 options, void* parentWindow);
  // Searches the root and what is below it.
  IKDMItem (*FindItem)(_Opaque_UITItem* root, i32 id);
  // Null for what only holds others: rows and columns without an id, panes.
  IKDMItem (*GetKDMItem)(_Opaque_UITItem*);
  _Opaque_UITItem* (*GetUITItem)(IKDMItem);
};

struct KDMUnixHostSuite {
  static constexpr size_t kRow = suiteRow("KDM Unix Host Suite");
  void* (*GetModalParent)();
  // Callers put the old one back.
  void (*SetModalParent)(void* window);
};

struct KDMHostSuite {
  static constexpr size_t kRow = suiteRow("KDM Host Suite");
  // OK was pressed; nothing is validated yet.
  void (*OnOK)();
};

struct KDMBasicSuite {
  static constexpr size_t kRow = suiteRow("KDM Basic Suite");
  // 0, with *out untouched, when the user picks none.
  HostBool (*ChooseColor)(KDMPoint at, const _t_QSRGBColor* current, _t_QSRGBColor* out);
};

// --- items ---

struct KDMItemSuite : KDMProcedures<IKDMItem>, KDMTexts<IKDMItem> {
  static constexpr size_t kRow = suiteRow("KDM Item Suite");
  // As the dialog's last item. Null for an unknown type, and when init answers anything but 0.
  IKDMItem (*Create)(IKDMDialog, i32 id, const char* type, const _t_QSRect*, i32 (*init)(IKDMItem),
                     void* userData, i32 options);
  // With all that is in it.
  void (*Destroy)(IKDMItem);
  i32 (*GetID)(IKDMItem);
  // The one that it stands in now.
  IKDMDialog (*GetDialog)(IKDMItem);
  const char* (*GetItemType)(IKDMItem);
  i32 (*GetItemStyle)(IKDMItem);
  // Only noted.
  void (*SetCustomFlag)(IKDMItem, i32 flag);
  void (*Enable)(IKDMItem, HostBool enable);
  HostBool (*IsEnabled)(IKDMItem);
  // A hidden item keeps its place.
  void (*Show)(IKDMItem, HostBool show);
  // Of check boxes and radio buttons. Setting one leaves the rest of its group alone.
  HostBool (*GetBooleanValue)(IKDMItem);
  void (*SetBooleanValue)(IKDMItem, HostBool value);
  // Of progress bars; kept as given.
  i32 (*GetIntValue)(IKDMItem);
  void (*SetIntValue)(IKDMItem, i32 value);
  void (*SetMinIntValue)(IKDMItem, i32 value);
  void (*SetMaxIntValue)(IKDMItem, i32 value);
  // Cuts only what the user types.
  void (*SetMaxTextLength)(IKDMItem, i32 units);
  void* (*GetFont)(IKDMItem);
  _t_QSRect (*GetBoundsRect)(IKDMItem);
  // What is inside a toolkit item moves along with its top left corner. Nothing is laid out anew.
  void (*SetBoundsRect)(IKDMItem, const _t_QSRect*);
  void (*Move)(IKDMItem, i32 left, i32 top);
  _t_QSRect (*GetLocalRect)(IKDMItem);
  // Of popups and list boxes; else null.
  IKDMList (*GetList)(IKDMItem);
  // Of hierarchy list boxes; else null.
  IKDMHierarchyList (*GetHierarchyList)(IKDMItem);
  void (*Invalidate)(IKDMItem);
  // Draws now.
  void (*Update)(IKDMItem);
};

// --- lists ---

template <class List, class Entry>
struct KDMListOperations {
  IKDMItem (*GetItem)(List);
  i32 (*NumberOfEntries)(List);
  // -1 or past the end appends.
  Entry (*InsertEntry)(List, i32 index);
  void (*RemoveEntry)(List, i32 index);
  // Null when there is none, as from the next three.
  Entry (*IndexEntry)(List, i32 index);
  // The first one with this id.
  Entry (*GetEntry)(List, i32 id);
  // The one that a popup shows.
  Entry (*GetActiveEntry)(List);
  Entry (*IndexSelectedEntry)(List, i32 nth);
  i32 (*NumberOfSelectedEntries)(List);
};

template <class List, class Entry>
struct KDMEntryOperations : KDMTexts<Entry> {
  List (*GetList)(Entry);
  i32 (*GetIndex)(Entry);
  // 0 at first; need not be unique.
  void (*SetID)(Entry, i32 id);
  // In a list box it changes this entry only. A popup has one at most, whose text an editable one takes.
  void (*Select)(Entry, HostBool selected);
  void (*Activate)(Entry, HostBool active);
  // The user can't choose a separator.
  void (*MakeSeparator)(Entry, HostBool separator);
};

struct KDMListSuite : KDMProcedures<IKDMList>, KDMListOperations<IKDMList, IKDMEntry> {
  static constexpr size_t kRow = suiteRow("KDM List Suite");
};
struct KDMEntrySuite : KDMProcedures<IKDMEntry>, KDMEntryOperations<IKDMList, IKDMEntry> {
  static constexpr size_t kRow = suiteRow("KDM Entry Suite");
};
// Only the top level of a hierarchy is kept.
struct KDMHierarchyListSuite : KDMListOperations<IKDMHierarchyList, IKDMListEntry> {
  static constexpr size_t kRow = suiteRow("KDM Hierarchy List Suite");
};
struct KDMListEntrySuite : KDMEntryOperations<IKDMHierarchyList, IKDMListEntry> {
  static constexpr size_t kRow = suiteRow("KDM List Entry Suite");
};

// --- what the user did; both live for one call ---

struct KDMNotifierSuite {
  static constexpr size_t kRow = suiteRow("KDM Notifier Suite");
  // Null when it is about the dialog itself.
  IKDMItem (*GetItem)(IKDMNotifier);
  HostBool (*IsNotifierType)(IKDMNotifier, const char* type);
};

struct KDMTrackerSuite {
  static constexpr size_t kRow = suiteRow("KDM Tracker Suite");
  i32 (*GetAction)(IKDMTracker);
  // The key is in the low 16 bits.
  i32 (*GetVirtualKey)(IKDMTracker);
};

// --- drawing and measuring ---

struct KDMDrawerSuite {
  static constexpr size_t kRow = suiteRow("KDM Drawer Suite");
  // The caller destroys it.
  IKDMDrawer (*Create)(void* port, const _t_QSRect*, void* font, i32 options);
  void (*Destroy)(IKDMDrawer);
  void* (*GetWindowPort)(void* window);
  void (*ReleaseWindowPort)(void* window, void* port);
  void* (*GetPortRef)(IKDMDrawer);
  void (*SetFont)(IKDMDrawer, void* font);
  // Of its widest line.
  i32 (*GetTextWidthW)(IKDMDrawer, const char16_t* text);
  // When it is wrapped to the width; 0 for an empty text.
  i32 (*GetTextRectHeightW)(IKDMDrawer, i16 width, const char16_t* text);
  // What is drawn has the colour that was set last, by index or by components.
  i32 (*GetColorIndex)(IKDMDrawer);
  void (*SetColorIndex)(IKDMDrawer, i32 index);
  void (*GetRGBColor)(IKDMDrawer, _t_QSRGBColor* out);
  void (*SetRGBColor)(IKDMDrawer, const _t_QSRGBColor*);
  void (*FillRect)(IKDMDrawer, const _t_QSRect*);
  void (*FrameRect)(IKDMDrawer, const _t_QSRect*);
  void (*DrawStyledRect)(IKDMDrawer, const _t_QSRect*, const KDMRectStyle*);
  void (*DrawImage)(IKDMDrawer, IKDMImage, KDMPoint at);
};

// Images off the screen.
struct KDMImageSuite {
  static constexpr size_t kRow = suiteRow("KDM Image Suite");
  // The caller destroys it.
  IKDMImage (*Create)(i32 width, i32 height, i32 options);
  void (*Destroy)(IKDMImage);
  // Valid until EndDrawer.
  IKDMDrawer (*BeginDrawer)(IKDMImage);
  void (*EndDrawer)(IKDMImage);
};
