#include "host/api/unix.h"

#include <string>

#include "host/core/journal.h"
#include "host/core/provide.h"

namespace host {
namespace {

// No widget stands behind it: callers only hand it back.
void* getAppTopLevelWidget() {
  static char handle;
  note("hostUnix_GetAppTopLevelWidget");
  return &handle;
}

const char* getWidgetResourceString(void*, const char* name, const char* fallback) {
  note(std::string("hostUnix_GetWidgetResourceString ") + (name ? name : ""));
  return fallback;
}

const Provided provided{
    {hostUnix_GetAppTopLevelWidget, getAppTopLevelWidget},
    {hostUnix_GetWidgetResourceString, getWidgetResourceString},
};

}  // namespace
}  // namespace host
