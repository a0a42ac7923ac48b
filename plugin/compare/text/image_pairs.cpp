#include "plugin/compare/text/image_pairs.h"

#include <algorithm>

#include "host/api/pdfedit.h"
#include "plugin/compare/report/markup_stream.h"
#include "plugin/compare/report/page_pixels.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/cos/editing_object.h"

namespace {

constexpr double imageMatchingTolerance = 0.2;
constexpr i32 kImageElement = 3;

i64 widthOf(const _t_QSFixedRect& box) { return i64{box.right} - box.left; }
i64 heightOf(const _t_QSFixedRect& box) { return i64{box.top} - box.bottom; }

PagePixels pixelsOf(const CVeraneCompareImage& image) {
  CVeranePage page(image.document, image.page);
  page.SetDPI(std::min(page.GetDPI(), affordableResolution(image.box)));
  return PagePixels(page, image.box);
}

}  // namespace

bool CVeraneCompareImage::IsSimilar(const CVeraneCompareImage& other) const {
  if (widthOf(box) == 0 || heightOf(box) == 0) return false;
  if (nearestPoint(widthOf(box) - widthOf(other.box)) || nearestPoint(heightOf(box) - heightOf(other.box)))
    return false;
  const PagePixels own = pixelsOf(*this), others = pixelsOf(other);
  const std::span<const u16> a = own.all(), b = others.all();
  size_t differing = 0;
  for (size_t i = 0; i < a.size(); ++i) differing += i >= b.size() || a[i] != b[i];
  return static_cast<double>(differing) / static_cast<double>(a.size()) < imageMatchingTolerance;
}

std::vector<CVeraneCompareImage> EnumPDDocImage(_t_PDDoc* document) {
  std::vector<CVeraneCompareImage> images;
  for (i32 index = 0; index < hostPDModel_DocGetNumPages(document); ++index) {
    const CVeranePage page(document, index);
    const EditingObject<_t_PDEContent> content(hostPagePDEContent_AcquirePageContent(page, gExtensionID));
    for (i32 i = 0, count = hostPDFEditRead_ContentGetNumElems(content.get()); i < count; ++i) {
      _t_PDEElement* const element = hostPDFEditRead_ContentGetElem(content.get(), i);
      if (hostPDFEditRead_ObjectGetType(element) != kImageElement) continue;
      images.push_back({document, index, {}});
      hostPDFEditRead_ElementGetBBox(element, &images.back().box);
    }
  }
  return images;
}

std::vector<CVeraneCompareImagePair> MatchUpImages(_t_PDDoc* a, _t_PDDoc* b) {
  std::vector<CVeraneCompareImagePair> pairs;
  std::vector<CVeraneCompareImage> unpaired = EnumPDDocImage(b);
  for (const CVeraneCompareImage& image : EnumPDDocImage(a)) {
    const auto similar =
        std::ranges::find_if(unpaired, [&](const auto& other) { return image.IsSimilar(other); });
    if (similar == unpaired.end()) continue;
    pairs.push_back({image, *similar});
    unpaired.erase(similar);
  }
  return pairs;
}
