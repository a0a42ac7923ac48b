/*
 * Checks a Unicode text class, from its conversions to byte forms and back to comparing, editing
 * and taking it apart. The helpers go in and out through UTF-8 with an explicit length, so
 * expected values can be written as plain literals. A text without content and an empty one are
 * both empty, but they are different values, and several cases depend on that.
 */
#include "plugin/foundation/text/text.h"

#include <gtest/gtest.h>

#include "plugin/foundation/base/containers.h"

using namespace std::string_view_literals;

namespace {

CQSText text(std::string_view utf8) {
  CQSText made;
  made.set(utf8.data(), i32(utf8.size()), CQSText::kUnicode, kTextUtf8);
  return made;
}

std::string utf8(const CQSText& text) {
  i32 length;
  const HostBlock<char> bytes = text.getStringCopy(&length, CQSText::kUnicode, kTextUtf8);
  return {bytes.get(), size_t(length)};
}

}  // namespace

TEST(Texts, ComeInEveryByteForm) {
  const CQSText city = text("Zürich 東");
  // kTextUtf16 comes low byte first and without a mark, the PDF and UCS forms high byte first
  // behind FE FF. WinAnsiEncoding has no 東 and puts the byte 95 in its place, so that form alone
  // doesn't lead back to the same text.
  const struct {
    CQSText::encodingType type;
    CQSText::Format format;
    std::string_view bytes;
  } cases[] = {
      {CQSText::kPDFText, 0, "\xFE\xFF\0Z\0\xFC\0r\0i\0c\0h\0 \x67\x71"sv},
      {CQSText::kUCS, 0, "\xFE\xFF\0Z\0\xFC\0r\0i\0c\0h\0 \x67\x71"sv},
      {CQSText::kUnicode, kTextUtf16BE, "\0Z\0\xFC\0r\0i\0c\0h\0 \x67\x71"sv},
      {CQSText::kUnicode, kTextUtf16, "Z\0\xFC\0r\0i\0c\0h\0 \0\x71\x67"sv},
      {CQSText::kUnicode, kTextUtf8, "Zürich 東"},
      {CQSText::kScript, 1, "Zürich 東"},
      {CQSText::kEncoded, "WinAnsiEncoding", "Z\xFCrich \x95"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(testing::PrintToString(test.bytes));
    i32 length;
    const HostBlock<char> copy = city.getStringCopy(&length, test.type, test.format);
    EXPECT_EQ(std::string_view(copy.get(), size_t(length)), test.bytes);
    EXPECT_EQ(city.len(test.type, test.format), length);
    CQSText back;
    // No length is given here, so this also needs the copy to end in a terminator that suits its
    // form.
    back.set(copy.get(), test.type, test.format);
    EXPECT_EQ(back == city, test.type != CQSText::kEncoded);
  }
  // Starting from 9 shows that the length is set to 0 even when there's no copy.
  i32 length = 9;
  EXPECT_EQ(CQSText().getStringCopy(&length), nullptr);
  EXPECT_EQ(length, 0);
  EXPECT_FALSE(city.canPDEncode());
  EXPECT_TRUE(text("Zürich").canPDEncode());
}

TEST(Texts, CompareWithAndWithoutContent) {
  const CQSText none(nullptr), empty, a = text("a"), b = text("B");
  EXPECT_TRUE(none.isEmpty() && empty.isEmpty());
  EXPECT_EQ(none.compare(nullptr), 0);
  EXPECT_LT(none, empty);
  EXPECT_LT(empty, a);
  EXPECT_LT(b, a) << "letter case counts";
  const miSet<CQSText> names = {a, b, text("a")};
  EXPECT_EQ(names.size(), 2u);
  EXPECT_EQ(text("日本語").find(text("本")), 1);
  // An empty text is found nowhere, not at 0.
  EXPECT_EQ(a.find(empty), -1);
  EXPECT_EQ(a[0], u'a');
  EXPECT_EQ(a[1], u'\0');
}

TEST(Texts, Change) {
  CQSText sum(nullptr);
  sum += text("n = ");
  sum.appendInt32(-5);
  sum += text(", ");
  sum.appendUns32(0xFFFFFFFF);
  sum += text(", ");
  sum.appendUns32(255, 16);
  EXPECT_EQ(utf8(sum), "n = -5, 4294967295, ff");
  EXPECT_EQ(text("42 pages").valueAsQSInt32(), 42);
  // The letter is U+0430. Its low byte 30 is the digit 0, so reading only that byte would give 40.
  EXPECT_EQ(text("4а").valueAsQSInt32(), 4) << "a Cyrillic letter is no digit, whatever its low byte";

  // replaceDigits takes the zero of each script. Tamil here keeps a plain 0, so "10" changes only
  // its first digit, and a target that is no zero changes nothing. \r\n and \n\r each count as one
  // line end, but \n\n as two. Inserted text isn't searched again, or "%s!" would never end.
  const struct {
    const char* before;
    void (*change)(CQSText&);
    const char* after;
  } cases[] = {
      {"\u3000 a b \u00A0", [](CQSText& t) { t.stripSpaces(false); }, "a b"},
      {" a b ", [](CQSText& t) { t.stripSpaces(true); }, "ab"},
      {"a\rb\r\nc\n\rd\n\ne", [](CQSText& t) { t.normalizeEndOfLineFast(); }, "a\nb\nc\nd\n\ne"},
      {"2006", [](CQSText& t) { t.replaceDigits('0', 0x0660); }, "٢٠٠٦"},
      {"௧௯", [](CQSText& t) { t.replaceDigits(0x0BE6, '0'); }, "19"},
      {"10", [](CQSText& t) { t.replaceDigits('0', 0x0BE6); }, "௧0"},
      {"10", [](CQSText& t) { t.replaceDigits('0', 'A'); }, "10"},
      {"%s of %s", [](CQSText& t) { t.replace("%s", text("%s!")); }, "%s! of %s!"},
  };
  for (const auto& test : cases) {
    CQSText changed = text(test.before);
    test.change(changed);
    EXPECT_EQ(utf8(changed), test.after) << test.before;
  }
  CQSText blank = text("  ");
  blank.stripSpaces(false);
  // Stripping everything leaves no content, which differs from an empty text.
  EXPECT_EQ(blank, nullptr);
}

TEST(Texts, ComeApart) {
  const CQSText line = text(R"( one , "two, \"2\"",,last)");
  // The position counts bytes, two for each character, which is why the loop compares it with
  // twice charLen.
  u32 at = 0;
  CQSText field;
  std::vector<std::string> fields;
  while (at < u32(line.charLen() * 2)) {
    const bool full = line.snarfEntry(&at, field);
    fields.push_back(full ? utf8(field) : "-");
  }
  // Blanks before a field are dropped and those behind it kept. An empty field returns false,
  // shown as "-".
  EXPECT_EQ(fields, (std::vector<std::string>{"one ", R"(two, "2")", "-", "last"}));

  const CQSText tagged = text("x<b>東京</b>y");
  // Tags and text take 1 + 3 + 2 + 4 = 10 characters, so reading goes on at byte 20.
  EXPECT_EQ(tagged.snarf(0, text("<b>"), text("</b>"), field), 20);
  EXPECT_EQ(utf8(field), "東京");
  EXPECT_EQ(tagged.snarf(20, CQSText(), CQSText(), field), 22);
  EXPECT_EQ(utf8(field), "y");
  // The search starts behind the only opening tag, which begins at byte 2. Not found is 0 here,
  // not -1.
  EXPECT_EQ(tagged.snarf(4, text("<b>"), CQSText(), field), 0);
}
