#include <BBoxOutputDev.h>
#include <Gfx.h>
#include <GfxFont.h>
#include <OptionalContent.h>
#include <Page.h>
#include <SplashOutputDev.h>
#include <splash/SplashBitmap.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <unordered_map>

#include "host/core/work.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/pages.h"
#include "host/documents/poppler/coordinates.h"
#include "host/documents/poppler/glyphs.h"
#include "host/documents/poppler/library.h"
#include "host/documents/poppler/releases.h"

namespace host {
namespace {

// The samples of a picture. The library says nothing when they end too early, and paints the rest white.
class WatchedSamples : public EmbedStream {
 public:
  explicit WatchedSamples(Stream* samples)
      : EmbedStream(rewound(samples), samples->getDictObject()->copy(), false, 0), samples_(*samples) {}

  int getChar() override {
    const int byte = samples_.getChar();
    faults += byte == EOF;
    return byte;
  }
  void close() override { samples_.close(); }

 private:
  int getChars(int count, unsigned char* to) override {
    const int read = samples_.doGetChars(count, to);
    faults += read < count;
    return read;
  }

  Stream& samples_;
};

bool isBlank(Unicode u) {
  constexpr std::pair<Unicode, Unicode> kBlanks[] = {
      {0x09, 0x0D},     {0x20, 0x20},     {0xA0, 0xA0},     {0xAD, 0xAD},     {0x2000, 0x200F},
      {0x2028, 0x202F}, {0x205F, 0x206F}, {0x3000, 0x3000}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}};
  return std::ranges::any_of(kBlanks, [u](auto range) { return u >= range.first && u <= range.second; });
}

// Whether there is nothing to see of a character, so that it needs no glyph. Where the font isn't embedded,
// other viewers may have it, and show what its encoding says, whatever the file's Unicode map claims.
bool isBlank(const GfxFont& font, CharCode code, const Unicode* text, int length) {
  Ref file;
  const bool isTextTrusted = font.getEmbeddedFontID(&file) || (font.isCIDFont() && !font.hasToUnicodeCMap());
  if (isTextTrusted && length > 0 && text[0])
    return std::all_of(text, text + length, [](Unicode u) { return isBlank(u); });
  if (font.isCIDFont()) return false;
  const char* const name = static_cast<const Gfx8BitFont&>(font).getCharName(static_cast<int>(code));
  if (!name) return code == 0 || isBlank(code);
  return name == std::string_view(".notdef") || isBlank(globalParams->mapNameToUnicodeText(name));
}

class PixelDevice : public SplashOutputDev {
 public:
  // Older releases ask whether to invert colours, before they ask for the paper's.
  explicit PixelDevice(PDFDoc& document)
      : SplashOutputDev(splashModeRGB8, 1, Either<bool, SplashColorPtr>{false, white_},
                        Either<SplashColorPtr, bool>{white_, true}) {
    setFontAntialias(true);
    setVectorAntialias(true);
    setFreeTypeHinting(false, false);
    startDoc(&document);
  }

  // The library says nothing of a missing glyph, nor of letters that it finds too large to draw.
  void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                CharCode code, int bytes, const Unicode* text, int length) override {
    constexpr int kInvisible = 3;
    SplashOutputDev::drawChar(state, x, y, dx, dy, originX, originY, code, bytes, text, length);
    if (state->getRender() == kInvisible) return;
    const GfxFont& font = *state->getFont();
    faults += !isDrawn(font, code) && !isBlank(font, code, text, length);
  }

  void drawImage(GfxState* state, Object* ref, Stream* samples, int width, int height,
                 GfxImageColorMap* colours, bool smooth, const int* keyColours, bool isInline) override {
    WatchedSamples watched(samples);
    SplashOutputDev::drawImage(state, ref, &watched, width, height, colours, smooth, keyColours, isInline);
  }
  void drawImageMask(GfxState* state, Object* ref, Stream* samples, int width, int height, bool invert,
                     bool smooth, bool isInline) override {
    WatchedSamples watched(samples);
    SplashOutputDev::drawImageMask(state, ref, &watched, width, height, invert, smooth, isInline);
  }
  void drawMaskedImage(GfxState* state, Object* ref, Stream* samples, int width, int height,
                       GfxImageColorMap* colours, bool smooth, Stream* mask, int maskWidth, int maskHeight,
                       bool invertMask, bool smoothMask) override {
    WatchedSamples watched(samples), watchedMask(mask);
    SplashOutputDev::drawMaskedImage(state, ref, &watched, width, height, colours, smooth, &watchedMask,
                                     maskWidth, maskHeight, invertMask, smoothMask);
  }
  void drawSoftMaskedImage(GfxState* state, Object* ref, Stream* samples, int width, int height,
                           GfxImageColorMap* colours, bool smooth, Stream* mask, int maskWidth,
                           int maskHeight, GfxImageColorMap* maskColours, bool smoothMask) override {
    WatchedSamples watched(samples), watchedMask(mask);
    SplashOutputDev::drawSoftMaskedImage(state, ref, &watched, width, height, colours, smooth, &watchedMask,
                                         maskWidth, maskHeight, maskColours, smoothMask);
  }

 private:
  bool isDrawn(const GfxFont& font, CharCode code) {
    if (!getCurrentFont()) return false;
    const auto [known, isNew] = hasGlyphs_[*font.getID()].try_emplace(code);
    if (isNew) known->second = hasGlyph(*getCurrentFont(), code);
    return known->second;
  }

  static inline SplashColor white_ = {0xFF, 0xFF, 0xFF};
  std::unordered_map<Ref, std::unordered_map<CharCode, bool>> hasGlyphs_;
};

// The normal appearance, by its state when there are several; null when there is nothing to show.
Object appearanceOf(const Dict& annot) {
  constexpr int kHidden = 0x2, kNoView = 0x20;
  const Object flags = annot.lookup("F");
  if (flags.isInt() && flags.getInt() & (kHidden | kNoView)) return {};
  if (annot.lookup("Subtype").isName("Popup")) return {};
  const Object appearances = annot.lookup("AP");
  if (!appearances.isDict()) return {};
  Object normal = appearances.dictLookup("N");
  if (!normal.isDict()) return normal;
  const Object state = annot.lookup("AS");
  return state.isName() ? normal.dictLookup(state.getName()) : Object();
}

// Some stand upright on a page that readers turn. Notes always do.
bool isUpright(const Dict& annot) {
  constexpr int kNoRotate = 0x10;
  const Object flags = annot.lookup("F");
  return annot.lookup("Subtype").isName("Text") || (flags.isInt() && flags.getInt() & kNoRotate);
}

void showAnnotations(Page& page, CosObj dict, const std::unordered_set<u64>& overlooked, Gfx& gfx) {
  auto* const layers = page.getDoc()->getOptContentConfig();
  const Object annots = page.getAnnotsObject();
  if (!annots.isArray()) return;
  for (int i = 0; i < annots.arrayGetLength(); ++i) {
    if (!overlooked.empty() && overlooked.contains(keyOf(elementOf(entryOf(dict, "Annots"_name), i))))
      continue;
    const Object annot = annots.arrayGet(i);
    if (!annot.isDict() || (layers && !layers->optContentIsVisible(&annot.dictLookupNF("OC")))) continue;
    Object appearance = appearanceOf(*annot.getDict());
    const Object rect = annot.dictLookup("Rect");
    if (!appearance.isStream() || !rect.isArray() || rect.arrayGetLength() < 4) continue;
    double side[4];
    for (int j = 0; j < 4; ++j) side[j] = rect.arrayGet(j).getNumWithDefaultValue(0);
    const auto [left, right] = std::minmax({side[0], side[2]});
    const auto [bottom, top] = std::minmax({side[1], side[3]});
    gfx.drawAnnot(&appearance, nullptr, nullptr, left, bottom, right, top,
                  isUpright(*annot.getDict()) ? (360 - rotationOf(dict)) % 360 : 0);
  }
}

// The library takes code 32 for a blank, whatever its glyph shows. It looks widths up by the lowest byte.
class MarksBox : public BBoxOutputDev {
 public:
  MarksBox() : BBoxOutputDev(true, true, true, false) {}
  void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                CharCode code, int bytes, const Unicode* text, int length) override {
    BBoxOutputDev::drawChar(state, x, y, dx, dy, originX, originY, code == ' ' ? 0x100 + ' ' : code, bytes,
                            text, length);
  }
};

constexpr u16 kWhitePixel = 0x7FFF;

// Most pixels of a page are white, and looked at together that takes no time.
constexpr i32 kTogether = 8;
constexpr auto kWhite = [] {
  std::array<u8, 3 * kTogether> pixels;
  pixels.fill(0xFF);
  return pixels;
}();
bool isWhite(const u8* rgb) { return std::memcmp(rgb, kWhite.data(), kWhite.size()) == 0; }

// The pixels that a stretch of the page touches.
struct PixelRange {
  PixelRange(double from, double to, double pixel, i32 count)
      : begin(static_cast<i32>(std::clamp<double>(std::floor(from / pixel + kTolerance), 0, count))),
        end(static_cast<i32>(std::clamp<double>(std::ceil(to / pixel - kTolerance), begin, count))) {}
  static constexpr double kTolerance = 1e-6;
  i32 begin, end;
};

}  // namespace

bool Drawing::draw(CosObj dict, const _t_QSFixedRect& area, i32 dpi, u16* pixels, i32 width, i32 height) {
  Library& library = this->library();
  std::fill_n(pixels, std::size_t(width) * height, kWhitePixel);
  Page* const page = library.findPage(dict);
  if (!page) return false;
  if (!library.device) library.device = std::make_unique<PixelDevice>(*library.document);
  SplashOutputDev& out = *library.device;
  const u64 faultsBefore = faults;

  // Whole pixels from the top left corner, so that bands of a page join.
  const double left = toDouble(area.left), top = toDouble(area.top), pixel = kPointsPerInch / dpi;
  const PDFRectangle box(left, top - height * pixel, left + width * pixel, top);
  const PDFRectangle media = toRectangle(mediaBoxOf(dict));
  {
    const TimedWork timed;
    Gfx gfx(library.document.get(), &out, page->getNum(), page->getResourceDict(), dpi, dpi, lent(box),
            &media, 0);
    Library::showContents(*page, gfx);
    showAnnotations(*page, dict, overlooked, gfx);
  }

  SplashBitmap* bitmap = out.getBitmap();
  if (bitmap->getWidth() != width || bitmap->getHeight() != height) return false;  // out of memory
  // The library's clip lets a quarter of a pixel through.
  const PixelRange columns(media.x1 - left, media.x2 - left, pixel, width);
  const PixelRange rows(top - media.y2, top - media.y1, pixel, height);
  for (i32 y = rows.begin; y < rows.end; ++y) {
    const u8* rgb = bitmap->getDataPtr() + std::ptrdiff_t{y} * bitmap->getRowSize() + columns.begin * 3;
    u16* row = pixels + std::ptrdiff_t{y} * width;
    for (i32 x = columns.begin; x < columns.end; ++x, rgb += 3) {
      for (; x + kTogether < columns.end && isWhite(rgb); x += kTogether) rgb += 3 * kTogether;
      row[x] = static_cast<u16>(rgb[0] >> 3 << 10 | rgb[1] >> 3 << 5 | rgb[2] >> 3);
    }
  }
  return faults == faultsBefore && !isCutOff(dict) && isInPlace(dict);
}

std::optional<_t_QSFixedRect> Drawing::contentsBox(CosObj dict) {
  Library& library = this->library();
  const PDFRectangle media = toRectangle(mediaBoxOf(dict));
  MarksBox out;
  library.showContents(*library.page(dict), out, kPointsPerInch, media, media);
  if (!out.getHasGraphics()) return {};
  return _t_QSFixedRect{.left = toFixed(media.x1 + out.getX1()),
                        .top = toFixed(media.y2 - out.getY1()),
                        .right = toFixed(media.x1 + out.getX2()),
                        .bottom = toFixed(media.y2 - out.getY2())};
}

}  // namespace host
