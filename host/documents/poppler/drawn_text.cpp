#include "host/documents/poppler/drawn_text.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "host/documents/scripts.h"
#include "host/values/characters.h"
#include "host/values/encodings.h"

namespace host {

static bool hasNoWidth(const DrawnText::Glyph& glyph) { return glyph.dx == 0 && glyph.dy == 0; }

void DrawnText::add(const GfxState* state, const Glyph& glyph, std::span<const Unicode> letters) {
  if (passage_) {
    Glyph& extent = passage_->extent;
    if (extent.bytes == 0) extent = {glyph.x, glyph.y};
    extent.bytes += glyph.bytes;
    if (hasNoWidth(glyph)) return;
    extent.dx = glyph.x + glyph.dx - extent.x;
    extent.dy = glyph.y + glyph.dy - extent.y;
  } else if (hasNoWidth(glyph) && !letters.empty() && std::ranges::all_of(letters, isVowelSign)) {
    if (signs_.empty()) firstSign_ = glyph;
    signs_.insert(signs_.end(), letters.begin(), letters.end());
  } else if (!signs_.empty() && !letters.empty() && !isLeftOfLast(glyph) &&
             (isLeftward(letters.front()) || letters.front() >= kFirstUnknown)) {
    signs_.insert(signs_.end(), letters.begin(), letters.end());
    give(state, glyph, std::exchange(signs_, {}));
  } else {
    addRest(state);
    give(state, glyph, letters);
  }
}

void DrawnText::addRest(const GfxState* state) {
  if (!signs_.empty()) give(state, firstSign_, std::exchange(signs_, {}));
}

void DrawnText::beginPassage(const std::string& text) {
  passage_.emplace();
  const PdfText read = readPdfString(text);
  for (std::u16string_view rest = read.units; !rest.empty();)
    passage_->letters.push_back(takeCharacter(rest));
}

void DrawnText::endPassage(const GfxState* state) {
  const std::optional<Passage> passage = std::exchange(passage_, std::nullopt);
  if (passage && passage->extent.bytes > 0) add(state, passage->extent, passage->letters);
}

// LuaTeX draws letters as they are read, each before its signs.
bool DrawnText::isLeftOfLast(const Glyph& glyph) const {
  return std::hypot(glyph.x + glyph.dx - last_.x, glyph.y + glyph.dy - last_.y) <
         std::hypot(glyph.dx, glyph.dy);
}

void DrawnText::give(const GfxState* state, const Glyph& glyph, std::span<const Unicode> letters) {
  last_ = glyph;
  page_.addChar(state, glyph.x, glyph.y, glyph.dx, glyph.dy, glyph.code, glyph.bytes, letters.data(),
                static_cast<int>(letters.size()));
}

}  // namespace host
