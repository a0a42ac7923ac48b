// Images in JPEG 2000. PDF readers stop at one that is damaged, and may draw no more of the page.
#pragma once

#include <string_view>

namespace host::cos {

// By the library that they use. False also for one that would take too much memory.
bool isSoundJpeg2000(std::string_view bytes);

}  // namespace host::cos
