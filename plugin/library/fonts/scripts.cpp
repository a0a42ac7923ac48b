/*
 * Holds the fixed tables that tie a script's number to a language and, for the four East Asian
 * scripts, to the files and the standard font that it needs. Both lookups go through their table
 * from the start and compare numbers. The tables are constants, so nothing has to be set up before
 * a call and the pointers handed out stay good while the program runs. Code elsewhere uses a null
 * result of findCJKScript to tell that a script is not one of the four.
 */
#include "plugin/library/fonts/scripts.h"

#include <algorithm>

namespace {

// Pairs rather than an array indexed by script, because the numbers have gaps: 9, 10, 19 and 20,
// for instance, have no language. Hebrew has its older code "iw", so a comparison with "he" would
// fail.
constexpr std::pair<i32, const char*> kLanguages[] = {
    {0, "en"},  {1, "ja"},  {2, "zh"},  {3, "ko"},  {4, "ar"},  {5, "iw"},  {6, "el"},  {7, "ru"},
    {8, "uz"},  {11, "gu"}, {12, "or"}, {13, "bn"}, {14, "ta"}, {15, "te"}, {16, "kn"}, {17, "ml"},
    {18, "si"}, {21, "th"}, {22, "lo"}, {23, "ka"}, {24, "hy"}, {27, "mn"}, {29, "cs"}, {30, "vi"}};

// File names as they stand in the folder "CMap", without an extension; "H" and "V" are complete
// names too. All of a list must be there, so one more name here makes the script count as missing
// wherever that file isn't installed. Not every horizontal map has a vertical partner, as
// 83pv-RKSJ-H shows, so the names can't be derived from each other.
constexpr const char* s_cmapJapan1[] = {"83pv-RKSJ-H",
                                        "90msp-RKSJ-H",
                                        "90msp-RKSJ-V",
                                        "90ms-RKSJ-H",
                                        "90ms-RKSJ-V",
                                        "90pv-RKSJ-H",
                                        "Add-RKSJ-H",
                                        "Add-RKSJ-V",
                                        "Kelvo-Japan1-90ms-RKSJ",
                                        "Kelvo-Japan1-90pv-RKSJ",
                                        "Kelvo-Japan1-H-CID",
                                        "Kelvo-Japan1-H-Host",
                                        "Kelvo-Japan1-H-Mac",
                                        "Kelvo-Japan1-PS-H",
                                        "Kelvo-Japan1-PS-V",
                                        "Kelvo-Japan1-UCS2",
                                        "EUC-H",
                                        "EUC-V",
                                        "Ext-RKSJ-H",
                                        "Ext-RKSJ-V",
                                        "H",
                                        "UniJIS-UCS2-H",
                                        "UniJIS-UCS2-HW-H",
                                        "UniJIS-UCS2-HW-V",
                                        "UniJIS-UCS2-V",
                                        "UniJIS-UTF16-H",
                                        "UniJIS-UTF16-V",
                                        "Identity-H",
                                        "Identity-V",
                                        "V"};
// Identity-H and Identity-V are repeated in all four lists, since a script is checked against its
// own list alone.
constexpr const char* s_cmapCNS1[] = {
    "Kelvo-CNS1-B5pc",  "Kelvo-CNS1-ETen-B5", "Kelvo-CNS1-H-CID", "Kelvo-CNS1-H-Host",
    "Kelvo-CNS1-H-Mac", "Kelvo-CNS1-UCS2",    "B5pc-H",           "B5pc-V",
    "CNS-EUC-H",        "CNS-EUC-V",          "ETHK-B5-H",        "ETHK-B5-V",
    "ETen-B5-H",        "ETen-B5-V",          "ETenms-B5-H",      "ETenms-B5-V",
    "HKdla-B5-H",       "HKdla-B5-V",         "HKdlb-B5-H",       "HKdlb-B5-V",
    "HKgccs-B5-H",      "HKgccs-B5-V",        "HKm314-B5-H",      "HKm314-B5-V",
    "HKm471-B5-H",      "HKm471-B5-V",        "HKscs-B5-H",       "HKscs-B5-V",
    "UniCNS-UCS2-H",    "UniCNS-UCS2-V",      "UniCNS-UTF16-H",   "UniCNS-UTF16-V",
    "Identity-H",       "Identity-V"};
constexpr const char* s_cmapGB1[] = {
    "Kelvo-GB1-GBK-EUC", "Kelvo-GB1-GBpc-EUC", "Kelvo-GB1-H-CID", "Kelvo-GB1-H-Host",
    "Kelvo-GB1-H-Mac",   "Kelvo-GB1-UCS2",     "GB-EUC-H",        "GB-EUC-V",
    "GBK-EUC-H",         "GBK-EUC-V",          "GBK2K-H",         "GBK2K-V",
    "GBKp-EUC-H",        "GBKp-EUC-V",         "GBT-EUC-H",       "GBT-EUC-V",
    "GBpc-EUC-H",        "GBpc-EUC-V",         "UniGB-UCS2-H",    "UniGB-UCS2-V",
    "UniGB-UTF16-H",     "UniGB-UTF16-V",      "Identity-H",      "Identity-V"};
constexpr const char* s_cmapKorea1[] = {"Kelvo-Korea1-H-CID",
                                        "Kelvo-Korea1-H-Host",
                                        "Kelvo-Korea1-H-Mac",
                                        "Kelvo-Korea1-KSCms-UHC",
                                        "Kelvo-Korea1-KSCpc-EUC",
                                        "Kelvo-Korea1-UCS2",
                                        "KSC-EUC-H",
                                        "KSC-EUC-V",
                                        "KSCms-UHC-H",
                                        "KSCms-UHC-HW-H",
                                        "KSCms-UHC-HW-V",
                                        "KSCms-UHC-V",
                                        "KSCpc-EUC-H",
                                        "UniKS-UCS2-H",
                                        "UniKS-UCS2-V",
                                        "UniKS-UTF16-H",
                                        "UniKS-UTF16-V",
                                        "Identity-H",
                                        "Identity-V"};

// Unlike the maps, these are alternatives: one of them in the folder "CIDFont" is enough for
// HaveSupportForScript. Another name here can therefore only make the check easier to pass.
constexpr const char* s_fontJapan1[] = {"VelmorGoStd-Medium-Sub.otf", "VelmorMinStd-Regular-Sub.otf",
                                        "VelmorGoPro-Medium.otf", "VelmorMinProVI-Regular.otf"};
constexpr const char* s_fontCNS1[] = {"KelvoMingStd-Light-Quen.otf", "KelvoMingStd-Light.otf"};
constexpr const char* s_fontGB1[] = {"KelvoSongStd-Light-Quen.otf", "KelvoSongStd-Light.otf"};
constexpr const char* s_fontKorea1[] = {"KelvoMyungjoStd-Medium-Quen.otf", "KelvoMyungjoStd-Medium.otf"};

// A row joins the script's number, its standard font, the code that CheckRequiredResources hands
// to the host for a download, and the two lists of files. A script may have one row only, as the
// search stops at the first. Since the row for Korean has 82, that is the code passed on when its
// files are missing.
constexpr CJKScript kCJKScripts[] = {
    {kJapaneseScript, KaGo_K, 83, s_cmapJapan1, s_fontJapan1},
    {kTraditionalChineseScript, MHei_K, 80, s_cmapCNS1, s_fontCNS1},
    {kSimplifiedChineseScript, STSo_K, 81, s_cmapGB1, s_fontGB1},
    {kKoreanScript, HySm_K, 82, s_cmapKorea1, s_fontKorea1},
};

}  // namespace

Atom LangFromScript(i32 script) {
  // Script 3 gives the atom for "ko", while 9 runs through the whole table and gives kNoAtom.
  for (const auto& [code, language] : kLanguages)
    if (code == script) return hostCore_AtomFromString(language);
  return kNoAtom;
}

const CJKScript* findCJKScript(i32 script) {
  const auto found = std::ranges::find(kCJKScripts, script, &CJKScript::script);
  // The end of the table is turned into null, so that callers can test the pointer. A row that is
  // found belongs to the table and must not be freed.
  return found == std::end(kCJKScripts) ? nullptr : found;
}
