/*
 * Fetches the host's dialog suites into one array, in the row order of kDialogSuites, and hands
 * them out by row. The first request acquires them all, so callers need no setup of their own. A
 * notification at the host's shutdown gives them back, and getSuite answers null from then on.
 */
#include "plugin/ui/framework/suites.h"

#include <array>
#include <utility>

#include "host/api/notifications.h"
#include "host/api/tansyrel.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/foundation/base/extension.h"

namespace {

std::array<void*, std::size(kDialogSuites)> suites{};
// Stays set when they are released, so that nothing acquires them again.
bool gKDMSuitesAcquired = false;

void AppWillTerminateExtensions(void*) {
  const _t_SuiteAccess* access = hostQuenViewTansyrel_GetSuiteAccess();
  // Each place is nulled before its suite is released, so a lookup made meanwhile finds null.
  for (size_t row = 0; access && row < suites.size(); ++row)
    if (std::exchange(suites[row], nullptr))
      access->release(kDialogSuites[row].name, kDialogSuites[row].version);
}

}  // namespace

void AcquireKDMSuites() {
  if (gKDMSuitesAcquired) return;
  hostQuenViewUserInterface_BeginDialogSupportInit();
  const _t_SuiteAccess* access = hostQuenViewTansyrel_GetSuiteAccess();
  for (size_t row = 0; access && row < suites.size(); ++row)
    if (!suites[row]) access->acquire(kDialogSuites[row].name, kDialogSuites[row].version, &suites[row]);
  gKDMSuitesAcquired = true;
  hostQuenView_RegisterNotification(kNotifyExtensionsWillEnd, gExtensionID, AppWillTerminateExtensions,
                                    nullptr);
  hostQuenViewUserInterface_FinishDialogSupportInit();
}

const void* getSuite(size_t row) {
  AcquireKDMSuites();
  // The row must be below the size of kDialogSuites.
  return suites[row];
}
