// The viewer's operations in their current form, for a host that has only the older entries. compat_stub.h
// says how arguments are converted; those that take procedures are in page_view_procedures.h, handlers.h and
// windows.h.
#pragma once

#include "host/api/view_old.h"
#include "plugin/library/older_viewer/compat_stub.h"

// --- documents ---

inline constexpr CompatStub<hostQuenView_DocOpenFromFileOld> QVDocOpenFromFileCompatStub;
inline constexpr CompatStub<hostQuenView_DocOpenFromFileWithParamsOld> QVDocOpenFromFileWithParamsCompatStub;
inline constexpr CompatStub<hostQuenView_DocOpenFromPDDocOld> QVDocOpenFromPDDocCompatStub;
inline constexpr CompatStub<hostQuenView_DocOpenFromPDDocWithParamsOld>
    QVDocOpenFromPDDocWithParamsCompatStub;
inline constexpr CompatStub<hostQuenView_DocOpenFromQSFileWithParamsOld>
    QVDocOpenFromQSFileWithParamsCompatStub;
inline constexpr CompatStub<hostQuenView_DocSetViewDefOld> QVDocSetViewDefCompatStub;
// The size of the caller's record stays.
void QVDocGetViewDefCompatStub(_t_QVDoc* document, _t_QVDocViewDef* out);
// Changes the flags in the caller's record.
void QVDocPrintPagesWithParamsCompatStub(_t_QVDoc* document, QVDocPrintParams* params);

// --- page views ---

inline constexpr CompatStub<hostQuenView_PageViewInvalidateRectOld> QVPageViewInvalidateRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewGetMousePositionOld> QVPageViewGetMousePositionCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewGetMousePositionSnappedOld>
    QVPageViewGetMousePositionSnappedCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewInvertRectOld> QVPageViewInvertRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDrawRectOutlineOld> QVPageViewDrawRectOutlineCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDrawRectOld> QVPageViewDrawRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewGhostRectOutlineOld> QVPageViewGhostRectOutlineCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDrawCosObjOld> QVPageViewDrawCosObjCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDrawCosObjExOld> QVPageViewDrawCosObjExCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewInsetRectOld> QVPageViewInsetRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDrawRectOutlineWithHandlesOld>
    QVPageViewDrawRectOutlineWithHandlesCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewScrollToOld> QVPageViewScrollToCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewScrollToRectOld> QVPageViewScrollToRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewGetApertureOld> QVPageViewGetApertureCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewGetGrayRectOld> QVPageViewGetGrayRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDragOutNewRectOld> QVPageViewDragOutNewRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDragOutNewRectSnappedOld>
    QVPageViewDragOutNewRectSnappedCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDragRectOld> QVPageViewDragRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDragRectSnappedOld> QVPageViewDragRectSnappedCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewSnapRectOld> QVPageViewSnapRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDoPopupMenuOld> QVPageViewDoPopupMenuCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewPointInTextOld> QVPageViewPointInTextCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewTrackTextOld> QVPageViewTrackTextHostCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewIsAnnotAtPointOld> QVPageViewIsAnnotAtPointCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewIsAnnotOfTypeAtPointOld>
    QVPageViewIsAnnotOfTypeAtPointCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewIsBeadAtPointOld> QVPageViewIsBeadAtPointCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewGetAnnotRectOld> QVPageViewGetAnnotRectCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDrawAnnotSequenceOld> QVPageViewDrawAnnotSequenceCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewSetAnnotLocationOld> QVPageViewSetAnnotLocationCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDevicePointToPageOld> QVPageViewDevicePointToPageCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewPointToDeviceOld> QVPageViewPointToDeviceCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewRectToDeviceOld> QVPageViewRectToDeviceCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDeviceRectToPageOld> QVPageViewDeviceRectToPageCompatStub;
inline constexpr CompatStub<hostQuenView_PageViewDeviceRectToPageRZOld>
    QVPageViewDeviceRectToPageRZCompatStub;
inline constexpr CompatStub<hostQuenView_RectHandleHitTestOld> QVRectHandleHitTestCompatStub;
// Moves the point.
void QVPageViewSnapPointCompatStub(_t_QVPageView* view, i32* x, i32* y, u8 flag);

// --- windows ---

inline constexpr CompatStub<hostQuenView_WindowSetMinMaxSizeOld> QVWindowSetMinMaxSizeCompatStub;
inline constexpr CompatStub<hostQuenView_WindowGetMinMaxSizeOld> QVWindowGetMinMaxSizeCompatStub;
inline constexpr CompatStub<hostQuenView_WindowInvalidateRectOld> QVWindowInvalidateRectCompatStub;
inline constexpr CompatStub<hostQuenView_WindowGetInteriorOld> QVWindowGetInteriorCompatStub;
inline constexpr CompatStub<hostQuenView_WindowSetFrameOld> QVWindowSetFrameCompatStub;
inline constexpr CompatStub<hostQuenView_WindowGetFrameOld> QVWindowGetFrameCompatStub;
inline constexpr CompatStub<hostQuenView_WindowSetTitleOld> QVWindowSetTitleCompatStub;
// Of a longer title the first 1,023 bytes.
void QVWindowGetTitleCompatStub(_t_QVWindow* window, _t_QSTextRec* out);

// --- the application ---

inline constexpr CompatStub<hostQuenView_OpenDialogOld> QVAppOpenDialogCompatStub;
inline constexpr CompatStub<hostQuenView_SaveDialogOld> QVAppSaveDialogCompatStub;
inline constexpr CompatStub<hostQuenView_ChooseFolderDialogOld> QVAppChooseFolderDialogCompatStub;
void QVAppRegisterToolBarPositionCompatStub(const char* name, u16 flag, const QVToolBarPosition* position);
