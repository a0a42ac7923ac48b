#include "plugin/modanalysis/objects/scalars.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "plugin/foundation/geometry/geometry.h"
#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {
namespace {

constexpr float kRounding = 0.1f;

double valueOf(CCosObj number) {
  if (number.getType() == kCosInteger) return hostCos_IntegerValue(number);
  return hostCos_FloatValue(number);
}

// Some readers show the escapes that name a text's language, and others hide all behind one without an end.
bool mayHoldLanguage(std::string_view text) {
  using namespace std::string_view_literals;
  return text.find(text.starts_with("\xFE\xFF") ? "\0\x1B"sv : "\x1B"sv) != text.npos;
}

}  // namespace

bool CosScalarObjEqual(CosObj a, CosObj b, bool isExact) {
  const CosType type = CCosObj(a).getType();
  if (type != CCosObj(b).getType()) return isNumber(a) && isNumber(b) && valueOf(a) == valueOf(b);
  switch (type) {
    case kCosNull:
      return true;
    case kCosInteger:
      return valueOf(a) == valueOf(b);
    case kCosReal:
      return valueOf(a) == valueOf(b) ||
             (!isExact && std::abs(hostCos_FloatValue(a) - hostCos_FloatValue(b)) <= kRounding);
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
  return isPlainText(a) && isPlainText(b) && CQSText(a) == CQSText(b);
}

bool CompareRects(const _t_QSFixedRect& a, const _t_QSFixedRect& b) {
  // On a page with large units a point may be a whole line.
  const auto areNear = [](i64 low, i64 high, i64 signedLow, i64 signedHigh) {
    const i64 rounding = std::min<i64>(kFixedOne, std::abs(signedHigh - signedLow) / 4);
    return std::abs(low - signedLow) <= rounding && std::abs(high - signedHigh) <= rounding;
  };
  return areNear(a.left, a.right, b.left, b.right) && areNear(a.bottom, a.top, b.bottom, b.top);
}

bool CompareRects(CosObj a, CosObj b) {
  return isRectangle(a) && isRectangle(b) &&
         std::ranges::equal(elementsOf(a), elementsOf(b),
                            [](CosObj x, CosObj y) { return std::abs(valueOf(x) - valueOf(y)) <= 1; });
}

bool isRectangle(CosObj array) {
  const std::vector<CCosObj> corners = elementsOf(array);
  return corners.size() == 4 && std::ranges::all_of(corners, isNumber);
}

bool fitsInto(CosObj array, CosObj other) {
  const auto extentOf = [](CCosArray corners, i32 axis) {
    return std::abs(valueOf(corners.get(axis + 2)) - valueOf(corners.get(axis)));
  };
  return isRectangle(array) && isRectangle(other) && extentOf(array, 0) <= extentOf(other, 0) + 1 &&
         extentOf(array, 1) <= extentOf(other, 1) + 1;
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

CQSText GetUnqualifiedName(const CQSText& name) {
  const size_t period = name.units().rfind(u'.');
  if (period == std::u16string_view::npos) return name;
  CQSText last;
  last.set(name.units().substr(period + 1));
  return last;
}

CQSText GetNM(CosObj annotation) {
  constexpr size_t kLongestName = 4096;
  const CCosObj name = entryOf(annotation, NM_K);
  if (name.getType() != kCosString) return {};
  if (CCosString(name).value().size() > kLongestName) hostCore_Raise(kErrFailed);
  return CQSText(name);
}

}  // namespace modanalysis
