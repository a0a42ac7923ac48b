// Which words count as the same, in what they say and in how they look.
#include <cstring>

#include "plugin/library/word_hash.h"
#include "tests/plugin/mdp/small_document.h"

using WordHashes = SmallDocument;

// Hashes words twice, once for their text and once for their style, and compares the results. The
// first test takes real words from a page through a word finder, which has to be destroyed after
// use. The second replaces the host's word functions, so that text and flags come from a table.
TEST_F(WordHashes, TellTextFromStyle) {
  open(
      {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
       "<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]/Contents 4 0 R/Resources<</Font<<"
       "/A<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>/B<</Type/Font/Subtype/Type1/BaseFont/"
       "ABCDEF+Helvetica>>"
       "/C<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>>>",
       streamOf("BT 20 TL 9 280 Td /A 9 Tf (word)' (other)' /B 9 Tf (word)' /C 9 Tf (word)' /A 10 Tf (word)' "
                "/A 9 Tf 1 0 0 rg (word)' ET")});
  _t_PDWordFinder* const finder =
      hostPDModel_DocCreateWordFinder(document, nullptr, nullptr, nullptr, nullptr, 2, nullptr);
  i32 count = 0;
  hostPDModel_WordFinderAcquireWordList(finder, 0, nullptr, nullptr, nullptr, &count);
  ASSERT_EQ(count, 6);
  u32 texts[6], styles[6];
  // A t means the same text as the first word, an s the same style. A subset prefix on the font
  // name leaves the style alike; another font, size or colour changes it.
  std::string same;
  for (i32 i = 0; i < count; ++i) {
    CVeraneHash::HashPDWord(finder, hostPDModel_WordFinderGetNthWord(finder, i), &texts[i], &styles[i]);
    same += {texts[i] == texts[0] ? 't' : '-', styles[i] == styles[0] ? 's' : '-', ' '};
  }
  EXPECT_EQ(same, "ts -s ts t- t- t- ");
  hostPDModel_WordFinderDestroy(finder);
}

TEST_F(WordHashes, LeaveOutHyphensAtLineEnds) {
  using Word = CVeraneHash::CPDWord;
  EXPECT_EQ(Word::HashBlob(5, "\0\0\0\1\2"), 0x22u);

  // Static, because the replacements are plain function pointers and cannot capture; they read the
  // current case from here.
  static struct Case {
    const char *text, *counted;
    u16 flags;
  } now;
  hostTest_Replace(hostPDModel_WordGetString,
                   [](_t_PDWord*, char* buffer, i32) { std::strcpy(buffer, now.text); });
  hostTest_Replace(hostPDModel_WordGetLength,
                   [](_t_PDWord*) { return static_cast<u8>(std::strlen(now.text)); });
  hostTest_Replace(hostPDModel_WordGetFlags, [](_t_PDWord*) { return now.flags; });
  for (const Case& one :
       {Case{"a-b-c", "a-b-c", 0}, {"a-b-c", "ab-c", 64}, {"abc", "abc", 64}, {"x\xADy", "x-y", 32}}) {
    now = one;
    u32 hash = 0;
    // The replacements ignore the word they are given, so null will do. With flag 64 the first
    // hyphen is left out, "a-b-c" counting as "ab-c"; with 32 a soft hyphen counts as a plain one.
    CVeraneHash::HashPDWord(static_cast<_t_WordAccess*>(nullptr), nullptr, &hash, nullptr);
    EXPECT_EQ(hash, Word::HashCharString(one.counted)) << one.text;
  }
}
