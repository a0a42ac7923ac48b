// The text of a page on its way to the library, glyph by glyph. What a marked passage says of itself takes
// the place of its glyphs. The vowel signs of Arabic and Hebrew, which are drawn before their letter and
// without width, often higher or lower, go with it: the library would end the word there, and the line.
#pragma once

#include <TextOutputDev.h>

#include <optional>
#include <span>
#include <vector>

namespace host {

// From here on, for private use, characters stand for glyphs of which nobody knows what they mean. Some only
// stretch an Arabic word.
constexpr Unicode kFirstUnknown = 0xF0000;

class DrawnText {
 public:
  struct Glyph {
    double x = 0, y = 0, dx = 0, dy = 0;
    CharCode code = 0;
    int bytes = 0;
  };

  explicit DrawnText(TextPage& page) : page_(page) {}

  void add(const GfxState* state, const Glyph& glyph, std::span<const Unicode> letters);
  // Signs that no letter follows.
  void addRest(const GfxState* state);

  void beginPassage(const std::string& text);
  void endPassage(const GfxState* state);
  bool isInPassage() const { return passage_.has_value(); }

 private:
  struct Passage {
    std::vector<Unicode> letters;
    Glyph extent;
  };

  bool isLeftOfLast(const Glyph& glyph) const;
  void give(const GfxState* state, const Glyph& glyph, std::span<const Unicode> letters);

  TextPage& page_;
  std::optional<Passage> passage_;
  std::vector<Unicode> signs_;  // whose letter is still to come
  Glyph firstSign_, last_;
};

}  // namespace host
