// Blocks of host memory, which callers free.
#pragma once

#include <memory>
#include <string_view>

#include "host/api/support.h"

namespace host {

// A new block that holds these bytes and three zero bytes, so that it ends in every encoding. Raises error 2
// when there is no memory.
char* newBlock(std::string_view bytes);

struct FreeBlock {
  void operator()(void* block) const { hostQuenSupport_Free(block); }
};
// Holds a block until somebody takes it over.
using Block = std::unique_ptr<char, FreeBlock>;

}  // namespace host
