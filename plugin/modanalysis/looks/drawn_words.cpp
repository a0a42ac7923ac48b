#include "plugin/modanalysis/looks/drawn_words.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <numbers>
#include <span>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/modanalysis/objects/reading.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(CharProcs, "CharProcs")
LAZY_ATOM(DescendantFonts, "DescendantFonts")

// Every reader has letters for these, and draws them by the names of their glyphs.
constexpr std::string_view kReadableFamilies[] = {"Helvetica",  "Courier",    "Times",       "Arial",
                                                  "Liberation", "DejaVuSans", "ZapfDingbats"};

// They neither draw nor change how text looks.
constexpr std::string_view kSilentOperators[] = {"q", "w", "BMC", "EMC", "ET", "G", "RG", "K"};
// They draw nothing either, but what is drawn after them can't be told here.
constexpr std::string_view kObscuringOperators[] = {"cm", "k", "gs", "Tc", "Tw", "Tz", "Ts", "Tr"};

// What is embedded can draw anything.
bool isReadable(CosObj font) {
  const auto isKnownGlyph = [](CCosObj code) {
    return nameOf(code) == kNoAtom || hostCoreTool_GlyphNameToUCS(hostCore_AtomGetString(nameOf(code)));
  };
  const CCosObj descriptor = entryOf(font, FontDescriptor_K);
  const bool isEmbedded =
      has(descriptor, FontFile_K) || has(descriptor, FontFile2_K) || has(descriptor, FontFile3_K);
  const Atom name = nameOf(entryOf(font, BaseFont_K));
  return !isEmbedded && !has(font, DescendantFonts_K) && !has(font, CharProcs_K) && !has(font, ToUnicode_K) &&
         name != kNoAtom &&
         std::ranges::any_of(kReadableFamilies,
                             [&](std::string_view family) {
                               return std::string_view(hostCore_AtomGetString(name)).starts_with(family);
                             }) &&
         std::ranges::all_of(elementsOf(entryOf(entryOf(font, Encoding_K), Differences_K)), isKnownGlyph);
}

// Without the white space that breaks it into lines.
std::u16string inOneLine(std::u16string_view text) {
  std::u16string line;
  for (const char16_t unit : text)
    if (unit > u' ')
      line += unit;
    else if (!line.empty() && line.back() != u' ')
      line += u' ';
  if (line.ends_with(u' ')) line.pop_back();
  return line;
}

struct Box {
  double left, bottom, right, top;
};

class WordReader {
 public:
  WordReader(CosObj fonts, const Box& box, Ground ground)
      : m_fonts(fonts), m_edges(box), m_ground(ground), m_box(box) {}

  // False when anything but legible words is drawn.
  bool read(const CQSStm& content) {
    for (PDStmToken token = next(content); token.type != kTokenEnd; token = next(content)) {
      if (token.type != kTokenWord || token.text[0] == '/')
        m_operands.push_back(token);
      else if (!run(token.text))
        return false;
    }
    return true;
  }

  const std::u16string& text() const { return m_text; }

 private:
  using Operands = std::vector<PDStmToken>;

  static PDStmToken next(const CQSStm& content) {
    PDStmToken token;
    hostPDModel_StmReadToken(content, 1, 0, 0, &token);
    return token;
  }
  static double numberIn(const PDStmToken& token) {
    return token.type == kTokenReal ? static_cast<double>(token.value) / kFixedOne : token.value;
  }

  bool run(std::string_view name) {
    static constexpr struct {
      std::string_view name;
      size_t operands;
      bool (WordReader::*run)(const Operands&);
    } kSteps[] = {{"BT", 0, &WordReader::beginText}, {"Td", 2, &WordReader::moveLine},
                  {"Tm", 6, &WordReader::placeLine}, {"TL", 1, &WordReader::setLeading},
                  {"T*", 0, &WordReader::nextLine},  {"Tf", 2, &WordReader::setFont},
                  {"Tj", 1, &WordReader::show},      {"re", 4, &WordReader::addRect},
                  {"W", 0, &WordReader::clip},       {"n", 0, &WordReader::endPath},
                  {"Td", 3, &WordReader::loseLine},  {"f", 0, &WordReader::fill},
                  {"Q", 0, &WordReader::restore},    {"cs", 1, &WordReader::setSpace},
                  {"g", 1, &WordReader::setColour},  {"rg", 3, &WordReader::setColour},
                  {"sc", 1, &WordReader::setColour}, {"sc", 3, &WordReader::setColour},
                  {"m", 2, &WordReader::beginShape}, {"c", 6, &WordReader::curve},
                  {"f*", 0, &WordReader::fill}};
    const Operands operands = std::exchange(m_operands, {});
    const auto step = std::ranges::find_if(
        kSteps, [&](const auto& known) { return known.name == name && known.operands == operands.size(); });
    if (step != std::end(kSteps)) return (this->*step->run)(operands);
    const bool isObscuring = std::ranges::count(kObscuringOperators, name) > 0;
    m_isObscured |= isObscuring;
    return isObscuring || std::ranges::count(kSilentOperators, name) > 0;
  }

  bool beginText(const Operands&) { return startLineAt(0, 0); }
  bool moveLine(const Operands& by) { return startLineAt(m_x + numberIn(by[0]), m_y + numberIn(by[1])); }
  bool nextLine(const Operands&) { return startLineAt(m_x, m_y - m_leading); }
  // LibreOffice has one number too many before it draws the dot of a radio button. No word may stand there.
  bool loseLine(const Operands&) { return startLineAt(NAN, NAN); }
  bool placeLine(const Operands& matrix) {
    constexpr double kUpright[] = {1, 0, 0, 1};
    const bool isUpright = std::ranges::equal(std::span(matrix).first(4), kUpright, {}, numberIn);
    return isUpright ? startLineAt(numberIn(matrix[4]), numberIn(matrix[5])) : startLineAt(NAN, NAN);
  }
  bool startLineAt(double x, double y) {
    m_x = x;
    m_y = y;
    m_isAtStart = true;
    return true;
  }
  bool setLeading(const Operands& leading) {
    m_leading = numberIn(leading[0]);
    return true;
  }

  bool setFont(const Operands& font) {
    m_font = entryOf(m_fonts, hostCore_AtomFromString(font[0].text + 1));
    m_size = numberIn(font[1]);
    return true;
  }
  bool setSpace(const Operands& space) {
    const std::string_view name = space[0].text;
    m_lightness = 0;
    return name == "/DeviceGray" || name == "/DeviceRGB";
  }
  bool setColour(const Operands& parts) {
    double sum = 0;
    for (const PDStmToken& part : parts) sum += std::clamp(numberIn(part), 0., 1.);
    m_lightness = sum / static_cast<double>(parts.size());
    return true;
  }
  // What held before isn't kept here. Some readers go back to the place of a line, too.
  bool restore(const Operands&) {
    m_font = {};
    m_lightness = NAN;
    m_leading = 0;
    return startLineAt(NAN, NAN);
  }

  // Each might clip.
  bool addRect(const Operands& rect) {
    m_hasRect = true;
    const double x = numberIn(rect[0]), y = numberIn(rect[1]);
    m_box = {std::max(m_box.left, x), std::max(m_box.bottom, y), std::min(m_box.right, x + numberIn(rect[2])),
             std::min(m_box.top, y + numberIn(rect[3]))};
    return true;
  }
  // No path and any other shape could hide all.
  bool clip(const Operands&) { return m_hasRect && !m_hasShape; }
  bool endPath(const Operands&) {
    m_hasRect = m_hasShape = false;
    return true;
  }

  // It covers all: any other rectangle could be a sign, such as a minus.
  bool isGround() const {
    return m_ground == Ground::kLight && m_lightness >= kLightest && m_text.empty() && m_hasRect &&
           !m_hasShape && m_box.left <= m_edges.left + kRounding &&
           m_box.bottom <= m_edges.bottom + kRounding && m_box.right >= m_edges.right - kRounding &&
           m_box.top >= m_edges.top - kRounding;
  }
  bool isDark() const { return m_lightness <= kDarkest; }

  // LibreOffice draws the dot of a radio button so.
  bool beginShape(const Operands& start) {
    m_hasShape = true;
    m_curves = 0;
    m_twiceTheArea = 0;
    m_corner = {numberIn(start[0]), numberIn(start[1])};
    return true;
  }
  bool curve(const Operands& points) {
    const auto [x, y] = std::exchange(m_corner, {numberIn(points[4]), numberIn(points[5])});
    ++m_curves;
    m_twiceTheArea += x * m_corner.y - m_corner.x * y;
    return m_hasShape && isInBox(m_corner.x, m_corner.y);
  }
  bool fill(const Operands& none) {
    constexpr int kOfCircle = 4;
    if (m_isObscured) return false;
    if (isGround()) return endPath(none);
    m_text += kDot;
    return std::exchange(m_curves, 0) == kOfCircle && isDark() &&
           std::abs(m_twiceTheArea) >= kSmallest * kSmallest && endPath(none);
  }

  // A line below the last, or what follows on the same.
  bool show(const Operands& operands) {
    const PDStmToken& string = operands[0];
    if (string.type != kTokenString || string.stringLength > std::ssize(string.text)) return false;
    if (string.stringLength == 0) return true;
    if (!std::exchange(m_isAtStart, false) || m_isObscured || !isDark() || !isReadable(m_font)) return false;
    const std::u16string words = charactersOf(string);
    const bool followsOn = m_y == m_lastLine && std::abs(m_x - m_end) < kRounding;
    const bool isBelow = m_y <= m_lastLine - m_size * kBodyHeight;
    m_text += followsOn ? words : u' ' + words;
    m_lastLine = m_y;
    m_end = m_x + widthOf(string);
    return !words.empty() && (followsOn || isBelow) && m_size >= kSmallest &&
           isInBox(m_x, m_y - m_size * kDepth) && isInBox(m_end, m_y + m_size * kBodyHeight);
  }

  bool isInBox(double x, double y) const {
    return x >= m_box.left - kRounding && x <= m_box.right + kRounding && y >= m_box.bottom - kRounding &&
           y <= m_box.top + kRounding;
  }

  std::u16string charactersOf(const PDStmToken& string) const {
    std::array<u8, 2 * sizeof string.text> bytes;
    const i32 size =
        hostCoreTool_FontBytesToUCS(hostPDModel_FontFromCosObj(m_font), codesIn(string), string.stringLength,
                                    bytes.data(), static_cast<i32>(bytes.size()));
    std::u16string characters;
    for (size_t i = 0; size > 0 && i < static_cast<size_t>(size); i += 2)
      characters += static_cast<char16_t>(bytes[i] << 8 | bytes[i + 1]);
    return characters;
  }

  // Too large to fit when the font draws letters over each other, or far apart.
  double widthOf(const PDStmToken& string) const {
    constexpr double kNarrowest = 0.15, kWidest = 1.2;
    const auto release = [](_t_PDWidth* widths) { widths->release(); };
    const std::unique_ptr<_t_PDWidth, decltype(release)> widths(
        hostCoreTool_FontGetCodeInfo(hostPDModel_FontFromCosObj(m_font)));
    const u8* codes = codesIn(string);
    double sum = 0;
    for (i32 rest = string.stringLength; rest > 0;) {
      const double width = static_cast<double>(widths->width(&codes, &rest)) / kFixedOne;
      if (width < kNarrowest || width > kWidest) return std::numeric_limits<double>::infinity();
      sum += width * m_size;
    }
    return sum;
  }

  static const u8* codesIn(const PDStmToken& string) { return reinterpret_cast<const u8*>(string.text); }

  static constexpr double kSmallest = 3, kRounding = 0.5;
  static constexpr double kDarkest = 0.6, kLightest = 0.8;  // of words, and of the ground below them
  static constexpr double kBodyHeight = 0.6, kDepth = 0.2;  // of small letters and of commas, in their size
  static constexpr char16_t kDot = u'\u25CF';

  const CosObj m_fonts;
  const Box m_edges;
  const Ground m_ground;
  Box m_box;
  Operands m_operands;
  double m_x = 0, m_y = 0, m_leading = 0, m_size = 0;
  double m_lastLine = std::numeric_limits<double>::infinity(), m_end = 0;
  bool m_hasRect = false, m_hasShape = false;  // in the path
  struct {
    double x, y;
  } m_corner = {};
  double m_twiceTheArea = 0;
  double m_lightness = 0;
  int m_curves = 0;
  CosObj m_font;
  bool m_isAtStart = false, m_isObscured = false;
  std::u16string m_text;
};

// Whether a matrix turns by these degrees and does nothing else, but that it may move: viewers put the result
// into the rectangle.
bool turnsBy(i32 degrees, CosObj matrix) {
  const std::vector<double> numbers = numbersIn(matrix);
  const double angle = degrees * std::numbers::pi / 180, cosine = std::cos(angle), sine = std::sin(angle);
  const auto isNear = [](double a, double b) { return std::abs(a - b) < 1e-4; };
  return isNull(matrix)
             ? degrees % 360 == 0
             : numbers.size() == 6 && std::ranges::equal(std::span(numbers).first(4),
                                                         std::array{cosine, sine, -sine, cosine}, isNear);
}

// Turned as its widget wants it, and neither stretched nor cut off.
bool isDrawnAsItStands(CosObj appearance, CosObj widget) {
  const CosObj box = entryOf(appearance, BBox_K), rect = entryOf(widget, Rect_K);
  const CCosObj turn = entryOf(entryOf(widget, MK_K), R_K);
  const i32 degrees = turn.getType() == kCosInteger ? CCosInteger(turn).value() : 0;
  if (!isRectangle(box) || !isRectangle(rect) || degrees % 90 != 0) return false;
  const std::vector<double> from = numbersIn(box), to = numbersIn(rect);
  const auto isAsLong = [&](size_t axis, size_t other) {
    const double length = std::abs(from[axis + 2] - from[axis]), room = std::abs(to[other + 2] - to[other]);
    return std::abs(length - room) <= std::min(1.0, room / 100);
  };
  const size_t onItsSide = degrees % 180 != 0;
  return turnsBy(degrees, entryOf(appearance, Matrix_K)) && isAsLong(0, onItsSide) &&
         isAsLong(1, 1 - onItsSide);
}

}  // namespace

bool writesOnly(CosObj appearance, CosObj widget, const CQSText& words, Ground ground) {
  const std::optional<std::string> content = soundContentOf(appearance);
  const std::vector<double> box = numbersIn(entryOf(appearance, BBox_K));
  if (!content || box.size() != 4) return false;
  WordReader reader(entryOf(entryOf(appearance, Resources_K), Font_K), {box[0], box[1], box[2], box[3]},
                    ground);
  return reader.read(CQSStm(*content)) && inOneLine(reader.text()) == inOneLine(words.units()) &&
         (reader.text().empty() || isDrawnAsItStands(appearance, widget));
}

}  // namespace modanalysis
