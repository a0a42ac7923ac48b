/*
 * Finds the line breaking class of a character and decides whether a line may break between two
 * classes. A lookup picks the few ranges for the character's high byte and searches those; what no
 * range covers is AL. For a font's codes, the character is first converted to UCS-2. The break
 * decision settles blanks and line ends by rules of its own and leaves the other pairs to a table,
 * indexed by the two classes.
 */
#include "plugin/library/text/character_classes.h"

#include <algorithm>
#include <array>
#include <optional>

#include "host/api/coretool.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/library/text/character_ranges.h"

namespace {

using character_ranges::Range;

// A table of ranges that knows for each high byte which few of them are worth a search.
class RangeTable {
 public:
  // The ranges must be sorted and must not overlap, and they must outlive the table, which keeps
  // views of them. Both ends move forward only, so one pass serves all pages. A range that crosses
  // pages is in the view of each: 0x00F0 to 0x0120 is found under 0 and 1.
  constexpr explicit RangeTable(std::span<const Range> ranges) {
    auto first = ranges.begin(), end = ranges.begin();
    for (size_t page = 0; page < m_byPage.size(); ++page) {
      while (first != ranges.end() && first->last / 256u < page) ++first;
      while (end != ranges.end() && end->first / 256u <= page) ++end;
      m_byPage[page] = {first, end};
    }
  }

  std::optional<CClass> find(char16_t code) const {
    const std::span<const Range> ranges = m_byPage[code >> 8];
    // The first range that doesn't end before the code is the one that can hold it. If it starts
    // later, the code lies in a gap.
    const auto range = std::ranges::lower_bound(ranges, code, {}, &Range::last);
    if (range == ranges.end() || code < range->first) return std::nullopt;
    return range->characterClass;
  }

 private:
  std::array<std::span<const Range>, 256> m_byPage{};
};

constexpr RangeTable kGeneral(character_ranges::sccUCSTable);
constexpr RangeTable kKinsoku(character_ranges::sccKinsokuUCSTable);
constexpr RangeTable kPDFDoc(character_ranges::sccPDFDocTable);

// The numbers in the table below. kProhibited holds even where spaces lie between; kOnlyAtSpaces
// needs them.
enum BreakAction : u8 { kDirect = 0, kProhibited = 1, kOnlyAtSpaces = 2 };

// A row for the class before the gap, a column for the one behind it.
// clang-format off
constexpr u8 sbaTable[kPairedClasses][kPairedClasses] = {
    //  OP CL QU GL NS EX SY IS PR PO NU AL ID IN HY BA BB B2 ZW CM
       {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2},  // OP
       {0, 1, 2, 2, 1, 1, 1, 1, 0, 2, 0, 0, 0, 0, 2, 2, 0, 0, 1, 2},  // CL
       {1, 1, 2, 2, 2, 1, 1, 1, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 1, 2},  // QU
       {2, 1, 2, 2, 2, 1, 1, 1, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 1, 2},  // GL
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 0, 0, 0, 0, 2, 2, 0, 0, 1, 2},  // NS
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 0, 0, 0, 0, 2, 2, 0, 0, 1, 2},  // EX
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 2, 0, 0, 0, 2, 2, 0, 0, 1, 2},  // SY
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 2, 0, 0, 0, 2, 2, 0, 0, 1, 2},  // IS
       {2, 1, 2, 2, 2, 1, 1, 1, 0, 0, 2, 2, 2, 0, 2, 2, 0, 0, 1, 2},  // PR
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 0, 0, 0, 0, 2, 2, 0, 0, 1, 2},  // PO
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 2, 2, 2, 0, 2, 2, 2, 0, 0, 1, 2},  // NU
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 2, 2, 0, 2, 2, 2, 0, 0, 1, 2},  // AL
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 2, 0, 0, 0, 2, 2, 2, 0, 0, 1, 2},  // ID
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 0, 0, 0, 2, 2, 2, 0, 0, 1, 2},  // IN
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 0, 0, 0, 0, 2, 2, 0, 0, 1, 2},  // HY
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 0, 0, 0, 0, 2, 2, 0, 0, 1, 2},  // BA
       {2, 1, 2, 2, 2, 1, 1, 1, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 1, 2},  // BB
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 0, 0, 0, 0, 2, 2, 0, 1, 1, 2},  // B2
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 2},  // ZW
       {0, 1, 2, 2, 2, 1, 1, 1, 0, 0, 2, 2, 0, 2, 2, 2, 0, 0, 1, 2},  // CM
};
// clang-format on

size_t placeInTable(CClass c) {
  // The class's number is its row and column, so the order of CClass must match the table. Classes
  // beyond it are treated as AL, which also keeps the index in bounds.
  return static_cast<size_t>(static_cast<size_t>(c) < kPairedClasses ? c : CClass::AL);
}

}  // namespace

CClass CharClassFromUCS(char16_t code, bool kinsoku) {
  // The Japanese table goes first and needs to list just what differs: its gaps fall through to
  // the general one.
  if (const auto japanese = kinsoku ? kKinsoku.find(code) : std::nullopt) return *japanese;
  return kGeneral.find(code).value_or(CClass::AL);
}

CClass CharClassFromPDFDoc(u8 code) { return kPDFDoc.find(code).value_or(CClass::AL); }

CClass CharClassFromPDFont(std::span<const u8> codes, _t_PDFont* font) {
  // Has room for one UCS-2 unit, so one character is classed however many codes come in. The zeros
  // stand if nothing is written.
  char unit[2] = {};
  hostCoreTool_FontBytesToUCS(font, codes.data(), saturate<i32>(codes.size()), reinterpret_cast<u8*>(unit),
                              sizeof unit);
  return CharClassFromUCS(ucsUnit(unit), hostCoreTool_FontGetEncodingCode(font) == kJapaneseEncodingCode);
}

// The order of the tests matters. In a row of blanks the first test forbids a break before each
// further one, so the break comes after the last. CR and LF are kept together before the general
// rule for line ends could part them.
bool IsBreakOpportunity(CClass before, CClass after, bool spaces) {
  using enum CClass;
  if (after == WS) return false;
  if (before == WS) return true;
  if ((before == SH && after == SL) || (before == CR && after == LF)) return false;
  if (IsLineEndChar(before)) return true;
  if (IsLineEndChar(after)) return false;
  // AL before AL breaks with spaces between, ID before ID even without, and OP before AL not at
  // all.
  const u8 action = sbaTable[placeInTable(before)][placeInTable(after)];
  return action == kDirect || (action == kOnlyAtSpaces && spaces);
}
