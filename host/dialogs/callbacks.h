// How the host calls the procedures of dialogs, items, lists and entries, and what it does where there is
// none.
#pragma once

#include "host/dialogs/objects.h"

namespace host::dialogs {

// Held by every operation that calls back. Whatever is destroyed stays readable until the outermost one ends.
class CallingBack {
 public:
  CallingBack();
  ~CallingBack();
  CallingBack(const CallingBack&) = delete;
  CallingBack& operator=(const CallingBack&) = delete;

  void keep(std::shared_ptr<void> destroyed) const;
};

void defaultDraw(Dialog& dialog, IKDMDrawer drawer);
void defaultDraw(Element& item, IKDMDrawer drawer);
void defaultDraw(List& list, IKDMDrawer drawer);
inline void defaultDraw(Entry&, IKDMDrawer) {}

// Each passes the notifier on to what it stands in. A dialog ends its run for OK and Cancel.
void defaultNotify(Dialog& dialog, IKDMNotifier notifier);
void defaultNotify(Element& item, IKDMNotifier notifier);
void defaultNotify(List& list, IKDMNotifier notifier);
void defaultNotify(Entry& entry, IKDMNotifier notifier);

template <class Object>
void draw(Object& object, IKDMDrawer drawer) {
  const CallingBack callingBack;
  if (object.drawProc)
    object.drawProc(&object, drawer);
  else
    defaultDraw(object, drawer);
}

template <class Object>
void notify(Object& object, IKDMNotifier notifier) {
  const CallingBack callingBack;
  if (object.notifyProc)
    object.notifyProc(&object, notifier);
  else
    defaultNotify(object, notifier);
}

// Draws it now, if it is shown and updated.
void refresh(Dialog& dialog);
// The first end of a run decides.
void endRun(Dialog& dialog, i32 item);

// With all that is in it, children first; also when a procedure raises. Nothing the second time.
void destroy(Element& element);
void destroy(Entry& entry);

// An item's id as layouts write it.
std::string nameOfItem(i32 id);

}  // namespace host::dialogs
