// Deflated data as all readers inflate them.
#pragma once

#include <memory>

#include "host/cos/stream_data.h"

namespace host::cos {

// Whether the data end by themselves, and no block is read from another place by readers that read ahead.
bool inflatesAlike(std::shared_ptr<const StreamData> data);

}  // namespace host::cos
