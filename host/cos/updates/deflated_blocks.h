// Deflated data as all readers inflate them.
#pragma once

#include <memory>
#include <string>

#include "host/cos/stream_data.h"

namespace host::cos {

// Whether no block is read from another place by readers that read ahead, or read on behind the data. That
// may lack its last block only where nobody reads on.
// Ghostscript knows no other end, and goes on with what follows in the file.
bool inflatesAlike(std::shared_ptr<const StreamData> data, bool mayLackLast, const std::string& following);

}  // namespace host::cos
