// Justified Arabic has longer words, stretched by tatweels or by a glyph that the Unicode map of its font
// leaves out. These are such glyphs of a page.
#pragma once

#include <GfxFont.h>

#include <map>
#include <memory>
#include <set>

namespace host {

class ArabicStretches {
 public:
  explicit ArabicStretches(XRef* objects) : objects_(objects) {}

  // Whether the Unicode map leaves out the code. The library then takes the letter that it means in other
  // fonts.
  bool isGuessed(const GfxFont& font, CharCode code);
  // A glyph without a meaning in an Arabic word, and what stands for it.
  void addUnknown(const GfxFont& font, Unicode standIn) { fonts_[&font].unknown.insert(standIn); }
  bool contains(const GfxFont* font, Unicode character) const;

 private:
  struct Font {
    std::unique_ptr<GfxFont> map;  // without any letters but those of the Unicode map
    std::set<Unicode> unknown;
  };

  // Null for a font that is no object of its own.
  std::unique_ptr<GfxFont> readMap(const GfxFont& font) const;

  XRef* objects_;
  std::map<const GfxFont*, Font> fonts_;
};

}  // namespace host
