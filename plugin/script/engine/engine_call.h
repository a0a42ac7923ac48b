// Calls into the script engine whose own errors mean nothing to the caller: the wrappers in this folder say
// only that something went wrong.
#pragma once

#include "host/api/core.h"
#include "host/api/script.h"
#include "plugin/foundation/base/bridge.h"

namespace CJV {

// Error 1.
[[noreturn]] void raiseInternalException();

// Whatever the host raises in the region becomes error 1.
template <class Region>
auto guarded(Region&& region) {
  using Result = std::invoke_result_t<Region&>;
  return guard(region, [](const HostError&) -> Result { raiseInternalException(); });
}

// The same around a single operation: call(hostJV_ValGetType, value).
template <class Signature, class... Arguments>
auto call(const Operation<Signature>& operation, const Arguments&... arguments) {
  return bridged<raiseInternalException>(operation, arguments...);
}

// For results that must not be null.
template <class Signature, class... Arguments>
auto callForResult(const Operation<Signature>& operation, const Arguments&... arguments) {
  const auto result = call(operation, arguments...);
  if (!result) raiseInternalException();
  return result;
}

}  // namespace CJV
