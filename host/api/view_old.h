// Older entries of "QuenView": 16-bit device coordinates, titles as bytes, shorter records. Only code that
// adapts to older hosts calls them. This host notes each call and answers 0.
#pragma once

#include "host/api/view.h"

// Records of the older entries: coordinates in 16 bits, titles as bytes, otherwise as their newer forms.
// Letters are carried unchanged.
struct _t_oldQVDocViewDef {
  u32 size = sizeof(_t_oldQVDocViewDef);
  u16 a = 0, b = 0;
  u8 c = 0;
  std::intptr_t d = 0;
  u8 e = 0;
  std::intptr_t f = 0;
  i16 x = 0, y = 0;
  u16 g = 0;
  std::intptr_t h = 0, i = 0, j = 0;
  u16 k = 0;
  u8 l = 0;
  u16 m = 0;
  std::intptr_t n = 0, o = 0;
  u16 p = 0;
  oldQVRect rect;
};

struct _t_oldQVDocOpenParams {
  u32 size = sizeof(_t_oldQVDocOpenParams);
  u16 a = 0;
  oldQVRect frame;
  u16 flagA[2] = {};
  u16 b = 0;
  std::intptr_t c = 0, d = 0;
  u16 e = 0;
  std::intptr_t f = 0;
  u16 flagB[2] = {};
  u16 g = 0;
  std::intptr_t h = 0;
  HostBool hasViewDef = 0;
  _t_oldQVDocViewDef* viewDef = nullptr;
  u16 i = 0;
  std::intptr_t j = 0;
};

struct QVToolBarPosition {
  u32 size = sizeof(QVToolBarPosition);
  u16 a = 0;
  u8 b = 0;
  std::intptr_t c = 0, d = 0, e = 0, f = 0;
  QVRect rect;
  u8 g = 0;
  u16 h = 0, i = 0;
};
struct oldQVToolBarPosition {
  u32 size = sizeof(oldQVToolBarPosition);
  u16 a = 0;
  u8 b = 0;
  std::intptr_t c = 0, d = 0, e = 0, f = 0;
  oldQVRect rect;
  u8 g = 0;
  u16 h = 0, i = 0;
};

struct QVDocPrintParams {
  u32 size = sizeof(QVDocPrintParams);
  u32 zero[15] = {};
  u32 flags = 0;
};

struct oldQVOpenSaveDialogParamsRec {
  u32 size = sizeof(oldQVOpenSaveDialogParamsRec);
  std::intptr_t flags = 0;
  _t_QVDoc* parent = nullptr;
  const char* initialName = nullptr;
  _t_QSFileSysRec* fs = nullptr;
  std::intptr_t filterCount = 0;
  const QVFileFilter* filters = nullptr;
  std::intptr_t a = 0;
  const char* title = nullptr;
  std::intptr_t b = 0;
  u16 c = 0;
  std::intptr_t d = 0, e = 0, f = 0;
};

// What happens in a window.
struct QVWindowHandler {
  u32 size = sizeof(QVWindowHandler);
  Callback<void(_t_QVWindow*, i32 x, i32 y, void* event)> mouseDown;
  Callback<void(_t_QVWindow*, QVRect*)> draw;
  Callback<HostBool(_t_QVWindow*, QVRect* inOut)> willBeResized;
  Callback<HostBool(_t_QVWindow*, i32 x, i32 y)> adjustCursor;
  Callback<void(_t_QVWindow*, QVRect*)> didResize;
};
struct oldQVWindowHandler {
  u32 size = sizeof(oldQVWindowHandler);
  Callback<void(_t_QVWindow*, i16 x, i16 y, void* event)> mouseDown;
  Callback<void(_t_QVWindow*, const oldQVRect*)> draw;
  Callback<HostBool(_t_QVWindow*, oldQVRect* inOut)> willBeResized;
  Callback<HostBool(_t_QVWindow*, i16 x, i16 y)> adjustCursor;
  Callback<void(_t_QVWindow*, const oldQVRect*)> didResize;
};

HOST_OPERATION(QuenView, 201, DocOpenFromFileOld,
               _t_QVDoc*(_t_QSPathNameRec*, _t_QSFileSysRec*, const char* title));
HOST_OPERATION(QuenView, 202, DocOpenFromFileWithParamsOld,
               _t_QVDoc*(_t_QSPathNameRec*, _t_QSFileSysRec*, const char* title, _t_oldQVDocOpenParams*));
HOST_OPERATION(QuenView, 203, DocOpenFromPDDocOld, _t_QVDoc*(_t_PDDoc*, const char* title));
HOST_OPERATION(QuenView, 204, DocOpenFromPDDocWithParamsOld,
               _t_QVDoc*(_t_PDDoc*, const char* title, _t_oldQVDocOpenParams*));
HOST_OPERATION(QuenView, 205, DocOpenFromQSFileWithParamsOld,
               _t_QVDoc*(_t_QSFileRec*, const char* title, _t_oldQVDocOpenParams*));
HOST_OPERATION(QuenView, 206, DocSetViewDefOld, void(_t_QVDoc*, _t_oldQVDocViewDef*));
HOST_OPERATION(QuenView, 207, DocGetViewDefOld, void(_t_QVDoc*, _t_oldQVDocViewDef* out));
HOST_OPERATION(QuenView, 208, DocRegisterSelectionServerOld, u16(SelectionServerRec*));
HOST_OPERATION(QuenView, 209, DocPrintPagesWithParamsOld, void(_t_QVDoc*, QVDocPrintParams*));
HOST_OPERATION(QuenView, 210, RegisterForPageViewDrawingOld,
               void(Callback<void(_t_QVPageView*, const oldQVRect*, void* data)> procedure, void*));
HOST_OPERATION(QuenView, 211, RegisterForPageViewClicksOld,
               void(Callback<u16(_t_QVPageView*, i16 x, i16 y, i32 flags, i32 clicks, void* data)> procedure,
                    void*));
HOST_OPERATION(QuenView, 212, RegisterForPageViewAdjustCursorOld,
               void(Callback<u16(_t_QVPageView*, i16 x, i16 y, void* data)> procedure, void*));
HOST_OPERATION(QuenView, 213, UnregisterForPageViewDrawingOld, void(AnyCallback procedure));
HOST_OPERATION(QuenView, 214, UnregisterForPageViewClicksOld, void(AnyCallback procedure));
HOST_OPERATION(QuenView, 215, UnregisterForPageViewAdjustCursorOld, void(AnyCallback procedure));
HOST_OPERATION(QuenView, 216, RegisterAnnotHandlerOld, void(_t_AnnotHandlerRec*));
HOST_OPERATION(QuenView, 217, RegisterToolOld, void(ToolRec*));
HOST_OPERATION(QuenView, 218, RegisterToolBarPositionOld, void(const char* name, u16, oldQVToolBarPosition*));
HOST_OPERATION(QuenView, 219, PageViewInvalidateRectOld, void(_t_QVPageView*, const oldQVRect*));
HOST_OPERATION(QuenView, 220, PageViewGetMousePositionOld, void(_t_QVPageView*, i16* x, i16* y));
HOST_OPERATION(QuenView, 221, PageViewGetMousePositionSnappedOld, void(_t_QVPageView*, i16* x, i16* y, u8));
HOST_OPERATION(QuenView, 222, PageViewSnapPointOld, void(_t_QVPageView*, i16* x, i16* y, u8));
HOST_OPERATION(QuenView, 223, PageViewSnapRectOld,
               void(_t_QVPageView*, i16 x1, i16 y1, i16 x2, i16 y2, const oldQVRect* start, oldQVRect* out,
                    std::intptr_t, std::intptr_t, const oldQVRect*));
HOST_OPERATION(QuenView, 224, PageViewDragOutNewRectOld, void(_t_QVPageView*, i16 x, i16 y, oldQVRect* out));
HOST_OPERATION(QuenView, 225, PageViewDragOutNewRectSnappedOld,
               std::intptr_t(_t_QVPageView*, i16 x, i16 y, oldQVRect* out, std::intptr_t, u16));
HOST_OPERATION(QuenView, 226, PageViewDragRectOld,
               void(_t_QVPageView*, i16 x, i16 y, const oldQVRect* start, oldQVRect* out, std::intptr_t,
                    const oldQVRect*));
HOST_OPERATION(QuenView, 227, PageViewDragRectSnappedOld,
               std::intptr_t(_t_QVPageView*, i16 x, i16 y, const oldQVRect* start, oldQVRect* out,
                             std::intptr_t, const oldQVRect*, std::intptr_t, u16));
HOST_OPERATION(QuenView, 228, PageViewDrawRectOld, void(_t_QVPageView*, const oldQVRect*));
HOST_OPERATION(QuenView, 229, PageViewGhostRectOutlineOld, void(_t_QVPageView*, const oldQVRect*));
HOST_OPERATION(QuenView, 230, PageViewInvertRectOld, void(_t_QVPageView*, const oldQVRect*, u16));
HOST_OPERATION(QuenView, 231, PageViewInsetRectOld, void(_t_QVPageView*, const oldQVRect*, u16));
HOST_OPERATION(QuenView, 232, PageViewDrawRectOutlineOld,
               void(_t_QVPageView*, const oldQVRect*, i16 width, const QSFixed* dash, i32 dashCount));
HOST_OPERATION(QuenView, 233, PageViewDrawRectOutlineWithHandlesOld,
               void(_t_QVPageView*, const oldQVRect*, u16, u16, std::intptr_t, std::intptr_t));
HOST_OPERATION(QuenView, 234, PageViewDrawCosObjOld, void(_t_QVPageView*, CosObj, const oldQVRect*));
HOST_OPERATION(QuenView, 235, PageViewDrawCosObjExOld,
               void(_t_QVPageView*, CosObj, const oldQVRect*, const _t_QSFixedMatrix*));
HOST_OPERATION(QuenView, 236, PageViewDrawAnnotSequenceOld,
               void(_t_QVPageView*, CosObj annot, const oldQVRect*));
HOST_OPERATION(QuenView, 237, PageViewScrollToOld, void(_t_QVPageView*, i16 x, i16 y));
HOST_OPERATION(QuenView, 238, PageViewScrollToRectOld,
               void(_t_QVPageView*, const oldQVRect*, u16 favourHorizontal, u16 favourVertical, i16 margin));
HOST_OPERATION(QuenView, 239, PageViewGetApertureOld, void(_t_QVPageView*, oldQVRect* out));
HOST_OPERATION(QuenView, 240, PageViewGetGrayRectOld, void(_t_QVPageView*, oldQVRect* out));
HOST_OPERATION(QuenView, 241, PageViewGetAnnotRectOld, void(_t_QVPageView*, CosObj annot, oldQVRect* out));
HOST_OPERATION(QuenView, 242, PageViewSetAnnotLocationOld, void(CosObj annot, _t_QVPageView*, i16 x, i16 y));
HOST_OPERATION(QuenView, 243, PageViewDoPopupMenuOld,
               std::intptr_t(_t_QVPageView*, _t_QVMenu*, i16 x, i16 y, u16, std::intptr_t));
HOST_OPERATION(QuenView, 244, PageViewPointInTextOld, u16(_t_QVPageView*, i16 x, i16 y, void* selection));
HOST_OPERATION(QuenView, 245, PageViewTrackTextOld,
               std::intptr_t(_t_QVPageView*, i16 x, i16 y, void* selection));
HOST_OPERATION(QuenView, 246, PageViewIsAnnotAtPointOld, u16(_t_QVPageView*, i16 x, i16 y, CosObj* out));
HOST_OPERATION(QuenView, 247, PageViewIsAnnotOfTypeAtPointOld,
               u16(_t_QVPageView*, i16 x, i16 y, Atom type, u16, CosObj* out));
HOST_OPERATION(QuenView, 248, PageViewIsBeadAtPointOld, u16(_t_QVPageView*, i16 x, i16 y, std::intptr_t));
HOST_OPERATION(QuenView, 249, PageViewDevicePointToPageOld,
               void(_t_QVPageView*, i16 x, i16 y, _t_QSFixedPoint* out));
HOST_OPERATION(QuenView, 250, PageViewPointToDeviceOld,
               void(_t_QVPageView*, const _t_QSFixedPoint*, i16* x, i16* y));
HOST_OPERATION(QuenView, 251, PageViewRectToDeviceOld,
               void(_t_QVPageView*, const _t_QSFixedRect*, oldQVRect* out));
HOST_OPERATION(QuenView, 252, PageViewDeviceRectToPageOld,
               void(_t_QVPageView*, const oldQVRect*, _t_QSFixedRect* out));
HOST_OPERATION(QuenView, 253, PageViewDeviceRectToPageRZOld,
               void(_t_QVPageView*, std::intptr_t, i16 x, i16 y, const oldQVRect*, _t_QSFixedRect* out));
HOST_OPERATION(QuenView, 254, RectHandleHitTestOld, i16(const oldQVRect*, u16, i16 x, i16 y));
HOST_OPERATION(QuenView, 255, WindowNewOld,
               _t_QVWindow*(std::intptr_t, std::intptr_t, oldQVWindowHandler*, std::intptr_t));
HOST_OPERATION(QuenView, 256, WindowNewFromPlatformThingOld,
               _t_QVWindow*(std::intptr_t, std::intptr_t, oldQVWindowHandler*, std::intptr_t, std::intptr_t));
HOST_OPERATION(QuenView, 257, WindowSetMinMaxSizeOld, void(_t_QVWindow*, const oldQVRect*));
HOST_OPERATION(QuenView, 258, WindowGetMinMaxSizeOld, void(_t_QVWindow*, oldQVRect* out));
HOST_OPERATION(QuenView, 259, WindowInvalidateRectOld, void(_t_QVWindow*, const oldQVRect*));
HOST_OPERATION(QuenView, 260, WindowGetInteriorOld, void(_t_QVWindow*, oldQVRect* out));
HOST_OPERATION(QuenView, 261, WindowSetFrameOld, void(_t_QVWindow*, const oldQVRect*));
HOST_OPERATION(QuenView, 262, WindowGetFrameOld, void(_t_QVWindow*, oldQVRect* out));
HOST_OPERATION(QuenView, 263, WindowSetTitleOld, void(_t_QVWindow*, const char*));
HOST_OPERATION(QuenView, 264, WindowGetTitleOld, void(_t_QVWindow*, char* out, i32 size));
HOST_OPERATION(QuenView, 265, OpenDialogOld,
               u16(oldQVOpenSaveDialogParamsRec*, std::intptr_t, std::intptr_t, std::intptr_t,
                   std::intptr_t));
HOST_OPERATION(QuenView, 266, SaveDialogOld,
               u16(oldQVOpenSaveDialogParamsRec*, std::intptr_t, std::intptr_t, std::intptr_t));
HOST_OPERATION(QuenView, 267, ChooseFolderDialogOld,
               u16(oldQVOpenSaveDialogParamsRec*, std::intptr_t, std::intptr_t));
