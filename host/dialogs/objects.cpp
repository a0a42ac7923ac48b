/*
 * Keeps the tree of elements and the lists inside it. Parents own their children through shared
 * pointers, while `parent`, `topOf` and the links from entry to list to element are plain pointers
 * back up. Visibility, reach and the way to the dialog are worked out by climbing these links at
 * each call, so moving an element needs no other update.
 */
#include "host/dialogs/objects.h"

#include <algorithm>

namespace host::dialogs {

void Entry::select(bool selected) {
  Element* element = list ? list->element : nullptr;
  if (selected && element && element->isPopup()) {
    // Must come before `isSelected` is set below, or it would clear this entry too.
    list->deselectAll();
    if (element->kind == Kind::kEditPopup) element->text = text;
  }
  isSelected = selected;
}

Entry* List::at(i32 index) const {
  return index >= 0 && index < std::ssize(entries) ? entries[index].get() : nullptr;
}

std::vector<Entry*> List::selected() const {
  std::vector<Entry*> found;
  for (const auto& entry : entries)
    if (entry->isSelected) found.push_back(entry.get());
  return found;
}

void List::deselectAll() {
  for (const auto& entry : entries) entry->isSelected = false;
}

Element& Element::add(Kind childKind, i32 childID) {
  Element& child = *children.emplace_back(std::make_shared<Element>());
  child.kind = childKind;
  child.id = childID;
  child.parent = this;
  if (child.isPopup() || childKind == Kind::kList || childKind == Kind::kTree) {
    child.list = std::make_unique<List>();
    child.list->element = &child;
  }
  return child;
}

void Element::adopt(Element& child) {
  // `detach` clears the parent, so the new one is set afterwards. Adopting a child it already has
  // moves that child to the end.
  children.push_back(child.detach());
  child.parent = this;
}

std::shared_ptr<Element> Element::detach() {
  // Held before the erasure, since the parent's vector may be the last owner.
  std::shared_ptr<Element> self = shared_from_this();
  if (parent) std::erase(parent->children, self);
  parent = nullptr;
  return self;
}

std::vector<Element*> Element::subtree() {
  std::vector<Element*> all{this};
  for (const auto& child : children)
    for (Element* below : child->subtree()) all.push_back(below);
  return all;
}

std::vector<Element*> Element::items() {
  std::vector<Element*> all = subtree();
  std::erase_if(all, [](const Element* element) { return !element->isItem(); });
  return all;
}

Element* Element::findItem(i32 wanted) {
  for (Element* item : items())
    if (item->id == wanted) return item;
  return nullptr;
}

bool Element::isItem() const {
  // Rows and columns without an id merely arrange others, so the dialog manager doesn't see them;
  // panes it never sees.
  return kind == Kind::kColumn || kind == Kind::kRow ? id != 0 : kind != Kind::kPane;
}

bool Element::isSeen() const {
  const bool isInBackground = kind == Kind::kPane && !isOn;
  return isVisible && !isInBackground && (!parent || parent->isSeen());
}

bool Element::isInReach() const { return isEnabled && isSeen() && (!parent || parent->isInReach()); }

void Element::setBounds(_t_QSRect rect) {
  // Moves the contents by the same distance: from left 10 to left 25 shifts them by 15. A new size
  // leaves them as they are.
  if (dialog() && dialog()->hasToolkit) shift(rect.left - bounds.left, rect.top - bounds.top);
  bounds = rect;
}

void Element::shift(i32 right, i32 down) {
  bounds = movedTo(bounds, bounds.left + right, bounds.top + down);
  for (const auto& child : children) child->shift(right, down);
}

void Element::selectTab() {
  // Needs a parent; exactly one of its panes is on afterwards.
  for (const auto& pane : parent->children) pane->isOn = pane.get() == this;
}

// A handler may remove others.
void Element::send(i32 event, void* port) {
  // Walks a copy, since a handler may change the list. The check against the real list skips those
  // removed meanwhile, and handlers added meanwhile wait for the next event.
  for (const EventHandler& handler : std::vector(handlers)) {
    const auto isIt = [&](const EventHandler& other) { return other.id == handler.id; };
    if (handler.event != event || std::none_of(handlers.begin(), handlers.end(), isIt)) continue;
    _Opaque_UITEvent information{handler.userData, port};
    handler.procedure(&information);
  }
}

void Dialog::setBounds(_t_QSRect rect) {
  bounds = rect;
  // The top element counts from the dialog's own corner. Assigned directly, so the elements inside
  // don't move.
  top->bounds = movedTo(rect, 0, 0);
}

}  // namespace host::dialogs
