// How gpMain gives scripts their members.
#include "plugin/core/verane.h"
#include "plugin/script/members/js_handler.h"

void CVerane::InitJS() {
  m_jsHandler.reset(new CVeraneJSHandler);
  m_jsHandler->RegisterClientJVObjects();
}
