// The drawings that say what is known of a signature: a question mark, a cross, a pen with a question mark, a
// check mark, and nothing at all.
#pragma once

#include <optional>
#include <string>

#include "host/api/verane.h"

struct StandardIcon {
  std::string content;
  _t_QSFixedRect box;
};

// Nothing for a number that is no kind.
std::optional<StandardIcon> standardIcon(VRXObjType kind);
