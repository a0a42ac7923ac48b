// Where lines and words may be broken, and where they are.
#include "plugin/library/text/measuring.h"
#include "plugin/library/text/word_finder.h"
#include "plugin/library/text/wrapped_lines.h"
#include "tests/support/written_page.h"

namespace {

using Breaking = WrittenPage;
using Texts = std::vector<std::u16string>;
using enum CClass;

// Notes what it is told, and ends the wrap at one line.
struct Listener : WrapMonitor {
  explicit Listener(i32 stopAt) : stopAt(stopAt) {}
  bool notifyLineWrap(i32 start, i32 end, i32 line) override {
    heard += std::to_string(start) + '-' + std::to_string(end);
    // Lines are counted from 0, so a stopAt of -1 matches none and the wrap runs to its end.
    return line != stopAt;
  }
  // The separator comes from this call, so the text heard also shows whether a line had its end
  // set after it was announced: "0-3; " did, "8-8" did not.
  void setLineEnd(i32, i32, i32) override { heard += "; "; }
  void notifyWrapEnd(i32 count) override { heard += "end " + std::to_string(count); }
  void synchronizeLineEnds(i32 position, i32) override { heard += "rest " + std::to_string(position); }

  i32 stopAt;
  std::string heard;
};

}  // namespace

// The second argument picks the Japanese reading, which moves some characters to another class:
// 0x2018 goes from QU to OP and 0x3041 from NS to CL. The rows near 0x9FA5 and 0xDBFF stand on
// both sides of a range's edge.
TEST_F(Breaking, CharactersHaveClasses) {
  const struct {
    char16_t character;
    CClass general, japanese;
  } cases[] = {{0, CM, CM},      {u'A', AL, AL},   {u' ', WS, WS},   {u'7', NU, NU},   {0x0600, AL, AL},
               {0x2018, QU, OP}, {0x2028, BK, BK}, {0x3041, NS, CL}, {0x4E00, ID, ID}, {0x7000, ID, ID},
               {0x9FA5, ID, ID}, {0x9FA6, AL, AL}, {0xDBFF, SH, SH}, {0xDC00, SL, SL}, {0xFFFF, AL, AL}};
  for (const auto& [character, general, japanese] : cases) {
    EXPECT_EQ(CharClassFromUCS(character, false), general) << int{character};
    EXPECT_EQ(CharClassFromUCS(character, true), japanese) << int{character};
  }
  EXPECT_EQ(CharClassFromPDFDoc(0x84), B2);
  const auto fonts = openWithFonts({helvetica("/WinAnsiEncoding"), asianFont("Japan1", "UniJIS-UCS2-H")});
  // One byte is a whole code in this font, so 0x97, the em dash, decides and the 'a' behind it
  // must not count. The font below reads both bytes as one code, 0x3041, and gives it the Japanese
  // class from the table.
  EXPECT_EQ(CharClassFromPDFont(std::array<u8, 2>{0x97, 'a'}, fonts[0]), B2);
  EXPECT_EQ(CharClassFromPDFont(std::array<u8, 2>{0x30, 0x41}, fonts[1]), CL);
}

TEST_F(Breaking, ClassesPartOrHoldTogether) {
  const struct {
    CClass before, after;
    // The answers without and with spaces between the two classes. Two AL hold together when they
    // touch but may part at spaces; OP keeps what follows it in both cases.
    bool direct, atSpaces;
  } cases[] = {{AL, AL, false, true}, {OP, AL, false, false}, {ID, ID, true, true},   {AL, WS, false, false},
               {WS, CL, true, true},  {SH, SL, false, false}, {SL, AL, false, true},  {CR, LF, false, false},
               {LF, CR, true, true},  {ZW, CL, true, true},   {ID, BK, false, false}, {HY, AL, true, true}};
  for (const auto& [before, after, direct, atSpaces] : cases) {
    EXPECT_EQ(IsBreakOpportunity(before, after, false), direct) << int(before) << ' ' << int(after);
    EXPECT_EQ(IsBreakOpportunity(before, after, true), atSpaces) << int(before) << ' ' << int(after);
  }
}

// A "\n" at the end of an expected line is added by the wrap and marks a break that the text did
// not have; a "\r" is the text's own. Spaces may hang over the edge: "abc   def" in 3 keeps all
// three on its first line.
TEST_F(Breaking, TextIsWrapped) {
  _t_PDFont* japanese = openWithFonts({asianFont("Japan1", "UniJIS-UCS2-H")}).front();
  const struct {
    std::u16string text;
    double room;  // in characters
    Texts lines;
    // Without a font each UTF-16 unit is one wide. So "ab😀c" in 3 breaks after "ab", because the
    // pair would make 4, and a pair wider than the room still stays whole.
    _t_PDFont* font = nullptr;
  } cases[] = {
      {u"", 5, {u""}},
      {u"a\rb\r", 5, {u"a\r", u"b\r"}},
      {u"ab\nc", 3, {u"ab\nc"}},
      {u"abc def", 5, {u"abc \n", u"def"}},
      {u"abc def  ", 7, {u"abc def  "}},
      {u"abc def \rg", 7, {u"abc def \r", u"g"}},
      {u"abc   def", 3, {u"abc   \n", u"def"}},
      {u"a bcde", 3, {u"a \n", u"bcd\n", u"e"}},
      {u"well-known (a b)", 7, {u"well-\n", u"known \n", u"(a b)"}},
      {u"ab", 0.5, {u"a\n", u"b"}},
      {u"abc \r\r\rd", 3, {u"abc \r", u"\r", u"\r", u"d"}},
      {u"ab😀c", 3, {u"ab\n", u"😀c"}},
      {u"😀😀", 1, {u"😀\n", u"😀"}},
      {u"😀", 0, {u"😀"}},
      {u"あいう。え", 3, {u"あい\n", u"う。え"}},
      {u"あい〒う", 3, {u"あい〒\n", u"う"}},
      {u"あい〒う", 3, {u"あい\n", u"〒う"}, japanese},
  };
  for (const auto& [text, room, expected, font] : cases) {
    miVector<CEStr> lines;
    // The answer is the number of lines, and empty text makes one. With the Japanese font 〒 holds
    // to the character after it, which moves the break in front of it.
    EXPECT_EQ(EStrWrap(ucs(text), font, points(room), lines, 0), std::ssize(expected));
    Texts units;
    for (const CEStr& line : lines) units.push_back(EStrGetUnits(line));
    EXPECT_EQ(units, expected);
  }
  // The last argument caps the count: the text has three lines and 2 is answered. Zero sets no
  // cap.
  EXPECT_EQ(EStrCountLines(ucs(u"a\rb\rc"), nullptr, kFixedOne, 2), 2);
  EXPECT_EQ(EStrCountLines(nullptr, nullptr, kFixedOne, 0), 0);
  // 40000 characters of 65536 units each add up to 2,621,440,000, more than an i32 holds. The sum
  // must not wrap round and cause a break.
  EXPECT_EQ(EStrCountLines(ucs(std::u16string(40000, u'a')), nullptr, INT32_MAX, 0), 1);
}

TEST_F(Breaking, AMonitorFollowsTheWrapOrEndsIt) {
  const struct {
    i32 from, stopAt, lines;
    std::string heard;
  } cases[] = {{0, -1, 3, "0-3; 3-6; 6-8; end 3"},
               {0, 0, 0, "0-3; rest 3"},
               {0, 1, 1, "0-3; 3-6; rest 6"},
               {3, 1, 1, "3-6; 6-8; "},
               {99, 0, 1, "8-8end 1"}};
  for (const auto& [from, stopAt, count, heard] : cases) {
    Listener listener(stopAt);
    CStringTraverser::Lines lines;
    const auto traverser = CStringTraverser::CreateStringTraverser(ucs(u"ab\rcd ef"), nullptr);
    // "ab\rcd ef" has 8 units, so 99 is brought back to 8 and yields one empty line, "8-8". When
    // the refused line is also the last, neither an end nor a rest is told.
    EXPECT_EQ(traverser->wrapFromIndex(&lines, points(3), from, 0, &listener), count);
    EXPECT_EQ(std::ssize(lines), count);
    EXPECT_EQ(listener.heard, heard);
  }
}

TEST_F(Breaking, BreaksAreFoundAroundAnIndex) {
  const struct {
    std::u16string text;
    // The previous break is where the word around the index starts, the next is where it ends,
    // before its spaces: index 6 lies in "two", from 5 to 8. A hyphen ends its part, so "ab-cd"
    // breaks at 3. Indexes outside the text are taken as its nearest end.
    i32 index, previous, next;
  } cases[] = {{u"one  two three", 6, 5, 8},   {u"one  two three", 1, 0, 3},
               {u"one  two three", 4, 4, 4},   {u"one two", 5, 4, 7},
               {u"one two", 99, 4, 7},         {u"ab-cd", 1, 0, 3},
               {u"hello big  world", 4, 0, 5}, {u"hello big  world", 8, 6, 9},
               {u"ab-cd", -5, 0, 3},           {u"", 0, 0, 0}};
  for (const auto& [text, index, previous, next] : cases) {
    EXPECT_EQ(EStrFindPreviousBreak(ucs(text), index), previous) << index;
    EXPECT_EQ(EStrFindNextBreak(ucs(text), index), next) << index;
  }
  // It counts forward from the index alone: the spaces at 2 and 3, not the one at 1.
  EXPECT_EQ(EStrCountContiguousSpaces(ucs(u"a   "), 2), 2);
}

TEST_F(Breaking, WordsHaveBoundaries) {
  const std::pair<std::u16string, miVector<i32>> cases[] = {
      {u"hello, world", {6, 7}}, {u"  to be\rit", {4, 5, 7, 8}}, {u"語語...a", {1}}, {u"   ", {}}, {u"", {}}};
  for (const auto& [text, expected] : cases) {
    // The 99 must be gone afterwards, which shows that old contents are cleared. Both ends of a
    // space are listed, 6 and 7 in "hello, world", but not the start or end of the text, nor
    // leading spaces.
    miVector<i32> breaks{99};
    EStrGetWordBreaks(ucs(text), nullptr, &breaks);
    EXPECT_EQ(breaks, expected);
  }
}
