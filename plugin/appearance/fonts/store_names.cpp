/*
 * Turns the name and style of a system font into the name that the store uses for it.
 * FontNameFromSysFontName asks a small cache, then, if wanted, the table of known fonts that stand
 * in, then the installed fonts, and puts what it finds into the cache. FontNameFromSysFontNameSure
 * tries again in the regular style and ends with Helvetica.
 */
#include "plugin/appearance/fonts/store_names.h"

#include <algorithm>
#include <array>
#include <string>

#include "plugin/appearance/fonts/system_font_names.h"
#include "plugin/appearance/fonts/system_fonts.h"

namespace {

struct CharacterSet {
  i32 codePage, charset;
};
// Read in both directions, so neither column may hold a value twice: 1251 gives 204 and 204 gives
// 1251.
constexpr CharacterSet kCharacterSets[] = {{1252, 0},   {1250, 238}, {1251, 204}, {1253, 161}, {1254, 162},
                                           {1255, 177}, {1256, 178}, {1257, 186}, {1258, 163}, {932, 128},
                                           {936, 134},  {949, 129},  {950, 136}};

// --- known fonts that stand in ---

// Abbreviations in the order of SysFontStyle. A family without styles has only the first.
using Family = std::array<const char*, 4>;
constexpr Family kHelvetica{"Helv", "HeBo", "HeOb", "HeBO"}, kCourier{"Cour", "CoBo", "CoOb", "CoBO"},
    kTimes{"TiRo", "TiBo", "TiIt", "TiBI"};

struct FixedName {
  i32 codePage;
  std::string_view systemName;  // empty: any other
  Family family;
};
// The first match wins. A row with an empty name takes whatever is left in its code page, so it
// must follow the named ones: in 932 "Mincho" gives KaMi, any other name KaGo. 1252 has no such
// row.
constexpr FixedName kFixedNames[] = {
    {1252, "Helvetica", kHelvetica},
    {1252, "Arial", kHelvetica},
    {1252, "Courier", kCourier},
    {1252, "Courier New", kCourier},
    {1252, "Times", kTimes},
    {1252, "Times Roman", kTimes},
    {1252, "Times-Roman", kTimes},
    {1252, "Times New Roman", kTimes},
    {1252, "Symbol", {"Symb"}},
    {1252, "ZapfDingbats", {"ZaDb"}},
    {1252, "Zapf Dingbats", {"ZaDb"}},
    {932, "Mincho", {"KaMi"}},
    {932, "", {"KaGo"}},
    {936, "", {"STSo"}},
    {949, "HY SMyeong Jo", {"HySm"}},
    {949, "", {"HyGo"}},
    {950, "MSung", {"MSun"}},
    {950, "", {"MHei"}},
};

Atom inStyle(const Family& family, i32 style) {
  // The range is tested before the style serves as an index. A family without the style falls back
  // to its first name: {"Symb"} has a null pointer for bold and gives "Symb".
  const bool hasStyle =
      style > kRegularStyle && style <= kBoldItalicStyle && family[static_cast<size_t>(style)];
  return hostCore_AtomFromString(family[hasStyle ? static_cast<size_t>(style) : 0]);
}

Atom fixedName(std::string_view name, i32 codePage, i32 style) {
  for (const FixedName& fixed : kFixedNames)
    if (fixed.codePage == codePage && (fixed.systemName.empty() || fixed.systemName == name))
      return inStyle(fixed.family, style);
  return kNoAtom;
}

// --- installed fonts ---

Atom installedName(std::string_view name, i32 codePage, i32 style) {
  constexpr i32 kNamedCodePages[] = {1250, 1251, 1253, 1254};
  // UINameFromPDSysFont answers an empty string for a font without a name, which an empty name
  // would match.
  if (name.empty()) return kNoAtom;
  Atom found = kNoAtom;
  forEachSysFont([&](_t_PDSysFont* font) {
    if (StyleFromPDSysFont(font) == style && UINameFromPDSysFont(font) == name)
      found = hostPDSysFont_GetNameAtom(font);
    return found == kNoAtom;
  });
  if (found == kNoAtom || std::ranges::count(kNamedCodePages, codePage) == 0) return found;
  // For code page 1251 and a font "Name" this is "WinCP1251+Name", the form that
  // FontNewTrySysFonts takes apart.
  const std::string withCodePage = "WinCP" + std::to_string(codePage) + '+' + hostCore_AtomGetString(found);
  return hostCore_AtomFromString(withCodePage.c_str());
}

}  // namespace

Atom FontNameFromSysFontName(const char* systemName, HostEncoding, i32 style, bool useFixedNames) {
  const Atom key = hostCore_AtomFromString(systemName);
  // The cache leaves this untouched on a miss, and the tests below rely on its being kNoAtom until
  // a step finds a name.
  Atom storeName = kNoAtom;
  if (FontNameFromSysFontNameCache(key, style, false, &storeName)) return storeName;

  u8 charset = 0;
  const char* const name = DemungeFontNameAndCharset(systemName, &charset);
  const i32 codePage = ConvertCodePageFromCharset(charset);
  if (useFixedNames) storeName = fixedName(name, codePage, style);
  if (storeName == kNoAtom) storeName = installedName(name, codePage, style);
  // Failures aren't kept, so the next call searches again.
  if (storeName != kNoAtom) FontNameFromSysFontNameCache(key, style, true, &storeName);
  return storeName;
}

Atom FontNameFromSysFontNameSure(const char* systemName, HostEncoding encoding, i32 style,
                                 bool useFixedNames) {
  Atom name = FontNameFromSysFontName(systemName, encoding, style, useFixedNames);
  if (name == kNoAtom) name = FontNameFromSysFontName(systemName, encoding, kRegularStyle, useFixedNames);
  return name != kNoAtom ? name : inStyle(kHelvetica, style);
}

bool FontNameFromSysFontNameCache(Atom name, i32 style, bool store, Atom* value) {
  struct Answer {
    Atom name = kNoAtom;
    i32 style = 0;
    Atom storeName = kNoAtom;
  };
  static std::array<Answer, 16> answers;  // the latest first

  const auto isWanted = [&](const Answer& answer) { return answer.name == name && answer.style == style; };
  // Storing overwrites the last slot, whose answer has gone unused for longest, and doesn't look
  // for an equal key; the caller has looked before.
  const auto answer = store ? answers.end() - 1 : std::ranges::find_if(answers, isWanted);
  if (answer == answers.end()) return false;
  if (store)
    *answer = {name, style, *value};
  else
    *value = answer->storeName;
  // Moves the answer to the front: a hit at index 3 goes to 0, those at 0 to 2 move to 1 to 3, and
  // the rest stay. The value is read before this, as the iterator then points at another answer.
  std::rotate(answers.begin(), answer, answer + 1);
  return true;
}

Atom MungeFontNameAndCharset(const char* name, u8 charset) {
  return hostCore_AtomFromString(("(CS" + std::to_string(charset) + ") " + name).c_str());
}

const char* DemungeFontNameAndCharset(const char* name, u8* charset) {
  constexpr u8 kDefaultCharset = 1;
  if (charset) *charset = kDefaultCharset;
  return name;
}

i32 ConvertCharsetFromCodePage(i32 codePage) {
  const CharacterSet* const set = std::ranges::find(kCharacterSets, codePage, &CharacterSet::codePage);
  return set != std::end(kCharacterSets) ? set->charset : 0;
}

i32 ConvertCodePageFromCharset(i32 charset) {
  // The mask keeps the low byte: 460 is 0x1CC, which leaves 0xCC, or 204, and gives 1251.
  const CharacterSet* const set = std::ranges::find(kCharacterSets, charset & 0xFF, &CharacterSet::charset);
  return set != std::end(kCharacterSets) ? set->codePage : 0;
}
