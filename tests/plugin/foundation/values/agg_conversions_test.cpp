// What values become when they are asked for as another kind.
#include "host/test/driver.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/time/time_record.h"
#include "tests/plugin/foundation/cos/fixture.h"
#include "tests/plugin/foundation/values/values.h"

namespace {

using namespace std::string_literals;
using enum CAgg::CAggType;

constexpr QSFixed units(double value) { return fixedFromDouble(value); }
// The record has the top before the bottom, so 100 comes second here, while the same rectangle as
// a list reads 0, 10, 50, 100.
constexpr _t_QSFixedRect kRectangle{units(0), units(100), units(50), units(10)};

CAgg colour(u8 space, double a, double b, double c, double d) {
  return _t_PDColorValueRec{space, {units(a), units(b), units(c), units(d)}};
}

struct Conversion {
  Item from;
  // The order of the wanted kinds doesn't decide, the value's own kind does: 5 becomes 5.0 when a
  // string or a double is wanted, and stays 5 if integers are allowed.
  CAgg::Kinds wanted;
  const char* to;
};

// All rows fail at the same place in the code, so the message has to name the source value.
void check(std::initializer_list<Conversion> conversions) {
  for (const Conversion& each : conversions)
    EXPECT_EQ(show(each.from.converted(each.wanted)), each.to) << "from " << each.from;
}

}  // namespace

TEST(Values, BecomeWhatTheirKindPrefers) {
  // Strings give the number they start with, "12ab" 12 and "letters" 0. As a bool, "TRUE" and "1"
  // are true but "2" isn't. Doubles are cut toward zero, -2.7 to -2, and 1e12 is held at the
  // largest i32.
  check({
      {5, {kEStr, kDouble}, "5.0"},
      {5, {kText, kEStr}, "text 5"},
      {5, {kInt32, kDouble}, "5"},
      {Atom(Filter_K), {kInt32, kEStr}, "\"Filter\""},
      {true, kDouble, "1.0"},
      {true, kEStr, "\"true\""},
      {"TRUE", kBool, "true"},
      {"1", kBool, "true"},
      {"2", kBool, "false"},
      {"", kBool, "false"},
      {"12ab", kInt32, "12"},
      {"-2.5", kDouble, "-2.5"},
      {"letters", kInt32, "0"},
      {"D:20240305140709+05'30'", kTime, "time D:20240305140709+05'30'"},
      {2.7, kInt32, "2"},
      {-2.7, kInt32, "-2"},
      {1e12, kInt32, "2147483647"},
      {1.5, kEStr, "\"1.500000\""},
      {kNoAtom, kBool, "false"},
      {CQSText(u32{7}), {kInt32, kBool}, "7"},
      // Without a way: the default of a wanted kind.
      {2.5, kRect, "rect [0.0, 0.0, 0.0, 0.0]"},
      {CAgg(), {kInt32, kEStr}, "\"\""},
      {CAgg(), kMatrix, "matrix [1.0, 0.0, 0.0, 1.0, 0.0, 0.0]"},
      {CAgg(), kAtom, "/"},
      {5, kVoid, "void"},
  });

  // A date is read back whatever the zone; no seconds are the current time.
  _t_QSTimeRec now;
  miTimeGetTime(&now, 0);
  EXPECT_EQ(CAgg(0).toQSTimeRec().year, now.year);
  // 4e9 seconds are about 126.8 years after 1970. Held at the largest i32, the date would stop in
  // 2038.
  EXPECT_GE(CAgg(4e9).toQSTimeRec().year, 2096) << "beyond 32 bits";
}

TEST(Values, BecomeGeometryAndColoursAndBack) {
  // Four corners as x and y in turn. The rectangle around them runs from the smallest x and y, 5
  // and 20, to the largest, 30 and 45, and the point is its centre, 17.5 and 32.5.
  const CAgg quad = list({10, 40, 30, 45, 5, 20, 25, 25}).converted(kQuad);
  // List elements are converted one by one, so "10" and true serve as 10 and 1. A short list keeps
  // the identity matrix for what it lacks. A colour list may start with a name in either case or
  // with a number for the space: 1 gives RGB, 2 gives G and 7 gives T. Missing components are 0.
  check({
      {kRectangle, {kVector, kPoint}, "[0.0, 10.0, 50.0, 100.0]"},
      {kRectangle, kPoint, "point [25.0, 55.0]"},
      {kRectangle, kQuad, "quad [0.0, 100.0, 50.0, 100.0, 0.0, 10.0, 50.0, 10.0]"},
      {quad, kRect, "rect [5.0, 20.0, 30.0, 45.0]"},
      {quad, kPoint, "point [17.5, 32.5]"},
      {_t_QSFixedPoint{units(1), units(2)}, kQuad, "quad [1.0, 2.0, 1.0, 2.0, 1.0, 2.0, 1.0, 2.0]"},
      {list({0, "10", 50.0, true}), kRect, "rect [0.0, 10.0, 50.0, 1.0]"},
      {list({1, 2}), kMatrix, "matrix [1.0, 2.0, 0.0, 1.0, 0.0, 0.0]"},
      {list({}), kMatrix, "matrix [1.0, 0.0, 0.0, 1.0, 0.0, 0.0]"},

      {colour(kRGB, 1, .5, 0, 0), kVector, "[\"RGB\", 1.0, 0.5, 0.0]"},
      {colour(kNoColour, 0, 0, 0, 0), kVector, "[\"T\"]"},
      {colour(5, 1, 0, 0, 0), kVector, "[\"\"]"},
      {list({"rgb", 1, .5, 0}), kColour, "colour [\"RGB\", 1.0, 0.5, 0.0]"},
      {list({"CMYK", 0, 0, 0}), kColour, "colour [\"CMYK\", 0.0, 0.0, 0.0, 0.0]"},
      {list({1, .5, .25, .125}), kColour, "colour [\"RGB\", 0.5, 0.25, 0.125]"},
      {list({2.0, 1}), kColour, "colour [\"G\", 1.0]"},
      {list({7, 1}), kColour, "colour [\"T\"]"},
      {list({}), kColour, "colour [\"G\", 0.0]"},
  });
  // 0.1 * 65536 is 6553.6, which is rounded and not cut to 6553.
  EXPECT_EQ(list({.1, 0}).toFixedPoint().h, 6554);
}

TEST(Values, BecomeMapsAndListsAndBack) {
  // Numeric keys become positions, with void in the gaps: 0, 1 and 3 make four elements. A lone
  // key that is no number still gives its value a place, while the value under -1 is dropped.
  check({
      {map({{"0", "a"}, {"1", "b"}, {"3", "c"}}), kVector, "[\"a\", \"b\", void, \"c\"]"},
      {map({{"x", "a"}}), kVector, "[\"a\"]"},
      {map({{"-1", "a"}, {"1", "b"}}), kVector, "[void, \"b\"]"},
      {list({"a", "b"}), kMap, "{0: \"a\", 1: \"b\"}"},
      {list({"a", "b"}), kAtomMap, "/{0: \"a\", 1: \"b\"}"},
      {atomMap({{"1", 1}}), kVector, "[void, 1]"},
      {map({{"東", 1}, {"京", 2}}).converted(kAtomMap), kMap, "{京: 2, 東: 1}"},
      {5, kMap, "{}"},
  });

  // An index from a script or a file takes no memory for what isn't there.
  CAgg sparse = map({{"999999999", 1}});
  EXPECT_EQ(codeOf([&] { sparse.toVector(); }), kErrOutOfMemory);
  // The refused conversion must leave the map as it was.
  EXPECT_EQ(show(sparse), "{999999999: 1}");
  CAgg none;
  EXPECT_EQ(codeOf([&] { none[999999999]; }), kErrOutOfMemory);
  EXPECT_EQ(codeOf([&] { none[-1]; }), kErrBadParameter);
}

TEST(Values, SurviveAnErrorHalfWay) {
  // Counts the atom requests that still succeed before one throws. It's static so that the
  // replacement can reach it without a capture.
  static i32 left;
  const auto host = hostTest_Replace(hostCore_AtomFromString, [](const char*) -> Atom {
    if (left-- == 0) throw HostError{kErrFailed};
    return Atom{1};
  });
  const char* const before = "{a: [1, \"b\"], b: 2, c: 3}";
  // The map has three keys, so the failure comes at the first, second and third in turn. Whatever
  // was converted by then must be back in place. As no round gets through, it doesn't matter that
  // all names receive the same atom.
  for (i32 good = 0; good < 3; ++good) {
    CAgg value = map({{"a", list({1, "b"})}, {"b", 2}, {"c", 3}});
    left = good;
    EXPECT_EQ(codeOf([&] { value.toQSAtomMap(); }), kErrFailed);
    EXPECT_EQ(show(value), before);
  }
  // The host function goes back in, or later tests in this program would keep failing on atoms.
  hostTest_Replace(hostCore_AtomFromString, host);
}

TEST(Values, CloseTheirStreamOnceAfterTheLastCopy) {
  static i32 closed;
  static Callback<void(_t_QSStmRec*)> host;
  host = hostTest_Replace(hostQuenSupport_StreamClose, [](_t_QSStmRec* stream) {
    ++closed;
    host(stream);
  });
  // The zero unit in the middle shows that the content is taken by size and not up to a
  // terminator. The FE FF in front later makes the string kESUCS2.
  const std::string bytes = "\xFE\xFF\0Z\0\0\x67\x71"s + std::string(5000, '\1');
  const auto open = [&] {
    return hostQuenSupport_MemReadStreamOpen(bytes.data(), static_cast<u32>(bytes.size()));
  };
  {
    // True hands the stream to the value, which then closes it. Copies share that duty, so turning
    // one into void closes nothing while others still hold the stream.
    CAgg stream(open(), true);
    const CAgg copy = stream, lists = list({stream, copy});
    EXPECT_EQ(stream, CAgg(stream.toQSStm(), false)) << "whoever closes it";
    stream.convert(kVoid);
    EXPECT_EQ(closed, 0);
  }
  EXPECT_EQ(closed, 1);
  // Passing false takes the stream out of the temporary, which must then not close it. The caller
  // does so below, bringing the count to 2.
  _t_QSStmRec* const mine = CAgg(open(), true).toQSStm(false);
  EXPECT_EQ(closed, 1) << "left to the caller";
  hostQuenSupport_StreamClose(mine);

  // Any address will do as an icon here, since the test only compares the pointer.
  CAgg value = map({{"stream", CAgg(open(), true)}, {"icon", CAgg(&closed)}});
  // The stream is replaced by a string of its content and closed, the third time in all. The icon
  // remains the same pointer.
  value.makeIndependent();
  EXPECT_EQ(closed, 3);
  EXPECT_EQ(value["icon"].toQVIcon(), &closed);
  EXPECT_EQ(value["stream"].getType(), kEStr);
  EXPECT_EQ(EStrGetEncoding(value["stream"].toEStr()), kESUCS2);
  EXPECT_EQ(EStrGetContent(value["stream"].toEStr()), bytes);
  hostTest_Replace(hostQuenSupport_StreamClose, host);
}
