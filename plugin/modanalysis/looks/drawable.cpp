#include "plugin/modanalysis/looks/drawable.h"

#include <algorithm>
#include <cmath>

#include "plugin/foundation/geometry/geometry.h"
#include "plugin/modanalysis/objects/content_tokens.h"
#include "plugin/modanalysis/objects/reading.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

LAZY_ATOM(BitsPerCoordinate, "BitsPerCoordinate")
LAZY_ATOM(BitsPerFlag, "BitsPerFlag")
LAZY_ATOM(Functions, "Functions")
LAZY_ATOM(UseCMap, "UseCMap")
LAZY_ATOM(VerticesPerRow, "VerticesPerRow")

bool isOneOf(std::initializer_list<double> known, double number) {
  return std::ranges::count(known, number) > 0;
}

// Readers hold all samples, and for each colour they mix those around it: twice as many for each input.
bool areSamplesFew(CosObj function) {
  constexpr size_t kMostInputs = 8;
  constexpr double kMostSamples = 1 << 24;
  double samples = 1;
  for (const double size : numbersIn(entryOf(function, Size_K))) samples *= size;
  return numbersIn(entryOf(function, Domain_K)).size() <= 2 * kMostInputs && samples <= kMostSamples;
}

// Of a function, without those that it stitches together.
bool isDrawablePart(CosObj function) {
  constexpr double kSampled = 0, kStitched = 3, kCalculated = 4;
  if (!isNumber(entryOf(function, FunctionType_K))) return true;
  const double type = numberAt(function, FunctionType_K);
  if (type == kStitched) return !elementsOf(entryOf(function, Functions_K)).empty();
  if (type == kSampled) return isStream(function) && areSamplesFew(function);
  return type != kCalculated || isStream(function);
}

// Colour spaces that build on another one, which must have a lower rank.
constexpr struct Family {
  std::string_view name;
  int rank;
  size_t base;  // its place in the array
} kFamilies[] = {{"Pattern", 3, 1}, {"Indexed", 2, 1}, {"Separation", 1, 2}, {"DeviceN", 1, 2}};
constexpr int kAnyRank = 4, kOfImages = 3;

bool isColourBelow(int rank, CosObj space) {
  constexpr size_t kTint = 3;
  const std::vector<CCosObj> parts = elementsOf(space);
  const Atom name = parts.empty() ? kNoAtom : nameOf(parts[0]);
  const Family* const family =
      name == kNoAtom ? std::end(kFamilies)
                      : std::ranges::find(kFamilies, hostCore_AtomGetString(name), &Family::name);
  if (family == std::end(kFamilies)) return true;
  return family->rank < rank &&
         (parts.size() <= family->base || isColourBelow(family->rank, parts[family->base])) &&
         (parts.size() <= kTint || isDrawableFunction(parts[kTint]));
}

// In which its data is cut. With others some readers never reach its end.
bool hasUsualBits(CosObj mesh) {
  constexpr double kInRows = 5;  // which need no flags
  return isOneOf({1, 2, 4, 8, 12, 16, 24, 32}, numberAt(mesh, BitsPerCoordinate_K)) &&
         isOneOf({1, 2, 4, 8, 12, 16}, numberAt(mesh, BitsPerComponent_K)) &&
         (numberAt(mesh, ShadingType_K) == kInRows || isOneOf({2, 4, 8}, numberAt(mesh, BitsPerFlag_K)));
}

// Readers draw each tile that touches the box, and for large tiles the neighbours as well.
bool areTilesFew(CosObj tiling, CosObj contentBox) {
  constexpr double kMostTiles = 1e6;
  const std::vector<double> tile = numbersIn(entryOf(tiling, BBox_K)), box = numbersIn(contentBox),
                            m = matrixOf(tiling);
  if (tile.size() != 4 || box.size() != 4 || m.size() != 6) return false;
  const double side = std::max(std::abs(box[2] - box[0]), std::abs(box[3] - box[1]));
  const double area = std::abs(m[0] * m[3] - m[1] * m[2]);
  const double columns = (side * std::hypot(m[2], m[3]) / area + std::abs(tile[2] - tile[0])) /
                         std::abs(numberAt(tiling, XStep_K));
  const double rows = (side * std::hypot(m[0], m[1]) / area + std::abs(tile[3] - tile[1])) /
                      std::abs(numberAt(tiling, YStep_K));
  return std::max(columns, 1.) * std::max(rows, 1.) <= kMostTiles;  // false for NaN
}

// Some readers list each code of a range that is mapped.
bool areRangesShort(CosObj encoding) {
  constexpr u64 kMostCodes = 1 << 16;
  const std::optional<std::string> content = soundContentOf(encoding);
  if (!content) return false;
  ContentTokens tokens(*content);
  std::optional<u64> first;
  u64 longest = 0;
  for (ContentToken token = tokens.next(); token.kind != ContentToken::kEnd; token = tokens.next()) {
    const bool isCode = token.kind == ContentToken::kOperand && token.text.starts_with('<');
    u64 code = 0;
    if (isCode)
      for (const char byte : bytesOf(token.text)) code = code << 8 | static_cast<unsigned char>(byte);
    if (isCode && first) longest = std::max(longest, code - *first);
    first = isCode ? std::optional(code) : std::nullopt;
    if (token.kind == ContentToken::kUnclear) return false;
    if (token.kind != ContentToken::kOperator) continue;
    if (longest >= kMostCodes && token.text != "endcodespacerange") return false;
    longest = 0;
  }
  return true;
}

}  // namespace

double numberAt(CosObj dict, Atom key) {
  const CosObj number = entryOf(dict, key);
  return isNumber(number) ? hostCos_DoubleValue(number) : 0;
}

std::vector<double> matrixOf(CosObj form) {
  return has(form, Matrix_K) ? numbersIn(entryOf(form, Matrix_K)) : std::vector<double>{1, 0, 0, 1, 0, 0};
}

bool isDrawableColour(CosObj space) { return isColourBelow(kAnyRank, space); }
bool isDrawableColourOfImage(CosObj space) { return isColourBelow(kOfImages, space); }

// One may be stitched together from others. Readers make each anew wherever it is used.
bool isDrawableFunction(CosObj function) {
  constexpr size_t kMostParts = 10'000;
  size_t parts = 1;
  for (std::vector<CCosObj> waiting{function}; !waiting.empty();) {
    const CCosObj part = waiting.back();
    waiting.pop_back();
    const std::vector<CCosObj> below = elementsOf(isArray(part) ? part : entryOf(part, Functions_K));
    parts += below.size();
    if (parts > kMostParts || !isDrawablePart(part)) return false;
    waiting.insert(waiting.end(), below.begin(), below.end());
  }
  return true;
}

// Where codes are described by streams that lead on to others, these may lead back.
bool isDrawableFont(CosObj font) {
  constexpr double kLastGlyph = 65535;
  const auto leadsOn = [](CosObj codes) { return isStream(entryOf(codes, UseCMap_K)); };
  const auto isTooFar = [](double glyph) { return glyph > kLastGlyph; };
  const CCosObj encoding = entryOf(font, Encoding_K);
  return !leadsOn(encoding) && !leadsOn(entryOf(font, ToUnicode_K)) &&
         (!isStream(encoding) || areRangesShort(encoding)) &&
         std::ranges::none_of(elementsOf(entryOf(font, DescendantFonts_K)), [&](CosObj descendant) {
           return std::ranges::any_of(numbersIn(entryOf(descendant, W_K)), isTooFar);
         });
}

// Some readers draw a squiggly line in waves that are as long as the text is high. They disagree on the order
// of its corners, but the first two lie along the text.
bool isDrawableWithoutLook(CosObj comment) {
  constexpr double kMostWaves = 1e5;
  if (!isName(entryOf(comment, Subtype_K), Squiggly_K) || isStream(entryOf(entryOf(comment, AP_K), N_K)))
    return true;
  const std::vector<double> corners = numbersIn(entryOf(comment, QuadPoints_K));
  for (size_t i = 0; i + 8 <= corners.size(); i += 8) {
    const auto distance = [&](size_t a, size_t b) {
      return std::hypot(corners[i + 2 * a] - corners[i + 2 * b],
                        corners[i + 2 * a + 1] - corners[i + 2 * b + 1]);
    };
    const double height = std::min({distance(0, 2), distance(0, 3), distance(1, 2), distance(1, 3)});
    if (distance(0, 1) > kMostWaves * height) return false;
  }
  return true;
}

bool isDrawableShading(CosObj shading) {
  constexpr double kRadial = 3, kFirstMesh = 4, kLongestRow = 32767;
  const double type = numberAt(shading, ShadingType_K);
  const std::vector<double> circles = numbersIn(entryOf(shading, Coords_K));
  const bool hasCircles = circles.size() == 6 && circles[2] >= 0 && circles[5] >= 0;
  return (type >= kFirstMesh ? isStream(shading) && hasUsualBits(shading) : isDict(shading)) &&
         (type != kRadial || hasCircles) && numberAt(shading, VerticesPerRow_K) <= kLongestRow &&
         isDrawableColourOfImage(entryOf(shading, ColorSpace_K)) &&
         isDrawableFunction(entryOf(shading, Function_K));
}

bool isDrawablePattern(CosObj pattern, CosObj box) {
  constexpr double kTiling = 1, kShading = 2, kColoured = 1, kUncoloured = 2;
  const double type = numberAt(pattern, PatternType_K), paint = numberAt(pattern, PaintType_K);
  if (!isStream(pattern)) return type == kShading && isDrawableShading(entryOf(pattern, Shading_K));
  return type == kTiling && (paint == kColoured || paint == kUncoloured) && areTilesFew(pattern, box);
}

}  // namespace modanalysis
