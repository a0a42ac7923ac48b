#include "plugin/library/text/word_finder.h"

namespace {

// 1 for a boundary. A row for the class of a character, a column for that of the one before it.
// clang-format off
constexpr u8 wordBreakTable[kPairedClasses][kPairedClasses] = {
    //  OP CL QU GL NS EX SY IS PR PO NU AL ID IN HY BA BB B2 ZW CM
       {1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // OP
       {1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // CL
       {1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // QU
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // GL
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // NS
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 0, 0, 0, 1, 1, 1, 1, 1},  // EX
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // SY
       {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1},  // IS
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // PR
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // PO
       {0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // NU
       {0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 1, 1, 1, 1, 1},  // AL
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 1, 1, 1, 1, 1},  // ID
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1},  // IN
       {1, 1, 1, 0, 0, 1, 1, 1, 0, 1, 0, 0, 1, 0, 0, 1, 1, 1, 1, 1},  // HY
       {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},  // BA
       {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},  // BB
       {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},  // B2
       {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},  // ZW
       {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},  // CM
};
// clang-format on

size_t placeInTable(CClass c) {
  if (IsLineEndChar(c)) c = CClass::CM;
  if (c == CClass::SH || c == CClass::SL) c = CClass::AL;
  return static_cast<size_t>(c);
}

}  // namespace

CWordFinder::CWordFinder(const _EStrRec* text, _t_PDFont* font)
    : m_owned(CStringTraverser::CreateStringTraverser(text, font)), m_traverser(m_owned.get()) {}

bool CWordFinder::isWordBoundary(i32 position) const {
  const CClass current = m_traverser->getCClass(position);
  if (current == CClass::WS || m_previous == CClass::WS) return current != m_previous;
  return wordBreakTable[placeInTable(current)][placeInTable(m_previous)];
}

void CWordFinder::getWordBreaks(miVector<i32>* breaks) {
  breaks->clear();
  if (!m_traverser) return;
  const i32 first = m_traverser->countContiguousSpaces(0);
  if (first == m_traverser->length()) return;

  m_previous = m_traverser->getCClass(first);
  i32 wordPosition = first;
  for (i32 position = first; position < m_traverser->length(); ++position) {
    const bool isBoundary = isWordBoundary(position);
    // The boundary at a comma or a full stop counts for the character before it, once.
    if (!isBoundary || !isTerminal(position)) wordPosition = position;
    if (isBoundary && (breaks->empty() || breaks->back() != wordPosition)) breaks->push_back(wordPosition);
    m_previous = m_traverser->getCClass(position);
  }
}
