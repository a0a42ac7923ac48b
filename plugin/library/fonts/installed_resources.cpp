/*
 * Decides whether a script is supported by looking for its files under the host's resource folder.
 * HaveSupportForScript takes an East Asian script's lists from findCJKScript and has its own for
 * the extended scripts; others need nothing. The helpers for the named folders turn an error of
 * the host into false, while resourceFolder and AllFilesPresent let it pass to their caller. No
 * answer is kept, so each call looks again.
 */
#include "plugin/library/fonts/installed_resources.h"

#include <algorithm>
#include <cstdlib>

#include "plugin/appearance/fonts/known_fonts.h"
#include "plugin/foundation/base/guard.h"

namespace {

// Arabic, Hebrew, Greek, Cyrillic, Thai, Central European, Vietnamese.
constexpr i32 kExtendedScripts[] = {4, 5, 6, 7, 21, 29, 30};
constexpr const char* s_fontExt[] = {"KelvoArabic-Regular.otf", "KelvoHebrew-Regular.otf",
                                     "KelvoThai-Regular.otf", "DejaVuSerif.ttf", "DejaVuSans.ttf"};
constexpr char kThaiLibrary[] = "libthai.so.0";

constexpr const char* s_cKelvoELPSupportFiles[] = {"symbol.txt", "zdingbat.txt"};
constexpr const char* s_cMacELPSupportFiles[] = {
    "ARABIC.TXT", "CENTEURO.TXT", "CORPCHAR.TXT", "CROATIAN.TXT", "CYRILLIC.TXT",
    "FARSI.TXT",  "HEBREW.TXT",   "ICELAND.TXT",  "ROMAN.TXT",    "ROMANIAN.TXT",
    "SYMBOL.TXT", "THAI.TXT",     "TURKISH.TXT",  "UKRAINE.TXT"};
constexpr const char* s_cWinELPSupportFiles[] = {"CP874.TXT",  "CP1250.TXT", "CP1251.TXT", "CP1252.TXT",
                                                 "CP1253.TXT", "CP1254.TXT", "CP1255.TXT", "CP1256.TXT",
                                                 "CP1257.TXT", "CP1258.TXT"};

// The folder is taken by value because the file's name is appended to it. No path at all counts as
// a folder without the file.
bool isIn(CQSPathName folder, const char* name) {
  if (!folder) return false;
  folder.appendFile(name, nullptr);
  QSFileSysItemProps properties;
  return folder.getProps(properties) && properties.isThere;
}

bool areAllIn(const char* folder, FileNames names) {
  return guard([&] { return AllFilesPresent(resourceFolder(folder), {}, names); }, fail(false));
}

}  // namespace

CQSPathName resourceFolder(const char* name) {
  CQSPathName folder = GetResourceDir();
  if (folder) folder.appendFolder(name);
  return folder;
}

// The files may be spread over both folders. An empty list gives true here, but false in
// AnyFilesPresent.
bool AllFilesPresent(const CQSPathName& folder, const CQSPathName& second, FileNames names) {
  return std::ranges::all_of(names,
                             [&](const char* name) { return isIn(folder, name) || isIn(second, name); });
}

bool AnyFilesPresent(const CQSPathName& folder, FileNames names) {
  return std::ranges::any_of(names, [&](const char* name) { return isIn(folder, name); });
}

bool IsAnyCIDFontInstalled(FileNames names) {
  return guard([&] { return AnyFilesPresent(resourceFolder("CIDFont"), names); }, fail(false));
}
bool AreCMapsInstalled(FileNames names) { return areAllIn("CMap", names); }
bool AreFontsInstalled(FileNames names) { return areAllIn("Font", names); }

bool AreELPSupportFilesInstalled() {
  return areAllIn("kelvo", s_cKelvoELPSupportFiles) && areAllIn("mac", s_cMacELPSupportFiles) &&
         areAllIn("win", s_cWinELPSupportFiles);
}

bool IsThaiBreakFinderAvailable() {
  const char* const configuration = std::getenv("QUEN_CONFIG");
  return guard(
      [&] {
        // The path becomes the special folder, then the value of QUEN_CONFIG, then "lib" and the
        // library. Without the variable, or if the special folder can't be had, the answer is
        // false.
        CQSPathName library;
        if (!configuration || library.initSpecialFolder(1, 0, false) != 0) return false;
        library.appendFolder(configuration);
        library.appendFolder("lib");
        library.appendFile(kThaiLibrary, nullptr);
        return library.isExistingFile();
      },
      fail(false));
}

bool HaveSupportForScript(i32 script) {
  // All the character maps are needed, but one of the fonts is enough, as they are alternatives.
  if (const CJKScript* needs = findCJKScript(script))
    return AreCMapsInstalled(needs->cmaps) && IsAnyCIDFontInstalled(needs->fonts);
  // An extended script needs the whole set, whichever it is: Greek, 6, also asks for the Thai
  // library. A script that isn't listed, such as 8, is supported without a look at the disk.
  return !std::ranges::count(kExtendedScripts, script) ||
         (AreFontsInstalled(s_fontExt) && IsThaiBreakFinderAvailable());
}
