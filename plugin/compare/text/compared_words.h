// The words of one document's compared pages, read once: as numbers for the matching, and with what a report
// needs to mark them.
#pragma once

#include <deque>
#include <string>
#include <unordered_map>

#include "plugin/compare/run/word_list.h"
#include "plugin/compare/text/matching/word_matching.h"
#include "plugin/foundation/geometry/quads.h"
#include "plugin/foundation/text/text.h"

// Gives each distinct string of bytes a number of its own. No hash would do: ordinary amounts collide.
class StringNumbers {
 public:
  u32 numberOf(std::string_view bytes);
  // Empty for a string that wasn't met yet.
  std::optional<u32> find(std::string_view bytes) const;
  const std::string& bytesOf(u32 number) const { return m_strings[number]; }
  // The number that the next new string gets.
  u32 next() const { return static_cast<u32>(m_strings.size()); }

 private:
  std::deque<std::string> m_strings;
  std::unordered_map<std::string_view, u32> m_numbers;
};

class ComparedWords {
 public:
  struct Wanted {
    bool styles = false, quads = false;
  };

  // Both documents of a comparison share the numbers. Without a finder it makes its own.
  ComparedWords(_t_PDDoc* document, _t_PDWordFinder* finder, StringNumbers& numbers, Wanted wanted);

  // Pages come in rising order.
  void BuildWordList(i32 page);
  // Of a page that isn't read; 0 when it can't be.
  i32 CountWords(i32 page) const;
  // When both documents are read: words that were broken get the numbers of whole ones.
  static void JoinBrokenWords(ComparedWords& a, ComparedWords& b);

  _t_PDDoc* document() const { return m_document; }
  const NumberedWords& numbered() const { return m_numbered; }
  const WordPages& pages() const { return m_numbered.pages; }
  // The first page from which words may be missing.
  std::optional<i32> incompletePage() const { return m_incompletePage; }

  // --- by running indexes ---

  const std::string& textOf(i32 word) const { return m_numbers.bytesOf(m_numbered.texts[size_t(word)]); }
  // Where it stands, on the first of its lines; null when that isn't known.
  const _t_QSFixedQuad* GetFirstQuad(i32 word) const;
  // One for each line that a word stands on.
  FixedQuadVector GetWordQuads(i32 first, i32 count = 1) const;
  _t_QSFixedRect GetChunkBoundingRect(i32 first, i32 count) const;
  // With the blanks that belong between them, and without the hyphens of line ends.
  CQSText GetWordsQSText(i32 first, i32 count) const;

 private:
  void add(_t_PDWord* word);
  void joinOverLines();
  void joinOverPages(u32 firstBroken);
  bool isFollowedInLine(i32 word) const;

  // By the numbers of their parts.
  using WholeWords = std::map<std::pair<u32, u32>, u32>;
  std::pair<u32, u32> pairBefore(i32 rest) const {
    return {m_numbered.texts[size_t(rest - 1)], m_numbered.texts[size_t(rest)]};
  }
  void findWholes(WholeWords& wholes) const;
  void dropSeparate(WholeWords& wholes) const;
  void joinWithoutHyphens(const WholeWords& wholes);

  _t_PDDoc* m_document;
  OwnWordFinder m_ownFinder;
  _t_PDWordFinder* m_finder;
  StringNumbers& m_numbers;
  const Wanted m_wanted;

  NumberedWords m_numbered;
  std::vector<std::pair<i32, std::string>> m_broken;  // with their hyphens; they have no number yet
  std::vector<i32> m_beginnings;                      // that end in a hyphen
  std::optional<i32> m_incompletePage;
  std::deque<_t_QSFixedQuad> m_quads;
  std::vector<u32> m_firstQuads{0};  // of each word, and behind the last
};
