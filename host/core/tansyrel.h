// Suites, which extensions acquire by name, and the events of windows that wait.
#pragma once

#include <deque>
#include <functional>
#include <string>

#include "host/api/types.h"

namespace host {

// Offers a table of procedures.
void offerSuite(const std::string& name, i32 version, void* suite);
bool isSuiteOffered(const std::string& name, i32 version);
// In every version.
void withdrawSuite(const std::string& name);

// Each hostQuenViewTansyrel_ProcessWindowEvents runs the next one.
std::deque<std::function<void()>>& windowEvents();

}  // namespace host
