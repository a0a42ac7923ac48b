#include "host/dialogs/user.h"

#include <algorithm>

#include "host/dialogs/callbacks.h"
#include "host/dialogs/text_measure.h"
#include "host/viewer/user.h"

namespace host::dialogs {
namespace {

// Tabs may hold items of the same id: the user sees one.
Element* reach(IKDMDialog handle, i32 id, std::initializer_list<Kind> kinds) {
  if (hasEnded(handle) || !behind<Dialog>(handle).isShown) return nullptr;
  for (Element* item : behind<Dialog>(handle).top->items())
    if (item->id == id && item->isInReach() && std::count(kinds.begin(), kinds.end(), item->kind))
      return item;
  return nullptr;
}

template <class First>
void tellChanged(First& first, Element& item) {
  _Opaque_KDMNotifier notifier{kKDMUserChangedNotifier, &item};
  notify(first, &notifier);
}

void turnOn(Element& radio) {
  for (Element* other : radio.dialog()->top->items())
    if (other->kind == Kind::kRadio && other->radioGroup == radio.radioGroup) other->isOn = other == &radio;
}

void pickColour(_t_PDColorValueRec& colour) {
  const auto share = [](u16 component) -> QSFixed { return component == 0xFFFF ? 0x10000 : component; };
  if (const std::optional<_t_QSRGBColor> picked = next(dialogUser().colours))
    colour = {1, {share(picked->red), share(picked->green), share(picked->blue)}};
}

}  // namespace

DialogUser& dialogUser() {
  static DialogUser one;
  return one;
}

bool press(IKDMDialog dialog, i32 id) {
  Element* item = reach(dialog, id, {Kind::kButton, Kind::kPictureButton, Kind::kCheck, Kind::kRadio});
  if (!item) return false;
  if (item->kind == Kind::kCheck) item->isOn = !item->isOn;
  if (item->kind == Kind::kRadio) turnOn(*item);
  if (item->pickedColour) pickColour(*item->pickedColour);
  tellChanged(*item, *item);
  return true;
}

bool choose(IKDMDialog dialog, i32 id, i32 index) {
  Element* item = reach(dialog, id, {Kind::kPopup, Kind::kEditPopup, Kind::kList, Kind::kTree});
  if (!item) return false;
  if (index == -1 && !item->isPopup()) {
    item->list->deselectAll();
    tellChanged(*item->list, *item);
    return true;
  }
  Entry* entry = item->list->at(index);
  if (!entry || entry->isSeparator) return false;
  if (!(item->style & kKDMMultiSelect)) item->list->deselectAll();
  entry->select(true);
  tellChanged(*entry, *item);
  return true;
}

bool type(IKDMDialog dialog, i32 id, std::u16string_view text) {
  Element* item = reach(dialog, id, {Kind::kEdit, Kind::kEditPopup});
  if (!item) return false;
  item->text = cutText(text, item->maxTypedLength.value_or(text.size()));
  tellChanged(*item, *item);
  return true;
}

bool pickTab(IKDMDialog dialog, i32 id, i32 index) {
  Element* tabs = reach(dialog, id, {Kind::kTabs});
  if (!tabs || index < 0 || index >= std::ssize(tabs->children)) return false;
  const CallingBack callingBack;
  tabs->children[index]->selectTab();
  tabs->send(kUITTabSelected);
  return true;
}

i32 pressKey(IKDMDialog handle, i32 virtualKey) {
  const Dialog& dialog = behind<Dialog>(handle);
  if (hasEnded(handle) || !dialog.trackProc) return 0;
  const CallingBack callingBack;
  _Opaque_KDMTracker tracker{virtualKey};
  return dialog.trackProc(handle, &tracker);
}

void moveOrResize(IKDMDialog handle, const _t_QSRect& bounds) {
  if (hasEnded(handle)) return;
  Dialog& dialog = behind<Dialog>(handle);
  const bool keepsSize =
      widthOf(bounds) == widthOf(dialog.bounds) && heightOf(bounds) == heightOf(dialog.bounds);
  dialog.setBounds(bounds);
  _Opaque_KDMNotifier notifier{keepsSize ? kKDMWindowMovedNotifier : kKDMBoundsChangedNotifier, nullptr};
  notify(dialog, &notifier);
}

bool hasEnded(IKDMDialog dialog) { return !dialog || behind<Dialog>(dialog).hasEnded(); }

}  // namespace host::dialogs
