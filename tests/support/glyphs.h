// A page in a font whose codes are what they say in Unicode, for texts in any script.
#pragma once

#include <string>

#include "tests/support/small_pdf.h"

// The text is operators that show codes of two bytes. `meanings` say which of them the font knows. Thai marks
// take no room, as in real fonts.
inline void writeGlyphs(const std::string& file, const std::string& text, const std::string& meanings) {
  const auto stream = [](const std::string& data) {
    return "<</Length " + std::to_string(data.size()) + ">>\nstream\n" + data + "\nendstream";
  };
  const std::string objects[] = {
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>",
      stream("BT /F 10 Tf 20 150 Td " + text + " ET"),
      "<</Type/Font/Subtype/Type0/BaseFont/Glyphs/Encoding/Identity-H/DescendantFonts[<</Type/Font/Subtype"
      "/CIDFontType2/BaseFont/Glyphs/W[32[250]1456 1474 0 1611 1618 0 3633 3633 0 3636 3642 0 3655 3662 "
      "0]/CIDSystemInfo<</Registry(None)"
      "/Ordering(Identity)/Supplement 0>>>>]/ToUnicode 6 0 R>>",
      stream(meanings)};
  writePdf(file, "1.6", objects);
}
