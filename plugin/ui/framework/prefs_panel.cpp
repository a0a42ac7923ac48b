#include "plugin/ui/framework/prefs_panel.h"

#include "host/api/userinterface.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/ui/framework/panel_layout.h"
#include "plugin/ui/framework/toolkit_items.h"

namespace {

miBasicString nameOf(StrIDS id) {
  char name[256] = {};
  mdGetString(id, name, sizeof name);
  return name;
}

CQuenKDMPrefsPanel& panelOf(void* data) { return *static_cast<CQuenKDMPrefsPanel*>(data); }

}  // namespace

CQuenKDMPrefsPanel::CQuenKDMPrefsPanel(StrIDS name, i32 layout, Atom id)
    : CQuenKDMPrefsPanel(nameOf(name).c_str(), "", layout, id) {}

CQuenKDMPrefsPanel::CQuenKDMPrefsPanel(const char* name, const char* layoutName, i32 layout, Atom id)
    : m_name(name), m_layoutName(layoutName), m_layout(layout) {
  InitPrefsPanel(id);
}

CQuenKDMPrefsPanel::~CQuenKDMPrefsPanel() {
  guard([&] { hostQuenViewUserInterface_UnregisterPrefsPanel(&m_record); }, swallow);
}

void CQuenKDMPrefsPanel::InitPrefsPanel(Atom id) {
  m_record.panelId = id;
  m_record.clientData = this;
  m_record.getUIName = [](void* data) { return panelOf(data).GetName(); };
  m_record.load = [](UITItem parent, _t_QSRect* rect, void* data) { panelOf(data).Load(parent, rect); };
  m_record.dispose = [](void* data) { panelOf(data).dispose(); };
  m_record.show = [](void* data) { panelOf(data).Show(); };
  m_record.hide = [](void* data) { panelOf(data).Hide(); };
  m_record.validate = [](void* data) -> HostBool { return panelOf(data).Validate(); };
  m_record.saveData = [](void* data) { panelOf(data).Save(); };
  m_record.notifyEvent = [](void* data, IKDMNotifier notifier) { panelOf(data).Notify(notifier); };
  hostQuenViewUserInterface_RegisterPrefsPanel(&m_record);
}

void CQuenKDMPrefsPanel::Load(UITItem parent, _t_QSRect* rect) {
  const StKDMResourceContext resources;
  {
    const KDMPanelLayout layout(m_layoutName.c_str(), m_layout);
    m_root = layout.moveRootInto(parent);
    rect->right = rect->left + layout.size().right;
    rect->bottom = rect->top + layout.size().bottom;
  }
  m_loaded = true;
  Hide();
  InitSelf();
}

void CQuenKDMPrefsPanel::Show() { CUITItem::SetVisible(m_root, true); }
void CQuenKDMPrefsPanel::Hide() { CUITItem::SetVisible(m_root, false); }

// The items go right after this.
void CQuenKDMPrefsPanel::dispose() {
  if (std::exchange(m_loaded, false)) guard([&] { DestroySelf(); }, swallow);
  m_root = nullptr;
}
