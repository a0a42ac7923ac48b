#include "host/forms/drawn_font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <glib.h>
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <new>
#include <set>

#include "host/cos/document_files.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/editing_fonts.h"
#include "host/forms/system_fonts.h"

namespace host {
namespace {

constexpr char32_t kBullet = 0x2022;
constexpr u8 kBulletCode = 0x7F;

struct Range {
  char32_t first, last;
};
template <size_t N>
bool isIn(const Range (&ranges)[N], char32_t letter) {
  return std::any_of(ranges, ranges + N,
                     [&](const Range& range) { return letter >= range.first && letter <= range.last; });
}

// Joiners, marks of direction and variation selectors.
constexpr Range kInvisible[] = {{0xAD, 0xAD},     {0x200B, 0x200F}, {0x202A, 0x202E},  {0x2060, 0x206F},
                                {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xE0100, 0xE01EF}};

// Left to the bullet. Letters written from right to left, or that change beside each other, would read as
// another name when set one after the other; private ones mean something else in each font.
constexpr Range kNotDrawn[] = {{0x590, 0xDFF},     {0xF00, 0x109F},  {0x1780, 0x18AF},   {0x1A20, 0x1AAF},
                               {0x1B00, 0x1C4F},   {0xA800, 0xA82F}, {0xA840, 0xA8FF},   {0xA930, 0xA9FF},
                               {0xAA00, 0xAADF},   {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFE},   {0x10800, 0x11FFF},
                               {0x1E800, 0x1EFFF}, {0xE000, 0xF8FF}, {0xF0000, 0x10FFFF}};

// Chinese and Japanese have no spaces: a line may end before any of these.
constexpr Range kIdeographs[] = {
    {0x3041, 0x3096}, {0x30A1, 0x30FA}, {0x3400, 0x9FFF}, {0xF900, 0xFAFF}, {0x20000, 0x3FFFF}};

struct Release {
  void operator()(FcCharSet* set) const { FcCharSetDestroy(set); }
  void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
  void operator()(FcFontSet* set) const { FcFontSetDestroy(set); }
};

// Outlines of single letters, from the installed fonts whose makers let a part of them be embedded.
class FontSearch {
 public:
  // Prefers fonts that have the most of these letters, then those that look like this one.
  FontSearch(const std::set<char32_t>& letters, std::string_view baseFont) {
    if (letters.empty()) return;
    const std::unique_ptr<FcCharSet, Release> wanted(FcCharSetCreate());
    for (char32_t letter : letters) FcCharSetAddChar(wanted.get(), letter);
    const std::string family(baseFont.substr(0, baseFont.find_first_of("-,")));
    const auto says = [&](std::string_view word) { return baseFont.find(word) != baseFont.npos; };
    const std::unique_ptr<FcPattern, Release> pattern(
        FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, family.c_str(), FC_WEIGHT, FcTypeInteger,
                       says("Bold") ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, FC_SLANT, FcTypeInteger,
                       says("Italic") || says("Oblique") ? FC_SLANT_ITALIC : FC_SLANT_ROMAN, FC_CHARSET,
                       FcTypeCharSet, wanted.get(), FC_OUTLINE, FcTypeBool, FcTrue, nullptr));
    FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
    FcDefaultSubstitute(pattern.get());
    FcResult result = FcResultMatch;
    fonts_.reset(FcFontSort(nullptr, pattern.get(), FcFalse, nullptr, &result));
  }

  // The face that holds the letter's outline, in the font's own units; null when there is none.
  FT_Face load(char32_t letter) {
    for (int i = 0; fonts_ && i < fonts_->nfont; ++i) {
      FcCharSet* covered = nullptr;
      if (FcPatternGetCharSet(fonts_->fonts[i], FC_CHARSET, 0, &covered) != FcResultMatch ||
          !FcCharSetHasChar(covered, letter))
        continue;
      const FT_Face face = open(i);
      const FT_UInt glyph = face ? FT_Get_Char_Index(face, letter) : 0;
      if (glyph && !FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_HINTING) &&
          face->glyph->format == FT_GLYPH_FORMAT_OUTLINE)
        return face;
    }
    return nullptr;
  }

 private:
  FT_Face open(int number) {
    const auto [at, isNew] = faces_.try_emplace(number);
    FcChar8* path = nullptr;
    int index = 0;
    if (isNew && FcPatternGetString(fonts_->fonts[number], FC_FILE, 0, &path) == FcResultMatch) {
      FcPatternGetInteger(fonts_->fonts[number], FC_INDEX, 0, &index);
      OwnedFace face = openFace(reinterpret_cast<const char*>(path), index);
      constexpr FT_UShort kForbids = FT_FSTYPE_RESTRICTED_LICENSE_EMBEDDING |
                                     FT_FSTYPE_PREVIEW_AND_PRINT_EMBEDDING | FT_FSTYPE_NO_SUBSETTING |
                                     FT_FSTYPE_BITMAP_EMBEDDING_ONLY;
      if (face && face->units_per_EM && !(FT_Get_FSType_Flags(face.get()) & kForbids))
        at->second = std::move(face);
    }
    return at->second.get();
  }

  std::unique_ptr<FcFontSet, Release> fonts_;
  std::map<int, OwnedFace> faces_;
};

// Chinese and Japanese fonts have Latin letters too, but of one width: a text in both takes two fonts.
class InstalledLetters {
 public:
  InstalledLetters(const std::set<char32_t>& letters, std::string_view baseFont)
      : western_({letters.begin(), letters.lower_bound(kFirstEastAsian)}, baseFont),
        eastAsian_({letters.lower_bound(kFirstEastAsian), letters.end()}, baseFont) {}

  FT_Face load(char32_t letter) {
    if (isIn(kNotDrawn, letter)) return nullptr;
    return (letter < kFirstEastAsian ? western_ : eastAsian_).load(letter);
  }

 private:
  static constexpr char32_t kFirstEastAsian = 0x2E80;
  FontSearch western_, eastAsian_;
};

// Writes an outline as path operators, in 1/1000 em.
class OutlinePen {
 public:
  OutlinePen(ContentWriter& out, double scale) : out_(out), scale_(scale) {}

  void draw(FT_Outline& outline) {
    const FT_Outline_Funcs steps{
        [](const FT_Vector* to, void* pen) { return add(pen, "m", to); },
        [](const FT_Vector* to, void* pen) { return add(pen, "l", to); },
        [](const FT_Vector* control, const FT_Vector* to, void* pen) {
          // The same curve with two control points, each two thirds of the way to the only one.
          const Point from = static_cast<OutlinePen*>(pen)->at_;
          const auto towards = [&](Point end) {
            return Point{(end.x + 2 * double(control->x)) / 3, (end.y + 2 * double(control->y)) / 3};
          };
          return addCurve(pen, towards(from), towards(point(to)), to);
        },
        [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* pen) {
          return addCurve(pen, point(first), point(second), to);
        },
        0,
        0};
    if (FT_Outline_Decompose(&outline, &steps, this) == FT_Err_Out_Of_Memory) throw std::bad_alloc();
  }

 private:
  struct Point {
    double x = 0, y = 0;
  };
  static Point point(const FT_Vector* vector) { return {double(vector->x), double(vector->y)}; }

  // FreeType calls these, and no exception may pass through it.
  template <class... Numbers>
  static int write(void* pen, const char* name, const FT_Vector* to, Numbers... operands) {
    auto& self = *static_cast<OutlinePen*>(pen);
    self.at_ = point(to);
    try {
      self.out_.op(name, std::round(operands * self.scale_)...);
      return FT_Err_Ok;
    } catch (const std::bad_alloc&) {
      return FT_Err_Out_Of_Memory;
    }
  }
  static int add(void* pen, const char* name, const FT_Vector* to) {
    return write(pen, name, to, double(to->x), double(to->y));
  }
  static int addCurve(void* pen, Point first, Point second, const FT_Vector* to) {
    return write(pen, "c", to, first.x, first.y, second.x, second.y, double(to->x), double(to->y));
  }

  ContentWriter& out_;
  double scale_;
  Point at_;
};

std::string nameOf(FT_Face face) {
  const char* const name = face ? FT_Get_Postscript_Name(face) : nullptr;
  return name ? name : "";
}

}  // namespace

class DrawnFonts::GrowingFont {
 public:
  explicit GrowingFont(_t_CosDoc* document)
      : document_(document), drawings_(hostCos_NewDict(document, 0, 32)) {
    font_.dict = hostCos_NewDict(document, 1, 10);
  }

  // Whether these letters look here as they would in a font of their own.
  bool canTake(const std::set<char32_t>& letters, InstalledLetters& installed) const {
    // With more of them, others may have the codes of ASCII.
    constexpr i64 kMostShared = 128;
    i64 count = std::ssize(letters_);
    return cos::isUnsaved(font_.dict) && std::ranges::all_of(letters, [&](char32_t letter) {
             const auto drawn = glyphs_.find(letter);
             return drawn == glyphs_.end() ? ++count <= kMostShared
                                           : drawn->second.face == nameOf(installed.load(letter));
           });
  }

  // Nothing when there is none of the letters.
  std::optional<DrawnFont> take(const std::set<char32_t>& letters, InstalledLetters& installed) {
    const size_t before = letters_.size();
    bool isWhole = true;
    for (const char32_t letter : letters) isWhole &= add(letter, installed);
    if (!isWhole) add(kBullet, installed);
    if (letters_.empty()) return std::nullopt;
    if (letters_.size() > before) write();
    return fontFor(letters);
  }

 private:
  struct Glyph {
    std::string face;
    Box bounds;
  };

  // False when no font has the letter, or when this one is full.
  bool add(char32_t letter, InstalledLetters& installed) {
    if (glyphs_.contains(letter)) return true;
    const int code = freeCode(letter);
    const FT_Face face = code < 0 ? nullptr : installed.load(letter);
    if (face) draw(face, letter, u8(code));
    return face != nullptr;
  }

  void write() {
    const CosObj dict = font_.dict, encoding = hostCos_NewDict(document_, 0, 2);
    const CosObj names = hostCos_NewArray(document_, 0, i32(letters_.size() * 2));
    const CosObj widths = hostCos_NewArray(document_, 0, 256);
    const u32 first = letters_.begin()->first, last = letters_.rbegin()->first;
    for (const auto& [code, letter] : letters_) {
      append(names, hostCos_NewInteger(document_, 0, i32(code)));
      append(names, name(glyphName(letter)));
    }
    for (u32 code = first; code <= last; ++code) append(widths, number(font_.text.widths[code]));
    put(encoding, "Type", name("Encoding"));
    put(encoding, "Differences", names);
    put(dict, "Type", name("Font"));
    put(dict, "Subtype", name("Type3"));
    put(dict, "FontMatrix", numbers({1, 0, 0, 1, 0, 0}));
    put(dict, "FontBBox", numbers({bounds_.left, bounds_.bottom, bounds_.right, bounds_.top}));
    put(dict, "Resources", hostCos_NewDict(document_, 0, 0));
    put(dict, "CharProcs", drawings_);
    put(dict, "Encoding", encoding);
    put(dict, "FirstChar", hostCos_NewInteger(document_, 0, i32(first)));
    put(dict, "LastChar", hostCos_NewInteger(document_, 0, i32(last)));
    put(dict, "Widths", widths);
    put(dict, "ToUnicode", newStream(document_, unicodeMap(letters_, 1), compressed()));
  }

  DrawnFont fontFor(const std::set<char32_t>& letters) const {
    DrawnFont font = font_;
    double ascent = kAscent, descent = kLineHeight - kAscent;
    // Accents and signs of other scripts reach further than the letters of the standard fonts.
    for (const char32_t letter : letters)
      if (const auto drawn = glyphs_.find(letter); drawn != glyphs_.end()) {
        ascent = std::max(ascent, drawn->second.bounds.top);
        descent = std::max(descent, -drawn->second.bounds.bottom);
      }
    font.text.ascent = ascent;
    font.text.lineHeight = ascent + descent;
    return font;
  }

  // ASCII keeps its codes, and with it the space where lines are broken.
  int freeCode(char32_t letter) const {
    if (letter == kBullet) return kBulletCode;
    if (letter >= ' ' && letter < kBulletCode) return int(letter);
    for (int i = 0; i < 256; ++i) {
      const int code = (0x80 + i) % 256;
      if (code && code != '\r' && code != '\n' && code != ' ' && code != kBulletCode &&
          !letters_.contains(u32(code)))
        return code;
    }
    return -1;
  }

  void draw(FT_Face face, char32_t letter, u8 code) {
    FT_Outline& outline = face->glyph->outline;
    const double scale = 1000.0 / face->units_per_EM;
    const double width = std::round(double(face->glyph->metrics.horiAdvance) * scale) / 1000;
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    const auto edge = [&](FT_Pos place, double margin) {
      return (std::round(double(place) * scale) + margin) / 1000;
    };
    const Box bounds(edge(box.xMin, -1), edge(box.yMin, -1), edge(box.xMax, 1), edge(box.yMax, 1));
    ContentWriter out;
    out.op("d1", width, 0, bounds.left, bounds.bottom, bounds.right, bounds.top);
    if (outline.n_points) {
      out.op("cm", 0.001, 0, 0, 0.001, 0, 0);
      OutlinePen(out, scale).draw(outline);
      out.op("f");
      bounds_ = {std::min(bounds_.left, bounds.left), std::min(bounds_.bottom, bounds.bottom),
                 std::max(bounds_.right, bounds.right), std::max(bounds_.top, bounds.top)};
    }
    put(drawings_, glyphName(letter).c_str(), newStream(document_, out.content(), compressed()));
    font_.text.widths[code] = width;
    font_.text.breaksBefore[code] = isIn(kIdeographs, letter);
    font_.codes[letter] = code;
    letters_[code] = letter;
    glyphs_[letter] = {nameOf(face), bounds};
  }

  static std::string glyphName(char32_t letter) {
    char name[16];
    std::snprintf(name, sizeof name, letter > 0xFFFF ? "u%05X" : "uni%04X", unsigned(letter));
    return name;
  }

  CosObj name(const std::string& text) const {
    return hostCos_NewName(document_, 0, hostCore_AtomFromString(text.c_str()));
  }
  CosObj number(double value) const {
    return hostCos_NewFixed(document_, 0, saturated(std::llround(value * 65536)));
  }
  CosObj numbers(std::initializer_list<double> values) const {
    const CosObj array = hostCos_NewArray(document_, 0, i32(values.size()));
    for (double value : values) append(array, number(value));
    return array;
  }
  CosObj compressed() const {
    const CosObj attributes = hostCos_NewDict(document_, 0, 2);
    put(attributes, "Filter", name("FlateDecode"));
    return attributes;
  }
  static void append(CosObj array, CosObj element) {
    hostCos_ArrayPut(array, hostCos_ArrayLength(array), element);
  }
  static void put(CosObj dict, const char* key, CosObj value) {
    hostCos_DictPut(dict, hostCore_AtomFromString(key), value);
  }

  _t_CosDoc* document_;
  CosObj drawings_;
  DrawnFont font_;                   // with all letters so far
  std::map<u32, char32_t> letters_;  // by code
  std::map<char32_t, Glyph> glyphs_;
  Box bounds_;
};

namespace {

// A letter with an accent that comes behind it as one character; 0 when there is none.
char32_t withAccent(char32_t letter, char32_t accent) {
  gunichar whole = 0, plain = 0, first = 0;
  if (g_unichar_compose(letter, accent, &whole)) return whole;
  // Vietnamese letters have two, in either order.
  if (!g_unichar_decompose(letter, &plain, &first) || !first) return 0;
  const char32_t other = withAccent(plain, accent);
  return other && g_unichar_compose(other, first, &whole) ? whole : 0;
}

}  // namespace

std::u32string lettersOf(std::u16string_view text) {
  std::u32string letters;
  for (size_t i = 0; i < text.size(); ++i) {
    char32_t letter = text[i];
    if ((letter & 0xFC00) == 0xD800 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00)
      letter = 0x10000 + ((letter & 0x3FF) << 10) + (text[++i] & 0x3FF);
    if (letter < ' ' && letter != '\r' && letter != '\n') letter = ' ';
    if (isIn(kInvisible, letter)) continue;
    const char32_t whole = letters.empty() ? 0 : withAccent(letters.back(), letter);
    if (whole)
      letters.back() = whole;
    else
      letters += letter;
  }
  return letters;
}

std::string DrawnFont::encode(std::u16string_view text) const {
  std::string bytes;
  for (char32_t letter : lettersOf(text)) {
    const auto at = codes.find(letter);
    const bool isLineEnd = letter == '\r' || letter == '\n';
    bytes += char(at != codes.end() ? at->second : isLineEnd ? u8(letter) : kBulletCode);
  }
  return bytes;
}

DrawnFonts::DrawnFonts(_t_CosDoc* document) : document_(document) {}
DrawnFonts::~DrawnFonts() = default;

std::optional<DrawnFont> DrawnFonts::draw(std::u16string_view text, std::u16string_view shown,
                                          std::string_view baseFont, DrawWhen when) {
  const std::u32string all = lettersOf(text), plain = lettersOf(shown);
  std::set<char32_t> letters(all.begin(), all.end());
  const bool hasLineEnds = std::erase_if(letters, [](char32_t letter) { return letter < ' '; }) > 0;
  InstalledLetters installed(letters, baseFont);
  const auto isPlain = [&](char32_t letter) { return plain.find(letter) != plain.npos; };
  const auto isInstalled = [&](char32_t letter) { return installed.load(letter) != nullptr; };
  const bool addsLetters =
      std::ranges::any_of(letters, [&](char32_t letter) { return !isPlain(letter) && isInstalled(letter); });
  const bool hasAsMany =
      when == DrawWhen::kHasAsManyToo &&
      std::ranges::all_of(letters, [&](char32_t letter) { return !isPlain(letter) || isInstalled(letter); });
  if (!addsLetters && !hasAsMany) return std::nullopt;
  // Two paragraphs may come to share a line.
  if (hasLineEnds) letters.insert(' ');
  const auto shared =
      std::ranges::find_if(fonts_, [&](const auto& font) { return font->canTake(letters, installed); });
  if (shared != fonts_.end()) return (*shared)->take(letters, installed);
  return fonts_.emplace_back(std::make_unique<GrowingFont>(document_))->take(letters, installed);
}

}  // namespace host
