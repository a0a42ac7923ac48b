// The fonts installed on this system, as fontconfig lists them.
#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <memory>
#include <string>

#include "host/api/fonts.h"
#include "host/forms/counted.h"

namespace host {

enum class FontFormat { kTrueType, kType1, kCff };

struct CloseFace {
  void operator()(FT_Face face) const { FT_Done_Face(face); }
};
using OwnedFace = std::unique_ptr<FT_FaceRec_, CloseFace>;

}  // namespace host

struct _t_PDSysFont : host::CountedObject {
  std::string path;
  int index = 0;  // in a file with several fonts
  bool isCollection = false;
  host::FontFormat format = host::FontFormat::kTrueType;
  std::string fullName, family, psName;  // UTF-8
  bool isSymbolic = false, isItalic = false, isMonospaced = false;
  int weight = 400;  // 100 to 900
  const char* stretch = "Normal";
};

namespace host {

// The file opened for reading; null when that fails.
OwnedFace openFace(const _t_PDSysFont& font);
OwnedFace openFace(const char* path, int index);
// The same for a font that a document brings. The bytes outlive the face.
OwnedFace openFaceInMemory(std::string_view program);

// What only the font file itself tells is read at the first need and kept.
const PDSysFontAttrs& attributesOf(const _t_PDSysFont& font);

// Fonts may have any weight, but PDF files and style sheets know only 100, 200 … 900: the nearest of these.
int knownWeight(double weight);

// The script code of a character collection such as "Japan1"; 0 for any other.
i32 scriptOfOrdering(Atom ordering);
OSFontProperties propertiesOf(const _t_PDSysFont& font);

// The font with this full or PostScript name; null when there is none.
_t_PDSysFont* findSystemFont(std::string_view name);

}  // namespace host
