// Hashes of 32 bits for the words of a page: one of what a word says, one of how it looks. Different words
// can have the same ones. Nothing here takes memory, since it is done for every word of a document.
#pragma once

#include <array>
#include <string_view>

#include "plugin/mdp/digest/object_digest.h"

struct CVeraneHash::CPDWord {
  static u32 HashBlob(i32 count, const void* bytes);
  static u32 HashHash(u32 a, u32 b);
  static u32 HashCharString(const char* text);
  static u32 HashUCSString(const char* bytes, i32 count) { return HashBlob(count, bytes); }

  // What the hashes are made of, for those who can't afford a collision. Both answer from the buffer.
  using Buffer = std::array<char, 258>;
  static std::string_view Spelling(_t_PDWord* word, Buffer& buffer);
  // The same with the hyphen at a line end.
  static std::string_view Text(_t_PDWord* word, Buffer& buffer);
  static bool IsHyphenated(_t_PDWord* word);
  static std::string_view FontName(_t_PDStyle* style, Buffer& buffer);

  // The text counts without a hyphen at a line end; the style is colour, font and size of each run, the font
  // without the prefix of a subset. Either result may be null.
  static void Hash(_t_PDWordFinder* finder, _t_PDWord* word, u32* textHash, u32* styleHash);
  static void Hash(_t_WordAccess* access, _t_PDWord* word, u32* textHash, u32* styleHash);
};
