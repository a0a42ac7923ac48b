// What gpMain makes for people to see and use.
#include "plugin/core/verane.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/model/viewer/signature_tool.h"
#include "plugin/model/viewer/status_commands.h"
#include "plugin/ui/dialogs/dialogs.h"
#include "plugin/ui/menus/menus.h"
#include "plugin/ui/panel/panel.h"
#include "plugin/ui/preferences/signatures_page.h"

// Without a user interface nothing is made, so these members stay as they were. The tool, the
// selection server and the panel are each stored in their member before they register, so they
// already have an owner by then.
void CVerane::InitUI() {
  if (IsHeadless()) return;
  m_dialogs = makeSigningDialogs();
  m_tool = std::make_shared<CVeraneTool>();
  m_tool->Register();
  m_menus = std::make_shared<CVeraneMenu>();
  m_selServer = std::make_shared<CVeraneSelServer>();
  m_selServer->Register();
  m_prefsPage = std::make_shared<CVeranePrefsDialog>();
  const auto panel = std::make_shared<CVeranePanel>();
  m_panel = panel;
  panel->Register();
  VeraneQVStatusCommandsInit();
}
