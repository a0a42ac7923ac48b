// Why the handler doesn't do what it is asked for, in words for the user.
#pragma once

#include <string>

struct Refusal {
  std::string text;
};
