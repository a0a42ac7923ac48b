// The journal of what the host was asked to do but only notes down: tests read it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace host {

// One line for each alert, icon drawn and call that has no effect of its own, arguments included.
std::vector<std::string>& journal();
inline void note(std::string line) { journal().push_back(std::move(line)); }

}  // namespace host
