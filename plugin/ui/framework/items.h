// Objects that stand for an item, a list or an entry of a dialog. What they all do, and who owns them:
// plugin/ui/framework/wrapper.h.
#pragma once

#include <functional>

#include "plugin/ui/framework/suite_calls.h"
#include "plugin/ui/framework/wrapper.h"

class BaseKDMItem : public KDMWrapper<IKDMItem> {
 public:
  // Without an item it waits for Create.
  explicit BaseKDMItem(IKDMItem item = nullptr, void* userData = nullptr) : KDMWrapper(item, userData) {}
  // Takes its item with it.
  ~BaseKDMItem() override;

  // A new item in the dialog, for which it stands from now on. Null when the host makes none.
  virtual IKDMItem Create(IKDMDialog dialog, const _t_QSRect& rect, const char* type, i32 id);

 protected:
  // Called by Create. Anything but 0 refuses the item.
  virtual i32 Init() { return 0; }

 private:
  static i32 InitProc(IKDMItem item);
};

// An item that does something when the user has pressed or changed it, after the dialog has heard of that.
class KDMActionItem : public BaseKDMItem {
 public:
  KDMActionItem(IKDMItem item, std::function<void()> action)
      : BaseKDMItem(item), m_action(std::move(action)) {}
  void Notify(IKDMNotifier notifier) override;

 private:
  const std::function<void()> m_action;
};

// An item that is drawn off the screen first, so that it doesn't flicker.
class BaseKDMImageItem : public BaseKDMItem {
 public:
  using BaseKDMItem::BaseKDMItem;
  void BaseDraw(IKDMDrawer drawer) override;
};

// The list stays with its item.
class BaseKDMList : public KDMWrapper<IKDMList> {
 public:
  explicit BaseKDMList(IKDMList list, void* userData = nullptr) : KDMWrapper(list, userData) {}
};

class BaseKDMEntry : public KDMWrapper<IKDMEntry> {
 public:
  explicit BaseKDMEntry(IKDMEntry entry, void* userData = nullptr) : KDMWrapper(entry, userData) {}
  // Takes its entry out of the list.
  ~BaseKDMEntry() override;
};

// An image off the screen with a drawer on it.
class KDMOffscreenImage {
 public:
  KDMOffscreenImage(i32 width, i32 height)
      : m_image(kdmImage_Create(width, height, 0)), m_drawer(kdmImage_BeginDrawer(m_image)) {}
  ~KDMOffscreenImage();
  KDMOffscreenImage(const KDMOffscreenImage&) = delete;
  KDMOffscreenImage& operator=(const KDMOffscreenImage&) = delete;

  IKDMDrawer drawer() const { return m_drawer; }
  // Ends the drawing on it.
  IKDMImage finish();

 private:
  const IKDMImage m_image;
  IKDMDrawer m_drawer;
};
