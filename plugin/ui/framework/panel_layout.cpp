#include "plugin/ui/framework/panel_layout.h"

#include "host/api/tansyrel.h"
#include "plugin/foundation/base/guard.h"

namespace {

i32 TempDialogInitProc(IKDMDialog dialog) {
  kdmDialog_Show(dialog, false);
  return 0;
}

}  // namespace

KDMPanelLayout::KDMPanelLayout(const char* name, i32 layout)
    : m_dialog(kdmUITConversion_CreateDialog(hostQuenViewTansyrel_GetPluginRef(), name, layout, 0,
                                             TempDialogInitProc, nullptr, 0, nullptr)) {}

KDMPanelLayout::~KDMPanelLayout() {
  guard([&] { kdmDialog_Destroy(m_dialog); }, swallow);
}

UITItem KDMPanelLayout::moveRootInto(UITItem container) const {
  const UITItem root = kdmUITConversion_GetUITItem(kdmDialog_GetItem(m_dialog, "root"_item));
  // One that wasn't moved goes with the hidden dialog.
  return uitItem_SetParent(root, container) == 0 ? root : nullptr;
}

i32 HideMeInitProc(IKDMItem item) {
  kdmItem_Show(item, false);
  return 0;
}
