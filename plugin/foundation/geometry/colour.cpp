/*
 * Converts colours between gray, RGB and CMYK, and to and from packed integers, content stream
 * operators and COS arrays. Components are fixed-point numbers in which 65536 is 1.0.
 * componentCount tells how many of the four values a space uses, and comparing, writing and array
 * handling rest on it. Conversion overwrites the colour it is given, which is why
 * QFPDColorValueGetRGB works on a copy.
 */
#include "plugin/foundation/geometry/colour.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "host/api/support.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

// Serves as the middle component for colours without a usable space, and as the rounding amount in
// QFPDColorValueGetRGB.
constexpr QSFixed kHalf = kFixedOne / 2;

int componentCount(u8 space) {
  switch (space) {
    case kGray:
      return 1;
    case kRGB:
      return 3;
    case kCMYK:
      return 4;
    default:
      return 0;
  }
}

// How bright the eye finds the three, or how dark where they are inks.
i64 weighted(const QSFixed* c) {
  // The weights add up to 65536, so three components of 1.0 give exactly 1.0. The sum is 64 bits
  // wide because components aren't clipped.
  return i64{hostQuenSupport_FixedMul(c[0], 19661)} + hostQuenSupport_FixedMul(c[1], 38666) +
         hostQuenSupport_FixedMul(c[2], 7209);
}

QSFixed without(i64 value) { return saturate<QSFixed>(kFixedOne - value); }

void convertToGray(_t_PDColorValueRec* colour) {
  const QSFixed* c = colour->value;
  i64 gray = kHalf;
  if (colour->space == kRGB) gray = weighted(c);
  // Inks darken: cyan 0.5 alone weighs about 0.15 and leaves a gray of about 0.85. Full inks plus
  // black pass 1.0, hence the floor at 0.
  if (colour->space == kCMYK) gray = std::max<i64>(0, kFixedOne - (weighted(c) + c[3]));
  QFPDColorValueSet(colour, kGray, saturate<QSFixed>(gray), 0, 0, 0);
}

void convertToRGB(_t_PDColorValueRec* colour) {
  const auto [c0, c1, c2, c3] = colour->value;
  // Ink and black are added in 64 bits and capped at 1.0, so that no channel falls below 0: 0.75
  // and 0.5 make 1.25, capped to 1.0, and the channel is 0.
  const auto lit = [black = i64{c3}](QSFixed ink) { return without(std::min<i64>(kFixedOne, ink + black)); };
  if (colour->space == kGray)
    QFPDColorValueSet(colour, kRGB, c0, c0, c0, 0);
  else if (colour->space == kCMYK)
    QFPDColorValueSet(colour, kRGB, lit(c0), lit(c1), lit(c2), 0);
  else
    QFPDColorValueSet(colour, kRGB, kHalf, kHalf, kHalf, 0);
}

// Gray turns into black ink alone, while RGB turns into three inks without black. So gray 0 gives
// (0, 0, 0, 1), but RGB black gives (1, 1, 1, 0).
void convertToCMYK(_t_PDColorValueRec* colour) {
  const QSFixed* c = colour->value;
  if (colour->space == kGray)
    QFPDColorValueSet(colour, kCMYK, 0, 0, 0, without(c[0]));
  else if (colour->space == kRGB)
    QFPDColorValueSet(colour, kCMYK, without(c[0]), without(c[1]), without(c[2]), 0);
  else
    QFPDColorValueSet(colour, kCMYK, 0, 0, 0, kHalf);
}

}  // namespace

void QFPDColorValueSet(_t_PDColorValueRec* colour, u8 space, QSFixed c0, QSFixed c1, QSFixed c2, QSFixed c3) {
  // Member by member: records are compared byte for byte too, and so the padding must stay.
  colour->space = space;
  colour->value[0] = c0, colour->value[1] = c1, colour->value[2] = c2, colour->value[3] = c3;
}

bool QFPDColorValueIs(const _t_PDColorValueRec* colour, u8 space) { return colour->space == space; }

bool QFPDColorValueEqual(const _t_PDColorValueRec* a, const _t_PDColorValueRec* b) {
  if (a == b) return true;
  if (!a || !b || a->space != b->space) return false;
  const int count = componentCount(a->space);
  // Two colours of kNoColour are equal whatever their values; two of an unknown space are not,
  // unless they are the same record.
  if (count == 0) return a->space == kNoColour;
  return std::equal(a->value, a->value + count, b->value);
}

bool QFPDColorValueConvert(_t_PDColorValueRec* colour, u8 space) {
  // Stands before the switch, so a colour already in the wanted space keeps its exact values.
  if (colour->space == space) return true;
  switch (space) {
    case kGray:
      convertToGray(colour);
      return true;
    case kRGB:
      convertToRGB(colour);
      return true;
    case kCMYK:
      convertToCMYK(colour);
      return true;
    case kNoColour:
      QFPDColorValueSet(colour, kNoColour, 0, 0, 0, 0);
      return true;
    default:
      return false;
  }
}

void QFPDColorValueFromRGB(_t_PDColorValueRec* colour, u16 red, u16 green, u16 blue) {
  const auto component = [](u16 channel) { return fixedFromDouble(channel / 255.0); };
  QFPDColorValueSet(colour, kRGB, component(red), component(green), component(blue), 0);
}

bool QFPDColorValueGetRGB(const _t_PDColorValueRec* colour, u16* red, u16* green, u16* blue) {
  _t_PDColorValueRec converted = *colour;
  if (!QFPDColorValueConvert(&converted, kRGB)) return false;
  // Adding a half before the shift rounds to the nearest channel: 32768 * 255 + 32768 is 128 *
  // 65536, so 0.5 gives 128. A component above 1.0 can give more than 255.
  const auto channel = [](i64 component) { return saturate<u16>((component * 255 + kHalf) >> 16); };
  *red = channel(converted.value[0]);
  *green = channel(converted.value[1]);
  *blue = channel(converted.value[2]);
  return true;
}

void QSInt32ToPDColorValue(u32 packed, _t_PDColorValueRec* colour, u8 space) {
  const auto byte = [packed](int shift) {
    return fixedFromDouble(static_cast<float>(packed >> shift & 0xFF) / 255.0f);
  };
  // The level goes straight into the integer part, so 1 means 1.0; it is not divided by 255 as the
  // bytes of the other spaces are.
  if (space == kGray) QFPDColorValueSet(colour, kGray, static_cast<QSFixed>(packed << 16), 0, 0, 0);
  if (space == kRGB) QFPDColorValueSet(colour, kRGB, byte(16), byte(8), byte(0), 0);
  if (space == kCMYK) QFPDColorValueSet(colour, kCMYK, byte(24), byte(16), byte(8), byte(0));
}

char* QFPDColorValueGetScript(const _t_PDColorValueRec* colour, char* buffer, HostBool stroke) {
  const QSFixed* c = colour->value;
  int count = componentCount(colour->space);
  // Only RGB has three components, so this leaves CMYK alone. The count also picks the operator
  // below, which thus becomes "g" or "G".
  if (count == 3 && c[0] == c[1] && c[1] == c[2]) count = 1;

  char* end = buffer;
  for (int i = 0; i < count; ++i) {
    // Each number may take 34 bytes, and a space then replaces its terminator. Four of them and
    // "k" with its terminator make the 138 bytes of kColourScriptSize.
    hostQuenSupport_FixedToCString(c[i], end, 34, 6);
    end += std::strlen(end);
    *end++ = ' ';
  }
  // Indexed by the number of components. No space has two, so the row of null pointers isn't
  // reached.
  static constexpr const char* kOperators[][2] = {{"", ""}, {"g", "G"}, {}, {"rg", "RG"}, {"k", "K"}};
  std::strcpy(end, kOperators[count][stroke ? 1 : 0]);
  return buffer;
}

CosObj QFPDColorValueGetCosObj(_t_CosDoc* document, const _t_PDColorValueRec* colour) {
  const CosObj array = hostCos_NewArray(document, 0, 4);
  // A colour without components gives an empty array, which QFPDColorValueFromCosObj reads back as
  // kNoColour.
  for (int i = 0; i < componentCount(colour->space); ++i)
    hostCos_ArrayPut(array, i, hostCos_NewFixed(document, 0, colour->value[i]));
  return array;
}

_t_PDColorValueRec* QFPDColorValueFromCosObj(CosObj object, _t_PDColorValueRec* colour) {
  if (hostCos_ObjGetType(object) != kCosArray) return nullptr;
  const i32 length = hostCos_ArrayLength(object);
  // Set beforehand, so that a length which fits no space leaves kNoColour and zeros.
  QFPDColorValueSet(colour, kNoColour, 0, 0, 0, 0);
  for (const u8 space : {kGray, kRGB, kCMYK}) {
    if (componentCount(space) != length) continue;
    colour->space = space;
    for (i32 i = 0; i < length; ++i) colour->value[i] = hostCos_FixedValue(hostCos_ArrayGet(object, i));
  }
  return colour;
}
