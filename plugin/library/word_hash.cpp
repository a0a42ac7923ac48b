/*
 * Condenses a word's text into one number and its look into another. Both are built from HashBlob,
 * which packs bytes into groups of four, and HashHash, which chains each group or part to the
 * value so far. The order in which parts are chained is therefore part of the result. The two ways
 * to hash a word differ only in where they get its style runs.
 */
#include "plugin/library/word_hash.h"

#include <algorithm>

#include "plugin/compare/text/word_text.h"
#include "plugin/foundation/text/strings.h"

namespace {

using Word = CVeraneHash::CPDWord;

u32 hashOfText(_t_PDWord* word) {
  WordBuffer buffer;
  char *const text = buffer.data(), *end = text + textOfWord(word, buffer).size();
  // Only the first hyphen goes, and only if the word counts as hyphenated: "exam-ple" is then
  // hashed as "example". The rest moves forward within the buffer, which must have room for the
  // terminator behind the text.
  if (char* const hyphen = std::find(text, end, '-'); isHyphenated(word) && hyphen != end)
    end = std::copy(hyphen + 1, end, hyphen);
  *end = '\0';
  return Word::HashCharString(text);
}

u32 withStyle(u32 hash, _t_PDStyle* style) {
  _t_PDColorValueRec colour;
  hostPDModel_StyleGetColor(style, &colour);
  hash = Word::HashHash(hash, Word::HashBlob(sizeof colour, &colour));

  WordBuffer buffer;
  const std::string_view font = fontNameOf(style, buffer);
  hash = Word::HashHash(hash, Word::HashBlob(static_cast<i32>(font.size()), font.data()));

  const QSFixed size = hostPDModel_StyleGetFontSize(style);
  return Word::HashHash(hash, Word::HashBlob(sizeof size, &size));
}

// nthStyle(n) answers null behind the last run.
template <class NthStyle>
void hashWord(_t_PDWord* word, u32* textHash, u32* styleHash, NthStyle nthStyle) {
  if (textHash) *textHash = hashOfText(word);
  if (!styleHash) return;
  *styleHash = 0;
  // Each run is chained to the hash of those before it, so their order and number count. A word
  // without runs has the style hash 0.
  for (i32 n = 0; _t_PDStyle* const style = nthStyle(n); ++n) *styleHash = withStyle(*styleHash, style);
}

}  // namespace

u32 CVeraneHash::CPDWord::HashBlob(i32 count, const void* bytes) {
  u32 hash = 0;
  // The first byte of a group is its highest, whatever the byte order of the machine. A short
  // group at the end isn't padded: "abcde" gives 0x61626364 and then 0x65. No bytes give 0.
  for (i32 start = 0; start < count; start += 4) {
    u32 group = 0;
    for (i32 i = start; i < count && i - start < 4; ++i)
      group = group << 8 | static_cast<const u8*>(bytes)[i];
    hash = HashHash(hash, group);
  }
  return hash;
}

u32 CVeraneHash::CPDWord::HashHash(u32 a, u32 b) {
  // Only `a` is stepped, while `b` is XORed in as it is, so the two arguments can't change places.
  for (int i = 0; i < 5; ++i) a = HashRec::quickStep(a, 0);
  return a ^ b;
}

u32 CVeraneHash::CPDWord::HashCharString(const char* text) {
  return HashBlob(static_cast<i32>(miStrlen(text)), text);
}

void CVeraneHash::CPDWord::Hash(_t_PDWordFinder* finder, _t_PDWord* word, u32* textHash, u32* styleHash) {
  hashWord(word, textHash, styleHash, [&](i32 n) { return hostPDModel_WordGetNthStyle(finder, word, n); });
}

void CVeraneHash::CPDWord::Hash(_t_WordAccess* access, _t_PDWord* word, u32* textHash, u32* styleHash) {
  hashWord(word, textHash, styleHash,
           [&](i32 n) { return hostCoreTool_WordAccessGetNthStyle(access, word, n); });
}

void CVeraneHash::HashPDWord(_t_PDWordFinder* finder, _t_PDWord* word, u32* textHash, u32* styleHash) {
  CPDWord::Hash(finder, word, textHash, styleHash);
}

void CVeraneHash::HashPDWord(_t_WordAccess* access, _t_PDWord* word, u32* textHash, u32* styleHash) {
  CPDWord::Hash(access, word, textHash, styleHash);
}

u32 CVeraneHash::HashHash(u32 a, u32 b) { return CPDWord::HashHash(a, b); }
