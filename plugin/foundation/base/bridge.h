// Carries one operation of the host over into the way in which a family of wrappers tells of failures.
#pragma once

#include "host/api/table.h"
#include "plugin/foundation/base/guard.h"

// Whatever the host raises, `failure` is called in its place, which never returns.
template <void (&failure)(), class Result, class... Parameters, class... Arguments>
Result bridged(const Operation<Result(Parameters...)>& operation, const Arguments&... arguments) {
  return guard([&] { return operation(arguments...); },
               [](const HostError& error) -> Result {
                 failure();
                 throw error;
               });
}
