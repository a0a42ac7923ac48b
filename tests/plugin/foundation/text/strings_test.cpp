/*
 * Checks functions on zero-terminated strings in two forms: plain bytes, and two-byte units behind
 * FE FF that end in two zero bytes. One helper builds the second form and another runs an edit on
 * a string's own buffer. Lengths, limits and offsets count bytes in both forms, except where a
 * function takes u16 units. The later tests cover bounded copying, reading fields and numbers, and
 * atoms, with host functions replaced where the result depends on them.
 */
#include "plugin/foundation/text/strings.h"

#include <gtest/gtest.h>

#include "host/api/userinterface.h"
#include "host/test/driver.h"
#include "plugin/foundation/base/atoms.h"

using namespace std::string_literals;

namespace {

// A UCS string of Latin characters; the literal's own zero byte makes the second half of the terminator.
std::string ucs(const std::string& latin) {
  std::string s = "\xFE\xFF";
  for (char c : latin) s += '\0', s += c;
  return s + '\0';
}

// The edit shortens the text in place without changing the std::string's size, so the result is
// cut at miStrlen. A UCS result gets one zero byte back to match what ucs() builds.
template <class Edit>
std::string edited(std::string s, Edit edit) {
  edit(s.data());
  return s.substr(0, miStrlen(s.c_str())) + (isUCS(s.c_str()) ? "\0"s : "");
}

}  // namespace

TEST(Strings, CompareByForm) {
  // The mark counts and the terminator doesn't: FE FF 00 41 is 4 bytes.
  EXPECT_EQ(miStrlen(ucs("A").c_str()), 4u);
  EXPECT_TRUE(miStrEmpty(ucs("").c_str()));
  EXPECT_FALSE(miStrEmpty(ucs("A").c_str()));
  EXPECT_LT(miStrcmp(ucs("a").c_str(), ucs("b").c_str()), 0);
  EXPECT_EQ(miStricmp(ucs("STRASSE").c_str(), ucs("strasse").c_str()), 0);
  EXPECT_NE(miStrcmp(ucs("a").c_str(), "a"), 0);
  EXPECT_EQ(miStrncmp("abc", "ABD", 2), 0) << "plain strings ignore case";
  // Six bytes cover the mark and two letters.
  EXPECT_NE(miStrncmp(ucs("abc").c_str(), ucs("ABD").c_str(), 6), 0) << "UCS strings don't";
  EXPECT_TRUE(miStrEq(nullptr, nullptr));
  EXPECT_FALSE(miStrEq(nullptr, ""));
}

TEST(Strings, FindCharactersInBothForms) {
  const std::string s = ucs("abca");
  EXPECT_EQ(miStrchr(s.c_str(), 'a') - s.c_str(), 2);
  EXPECT_EQ(miStrrchr(s.c_str(), 'a') - s.c_str(), 8);
  EXPECT_EQ(miUCSStrstr(s.c_str(), ucs("ca").c_str()) - s.c_str(), 6);
  // D83D DE00 is the pair for 0x1F600, and the D800 behind it has no second half.
  const u16 units[] = {0xFEFF, 'a', 0xD83D, 0xDE00, 'a', 0xD800, 0};
  EXPECT_EQ(miUCSStrchr(units, 0x1F600), units + 2);
  EXPECT_EQ(miUCSStrrchr(units, 'a'), units + 4);
  EXPECT_EQ(miUCSStrchr(units, 'b'), nullptr) << "ends at the half pair";
  EXPECT_EQ(miCountStr("Page page PAG", "page"), 2);
}

TEST(Strings, TrimInPlace) {
  EXPECT_EQ(edited(" \t a b \n", miStrip), "a b");
  EXPECT_EQ(edited(" a b ", miStripAll), "ab");
  EXPECT_EQ(edited(ucs("  a b "), miStrip), ucs("a b"));
  EXPECT_EQ(edited(ucs(" a b "), miStripAll), ucs("ab"));
  std::string blank = ucs("   ");
  // False says that nothing but blanks was there.
  EXPECT_FALSE(miStrip(blank.data()));
  // The ideographic and the no-break space both go, while the mark stays in front and the text
  // moves up behind it.
  u16 units[] = {0xFEFF, 0x3000, 'x', 0x00A0, 0};
  EXPECT_TRUE(miUCSStrip(units));
  EXPECT_EQ(std::u16string(units, units + 3), (std::u16string{0xFEFF, 'x', 0}));
  EXPECT_FALSE(miUCSIsSpace(0x0B));
  EXPECT_TRUE(miIsspace('\x0B'));
}

TEST(Strings, StayWithinTheirBuffer) {
  const std::string ab = ucs("AB");
  // UCS text is cut at whole units with room for both zero bytes. Of 5 bytes, mark and terminator
  // take 4, and the one left holds no letter. "AB" needs 2 + 4 + 2 = 8. Plain text appended to UCS
  // text is widened.
  struct {
    std::string before, source;
    size_t size;
    bool append, fits;
    std::string after;
  } cases[] = {
      {"", "ninebytes", 5, false, false, "nine"s + '\0'},
      {"", ab, 5, false, false, "\xFE\xFF\0\0"s},
      {"", ab, 8, false, true, ab + '\0'},
      {"", ab, 1, false, false, ""},
      {"ab", "cd", 5, true, true, "abcd"s + '\0'},
      {"ab", "cd", 4, true, false, "abc"s + '\0'},
      {ucs("A"), ucs("B"), 8, true, true, ab + '\0'},
      {ucs("A"), "B", 8, true, true, ab + '\0'},
      {ucs("A"), ucs("BC"), 9, true, false, ab + '\0'},
  };
  for (const auto& each : cases) {
    std::string buffer = each.before + '\0';
    // The buffer is longer than any size passed, and the # characters behind that size must
    // survive.
    buffer.resize(12, '#');
    const auto operation = each.append ? miStrncatSAFE : miStrncpySAFE;
    if (!each.append) buffer.assign(12, '#');
    EXPECT_EQ(operation(buffer.data(), each.source.c_str(), each.size), each.fits) << each.source;
    EXPECT_EQ(buffer.substr(0, each.after.size()), each.after);
    EXPECT_EQ(buffer.substr(each.size), std::string(12 - each.size, '#')) << "written behind the buffer";
  }
  std::string exact(7, '#');
  EXPECT_FALSE(miStrncpy_StandardSAFE(exact.data(), ab.c_str(), 7)) << "the terminator takes two bytes";
  EXPECT_EQ(exact, ab);
}

TEST(Strings, ReplaceAndRead) {
  char out[40];
  // Case is ignored, so %S is replaced as well. An empty pattern, below, changes nothing.
  miReplaceStrSAFE(out, "one %s, two %S", "%s", "x");
  EXPECT_STREQ(out, "one x, two x");
  miReplaceStrSAFE(out, "abc", "", "x");
  EXPECT_STREQ(out, "abc");
  // Pattern and replacement contain zero bytes, so their lengths are passed: 2 bytes for one
  // character, 4 for two.
  miReplaceStrExSAFE(out, ucs("a-b").c_str(), "\0-", 2, "\0+\0+", 4);
  EXPECT_EQ(std::string(out, 12), ucs("a++b") + '\0');

  const char* line = "<name>Zoe</name><age>";
  EXPECT_STREQ(miSnarf(line, "<NAME>", "</name>", out, sizeof out), "<age>");
  EXPECT_STREQ(out, "Zoe");
  // Three bytes hold "Zo" and the terminator, yet the returned pointer still moves past the whole
  // closing tag.
  EXPECT_STREQ(miSnarf(line, "<name>", "</name>", out, 3), "<age>");
  EXPECT_STREQ(out, "Zo");

  // Quotes and a backslash each protect a comma, and \n turns into a line break.
  const char* fields = R"( a b , "x, y" ,c\,d\n!,last)";
  i32 index = 0;
  // Reading once more behind the last entry gives an empty string, and the index stays at the
  // terminator.
  for (const char* expected : {"a b", "x, y", "c,d\n!", "last", ""}) {
    HostBlock<char> field(miSnarfEntry(fields, &index, false));
    EXPECT_STREQ(field.get(), expected);
  }
  EXPECT_EQ(fields[index], 0);

  // Climbing stops at the root: "/../../b" becomes "/b".
  for (const auto& [path, clean] : {std::pair{"/a/./b/../c", "/a/c"}, {"a/../b", "b"}, {"/../../b", "/b"}})
    EXPECT_EQ(edited(path, miSubstituteDots), clean);
}

TEST(Strings, ReadAndRoundNumbers) {
  hostTest_Replace(hostQuenViewUserInterface_GetDecimalSeparator, []() -> char { return '.'; });
  EXPECT_EQ(mdAtof("-1.5x"), -1.5);
  EXPECT_EQ(miAtoi("4294967296"), INT32_MAX) << "not 0, the number of another element";
  // Halves go toward zero, 2.5 to 2 and -2.5 to -2, and a value beyond the range is held at its
  // end.
  for (const auto& [x, rounded] : {std::pair{2.5, 2}, {2.51, 3}, {-2.5, -2}, {-2.51, -3}, {1e12, INT32_MAX}})
    EXPECT_EQ(miRoundToInt(x), rounded) << x;
  EXPECT_EQ(miFloor(-0.5), -1);
  EXPECT_EQ(miCeil(-0.5), 0);
}

TEST(Atoms, AreAskedForOnce) {
  // These are static because the replacement must reach them without a capture. It passes each
  // request on to the function it replaced.
  static int asked = 0;
  static Callback<Atom(const char*)> fromString;
  fromString = hostTest_Replace(hostCore_AtomFromString, [](const char* name) {
    ++asked;
    return fromString(name);
  });
  const Atom filter = Filter_K;
  EXPECT_TRUE(filter == Filter_K && filter != SubFilter_K);
  // Filter_K is used twice but asked for once, and SubFilter_K adds the second request. The count
  // holds only if nothing resolved either atom earlier in the process.
  EXPECT_EQ(asked, 2);
  EXPECT_STREQ(hostCore_AtomGetString(HelveticaBold_K), "Helvetica-Bold");
}
