// Fonts made for texts that the standard fonts can't show: their letters are drawn after fonts installed
// here, and only they go into the document.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/forms/text_layout.h"

namespace host {

// What is to be drawn of a text, line ends included.
std::u32string lettersOf(std::u16string_view text);

// As one text needs it.
struct DrawnFont {
  CosObj dict;
  TextFont text;  // without a resource name
  std::map<char32_t, u8> codes;

  // Letters that no font had show as bullets.
  std::string encode(std::u16string_view text) const;
};

enum class DrawWhen {
  kAddsLetters,   // to those that the other font shows
  kHasAsManyToo,  // for a document that holds all its fonts
};

// Those of one document. Texts share them, as far as each gets the letters that it would have alone: a font
// grows until it is saved. Whoever keeps this must put all that is drawn into the document.
class DrawnFonts {
 public:
  explicit DrawnFonts(_t_CosDoc* document);
  ~DrawnFonts();

  _t_CosDoc* document() const { return document_; }

  // `shown` is what the font `baseFont` would show of the text. Nothing when the fonts installed here, as far
  // as they may be embedded, aren't worth it. One font holds up to 250 different letters.
  std::optional<DrawnFont> draw(std::u16string_view text, std::u16string_view shown,
                                std::string_view baseFont, DrawWhen when);

 private:
  class GrowingFont;

  _t_CosDoc* document_;
  std::vector<std::unique_ptr<GrowingFont>> fonts_;
};

}  // namespace host
