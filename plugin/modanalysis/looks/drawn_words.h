// Whether the stored appearance of a field shows what viewers would write there themselves. It is read as
// narrowly as programs write it: in a font that every reader has, line below line, with no mark beside the
// words.
#pragma once

#include "plugin/foundation/text/text.h"

namespace modanalysis {

// What may be drawn below them, over what the page has there.
enum class Ground : u8 { kNone, kLight };

// Whether this stream draws the words legibly inside the rectangle of its widget, and nothing else. False for
// what can't be told.
bool writesOnly(CosObj appearance, CosObj widget, const CQSText& words, Ground ground);

}  // namespace modanalysis
