// The font in which one text of a widget is set. It stands in the appearance's own resources; those of the
// form are only read.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "host/forms/drawn_font.h"
#include "host/values/encodings.h"

namespace host {

// What is to be drawn of a text, in the codes of a font with this encoding. What that lacks shows as bullets.
std::string encodeLetters(std::u16string_view text, Encoding encoding);

struct FormFont {
  TextFont text;
  Encoding encoding = Encoding::WinAnsi;
  std::optional<DrawnFont> drawn;  // with codes of its own
  CosObj resources;
  bool hasAllLetters = true;  // else some show as bullets

  std::string encode(std::u16string_view shown) const;
};

// Owes nothing to the document: a new one of the fonts that every viewer has, or a font drawn after it when
// it lacks letters of the text.
FormFont newFont(DrawnFonts& fonts, std::string_view standardName, std::u16string_view shown);

// The form's font of this name when it shows the text as it is, else a new one.
FormFont formFont(DrawnFonts& fonts, Atom name, std::u16string_view shown);

}  // namespace host
