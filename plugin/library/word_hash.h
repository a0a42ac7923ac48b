// Hashes of 32 bits for the words of a page: one of what a word says, one of how it looks. Different words
// can have the same ones. Nothing here takes memory, since it is done for every word of a document.
#pragma once

#include "plugin/mdp/digest/object_digest.h"

struct CVeraneHash::CPDWord {
  static u32 HashBlob(i32 count, const void* bytes);
  static u32 HashHash(u32 a, u32 b);
  static u32 HashCharString(const char* text);
  static u32 HashUCSString(const char* bytes, i32 count) { return HashBlob(count, bytes); }

  // The text counts without a hyphen at a line end; the style is colour, font and size of each run, the font
  // without the prefix of a subset. Either result may be null.
  static void Hash(_t_PDWordFinder* finder, _t_PDWord* word, u32* textHash, u32* styleHash);
  static void Hash(_t_WordAccess* access, _t_PDWord* word, u32* textHash, u32* styleHash);
};
