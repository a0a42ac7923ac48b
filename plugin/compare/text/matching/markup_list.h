// What a comparison found out about the words of one document: ranges of them, each with the number of its
// block and, when it was matched, a partner of the same length in the other document's list.
#pragma once

#include <map>
#include <span>

#include "plugin/compare/text/matching/word_pages.h"

// Numbers of blocks. Those above 0 are diagonals at first, and in the end text that has moved.
enum MarkupBlock : i32 { kAddedOrDeleted = 0, kUnchangedText = -3 };

struct MarkupRange {
  i32 start = 0, length = 0;  // by running index
  i32 block = kAddedOrDeleted;
  MarkupRange* partner = nullptr;

  i32 end() const { return start + length; }
};

// As much of a range as stands on one page.
struct MarkupPiece {
  i32 start = 0, length = 0;
  i32 block = kAddedOrDeleted;
  i32 page = 0;                          // its number
  const MarkupRange* partner = nullptr;  // of the range; only its first piece has it
};

// Ranges stay where they are in memory.
class CVeraneMarkupList {
 public:
  using Ranges = std::map<i32, MarkupRange>;  // by their start

  explicit CVeraneMarkupList(const WordPages& pages) : m_pages(pages) {}
  CVeraneMarkupList(const CVeraneMarkupList&) = delete;

  // A word that has no partner. It joins the ranges of its block that end before it and begin behind it.
  void AddMarkUp(i32 word, i32 block);
  // Begins a range with this word.
  MarkupRange& AddRange(i32 word, i32 block);
  // A word that has no partner. What stands around it stays.
  void TakeOut(i32 word);
  void ChangeColor(i32 newBlock, i32 oldBlock);
  // The same when the old one is given up.
  void ConsolidateColor(i32 newBlock, i32 oldBlock);

  Ranges& ranges() { return m_ranges; }
  const Ranges& ranges() const { return m_ranges; }
  const WordPages& pages() const { return m_pages; }
  // As it was handed out, whatever became of it.
  i32 highestBlock() const { return m_highestBlock; }
  // The place in the other list of the word that this one was matched with.
  std::optional<i32> partnerOf(i32 word) const;

  // When all is found: cuts a copy of the ranges at the ends of pages.
  void LineUpWithPageBounds();
  std::span<const MarkupPiece> pieces() const { return m_pieces; }
  std::span<const MarkupPiece> piecesOn(i32 page) const;

 private:
  const WordPages& m_pages;
  Ranges m_ranges;
  std::vector<MarkupPiece> m_pieces;
  i32 m_highestBlock = 0;
};
