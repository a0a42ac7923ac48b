// Walks a text of its own, knows the class and the width of each character, and wraps the text into lines.
//
// A position is the index of a UTF-16 unit: -1 is the place before the text, its length the place behind it,
// and nothing is read at either. Widths are in em, so a width in points is first divided by the font size;
// their sums stop at the limit of a fixed number.
#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>

#include "host/api/pdmodel.h"
#include "plugin/library/text/character_classes.h"
#include "plugin/library/text/encoding_converter.h"

// Follows a wrap line by line. A line reaches from its start up to its end, which belongs to the next.
class WrapMonitor : public CmiAlloc {
 public:
  virtual ~WrapMonitor() = default;

  // For the caller of a wrap that begins further down.
  virtual void setStartLine(i32 /*lineIndex*/) {}
  // False ends the wrap without this line. setLineEnd follows in any case.
  virtual bool notifyLineWrap(i32 /*lineStart*/, i32 /*lineEnd*/, i32 /*lineIndex*/) { return true; }
  virtual void setLineEnd(i32 /*lineStart*/, i32 /*lineEnd*/, i32 /*lineIndex*/) {}
  // Not when the monitor ended the wrap.
  virtual void notifyWrapEnd(i32 /*lineCount*/) {}
  // When it ended the wrap at this line, and text remains: that begins at the position.
  virtual void synchronizeLineEnds(i32 /*position*/, i32 /*lineIndex*/) {}
};

class CStringTraverser : public CmiAlloc {
 public:
  // Each with the spaces and break characters that end it.
  using Lines = miVector<std::u16string>;
  static constexpr i32 kBeforeText = -1;

  // Over a copy of the text, in any encoding; null for no string. Without a font, or one whose widths the
  // host can't tell, every character is 1 em wide.
  static std::unique_ptr<CStringTraverser> CreateStringTraverser(const _EStrRec* text, _t_PDFont* font);
  CStringTraverser() = default;
  virtual ~CStringTraverser() = default;

  std::u16string_view text() const { return m_text; }
  i32 length() const { return static_cast<i32>(m_text.size()); }

  // --- walking, never further than just outside the text ---

  i32 advance(i32 position) const { return std::min(position, length() - 1) + 1; }
  // From before the text means from its start.
  i32 advanceN(i32 position, i32 count) const;
  i32 backup(i32 position) const { return std::max(position, 0) - 1; }
  // Behind the character that begins there, which may be a surrogate pair.
  i32 endOfCharacter(i32 position) const { return position + (splitsPair(position + 1) ? 2 : 1); }

  // --- the character at a position inside the text ---

  CClass getCClass(i32 position) const;
  virtual QSFixed getWidth(i32 position);
  // Whether a line must end behind it: here only behind a carriage return.
  virtual bool isLineBreak(i32 position) { return getCClass(position) == CClass::CR; }
  // Told that a line ends behind it.
  virtual void setLineBreak(i32 /*position*/) {}

  // --- breaks ---

  // The gap behind a character, widened over the spaces on both sides.
  struct Gap {
    i32 before = 0, after = 0;  // the characters around it
    bool isBreak = false;
  };
  // Looks only at what lies between the bounds. Where that is nothing but spaces on one side, a line may end
  // behind a space.
  Gap canBreak(i32 lower, i32 upper, i32 position) const;
  // Searches backward from the gap behind the position. Answers where the spaces of the break begin, or its
  // next character when it has none; the lower bound without a break.
  i32 findFirstBreak(i32 lower, i32 position) const;
  // Searches forward. Answers the character behind the break and its spaces; the upper bound without one.
  i32 findFirstBreakReverse(i32 upper, i32 position) const;

  // --- wrapping: each answers the number of lines, of which an empty text has one ---

  // Appends to the lines. They and the monitor may be null; maxLines 0 is no limit. A line may be exactly as
  // wide as the width, and has one character at least.
  i32 wrapWithPtr(Lines* lines, QSFixed width, i32 startIndex, i32 maxLines, WrapMonitor* monitor);
  i32 wrap(Lines& lines, QSFixed width, i32 maxLines, WrapMonitor* monitor) {
    return wrapWithPtr(&lines, width, 0, maxLines, monitor);
  }
  i32 wrapFromIndex(Lines* lines, QSFixed width, i32 startIndex, i32 maxLines, WrapMonitor* monitor) {
    return wrapWithPtr(lines, width, startIndex, maxLines, monitor);
  }
  i32 countLines(QSFixed width, i32 maxLines) { return wrapWithPtr(nullptr, width, 0, maxLines, nullptr); }

  // --- measuring; without `includeTrailing` spaces and control characters at the end don't count ---

  QSFixed measureToEnd(i32 startIndex, bool includeTrailing);
  QSFixed measure(bool includeTrailing) { return measureToEnd(0, includeTrailing); }
  // Where a character begins; line feeds take no room. charWidth, which may be null, gets its width, or 0
  // outside the text.
  QSFixed offsetFromIndex(i32 index, QSFixed* charWidth, bool includeTrailing);
  // The character whose left edge is nearest, and the offset becomes that edge. Behind the middle of the last
  // one it is the length, and nothing is stored. charWidth may be null.
  i32 indexFromOffset(QSFixed* offset, QSFixed* charWidth);
  // The character at the index included.
  i32 countContiguousSpaces(i32 index) const { return countSpaces(index, 1); }
  i32 countContiguousSpacesReverse(i32 index) const { return countSpaces(index, -1); }

 protected:
  // In machine order.
  void setText(std::u16string units) { m_text = std::move(units); }

 private:
  struct ReleaseWidths {
    void operator()(_t_PDWidth* widths) const { widths->release(); }
  };

  bool isInside(i32 position) const { return position >= 0 && position < length(); }
  i32 countSpaces(i32 index, i32 step) const;
  i32 findLineEnd(i32 lineStart, QSFixed width);
  i32 endOfFullLine(i32 lineStart, i32 overflow);
  bool endsText(i32 position) const;
  bool splitsPair(i32 position) const;

  std::u16string m_text;
  std::unique_ptr<_t_PDWidth, ReleaseWidths> m_widths;
  CFontEncodingConverter m_converter;
};

// The characters of a string in any encoding, as UTF-16 in machine order, and a new UCS-2 string of such.
std::u16string EStrGetUnits(const _EStrRec* s);
CEStr EStrNewFromUnits(std::u16string_view units);
