// How much room a text takes in a dialog. There is one font, whose characters are narrow or wide.
#pragma once

#include <string_view>

#include "host/api/types.h"

namespace host::dialogs {

inline constexpr i32 kWidestCharacter = 14;
inline constexpr i32 kLineHeight = 16;

// Of its widest line.
i32 textWidth(std::u16string_view text);
// Lines wrap at spaces, and a word that is too long wherever it must. 0 for an empty text.
i32 textHeight(std::u16string_view text, i32 width);
// Its first units, but never the half of a surrogate pair.
std::u16string_view cutText(std::u16string_view text, size_t units);

}  // namespace host::dialogs
