// Deflated data as all readers inflate them.
#pragma once

#include <memory>
#include <string>

#include "host/cos/stream_data.h"

namespace host::cos {

// Whether no block is read from another place by readers that read ahead, or read on behind the data. Some
// programs end with a flush in place of a last block: then what stands behind the data in the file must not
// pass for more of them.
bool inflatesAlike(std::shared_ptr<const StreamData> data, const std::string& behind);

}  // namespace host::cos
