// Where the words of a text begin and end, as a caret that moves by words stops.
#pragma once

#include "plugin/library/text/string_traverser.h"

class CWordFinder : public CmiAlloc {
 public:
  // No string has no words.
  CWordFinder(const _EStrRec* text, _t_PDFont* font);
  // The traverser stays the caller's, and must outlive the finder.
  explicit CWordFinder(const CStringTraverser* traverser) : m_traverser(traverser) {}

  // Replaces the breaks by the indexes of the boundaries; spaces in front have none.
  void getWordBreaks(miVector<i32>* breaks);
  // Whether the character is a comma, a full stop, a colon or a semicolon.
  bool isTerminal(i32 position) const { return m_traverser->getCClass(position) == CClass::IS; }
  // Whether one lies between the character that getWordBreaks saw last and this one.
  bool isWordBoundary(i32 position) const;

 private:
  std::unique_ptr<CStringTraverser> m_owned;
  const CStringTraverser* m_traverser = nullptr;
  CClass m_previous = CClass::WS;
};

inline void EStrGetWordBreaks(const _EStrRec* text, _t_PDFont* font, miVector<i32>* breaks) {
  CWordFinder(text, font).getWordBreaks(breaks);
}
