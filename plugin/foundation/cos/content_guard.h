// What stands around the contents of a page, so that what follows begins in the state that they began in.
#pragma once

#include <string>

#include "host/api/cos.h"

struct ContentGuard {
  std::string before, after;
};

// For a stream or an array of them: "q" and "Q", and one more for each of theirs that has no partner. Each is
// a line.
ContentGuard guardOfContents(CosObj contents);
