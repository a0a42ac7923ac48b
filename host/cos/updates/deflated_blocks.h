// Deflated data as all readers inflate them.
#pragma once

#include <memory>

#include "host/cos/stream_data.h"

namespace host::cos {

// Whether no block is read from another place by readers that read ahead, or read on behind the data. That
// may lack its last block only where nobody reads on.
bool inflatesAlike(std::shared_ptr<const StreamData> data, bool mayLackLast);

}  // namespace host::cos
