// The password of an identity.
#pragma once

#include <string>

// From VERANE_PASSWORD, else asked for at the terminal, which doesn't show it. Throws a Failure when there is
// neither.
std::string passwordOf(const std::string& identity);
