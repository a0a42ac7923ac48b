// Whether all readers inflate deflated data alike.
#pragma once

#include <memory>
#include <string>

#include "host/cos/stream_data.h"

namespace host::cos {

enum class Blocks {
  kProper,
  kUnended,  // a flush in place of the last one, as some programs write: readers may go on behind the data
  kOdd       // readers that read ahead take one from another place, or give the data up
};
Blocks judgeBlocks(std::shared_ptr<const StreamData> data);
// Whether a reader that goes on behind unended data fails before the end of this text.
bool failsBehind(std::shared_ptr<const StreamData> data, std::string text);

}  // namespace host::cos
