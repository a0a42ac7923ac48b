// The suites that draw and measure. What is drawn becomes a line of the journal.
#include "host/dialogs/suites/offer.h"
#include "host/viewer/noted.h"

struct _Opaque_KDMImage {
  _t_QSRect rect;
  _Opaque_KDMDrawer drawer{};
};

namespace host::dialogs {
namespace {

_Opaque_KDMDrawer& of(IKDMDrawer drawer) { return behind<_Opaque_KDMDrawer>(drawer); }

std::string colourOf(const _Opaque_KDMDrawer& drawer) {
  if (drawer.usesIndex) return "index " + std::to_string(drawer.colourIndex);
  const auto [red, green, blue] = drawer.colour;
  return "rgb " + std::to_string(red) + " " + std::to_string(green) + " " + std::to_string(blue);
}

void noteDrawing(const char* operation, IKDMDrawer drawer, const _t_QSRect* rect,
                 const std::string& more = "") {
  if (drawer && rect) note(operation + (" " + described(rect)) + " " + colourOf(*drawer) + more);
}

void fillColours(KDMDrawerSuite& suite) {
  suite.GetColorIndex = [](IKDMDrawer drawer) { return of(drawer).colourIndex; };
  suite.SetColorIndex = [](IKDMDrawer drawer, i32 index) {
    of(drawer).colourIndex = index;
    of(drawer).usesIndex = true;
  };
  suite.GetRGBColor = [](IKDMDrawer drawer, _t_QSRGBColor* out) {
    if (out) *out = of(drawer).colour;
  };
  suite.SetRGBColor = [](IKDMDrawer drawer, const _t_QSRGBColor* colour) {
    if (!colour) return;
    of(drawer).colour = *colour;
    of(drawer).usesIndex = false;
  };
}

void fillDrawing(KDMDrawerSuite& suite) {
  suite.FillRect = [](IKDMDrawer drawer, const _t_QSRect* rect) {
    noteDrawing("kdmDrawer_FillRect", drawer, rect);
  };
  suite.FrameRect = [](IKDMDrawer drawer, const _t_QSRect* rect) {
    noteDrawing("kdmDrawer_FrameRect", drawer, rect);
  };
  suite.DrawStyledRect = [](IKDMDrawer drawer, const _t_QSRect* rect, const KDMRectStyle* style) {
    noteDrawing("kdmDrawer_DrawStyledRect", drawer, rect,
                " style " + std::to_string(style ? style->style : 0));
  };
  suite.DrawImage = [](IKDMDrawer drawer, IKDMImage image, KDMPoint at) {
    if (!drawer || !image) return;
    const _t_QSRect place = movedTo(image->rect, at.x, at.y);
    noteCall("kdmDrawer_DrawImage", &place);
  };
}

KDMDrawerSuite drawerSuite() {
  KDMDrawerSuite suite{};
  suite.Create = [](void* port, const _t_QSRect*, void*, i32) { return new _Opaque_KDMDrawer{port}; };
  suite.Destroy = [](IKDMDrawer drawer) { delete drawer; };
  suite.GetWindowPort = [](void* window) { return window; };
  suite.ReleaseWindowPort = [](void*, void*) {};
  suite.GetPortRef = [](IKDMDrawer drawer) { return of(drawer).port; };
  suite.SetFont = [](IKDMDrawer, void*) {};
  suite.GetTextWidthW = [](IKDMDrawer drawer, const char16_t* text) {
    return drawer ? textWidth(orEmpty(text)) : 0;
  };
  suite.GetTextRectHeightW = [](IKDMDrawer drawer, i16 width, const char16_t* text) {
    return drawer ? textHeight(orEmpty(text), width) : 0;
  };
  fillColours(suite);
  fillDrawing(suite);
  return suite;
}

KDMImageSuite imageSuite() {
  KDMImageSuite suite{};
  suite.Create = [](i32 width, i32 height, i32) { return new _Opaque_KDMImage{{0, 0, width, height}}; };
  suite.Destroy = [](IKDMImage image) { delete image; };
  suite.BeginDrawer = [](IKDMImage image) { return image ? &(image->drawer = {image}) : nullptr; };
  suite.EndDrawer = [](IKDMImage) {};
  return suite;
}

const Offered offered{drawerSuite(), imageSuite()};

}  // namespace
}  // namespace host::dialogs
