/*
 * Checks colour values in fixed-point numbers: how they are written as PDF operators, changed from
 * one space to another, and turned into channels or packed integers. Tables of cases feed the
 * first two tests. The last one sends each channel value from 0 to 255 through both ways of making
 * a colour and expects equal results.
 */
#include "plugin/foundation/geometry/colour.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "plugin/foundation/geometry/geometry.h"

namespace {

_t_PDColorValueRec colour(u8 space, double c0 = 0, double c1 = 0, double c2 = 0, double c3 = 0) {
  _t_PDColorValueRec made;
  // Components left out become 0, so colour(kCMYK) is white and colour(kNoColour) needs no
  // numbers.
  QFPDColorValueSet(&made, space, fixedFromDouble(c0), fixedFromDouble(c1), fixedFromDouble(c2),
                    fixedFromDouble(c3));
  return made;
}

}  // namespace

TEST(Colours, AreWrittenAsOperators) {
  const struct {
    _t_PDColorValueRec colour;
    const char *fill, *stroke;
  } cases[] = {
      {colour(kGray, 0.5), "0.5 g", "0.5 G"},
      {colour(kRGB, 0.2, 0.2, 0.2), "0.199997 g", "0.199997 G"},
      {colour(kRGB, 1, 0, 0), "1 0 0 rg", "1 0 0 RG"},
      {colour(kCMYK, 0.5, 0.5, 0.5, 0.5), "0.5 0.5 0.5 0.5 k", "0.5 0.5 0.5 0.5 K"},
      {colour(kNoColour), "", ""},
      {colour(55, 1), "", ""},
  };
  for (const auto& each : cases) {
    char buffer[kColourScriptSize];
    // The last argument picks filling (0) or stroking (1). Equal red, green and blue shrink to the
    // gray operator. 0.2 is stored as 13107/65536, which prints as 0.199997. Spaces without an
    // operator give an empty string.
    EXPECT_STREQ(QFPDColorValueGetScript(&each.colour, buffer, 0), each.fill);
    EXPECT_STREQ(QFPDColorValueGetScript(&each.colour, buffer, 1), each.stroke);
  }
}

TEST(Colours, ChangeTheirSpace) {
  const struct {
    _t_PDColorValueRec from, to;
  } cases[] = {
      {colour(kCMYK, 0, 0, 0, 1), colour(kGray, 0)},
      {colour(kCMYK, 1, 1, 1, 1), colour(kGray, 0)},
      {colour(kCMYK), colour(kGray, 1)},
      {colour(kRGB, 1, 1, 1), colour(kGray, 1)},
      {colour(kRGB, 1, 0, 0), colour(kGray, 0.3)},
      {colour(kGray, 1), colour(kCMYK, 0, 0, 0, 0)},
      {colour(kRGB, 0.25, 0.5, 1), colour(kCMYK, 0.75, 0.5, 0, 0)},
      {colour(kCMYK, 0.5, 0, 1, 0.25), colour(kRGB, 0.25, 0.75, 0)},
      {colour(kCMYK, 30000, 0, 0, 30000), colour(kRGB, 0, 0, 0)},
      {colour(kNoColour), colour(kRGB, 0.5, 0.5, 0.5)},
      {colour(kRGB, 1, 1, 1), colour(kNoColour)},
  };
  for (const auto& each : cases) {
    _t_PDColorValueRec converted = each.from;
    // CMYK turns into RGB as 1 - min(1, ink + black): 0.5, 0, 1 with black 0.25 gives 0.25, 0.75,
    // 0. The row with 30000 twice needs care, because the sum of 60000 is beyond the range of a
    // fixed-point number and must still end as black.
    EXPECT_TRUE(QFPDColorValueConvert(&converted, each.to.space));
    EXPECT_TRUE(QFPDColorValueEqual(&converted, &each.to)) << &each - cases;
  }
  _t_PDColorValueRec gray = colour(kGray, 1);
  // A space that isn't known is refused, and the value keeps its old space.
  EXPECT_FALSE(QFPDColorValueConvert(&gray, 3));
  EXPECT_TRUE(QFPDColorValueIs(&gray, kGray));
  EXPECT_FALSE(QFPDColorValueEqual(&gray, nullptr));
}

TEST(Colours, GoThroughChannelsAndPackedNumbers) {
  _t_PDColorValueRec made, packed;
  u16 red = 0, green = 0, blue = 0;
  for (u16 channel = 0; channel < 256; ++channel) {
    QFPDColorValueFromRGB(&made, channel, 0, 255);
    ASSERT_TRUE(QFPDColorValueGetRGB(&made, &red, &green, &blue));
    EXPECT_EQ(red, channel);
    EXPECT_EQ(blue, 255);
    // Red lies in bits 16 to 23 and blue in the lowest eight, so this is the same colour as the
    // one made from channels above.
    QSInt32ToPDColorValue(u32{channel} << 16 | 0xFF, &packed, kRGB);
    EXPECT_TRUE(QFPDColorValueEqual(&made, &packed));
  }
  // Components outside 0 to 1 stop at the ends of a 16-bit channel and don't wrap round.
  const _t_PDColorValueRec dazzling = colour(kRGB, 32767, -1, 0);
  QFPDColorValueGetRGB(&dazzling, &red, &green, &blue);
  EXPECT_EQ(red, 65535);
  EXPECT_EQ(green, 0);
}
