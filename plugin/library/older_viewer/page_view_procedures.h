// Procedures that hear of drawing, clicks and the cursor in all page views, on a host with only the older
// entries. The newest is called first. They may register and unregister while they are called.
#pragma once

#include "host/api/view_old.h"

using PageViewDrawProc = Callback<void(_t_QVPageView* view, const QVRect* rect, void* data)>;
// These two answer true when nobody else need be asked.
using PageViewClickProc =
    Callback<HostBool(_t_QVPageView* view, i32 x, i32 y, i32 flags, i32 clicks, void* data)>;
using PageViewCursorProc = Callback<HostBool(_t_QVPageView* view, i32 x, i32 y, void* data)>;

void QVAppRegisterForPageViewDrawingCompatStub(PageViewDrawProc procedure, void* data);
void QVAppRegisterForPageViewClicksCompatStub(PageViewClickProc procedure, void* data);
void QVAppRegisterForPageViewAdjustCursorCompatStub(PageViewCursorProc procedure, void* data);

// Each takes back the procedure's newest registration, if it has one.
void QVAppUnregisterForPageViewDrawingCompatStub(PageViewDrawProc procedure);
void QVAppUnregisterForPageViewClicksCompatStub(PageViewClickProc procedure);
void QVAppUnregisterForPageViewAdjustCursorCompatStub(PageViewCursorProc procedure);
