// Paths as text: absolute, in UTF-8, "/" between the items, without doubled or trailing "/" and "." items.
#pragma once

#include <string>
#include <string_view>

#include "host/core/memory.h"

namespace host {

// The text in that form; a relative one starts at the working folder. Nothing is looked up, ".." stays.
std::string absolutePath(std::string_view path);
// The folder of an absolute path; empty for "/".
std::string parentPath(const std::string& path);
// Of the running program.
std::string programPath();

// A path handle is a block of host memory that holds the text itself.
using OwnedPath = std::unique_ptr<_t_QSPathNameRec, FreeBlock>;
_t_QSPathNameRec* newPath(std::string_view path);
inline const char* pathText(const _t_QSPathNameRec* path) { return reinterpret_cast<const char*>(path); }

}  // namespace host
