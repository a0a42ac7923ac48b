/*
 * Answers questions about known fonts from one list, s_aFonts, which knownFonts fills when it is
 * empty: first the fourteen standard fonts, then the CID fonts whose files lie in the host's
 * folder. Lookups through knownFonts therefore see only CID fonts that are installed, while
 * isBase14, isBaseCID and FontGetAbbrevNameEx ask the constant tables and don't read the folder.
 * FontTerm empties the list, and a question after it reads the folder again.
 */
#include "plugin/appearance/fonts/known_fonts.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <vector>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/foundation/text/string_ids.h"

namespace {

// The atoms are held by reference and turned into Atom values only when compared or answered,
// which lets the tables be compile-time constants.
struct FontRecord {
  CLazyAtom& abbreviation;
  CLazyAtom& baseName;
  FontKind kind;
  StrIDS uiName;
  const char* language;
};

// These lead the list, so their indexes in FontStoreGetNthFontName are always 0 to 13.
constexpr FontRecord kStandardFonts[] = {
    {Cour_K, Courier_K, kLatinFont, IDS_FONT_COURIER, "ENU"},
    {CoOb_K, CourierOblique_K, kLatinFont, IDS_FONT_COURIER_OBLIQUE, "ENU"},
    {CoBl_K, CourierBold_K, kLatinFont, IDS_FONT_COURIER_BOLD, "ENU"},
    {CoBO_K, CourierBoldOblique_K, kLatinFont, IDS_FONT_COURIER_BOLD_OBLIQUE, "ENU"},
    {Helv_K, Helvetica_K, kLatinFont, IDS_FONT_HELV, "ENU"},
    {HeOb_K, HelveticaOblique_K, kLatinFont, IDS_FONT_HELV_OBLIQUE, "ENU"},
    {HeBl_K, HelveticaBold_K, kLatinFont, IDS_FONT_HELV_BOLD, "ENU"},
    {HeBO_K, HelveticaBoldOblique_K, kLatinFont, IDS_FONT_HELV_BOLD_OBLIQUE, "ENU"},
    {TiRo_K, TimesRoman_K, kLatinFont, IDS_FONT_TIMES_ROMAN, "ENU"},
    {TiIt_K, TimesItalic_K, kLatinFont, IDS_FONT_TIMES_ITALIC, "ENU"},
    {TiBo_K, TimesBold_K, kLatinFont, IDS_FONT_TIMES_BOLD, "ENU"},
    {TiBI_K, TimesBoldItalic_K, kLatinFont, IDS_FONT_TIMES_BOLD_ITALIC, "ENU"},
    {Symb_K, Symbol_K, kSymbolFont, IDS_FONT_SYMBOL, "ENU"},
    {ZaDb_K, ZapfDingbats_K, kSymbolFont, IDS_FONT_ZAPF_DINGBATS, "ENU"},
};

constexpr FontRecord kCIDFonts[] = {
    {KaGo_K, KanjiGothic_K, kJapaneseFont, IDS_FONT_KANJI_GOTHIC, "JPN"},
    {KaMi_K, KanjiMincho_K, kJapaneseFont, IDS_FONT_KANJI_MINCHO, "JPN"},
    {MHei_K, MHeiMed_K, kTraditionalChineseFont, IDS_FONT_MHEI, "CHT"},
    {MSun_K, MSung_K, kTraditionalChineseFont, IDS_FONT_MSUNG, "CHT"},
    {STSo_K, STSong_K, kSimplifiedChineseFont, IDS_FONT_STSONG, "CHS"},
    {HySm_K, HYSMyeongJo_K, kKoreanFont, IDS_FONT_HYSMYEONGJO, "KOR"},
    {HyGo_K, HYGoThic_K, kKoreanFont, IDS_FONT_HYGOTHIC, "KOR"},
};

// One file brings all fonts of its kind.
struct FontFile {
  std::string_view name;
  FontKind kind;
};
constexpr FontFile kFontFiles[] = {
    {"VelmorGoPro-Medium.otf", kJapaneseFont},           {"VelmorMinProVI-Regular.otf", kJapaneseFont},
    {"KelvoMingStd-Light.otf", kTraditionalChineseFont}, {"KelvoSongStd-Light.otf", kSimplifiedChineseFont},
    {"KelvoMyungjoStd-Medium.otf", kKoreanFont},
};

// Empty until the first question.
std::vector<FontRecord> s_aFonts;

void addFontsOfFile(std::string_view name) {
  const FontFile* const file = std::ranges::find(kFontFiles, name, &FontFile::name);
  if (file == std::end(kFontFiles)) return;
  // A second file of the same kind must not enter its fonts twice. The first Japanese file adds
  // KaGo_K and KaMi_K; the other then finds the kind present and adds nothing.
  if (std::ranges::count(s_aFonts, file->kind, &FontRecord::kind) > 0) return;
  for (const FontRecord& font : kCIDFonts)
    if (font.kind == file->kind) s_aFonts.push_back(font);
}

void addFontsOfFolder(const CQSPathName& folder) {
  _t_QSFileSysRec* const fileSys = folder.fileSys();
  // Runs in a destructor, where an error that got out would end the program.
  const auto destroy = [fileSys](void* iterator) {
    guard([&] { hostQuenSupport_FileSysDestroyFolderIterator(fileSys, iterator); }, swallow);
  };
  _t_QSPathNameRec* item = nullptr;
  const std::unique_ptr<void, decltype(destroy)> iterator(
      hostQuenSupport_FileSysFirstFolderItem(fileSys, folder, nullptr, &item), destroy);
  if (!iterator) return;
  // The iterator comes with its first item, so that one is handled before the next is asked for.
  // The path object lives to the end of the statement, as long as the view of its file name is
  // needed.
  do {
    addFontsOfFile(CQSPathName::own(item, fileSys).getFilename());
  } while (hostQuenSupport_FileSysNextFolderItem(fileSys, iterator.get(), nullptr, &item));
}

void addInstalledFonts() {
  CQSPathName folder = GetResourceDir();
  if (!folder) return;
  folder.appendFolder("CIDFont");
  addFontsOfFolder(folder);
}

void FontInitInternal() {
  for (const FontRecord& font : kStandardFonts) s_aFonts.push_back(font);
  // An error while reading the folder costs only the fonts not yet found; the fourteen stay.
  guard(addInstalledFonts, swallow);
}

std::span<const FontRecord> knownFonts() {
  // Empty means not yet read. As the standard fonts go in first, the list isn't empty afterwards
  // even without a folder, so the folder isn't read at each question. The span answered is good
  // only until FontTerm.
  if (s_aFonts.empty()) FontInitInternal();
  return s_aFonts;
}

const FontRecord* byAbbreviation(std::span<const FontRecord> fonts, Atom name) {
  for (const FontRecord& font : fonts)
    if (Atom(font.abbreviation) == name) return &font;
  return nullptr;
}

const FontRecord* byBaseName(std::span<const FontRecord> fonts, Atom name) {
  for (const FontRecord& font : fonts)
    if (Atom(font.baseName) == name) return &font;
  return nullptr;
}

}  // namespace

CQSPathName GetResourceDir() {
  CQSPathName installation;
  installation.initSpecialFolder(1, 0, false);
  // The folder lies beside the special folder, not in it: from /a/b the answer is /a/Resource.
  CQSPathName folder = installation.getParent();
  if (folder) folder.appendFolder("Resource");
  return folder;
}

// Swapping with an empty vector also frees the memory, which clear() needn't do.
void FontTerm() { std::vector<FontRecord>().swap(s_aFonts); }

i32 FontStoreGetNumFonts() { return static_cast<i32>(knownFonts().size()); }

Atom FontStoreGetNthFontName(i32 n) {
  // With the standard fonts alone, 13 is the last valid index and 14 gives kNoAtom.
  if (n < 0 || n >= FontStoreGetNumFonts()) return kNoAtom;
  return knownFonts()[static_cast<size_t>(n)].abbreviation;
}

Atom FontGetBaseName(Atom abbreviation) {
  const FontRecord* const font = byAbbreviation(knownFonts(), abbreviation);
  return font ? Atom(font->baseName) : abbreviation;
}

Atom FontGetAbbrevName(Atom baseName) {
  const FontRecord* const font = byBaseName(knownFonts(), baseName);
  return font ? Atom(font->abbreviation) : baseName;
}

Atom FontGetAbbrevNameEx(Atom baseName) {
  const FontRecord* font = byBaseName(kStandardFonts, baseName);
  if (!font) font = byBaseName(kCIDFonts, baseName);
  return font ? Atom(font->abbreviation) : baseName;
}

FontKind FontGetType(Atom abbreviation) {
  const FontRecord* const font = byAbbreviation(knownFonts(), abbreviation);
  return font ? font->kind : kUnknownFont;
}

const char* FontGetLanguage(Atom name) {
  // FontGetAbbrevName turns a base name into the abbreviation and leaves other names as they are,
  // so one lookup serves both.
  const FontRecord* const font = byAbbreviation(knownFonts(), FontGetAbbrevName(name));
  return font ? font->language : nullptr;
}

char* FontGetUIName(Atom abbreviation, char* buffer, size_t size) {
  const FontRecord* const font = byAbbreviation(knownFonts(), abbreviation);
  // The buffer isn't written to when the font isn't known.
  return font ? mdGetString(font->uiName, buffer, size) : nullptr;
}

bool FontGetUINameQSText(Atom abbreviation, _t_QSTextRec* text) {
  const FontRecord* const font = byAbbreviation(knownFonts(), abbreviation);
  if (font) miGetQSText(font->uiName, text);
  return font != nullptr;
}

bool isBase14(Atom abbreviation) { return byAbbreviation(kStandardFonts, abbreviation) != nullptr; }
bool isBaseCID(Atom abbreviation) { return byAbbreviation(kCIDFonts, abbreviation) != nullptr; }
