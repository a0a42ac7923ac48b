/*
 * Checks encoded strings, which hold either single bytes or two-byte units behind an FE FF mark.
 * The helpers build a narrow string from bytes or a wide one from UTF-16 units, run it through the
 * functions under test and bring the result back as a std::string. One way back shows the stored
 * bytes with their mark, the other the characters whatever the form. Many cases mix both forms or
 * use one string as source and target, since the functions have to cope with either.
 */
#include "plugin/foundation/text/estring.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

// The size is handed over explicitly, so zero bytes inside the text survive. Under kESPDFText the
// bytes themselves settle the encoding: a leading FE FF makes the string kESUCS2.
CEStr string(const std::string& bytes, ESEncoding encoding = kESPDFText) {
  CEStr made = EStrNewImpl(nullptr, kESPDFDoc);
  EStrSetBytesWithSize(made, bytes.data(), encoding, u32(bytes.size()));
  return made;
}
// The length counts bytes, hence two for each unit.
CEStr wide(const std::u16string& units) {
  return EStrNewFromQSUns16WithLen(units.data(), u32(units.size() * 2));
}

std::string bytes(const _EStrRec* s) { return s ? std::string(EStrGetContent(s)) : "none"; }
std::string utf8(const _EStrRec* s) {
  i32 length;
  const HostBlock<char> text = QSTextFromEStr(s).getStringCopy(&length, CQSText::kUnicode, kTextUtf8);
  return {text.get(), size_t(length)};
}
std::vector<std::string> list(const miVector<CEStr>& strings) {
  std::vector<std::string> all;
  for (const CEStr& s : strings) all.push_back(bytes(s));
  return all;
}

}  // namespace

TEST(EncodedStrings, TellTheirEncodingAndLanguage) {
  // Language and country are two letters packed high byte first: "en" is 0x656E, "US" 0x5553. They
  // come from the text between escapes, which is then missing from the kept bytes. Literals are
  // split after \x1B because the hex escape would otherwise swallow the "e" that follows.
  const struct {
    std::string given;
    // Asking for kESUCS2 doesn't make it so: "ab" has no mark and stays kESPDFDoc, while an empty
    // string does become a bare mark.
    ESEncoding asked, encoding;
    std::string kept;
    u16 language, country;
  } cases[] = {
      {"a\0b"s, kESPDFText, kESPDFDoc, "a\0b"s, 0, 0},
      {"ab", kESUCS2, kESPDFDoc, "ab", 0, 0},
      {"\xFE\xFF\0a"s, kESPDFText, kESUCS2, "\xFE\xFF\0a"s, 0, 0},
      {"\xFE\xFF\0a\0"s, kESPDFText, kESUCS2, "\xFE\xFF\0a"s, 0, 0},
      {"\xFE\xFF\0\x1B"
       "en\0\x1B\0A"s,
       kESPDFText, kESUCS2, "\xFE\xFF\0A"s, 0x656E, 0},
      {"\xFE\xFF\0\x1B"
       "enUS\0A"s,
       kESPDFText, kESUCS2, "\xFE\xFF\0A"s, 0x656E, 0x5553},
      {"\xFE\xFF\0\x1B"
       "en"s,
       kESPDFText, kESUCS2, "\xFE\xFF", 0x656E, 0},
      {"", kESUCS2, kESUCS2, "\xFE\xFF", 0, 0},
      {"", kESPDFText, kESPDFDoc, "", 0, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(testing::PrintToString(test.given));
    const CEStr s = string(test.given, test.asked);
    EXPECT_EQ(EStrGetEncoding(s), test.encoding);
    EXPECT_EQ(bytes(s), test.kept);
    EXPECT_EQ(EStrGetLanguage(s), test.language);
    EXPECT_EQ(EStrGetCountry(s), test.country);
  }
}

TEST(EncodedStrings, GrowWithoutLosingBytes) {
  CEStr s = string("a\0b"s);
  // Appending the string to itself doubles it, so ten rounds take 3 bytes to 3 * 1024 = 3072.
  // Source and target are the same string, so its old content must outlast the growth.
  for (int i = 0; i < 10; ++i) EStrCatEStr(s, {s, nullptr});
  EXPECT_EQ(EStrGetLen(s), 3u << 10);
  EXPECT_EQ(bytes(s).substr((3 << 10) - 6), "a\0ba\0b"s);
  CEStr copy;
  // The copy needs content of its own: the append below may change its hash but not that of s.
  copy = static_cast<const _EStrRec*>(s);
  EXPECT_EQ(EStrHash(copy), EStrHash(s));
  EStrCatChar(copy, '!');
  EXPECT_NE(EStrHash(copy), EStrHash(s));
  EStrTrunc(copy, 2);
  EXPECT_EQ(bytes(copy), "a\0"s);
  EXPECT_LE(copy->capacity, 128u) << "gives room back";

  CEStr title = wide(u"東");
  // The literal's own zero byte follows the written one, which completes the two-byte terminator.
  EStrCat(title, "\xFE\xFF\x4E\xAC\0");
  EStrPrepend(title, "in ");
  EXPECT_EQ(utf8(title), "in 東京");
  EXPECT_THROW(EStrCheckImpl(title, -1), HostError);
}

TEST(EncodedStrings, ChangeByCharacter) {
  // One function runs on both forms, so positions count characters and not bytes. Values past the
  // end are tolerated: cutting 9 from the front empties the string, inserting at 9 appends, and a
  // length of 65535 takes the rest.
  const struct {
    const char* name;
    void (*change)(_EStrRec*);
    const char* after;  // of "ABCA", in both forms
  } cases[] = {
      {"cut", [](_EStrRec* s) { EStrTrunc(s, 2); }, "AB"},
      {"cut at", [](_EStrRec* s) { EStrCharTrunc(s, 3); }, "ABC"},
      {"cut front", [](_EStrRec* s) { EStrTruncFront(s, 1); }, "BCA"},
      {"cut all", [](_EStrRec* s) { EStrTruncFront(s, 9); }, ""},
      {"remove", [](_EStrRec* s) { EStrRemoveCharAt(s, 1); }, "ACA"},
      {"remove each", [](_EStrRec* s) { EStrStripChar(s, 'A'); }, "BC"},
      {"insert", [](_EStrRec* s) { EStrInsertChar(s, 'x', 3); }, "ABCxA"},
      {"insert behind", [](_EStrRec* s) { EStrInsertChar(s, 'x', 9); }, "ABCAx"},
      {"exchange", [](_EStrRec* s) { EStrReplaceChar(s, 'x', 1); }, "AxCA"},
      {"replace", [](_EStrRec* s) { EStrReplace(s, string("A"), wide(u"BB")); }, "BBBCBB"},
      {"replace nothing", [](_EStrRec* s) { EStrReplace(s, string(""), string("x")); }, "ABCA"},
      {"replace part", [](_EStrRec* s) { EStrReplaceByIndex(s, string("x"), 1, 3); }, "AxA"},
      {"strip", [](_EStrRec* s) { EStrCat(s, nullptr), EStrInsertChar(s, ' ', 0), EStrStrip(s); }, "ABCA"},
      {"strip all", [](_EStrRec* s) { EStrInsertChar(s, '\t', 2), EStrStripAll(s); }, "ABCA"},
      {"part", [](_EStrRec* s) { EStrSubstr(s, s, 1, 2); }, "BC"},
      {"rest", [](_EStrRec* s) { EStrSubstr(s, s, 2, 65535); }, "CA"},
  };
  for (const auto& test : cases) {
    CEStr narrow = string("ABCA"), units = wide(u"ABCA");
    test.change(narrow);
    test.change(units);
    EXPECT_EQ(bytes(narrow), test.after) << test.name;
    // The expected text is converted first, so that it carries the mark a wide result keeps.
    EXPECT_EQ(bytes(units), bytes(EStrCopySetEncodingImpl(string(test.after), kESUCS2))) << test.name;
  }
}

TEST(EncodedStrings, AreSearched) {
  EXPECT_EQ(EStrFindStr(string("aaab"), wide(u"aab")), 1);
  // The bytes are 01 61 61 01 00 61. The pair 61 61 does occur in them, but across two characters,
  // so it's no match.
  EXPECT_EQ(EStrFindStr(wide(u"\u0161\u6101a"), wide(u"\u6161")), -1) << "only whole characters";
  EXPECT_EQ(EStrFindStr(string("xa"), string("ab")), -1);
  EXPECT_EQ(EStrIndexOf(string("caf\xE9"), 0xE9), 3);
  // A narrow character comes back sign-extended, E9 as 0xFFE9, although the search above finds it
  // as 0xE9.
  EXPECT_EQ(EStrCharAt(string("\xE9"), 0), 0xFFE9);
  // With false the search runs backwards from the end, or from the given start, which may lie
  // behind the string.
  EXPECT_EQ(EStrIndexOf(wide(u"a.b.c"), '.', false), 3);
  EXPECT_EQ(EStrIndexOfStartAt(string("a.b."), '.', 9, false), 3);
  EXPECT_EQ(bytes(EStrrStr(string("a.b.c"), string("."))), ".c");

  const CEStr line = string("x<b>bold</b>y"), out = string("");
  // The result is the index behind the closing tag: "</b>" takes up 8 to 11, so reading goes on at
  // 12. Without tags the rest is taken, and a missing opening tag gives -1.
  EXPECT_EQ(EStrSnarf(line, string("<b>"), string("</b>"), 0, out), 12);
  EXPECT_EQ(bytes(out), "bold");
  EXPECT_EQ(EStrSnarf(line, nullptr, nullptr, 12, out), 13);
  EXPECT_EQ(bytes(out), "y");
  EXPECT_EQ(EStrSnarf(line, string("<i>"), nullptr, 0, out), -1);
}

TEST(EncodedStrings, AreSplit) {
  using List = std::vector<std::string>;
  const CEStr comma = string(","), commaSpace = string(", ");
  // EStrSplitNum gives exactly the number asked for: it pads with empty strings, or leaves the
  // remainder unsplit in the last piece. EStrSplit below keeps an empty first piece but drops an
  // empty last one.
  EXPECT_EQ(list(EStrSplitNum(string("a,b"), comma, 3)), (List{"a", "b", ""}));
  EXPECT_EQ(list(EStrSplitNum(string("a,b,c"), comma, 2)), (List{"a", "b,c"}));
  EXPECT_EQ(list(EStrSplit(string(",a,"), comma)), (List{"", "a"}));
  EXPECT_EQ(list(EStrSplit(string("a, b,c"), commaSpace)), (List{"a", "b", "c"}));
  EXPECT_EQ(list(EStrSplitKeep(string("a,b;,c"), string(",;"))), (List{"a,", "b;", ",", "c"}));
  std::string many;
  // 40000 pieces are more than a signed 16-bit count could hold.
  for (int i = 0; i < 40000; ++i) many += "x,";
  EXPECT_EQ(EStrSplit(string(many), comma).size(), 40000u);
}

TEST(EncodedStrings, AreOrdered) {
  EXPECT_EQ(EStrCmp(string("caf\xE9"), wide(u"café")), 0);
  EXPECT_EQ(EStrCmp(string("a\0b"s), string("a\0c"s)), -1);
  // Whole units are compared. By their low bytes alone, 00 against FF, the order would be
  // reversed.
  EXPECT_EQ(EStrCmp(wide(u"\u0100"), wide(u"\u00FF")), 1);
  EXPECT_EQ(EStrICmp(string("STRASSE"), wide(u"strasse")), 0);
  EXPECT_NE(EStrCmpStrict(string("a"), wide(u"a")), 0);

  miMap<CEStr, int, CEStrLessNumbersFirst> keys;
  // "09" equals "9" as a number, so it finds the key already there and adds none. The long number
  // exceeds 64 bits and must still sort behind 10.
  for (const char* key : {"b", "10", "9", "a", "", "99999999999999999999", "09"}) keys[string(key)] = 1;
  keys[wide(u"0")] = 1;
  keys[CEStr()] = 1;
  std::string order;
  for (const auto& [key, one] : keys) order += bytes(key) + ' ';
  // Null comes first, then numbers by value, then other text. The empty key shows as a second
  // blank, and the wide "0" sorts as text. An octal escape ends after three digits, so \0000 is a
  // zero byte and the digit 0.
  EXPECT_EQ(order, "none 9 10 99999999999999999999  a b \xFE\xFF\0000 "s);
  const CEStr ten = string("10");
  EXPECT_EQ(keys.count(static_cast<const _EStrRec*>(ten)), 1u);
}

TEST(EncodedStrings, BecomeReferences) {
  // The last character before the ampersand is a surrogate pair, which must become the single
  // reference 128578 and not two halves.
  CEStr s = wide(u"a<\u00E9/\u4E2D\U0001F642&");
  EStrIffyCharsToCharEntities(s);
  EXPECT_EQ(bytes(s), "a&lt;&#233;&#47;&#20013;&#128578;&amp;");
}

TEST(EncodedStrings, AreEmptyForAnEmptyPieceOfABuffer) {
  // A length of 0 means no text at all; it must not fall back to reading up to the terminator.
  EXPECT_EQ(bytes(EStrNewFromQSUns16WithLen(u"rest", 0)), "\xFE\xFF");
  EXPECT_EQ(utf8(EStrNewFromQSUns16(u"rest")), "rest");
}

TEST(EncodedStrings, OfTwoBytesAreReplacedInByUnits) {
  const auto twoByte = [](const std::string& units) { return string("\xFE\xFF" + units, kESTwoByte); };
  // The units are ab, ba, ab. "bb" occurs only across the first two, so nothing is replaced; "ab"
  // is found in the first and third.
  const CEStr s = twoByte("abbaab");
  EStrReplace(s, twoByte("bb"), twoByte("no"));
  EStrReplace(s, twoByte("ab"), twoByte("xy"));
  EXPECT_EQ(bytes(s), "\xFE\xFFxybaxy");
}

TEST(EncodedStrings, AreJoinedWithoutLoss) {
  CEStr all, german = string("caf\xE9");
  german->language = 0x6465;
  // Null added to null stays null. The first real string then passes on its encoding and language.
  all += CEStr();
  EXPECT_FALSE(all);
  all += german;
  EXPECT_TRUE(all->encoding == kESPDFDoc && all->language == 0x6465);
  all += wide(u"\u4E2D");
  // Through the reference the string is appended to itself, doubling "café中" before the last
  // "café" follows.
  const CEStr& same = all;
  all += same;
  all += german;
  EXPECT_EQ(utf8(all), "café中café中café");
  // Joining a narrow string to a wide one must not convert the operand itself.
  EXPECT_EQ(german->encoding, kESPDFDoc);
}
