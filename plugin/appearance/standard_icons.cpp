#include "plugin/appearance/standard_icons.h"

#include <span>

#include "plugin/foundation/geometry/geometry.h"

namespace {

// --- outlines, in a square of 1000 units ---

constexpr char kQuestionMark[] =
    "170 650 m\n"
    "180 830 280 930 435 930 c\n"
    "595 930 700 825 700 690 c\n"
    "700 520 505 490 505 360 c\n"
    "505 300 l\n"
    "345 300 l\n"
    "345 375 l\n"
    "345 540 530 570 530 685 c\n"
    "530 745 490 785 435 785 c\n"
    "370 785 335 730 330 630 c\n"
    "h";
constexpr char kDot[] = "340 50 170 170 re";

constexpr char kCross[] =
    "465 610 m 735 880 l 865 750 l\n"
    "595 480 l 865 210 l 735 80 l\n"
    "465 350 l 195 80 l 65 210 l\n"
    "335 480 l 65 750 l 195 880 l h";

constexpr char kCheckMark[] = "85 440 m 225 570 l 395 360 l 785 900 l 925 785 l 405 60 l";

// Each shape is drawn twice: black as its shadow, then in colour, moved by this.
constexpr char kAboveShadow[] = "1 0 0 1 -30 35 cm";

// --- icons, line by line ---

// clang-format off
constexpr const char* stmDataBlank[] = {"% VRBlank"};

constexpr const char* stmUnknownData[] = {
    "% VRUnknown", "q", "1 G", "1 g", "0.1 0 0 0.1 9 0 cm", "0 J 0 j 4 M []0 d", "1 i ",
    "0 g", kQuestionMark, kDot, "f",
    "0.44 G", "1.2 w", "1 1 0.4 rg", kAboveShadow, kQuestionMark, kDot, "B",
    "Q"};

constexpr const char* stmInvalidData[] = {
    "% VRInvalid", "q", "0.1 0 0 0.1 5 0 cm", "0 J 0 j 4 M []0 d", "1 i ", "1 G",
    "0 g", kCross, "f",
    "0.44 G", "1 0 0 rg", "1.2 w", kAboveShadow, kCross, "B",
    "Q"};

// The pen is a white rim, its body, its tip and its cap.
constexpr const char* stmValidData[] = {
    "% VRValid", "q", "1 J 0 j 4 M []0 d", "1 i ",
    "1 g", "15 5 m 305 170 l 785 812 l 582 965 l 95 320 l", "h f",
    "1 0.83 0.62 rg", "0 G", "30 w", "60 60 m 276 198 l 732 806 l 588 914 l 132 306 l h", "B",
    "0 g", "7 w", "60 60 m 159 123 l 93 173 l", "b",
    "0.6 g", "0.6 G", "30 w", "606 688 m 690 800 l 594 872 l 510 760 l", "b",
    "0.62 0 0 0.62 520 0 cm",
    "0 g", kQuestionMark, kDot, "h f",
    "1 1 0.4 rg", "0 G", "15 w", kAboveShadow, kQuestionMark, "b", kDot, "b",
    "Q"};

constexpr const char* stmDoubleValidData[] = {
    "% VRDoubleValid", "q", "0 J 0 j 4 M []0 d", "1.5 i ",
    "1 g", "5 478 m 198 657 l 363 453 l 749 985 l 963 790 l 408 10 l", "h f",
    "0 g", kCheckMark, "h f",
    "0 G", "0 0.7 0.23 rg", "15 w", kAboveShadow, kCheckMark, "b",
    "Q"};
// clang-format on

constexpr _t_QSFixedRect kSquare{0, 0, 100 * kFixedOne, 100 * kFixedOne};
constexpr _t_QSFixedRect stmValidBBox{0, 0, 0x03CCA551, 0x03E7FFFF};
constexpr _t_QSFixedRect stmDoubleValidBBox{0, 0, 0x03C39459, 0x03E80000};

struct Drawing {
  VRXObjType kind;
  std::span<const char* const> lines;
  _t_QSFixedRect box;
};
constexpr Drawing kDrawings[] = {
    {kXObjBlank, stmDataBlank, kSquare},
    {kXObjUnknown, stmUnknownData, kSquare},
    {kXObjInvalid, stmInvalidData, kSquare},
    {kXObjValid, stmValidData, stmValidBBox},
    {kXObjDoubleValid, stmDoubleValidData, stmDoubleValidBBox},
};

}  // namespace

std::optional<StandardIcon> standardIcon(VRXObjType kind) {
  for (const Drawing& drawing : kDrawings) {
    if (drawing.kind != kind) continue;
    StandardIcon icon{{}, drawing.box};
    for (const char* line : drawing.lines) icon.content.append(line).push_back('\n');
    return icon;
  }
  return std::nullopt;
}
