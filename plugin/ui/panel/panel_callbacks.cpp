#include "plugin/ui/panel/panel_callbacks.h"

#include <algorithm>

#include "host/api/view.h"
#include "plugin/core/call_from_outside.h"
#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/ui/menus/field_commands.h"
#include "plugin/ui/menus/menus.h"
#include "plugin/ui/panel/panel.h"
#include "plugin/ui/panel/signature_item.h"

namespace {

using Object = CVeranePanelItem;

// --- the panel of a window ---

CVeranePanel* signaturesPanel() { return static_cast<CVeranePanel*>(gpMain->GetPanel()); }

void PanelDocChanged(_t_QVPanelRec* panel) {
  _t_QVDoc* const window = hostQuenViewUserInterface_PanelGetQVDoc(panel);
  CVeraneDocument* const document = gpMain->GetDoc(window);
  // Whoever heard of the document may have closed the window, and the panel with it.
  const bool isThere =
      !window || hostQuenViewUserInterface_DocGetPanel(window, CVeranePanel::kPanelName) == panel;
  if (CVeranePanel* signatures = signaturesPanel(); signatures && isThere)
    signatures->ChangeDocument(document, panel);
}

void PanelCreated(_t_QVPanelRec* panel) {
  hostQuenViewUserInterface_PanelSetOption(panel, 0);
  PanelDocChanged(panel);
}

void PanelDestroyed(_t_QVPanelRec* panel) {
  if (CVeranePanel* signatures = signaturesPanel()) signatures->ForgetPanel(panel);
}

_t_QVMenu* PanelGetMenu(_t_QVPanelRec*, u16 isOptionsMenu) {
  const auto* const menus = static_cast<CVeraneMenu*>(gpMain->GetMenu());
  if (!menus) return nullptr;
  return hostQuenView_MenuAcquire(isOptionsMenu ? menus->GetTreeViewMenu() : menus->GetPanelContextMenu());
}

// --- one item ---

const char* PanelGetItemText(_t_QVPanelRec* panel, void* item, i16) {
  Object* const object = Object::Of(panel, item);
  return object ? object->GetString() : nullptr;
}

_t_QVIconBundleRec6* PanelGetItemIcon(_t_QVPanelRec* panel, void* item) {
  Object* const object = Object::Of(panel, item);
  return object ? object->GetIcon() : nullptr;
}

HostBool PanelCanShowIconProc(_t_QVPanelRec* panel, void* item) {
  Object* const object = Object::Of(panel, item);
  return object && object->CanShowIcon();
}

HostBool PanelGetItemStyleProc(_t_QVPanelRec* panel, void* item, i32* style) {
  Object* const object = Object::Of(panel, item);
  return object && object->GetStyle(style);
}

i32 PanelGetItemOffsetProc(_t_QVPanelRec* panel, void* item) {
  Object* const object = Object::Of(panel, item);
  return object ? object->GetItemOffset() : 0;
}

void PanelItemActionProc(_t_QVPanelRec* panel, void* item) {
  if (Object* object = Object::Of(panel, item)) object->ItemAction();
}

// The first signature selected joins whatever is still highlighted.
void setSelected(_t_QVPanelRec* panel, Object* object, bool isSelected) {
  const CVeraneDocument* const document = gpMain->FindDoc(hostQuenViewUserInterface_PanelGetQVDoc(panel));
  const bool isFirst = isSelected && document && !document->GetActiveSigs();
  object->SetSelected(isSelected);
  if (CVeranePanel* const signatures = signaturesPanel(); signatures && isFirst)
    signatures->SelectAgain(document);
}

void PanelItemStateChanged(_t_QVPanelRec* panel, void* item, i32 kind) {
  Object* const object = Object::Of(panel, item);
  if (!object) return;
  const bool isOn = hostQuenViewUserInterface_PanelItemGetState(panel, item, kind) & 0xFFFF;
  if (kind == kPanelSelection) setSelected(panel, object, isOn);
  if (kind == kPanelExpansion && isOn && !PanelTree{panel}.firstChild(item))
    object->CreateChildren(panel, item);
}

void PanelFreeItem(_t_QVPanelRec* panel, void* item) {
  Object* const object = Object::Of(panel, item);
  if (object && object->GetParent()) {
    object->GetParent()->RemoveChild(object);
  } else {
    delete object;
  }
}

// --- the selected items ---

Object* onlySelectedObject(_t_QVPanelRec* panel) {
  const miVector<Object*> objects = selectedObjects(panel);
  return objects.size() == 1 ? objects.front() : nullptr;
}

HostBool PanelCanDeleteSelection(_t_QVPanelRec* panel) {
  return std::ranges::all_of(selectedObjects(panel),
                             [](Object* object) { return object && object->CanDelete(); });
}

// Items come and go while the question is open and fields are deleted, so only the fields are noted.
HostBool PanelDeleteSelection(_t_QVPanelRec* panel) {
  const miVector<Object*> objects = selectedObjects(panel);
  miVector<CosObj> fields;
  for (Object* object : objects) {
    if (const auto* entry = dynamic_cast<CVeranePanelSigItem*>(object))
      fields.push_back(entry->GetSignature()->GetField());
  }
  CVeraneDocument* const document = gpMain->FindDoc(hostQuenViewUserInterface_PanelGetQVDoc(panel));
  const StrIDS question = objects.size() == 1 ? IDS_CONFIRM_DELETE : IDS_CONFIRM_DELETE_MULTIPLE;
  if (!gpMain->GetErrorHandler()->Confirm(question, "VERANE:confirmDelete", nullptr)) return 0;
  if (document) deleteSignatureFields(document, fields);
  return 1;
}

HostBool PanelCanDoSelectionProperties(_t_QVPanelRec* panel) {
  Object* const object = onlySelectedObject(panel);
  return object && object->CanDoProperties();
}

void PanelDoSelectionProperties(_t_QVPanelRec* panel) {
  if (Object* object = onlySelectedObject(panel)) object->DoProperties();
}

const _t_PanelItemCallbacks kItemCallbacks{.getText = PanelGetItemText,
                                           .getIcon = PanelGetItemIcon,
                                           .stateChanged = fromOutside<PanelItemStateChanged>,
                                           .action = fromOutside<PanelItemActionProc>,
                                           .freeItem = PanelFreeItem,
                                           .getStyle = PanelGetItemStyleProc,
                                           .getOffset = PanelGetItemOffsetProc,
                                           .canShowIcon = PanelCanShowIconProc};

const _t_PanelSelectionCallbacks kSelectionCallbacks{.canDelete = PanelCanDeleteSelection,
                                                     .deleteSelection = fromOutside<PanelDeleteSelection>,
                                                     .canDoProperties = PanelCanDoSelectionProperties,
                                                     .doProperties = fromOutside<PanelDoSelectionProperties>};

}  // namespace

_t_PanelHandlerRec signaturesPanelCallbacks() {
  return {.items = &kItemCallbacks,
          .selection = &kSelectionCallbacks,
          .panelCreated = fromOutside<PanelCreated>,
          .panelDestroyed = fromOutside<PanelDestroyed>,
          .panelDocChanged = fromOutside<PanelDocChanged>,
          .getMenu = PanelGetMenu};
}
