// The suite of a dialog's items.
#include "host/core/journal.h"
#include "host/dialogs/kinds.h"
#include "host/dialogs/suites/offer.h"

namespace host::dialogs {
namespace {

Element& of(IKDMItem handle) { return behind<Element>(handle); }

IKDMItem create(IKDMDialog dialog, i32 id, const char* type, const _t_QSRect* rect, i32 (*init)(IKDMItem),
                void* userData, i32) {
  if (!dialog || !type || !rect) return nullptr;
  const KindInfo* kind = std::find_if(std::begin(kKinds), std::end(kKinds), [&](const KindInfo& one) {
    return std::string_view(type) == one.typeName;
  });
  if (kind == std::end(kKinds)) return nullptr;
  const CallingBack callingBack;
  Element& item = behind<Dialog>(dialog).top->add(kind->kind, id);
  item.bounds = *rect;
  item.userData = userData;
  if (init && init(&item) != 0) destroy(item);
  return item.isGone ? nullptr : &item;
}

void fillState(KDMItemSuite& suite) {
  suite.Enable = [](IKDMItem item, HostBool enable) { of(item).isEnabled = enable; };
  suite.IsEnabled = [](IKDMItem item) -> HostBool { return item && of(item).isEnabled; };
  suite.Show = [](IKDMItem item, HostBool show) { of(item).isVisible = show; };
  suite.GetBooleanValue = [](IKDMItem item) -> HostBool { return of(item).isOn; };
  suite.SetBooleanValue = [](IKDMItem item, HostBool value) { of(item).isOn = value; };
  suite.GetIntValue = [](IKDMItem item) { return of(item).value; };
  suite.SetIntValue = [](IKDMItem item, i32 value) { of(item).value = value; };
  suite.SetMinIntValue = [](IKDMItem item, i32 value) { of(item).minimum = value; };
  suite.SetMaxIntValue = [](IKDMItem item, i32 value) { of(item).maximum = value; };
  suite.SetMaxTextLength = [](IKDMItem item, i32 units) { of(item).maxTypedLength = std::max(units, 0); };
  suite.GetList = [](IKDMItem item) -> IKDMList {
    return of(item).kind == Kind::kTree ? nullptr : of(item).list.get();
  };
  suite.GetHierarchyList = [](IKDMItem item) -> IKDMHierarchyList {
    return of(item).kind == Kind::kTree ? of(item).list.get() : nullptr;
  };
}

void fillLook(KDMItemSuite& suite) {
  suite.SetCustomFlag = [](IKDMItem item, i32 flag) {
    if (item) note("kdmItem_SetCustomFlag " + nameOfItem(of(item).id) + " " + std::to_string(flag));
  };
  suite.GetFont = [](IKDMItem item) -> void* {
    static char onlyFont;
    return item ? &onlyFont : nullptr;
  };
  suite.GetBoundsRect = [](IKDMItem item) { return of(item).bounds; };
  suite.SetBoundsRect = [](IKDMItem item, const _t_QSRect* rect) {
    if (rect) of(item).setBounds(*rect);
  };
  suite.Move = [](IKDMItem item, i32 left, i32 top) {
    of(item).setBounds(movedTo(of(item).bounds, left, top));
  };
  suite.GetLocalRect = [](IKDMItem item) { return movedTo(of(item).bounds, 0, 0); };
  suite.Invalidate = [](IKDMItem item) {
    if (item) note("kdmItem_Invalidate " + nameOfItem(of(item).id));
  };
  suite.Update = [](IKDMItem item) {
    _Opaque_KDMDrawer drawer{of(item).dialog()};
    if (item) draw(of(item), &drawer);
  };
}

KDMItemSuite itemSuite() {
  KDMItemSuite suite{};
  fillProcedures<Element>(suite);
  fillTexts<Element>(suite);
  fillState(suite);
  fillLook(suite);
  suite.Create = create;
  suite.Destroy = [](IKDMItem item) {
    if (item) destroy(of(item));
  };
  suite.GetID = [](IKDMItem item) { return of(item).id; };
  suite.GetDialog = [](IKDMItem item) -> IKDMDialog { return of(item).dialog(); };
  suite.GetItemType = [](IKDMItem item) { return item ? infoOf(of(item).kind).typeName : nullptr; };
  suite.GetItemStyle = [](IKDMItem item) { return of(item).style; };
  return suite;
}

const Offered offered{itemSuite()};

}  // namespace
}  // namespace host::dialogs
