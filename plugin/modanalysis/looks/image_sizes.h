// How large images are by their own data. Readers take memory and time for that before they look at the rest.
#pragma once

#include <string_view>

namespace modanalysis {

// What readers can hold.
inline constexpr double kMostPixels = 1 << 26;

// 0 where it can't be found. Of all pictures in the data the largest.
double pixelsInJpeg(std::string_view data);
double pixelsInJbig2(std::string_view data);

}  // namespace modanalysis
