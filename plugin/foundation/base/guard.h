// Protected regions: stretches of host calls whose failure the plug-in must survive.
//
//   return guard([&] { …; return true; }, fail(false));             answers something else instead
//   guard([&] { hostPDModel_PageRelease(page); }, swallow);         carries on as if nothing had happened
//   return guard([&] { …; return written; }, logAs(IDS_…, 0));      tells the error log, then answers
//   return guard([&] { …; return count; });                         raises it again, for the next region out
//
// Regions nest, and the innermost gets the error. Any other ending is a procedure that takes the HostError
// and answers what the region answers. Whatever must be released on the way out is held by an object in the
// region.
#pragma once

#include <type_traits>
#include <utility>

#include "host/api/error.h"

// Ids of the plug-in's own texts.
enum StrIDS : i16;

// The exception being handled as a host error: exhausted memory is code 2, anything foreign code 1.
HostError handledError();

template <class Region>
std::invoke_result_t<Region&> guard(Region&& region) {
  try {
    return region();
  } catch (...) {
    throw handledError();
  }
}

template <class Region, class Ending>
std::invoke_result_t<Region&> guard(Region&& region, Ending&& ending) {
  try {
    return region();
  } catch (...) {
    return ending(handledError());
  }
}

template <class Result>
auto fail(Result result) {
  return [result = std::move(result)](const HostError&) { return result; };
}

inline constexpr auto swallow = [](const HostError&) {};

// Answers the code itself, for operations that pass it on as a value where 0 means success.
inline constexpr auto answerCode = [](const HostError& error) {
  return error.code ? error.code : kErrGeneral;
};
