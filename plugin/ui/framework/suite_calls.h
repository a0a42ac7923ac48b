// The operations of the dialog manager and the toolkit as functions: kdmDialog_GetItem(dialog, id) is GetItem
// of the dialog suite. What they do is said in host/api/dialogs.h and host/api/toolkit.h.
#pragma once

#include "plugin/ui/framework/suites.h"

#define SUITE_CALL(prefix, Suite, name) inline constexpr auto prefix##_##name = callOf<Suite>(&Suite::name)

SUITE_CALL(kdmBasic, KDMBasicSuite, ChooseColor);
SUITE_CALL(kdmHost, KDMHostSuite, OnOK);
SUITE_CALL(kdmUnixHost, KDMUnixHostSuite, GetModalParent);
SUITE_CALL(kdmUnixHost, KDMUnixHostSuite, SetModalParent);

SUITE_CALL(kdmUITConversion, KDMUITConversionSuite, Modal);
SUITE_CALL(kdmUITConversion, KDMUITConversionSuite, CreateDialog);
SUITE_CALL(kdmUITConversion, KDMUITConversionSuite, FindItem);
SUITE_CALL(kdmUITConversion, KDMUITConversionSuite, GetKDMItem);
SUITE_CALL(kdmUITConversion, KDMUITConversionSuite, GetUITItem);

SUITE_CALL(kdmDialog, KDMDialogSuite, GetUserData);
SUITE_CALL(kdmDialog, KDMDialogSuite, SetUserData);
SUITE_CALL(kdmDialog, KDMDialogSuite, SetDrawProc);
SUITE_CALL(kdmDialog, KDMDialogSuite, SetTrackProc);
SUITE_CALL(kdmDialog, KDMDialogSuite, SetNotifyProc);
SUITE_CALL(kdmDialog, KDMDialogSuite, SetDestroyProc);
SUITE_CALL(kdmDialog, KDMDialogSuite, DefaultDraw);
SUITE_CALL(kdmDialog, KDMDialogSuite, DefaultTrack);
SUITE_CALL(kdmDialog, KDMDialogSuite, DefaultNotify);
SUITE_CALL(kdmDialog, KDMDialogSuite, Modal);
SUITE_CALL(kdmDialog, KDMDialogSuite, DisplayAsModal);
SUITE_CALL(kdmDialog, KDMDialogSuite, EndModal);
SUITE_CALL(kdmDialog, KDMDialogSuite, Destroy);
SUITE_CALL(kdmDialog, KDMDialogSuite, GetItem);
SUITE_CALL(kdmDialog, KDMDialogSuite, GetNextItem);
SUITE_CALL(kdmDialog, KDMDialogSuite, GetBoundsRect);
SUITE_CALL(kdmDialog, KDMDialogSuite, SetBoundsRect);
SUITE_CALL(kdmDialog, KDMDialogSuite, GetLocalRect);
SUITE_CALL(kdmDialog, KDMDialogSuite, Move);
SUITE_CALL(kdmDialog, KDMDialogSuite, Size);
SUITE_CALL(kdmDialog, KDMDialogSuite, Show);
SUITE_CALL(kdmDialog, KDMDialogSuite, Refresh);
SUITE_CALL(kdmDialog, KDMDialogSuite, GetUpdateEnabled);
SUITE_CALL(kdmDialog, KDMDialogSuite, SetUpdateEnabled);
SUITE_CALL(kdmDialog, KDMDialogSuite, GetDialogStyle);
SUITE_CALL(kdmDialog, KDMDialogSuite, GetWindowRef);

SUITE_CALL(kdmItem, KDMItemSuite, GetUserData);
SUITE_CALL(kdmItem, KDMItemSuite, SetUserData);
SUITE_CALL(kdmItem, KDMItemSuite, SetDrawProc);
SUITE_CALL(kdmItem, KDMItemSuite, Create);
SUITE_CALL(kdmItem, KDMItemSuite, Destroy);
SUITE_CALL(kdmItem, KDMItemSuite, GetID);
SUITE_CALL(kdmItem, KDMItemSuite, GetDialog);
SUITE_CALL(kdmItem, KDMItemSuite, GetItemType);
SUITE_CALL(kdmItem, KDMItemSuite, GetItemStyle);
SUITE_CALL(kdmItem, KDMItemSuite, SetCustomFlag);
SUITE_CALL(kdmItem, KDMItemSuite, Enable);
SUITE_CALL(kdmItem, KDMItemSuite, IsEnabled);
SUITE_CALL(kdmItem, KDMItemSuite, Show);
SUITE_CALL(kdmItem, KDMItemSuite, GetBooleanValue);
SUITE_CALL(kdmItem, KDMItemSuite, SetBooleanValue);
SUITE_CALL(kdmItem, KDMItemSuite, GetIntValue);
SUITE_CALL(kdmItem, KDMItemSuite, SetIntValue);
SUITE_CALL(kdmItem, KDMItemSuite, SetMinIntValue);
SUITE_CALL(kdmItem, KDMItemSuite, SetMaxIntValue);
SUITE_CALL(kdmItem, KDMItemSuite, SetMaxTextLength);
SUITE_CALL(kdmItem, KDMItemSuite, GetFont);
SUITE_CALL(kdmItem, KDMItemSuite, GetBoundsRect);
SUITE_CALL(kdmItem, KDMItemSuite, SetBoundsRect);
SUITE_CALL(kdmItem, KDMItemSuite, Move);
SUITE_CALL(kdmItem, KDMItemSuite, GetLocalRect);
SUITE_CALL(kdmItem, KDMItemSuite, GetList);
SUITE_CALL(kdmItem, KDMItemSuite, GetHierarchyList);
SUITE_CALL(kdmItem, KDMItemSuite, Invalidate);
SUITE_CALL(kdmItem, KDMItemSuite, Update);

SUITE_CALL(kdmList, KDMListSuite, NumberOfEntries);
SUITE_CALL(kdmList, KDMListSuite, InsertEntry);
SUITE_CALL(kdmList, KDMListSuite, RemoveEntry);
SUITE_CALL(kdmList, KDMListSuite, IndexEntry);
SUITE_CALL(kdmList, KDMListSuite, GetEntry);
SUITE_CALL(kdmList, KDMListSuite, GetActiveEntry);
SUITE_CALL(kdmList, KDMListSuite, IndexSelectedEntry);
SUITE_CALL(kdmList, KDMListSuite, NumberOfSelectedEntries);

SUITE_CALL(kdmEntry, KDMEntrySuite, GetUserData);
SUITE_CALL(kdmEntry, KDMEntrySuite, SetUserData);
SUITE_CALL(kdmEntry, KDMEntrySuite, GetList);
SUITE_CALL(kdmEntry, KDMEntrySuite, GetIndex);
SUITE_CALL(kdmEntry, KDMEntrySuite, SetID);
SUITE_CALL(kdmEntry, KDMEntrySuite, Select);
SUITE_CALL(kdmEntry, KDMEntrySuite, Activate);
SUITE_CALL(kdmEntry, KDMEntrySuite, MakeSeparator);

SUITE_CALL(kdmHierarchyList, KDMHierarchyListSuite, NumberOfEntries);
SUITE_CALL(kdmHierarchyList, KDMHierarchyListSuite, RemoveEntry);

SUITE_CALL(kdmNotifier, KDMNotifierSuite, GetItem);
SUITE_CALL(kdmNotifier, KDMNotifierSuite, IsNotifierType);
SUITE_CALL(kdmTracker, KDMTrackerSuite, GetAction);
SUITE_CALL(kdmTracker, KDMTrackerSuite, GetVirtualKey);

SUITE_CALL(kdmDrawer, KDMDrawerSuite, Create);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, Destroy);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, GetWindowPort);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, ReleaseWindowPort);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, GetPortRef);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, SetFont);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, GetTextWidthW);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, GetTextRectHeightW);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, GetColorIndex);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, SetColorIndex);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, GetRGBColor);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, SetRGBColor);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, FillRect);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, FrameRect);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, DrawStyledRect);
SUITE_CALL(kdmDrawer, KDMDrawerSuite, DrawImage);

SUITE_CALL(kdmImage, KDMImageSuite, Create);
SUITE_CALL(kdmImage, KDMImageSuite, Destroy);
SUITE_CALL(kdmImage, KDMImageSuite, BeginDrawer);
SUITE_CALL(kdmImage, KDMImageSuite, EndDrawer);

SUITE_CALL(uitItem, UITItemSuite, GetConstants);
SUITE_CALL(uitItem, UITItemSuite, GetParent);
SUITE_CALL(uitItem, UITItemSuite, GetChildCount);
SUITE_CALL(uitItem, UITItemSuite, GetChild);
SUITE_CALL(uitItem, UITItemSuite, AsVisualObject);
SUITE_CALL(uitItem, UITItemSuite, SetParent);
SUITE_CALL(uitItem, UITItemSuite, AddEventHandler);
SUITE_CALL(uitItem, UITItemSuite, RemoveEventHandler);

SUITE_CALL(uitVisualObject, UITVisualObjectSuite, GetConstants);
SUITE_CALL(uitVisualObject, UITVisualObjectSuite, GetRectProperty);
SUITE_CALL(uitVisualObject, UITVisualObjectSuite, SetRectProperty);
SUITE_CALL(uitVisualObject, UITVisualObjectSuite, SetTextProperty);
SUITE_CALL(uitVisualObject, UITVisualObjectSuite, SetVisible);

SUITE_CALL(uitTabGroup, UITTabGroupSuite, FromItem);
SUITE_CALL(uitTabGroup, UITTabGroupSuite, GetSelectedTab);
SUITE_CALL(uitTabGroup, UITTabGroupSuite, SelectTab);
SUITE_CALL(uitTab, UITTabSuite, Create);
SUITE_CALL(uitTab, UITTabSuite, AsPane);
SUITE_CALL(uitPane, UITPaneSuite, AsItem);

SUITE_CALL(uitPictureStatic, UITPictureStaticSuite, FromItem);
SUITE_CALL(uitPictureStatic, UITPictureStaticSuite, SetImageFormat);
SUITE_CALL(uitPictureStatic, UITPictureStaticSuite, SetImage);
SUITE_CALL(uitPictureStatic, UITPictureStaticSuite, SelectImage);
SUITE_CALL(uitPictureStatic, UITPictureStaticSuite, AddEventHandler);
SUITE_CALL(uitPictureStatic, UITPictureStaticSuite, RemoveEventHandler);

SUITE_CALL(uitEventTranslator, UITEventSuite, GetUserData);
SUITE_CALL(uitEventTranslator, UITEventSuite, GetDrawContext);

#undef SUITE_CALL

// Whether the user pressed, chose or typed something, and the id of the item; 0 for the dialog itself.
inline bool isUserChange(IKDMNotifier notifier) {
  return kdmNotifier_IsNotifierType(notifier, kKDMUserChangedNotifier);
}
inline i32 notifyingItem(IKDMNotifier notifier) { return kdmItem_GetID(kdmNotifier_GetItem(notifier)); }
