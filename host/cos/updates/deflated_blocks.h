// Deflated data as all readers inflate them.
#pragma once

#include <memory>

#include "host/cos/stream_data.h"

namespace host::cos {

// Whether they end as they should, and no block is read from another place by readers that read ahead. They
// have a clear end when poppler finds it by searching, too: at an "endstream" that begins a line.
bool inflatesAlike(std::shared_ptr<const StreamData> data, bool hasClearEnd);

}  // namespace host::cos
