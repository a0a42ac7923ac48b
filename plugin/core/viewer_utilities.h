// Small help around the viewer: rectangles on their way between page and screen, frames of annotations, the
// user's language, menu items.
#pragma once

#include "host/api/view_records.h"
#include "plugin/foundation/text/string_ids.h"

// --- documents ---

// Protected by the security handler of bookshops.
bool IsEBook(_t_QVDoc* document);
// Null when no window shows the document.
_t_QVDoc* QFCosDocGetQVDoc(_t_CosDoc* document);

// --- rectangles: a device rectangle has its top above its bottom, one on a page the other way round ---

// Field to field; what is too large stops at the limits.
void QVRectToFixedRect(const QVRect* rect, _t_QSFixedRect* out);
// The same with top and bottom swapped.
void QVRectToFixedRectWithFlip(const QVRect* rect, _t_QSFixedRect* out);
// Field to field; halves go up.
void QSFixedRectRoundToQVRect(const _t_QSFixedRect* rect, QVRect* out);
// Points on an edge count as inside.
bool QFQVRectPointInRect(const QVRect* rect, i32 x, i32 y);
// Where a rectangle of the page is on the screen.
QVRect QSFixedUserRectToQVDevRect(_t_QVPageView* view, const _t_QSFixedRect* rect);

// --- annotations ---

// Moves the annotation to a place on the screen, if the host lets it.
void QFQVPageViewSetAnnotRect(_t_QVPageView* view, CosObj annotation, const QVRect* rect);
// With `handles` to drag at, else a plain line of this width.
void QFQVPageViewFrameAnnot(_t_QVPageView* view, CosObj annotation, const _t_PDColorValueRec* colour,
                            u16 width, bool handles);

// --- the language of the user interface ---

bool QFQVLanguageIsCHS();
bool QFQVLanguageIsCHT();
bool QFQVLanguageIsKOR();
bool QFQVLanguageIsJPN();
bool QFQVLanguageIsCJK();
QSFixed QFGetDefaultFontSize();

// --- menu items ---

struct _t_AddMenuItemParams {
  StrIDS titleId = kNoTitle;
  const char* name = nullptr;
  const _t_QSTextRec* titleText = nullptr;  // without an id; without both the name is the title
  _t_QVMenu* submenu = nullptr;
  u16 option = 0;
  char shortcut = 0;
  i16 flags = 0;  // of the shortcut
  _t_QVIconBundleRec6* icon = nullptr;
  i32 position = 0;
  void* clientData = nullptr;  // for all procedures
  Callback<void(void* data)> execute;
  Callback<HostBool(void*data)> computeEnabled, computeMarked, computeVisible;

  static constexpr StrIDS kNoTitle{-1};
};

// The menu holds the item. One titled "-" is a separator.
void PIQVMenuAddMenuItemWithParams(_t_QVMenu* menu, const _t_AddMenuItemParams* params);
void PIQVMenuAddSeparator(_t_QVMenu* menu, i32 position);

// The same for an item that is always visible, with less and less to say.
using MenuItemAction = Callback<void(void* data)>;
using MenuItemRule = Callback<HostBool(void* data)>;
void PIQVMenuAddMenuItemSuper(_t_QVMenu* menu, const char* name, StrIDS titleId, MenuItemAction execute,
                              MenuItemRule computeEnabled, MenuItemRule computeMarked, _t_QVMenu* submenu,
                              char shortcut, i16 flags, _t_QVIconBundleRec6* icon, i32 position,
                              void* clientData);
void PIQVMenuAddMenuItemEx(_t_QVMenu* menu, const char* name, StrIDS titleId, MenuItemAction execute,
                           MenuItemRule computeEnabled, MenuItemRule computeMarked, _t_QVMenu* submenu,
                           char shortcut, i16 flags, i32 position, void* clientData);
void PIQVMenuAddMenuItemEx(_t_QVMenu* menu, const char* name, StrIDS titleId, MenuItemAction execute,
                           MenuItemRule computeEnabled, MenuItemRule computeMarked, _t_QVMenu* submenu,
                           i32 position, void* clientData);
