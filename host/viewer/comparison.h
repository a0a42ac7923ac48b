// What the last comparison of two documents found. There is no screen to read it from.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/api/types.h"

namespace host {

struct ComparisonResult {
  _t_PDDoc* document = nullptr;  // no reference: it lives as long as its window
  bool isSame = false;
  std::vector<std::string> lines;  // UTF-8
};

// Empty until one succeeds. Whoever starts another one resets it first.
std::optional<ComparisonResult>& lastComparison();

}  // namespace host
