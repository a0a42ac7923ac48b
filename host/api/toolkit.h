// The toolkit's suites: the tree behind a dialog's items, tabs, pictures, and their events.
//
// Every operation answers 0 for success and gives its result in the last argument. For a null handle it
// answers 1, and the result is null. Conventions as in host/api/dialogs.h.
#pragma once

#include "host/api/suites.h"

using UITItem = struct _Opaque_UITItem*;
using UITVisualObject = struct _Opaque_UITVisualObject*;
using UITTabGroup = struct _Opaque_UITTabGroup*;
using UITTab = struct _Opaque_UITTab*;
using UITPane = struct _Opaque_UITPane*;
using UITPicture = struct _Opaque_UITPictureStatic*;
using UITEvent = struct _Opaque_UITEvent*;  // lives for one call of a handler

enum : i32 { kUITTabSelected = 32, kUITItemDeleted = 40, kUITDrawPicture = 60 };
// Kinds of picture.
enum : i32 { kUITDrawnOnDemand = 1, kUITOwnImage = 4 };

struct UITItemSuite {
  static constexpr size_t kRow = suiteRow("UIT Item Suite");
  // The two keys of an item's rectangle, never 0: (table, 1, 8).
  i32 (*GetConstants)(i32* table, i32 version, i32 bytes);
  // Null at the top.
  i32 (*GetParent)(UITItem, UITItem* parent);
  i32 (*GetChildCount)(UITItem, i32* count);
  i32 (*GetChild)(UITItem, i32 index, UITItem* child);
  i32 (*AsVisualObject)(UITItem, UITVisualObject*);
  // Moves it, with all that is in it, to the container's top left corner and into the container's dialog.
  i32 (*SetParent)(UITItem, UITItem container);
  // The handler's id is never 0; the pointer to it may be null.
  i32 (*AddEventHandler)(UITItem, i32 event, void (*handler)(UITEvent), void* userData, i32* handlerID);
  i32 (*RemoveEventHandler)(UITItem, i32 handlerID);
};

struct UITVisualObjectSuite {
  static constexpr size_t kRow = suiteRow("UIT VisualObject Suite");
  // The key of its text, never 0: (table, 1, 4).
  i32 (*GetConstants)(i32* table, i32 version, i32 bytes);
  i32 (*GetRectProperty)(UITVisualObject, i32 key, _t_QSRect*);
  i32 (*SetRectProperty)(UITVisualObject, i32 key, const _t_QSRect*);
  // That of a pane is the title of its tab.
  i32 (*SetTextProperty)(UITVisualObject, i32 key, const char16_t* text);
  i32 (*SetVisible)(UITVisualObject, HostBool visible);
};

struct UITTabGroupSuite {
  static constexpr size_t kRow = suiteRow("UIT TabGroup Suite");
  i32 (*FromItem)(UITItem, UITTabGroup*);
  // Fails until one was selected.
  i32 (*GetSelectedTab)(UITTabGroup, UITTab*);
  // Only its pane is seen.
  i32 (*SelectTab)(UITTabGroup, UITTab);
};

struct UITTabSuite {
  static constexpr size_t kRow = suiteRow("UIT Tab Suite");
  // As the last one. Its pane fills the group below the line of titles.
  i32 (*Create)(UITTabGroup, UITTab*);
  i32 (*AsPane)(UITTab, UITPane*);
};

struct UITPaneSuite {
  static constexpr size_t kRow = suiteRow("UIT Pane Suite");
  i32 (*AsItem)(UITPane, UITItem*);
};

struct UITPictureStaticSuite {
  static constexpr size_t kRow = suiteRow("UIT PictureStatic Suite");
  i32 (*FromItem)(UITItem, UITPicture*);
  // One that is drawn on demand sends kUITDrawPicture each time.
  i32 (*SetImageFormat)(UITPicture, i32 kind, i32 width, i32 height, i32 depth);
  // An icon bundle or null, in slot 1.
  i32 (*SetImage)(UITPicture, i32 slot, void* icon);
  i32 (*SelectImage)(UITPicture, i32 slot);
  i32 (*AddEventHandler)(UITPicture, i32 event, void (*handler)(UITEvent), void* userData, i32* handlerID);
  i32 (*RemoveEventHandler)(UITPicture, i32 handlerID);
};

struct UITEventSuite {
  static constexpr size_t kRow = suiteRow("UIT Event Suite");
  i32 (*GetUserData)(UITEvent, void** userData);
  // Only kUITDrawPicture has a port.
  i32 (*GetDrawContext)(UITEvent, void** port);
};
