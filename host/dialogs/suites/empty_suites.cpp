// The suites that plug-ins acquire without calling anything of them.
#include "host/api/suites.h"
#include "host/core/tansyrel.h"

namespace host::dialogs {
namespace {

// It doesn't matter whether the others are offered before or after this.
const struct EmptySuites {
  EmptySuites() {
    static char noOperations;
    for (const auto& [name, version] : kDialogSuites)
      if (!isSuiteOffered(name, version)) offerSuite(name, version, &noOperations);
  }
} emptySuites;

}  // namespace
}  // namespace host::dialogs
