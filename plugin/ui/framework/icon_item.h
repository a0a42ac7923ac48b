// Shows an icon of the viewer in a picture of a dialog. It may go before the dialog or after it.
#pragma once

#include "host/api/view_records.h"
#include "plugin/ui/framework/suites.h"

class CUITIconItem {
 public:
  CUITIconItem() = default;
  CUITIconItem(const CUITIconItem&) = delete;
  CUITIconItem& operator=(const CUITIconItem&) = delete;
  virtual ~CUITIconItem();

  // `onDemand`: it draws the icon each time; else the icon becomes the picture's own image. Item and icon may
  // be null.
  void Init(IKDMItem item, _t_QVIconBundleRec6* icon, bool onDemand = true);

 protected:
  virtual void DoDraw(void* port);

 private:
  void InternalInit();
  void ResetHandlerID();
  void removeHandlers();
  static void ImageCallBack(UITEvent event);
  static void UITDeleteCallBack(UITEvent event);

  _t_QVIconBundleRec6* m_icon = nullptr;
  UITItem m_item = nullptr;
  bool m_onDemand = false;
  i32 m_drawHandler = 0;
  i32 m_deleteHandler = 0;
};

// A draw procedure for an item whose user data is an icon or null: the icon stands in the item's middle.
void DrawIconInKDMDlg(IKDMItem item, IKDMDrawer drawer);
