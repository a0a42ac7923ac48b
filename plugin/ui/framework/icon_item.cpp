/*
 * Shows an icon in a toolkit picture item, either by handing over the image once or by drawing it
 * whenever the toolkit asks. Init looks up the item and, for drawing on demand, installs two
 * handlers that lead back to the object; they are removed by the destructor or forgotten when the
 * item is deleted first. DrawIconInKDMDlg serves dialogs that draw their items themselves.
 */
#include "plugin/ui/framework/icon_item.h"

#include "host/api/userinterface.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/ui/framework/toolkit_items.h"

namespace {

constexpr i32 kImageSlot = 1;
enum IconPlacement : i32 { kCentred = 0, kFilling = 1 };

CUITIconItem* iconItemOf(UITEvent event) {
  return static_cast<CUITIconItem*>(resultOf(uitEventTranslator_GetUserData, event));
}

}  // namespace

CUITIconItem::~CUITIconItem() {
  guard([&] { removeHandlers(); }, swallow);
}

void CUITIconItem::Init(IKDMItem item, _t_QVIconBundleRec6* icon, bool onDemand) {
  // Lets Init be called again for another item: the old handlers must go while m_item still names
  // the old one.
  removeHandlers();
  m_item = kdmUITConversion_GetUITItem(item);
  // Only the pointer is kept and DoDraw uses it later, so the icon must stay alive while it is
  // drawn on demand.
  m_icon = icon;
  m_onDemand = onDemand;
  if (m_item) InternalInit();
}

void CUITIconItem::InternalInit() {
  const UITPicture picture = resultOf(uitPictureStatic_FromItem, m_item);
  const _t_QSRect rect = CUITItem::GetRect(m_item);
  uitPictureStatic_SetImageFormat(picture, m_onDemand ? kUITDrawnOnDemand : kUITOwnImage,
                                  rect.right - rect.left, rect.bottom - rect.top, m_onDemand ? 24 : 32);
  uitPictureStatic_SetImage(picture, kImageSlot, m_onDemand ? nullptr : m_icon);
  uitPictureStatic_SelectImage(picture, kImageSlot);
  if (!m_onDemand) return;
  uitPictureStatic_AddEventHandler(picture, kUITDrawPicture, ImageCallBack, this, &m_drawHandler);
  // Without this the destructor would try to remove handlers from an item that no longer exists.
  uitItem_AddEventHandler(m_item, kUITItemDeleted, UITDeleteCallBack, this, &m_deleteHandler);
}

void CUITIconItem::removeHandlers() {
  if (m_drawHandler)
    uitPictureStatic_RemoveEventHandler(resultOf(uitPictureStatic_FromItem, m_item), m_drawHandler);
  if (m_deleteHandler) uitItem_RemoveEventHandler(m_item, m_deleteHandler);
  // Comes last, since the removals above need m_item and the ids that it clears.
  ResetHandlerID();
}

void CUITIconItem::ResetHandlerID() {
  m_drawHandler = m_deleteHandler = 0;
  m_item = nullptr;
}

// The picture may have moved since Init, when a text above it grew.
void CUITIconItem::DoDraw(void* port) {
  const _t_QSRect rect = CUITItem::GetRect(m_item);
  if (m_icon) hostQuenViewUserInterface_IconDrawInRect(m_icon, &rect, port, kFilling);
}

void CUITIconItem::ImageCallBack(UITEvent event) {
  guard(
      [&] {
        CUITIconItem* item = iconItemOf(event);
        void* port = resultOf(uitEventTranslator_GetDrawContext, event);
        if (item && port) item->DoDraw(port);
      },
      swallow);
}

void CUITIconItem::UITDeleteCallBack(UITEvent event) {
  // Only forgets the item and the ids; the object itself belongs to someone else and remains.
  if (CUITIconItem* item = guard([&] { return iconItemOf(event); }, fail(nullptr))) item->ResetHandlerID();
}

// The item's user data must be the icon or null; with null nothing is drawn.
void DrawIconInKDMDlg(IKDMItem item, IKDMDrawer drawer) {
  auto* icon = static_cast<_t_QVIconBundleRec6*>(kdmItem_GetUserData(item));
  const _t_QSRect bounds = kdmItem_GetBoundsRect(item);
  if (icon) hostQuenViewUserInterface_IconDrawInRect(icon, &bounds, kdmDrawer_GetPortRef(drawer), kCentred);
}
