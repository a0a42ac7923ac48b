// Suites, which extensions acquire by name, and the events of windows that wait.
#pragma once

#include <deque>
#include <functional>
#include <string>

#include "host/api/types.h"

namespace host {

// Offers a table of procedures; null withdraws it.
void offerSuite(const std::string& name, i32 version, void* suite);

// Each hostQuenViewTansyrel_ProcessWindowEvents runs the next one.
std::deque<std::function<void()>>& windowEvents();

}  // namespace host
