/*
 * Checks how bytes become characters and return to bytes, from the encoding tables up to the text
 * objects. The Encodings tests call host::decode, encode and fits directly. The PdfStrings tests
 * send byte strings through readPdfString and through the exported text functions, then write them
 * back. The Texts tests work on handles that the Text wrapper frees. Where a table of cases leaves
 * the written value out, writing has to give back the bytes that were read.
 */
#include <optional>
#include <set>

#include "host/api/scriptinterface.h"
#include "host/values/encodings.h"
#include "tests/host/values/values.h"

using namespace std::string_view_literals;
using host::Encoding;

TEST(Encodings, ReadAndWrite) {
  struct Case {
    Encoding encoding;
    std::string_view bytes;
    std::u16string_view characters;
    bool exact;                                    // reading
    std::optional<std::string_view> written = {};  // absent: the same bytes
  };
  // Literals with a zero byte inside need the sv suffix, since a plain char pointer would end at
  // the first zero. Broken UTF-8 gives one U+FFFD for a beginning that could have been completed:
  // E2 82 before z makes one. F4 90 can't begin a character, so its two bytes make two.
  const Case cases[] = {
      {Encoding::Utf8, "a\0\xC3\xA4\xE2\x82\xAC\xF0\x9F\x99\x82"sv, u"a\0ä€🙂"sv, true},
      // Cut inside a character, overlong, half a pair, beyond the last character, a stray byte.
      {Encoding::Utf8, "a\xE2\x82", u"a\uFFFD", false, "a\xEF\xBF\xBD"},
      {Encoding::Utf8, "\xE2\x82z", u"\uFFFDz", false, "\xEF\xBF\xBDz"},
      {Encoding::Utf8, "\xC0\xAF", u"\uFFFD\uFFFD", false, "\xEF\xBF\xBD\xEF\xBF\xBD"},
      {Encoding::Utf8, "\xF4\x90z", u"\uFFFD\uFFFDz", false, "\xEF\xBF\xBD\xEF\xBF\xBDz"},
      {Encoding::Utf16BE, "\0a\xD8\x3D\xDE\x42"sv, u"a🙂", true},
      {Encoding::Utf16BE, "\xD8\x3D\0a\xDE\x42\0"sv, u"\uFFFDa\uFFFD\uFFFD", false,
       "\xFF\xFD\0a\xFF\xFD\xFF\xFD"sv},
      {Encoding::WinAnsi, "\x80\x93\x94\x95\xE4", u"€“”•ä", true},
      {Encoding::WinAnsi, "\x81", u"•", false, "\x95"},
      {Encoding::PdfDoc, "\xA0\x8D\x80\x1F\xE4", u"€“•\u02DCä", true},
      {Encoding::ShiftJis, "a\\~\x93\xFA\xB1\x87\x40", u"a\\~日\uFF71①", true},
      // A lead byte without its second one takes no ASCII character along.
      {Encoding::ShiftJis, "\x93\x0A\x93", u"\uFFFD\n\uFFFD", false, "?\n?"},
  };
  for (const Case& test : cases) {
    // Names the row by its bytes when a check fails, because the rows share the assertions below.
    SCOPED_TRACE(testing::PrintToString(test.bytes));
    // Starts as false, so a row that expects true also shows that decode sets it.
    bool exact = false;
    const std::u16string read = host::decode(test.bytes, test.encoding, &exact);
    EXPECT_EQ(read, test.characters);
    EXPECT_EQ(exact, test.exact);
    // Encodes what was read, not the table's characters. A replacement therefore comes back in its
    // encoded form: 0x81 in WinAnsi is read as a bullet and written as 0x95.
    EXPECT_EQ(host::encode(read, test.encoding), test.written.value_or(test.bytes));
  }
}

// The substitute depends on the encoding: 0x80 and 0x95 are the bullets of PDFDoc and WinAnsi,
// while Shift-JIS gets a question mark. The emoji is two UTF-16 units but yields one substitute,
// so "a日🙂" becomes three bytes.
TEST(Encodings, ReplaceWhatTheyLack) {
  EXPECT_EQ(host::encode(u"a日🙂", Encoding::PdfDoc), "a\x80\x80");
  EXPECT_EQ(host::encode(u"a日🙂", Encoding::WinAnsi), "a\x95\x95");
  EXPECT_EQ(host::encode(u"é日🙂", Encoding::ShiftJis), "?\x93\xFA?");
  // Byte 0xA0 is the euro sign in PDFDoc, which leaves the no-break space without a code.
  EXPECT_FALSE(host::fits(u"\u00A0", Encoding::PdfDoc));
  EXPECT_FALSE(host::fits(u"þÿ", Encoding::PdfDoc));  // as bytes it would be the mark of UTF-16
}

TEST(Encodings, ChooseTheFirstThatFits) {
  // The function under test wants big-endian UTF-16 and a length in bytes, so "ä日" is passed as 4.
  // The answer is copied into a std::string to compare contents and not pointers.
  const auto best = [](std::u16string_view characters, HostEncoding preferred) {
    const std::string bytes = host::encode(characters, Encoding::Utf16BE);
    return std::string(
        hostQuenScriptInterface_BestEncodingWithPref(bytes.data(), i32(bytes.size()), preferred));
  };
  EXPECT_EQ(best(u"ä", "WinAnsiEncoding"), "WinAnsiEncoding");
  EXPECT_EQ(best(u"ä", "Shift-JIS"), "PDFDocEncoding");
  EXPECT_EQ(best(u"日", "WinAnsiEncoding"), "Shift-JIS");
  EXPECT_EQ(best(u"ä日", "Shift-JIS"), "UTF-8");
  // The function for texts goes straight to UTF-8 here, although Shift-JIS could hold the
  // character, as the check for 日 above shows.
  EXPECT_STREQ(hostQSExtra_TextGetBestEncoding(text("日").get(), "PDFDocEncoding"), "UTF-8");
}

TEST(PdfStrings, KeepCharactersAndLanguage) {
  struct Case {
    std::string_view bytes;
    std::string_view characters;
    std::u16string_view marks;                     // language and country
    std::optional<std::string_view> written = {};  // absent: the same bytes
  };
  // The marks hold two letters in one unit, the first in the high byte: "ja" is 6A and 61, so
  // 0x6A61. Text that starts with an escape is written behind an empty pair of escapes. The third
  // 1B and the unit 656E then count as characters, which is why "en" appears there as 敮.
  const Case cases[] = {
      {"plain \xE4", "plain ä", u"\0\0"sv},
      {"\xFE\xFF\x65\xE5"sv, "日", u"\0\0"sv},
      {"\xFE\xFF\0\x1B"
       "ja\0\x1B\x65\xE5"sv,
       "日", u"\x6A61\0"sv},
      {"\xFE\xFF\0\x1B"
       "zhTW\0\x1B\x65\xE5"sv,
       "日", u"\x7A68\x5457"sv},
      // The closing mark may be missing, and a language alone doesn't need the long form.
      {"\xFE\xFF\0\x1B"
       "en\0H\0i"sv,
       "Hi", u"\x656E\0"sv, "Hi"},
      // An escape of its own at the start of the text isn't taken for a language.
      {"\xFE\xFF\0\x1B\0\x1B\0\x1B"
       "en"sv,
       "\x1B敮", u"\0\0"sv},
      {"\xFE\xFF\0\xFE\0\xFF"sv, "þÿ", u"\0\0"sv},
      {"\xEF\xBB\xBF日", "日", u"\0\0"sv, "\xFE\xFF\x65\xE5"sv},
      {"\xFF\xFE\xE5\x65", "日", u"\0\0"sv, "\xFE\xFF\x65\xE5"sv},
      // Letters that only look like a mark.
      {"\xEF\xBB\xBF\xE4", "ï»¿ä", u"\0\0"sv, "\xFE\xFF\0\xEF\0\xBB\0\xBF\0\xE4"sv},
      {"\xFF\xFEz", "ÿþz", u"\0\0"sv, "\xFE\xFF\0\xFF\0\xFE\0z"sv},
      {"\xFE\xFF"sv, "", u"\0\0"sv, ""},
      {"\xFE\xFF\0\x1B"
       "e"sv,
       "\xEF\xBF\xBD", u"\0\0"sv, "\xFE\xFF\xFF\xFD"sv},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(testing::PrintToString(test.bytes));
    const Text read(hostQSExtra_TextFromSizedPdfString(test.bytes.data(), i32(test.bytes.size())));
    EXPECT_EQ(utf8(read.get()), test.characters);
    const host::PdfText content = host::readPdfString(test.bytes);
    // Reads the bytes a second time with the internal function, which shows the language and
    // country that the comparison of characters leaves out. A mark that is absent is 0.
    EXPECT_EQ((std::u16string{content.language, content.country}), test.marks);
    i32 length = 0;
    const String written(hostQSExtra_TextGetPdfStringCopy(read.get(), &length));
    EXPECT_EQ(std::string_view(written.get(), size_t(length)), test.written.value_or(test.bytes));
    // The length doesn't count the terminator. Three zero bytes give even an odd length a whole
    // aligned zero unit: after 7 bytes, bytes 8 and 9 are both zero.
    EXPECT_EQ(std::string_view(written.get() + length, 3), "\0\0\0"sv);
  }
}

// Names of fields are told apart by their texts.
TEST(PdfStrings, DifferentBytesGiveDifferentTexts) {
  // The set drops duplicates, so a size of 256 at the end proves that no two single bytes were
  // read as the same text, even where a code has no character of its own.
  std::set<std::u16string> texts;
  for (int code = 0; code < 256; ++code) {
    const std::string bytes(1, char(code));
    texts.insert(host::readPdfString(bytes).units);
    EXPECT_EQ(host::writePdfString(host::readPdfString(bytes).units, 0, 0), bytes) << code;
  }
  EXPECT_EQ(texts.size(), 256u);
}

TEST(Texts, EndAtTheirTerminatorUnlessSized) {
  // As units this is a, U+0100, 0, b, 0. The unsized call has to look for a whole zero unit: the
  // very first byte is zero, and so are bytes 3 and 4, which belong to different units.
  const char wide[] = "\0a\1\0\0\0\0b\0\0";
  EXPECT_EQ(utf8(Text(hostQSExtra_TextFromUnicode(wide, kTextUtf16BE)).get()), "aĀ");
  const Text sized(hostQSExtra_TextFromSizedUnicode(wide, 8, kTextUtf16BE));
  // The 8 bytes make 4 units, zero unit included. Looking at 6 also checks two zero units behind
  // the content.
  EXPECT_EQ(std::u16string_view(hostQSExtra_TextGetUnicode(sized.get()), 6), u"aĀ\0b\0\0"sv);
  // The sized text begins with the whole of the other one and is longer, so it sorts after it. The
  // next check shows that code order counts and not the alphabet: B is 0x42 and a is 0x61.
  EXPECT_EQ(hostQSExtra_TextCompare(sized.get(), text("aĀ").get()), 1);
  EXPECT_EQ(hostQSExtra_TextCompare(text("B").get(), text("a").get()), -1);
  EXPECT_EQ(utf8(Text(hostQSExtra_TextFromPdfString("\xFE\xFF\0a\0\0")).get()), "a");
  EXPECT_TRUE(hostQSExtra_TextIsEmpty(Text(hostQSExtra_TextFromEncoded(nullptr, nullptr)).get()));
}

TEST(Texts, GiveBytesThatStayWhileOthersAreRead) {
  const Text read = text("ä");
  const char* latin = hostQSExtra_TextGetEncoded(read.get(), "WinAnsiEncoding");
  const char* platform = hostQSExtra_TextGetEncoded(read.get(), nullptr);
  const char16_t* units = hostQSExtra_TextGetUnicode(read.get());
  // The pointers are looked at after the last getter has run. Had the three forms shared one
  // buffer, the earlier ones would now show the wrong bytes.
  EXPECT_STREQ(latin, "\xE4");
  EXPECT_STREQ(platform, "ä");
  EXPECT_EQ(units[0], u'ä');
  // The source lies in memory that the text itself owns, so the new characters must be read before
  // the old bytes are dropped.
  hostQSExtra_TextSetEncoded(read.get(), latin, "WinAnsiEncoding");  // out of its own bytes
  EXPECT_EQ(utf8(read.get()), "ä");
}

TEST(Texts, ReplaceInOnePassAndAppendToThemselves) {
  const Text changed = text("%s and %s");
  // The replacement contains the searched string. Scanning the inserted part again would find a
  // new match each time and wouldn't end.
  hostQSExtra_TextReplaceCString(changed.get(), "%s", text("%s%s").get());
  EXPECT_EQ(utf8(changed.get()), "%s%s and %s%s");
  // An empty search string changes nothing, and neither does "%S", since case counts. A null
  // replacement deletes the matches, so "%s%s and %s%s" shrinks to " and ".
  hostQSExtra_TextReplace(changed.get(), text("").get(), text("x").get());
  hostQSExtra_TextReplace(changed.get(), text("%S").get(), text("x").get());
  hostQSExtra_TextReplace(changed.get(), text("%s%s").get(), nullptr);
  EXPECT_EQ(utf8(changed.get()), " and ");
  // Source and target are the same text, so growing the target must not lose the characters still
  // to be copied.
  hostQSExtra_TextCat(changed.get(), changed.get());
  hostQSExtra_TextCatMany(changed.get(), text("1").get(), text("2").get(), nullptr);
  EXPECT_EQ(utf8(changed.get()), " and  and 12");
}

TEST(Texts, TellTheirScript) {
  struct Case {
    std::string_view characters;
    u16 language, country;
    i32 script;
  };
  // Kana and Hangul decide by themselves, and Latin letters give 0 in spite of a Japanese
  // language. A Han character alone is ambiguous and gives 25, until the language settles it:
  // 0x6A61 is "ja", 0x6B6F is "ko", and 0x7A68 with 0x5457 is "zh" with "TW".
  for (const Case& test : {Case{"Ä€", 0x6A61, 0, 0},
                           {"日の", 0, 0, 1},
                           {"한日", 0, 0, 3},
                           {"日", 0, 0, 25},
                           {"日", 0x6A61, 0, 1},
                           {"日", 0x6B6F, 0, 3},
                           {"𠀋", 0x7A68, 0x5457, 2}}) {
    const Text asked = text(test.characters);
    hostQSExtra_TextSetLanguage(asked.get(), test.language);
    hostQSExtra_TextSetCountry(asked.get(), test.country);
    EXPECT_EQ(hostQSExtra_TextGetBestScript(asked.get(), -1), test.script) << test.characters;
  }
}
