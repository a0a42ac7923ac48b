// The fonts that content can name by an abbreviation, such as "Helv": the fourteen that every viewer has, and
// those for Japanese, Chinese and Korean whose files lie in the host's folder "CIDFont". The folder is read
// at the first question. Names are compared exactly.
#pragma once

#include <cstddef>

#include "host/api/types.h"
#include "plugin/core/termination.h"
#include "plugin/foundation/files/path_name.h"

enum FontKind : i32 {
  kUnknownFont = 0,
  kLatinFont = 1,
  kJapaneseFont = 2,
  kTraditionalChineseFont = 3,
  kSimplifiedChineseFont = 4,
  kKoreanFont = 5,
  kSymbolFont = 12,
};

// The folder "Resource" of the installation, which holds "CIDFont"; no path when the host names none.
CQSPathName GetResourceDir();

i32 FontStoreGetNumFonts();
// An abbreviation; kNoAtom outside the table.
Atom FontStoreGetNthFontName(i32 n);

// From the abbreviation to the name in /BaseFont, and back. A name that isn't known is answered as it is.
Atom FontGetBaseName(Atom abbreviation);
Atom FontGetAbbrevName(Atom baseName);
// Also of the fonts whose files are missing.
Atom FontGetAbbrevNameEx(Atom baseName);

FontKind FontGetType(Atom abbreviation);
// "ENU", "JPN", "CHT", "CHS" or "KOR", by either name of the font; null when it isn't known.
const char* FontGetLanguage(Atom name);

// What users call the font. Null, or false, when it isn't known.
char* FontGetUIName(Atom abbreviation, char* buffer, size_t size);
bool FontGetUINameQSText(Atom abbreviation, _t_QSTextRec* text);

// One of the fourteen.
bool isBase14(Atom abbreviation);
// One of the others, whether its file is there or not.
bool isBaseCID(Atom abbreviation);
