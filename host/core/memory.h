// Blocks of host memory, which callers free.
#pragma once

#include <string_view>

namespace host {

// A new block that holds these bytes and a zero byte. Raises error 2 when there is no memory.
char* newBlock(std::string_view bytes);

}  // namespace host
