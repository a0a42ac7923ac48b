// Maps and lists of values: their elements, and what they make together.
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/values/agg_cabinet.h"
#include "tests/plugin/foundation/values/values.h"

namespace {

using enum CAgg::CAggType;

// The value is taken as a copy, so one constant list can go through several changes, each starting
// from the same content.
CAgg changed(CAgg value, auto change) {
  change(value);
  return value;
}

}  // namespace

TEST(Elements, AreMadeWhereTheyAreAskedFor) {
  CAgg value = 5;
  // An index turns the number into a list, dropping the 5, and fills the places before it with
  // void.
  value[2] = true;
  EXPECT_EQ(show(value), "[void, void, true]");
  value = 5;
  // Merely naming a key is enough to create its element, so a test for presence has to use has().
  value["a"];
  EXPECT_EQ(show(value), "{a: void}");
  value[Filter_K] = 1;
  // The key is in another encoding yet finds the existing "a". The value is assigned into its own
  // element, so it must be copied before that element changes: the inner "a" is still void and
  // nothing nests without end.
  value[EStrCopySetEncodingImpl(string("a"), kESUCS2)] = value;
  EXPECT_EQ(show(value), "{Filter: 1, a: {Filter: 1, a: void}}");
  EXPECT_TRUE(value.has("a") && value.has(Filter_K) && !value.has("b"));
  EXPECT_TRUE(value.hasSameValue(Filter_K, 1) && !value.hasSameValue(Filter_K, 1.0));
  // The source is a part of the value being replaced, so it has to outlive the old map until the
  // assignment is done.
  value = value["a"];
  value.remove(string("a"));
  EXPECT_EQ(show(value), "{Filter: 1}");

  value = Filter_K.lookUpAtom();
  // Indexing by an atom while the value is itself an atom makes an atom map, which is printed with
  // a leading slash. String keys find its entries too.
  value[Filter_K] = Filter_K.lookUpAtom();
  EXPECT_EQ(show(value), "/{Filter: /Filter}");
  EXPECT_TRUE(value.hasSameAtomValue(Filter_K, Filter_K) && value.has("Filter"));
  EXPECT_FALSE(value.has("no atom yet"));
  // Looking up a string in an atom map must not create an atom for it as a side effect.
  EXPECT_FALSE(hostCore_AtomExistsForString("no atom yet"));
  value.remove(Filter_K);
  EXPECT_TRUE(value.isCollectionTypeEmpty());
  // An empty list doesn't count as an empty collection, unlike the emptied atom map above, and a
  // list has no keys, not even "0".
  EXPECT_FALSE(list({}).isCollectionTypeEmpty() || list({1}).has("0"));
}

TEST(Elements, AreComparedAndSortedByKey) {
  // Keys that are numbers come first and are ordered by value, so 9 stands before 10, and the
  // names follow.
  EXPECT_EQ(show(map({{"b", 1}, {"10", 2}, {"a", 3}, {"9", 4}})), "{9: 4, 10: 2, a: 3, b: 1}");
  // Both keys stand for the number one and share an entry: the first spelling stays, the later
  // value wins.
  EXPECT_EQ(show(map({{"1", 1}, {"01", 2}})), "{1: 2}");
  EXPECT_EQ(map({{"a", 1}, {"b", list({2, "c"})}}), map({{"b", list({2, "c"})}, {"a", 1}}));
  EXPECT_NE(map({{"a", 1}}), map({{"a", 1.0}}));
  EXPECT_NE(map({{"a", 1}}), map({{"a", 1}, {"b", 1}}));
  // A NaN is unequal to itself, and values that hold one follow that rule.
  EXPECT_NE(CAgg(__builtin_nan("")), CAgg(__builtin_nan("")));
}

TEST(Elements, AreRegrouped) {
  const CAgg numbers = list({1, 2, 3, 4, 5});
  const CAgg groups = changed(numbers, [](CAgg& v) { v.splitVector(2); });
  EXPECT_EQ(show(groups), "[[1, 2], [3, 4], [5]]");
  EXPECT_EQ(changed(groups, [](CAgg& v) { v.joinVector(); }), numbers);

  const CAgg flat = list({"a", 1, "b", 2, "c"});
  // The list is read as pairs of key and value, so the fifth element, a key with no value, is
  // dropped.
  EXPECT_EQ(show(changed(flat, [](CAgg& v) { v.vector2MapPERLStyle(); })), "{a: 1, b: 2}");
  EXPECT_EQ(show(changed(flat, [](CAgg& v) { v.vector2QSAtomMapPERLStyle(); })), "/{a: 1, b: 2}");
  EXPECT_EQ(show(changed(map({{"b", 2}, {"a", 1}}), [](CAgg& v) { v.map2VectorPERLStyle(); })),
            "[\"a\", 1, \"b\", 2]");
  EXPECT_EQ(show(changed(list({1, "2"}), [](CAgg& v) { v.toVectorOf(kDouble); })), "[1.0, 2.0]");
}

TEST(Elements, AreCombinedAsSets) {
  // The first operand is a copy that the method changes in place. The comma then returns how it
  // looks afterwards.
  const auto combined = [](CAgg a, const CAgg& b, bool deep) { return a.combine(b, deep), show(a); };
  const auto difference = [](CAgg a, const CAgg& b, bool deep) { return a.difference(b, deep), show(a); };
  const auto common = [](CAgg a, const CAgg& b) { return a.intersect(b), show(a); };

  const CAgg x = map({{"a", map({{"x", 1}})}, {"b", 2}}), y = map({{"a", map({{"y", 2}})}});
  // A deep combination merges the two maps under "a", while the flat one below replaces the first
  // by the second.
  EXPECT_EQ(combined(x, y, true), "{a: {x: 1, y: 2}, b: 2}");
  EXPECT_EQ(combined(x, y, false), "{a: {y: 2}, b: 2}");
  EXPECT_EQ(combined(x, atomMap({{"b", 3}}), true), "/{a: {x: 1}, b: 3}");

  EXPECT_EQ(difference(map({{"a", 1}, {"b", 2}}), map({{"a", 1}, {"b", 3}}), false), "{b: 2}");
  EXPECT_EQ(difference(x, x, true), "{}");
  // Going deep takes y out of the inner map. The flat form compares whole elements, and as {x: 1,
  // y: 2} isn't {y: 2}, the element stays untouched.
  EXPECT_EQ(difference(map({{"a", map({{"x", 1}, {"y", 2}})}}), y, true), "{a: {x: 1}}");
  EXPECT_EQ(difference(map({{"a", map({{"x", 1}, {"y", 2}})}}), y, false), "{a: {x: 1, y: 2}}");

  EXPECT_EQ(common(map({{"a", 1}, {"b", 2}}), map({{"a", 1}, {"c", 2}})), "{a: 1}");
}

TEST(Elements, GoIntoCabinetsAndBack) {
  _t_QSStmRec* const stream = hostQuenSupport_MemReadStreamOpen("", 0);
  const CAgg value = map({{"a b", list({1, CAgg(), "", 2.5, true, Atom(Filter_K)})},
                          {"", "Zürich 東京"},
                          {"é", map({{"1", 1}, {"2", 2}})},
                          {"東_é", CAgg(stream, true)}});
  CAgg back;
  const CQSCab cabinet = CAgg2QSCab(value);
  // Cabinet keys are encoded: a space turns into its code as _0020, and the empty key gets a mark
  // of its own. Reading decodes them, as the comparison below requires.
  EXPECT_TRUE(cabinet.known("a_0020b") && cabinet.known("_sSs_") && cabinet.known("_ffe9"));
  QSCab2CAgg(back, cabinet);
  EXPECT_EQ(back, value);
  QSCabToCAggWithAtomMap(back, cabinet);
  EXPECT_EQ(back[string("é")].getType(), kAtomMap);
  EXPECT_EQ(back[string("é")]["2"], 2);

  // What others put into cabinets.
  CQSCab foreign;
  foreign.setUns32("0", 0xFFFFFFFF);
  foreign.setBinData("1", "bytes", 5);
  // FE FF announces big-endian UTF-16 and 67 71 is 東. The written zero and the literal's own end
  // together make the 16-bit terminator.
  foreign.setString("2", "\xFE\xFF\x67\x71\0");
  QSCab2CAgg(back, foreign);
  // Keys 0 to 2 make a list. The unsigned number keeps its 32 bits and reads as -1, and the binary
  // entry turns into void.
  EXPECT_EQ(show(back), "[-1, void, \"東\"]");
  QSCab2CAgg(back, nullptr);
  EXPECT_EQ(show(back), "[]");

  const _t_PDColorValueRec red{kRGB, {kFixedOne}};
  QSCab2CAgg(back, QSCabFromPDColorValue(red));
  EXPECT_EQ(show(back), "[\"RGB\", 1.0, 0.0, 0.0]");
}
