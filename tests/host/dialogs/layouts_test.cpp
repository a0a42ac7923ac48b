/*
 * Lays out dialogs from short texts in the layout language and compares the places of their items,
 * the messages about faults and the breaking of lines. A test defines a layout, then either makes
 * a dialog to look at its items or runs it modally with an answer prepared beforehand. The places
 * rest on the test host's fixed text sizes: 7 units for a narrow character, 14 for a wide one and
 * 16 for a line. A change to those sizes, to the margin of 10 or to the gap of 8 moves most of the
 * numbers here.
 */
#include "host/api/userinterface.h"
#include "tests/host/dialogs/fixture.h"

namespace {

using Layouts = DialogManager;

TEST_F(Layouts, GiveEveryItemItsSizeAndPlace) {
  // W is 136: text("four") * 2 is 56, less than the 140 of 10*em, and 9/2 is cut to 4. The long
  // text has 27 characters, which is 189 units, so it breaks into two lines and becomes 32 high.
  const IKDMDialog dialog = make(R"(
# a comment
let W = max(10*em, text("four") * (1 + 1)) - 9/2
row
  picture 'icon'
  text 'long' "one two three four five six" width=W
cluster 'grou' "Group"
  check 'chck' "Box" indent=radio
  popup 'popu' "Label" width=W indent=2
buttons cancel ok="Go on")");
  // In the order of GetNextItem, a group before what it holds. The popup's label is an item of its
  // own, numbered 1001, and stands before the popup. Inside the group things start at 20, so the
  // indents give 40 for the check box and 22 for the label.
  const std::pair<i32, const char*> expected[] = {
      {"icon"_item, "10 10 42 42"},  {"long"_item, "50 10 186 42"}, {"grou"_item, "10 50 211 132"},
      {"chck"_item, "40 76 81 92"},  {1001, "22 103 57 119"},       {"popu"_item, "65 100 201 122"},
      {kKDMCancel, "10 140 80 164"}, {kKDMOK, "88 140 151 164"}};
  IKDMItem item = dialogs.GetItem(dialog, kKDMFirstItem);
  for (const auto& [id, place] : expected) {
    EXPECT_EQ(items.GetID(item), id);
    EXPECT_EQ(placeOf(dialog, id), place);
    item = dialogs.GetNextItem(dialog, item);
  }
  EXPECT_EQ(item, nullptr);
  EXPECT_EQ(sides(dialogs.GetBoundsRect(dialog)), "0 0 221 174");
  EXPECT_EQ(hostTest_Misfits(dialog), std::vector<std::string>{});

  // The group goes from 10 50 to 20 30, so its check box shifts by 10 and -20.
  items.Move(dialogs.GetItem(dialog, "grou"_item), 20, 30);
  EXPECT_EQ(placeOf(dialog, "chck"_item), "50 56 91 72") << "it moves along";
  // Twelve characters need 84 units and the box another 20, but the item keeps its width of 41.
  items.SetTextW(dialogs.GetItem(dialog, "chck"_item), u"A longer box");
  items.Move(dialogs.GetItem(dialog, kKDMOK), 200, 140);
  EXPECT_EQ(hostTest_Misfits(dialog),
            (std::vector<std::string>{"'icon' overlaps 'grou'", "'long' overlaps 'grou'",
                                      "'chck' is too small", "1 sticks out"}));
}

TEST_F(Layouts, LookTextsUpUnderTheirOwnTitleAlsoWhenAnotherUsesThem) {
  hostQuenViewUserInterface_AddZString(nullptr, "$$$/Shared/Word=Twelve units");
  hostQuenViewUserInterface_AddZString(nullptr, "$$$/Keys/Word=Six ä");
  // P is looked up as $$$/Shared/Word, whose twelve characters make 84 units. The layout that uses
  // it has keys of its own, under which the same /Word is the five characters of "Six ä".
  hostTest_AddLayout(901, "dialog \"$$$/Shared\"\nlet P = text(\"/Word\")\ntext 'none'");
  hostTest_AddLayout(kLayout,
                     "dialog \"T\" keys=\"$$$/Keys\" target='abcd' margin=0\nuse 901\n"
                     "text 'word' \"/Word\" width=P\ntext \"/Missing\"");
  hostTest_AnswerDialog(kLayout, [&](IKDMDialog dialog) {
    EXPECT_EQ(hostTest_Item(dialog, "word"_item).text, "Six ä");
    EXPECT_EQ(placeOf(dialog, "word"_item), "0 0 84 16");
    // Using a layout brings in its names, but its elements neither show nor take up room.
    EXPECT_FALSE(hostTest_Item(dialog, "none"_item).isSeen);
    dialogs.EndModal(dialog, kKDMOK, 0);
  });
  EXPECT_EQ(run(), kKDMOK);
  EXPECT_TRUE(isLogged("no text for $$$/Keys/Missing"));
}

TEST_F(Layouts, ThatAreFaultyGiveNoDialogAndSayWhere) {
  // Layout 900 is the one being defined, so "use 900" makes it use itself. The width 32757 fails
  // only together with the margins of 10 on both sides, which make it 32777.
  const std::pair<const char*, const char*> faults[] = {
      {"slider 'abcd'", "line 2: unknown element slider"},
      {"text 'abc'", "line 2: an id has four characters"},
      {"\ntext \"open", "line 3: a quotation mark is missing"},
      {"text width=W", "unknown name W"},
      {"text width=1/0", "division by 0"},
      {"text width=max(1, 2", ") is missing"},
      {"text width=1-2", "a size is negative"},
      {"text width=99999*99999", "a number is too large"},
      {"text width=32757", "the dialog is too large"},
      {"text bold", "unknown option bold"},
      {"text\n  text", "line 3: it stands in an element that holds no others"},
      {"buttons ok retry", "unknown button retry"},
      {"use 900", "layouts use one another"},
      {"use 7", "unknown layout 7"},
      {"dialog \"Again\"", "the first line, and no other, is a dialog"}};
  for (const auto& [elements, reason] : faults) {
    // Empties the log, so that a reason found below belongs to this case.
    hostTest_Reset();
    define(elements);
    // The init procedure throws because a faulty layout must never get as far as calling it.
    EXPECT_EQ(run([](IKDMDialog) -> i32 { throw HostError{kErrFailed}; }), kKDMCancel);
    EXPECT_TRUE(isLogged(reason)) << elements << ": " << testing::PrintToString(hostTest_Log());
  }
  EXPECT_EQ(run(nullptr, 7), kKDMCancel);
}

TEST_F(Layouts, AndDrawersMeasureTextsAlike) {
  const auto& drawers = suite<KDMDrawerSuite>();
  const IKDMDrawer drawer = drawers.Create(nullptr, nullptr, nullptr, 0);
  // Blanks at a break take no room, a break at the end opens one more line, and a word too long
  // for a line is cut. "1 23456789012" thus gives 1, 23456, 78901 and 2. The surrogate pair counts
  // as one wide character: 3 * 7 + 14 is just 35.
  const struct {
    const char16_t* text;
    i32 width, linesIn35;
  } cases[] = {{u"", 0, 0},
               {u"12345", 35, 1},
               {u"123456", 42, 2},
               {u"12345     6", 77, 2},
               {u"123 456 7", 63, 2},
               {u"1 23456789012", 91, 4},
               {u"1\r\n22\r3\n", 14, 4},
               {u"日本語", 42, 2},
               {u"123\U0001F600", 35, 1}};
  for (const auto& [text, width, lines] : cases) {
    EXPECT_EQ(drawers.GetTextWidthW(drawer, text), width);
    EXPECT_EQ(drawers.GetTextRectHeightW(drawer, 35, text), 16 * lines) << width;
  }
  // A line takes at least one character even when there is no room, so three letters give three
  // lines.
  EXPECT_EQ(drawers.GetTextRectHeightW(drawer, 0, u"abc"), 48);
  drawers.Destroy(drawer);
}

}  // namespace
