// PDF files that are made for a library to read, and never stored.
#pragma once

#include <span>
#include <string>

namespace host::cos {

// With these objects, numbered from 1, of which the first is the catalog. The trailer may have more entries.
std::string smallFile(std::span<const std::string> objects, const std::string& trailerEntries = "");

}  // namespace host::cos
