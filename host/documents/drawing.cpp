/*
 * Draws pages to pixels, measures their contents, makes forms for annotations, collects words and
 * decodes font codes, with Poppler doing the reading. Drawing::library() keeps Poppler's view of
 * the document and opens it anew once the change counter has moved; the drawing, measuring,
 * comment and word methods begin by fetching it. What goes wrong is counted in the global
 * `faults`, and draw() and words() compare its value before and after to say whether their result
 * is complete. ObjectMaker copies objects out of the library, FontCopier copies fonts into it;
 * font codes need no Drawing.
 */
#include "host/documents/drawing.h"

#include <BBoxOutputDev.h>
#include <Error.h>
#include <Gfx.h>
#include <GfxFont.h>
#include <GlobalParams.h>
#include <OptionalContent.h>
#include <PDFDoc.h>
#include <Page.h>
#include <SplashOutputDev.h>
#include <TextOutputDev.h>
#include <UnicodeMapFuncs.h>
#include <UnicodeTypeTable.h>
#include <splash/SplashBitmap.h>
#include <splash/SplashFTFontFile.h>
#include <splash/SplashFont.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <deque>
#include <map>
#include <unordered_map>

#include "host/api/coretool.h"
#include "host/api/support.h"
#include "host/core/files.h"
#include "host/core/streams.h"
#include "host/core/work.h"
#include "host/cos/document.h"
#include "host/cos/misplaced_objects.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/pages.h"
#include "host/documents/scripts.h"

namespace host {
namespace {

constexpr double kPointsPerInch = 72;

double toDouble(QSFixed value) { return value / 65536.0; }
// 16.16 fixed point, rounded to the nearest step: 1.5 becomes 98304. Values beyond the range end
// at its limits, so 40000 gives 0x7FFFFFFF instead of wrapping round to a negative number.
QSFixed toFixed(double value) {
  constexpr double kLargest = 0x7FFFFFFF;
  return static_cast<QSFixed>(std::clamp(std::round(value * 65536.0), -kLargest - 1, kLargest));
}
// Page coordinates grow upward, so the bottom becomes the library's y1 and the top its y2.
PDFRectangle toRectangle(const _t_QSFixedRect& rect) {
  return {toDouble(rect.left), toDouble(rect.bottom), toDouble(rect.right), toDouble(rect.top)};
}

// The library carries on whatever it meets, and only says so. Warnings are about what it could mend.
u64 faults = 0;
// The count is one for the whole program and is never reset. What matters is whether it moved
// during a piece of work, not its value.
void countFault(ErrorCategory category, Goffset, const char*) { faults += category != errSyntaxWarning; }

// The samples of a picture. The library says nothing when they end too early, and paints the rest white.
class WatchedSamples : public Stream {
 public:
  // Borrows the stream, without owning it. The devices below make one on the stack around each
  // call that paints a picture.
  explicit WatchedSamples(Stream* samples) : samples_(*samples) {}

  int getChar() override {
    const int byte = samples_.getChar();
    // Reading on past the end counts again and again, which does no harm, as callers look only for
    // a difference.
    faults += byte == EOF;
    return byte;
  }

  StreamKind getKind() const override { return samples_.getKind(); }
  void reset() override { samples_.reset(); }
  void close() override { samples_.close(); }
  // Looking ahead isn't counted: the byte hasn't been consumed, and an end that matters shows when
  // it is read.
  int lookChar() override { return samples_.lookChar(); }
  int getUnfilteredChar() override { return samples_.getUnfilteredChar(); }
  void unfilteredReset() override { samples_.unfilteredReset(); }
  Goffset getPos() override { return samples_.getPos(); }
  void setPos(Goffset position, int direction) override { samples_.setPos(position, direction); }
  bool isBinary(bool last) const override { return samples_.isBinary(last); }
  BaseStream* getBaseStream() override { return samples_.getBaseStream(); }
  Stream* getUndecodedStream() override { return samples_.getUndecodedStream(); }
  Dict* getDict() override { return samples_.getDict(); }
  Object* getDictObject() override { return samples_.getDictObject(); }

 private:
  // Answering true sends reads of whole blocks to getChars() below, so that these are watched as
  // well as single bytes.
  bool hasGetChars() override { return true; }
  int getChars(int count, unsigned char* to) override {
    const int read = samples_.doGetChars(count, to);
    // A block that comes back short means that the samples ended early; it counts once, however
    // much is missing.
    faults += read < count;
    return read;
  }

  Stream& samples_;
};

// Which glyph a code gets, the library tells nobody. An explicit instantiation may name private members.
int glyphOf(const SplashFTFontFile& file, int code);
// The private members are named as template arguments, where access isn't checked in an explicit
// instantiation. The friend defined inside thereby becomes the function declared above.
template <int* SplashFTFontFile::*glyphs, int SplashFTFontFile::*count>
struct GlyphTable {
  friend int glyphOf(const SplashFTFontFile& file, int code) {
    // A code inside the table gives its entry, one outside it, or a font without a table, gives
    // the code itself. With the table {0, 5, 9}, code 2 gives 9 and code 7 gives 7.
    return file.*glyphs && code >= 0 && code < file.*count ? (file.*glyphs)[code] : code;
  }
};
// Without this line the friend would have no definition, and hasGlyph() wouldn't link.
template struct GlyphTable<&SplashFTFontFile::codeToGID, &SplashFTFontFile::codeToGIDLen>;

// Glyph 0 is the box, or the gap, that stands for all that a font lacks.
bool hasGlyph(SplashFont& font, CharCode code) {
  // The cast holds because Splash loads its fonts through FreeType. A glyph number above 0 isn't
  // enough: an advance below zero is taken as a glyph that can't be loaded.
  const int index = static_cast<int>(code);
  return glyphOf(static_cast<SplashFTFontFile&>(*font.getFontFile()), index) > 0 &&
         font.getGlyphAdvance(index) >= 0;
}

bool isBlank(Unicode u) {
  // Both ends of a range belong to it. The zero width space 0x200B is blank, the hyphen 0x2010
  // right behind that range is not. 0 is in no range, so an unknown character isn't blank.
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
  // One visible character among several is enough to need a glyph.
  if (isTextTrusted && length > 0 && text[0])
    return std::all_of(text, text + length, [](Unicode u) { return isBlank(u); });
  // From here on the text doesn't decide. For a CID font there is no glyph name to go by, so the
  // character counts as visible, and a missing glyph is reported rather than passed over.
  if (font.isCIDFont()) return false;
  const char* const name = static_cast<const Gfx8BitFont&>(font).getCharName(static_cast<int>(code));
  // Without a name the code itself is taken for the character, and code 0 counts as blank. With a
  // name, "space" maps to 0x20 and is blank, while a name that the library doesn't know isn't.
  if (!name) return code == 0 || isBlank(code);
  return name == std::string_view(".notdef") || isBlank(globalParams->mapNameToUnicodeText(name));
}

class PixelDevice : public SplashOutputDev {
 public:
  // Draws three bytes to a pixel on white paper. Starting the document here ties the device and
  // its fonts to this one PDFDoc, which is why Library keeps the two together.
  explicit PixelDevice(PDFDoc& document) : SplashOutputDev(splashModeRGB8, 1, false, white_) {
    setFontAntialias(true);
    setVectorAntialias(true);
    setFreeTypeHinting(false, false);
    startDoc(&document);
  }

  // The library says nothing of a missing glyph, nor of letters that it finds too large to draw.
  void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                CharCode code, int bytes, const Unicode* text, int length) override {
    constexpr int kInvisible = 3;
    // Draws first, because the base class may load the font only now, and isDrawn() asks for the
    // current font. Text in render mode 3 is invisible by definition, so its glyphs needn't exist.
    SplashOutputDev::drawChar(state, x, y, dx, dy, originX, originY, code, bytes, text, length);
    if (state->getRender() == kInvisible) return;
    const GfxFont& font = *state->getFont();
    // isDrawn() comes first as it mostly answers from its cache; the character's meaning is looked
    // at only when the glyph is missing.
    faults += !isDrawn(font, code) && !isBlank(font, code, text, length);
  }

  void drawImage(GfxState* state, Object* ref, Stream* samples, int width, int height,
                 GfxImageColorMap* colours, bool smooth, const int* keyColours, bool isInline) override {
    // The wrapper needs to live no longer than the call, as the picture is painted within it.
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
    // The mask is watched too: one that ends early spoils the picture as much as missing samples
    // do.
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
    // No current font means that the library couldn't load it, so none of its characters was
    // drawn.
    if (!getCurrentFont()) return false;
    // One lookup serves both cases: a new code is entered as false and then gets its real answer,
    // a known one is returned as it stands. Font numbers have meaning within one PDFDoc, and the
    // cache goes with the device when the library is opened anew.
    const auto [known, isNew] = hasGlyphs_[*font.getID()].try_emplace(code);
    if (isNew) known->second = hasGlyph(*getCurrentFont(), code);
    return known->second;
  }

  // Static, since the base class receives it before the members of this class are constructed.
  static inline SplashColor white_ = {0xFF, 0xFF, 0xFF};
  std::unordered_map<Ref, std::unordered_map<CharCode, bool>> hasGlyphs_;
};

}  // namespace

// --- the document as the library reads it

struct Drawing::Library {
  // Comes first so that it goes last: the document and the device use the global parameters that
  // it sets up. For the same reason the device stands behind the document to which it refers.
  GlobalParamsIniter parameters{countFault};
  std::unique_ptr<PDFDoc> document;
  std::unique_ptr<PixelDevice> device;  // made for the first drawing; it keeps fonts and glyphs

  // The library may number the pages of a damaged file in its own way: the object decides. Null for a page
  // that it doesn't find.
  Page* findPage(CosObj dict) {
    const Ref ref{static_cast<int>(hostCoreTool_CosObjGetID(dict)), hostCoreTool_CosObjGetGeneration(dict)};
    return document->getPage(document->findPage(ref));
  }
  // For callers that can't go on without the page; draw() and words() use findPage() and answer
  // false instead.
  Page* page(CosObj dict) {
    Page* const found = findPage(dict);
    if (!found) throw HostError{kErrFailed, "the page cannot be drawn"};
    return found;
  }

  void showContents(Page& page, OutputDev& out, double dpi, const PDFRectangle& area,
                    const PDFRectangle& clip) {
    // The last argument is the rotation. It is 0 whatever the page's own /Rotate says, so results
    // are in the coordinates of the unturned page.
    Gfx gfx(document.get(), &out, page.getNum(), page.getResourceDict(), dpi, dpi, &area, &clip, 0);
    showContents(page, gfx);
  }
  static void showContents(Page& page, Gfx& gfx) {
    Object contents = page.getContents();
    // A page without contents is simply empty. Handing something else to display() would raise an
    // error message and count as a fault.
    if (!contents.isStream() && !contents.isArray()) return;
    // Contents may end with a changed matrix or clip. Saving and restoring keeps that from what is
    // drawn next with the same Gfx, as draw() does with annotations.
    gfx.saveState();
    gfx.display(&contents);
    gfx.restoreState();
  }
};

Drawing::Drawing(Document& document) : document_(document) {}
// Defined here because the owned Library is a complete type only in this place.
Drawing::~Drawing() = default;

namespace {

std::unique_ptr<PDFDoc> openFile(const std::string& path, const std::string& password) {
  // The password is given twice, as the owner's and as the user's, since nobody knows which of
  // them was entered. Each argument gets its own copy.
  const auto text = [&] { return std::optional<GooString>(std::in_place, password); };
  return std::make_unique<PDFDoc>(std::make_unique<GooString>(path), text(), text());
}

// Shared, because each ChangedFile that the library makes from another reads the same file. The
// record lists the path among its temporary files, so the name belongs to it.
std::shared_ptr<_t_QSFileRec> makeTemporary() {
  const std::string path = makeTemporaryFile(temporaryFolder());
  auto file = std::make_shared<_t_QSFileRec>(path, kFileWrite);
  file->temporaryFiles.push_back(path);
  return file;
}

// A document that changed since its last save, as the library reads it: first the document's own file, then a
// temporary one with the changes.
class ChangedFile : public BaseSeekInputStream {
 public:
  struct Parts {
    cos::SavedPart saved;
    std::shared_ptr<_t_QSFileRec> changes;
  };
  ChangedFile(Parts parts, Goffset start, bool limited, Goffset length, Object&& dict)
      : BaseSeekInputStream(start, limited, length, std::move(dict)), parts_(std::move(parts)) {}

  // Copies and substreams share the parts but have a position of their own, so that reading one
  // doesn't move another.
  BaseStream* copy() override { return new ChangedFile(parts_, start, limited, length, dict.copy()); }
  Stream* makeSubStream(Goffset start, bool limited, Goffset length, Object&& dict) override {
    return new ChangedFile(parts_, start, limited, length, std::move(dict));
  }

 private:
  Goffset currentPos() const override { return position_; }
  void setCurrentPos(Goffset position) override { position_ = position; }
  Goffset read(char* to, Goffset count) override {
    // What is left of the saved part. With 1000 saved bytes and a position of 990, a read of 100
    // gets 10; the next one starts at 1000 and goes to the other file. A short read at the seam
    // therefore doesn't mean the end.
    const i64 saved = parts_.saved.length - position_;
    size_t got = 0;  // where the disk fails, the file ends: the library knows no errors
    // Catches file errors and ignores their code; `got` then stays 0, and the position doesn't
    // move.
    fileCodeOf([&] {
      if (saved > 0)
        got = parts_.saved.bytes->read(position_, to, static_cast<size_t>(std::min<i64>(saved, count)));
      else
        got = parts_.changes->readAt(position_, to, static_cast<size_t>(count));
    });
    // The temporary file is read at the same position, not at one counted from the seam: its
    // offsets are those of the whole document.
    position_ += static_cast<Goffset>(got);
    return static_cast<Goffset>(got);
  }

  Parts parts_;
  Goffset position_ = 0;
};

// The document as it stands in memory. The library has the file open when its name goes.
std::unique_ptr<PDFDoc> openChanged(_t_CosDoc* cos, const std::string& password) {
  const std::shared_ptr<_t_QSFileRec> file = makeTemporary();
  // With no file behind the document there is nothing to build on, so all of it is written out and
  // opened like an ordinary file.
  if (!cos::file(cos)) {
    cos::writeCopy(cos, *file, "%PDF-1.7");
    return openFile(file->path(), password);
  }
  const cos::SavedPart saved = cos::writeChanges(cos, *file);
  const auto text = [&] { return std::optional<GooString>(std::in_place, password); };
  // The PDFDoc takes over the stream, and the stream keeps the temporary file alive through its
  // parts.
  return std::make_unique<PDFDoc>(new ChangedFile({saved, file}, 0, false, file->length(), Object(objNull)),
                                  text(), text());
}

}  // namespace

Drawing::Library& Drawing::library() {
  // Fetching the library is cheap as long as nothing changed. After a change the old one goes, and
  // with it the pages, fonts and device that callers got from it, so none of these may be kept
  // from one call to the next.
  if (library_ && readAt_ == document_.changes) return *library_;
  // Let go before the new one is opened. If opening fails, none is left, and the next call tries
  // again instead of using the outdated one.
  library_.reset();
  auto library = std::make_unique<Library>();
  const std::string& password = document_.handle->password;
  _t_QSFileRec* file = cos::file(document_.cos);
  // The file on disk is read directly only if it says the same as memory. A document that the
  // object layer had to rebuild is written out first, so that the library reads the rebuilt
  // objects and doesn't mend the file in its own way.
  const bool isSaved = file && !cos::hasUnsavedChanges(document_.cos) && !cos::isRebuilt(document_.cos);
  library->document = isSaved ? openFile(file->path(), password) : openChanged(document_.cos, password);
  if (!library->document->isOk()) throw HostError{kErrFailed, "the document cannot be drawn"};
  readAt_ = document_.changes;
  library_ = std::move(library);
  return *library_;
}

// Whether the page reaches none of the document's misplaced objects. The search covers the whole
// document, so it is done once for each state of the change counter and then serves all pages.
bool Drawing::isInPlace(CosObj page) {
  if (!misplaced_ || searchedAt_ != document_.changes) {
    const auto isPage = [this](CosObj object) { return document_.pages.indexOf(object) >= 0; };
    misplaced_ = std::make_unique<cos::MisplacedObjects>(*document_.cos, isPage);
    searchedAt_ = document_.changes;
  }
  return !misplaced_->areReachedBy(page);
}

// --- pixels

namespace {

// The normal appearance, by its state when there are several; null when there is nothing to show.
Object appearanceOf(const Dict& annot) {
  constexpr int kHidden = 0x2, kNoView = 0x20;
  const Object flags = annot.lookup("F");
  // One of the two bits is enough: flags of 4 let the annotation show, flags of 0x24 contain 0x20
  // and don't.
  if (flags.isInt() && flags.getInt() & (kHidden | kNoView)) return Object(objNull);
  if (annot.lookup("Subtype").isName("Popup")) return Object(objNull);
  const Object appearances = annot.lookup("AP");
  if (!appearances.isDict()) return Object(objNull);
  Object normal = appearances.dictLookup("N");
  // A stream is the appearance itself. A dictionary holds one for each state, and without a name
  // in /AS none can be chosen.
  if (!normal.isDict()) return normal;
  const Object state = annot.lookup("AS");
  return state.isName() ? normal.dictLookup(state.getName()) : Object(objNull);
}

void showAnnotations(Page& page, Gfx& gfx) {
  OCGs* const layers = page.getDoc()->getOptContentConfig();
  const Object annots = page.getAnnotsObject();
  if (!annots.isArray()) return;
  for (int i = 0; i < annots.arrayGetLength(); ++i) {
    const Object annot = annots.arrayGet(i);
    // The layer entry is taken as it stands, without following the reference, because the library
    // recognises a layer by its reference. A file without layers shows everything.
    if (!annot.isDict() || (layers && !layers->optContentIsVisible(&annot.dictLookupNF("OC")))) continue;
    Object appearance = appearanceOf(*annot.getDict());
    const Object rect = annot.dictLookup("Rect");
    // Without a stream there is nothing to draw, and without four sides no place to put it.
    if (!appearance.isStream() || !rect.isArray() || rect.arrayGetLength() < 4) continue;
    double side[4];
    // A side that isn't a number counts as 0.
    for (int j = 0; j < 4; ++j) side[j] = rect.arrayGet(j).getNumWithDefaultValue(0);
    // The corners may come in either order: [200 700 100 650] gives left 100, right 200, bottom
    // 650 and top 700.
    const auto [left, right] = std::minmax({side[0], side[2]});
    const auto [bottom, top] = std::minmax({side[1], side[3]});
    gfx.drawAnnot(&appearance, nullptr, nullptr, left, bottom, right, top, 0);
  }
}

// The library takes code 32 for a blank, whatever its glyph shows. It looks widths up by the lowest byte.
class MarksBox : public BBoxOutputDev {
 public:
  // Text, lines and pictures count; the width of lines doesn't.
  MarksBox() : BBoxOutputDev(true, true, true, false) {}
  void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                CharCode code, int bytes, const Unicode* text, int length) override {
    // Code 32 is passed on as 0x120: no longer the blank that the library skips, but its lowest
    // byte is still 0x20, so the width is found.
    BBoxOutputDev::drawChar(state, x, y, dx, dy, originX, originY, code == ' ' ? 0x100 + ' ' : code, bytes,
                            text, length);
  }
};

// Five bits each for red, green and blue, all set; the highest bit stays clear.
constexpr u16 kWhitePixel = 0x7FFF;

// The pixels that a stretch of the page touches.
struct PixelRange {
  // With pixels of 1 point, 10 to 20.5 touches pixels 10 to 20, so begin is 10 and end 21. The
  // tolerance absorbs rounding: 9.9999999 still begins at 10. Both ends stay within 0 and `count`,
  // and end never lies before begin, so a stretch outside the picture gives an empty range.
  PixelRange(double from, double to, double pixel, i32 count)
      : begin(static_cast<i32>(std::clamp<double>(std::floor(from / pixel + kTolerance), 0, count))),
        end(static_cast<i32>(std::clamp<double>(std::ceil(to / pixel - kTolerance), begin, count))) {}
  static constexpr double kTolerance = 1e-6;
  // The order counts: `end` is limited by `begin`, which must be initialised first.
  i32 begin, end;
};

}  // namespace

bool Drawing::draw(CosObj dict, const _t_QSFixedRect& area, i32 dpi, u16* pixels, i32 width, i32 height) {
  Library& library = this->library();
  // All white from the start, so that early returns and pixels outside the media box leave defined
  // values. The size is multiplied in 64 bits where size_t has them, since large pictures could
  // overflow an i32.
  std::fill_n(pixels, std::size_t(width) * height, kWhitePixel);
  Page* const page = library.findPage(dict);
  if (!page) return false;
  // Kept with the library, so that further pages and bands find fonts and glyphs already loaded.
  if (!library.device) library.device = std::make_unique<PixelDevice>(*library.document);
  PixelDevice& out = *library.device;
  // Taken after library(), so that what the library complained of while opening the file isn't
  // held against this page.
  const u64 faultsBefore = faults;

  // Whole pixels from the top left corner, so that bands of a page join.
  const double left = toDouble(area.left), top = toDouble(area.top), pixel = kPointsPerInch / dpi;
  // Only the top left corner of the area is used; the extent follows from the number of pixels. At
  // 144 dpi a pixel is 0.5 points, so 200 pixels span 100 points.
  const PDFRectangle box(left, top - height * pixel, left + width * pixel, top);
  const PDFRectangle media = toRectangle(mediaBoxOf(dict));
  {
    // The Gfx lives in a block of its own: its end finishes the page on the device, which must
    // happen before the bitmap is read.
    Gfx gfx(library.document.get(), &out, page->getNum(), page->getResourceDict(), dpi, dpi, &box, &media, 0);
    Library::showContents(*page, gfx);
    // After the contents, since annotations lie on top of them.
    showAnnotations(*page, gfx);
  }

  SplashBitmap* bitmap = out.getBitmap();
  if (bitmap->getWidth() != width || bitmap->getHeight() != height) return false;  // out of memory
  // The library's clip lets a quarter of a pixel through.
  const PixelRange columns(media.x1 - left, media.x2 - left, pixel, width);
  // Rows count downward from the top of the area. For a band that begins at 700 on a page reaching
  // up to 792, the first value is negative and becomes row 0.
  const PixelRange rows(top - media.y2, top - media.y1, pixel, height);
  for (i32 y = rows.begin; y < rows.end; ++y) {
    // The bitmap's own row size is used, as its rows needn't be as wide as the caller's.
    const u8* rgb = bitmap->getDataPtr() + std::ptrdiff_t{y} * bitmap->getRowSize() + columns.begin * 3;
    u16* row = pixels + std::ptrdiff_t{y} * width;
    // Each colour loses its three lowest bits: red 255, green 128, blue 0 become 31, 16 and 0,
    // packed as 0x7E00.
    for (i32 x = columns.begin; x < columns.end; ++x, rgb += 3)
      row[x] = static_cast<u16>(rgb[0] >> 3 << 10 | rgb[1] >> 3 << 5 | rgb[2] >> 3);
  }
  // False tells the caller that the pixels, though filled, may not show the page as it should
  // look: something was missing, or the page reaches misplaced objects.
  return faults == faultsBefore && isInPlace(dict);
}

std::optional<_t_QSFixedRect> Drawing::contentsBox(CosObj dict) {
  Library& library = this->library();
  const PDFRectangle media = toRectangle(mediaBoxOf(dict));
  MarksBox out;
  // At 72 dpi a unit of the device is a point. Annotations aren't measured, and a page that the
  // library doesn't find raises an error.
  library.showContents(*library.page(dict), out, kPointsPerInch, media, media);
  // Nothing painted means no box at all, not an empty one at some place.
  if (!out.getHasGraphics()) return {};
  // The device measures from the top left corner of the media box downward. On a page whose top is
  // at 792, a mark that begins at 72 gets its top at 720.
  return _t_QSFixedRect{.left = toFixed(media.x1 + out.getX1()),
                        .top = toFixed(media.y2 - out.getY1()),
                        .right = toFixed(media.x1 + out.getX2()),
                        .bottom = toFixed(media.y2 - out.getY2())};
}

// --- comments

namespace {

// Makes objects of a document from those of the library.
class ObjectMaker {
 public:
  ObjectMaker(_t_CosDoc* document, XRef* references) : document_(document), references_(references) {}

  // With everything in place of references. What lies too deep, or is too much, is left out.
  CosObj make(const Object& any, int depth = 0) {
    constexpr int kDeepest = 16, kMost = 10'000;
    // References are followed here and nowhere else; the callers below pass children on
    // unresolved. An object that leads back to itself is thus copied until the depth limit ends
    // it.
    const Object object = any.fetch(references_);
    if (depth > kDeepest || ++count_ > kMost) return {};
    if (object.isBool()) return hostCos_NewBoolean(document_, 0, object.getBool());
    // Before isNum(), which is true of integers as well and would turn them into fixed point
    // numbers.
    if (object.isInt()) return hostCos_NewInteger(document_, 0, object.getInt());
    if (object.isNum()) return hostCos_NewFixed(document_, 0, toFixed(object.getNum()));
    if (object.isName()) return hostCos_NewName(document_, 0, hostCore_AtomFromString(object.getName()));
    // The length goes along, since strings may contain zero bytes.
    if (object.isString())
      return hostCos_NewString(document_, 0, object.getString()->c_str(), object.getString()->getLength());
    if (object.isDict()) return makeDict(*object.getDict(), depth);
    if (object.isStream()) return makeStream(*object.getStream(), depth);
    if (!object.isArray()) return {};
    const CosObj array = hostCos_NewArray(document_, 0, object.arrayGetLength());
    // An element that was left out is put as a null object, so that those behind it keep their
    // index. In a dictionary its key is dropped instead.
    for (int i = 0; i < object.arrayGetLength(); ++i)
      hostCos_ArrayPut(array, i, make(object.arrayGetNF(i), depth + 1));
    return array;
  }

 private:
  CosObj makeDict(const Dict& source, int depth) {
    const CosObj dict = hostCos_NewDict(document_, 0, source.getLength());
    for (int i = 0; i < source.getLength(); ++i)
      if (const CosObj value = make(source.getValNF(i), depth + 1); !isNull(value))
        hostCos_DictPut(dict, hostCore_AtomFromString(source.getKey(i)), value);
    return dict;
  }

  CosObj makeStream(Stream& source, int depth) {
    std::string data;
    // fillString() yields the data already unpacked. The entries that describe the packing are
    // therefore removed below; kept, they would have the new stream unpacked a second time.
    source.reset();
    source.fillString(data);
    source.close();
    const CosObj attributes = makeDict(*source.getDict(), depth);
    for (const Atom packing : {"Length"_name, "Filter"_name, "DecodeParms"_name})
      hostCos_DictRemove(attributes, packing);
    // Reads from `data`, so it has to be closed before that string goes.
    _t_QSStmRec* stream = hostQuenSupport_MemReadStreamOpen(data.data(), static_cast<u32>(data.size()));
    const CosObj made = hostCos_NewStream(document_, 1, stream, 0, 1, attributes, {}, -1);
    hostQuenSupport_StreamClose(stream);
    return made;
  }

  _t_CosDoc* document_;
  XRef* references_;
  // Counts across all calls of make(), so the limit holds for the whole tree and not for each
  // branch.
  int count_ = 0;
};

// Draws nothing, but notes where a form is put: its box is the first clip.
class FormPlace : public OutputDev {
 public:
  bool upsideDown() override { return false; }
  bool useDrawChar() override { return true; }
  bool interpretType3Chars() override { return false; }
  void clip(GfxState* state) override {
    // Only the first clip is of interest. Those that follow come from the contents of the form.
    if (matrix_) return;
    matrix_.emplace();
    std::copy_n(state->getCTM(), matrix_->size(), matrix_->begin());
  }
  const std::optional<std::array<double, 6>>& matrix() const { return matrix_; }

 private:
  std::optional<std::array<double, 6>> matrix_;
};

// By its number, or by its place among those that have none.
Annot* findAnnotation(Page& page, CosObj annots, CosObj annot) {
  const auto number = static_cast<int>(hostCoreTool_CosObjGetID(annot));
  i32 before = 0;
  // For an annotation without a number, counts the dictionaries before it that have none either.
  // In an array of reference, A, reference, B, the annotation B gets 1.
  for (i32 i = 0; number == 0 && elementOf(annots, i) != annot && i < lengthOf(annots); ++i)
    before += isDict(elementOf(annots, i)) && !hostCos_ObjIsIndirect(elementOf(annots, i));
  const std::vector<Annot*>& all = page.getAnnots()->getAnnots();
  // The pass below costs time in proportion to the number of annotations, so it is charged to the
  // work allowed.
  work.spend(kReached * std::ssize(all));
  // Annotations with a number are compared by it; the others count `before` down, and the one that
  // finds it at 0 is meant. For B above, A takes it from 1 to 0 and B matches.
  for (Annot* const each : all)
    if (each->getHasRef() ? number > 0 && each->getRef().num == number : number == 0 && before-- == 0)
      return each;
  return nullptr;
}

}  // namespace

CosObj Drawing::comment(CosObj dict, CosObj annot) {
  Library& library = this->library();
  Page& page = *library.page(dict);
  Annot* const found = findAnnotation(page, entryOf(dict, "Annots"_name), annot);
  if (!found) return {};
  FormPlace place;
  // A box at the origin, 72 dpi and y upward make the matrix from page to device the identity, so
  // the matrix that FormPlace notes is in page coordinates. The clip box is null because its clip
  // would come first and be noted instead of the form's.
  const PDFRectangle onePoint(0, 0, 1, 1);
  Gfx gfx(library.document.get(), &place, page.getNum(), nullptr, kPointsPerInch, kPointsPerInch, &onePoint,
          nullptr, 0);
  // Must come before getAppearance(): it is while drawing that the library makes an appearance for
  // many annotations that lack one.
  found->draw(&gfx, false);
  const Object appearance = found->getAppearance();
  if (!appearance.isStream() || !place.matrix()) return {};
  // New objects may move the change counter, so library() isn't called again from here on: it
  // could replace the document to which `found` belongs.
  const CosObj form = ObjectMaker(document_.cos, library.document->getXRef()).make(appearance);
  const CosObj matrix = hostCos_NewArray(document_.cos, 0, 6);
  for (i32 i = 0; i < 6; ++i)
    hostCos_ArrayPut(matrix, i, hostCos_NewFixed(document_.cos, 0, toFixed((*place.matrix())[i])));
  // Replaces the form's own matrix, which is already contained in the one noted. The form can then
  // be put on the page without further placing.
  hostCos_DictPut(form, "Matrix"_name, matrix);
  return form;
}

// --- words

namespace {

// What stands for a glyph that the library would drop, or whose meaning its font calls unknown; 0 for all
// others. In fonts without a Unicode map the digits are often among them.
Unicode standIn(const GfxFont* font, CharCode code, const Unicode* text, int length) {
  constexpr Unicode kControlPictures = 0x2400, kPrivateUse = 0xF0000, kUnknown = 0xFFFD;
  // Code 0x41 without a meaning becomes 0xF0041, so that different glyphs stay different
  // characters.
  if (length == 0 || text[0] == 0 || text[0] == kUnknown) return kPrivateUse + (code & 0xFFFF);
  // Ordinary text, and glyphs that stand for several letters, are kept as they are.
  if (length > 1 || text[0] >= ' ') return 0;
  // Tab to carriage return are believed to be spacing only if the font has a Unicode map.
  // Otherwise they are probably glyphs like the rest: 0x09 becomes 0x2409.
  const bool isSpace = text[0] >= '\t' && text[0] <= '\r' && font && font->hasToUnicodeCMap();
  return isSpace ? 0 : kControlPictures + text[0];
}

struct ReleaseText {
  // Text pages are counted by reference and can't be deleted directly.
  void operator()(TextPage* text) const { text->decRefCnt(); }
};
using TextPart = std::unique_ptr<TextPage, ReleaseText>;

// Collects the text of a page in reading order, so that each change of colour begins a new piece. Of a page
// with very much text it makes several parts: the library drops small glyphs behind the first 50,000, and
// scattered strings cost it the square of their number.
class TextCollector : public OutputDev {
 public:
  const std::vector<TextPart>& parts() const { return parts_; }
  // Null when no font matches. The collector owns the fonts, so the pointer holds as long as the
  // collector does.
  const GfxFont* fontOf(const TextFontInfo& info) const {
    for (const auto& font : fonts_)
      if (info.matches(font->getID())) return font.get();
    return nullptr;
  }

  // With y growing downward, as WordBuilder expects of the boxes that it gets.
  bool upsideDown() override { return true; }
  bool useDrawChar() override { return true; }
  // Characters of Type 3 fonts arrive as characters with their codes, instead of as the drawings
  // they consist of.
  bool interpretType3Chars() override { return false; }
  bool needNonText() override { return false; }
  bool needCharCount() override { return true; }

  // Called by the library for the page and by beginPart() for further parts. The text page must
  // exist before `actual_`, which refers to it.
  void startPage(int, GfxState* state, XRef*) override {
    parts_.emplace_back(new TextPage(false));
    actual_.emplace(&text());
    strings_ = glyphs_ = 0;
    text().startPage(state);
    // A new part may begin in the middle of the contents, where the font was set long ago and no
    // update would follow.
    text().updateFont(state);
  }
  void endPage() override {
    text().endPage();
    // Builds the flows, blocks and lines through which blocksOf() walks; before this there are
    // none.
    text().coalesce(false, 0, false);
  }
  void beginStringOp(GfxState* state) override {
    constexpr int kMostStrings = 20'000, kManyGlyphs = kMostGlyphs / 2;
    // Parts change between strings if possible, from half the number of glyphs on. The hard limit
    // in drawChar() then strikes only inside an extremely long string.
    if (++strings_ > kMostStrings || glyphs_ > kManyGlyphs) beginPart(state);
  }
  // Restoring brings back an earlier font without announcing it by updateFont().
  void restoreState(GfxState* state) override { text().updateFont(state); }
  void updateFont(GfxState* state) override {
    text().updateFont(state);
    const std::shared_ptr<GfxFont>& font = state->getFont();
    if (font && std::find(fonts_.begin(), fonts_.end(), font) == fonts_.end()) fonts_.push_back(font);
  }
  void drawChar(GfxState* state, double x, double y, double dx, double dy, double, double, CharCode code,
                int bytes, const Unicode* u, int length) override {
    GfxRGB colour;
    state->getFillRGB(&colour);
    // The library keeps one colour for a word, so the word has to end where the colour changes.
    // The first character also gets here, as `colour_` starts with values that no colour has;
    // there is no word to end then.
    if (colour.r != colour_.r || colour.g != colour_.g || colour.b != colour_.b) {
      colour_ = colour;
      text().endWord();
      text().incCharCount(1);  // pieces are joined again when nothing lies between them
    }
    // Before the character is added, so that it already belongs to the new part.
    if (++glyphs_ > kMostGlyphs) beginPart(state);
    const Unicode other = standIn(state->getFont().get(), code, u, length);
    // Goes through `actual_`, which passes characters on, or holds them back while the page
    // supplies a text of its own for them.
    actual_->addChar(state, x, y, dx, dy, code, bytes, other ? &other : u, other ? 1 : length);
  }
  void incCharCount(int count) override { text().incCharCount(count); }
  void beginActualText(GfxState* state, const GooString* text) override {
    actual_->begin(state, text);
    isInActualText_ = true;
  }
  void endActualText(GfxState* state) override {
    actual_->end(state);
    isInActualText_ = false;
  }

 private:
  static constexpr int kMostGlyphs = 50'000;

  TextPage& text() { return *parts_.back(); }
  void beginPart(GfxState* state) {
    // A new part would replace `actual_` and lose the text that it is holding, so the change waits
    // until that text has ended.
    if (isInActualText_) return;
    endPage();
    startPage(0, state, nullptr);
  }

  std::vector<TextPart> parts_;
  std::optional<ActualText> actual_;  // of the last part
  bool isInActualText_ = false;
  int strings_ = 0, glyphs_ = 0;  // in that
  GfxRGB colour_{-1, -1, -1};
  std::vector<std::shared_ptr<GfxFont>> fonts_;
};

bool isHyphen(Unicode u) { return u == '-' || u == 0xAD || u == 0x2010 || u == 0x2011; }

// Ligatures as their letters.
std::string textOf(Unicode u) {
  // Control characters leave no text; add() then ignores the character altogether.
  if (u < ' ') return {};
  if (isHyphen(u)) return "-";
  if (u < 0x80) return std::string(1, static_cast<char>(u));
  int length = 1;
  std::unique_ptr<Unicode, decltype(&std::free)> letters(nullptr, std::free);
  // The ligature 0xFB01 becomes "fi" and `length` 2. Other characters go through the loop once,
  // unchanged. The library allocates the letters with malloc, hence std::free.
  if (isPresentationForm(u)) letters.reset(unicodeNormalizeNFKC(&u, 1, &length, nullptr));
  std::string text;
  char utf8[8];
  for (int i = 0; i < length; ++i)
    text.append(utf8, mapUTF8(letters ? letters.get()[i] : u, utf8, sizeof utf8));
  return text;
}

// Puts characters together to words: their text, a box for each line, a style for each run.
class WordBuilder {
 public:
  explicit WordBuilder(const PDFRectangle& page) : page_(page) {}

  void add(const ::TextWord& piece, int index, const GfxFont* font) {
    const Unicode u = *piece.getChar(index);
    const std::string character = textOf(u);
    if (character.empty()) return;
    // Ends the word before a character that stands alone, or before one that would make it longer
    // than 255 bytes. Bytes are counted, not characters, and no character is split.
    if (isWordByItself(u) || word_.text.size() + character.size() > kLongestWord) end();
    word_.text += character;

    Box box;
    piece.getCharBBox(index, &box.left, &box.top, &box.right, &box.bottom);
    box.rotation = piece.getRotation();
    // A word has one box for each line it touches; within a line the box grows to hold each
    // further character.
    if (boxes_.empty() || isNewLine_) {
      boxes_.push_back(box);
    } else {
      boxes_.back().left = std::min(boxes_.back().left, box.left);
      boxes_.back().top = std::min(boxes_.back().top, box.top);
      boxes_.back().right = std::max(boxes_.back().right, box.right);
      boxes_.back().bottom = std::max(boxes_.back().bottom, box.bottom);
    }
    isNewLine_ = false;
    addStyle(piece, font);
    // A hyphen with nothing before it doesn't announce a continuation. textOf() makes each kind of
    // hyphen one byte, so a size above 1 means that something precedes it.
    endsInHyphen_ = isHyphen(u) && word_.text.size() > 1;
    // A character that stands alone ends here as well, so it has nothing on either side. A dash
    // stays at the end of the word before it.
    if (isWordByItself(u) || isDash(u)) end();
  }

  // Goes on behind the hyphen at the end of a line, once in a word.
  bool goesOn() const { return endsInHyphen_ && !word_.isHyphenated; }
  // The hyphen remains in the text: "exam-" followed by "ple" becomes "exam-ple", with two boxes
  // and isHyphenated set. The next character opens the second box.
  void goOnInNextLine() { word_.isHyphenated = isNewLine_ = true; }

  void end() {
    // May be called at every blank and line end, since without text it does nothing.
    if (word_.text.empty()) return;
    for (const Box& box : boxes_) word_.quads.push_back(quadOf(box));
    words_.push_back(std::move(word_));
    word_ = {};
    boxes_.clear();
    font_ = nullptr;
    endsInHyphen_ = false;
  }
  // Hands over finished words; one that hasn't been ended isn't among them.
  std::vector<PageWord> take() { return std::move(words_); }

 private:
  static constexpr std::size_t kLongestWord = 255;
  struct Box {  // y downward
    double left = 0, top = 0, right = 0, bottom = 0;
    int rotation = 0;
  };

  void addStyle(const ::TextWord& piece, const GfxFont* font) {
    double red, green, blue;
    piece.getColor(&red, &green, &blue);
    WordStyle style;
    // Hundredths: the same text placed elsewhere has the same size.
    style.size = toFixed(std::round(piece.getFontSize() * 100) / 100);
    style.colour.space = 1;
    style.colour.value[0] = toFixed(red);
    style.colour.value[1] = toFixed(green);
    style.colour.value[2] = toFixed(blue);
    // Leaves out the font, which the new style doesn't name yet at this point; the pointers are
    // compared instead.
    const auto same = [](const WordStyle& a, const WordStyle& b) {
      return a.size == b.size && std::equal(a.colour.value, a.colour.value + 3, b.colour.value);
    };
    // Looks only at the last style, so a word that goes from one style to another and back gets
    // three.
    if (!word_.styles.empty() && font == font_ && same(word_.styles.back(), style)) return;
    font_ = font;
    if (font) {
      style.fontName = font->getName().value_or("");
      style.fontObject = font->getID()->num;
    }
    word_.styles.push_back(std::move(style));
  }

  // Corners as the reader of the word sees them, whichever way it runs.
  _t_QSFixedQuad quadOf(const Box& box) const {
    // Boxes are relative to the top left corner of the page with y downward; the result is in page
    // coordinates with y upward.
    const QSFixed left = toFixed(page_.x1 + box.left), right = toFixed(page_.x1 + box.right);
    const QSFixed top = toFixed(page_.y2 - box.top), bottom = toFixed(page_.y2 - box.bottom);
    const _t_QSFixedPoint corner[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    // The corners run clockwise from the top left, and each quarter turn starts one further on.
    // With a rotation of 1 the reader's top left is the top right of the page's box, and the word
    // runs downward.
    const auto at = [&](int i) { return corner[(i + box.rotation) % 4]; };
    return {.tl = at(0), .tr = at(1), .bl = at(3), .br = at(2)};
  }

  PDFRectangle page_;
  std::vector<PageWord> words_;
  PageWord word_;
  std::vector<Box> boxes_;
  const GfxFont* font_ = nullptr;
  bool isNewLine_ = false, endsInHyphen_ = false;
};

// A character of a piece; a blank has none.
struct Letter {
  // Null marks a blank, at which words() ends the word.
  const ::TextWord* piece = nullptr;
  int index = 0;
  char32_t character = ' ';
};

std::vector<Letter> lettersOf(const TextLine& line) {
  constexpr size_t kUsualLine = 120;
  std::vector<Letter> letters;
  letters.reserve(kUsualLine);
  for (const ::TextWord* piece = line.getWords(); piece; piece = piece->nextWord()) {
    for (int i = 0; i < piece->getLength(); ++i) letters.push_back({piece, i, *piece->getChar(i)});
    // Blanks aren't characters of a piece, so they are added here; without them neighbouring words
    // would run together.
    if (piece->hasSpaceAfter()) letters.push_back({});
  }
  // Lines without right-to-left characters are already in order, which spares most lines the work
  // below.
  if (std::ranges::none_of(letters, isLeftward, &Letter::character)) return letters;

  std::vector<char32_t> text;
  for (const Letter& letter : letters) text.push_back(letter.character);
  std::vector<Letter> ordered;
  // Each place is an index into `letters`, so a character keeps its piece, and with it its box and
  // style, while it moves. Blanks take part as spaces.
  for (const size_t place : readingOrder(text)) ordered.push_back(letters[place]);
  return ordered;
}

int firstDrawnOf(const TextBlock& block) {
  // A block without words keeps this value and sorts behind the others.
  int first = INT_MAX;
  for (const TextLine* line = block.getLines(); line; line = line->getNext())
    for (const ::TextWord* piece = line->getWords(); piece; piece = piece->nextWord())
      first = std::min(first, piece->getCharPos());
  return first;
}

// In the order in which the page draws them. The order that the library guesses from their places jumps
// between columns, and otherwise after every edit.
std::vector<const TextBlock*> blocksOf(const std::vector<TextPart>& parts) {
  std::vector<const TextBlock*> all;
  for (const TextPart& part : parts) {
    // One map for each part, because positions begin anew in each text page. Blocks with equal
    // positions are all kept. The pointers belong to the parts and hold as long as these do.
    std::multimap<int, const TextBlock*> blocks;
    for (const TextFlow* flow = part->getFlows(); flow; flow = flow->getNext())
      for (const TextBlock* block = flow->getBlocks(); block; block = block->getNext())
        blocks.emplace(firstDrawnOf(*block), block);
    for (const auto& [position, block] : blocks) all.push_back(block);
  }
  return all;
}

}  // namespace

PageWords Drawing::words(CosObj dict) {
  Library& library = this->library();
  const PDFRectangle media = toRectangle(mediaBoxOf(dict));
  Page* const page = library.findPage(dict);
  // No words, and not to be relied on, for a page that the library doesn't find.
  if (!page) return {{}, false};
  const u64 faultsBefore = faults;
  TextCollector collector;
  // The Gfx inside ends with the call and finishes the page, so the last part is complete on
  // return.
  library.showContents(*page, collector, kPointsPerInch, media, media);

  WordBuilder builder(media);
  for (const TextBlock* const block : blocksOf(collector.parts())) {
    for (const TextLine* line = block->getLines(); line; line = line->getNext()) {
      for (const auto& [piece, index, character] : lettersOf(*line)) {
        if (piece)
          builder.add(*piece, index, collector.fontOf(*piece->getFontInfo(index)));
        else
          builder.end();
      }
      // A word ends with its line, unless it stops at a hyphen and the block has another line. The
      // last line of a block never goes on into the next block.
      if (builder.goesOn() && line->getNext())
        builder.goOnInNextLine();
      else
        builder.end();
    }
  }
  return {builder.take(), faults == faultsBefore && isInPlace(dict)};
}

// --- fonts

namespace {

// Copies a font's dictionary for the library, with everything in place of references. What only drawing needs
// is left out, and so is what lies too deep. Copies live as long as the copier.
class FontCopier {
 public:
  Object copy(CosObj object, int depth = 0) {
    // Bounds the copying when dictionaries refer to each other in a circle, or are reached in very
    // many ways. The count runs over everything this copier has made.
    if (depth > 8 || ++count_ > 200000) return Object(objNull);
    switch (hostCos_ObjGetType(object)) {
      case kCosInteger:
        return Object(int{hostCos_IntegerValue(object)});
      case kCosReal:
        return Object(double{hostCos_FloatValue(object)});
      case kCosBoolean:
        return Object(hostCos_BooleanValue(object) != 0);
      case kCosName:
        return Object(objName, hostCore_AtomGetString(hostCos_NameValue(object)));
      case kCosString:
        return Object(new GooString(*bytesOf(object)));
      case kCosArray: {
        // Without a table of references, which it doesn't need, as the copies contain none. An
        // element beyond the limits is added as null and so keeps its place.
        Array* array = new Array(nullptr);
        Object result(array);
        for (i32 i = 0, n = lengthOf(object); i < n; ++i) array->add(copy(elementOf(object, i), depth + 1));
        return result;
      }
      case kCosDict:
        return Object(copyDict(object, depth));
      case kCosStream:
        return copyStream(object, depth);
      default:
        return Object(objNull);
    }
  }

 private:
  Dict* copyDict(CosObj object, int depth) {
    // The function handed to hostCos_ObjEnum() can't capture anything, so it gets what it needs
    // through its data pointer.
    struct Context {
      FontCopier* copier;
      Dict* dict;
      int depth;
    } context{this, new Dict(static_cast<XRef*>(nullptr)), depth};
    hostCos_ObjEnum(
        object,
        [](CosObj key, CosObj value, void* data) -> HostBool {
          static const Atom drawn[] = {"FontFile"_name,   "FontFile2"_name, "FontFile3"_name,
                                       "CharProcs"_name,  "Resources"_name, "Filter"_name,
                                       "DecodeParms"_name};
          auto& [copier, dict, depth] = *static_cast<Context*>(data);
          const Atom name = hostCos_NameValue(key);
          // Font programs can be large and aren't needed to read codes, so they are never opened.
          // The entries that describe a stream's packing are dropped along with them.
          if (std::find(std::begin(drawn), std::end(drawn), name) == std::end(drawn))
            dict->add(hostCore_AtomGetString(name), copier->copy(value, depth + 1));
          return 1;
        },
        &context);
    return context.dict;
  }

  Object copyStream(CosObj object, int depth) {
    _t_QSStmRec* stream = hostCos_StreamOpen(object, 2);
    // The stream made below points into this string. A deque leaves its earlier elements where
    // they are when it grows; in a vector they could move and leave the streams pointing nowhere.
    const std::string& data = streams_.emplace_back(readToEnd(stream));
    hostQuenSupport_StreamClose(stream);
    return Object(
        static_cast<Stream*>(new MemStream(data.data(), 0, data.size(), Object(copyDict(object, depth)))));
  }

  int count_ = 0;
  std::deque<std::string> streams_;
};

class LibraryFontCodes : public FontCodes {
 public:
  static std::unique_ptr<FontCodes> open(CosObj font) {
    // Made before the font, as its member sets up the global parameters that reading a font
    // requires.
    auto codes = std::make_unique<LibraryFontCodes>();
    // Declared before `dict`, so that the bytes outlive the streams that use them. Both go on
    // return, so the font has to take what it needs while it is being made.
    FontCopier copier;
    const Object dict = copier.copy(font);
    codes->font_ = GfxFont::makeFont(nullptr, "F", Ref{1, 0}, dict.getDict());
    // Null when the library can't make sense of the font.
    return codes->font_ && codes->font_->isOk() ? std::move(codes) : nullptr;
  }

  Code read(const u8* bytes, i32 length) const override {
    CharCode code;
    const Unicode* unicode = nullptr;
    int count = 0;
    double dx = 0, dy = 0, ox, oy;
    Code result;
    result.length = font_->getNextChar(reinterpret_cast<const char*>(bytes), length, &code, &unicode, &count,
                                       &dx, &dy, &ox, &oy);
    // At least 1, so that a caller who steps through a string by this length gets on, and never
    // more than there is. `length` itself must be at least 1.
    result.length = std::clamp(result.length, 1, length);
    result.width = dx;
    for (int i = 0; i < count; ++i) {
      const Unicode u = unicode[i];
      // Larger characters become a surrogate pair: 0x1F600 gives 0xD7C0 + 0x7D = 0xD83D and 0xDC00
      // | 0x200 = 0xDE00. 0xD7C0 is 0xD800 less the 0x40 that 0x10000 contributes when shifted.
      // Values from 0x110000 on are no characters and are dropped.
      if (u < 0x10000)
        result.text += static_cast<char16_t>(u);
      else if (u < 0x110000)
        result.text +=
            {static_cast<char16_t>(0xD7C0 + (u >> 10)), static_cast<char16_t>(0xDC00 | (u & 0x3FF))};
    }
    return result;
  }

 private:
  // Stands before the font, so that the global parameters are still there when the font is
  // destroyed.
  GlobalParamsIniter parameters_{countFault};
  std::unique_ptr<GfxFont> font_;
};

}  // namespace

std::unique_ptr<FontCodes> FontCodes::open(CosObj font) {
  // Anything but a dictionary gives null, as does a font that can't be read, so callers have one
  // case to check.
  return isDict(font) ? LibraryFontCodes::open(font) : nullptr;
}

char32_t characterOfGlyphName(const char* name) {
  // Kept, since the library reads its lists of names anew whenever it has had no user.
  static const GlobalParamsIniter parameters{countFault};
  return globalParams->mapNameToUnicodeText(name);
}

}  // namespace host
