/*
 * Plays the user of dialogs for tests. What is prepared beforehand goes into state shared with the
 * dialog code: answers by layout, colours, window events and added layouts. While a dialog runs,
 * the acting functions pass on to the dialogs' own press, choose, type and the like, and the
 * looking functions read the element tree behind the dialog directly. The geometry helpers at the
 * top serve the check for misfits.
 */
#include "host/test/dialog_driver.h"

#include "host/core/tansyrel.h"
#include "host/dialogs/callbacks.h"
#include "host/dialogs/kinds.h"
#include "host/dialogs/layout.h"
#include "host/dialogs/preferences_dialog.h"
#include "host/values/encodings.h"

using namespace host::dialogs;

namespace {

std::string inUtf8(std::u16string_view text) { return host::encode(text, host::Encoding::Utf8); }

// Edges may coincide: an item as large as its surroundings does not stick out.
bool contains(const _t_QSRect& outer, const _t_QSRect& inner) {
  return outer.left <= inner.left && outer.top <= inner.top && outer.right >= inner.right &&
         outer.bottom >= inner.bottom;
}

// Strict comparisons let neighbours share an edge: one that ends at 50 and one that starts at 50
// do not overlap.
bool overlap(const _t_QSRect& a, const _t_QSRect& b) {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

// Rows and columns are not drawn.
bool isDrawn(const Element& element) { return element.kind != Kind::kRow && element.kind != Kind::kColumn; }

// Looks at all ancestors, not just the nearest, and skips rows and columns on the way. The topmost
// element has no parent and counts whatever its kind, since it bounds the whole dialog.
bool sticksOut(const Element& element) {
  for (const Element* around = element.parent; around; around = around->parent)
    if ((isDrawn(*around) || !around->parent) && !contains(around->bounds, element.bounds)) return true;
  return false;
}

bool isInside(const Element& element, const Element& around) {
  return element.parent && (element.parent == &around || isInside(*element.parent, around));
}

bool hasRoomForTexts(const Element& element) {
  const i32 width = widthOf(element.bounds);
  // Plain text is measured by the height it takes at the item's width; the other kinds below are
  // measured by width.
  if (element.kind == Kind::kText) return textHeight(element.text, width) <= heightOf(element.bounds);
  if (element.isPopup()) {
    // The widest entry decides, not the one selected, because the user can choose another.
    for (const auto& entry : element.list->entries)
      if (textWidth(entry->text) > width) return false;
    return true;
  }
  const KindInfo& kind = infoOf(element.kind);
  // With a kind width of 16 and an inside label 60 wide the bounds need 76, but a button needs
  // just the 60. Labels placed elsewhere pass without measuring.
  const i32 besidesLabel = element.kind == Kind::kButton ? 0 : kind.width;
  return kind.label != LabelPlace::kInside || besidesLabel + textWidth(element.text) <= width;
}

}  // namespace

void hostTest_AnswerDialog(i32 layout, std::function<void(IKDMDialog)> answer) {
  dialogUser().answers[layout].push_back(std::move(answer));
}

void hostTest_AnswerByPressing(i32 layout, std::vector<i32> items) {
  // The items move into the answer because it runs after this function has returned.
  hostTest_AnswerDialog(layout, [items = std::move(items)](IKDMDialog dialog) {
    // A refused press throws, so that a test can't go on as if its answer had been given.
    for (i32 item : items)
      if (!press(dialog, item)) throw HostError{kErrBadParameter, "an item of the answer can't be pressed"};
  });
}

void hostTest_PickColor(const _t_QSRGBColor* colour) { dialogUser().colours.push_back(*colour); }
void hostTest_QueueEvent(std::function<void()> event) { host::windowEvents().push_back(std::move(event)); }
void hostTest_AddLayout(i32 layout, const char* text) { addedLayouts()[layout] = text; }
void hostTest_WithholdSuite(const char* name) { host::withdrawSuite(name); }

HostBool hostTest_Press(IKDMDialog dialog, i32 item) { return press(dialog, item); }
HostBool hostTest_Choose(IKDMDialog dialog, i32 item, i32 index) { return choose(dialog, item, index); }
HostBool hostTest_Type(IKDMDialog dialog, i32 item, const char16_t* text) { return type(dialog, item, text); }
HostBool hostTest_PickTab(IKDMDialog dialog, i32 item, i32 index) { return pickTab(dialog, item, index); }
i32 hostTest_Key(IKDMDialog dialog, i32 virtualKey) { return pressKey(dialog, virtualKey); }
void hostTest_SetBounds(IKDMDialog dialog, const _t_QSRect* bounds) { moveOrResize(dialog, *bounds); }

HostBool hostTest_RunPrefs(Atom page, std::function<void(IKDMDialog)> act, HostBool ok) {
  return runPreferences(page, [&](IKDMDialog dialog) {
    if (act) act(dialog);
    // If a page refuses OK, the dialog is still open and the Cancel below ends it; if OK ended the
    // run, that Cancel has no effect.
    if (ok) press(dialog, kKDMOK);
    press(dialog, kKDMCancel);
  });
}

ShownItem hostTest_Item(IKDMDialog dialog, i32 id) {
  const Element* item = behind<Dialog>(dialog).top->findItem(id);
  if (!item) return {};
  ShownItem shown{item->isSeen(), item->isEnabled, item->isOn,  inUtf8(item->text), {}, -1,
                  item->value,    item->maximum,   item->bounds};
  if (!item->list) return shown;
  for (const auto& entry : item->list->entries) {
    // The size before the push is this entry's index. With the second and third entries selected,
    // 1 is kept, as later ones find it no longer negative.
    if (entry->isSelected && shown.selected < 0) shown.selected = static_cast<i32>(shown.entries.size());
    shown.entries.push_back(inUtf8(entry->text));
  }
  return shown;
}

bool hostTest_HasEnded(IKDMDialog dialog) { return hasEnded(dialog); }

std::vector<std::string> hostTest_Misfits(IKDMDialog dialog) {
  std::vector<Element*> drawn = behind<Dialog>(dialog).top->items();
  // Hidden items may share a place with visible ones, and rows and columns enclose others by
  // design, so both are dropped before comparing.
  std::erase_if(drawn, [](const Element* item) { return !item->isSeen() || !isDrawn(*item); });
  std::vector<std::string> misfits;
  for (auto at = drawn.begin(); at != drawn.end(); ++at) {
    const Element& item = **at;
    if (sticksOut(item)) misfits.push_back(nameOfItem(item.id) + " sticks out");
    if (!hasRoomForTexts(item)) misfits.push_back(nameOfItem(item.id) + " is too small");
    // Starting behind the current item compares a pair once. Only the later item is tested for
    // lying inside the earlier one, which relies on items() listing a container before its
    // contents.
    for (auto later = at + 1; later != drawn.end(); ++later)
      if (!isInside(**later, item) && overlap(item.bounds, (*later)->bounds))
        misfits.push_back(nameOfItem(item.id) + " overlaps " + nameOfItem((*later)->id));
  }
  return misfits;
}
