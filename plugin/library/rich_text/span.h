// A span is a map of a text and its formatting; a rich text is a vector of them. This is the formatting of
// one span, as runs and states both read it. What the span lacks reads as its default.
#pragma once

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/values/agg.h"

// Not the numbers of Quadding.
enum RichTextAlignment : i32 { kRichTextLeft = 0, kRichTextRight = 1, kRichTextCentre = 2 };

// Besides kNoAtom, this names no font and no stretch.
inline constexpr Atom kClearedAtom{0};

class RichTextSpan {
 public:
  static inline constinit CLazyAtom sm_textKey{kNoAtom, "text"};
  static inline constinit CLazyAtom sm_textFontKey{kNoAtom, "textFont"};
  static inline constinit CLazyAtom sm_underlineKey{kNoAtom, "underline"};
  static inline constinit CLazyAtom sm_strikeThroughKey{kNoAtom, "strikethrough"};
  static inline constinit CLazyAtom sm_superScriptKey{kNoAtom, "superscript"};
  static inline constinit CLazyAtom sm_subScriptKey{kNoAtom, "subscript"};
  static inline constinit CLazyAtom sm_textSizeKey{kNoAtom, "textSize"};
  static inline constinit CLazyAtom sm_textColorKey{kNoAtom, "textColor"};
  static inline constinit CLazyAtom sm_alignmentKey{kNoAtom, "alignment"};
  static inline constinit CLazyAtom sm_fontStyleKey{kNoAtom, "fontStyle"};
  static inline constinit CLazyAtom sm_fontWeightKey{kNoAtom, "fontWeight"};
  static inline constinit CLazyAtom sm_fontFamilyKey{kNoAtom, "fontFamily"};
  static inline constinit CLazyAtom sm_fontStretchKey{kNoAtom, "fontStretch"};
  static inline constinit CLazyAtom sm_endParagraphKey{kNoAtom, "endParagraph"};
  static inline constinit CLazyAtom sm_endLineKey{kNoAtom, "endLine"};
  static inline constinit CLazyAtom sm_endLineNumKey{kNoAtom, "endLineNum"};
  static inline constinit CLazyAtom sm_endLineIndexKey{kNoAtom, "endLineIndex"};
  static inline constinit CLazyAtom sm_changeMarker{kNoAtom, "changeMarker"};
  static inline constinit CLazyAtom sm_flowKey{kNoAtom, "flow"};
  static inline constinit CLazyAtom sm_synthItalicKey{kNoAtom, "synthItalic"};
  static inline constinit CLazyAtom sm_synthBoldKey{kNoAtom, "synthBold"};

  const CAgg& getSpan() const { return m_span; }

  bool isUnderlined() const { return flag(sm_underlineKey); }
  bool isStrikethrough() const { return flag(sm_strikeThroughKey); }
  bool isSuperscript() const { return flag(sm_superScriptKey); }
  bool isSubscript() const { return flag(sm_subScriptKey); }
  QSFixed getFontSize() const;
  // In RGB; black.
  _t_PDColorValueRec getColor() const;
  RichTextAlignment getAlignment() const;

  // The name in a font store; kNoAtom.
  Atom getFont() const { return atomOr(sm_textFontKey, kNoAtom); }
  bool namesFont() const { return getFont() != kNoAtom && getFont() != kClearedAtom; }
  // Made up, since the font isn't.
  bool isSynthBold() const { return flag(sm_synthBoldKey); }
  bool isSynthItalic() const { return flag(sm_synthItalicKey); }
  // What a font is sought by when none is named: "normal", 400, no families.
  Atom getStyle() const;
  i32 getWeight() const;
  miVector<Atom> getFontFamily() const;

  // The font's name, made-up bold and italic, tags and markers don't count. A key that is missing differs
  // from one that holds the default. Both spans lose their void entries.
  static bool compareFormatting(CAgg* a, CAgg* b);
  static bool compareText(CAgg* a, CAgg* b) { return haveSame(*a, *b, sm_textKey); }

 protected:
  RichTextSpan() { m_span.toQSAtomMap(); }
  // Gives each value the kind that its key calls for, so that equal formatting compares equal.
  explicit RichTextSpan(CAgg span);

  bool flag(Atom key) const { return m_span.has(key) && m_span[key].toQSBool(); }
  Atom atomOr(Atom key, Atom absent) const { return m_span.has(key) ? m_span[key].toQSAtom() : absent; }
  Atom stretchOr(const char* absent) const;
  bool hasFormattingOf(const RichTextSpan& other) const { return compareFormatting(&m_span, &other.m_span); }

  void storeFontSize(QSFixed size);
  void storeColor(_t_PDColorValueRec colour);
  // Nothing for a number that is no alignment.
  void storeAlignment(i32 alignment);
  void storeFontFamily(const miVector<Atom>& families);

  // Mutable because an aggregate has no way to be read without the right to convert itself.
  mutable CAgg m_span;

 private:
  static bool haveSame(CAgg& a, CAgg& b, Atom key);
};

// From 0x00RRGGBB; 0xFFFFFFFF is black.
void QSUns32ToColorValue(u32 rgb, _t_PDColorValueRec* out);

// Makes `out` UCS-2 and appends the text of each span.
void FlatTextFromRichText(CEStr& out, CAgg& spans);
