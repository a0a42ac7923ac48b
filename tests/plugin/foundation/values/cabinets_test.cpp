/*
 * Cabinets are filled and read through their wrappers, to pin down when a cabinet comes into
 * being, who shares its content and how values are converted. A cabinet object may be null until
 * something is stored, copies stand on their own, and views write through to the cabinet they were
 * taken from. Lists and rectangles are spread over several entries, and empty or zero parts are
 * not stored.
 */
#include "plugin/foundation/values/cabinet.h"

#include "tests/plugin/foundation/files/folder.h"

using Cabinets = InFolder;

namespace {

miVector<CQSText> texts(std::initializer_list<const char*> utf8) {
  miVector<CQSText> made;
  for (const char* one : utf8) made.push_back(text(one));
  return made;
}

}  // namespace

TEST_F(Cabinets, AreMadeByTheFirstValueStored) {
  CQSCab cabinet(nullptr);
  EXPECT_EQ(cabinet.getInt32("x", 7), 7);
  EXPECT_EQ(cabinet.getType("x"), kCabAbsent);
  cabinet.setText("x", CQSText());
  cabinet.setInt32(nullptr, 1);
  // Reading with a default, storing an empty text and storing under a null key all leave the
  // cabinet null.
  EXPECT_EQ(cabinet, nullptr);

  cabinet.setInt32(12, -1);
  EXPECT_EQ(cabinet.getUns32("12", 0), 0xFFFFFFFF);
  // Putting an empty text removes the entry that was there, but the cabinet itself stays, now with
  // no entries.
  cabinet.putText("12", CQSText());
  EXPECT_EQ(cabinet.numEntries(), 0);
  EXPECT_NE(cabinet, nullptr);
}

TEST_F(Cabinets, LendAndCopyAndHandOut) {
  CQSCab cabinet;
  cabinet.putCab("inner", CQSCab());
  CQSCabRef view = cabinet.getCabRef("inner");
  view.setString("s", "\xFE\xFF\0A\0\0");
  // The copy is made before "b" is added through the view, so it keeps one entry while the inner
  // cabinet has two.
  CQSCab copy = view;
  view.setBool("b", true);
  EXPECT_EQ(copy.numEntries(), 1);
  EXPECT_EQ(cabinet.getCabRef("inner").numEntries(), 2);

  // What a view looks at stays where it is.
  cabinet.putCab("other", view);
  view = cabinet.getCabRef("other");
  // "other" received a copy, so removing "b" there brings it level with the first copy and leaves
  // "inner" as it was.
  view.remove("b");
  EXPECT_EQ(view, copy);
  EXPECT_NE(cabinet.getCabRef("inner"), copy);

  // Detaching hands the inner cabinet to the caller and takes its entry out, so a second attempt
  // finds nothing and gives null.
  const CQSCab inner = cabinet.detachCab("inner");
  EXPECT_TRUE(inner.getBool("b", false));
  EXPECT_FALSE(cabinet.known("inner"));
  EXPECT_EQ(cabinet.detachCab("inner"), nullptr);
}

TEST_F(Cabinets, KeepWholeLists) {
  CQSCab cabinet;
  cabinet.setTextList(texts({"a", "", "ü"}));
  // The empty text is skipped and the next one moves up, which puts "ü" at index 1.
  ASSERT_EQ(cabinet.getTextList().size(), 2u);
  EXPECT_EQ(utf8(cabinet.getTextList()[1]), "ü");

  miVector<CQSText> many;
  for (i32 i = 0; i < 250; ++i) many.push_back(CQSText(u32(i)));
  cabinet.setTextList(many);
  EXPECT_EQ(cabinet.getTextList(), many);
  cabinet.remove(100);
  cabinet.setBool("no element", true);
  // The gap at 100 doesn't end the list, and an entry whose key isn't a number isn't counted: 250
  // less one is 249.
  EXPECT_EQ(cabinet.getTextList().size(), 249u);

  cabinet.setPathList({path("a"), CQSPathName(), path("b")});
  EXPECT_EQ(cabinet.getPathList(), (miVector<CQSPathName>{path("a"), path("b")}));
}

TEST_F(Cabinets, ReadPathsInEveryForm) {
  CQSCab cabinet;
  cabinet.putPath("path", path("é"));
  cabinet.setString("string", path("é").diPath().c_str());
  cabinet.setText("text", path("é").getNewQSText(CQSPathName::kText));
  for (const char* key : {"path", "string", "text"}) EXPECT_EQ(cabinet.getPath(key), path("é")) << key;
  cabinet.setInt32("path", 1);
  // A type that can't hold a path gives an empty path, not an error.
  EXPECT_EQ(cabinet.getPath("path"), CQSPathName());
}

TEST_F(Cabinets, StoreRectanglesWithoutTheirZeros) {
  CQSCab cabinet;
  cabinet.setRect({1, 1, 1, 1});
  // The zero sides must also clear the ones stored before, or the old left and right of 1 would
  // remain.
  cabinet.setRect({.left = 0, .top = 5, .right = 0, .bottom = 9});
  EXPECT_EQ(cabinet.numEntries(), 2);
  const _t_QSRect rect = cabinet.getRect();
  EXPECT_EQ(rect.left + rect.right, 0);
  EXPECT_EQ(rect.top, 5);
  EXPECT_EQ(rect.bottom, 9);
  CabinetType type;
  EXPECT_STREQ(cabinet.getNthEntry(1, &type), "bottom");
  EXPECT_EQ(type, kCabInt);
  EXPECT_EQ(cabinet.getNthEntry(2, &type), nullptr);
}

TEST_F(Cabinets, MakeKeysOfAnyBytes) {
  EXPECT_EQ(CQSCab::keyEncode("\xE9:"), "E93A");
  // Lower-case digits are accepted, and a last digit without a partner counts as the high half of
  // a byte: 7 becomes 70, the letter p.
  EXPECT_EQ(CQSCab::keyDecode("e93A7"), "\xE9:p");
}
