// The host's codes for writing systems, and the files that those of East Asia need.
#pragma once

#include <span>

#include "plugin/foundation/base/atoms.h"

enum Script : i32 {
  kNoScript = -1,  // of a text; a font that has this one is symbolic
  kRomanScript = 0,
  kJapaneseScript = 1,
  kTraditionalChineseScript = 2,
  kKoreanScript = 3,
  kSimplifiedChineseScript = 25,
};

// Its language by ISO 639, such as "ja"; kNoAtom when it has none.
Atom LangFromScript(i32 script);

using FileNames = std::span<const char* const>;

struct CJKScript {
  Script script;
  CLazyAtom& standardFont;
  i32 downloadCode;  // by which the host fetches what is missing
  FileNames cmaps;   // all are needed
  FileNames fonts;   // any will do
};
// Null for any other script.
const CJKScript* findCJKScript(i32 script);
