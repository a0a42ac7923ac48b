#include "plugin/modanalysis/objects/scalars.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <string>
#include <string_view>

#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {
namespace {

double valueOf(CCosObj number) { return hostCos_DoubleValue(number); }

// The lower left corner first.
std::vector<double> edgesOf(CosObj rectangle) {
  std::vector<double> edges = numbersIn(rectangle);
  for (const size_t axis : {0, 1})
    if (edges[axis] > edges[axis + 2]) std::swap(edges[axis], edges[axis + 2]);
  return edges;
}

bool isUtf16(std::string_view text) { return text.starts_with("\xFE\xFF"); }

// Some readers show the escapes that name a text's language, and others hide all behind one without an end.
bool mayHoldLanguage(std::string_view text) {
  using namespace std::string_view_literals;
  return text.find(isUtf16(text) ? "\0\x1B"sv : "\x1B"sv) != text.npos;
}

// No certificate, digest or other data.
bool isText(std::string_view bytes) {
  return isUtf16(bytes) || std::ranges::none_of(bytes, [](unsigned char byte) {
           return byte < ' ' && byte != '\t' && byte != '\n' && byte != '\r';
         });
}

std::string withLineFeeds(std::string_view text) {
  std::string changed;
  for (size_t i = 0; i < text.size(); ++i) {
    const bool isReturn = text[i] == '\r' && (!isUtf16(text) || (i % 2 == 1 && text[i - 1] == '\0'));
    changed += isReturn ? '\n' : text[i];
    if (isReturn && !isUtf16(text) && text.substr(i + 1).starts_with('\n')) ++i;
  }
  return changed;
}

}  // namespace

bool holdsLargeNumber(CosObj top) {
  constexpr double kLargest = std::numeric_limits<i32>::max();
  bool isLarge = false;
  walkBelow(top, [&](CCosObj object) {
    isLarge = isLarge || (object.getType() == kCosReal && std::abs(valueOf(object)) > kLargest);
    return !isLarge && (object == top || !object.isIndirect());
  });
  return isLarge;
}

bool areSameNumbers(double a, double b, Rounding rounding) {
  constexpr double kHalfHundredth = 0.005, kOfFloats = 0.0001;
  const double distance = std::abs(a - b);
  switch (rounding) {
    case Rounding::kNone:
      return distance == 0;
    case Rounding::kToFloats:
      return distance <= kOfFloats && static_cast<float>(a) == static_cast<float>(b);
    case Rounding::kToHundredths:
      return distance <= kHalfHundredth + kOfFloats;
  }
  return false;
}

bool CosScalarObjEqual(CosObj a, CosObj b, Rounding rounding) {
  if (isNumber(a) && isNumber(b)) return areSameNumbers(valueOf(a), valueOf(b), rounding);
  const CosType type = CCosObj(a).getType();
  if (type != CCosObj(b).getType()) return false;
  switch (type) {
    case kCosNull:
      return true;
    case kCosBoolean:
      return CCosBoolean(a).value() == CCosBoolean(b).value();
    case kCosName:
      return nameOf(a) == nameOf(b);
    case kCosString:
      return CCosString(a).value() == CCosString(b).value();
    default:
      return false;
  }
}

bool isSameText(CosObj a, CosObj b) {
  const auto isPlainText = [](CCosObj text) {
    return text.getType() == kCosString && !mayHoldLanguage(CCosString(text).value());
  };
  return CCosObj(a).isIndirect() == CCosObj(b).isIndirect() && isPlainText(a) && isPlainText(b) &&
         CQSText(a) == CQSText(b);
}

bool hasOnlyNewLineEnds(CosObj now, CosObj before) {
  if (CCosObj(now).getType() != kCosString || CCosObj(before).getType() != kCosString) return false;
  const std::string_view text = CCosString(before).value();
  return isText(text) && withLineFeeds(text) == CCosString(now).value();
}

bool CompareRects(CosObj a, CosObj b, Rounding rounding) {
  return isRectangle(a) && isRectangle(b) &&
         std::ranges::equal(edgesOf(a), edgesOf(b),
                            [&](double x, double y) { return areSameNumbers(x, y, rounding); });
}

bool isRectangle(CosObj array) {
  const std::vector<CCosObj> corners = elementsOf(array);
  return corners.size() == 4 && std::ranges::all_of(corners, [](CCosObj corner) {
           return isNumber(corner) && !corner.isIndirect();
         });
}

bool fitsInto(CosObj array, CosObj other) {
  if (!isRectangle(array) || !isRectangle(other)) return false;
  const std::vector<double> edges = edgesOf(array), otherEdges = edgesOf(other);
  return std::ranges::all_of(std::array<size_t, 2>{0, 1}, [&](size_t axis) {
    const double extent = otherEdges[axis + 2] - otherEdges[axis];
    return edges[axis + 2] - edges[axis] <= extent + std::min(1.0, extent / 100);
  });
}

bool startsAtLowerLeft(CosObj rectangle) {
  return isRectangle(rectangle) && numbersIn(rectangle) == edgesOf(rectangle);
}

bool hasNoArea(CosObj array) {
  const std::vector<CCosObj> corners = elementsOf(array);
  return isRectangle(array) &&
         (valueOf(corners[0]) == valueOf(corners[2]) || valueOf(corners[1]) == valueOf(corners[3]));
}

std::vector<double> numbersIn(CosObj array) {
  std::vector<double> numbers;
  for (const CCosObj number : elementsOf(array)) numbers.push_back(isNumber(number) ? valueOf(number) : NAN);
  return numbers;
}

}  // namespace modanalysis
