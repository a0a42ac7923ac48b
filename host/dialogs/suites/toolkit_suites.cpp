// The toolkit's suites, which see a dialog as the tree that it is.
#include "host/dialogs/suites/offer.h"

namespace host::dialogs {
namespace {

constexpr i32 kDone = 0, kFailed = 1;
constexpr i32 kRectKeys[] = {1, 2};  // both name the one rectangle
constexpr i32 kTextKeys[] = {3};

i32 resultOf(bool isDone) { return isDone ? kDone : kFailed; }

template <class Handle>
Element& of(Handle* handle) {
  return behind<Element>(handle);
}

// Hands the value out; an empty one when it is not known.
template <class Out>
i32 give(bool isKnown, Out* out, std::type_identity_t<Out> value) {
  if (out) *out = isKnown ? value : Out();
  return resultOf(isKnown && out);
}

// The same element by another handle.
template <class From, class To>
i32 convert(From* from, To** to) {
  return give(from, to, &of(from));
}

template <Kind kind, class To>
i32 convertIfKind(UITItem item, To** to) {
  return give(item && of(item).kind == kind, to, &of(item));
}

template <const auto& keys>
i32 getConstants(i32* table, i32, i32 bytes) {
  if (!table || bytes < static_cast<i32>(sizeof keys)) return kFailed;
  std::copy(std::begin(keys), std::end(keys), table);
  return kDone;
}

bool isRectKey(i32 key) { return key == kRectKeys[0] || key == kRectKeys[1]; }

template <class Handle>
i32 addEventHandler(Handle* handle, i32 event, void (*procedure)(UITEvent), void* userData, i32* id) {
  const bool isSound = handle && procedure;
  Element& element = of(handle);
  if (isSound) element.handlers.push_back({++element.lastHandlerID, event, procedure, userData});
  give(isSound, id, element.lastHandlerID);
  return resultOf(isSound);
}

template <class Handle>
i32 removeEventHandler(Handle* handle, i32 id) {
  return resultOf(std::erase_if(of(handle).handlers, [&](const EventHandler& one) { return one.id == id; }));
}

i32 setParent(UITItem item, UITItem container) {
  if (!item || !container || !of(item).parent) return kFailed;
  Element &moved = of(item), &target = of(container);
  for (const Element* inside : moved.subtree())
    if (inside == &target) return kFailed;
  target.adopt(moved);
  moved.shift(target.bounds.left - moved.bounds.left, target.bounds.top - moved.bounds.top);
  return kDone;
}

UITItemSuite itemSuite() {
  UITItemSuite suite{};
  suite.GetConstants = getConstants<kRectKeys>;
  suite.GetParent = [](UITItem item, UITItem* parent) { return give(item, parent, of(item).parent); };
  suite.GetChildCount = [](UITItem item, i32* count) {
    return give(item, count, static_cast<i32>(of(item).children.size()));
  };
  suite.GetChild = [](UITItem item, i32 index, UITItem* child) {
    const bool isThere = index >= 0 && index < std::ssize(of(item).children);
    return give(isThere, child, isThere ? of(item).children[index].get() : nullptr);
  };
  suite.AsVisualObject = convert;
  suite.SetParent = setParent;
  suite.AddEventHandler = addEventHandler;
  suite.RemoveEventHandler = removeEventHandler;
  return suite;
}

UITVisualObjectSuite visualObjectSuite() {
  UITVisualObjectSuite suite{};
  suite.GetConstants = getConstants<kTextKeys>;
  suite.GetRectProperty = [](UITVisualObject visual, i32 key, _t_QSRect* rect) {
    return give(visual && isRectKey(key), rect, of(visual).bounds);
  };
  suite.SetRectProperty = [](UITVisualObject visual, i32 key, const _t_QSRect* rect) {
    if (!visual || !isRectKey(key) || !rect) return kFailed;
    of(visual).setBounds(*rect);
    return kDone;
  };
  suite.SetTextProperty = [](UITVisualObject visual, i32 key, const char16_t* text) {
    if (!visual || key != kTextKeys[0]) return kFailed;
    of(visual).text = orEmpty(text);
    return kDone;
  };
  suite.SetVisible = [](UITVisualObject visual, HostBool visible) {
    of(visual).isVisible = visible;
    return resultOf(visual);
  };
  return suite;
}

i32 getSelectedTab(UITTabGroup group, UITTab* tab) {
  for (const auto& pane : of(group).children)
    if (pane->isOn) return give(true, tab, pane.get());
  return give(false, tab, nullptr);
}

i32 selectTab(UITTabGroup group, UITTab tab) {
  if (!group || of(tab).parent != &of(group)) return kFailed;
  of(tab).selectTab();
  return kDone;
}

i32 createTab(UITTabGroup group, UITTab* tab) {
  if (!group) return give(false, tab, nullptr);
  Element& pane = of(group).add(Kind::kPane);
  pane.bounds = of(group).bounds;
  pane.bounds.top += kLineHeight;
  return give(true, tab, &pane);
}

UITPictureStaticSuite pictureSuite() {
  UITPictureStaticSuite suite{};
  suite.FromItem = convertIfKind<Kind::kPicture>;
  suite.SetImageFormat = [](UITPicture picture, i32 kind, i32, i32, i32) {
    of(picture).pictureKind = kind;
    return resultOf(picture);
  };
  suite.SetImage = [](UITPicture picture, i32, void* icon) {
    of(picture).icon = icon;
    return resultOf(picture);
  };
  suite.SelectImage = [](UITPicture picture, i32) { return resultOf(picture); };
  suite.AddEventHandler = addEventHandler;
  suite.RemoveEventHandler = removeEventHandler;
  return suite;
}

UITEventSuite eventSuite() {
  UITEventSuite suite{};
  suite.GetUserData = [](UITEvent event, void** data) {
    return give(event, data, event ? event->userData : nullptr);
  };
  suite.GetDrawContext = [](UITEvent event, void** port) {
    void* its = event ? event->port : nullptr;
    return give(its, port, its);
  };
  return suite;
}

const Offered offered{itemSuite(),
                      visualObjectSuite(),
                      UITTabGroupSuite{convertIfKind<Kind::kTabs>, getSelectedTab, selectTab},
                      UITTabSuite{createTab, convert},
                      UITPaneSuite{convert},
                      pictureSuite(),
                      eventSuite()};

}  // namespace
}  // namespace host::dialogs
