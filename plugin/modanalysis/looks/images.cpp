#include "plugin/modanalysis/looks/images.h"

#include <algorithm>
#include <cmath>

#include "plugin/modanalysis/looks/drawable.h"
#include "plugin/modanalysis/looks/image_sizes.h"
#include "plugin/modanalysis/objects/reading.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(Colors, "Colors")
LAZY_ATOM(Columns, "Columns")
LAZY_ATOM(DCTDecode, "DCTDecode")
LAZY_ATOM(IM, "IM")
LAZY_ATOM(JBIG2Decode, "JBIG2Decode")
LAZY_ATOM(JPXDecode, "JPXDecode")

// Where a side is longer, MuPDF draws nothing more of the page.
constexpr double kLargestSize = 65536;

bool isSize(double number) { return number >= 1 && number <= kLargestSize && number == std::floor(number); }

// Of a sample; 0 where none are said.
bool isDepth(double bits) {
  constexpr double kDepths[] = {0, 1, 2, 4, 8, 16};
  return std::ranges::count(kDepths, bits) > 0;
}

bool areUsualParameters(CosObj parameters) {
  constexpr double kMostColours = 32;
  const double colours = numberAt(parameters, Colors_K), columns = numberAt(parameters, Columns_K);
  return colours >= 0 && colours <= kMostColours && columns >= 0 && columns <= kLargestSize &&
         isDepth(numberAt(parameters, BitsPerComponent_K));
}

// Some readers take these for the usual keys.
bool hasShortKeys(CosObj image) {
  return std::ranges::any_of(std::initializer_list<Atom>{F_K, DP_K, BPC_K, CS_K, IM_K},
                             [&](Atom key) { return has(image, key); });
}

// Only in JPEG 2000 readers give up at damage; others must not claim to be larger than they can hold.
bool isDecodable(CosObj stream) {
  ReadMode mode = ReadMode::kStored;  // piece by piece, as photos are large
  for (const CCosObj filter : filtersOf(stream)) {
    if (isName(filter, JPXDecode_K)) return static_cast<bool>(openData(stream, ReadMode::kDecodedImage));
    if (isName(filter, DCTDecode_K)) return pixelsInJpeg(openData(stream, mode)) <= kMostPixels;
    if (isName(filter, JBIG2Decode_K)) return pixelsInJbig2(openData(stream, mode)) <= kMostPixels;
    mode = ReadMode::kUnpacked;
  }
  return true;
}

// As images and masks alike.
bool isDrawablePicture(CosObj image) {
  const double width = numberAt(image, Width_K), height = numberAt(image, Height_K);
  return isStream(image) && isSize(width) && isSize(height) && width * height <= kMostPixels &&
         isDepth(numberAt(image, BitsPerComponent_K)) && !hasShortKeys(image) &&
         std::ranges::all_of(oneOrMany(entryOf(image, DecodeParms_K)), areUsualParameters) &&
         isDecodable(image);
}

bool isPlainMask(CosObj mask) {
  return isNull(mask) || (isDrawablePicture(mask) && !has(mask, SMask_K) && !has(mask, Mask_K));
}

}  // namespace

bool isDrawableImage(CosObj image) {
  const CCosObj mask = entryOf(image, Mask_K);
  return isDrawablePicture(image) && isDrawableColourOfImage(entryOf(image, ColorSpace_K)) &&
         isPlainMask(entryOf(image, SMask_K)) && (isArray(mask) || isPlainMask(mask));
}

}  // namespace modanalysis
