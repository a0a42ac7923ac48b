#include "host/documents/standard_fonts.h"

#include <algorithm>
#include <iterator>

namespace host {
namespace {

constexpr StandardFont kFonts[] = {
    {"Courier", -23, -250, 715, 805, 426, -157, 51},
    {"Courier-Bold", -113, -250, 749, 801, 439, -157, 106},
    {"Courier-BoldOblique", -57, -250, 869, 801, 439, -157, 106},
    {"Courier-Oblique", -27, -250, 849, 805, 426, -157, 51},
    {"Helvetica", -166, -225, 1000, 931, 523, -207, 88},
    {"Helvetica-Bold", -170, -228, 1003, 962, 532, -207, 140},
    {"Helvetica-BoldOblique", -174, -228, 1114, 962, 532, -207, 140},
    {"Helvetica-Oblique", -170, -225, 1116, 931, 523, -207, 88},
    {"Symbol", -180, -293, 1090, 1010, 0, -293, 85},
    {"Times-Bold", -168, -218, 1000, 935, 473, -217, 139},
    {"Times-BoldItalic", -200, -218, 996, 921, 462, -217, 121},
    {"Times-Italic", -169, -217, 1010, 883, 441, -217, 76},
    {"Times-Roman", -168, -218, 1000, 898, 450, -217, 84},
    {"ZapfDingbats", -1, -143, 981, 820, 0, -143, 90},
};

}  // namespace

const StandardFont* findStandardFont(std::string_view name) {
  if (name.size() > 7 && name[6] == '+') name.remove_prefix(7);
  const auto at = std::find_if(std::begin(kFonts), std::end(kFonts),
                               [&](const StandardFont& font) { return font.name == name; });
  return at == std::end(kFonts) ? nullptr : at;
}

}  // namespace host
