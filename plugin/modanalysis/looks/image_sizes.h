// How large images are by their own data. Readers take memory and time for that before they look at the rest.
#pragma once

#include "plugin/foundation/base/stream.h"

namespace modanalysis {

// pdf.js takes up to 5 GB for so many, and ends where a browser has no more. poppler, MuPDF and PDFium draw
// the page at any number.
inline constexpr double kMostPixels = 1 << 28;

// 0 where it can't be found. Of all pictures in the data the largest.
double pixelsInJpeg(const CQSStm& data);
double pixelsInJbig2(const CQSStm& data);

}  // namespace modanalysis
