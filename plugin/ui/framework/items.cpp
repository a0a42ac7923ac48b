#include "plugin/ui/framework/items.h"

BaseKDMItem::~BaseKDMItem() {
  if (const IKDMItem item = detach()) guard([&] { kdmItem_Destroy(item); }, swallow);
}

IKDMItem BaseKDMItem::Create(IKDMDialog dialog, const _t_QSRect& rect, const char* type, i32 id) {
  detach();
  return kdmItem_Create(dialog, id, type, &rect, InitProc, static_cast<KDMWrapper*>(this), 0);
}

i32 BaseKDMItem::InitProc(IKDMItem item) {
  auto* wrapper = static_cast<BaseKDMItem*>(wrapperOf(item));
  if (!wrapper) return kKDMBadParameter;
  wrapper->attach(item);
  return wrapper->Init();
}

void KDMActionItem::Notify(IKDMNotifier notifier) {
  BaseKDMItem::Notify(notifier);
  if (isUserChange(notifier)) m_action();
}

void BaseKDMImageItem::BaseDraw(IKDMDrawer drawer) {
  const _t_QSRect local = kdmItem_GetLocalRect(*this);
  KDMOffscreenImage image(local.right, local.bottom);
  Draw(image.drawer());
  kdmDrawer_DrawImage(drawer, image.finish(), {});
}

BaseKDMEntry::~BaseKDMEntry() {
  if (const IKDMEntry entry = detach())
    guard([&] { kdmList_RemoveEntry(kdmEntry_GetList(entry), kdmEntry_GetIndex(entry)); }, swallow);
}

IKDMImage KDMOffscreenImage::finish() {
  if (std::exchange(m_drawer, nullptr)) kdmImage_EndDrawer(m_image);
  return m_image;
}

KDMOffscreenImage::~KDMOffscreenImage() {
  guard([&] { kdmImage_Destroy(finish()); }, swallow);
}
