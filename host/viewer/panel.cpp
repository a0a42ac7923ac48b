/*
 * Keeps the trees of panel items and calls the handlers that extensions registered. makePanels
 * gives a window one panel per handler, the handler fills it through newItem, and destroyPanels
 * empties it again. Plug-ins know items as bare pointers, while each is owned by the children list
 * of its parent. Handlers may call back in the middle of a removal; therefore an item is marked
 * before its handler hears of it, and its memory is freed last.
 */
#include "host/viewer/panel.h"

#include <algorithm>
#include <cstring>

#include "host/api/userinterface.h"
#include "host/core/first_error.h"
#include "host/core/provide.h"
#include "host/viewer/noted.h"
#include "host/viewer/records.h"
#include "host/viewer/registry.h"
#include "host/viewer/window.h"

namespace host {
namespace {

using Siblings = std::vector<std::unique_ptr<PanelItem>>;

Registry<const _t_PanelHandlerRec>& handlers() {
  static Registry<const _t_PanelHandlerRec> all;
  return all;
}

PanelItem* asItem(void* item) { return static_cast<PanelItem*>(item); }

// Needs an item that has a parent, so the root must not be passed. The iterator holds only until
// the siblings change.
Siblings::iterator placeOf(PanelItem* item) {
  Siblings& siblings = item->parent->children;
  return std::find_if(siblings.begin(), siblings.end(), [&](const auto& one) { return one.get() == item; });
}

// panelCreated also marks the owner: by its address the entry is found when its extension goes.
void registerHandler(const _t_PanelHandlerRec* handler) {
  if (handler) handlers().add(handler, readRecord(handler).panelCreated);
}

// Panels stand in the order in which their handlers were registered, so of two with the same name
// the earlier one answers.
_t_QVPanelRec* getPanel(_t_QVDoc* document, const char* name) {
  if (!document || !name) return nullptr;
  for (const auto& panel : document->panels)
    if (std::strcmp(panel->handler->panelName, name) == 0) return panel.get();
  return nullptr;
}

_t_QVDoc* getDocument(_t_QVPanelRec* panel) { return panel ? panel->document : nullptr; }

// The relation gives the place: 0 first child and 1 last child of the related item, 2 before it, 3
// after it. Without a related item the parent is the root, where before means its beginning and
// after its end.
void* newItem(_t_QVPanelRec* panel, i32 relation, void* related) {
  enum { kFirstChild, kLastChild, kBefore, kAfter };
  if (!panel) return nullptr;
  if (relation < kFirstChild || relation > kAfter)
    throw HostError{kErrBadParameter, "relation of a panel item"};
  const bool isSibling = related && relation >= kBefore;
  PanelItem* parent = isSibling ? asItem(related)->parent : related ? asItem(related) : &panel->root;
  Siblings::iterator place;
  if (isSibling)
    place = placeOf(asItem(related)) + (relation == kAfter ? 1 : 0);
  else
    place =
        relation == kFirstChild || relation == kBefore ? parent->children.begin() : parent->children.end();
  auto item = std::make_unique<PanelItem>();
  item->parent = parent;
  // An insertion may move the owning pointers within the vector but not the items themselves, so
  // the addresses that plug-ins hold stay good.
  return parent->children.insert(place, std::move(item))->get();
}

void* getClientData(_t_QVPanelRec* panel, void* item) {
  return panel && item ? asItem(item)->clientData : nullptr;
}
void setClientData(_t_QVPanelRec* panel, void* item, void* object) {
  if (panel && item) asItem(item)->clientData = object;
}

enum StateKind : i32 { kSelection = 0, kExpansion = 1 };

// An unknown kind reads as 0, like a missing item.
i32 getState(_t_QVPanelRec* panel, void* item, i32 kind) {
  if (!panel || !item) return 0;
  return kind == kSelection ? asItem(item)->isSelected : kind == kExpansion && asItem(item)->isExpanded;
}

// Only the low 16 bits of the value count, so 0x10000 switches the state off. The state is stored
// before stateChanged is called, which therefore reads the new one; an item without client data
// changes silently.
void setState(_t_QVPanelRec* panel, void* item, i32 kind, i32 value) {
  if (!panel || !item || (kind != kSelection && kind != kExpansion)) return;
  (kind == kSelection ? asItem(item)->isSelected : asItem(item)->isExpanded) = (value & 0xFFFF) != 0;
  const _t_PanelItemCallbacks items = readRecord(panel->handler->items);
  if (items.stateChanged && asItem(item)->clientData) items.stateChanged(panel, item, kind);
}

void remove(_t_QVPanelRec& panel, PanelItem* item, FirstError& errors);

// Starts again from the front after each removal, because freeItem may add or remove siblings and
// make iterators invalid. Children that are leaving must be skipped: remove returns at once for
// them, and the loop would never end.
void removeChildren(_t_QVPanelRec& panel, PanelItem& parent, FirstError& errors) {
  for (;;) {
    auto next = std::find_if(parent.children.begin(), parent.children.end(),
                             [](const auto& child) { return !child->isLeaving; });
    if (next == parent.children.end()) return;
    remove(panel, next->get(), errors);
  }
}

// A freed object may remove further items, those above it included. So an item that is being freed stays
// where it is, and the memory of all of them goes when the outermost removal is over.
void remove(_t_QVPanelRec& panel, PanelItem* item, FirstError& errors) {
  // Reached when freeItem asks for an item whose removal is still going on further out; that outer
  // call finishes it.
  if (item->isLeaving) return;
  item->isLeaving = true;
  ++panel.removals;
  removeChildren(panel, *item, errors);
  const _t_PanelItemCallbacks items = readRecord(panel.handler->items);
  // The children have gone by now, so items are freed from the leaves upward. Those without client
  // data aren't reported.
  if (items.freeItem && item->clientData) errors.during([&] { items.freeItem(&panel, item); });
  removeChildren(panel, *item, errors);  // made meanwhile
  // Looked up only now, as freeItem may have moved the item among its siblings by adding or
  // removing others.
  const auto place = placeOf(item);
  panel.removed.push_back(std::move(*place));
  item->parent->children.erase(place);
  // Outer calls still use items that inner ones took out. Removing A with its child B counts 1, 2,
  // then 1 again with B kept in removed; at 0, when A is done, both are freed.
  if (--panel.removals == 0) panel.removed.clear();
}

void removeItem(_t_QVPanelRec* panel, void* item) {
  if (!panel || !item) return;
  FirstError errors;
  remove(*panel, asItem(item), errors);
  // Raised last, when the tree is whole again and no removal is counted any more.
  errors.raise();
}

// Answers two relations: 0 for the first child, that of the root when no item is given, and 3 for
// the next sibling. In newItem 3 means after, so the numbers can't be shared blindly. Other
// relations give null.
void* getRelated(_t_QVPanelRec* panel, i32 relation, void* item) {
  enum { kFirstChild = 0, kNextSibling = 3 };
  if (!panel) return nullptr;
  if (relation == kFirstChild) {
    const Siblings& children = (item ? asItem(item) : &panel->root)->children;
    return children.empty() ? nullptr : children.front().get();
  }
  if (relation != kNextSibling || !item) return nullptr;
  const auto next = placeOf(asItem(item)) + 1;
  return next == asItem(item)->parent->children.end() ? nullptr : next->get();
}

// Visits the direct children, not the whole tree, until the procedure answers 0.
void enumItems(_t_QVPanelRec* panel, void* item,
               Callback<HostBool(_t_QVPanelRec*, void* item, void* data)> procedure, void* data) {
  if (!panel) return;
  PanelItem* parent = item ? asItem(item) : &panel->root;
  // A copy, because the procedure may change the list. Each child is looked for again before its
  // turn, so one removed meanwhile is skipped, and one added meanwhile isn't visited.
  std::vector<PanelItem*> children;
  for (const auto& child : parent->children) children.push_back(child.get());
  for (PanelItem* child : children) {
    const bool isThere = std::any_of(parent->children.begin(), parent->children.end(),
                                     [&](const auto& one) { return one.get() == child; });
    if (isThere && !procedure(panel, child, data)) return;
  }
}

// Depth first: a selected parent comes before its descendants, and siblings keep their order.
void collectSelected(const PanelItem& parent, std::vector<void*>& selected) {
  for (const auto& child : parent.children) {
    if (child->isSelected) selected.push_back(child.get());
    collectSelected(*child, selected);
  }
}

// Without an array it only counts, so that a caller can size one. Otherwise it stores up to max
// entries from index first on: of 5 selected, first 3 and max 3 store 2. A negative first counts
// as 0.
i32 getSelection(_t_QVPanelRec* panel, void** items, i32 max, i32 first) {
  if (!panel) return 0;
  std::vector<void*> selected;
  collectSelected(panel->root, selected);
  if (!items) return i32(selected.size());
  i32 stored = 0;
  for (size_t i = size_t(std::max(first, 0)); i < selected.size() && stored < max; ++i)
    items[stored++] = selected[i];
  return stored;
}

const Provided provided{{hostQuenViewUserInterface_RegisterPanelHandler, registerHandler},
                        {hostQuenViewUserInterface_DocGetPanel, getPanel},
                        {hostQuenViewUserInterface_PanelGetQVDoc, getDocument},
                        noted<hostQuenViewUserInterface_PanelSetOption>(),
                        noted<hostQuenViewUserInterface_PanelBeginUpdate>(),
                        noted<hostQuenViewUserInterface_PanelEndUpdate>(),
                        {hostQuenViewUserInterface_PanelNewItem, newItem},
                        {hostQuenViewUserInterface_PanelItemGetClientData, getClientData},
                        {hostQuenViewUserInterface_PanelItemSetClientData, setClientData},
                        {hostQuenViewUserInterface_PanelItemGetState, getState},
                        {hostQuenViewUserInterface_PanelItemSetState, setState},
                        {hostQuenViewUserInterface_PanelRemoveItem, removeItem},
                        {hostQuenViewUserInterface_PanelGetRelatedItem, getRelated},
                        {hostQuenViewUserInterface_PanelEnumItems, enumItems},
                        {hostQuenViewUserInterface_PanelGetSelection, getSelection},
                        noted<hostQuenViewUserInterface_PanelInvalidateItem>()};

const WhenExtensionGone whenGone([](const Extension& extension) { handlers().forget(extension); });

}  // namespace

void makePanels(_t_QVDoc& document) {
  // Walks over a copy, since panelCreated may register a further handler and so change the
  // registry's own list.
  for (const _t_PanelHandlerRec* handler : std::vector(handlers().all())) {
    if (document.stage != _t_QVDoc::Stage::open) return;  // a handler may close it
    // The panel joins the document, with its handler set, before panelCreated runs, so the handler
    // can already find it by name and add items.
    auto& panel = document.panels.emplace_back(std::make_unique<_t_QVPanelRec>());
    panel->document = &document;
    panel->handler = handler;
    const auto created = readRecord(handler).panelCreated;
    if (created) created(panel.get());
  }
}

// Items are freed before panelDestroyed, while their panel still exists. The panels stay in the
// list until the last handler was told, and errors are raised only after the list is cleared.
void destroyPanels(_t_QVDoc& document) {
  FirstError errors;
  for (const auto& panel : document.panels) {
    removeChildren(*panel, panel->root, errors);
    const auto destroyed = readRecord(panel->handler).panelDestroyed;
    if (destroyed) errors.during([&] { destroyed(panel.get()); });
  }
  document.panels.clear();
  errors.raise();
}

}  // namespace host
