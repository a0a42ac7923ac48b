// What gpMain makes for people to see and use.
#include "plugin/core/verane.h"
#include "plugin/model/viewer/selection_server.h"
#include "plugin/model/viewer/signature_tool.h"
#include "plugin/model/viewer/status_commands.h"

void CVerane::InitUI() {
  if (IsHeadless()) return;
  m_tool = std::make_shared<CVeraneTool>();
  m_tool->Register();
  m_selServer = std::make_shared<CVeraneSelServer>();
  m_selServer->Register();
  VeraneQVStatusCommandsInit();
}
