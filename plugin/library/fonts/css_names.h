// The words by which CSS describes fonts, as atoms.
#pragma once

#include "plugin/foundation/base/atoms.h"

namespace css {

LAZY_ATOM(normal, "normal")
LAZY_ATOM(italic, "italic")

LAZY_ATOM(serif, "serif")
LAZY_ATOM(sansSerif, "sans-serif")
LAZY_ATOM(cursive, "cursive")
LAZY_ATOM(monospace, "monospace")
LAZY_ATOM(fantasy, "fantasy")

// Keys of a description, and of a span of rich text.
LAZY_ATOM(fontWeight, "fontWeight")
LAZY_ATOM(fontStyle, "fontStyle")
LAZY_ATOM(fontStretch, "fontStretch")
LAZY_ATOM(fontFamily, "fontFamily")

inline constexpr i32 kRegular = 400, kBold = 700;

// Descriptions have two atoms for "none".
inline bool isNamed(Atom atom) { return atom != Atom{} && atom != kNoAtom; }

}  // namespace css
