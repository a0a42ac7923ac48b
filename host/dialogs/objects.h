// What stands behind the handles of the dialog manager and the toolkit. A dialog is a tree of elements; one
// element is the dialog manager's item and all that the toolkit sees in it.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/api/callback.h"
#include "host/api/dialogs.h"
#include "host/api/toolkit.h"

struct _Opaque_KDMDialog {};
struct _Opaque_KDMItem {};
struct _Opaque_KDMList {};
struct _Opaque_KDMEntry {};
struct _Opaque_KDMHierarchyList {};
struct _Opaque_KDMListEntry {};
struct _Opaque_UITItem {};
struct _Opaque_UITVisualObject {};
struct _Opaque_UITTabGroup {};
struct _Opaque_UITTab {};
struct _Opaque_UITPane {};
struct _Opaque_UITPictureStatic {};

struct _Opaque_KDMNotifier {
  const char* type = nullptr;
  IKDMItem item = nullptr;
};
struct _Opaque_KDMTracker {
  i32 key = 0;
};
struct _Opaque_UITEvent {
  void* userData = nullptr;
  void* port = nullptr;
};
struct _Opaque_KDMDrawer {
  void* port = nullptr;
  i32 colourIndex = 0;
  _t_QSRGBColor colour{};
  bool usesIndex = true;
};

namespace host::dialogs {

struct Dialog;
struct Element;
struct List;

template <class Handle>
struct Procedures {
  void* userData = nullptr;
  Callback<void(Handle, IKDMDrawer)> drawProc;
  Callback<i32(Handle, IKDMTracker)> trackProc;
  Callback<void(Handle, IKDMNotifier)> notifyProc;
  Callback<void(Handle)> destroyProc;
  bool isGone = false;  // from the beginning of its destruction
};

struct Entry : _Opaque_KDMEntry, _Opaque_KDMListEntry, Procedures<IKDMEntry> {
  // The only one of a popup; an editable popup takes its text.
  void select(bool selected);

  List* list = nullptr;
  i32 id = 0;
  std::u16string text;
  bool isSelected = false;
  bool isSeparator = false;
};

struct List : _Opaque_KDMList, _Opaque_KDMHierarchyList, Procedures<IKDMList> {
  // Null when there is none.
  Entry* at(i32 index) const;
  std::vector<Entry*> selected() const;
  void deselectAll();

  Element* element = nullptr;
  std::vector<std::shared_ptr<Entry>> entries;
};

enum class Kind {
  kColumn,
  kRow,
  kCluster,
  kText,
  kPicture,
  kButton,
  kPictureButton,
  kCheck,
  kRadio,
  kPopup,
  kEditPopup,
  kEdit,
  kProgress,
  kList,
  kTree,
  kTabs,
  kPane,  // of a tab, which it stands for too
};

struct EventHandler {
  i32 id = 0;
  i32 event = 0;
  Callback<void(UITEvent)> procedure;
  void* userData = nullptr;
};

struct Element : _Opaque_KDMItem,
                 _Opaque_UITItem,
                 _Opaque_UITVisualObject,
                 _Opaque_UITTabGroup,
                 _Opaque_UITTab,
                 _Opaque_UITPane,
                 _Opaque_UITPictureStatic,
                 Procedures<IKDMItem>,
                 std::enable_shared_from_this<Element> {
  // A new last child.
  Element& add(Kind kind, i32 id = 0);
  // Takes it from where it stood, to be the last child.
  void adopt(Element& child);
  // Out of the tree.
  std::shared_ptr<Element> detach();

  // This one and all below it, parents first.
  std::vector<Element*> subtree();
  // Those of them that the dialog manager knows.
  std::vector<Element*> items();
  // Null when there is none.
  Element* findItem(i32 id);
  bool isItem() const;
  bool isPopup() const { return kind == Kind::kPopup || kind == Kind::kEditPopup; }
  // Null once it is out of the tree.
  Dialog* dialog() const { return parent ? parent->dialog() : topOf; }
  // Neither it nor anything around it is hidden, or a tab in the background.
  bool isSeen() const;
  // It is seen, and neither it nor anything around it is disabled.
  bool isInReach() const;

  // Everything inside moves along, except in a dialog that is not the toolkit's.
  void setBounds(_t_QSRect rect);
  void shift(i32 right, i32 down);
  // Of a pane.
  void selectTab();
  // To the handlers of this event of the toolkit.
  void send(i32 event, void* port = nullptr);

  Kind kind = Kind::kColumn;
  i32 id = 0;
  Element* parent = nullptr;
  Dialog* topOf = nullptr;
  std::vector<std::shared_ptr<Element>> children;
  _t_QSRect bounds;
  std::u16string text;
  std::optional<size_t> maxTypedLength;
  bool isVisible = true;
  bool isEnabled = true;
  bool isOn = false;  // checked, or the selected tab
  i32 radioGroup = 0;
  i32 style = 0;
  i32 value = 0, minimum = 0, maximum = 0;
  i32 pictureKind = 0;
  void* icon = nullptr;
  _t_PDColorValueRec* pickedColour = nullptr;  // of a colour picker
  std::unique_ptr<List> list;
  std::vector<EventHandler> handlers;
  i32 lastHandlerID = 0;
};

struct Dialog : _Opaque_KDMDialog, Procedures<IKDMDialog> {
  bool hasEnded() const { return isGone || endedWith; }
  void setBounds(_t_QSRect rect);

  i32 layout = 0;
  std::u16string text;
  std::shared_ptr<Element> top = std::make_shared<Element>();
  _t_QSRect bounds;  // on the screen
  KDMDialogStyle style = 0;
  bool hasToolkit = true;
  bool isModal = false;
  bool isShown = false;
  bool isUpdated = true;
  std::optional<i32> endedWith;
};

inline i32 widthOf(const _t_QSRect& rect) { return rect.right - rect.left; }
inline i32 heightOf(const _t_QSRect& rect) { return rect.bottom - rect.top; }
inline _t_QSRect movedTo(const _t_QSRect& rect, i32 left, i32 top) {
  return {left, top, left + widthOf(rect), top + heightOf(rect)};
}

// The object behind a handle. Behind the null handle stands a new one each time, so that it reads as empty
// and what is written to it is lost.
template <class Object, class Handle>
Object& behind(Handle* handle) {
  if (handle) return static_cast<Object&>(*handle);
  static Object nothing;
  return nothing = Object();
}

}  // namespace host::dialogs
