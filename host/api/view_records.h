// Records of the viewer: alerts, tools, commands, selections, icons, panels and preference pages.
//
// A size member holds the record's size; members beyond it are not read, so shorter records stay valid.
// Procedures that are null are not offered. Records that are registered are kept by address.
#pragma once

#include "host/api/callback.h"
#include "host/api/types.h"

struct _t_QVWindow;
struct _t_QVMenubar;
struct _t_QVMenu;
struct _t_QVMenuItem;
struct _t_QVCommand;
struct _t_QVCursor;
struct _t_QVPanelRec;
struct _Opaque_UITItem;
struct _Opaque_KDMItem;
struct _Opaque_KDMDialog;
struct _Opaque_KDMNotifier;

// Device or dialog pixels in 16 bits, for the older entries.
struct oldQVRect {
  i16 left = 0, top = 0, right = 0, bottom = 0;
};

// --- alerts, files and progress ------------------------------------------------

// Icon 1 error, 2 rejected text, 3 warning, question, information. Null texts mean the host's own.
struct AlertParams {
  struct Button {
    HostBool shown = 0;
    const _t_QSTextRec* label = nullptr;
  };
  u32 size = sizeof(AlertParams);
  _t_QVDoc* parent = nullptr;
  const _t_QSTextRec* title = nullptr;
  i32 icon = 0;
  const _t_QSTextRec* message = nullptr;
  HostBool beep = 0;
  Button button[3];
  HostBool checkBoxShown = 0;
  const _t_QSTextRec* checkBoxLabel = nullptr;
  HostBool checkBoxValue = 0;  // in and out
  u16 buttonSet = 0;           // 1 OK; 2 OK, Cancel; 3 Yes, No; 4 Yes, No, Cancel
  u32 rest = 0;
};

struct SaveAsParams {
  u32 size = sizeof(SaveAsParams);
  u16 zero = 0;
  u16 one = 1;
};

struct ColorPickerParams {
  u32 size = sizeof(ColorPickerParams);
  _Opaque_KDMItem* item = nullptr;
  _t_PDColorValueRec colour;
  u16 one[2] = {1, 1};
  u32 zero[2] = {};
};

struct QVFileFilter {
  _t_QSTextRec* description = nullptr;
  const char* extension = nullptr;
  u32 typeCode = 0;
};

// Letters are carried unchanged.
struct QVOpenSaveDialogParamsRec {
  u32 size = sizeof(QVOpenSaveDialogParamsRec);
  std::intptr_t flags = 0;
  _t_QVDoc* parent = nullptr;
  const char* initialName = nullptr;
  _t_QSFileSysRec* fs = nullptr;
  std::intptr_t filterCount = 0;
  const QVFileFilter* filters = nullptr;
  std::intptr_t a = 0;
  _t_QSTextRec* title = nullptr;
  std::intptr_t b = 0;
  u16 c = 0;
  std::intptr_t d = 0, e = 0, f = 0;
};

// Each procedure gets the data that came with the monitor.
struct ProgressMonitor {
  Callback<void(void*data)> beginOperation, endOperation;
  Callback<void(i32 value, void*data)> setDuration, setCurrentValue;
  Callback<i32(void* data)> getCurrentValue;
  Callback<void(_t_QSTextRec* text, void* data)> setText;
};

// --- documents in windows --------------------------------------------------------

// How a document is shown at first. Letters are carried unchanged.
struct _t_QVDocViewDef {
  u32 size = sizeof(_t_QVDocViewDef);
  u16 a = 0, b = 0;
  u8 c = 0;
  std::intptr_t d = 0;
  u8 e = 0;
  std::intptr_t f = 0;
  i32 x = 0, y = 0;
  u16 g = 0;
  std::intptr_t h = 0, i = 0, j = 0;
  u16 k = 0;
  u8 l = 0;
  u16 m = 0;
  std::intptr_t n = 0, o = 0;
  u16 p = 0;
  QVRect rect;
};

// The flag pairs have no effect. Size 0 is accepted.
struct _t_QVDocOpenParams {
  u32 size = sizeof(_t_QVDocOpenParams);
  u16 a = 0;
  QVRect frame;
  u16 flagA[2] = {};
  u16 b = 0;
  std::intptr_t c = 0, d = 0;
  u16 e = 0;
  std::intptr_t f = 0;
  u16 flagB[2] = {};
  u16 g = 0;
  std::intptr_t h = 0;
  HostBool hasViewDef = 0;
  _t_QVDocViewDef* viewDef = nullptr;
  u16 i = 0;
  std::intptr_t j = 0;
};

// What can be selected in a document. Data is what came with the selection.
struct SelectionServerRec {
  u32 size = sizeof(SelectionServerRec);  // the older form ends before getRect
  Callback<Atom()> getType;
  Callback<HostBool(_t_QVDoc*, void* data)> canDoProperties;
  Callback<void(_t_QVDoc*, void* data)> doProperties;
  Callback<void(_t_QVDoc*, void* data, HostBool (*proc)(_t_QVDoc*, void* procData, i32 first, i32 last),
                void* procData)>
      enumPageRanges;
  Callback<HostBool(_t_QVDoc*, i32 page, oldQVRect* out, void* data)> getRectOld;
  Callback<void(_t_QVDoc*, void* data, i16 x, i16 y)> showMenuOld;
  Callback<HostBool(_t_QVDoc*, i32 page, QVRect* out, void* data)> getRect;
  Callback<void(_t_QVDoc*, void* data, i32 x, i32 y)> showMenu;
};

// --- tools and annotations ---------------------------------------------------------

// A tool; its record's address is the handle that its procedures get.
struct ToolRec {
  u32 size = sizeof(ToolRec);
  Callback<void(ToolRec*, HostBool persistent)> activate;
  Callback<void(ToolRec*)> deactivate;
  Callback<HostBool(ToolRec*, _t_QVPageView*, i16 x, i16 y, i32 flags, i32 clicks)> doClickOld;
  Callback<HostBool(ToolRec*, _t_QVPageView*, i16 x, i16 y)> adjustCursorOld;
  Callback<Atom(ToolRec*)> getType;
  Callback<HostBool(void* data)> computeEnabled;
  void* enabledData = nullptr;
  Callback<HostBool(ToolRec*, _t_QVPageView*, i16 x, i16 y, i32 flags, i32 clicks)> doRClickOld;
  Callback<HostBool(ToolRec*, _t_QVPageView*, i32 x, i32 y, i32 flags, i32 clicks)> doClick;
  Callback<HostBool(ToolRec*, _t_QVPageView*, i32 x, i32 y)> adjustCursor;
  Callback<HostBool(ToolRec*, _t_QVPageView*, i32 x, i32 y, i32 flags, i32 clicks)> doRClick;
};
using _t_QVTool = ToolRec;

// A negative layer means: not flattened.
struct AnnotLayerInfo {
  u32 size = sizeof(AnnotLayerInfo);
  i32 layer = 0;
};

// Draws and serves annotations of one subtype. Drawing order is getLayer, 2.0 without it.
struct _t_AnnotHandlerRec {
  using H = _t_AnnotHandlerRec;
  u32 size = sizeof(_t_AnnotHandlerRec);
  Callback<HostBool(H*, CosObj annot, _t_QVPageView*, i16 x, i16 y, i32 flags, i32 clicks)> doLClickOld;
  Callback<HostBool(H*, CosObj annot, _t_QVPageView*, i16 x, i16 y)> adjustCursorOld;
  Callback<HostBool(H*, CosObj annot, _t_QVPageView*, i16 x, i16 y)> ptInViewBBoxOld;
  Callback<void(H*, CosObj annot, _t_QVPageView*, oldQVRect* out)> getViewBBoxOld;
  Callback<AnnotLayerInfo*(H*, CosObj annot, _t_PDPage*)> getInfo;
  Callback<void(H*, AnnotLayerInfo*)> releaseInfo;
  Callback<QSFixed(H*, CosObj annot)> getLayer;
  // Writes the annotation's new /AP after the old one, given here, was taken out.
  Callback<void(H*, CosObj annot, u32* flags, _t_QVPageView*, CosObj* removedAP)> newAppearance;
  Callback<HostBool(H*, CosObj annot, _t_QVPageView*, i16 x, i16 y, i32 flags, i32 clicks)> doRClickOld;
  Callback<void(H*, CosObj annot, _t_QVPageView*, const oldQVRect*)> drawExOld;
  Callback<HostBool(H*, CosObj annot, _t_QVPageView*, i32 x, i32 y, i32 flags, i32 clicks)> doLClick;
  Callback<HostBool(H*, CosObj annot, _t_QVPageView*, i32 x, i32 y)> adjustCursor;
  Callback<HostBool(H*, CosObj annot, _t_QVPageView*, i32 x, i32 y)> ptInViewBBox;
  Callback<void(H*, CosObj annot, _t_QVPageView*, QVRect* out)> getViewBBox;
  Callback<HostBool(H*, CosObj annot, _t_QVPageView*, i32 x, i32 y, i32 flags, i32 clicks)> doRClick;
  Callback<void(H*, CosObj annot, _t_QVPageView*, const QVRect*)> drawEx;
};

// --- commands --------------------------------------------------------------------

// Serves commands by name. Init answers 1, Work 2, Cancel 3, the others 0; the answers are only passed on.
struct CommandHandlerRec {
  u32 size = sizeof(CommandHandlerRec);
  Callback<i32(Atom name)> Init;
  Callback<void(Atom name)> Term, RegisterCommands;
  Callback<void(_t_QVCommand*)> Created, Destroyed;
  Callback<i32(_t_QVCommand*, _t_QSCabinet* params)> SetParams;
  Callback<void(_t_QVCommand*, _t_QSCabinet*)> GetParams, GetProps;
  Callback<i32(_t_QVCommand*)> ShowDialog, Work, Cancel, Reset;
  void* null[5] = {};
};

// --- icons -------------------------------------------------------------------------

struct _t_QVIconBundleRec6;

struct IconHandlerRec {
  u32 size = sizeof(IconHandlerRec);
  void* null = nullptr;
  Callback<void(_t_QVIconBundleRec6*, i32* width, i32* height)> measure;
  // The image of a state (0 normal, 1 disabled, 2 highlighted) as a stream that the caller closes.
  Callback<_t_QSStmRec*(_t_QVIconBundleRec6*, i16 state)> openStm;
  Callback<u32(_t_QVIconBundleRec6*)> getFlags;
  Callback<void(_t_QVIconBundleRec6*)> release;
};

// An icon in its states. Plug-ins make some themselves: use them only through the handler.
struct _t_QVIconBundleRec6 {
  u32 tag1 = 0x51564943;  // "QVIC"
  u32 tag2 = 0x4F4E4255;  // "ONBU"
  u32 version = 0x60000;
  const IconHandlerRec* handler = nullptr;
  void* data = nullptr;
};

struct _t_IconImageEntry {
  _t_QSStmRec* data = nullptr;
  u16 state = 0;
};

// --- navigation panels -----------------------------------------------------------

// What the host asks about one item of a panel's tree.
struct _t_PanelItemCallbacks {
  u32 size = sizeof(_t_PanelItemCallbacks);
  // PDF text bytes, to be copied at once; may be null.
  Callback<const char*(_t_QVPanelRec*, void* item, i16)> getText;
  Callback<_t_QVIconBundleRec6*(_t_QVPanelRec*, void* item)> getIcon;
  // Kind 0 selection, 1 expansion: the place where missing children are made.
  Callback<void(_t_QVPanelRec*, void* item, i32 kind)> stateChanged;
  Callback<void(_t_QVPanelRec*, void*item)> action, freeItem;  // action: double click
  void* null1[4] = {};
  Callback<HostBool(_t_QVPanelRec*, void* item, i32* style)> getStyle;  // only bit 0 is used
  void* null2[7] = {};
  Callback<i32(_t_QVPanelRec*, void* item)> getOffset;
  Callback<HostBool(_t_QVPanelRec*, void* item)> canShowIcon;
};

// What the host asks about all selected items together. Delete does the work itself.
struct _t_PanelSelectionCallbacks {
  u32 size = sizeof(_t_PanelSelectionCallbacks);
  void* null1 = nullptr;
  Callback<HostBool(_t_QVPanelRec*)> canDelete, deleteSelection;
  void* null2[2] = {};
  Callback<HostBool(_t_QVPanelRec*)> canDoProperties;
  Callback<void(_t_QVPanelRec*)> doProperties;
  void* null3[5] = {};
};

struct _t_PanelHandlerRec {
  u32 size = sizeof(_t_PanelHandlerRec);
  u32 zero1 = 0;
  u16 twenty = 20;
  u16 zero2 = 0;
  const _t_PanelItemCallbacks* items = nullptr;
  const _t_PanelSelectionCallbacks* selection = nullptr;
  const char *panelName = nullptr, *tabTitle = nullptr, *menuTitle = nullptr, *menuButtonTitle = nullptr;
  void* null1 = nullptr;
  Callback<void(_t_QVPanelRec*)> panelCreated, panelDestroyed;
  Callback<void(_t_QVPanelRec*)> panelDocChanged;  // another document is shown
  void* null2 = nullptr;
  // Non-zero: options menu, 0: context menu. The host releases what it gets.
  Callback<_t_QVMenu*(_t_QVPanelRec*, u16 options)> getMenu;
  void* null3[3] = {};
};

// --- preference pages ----------------------------------------------------------------

// A page of the preferences dialog. Each procedure gets clientData.
struct _t_PrefsPanelRec {
  u32 size = sizeof(_t_PrefsPanelRec);
  Atom panelId{};
  u16 zero = 0;
  void* clientData = nullptr;
  Callback<const char*(void* data)> getUIName;
  Callback<void(_Opaque_UITItem* parent, _t_QSRect* inOut, void* data)> load;  // enlarges the rectangle
  Callback<void(void*data)> dispose, show, hide;
  Callback<HostBool(void* data)> validate;
  Callback<void(void* data)> saveData;
  Callback<void(void* data, _Opaque_KDMNotifier*)> notifyEvent;
};

// What a signature appearance is previewed with; editing an appearance destroys the texts.
struct _t_APPreviewRec {
  void* null1[2] = {};
  _t_QSTextRec *commonName = nullptr, *distinguishedName = nullptr, *reason = nullptr, *location = nullptr;
  void* null2[3] = {};
};
