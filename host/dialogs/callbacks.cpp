#include "host/dialogs/callbacks.h"

#include <utility>

#include "host/api/userinterface.h"
#include "host/core/first_error.h"
#include "host/core/journal.h"

namespace host::dialogs {
namespace {

i32 depth = 0;
std::vector<std::shared_ptr<void>> kept;

template <class Object>
void tellDestroyed(Object& object) {
  if (const auto procedure = std::exchange(object.destroyProc, nullptr)) procedure(&object);
}

}  // namespace

CallingBack::CallingBack() { ++depth; }
CallingBack::~CallingBack() {
  if (--depth == 0) kept.clear();
}
void CallingBack::keep(std::shared_ptr<void> destroyed) const { kept.push_back(std::move(destroyed)); }

void defaultDraw(Dialog& dialog, IKDMDrawer drawer) {
  const CallingBack callingBack;
  for (Element* item : dialog.top->items())
    if (item->isSeen() && !item->isGone) draw(*item, drawer);
}

void defaultDraw(Element& item, IKDMDrawer drawer) {
  const CallingBack callingBack;
  note("kdmItem_DefaultDraw " + nameOfItem(item.id));
  void* port = drawer && drawer->port ? drawer->port : item.dialog();
  if (item.pictureKind == kUITDrawnOnDemand)
    item.send(kUITDrawPicture, port);
  else if (item.icon)
    hostQuenViewUserInterface_IconDrawInRect(static_cast<_t_QVIconBundleRec6*>(item.icon), &item.bounds, port,
                                             1);
  if (item.list) draw(*item.list, drawer);
}

void defaultDraw(List& list, IKDMDrawer drawer) {
  for (const auto& entry : std::vector(list.entries)) draw(*entry, drawer);
}

void defaultNotify(Dialog& dialog, IKDMNotifier notifier) {
  if (!notifier || notifier->type != std::string_view(kKDMUserChangedNotifier)) return;
  const i32 id = behind<Element>(notifier->item).id;
  if (id == kKDMOK || id == kKDMCancel) endRun(dialog, id);
}

void defaultNotify(Element& item, IKDMNotifier notifier) {
  if (Dialog* dialog = item.dialog()) notify(*dialog, notifier);
}

void defaultNotify(List& list, IKDMNotifier notifier) {
  if (list.element) notify(*list.element, notifier);
}

void defaultNotify(Entry& entry, IKDMNotifier notifier) {
  if (entry.list) notify(*entry.list, notifier);
}

void refresh(Dialog& dialog) {
  _Opaque_KDMDrawer drawer{&dialog};
  if (dialog.isShown && dialog.isUpdated) draw(dialog, &drawer);
}

void endRun(Dialog& dialog, i32 item) {
  if (dialog.isModal && !dialog.hasEnded()) dialog.endedWith = item;
}

void destroy(Element& element) {
  if (std::exchange(element.isGone, true)) return;
  const CallingBack callingBack;
  callingBack.keep(element.shared_from_this());
  FirstError errors;
  for (const auto& child : std::vector(element.children)) errors.during([&] { destroy(*child); });
  if (element.list) {
    for (const auto& entry : std::vector(element.list->entries)) errors.during([&] { destroy(*entry); });
    errors.during([&] { tellDestroyed(*element.list); });
  }
  errors.during([&] { tellDestroyed(element); });
  errors.during([&] { element.send(kUITItemDeleted); });
  element.detach();
  errors.raise();
}

void destroy(Entry& entry) {
  if (std::exchange(entry.isGone, true)) return;
  const CallingBack callingBack;
  FirstError errors;
  errors.during([&] { tellDestroyed(entry); });
  std::erase_if(entry.list->entries, [&](const std::shared_ptr<Entry>& one) {
    if (one.get() == &entry) callingBack.keep(one);
    return one.get() == &entry;
  });
  errors.raise();
}

std::string nameOfItem(i32 id) {
  if (id >> 24 == 0) return std::to_string(id);
  return {'\'', char(id >> 24), char(id >> 16), char(id >> 8), char(id), '\''};
}

}  // namespace host::dialogs
