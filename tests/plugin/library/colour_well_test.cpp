// A colour in a dialog: picked by the user, converted, and drawn.
#include "plugin/library/colour_well.h"

#include "plugin/foundation/geometry/colour.h"
#include "tests/plugin/ui/framework/fixture.h"

namespace {

// Drawing is checked by the calls that reach the host's log, not by pixels, so an image of one
// pixel is enough in drawn().
class ColourWells : public FrameworkTest {
 protected:
  static std::string drawn(CColorWell& well) {
    // Calls logged before the drawing would otherwise be counted with it.
    hostTest_Log().clear();
    well.Draw(KDMOffscreenImage(1, 1).drawer());
    std::string calls;
    for (const std::string& line : hostTest_Log())
      if (line.starts_with("kdmDrawer_")) calls += line + "\n";
    return calls;
  }
};

TEST_F(ColourWells, TellOfAPickedColourAndGiveItInEachForm) {
  with("button 'well' \"Colour\"", [](IKDMDialog dialog) {
    std::vector<u32> events;
    CColorWell well(
        kdmDialog_GetItem(dialog, "well"_item),
        [](u32 event, void* heard) { static_cast<decltype(events)*>(heard)->push_back(event); }, &events);
    well.setState(1, false);
    // Drops whatever was heard during setup, so that only the presses count.
    events.clear();
    // No colour is queued for the picker yet, so this press acts like a cancelled choice and must
    // stay silent.
    hostTest_Press(dialog, "well"_item);
    EXPECT_TRUE(events.empty()) << "the user picked none";

    const _t_QSRGBColor picked{65535, 32897, 257};
    hostTest_PickColor(&picked);
    hostTest_Press(dialog, "well"_item);
    // One picked colour sends two events, 1 and then 2, and leaves the state at 0 although it was
    // set to 1 above.
    EXPECT_EQ(events, (std::vector<u32>{1, 2}));
    EXPECT_EQ(well.getState(), 0);

    u8 red = 0, green = 0, blue = 0;
    // Channels of 16 bits are scaled down by 257: 65535 gives 255, 32897 gives 128 and 257 gives
    // 1.
    well.getColor(&red, &green, &blue);
    EXPECT_EQ(std::tuple(red, green, blue), std::tuple(255, 128, 1));
    well.setColor(red, green, blue, true);
    _t_PDColorValueRec value;
    // Here full strength is 0x10000, not 65535. So 128 of 255 becomes 128 * 65536 / 255 = 32896.5,
    // rounded to 32897, and 1 becomes 257.
    well.getColor(&value);
    EXPECT_EQ(std::tuple(value.space, value.value[0], value.value[1], value.value[2]),
              std::tuple(kRGB, 0x10000, 32897, 257));

    _t_QSRGBColor white;
    // The single gray component has to spread to all three channels. Full strength, 0x10000, must
    // come out as 65535, since 65536 doesn't fit in 16 bits.
    well.setColor(_t_PDColorValueRec{kGray, {0x10000}}, false);
    well.getColor(&white);
    EXPECT_EQ(white.blue, 65535);
  });
}

TEST_F(ColourWells, AreDrawnByTheirColourAndState) {
  with("button 'well' \"Colour\"", [](IKDMDialog dialog) {
    CColorWell well(kdmDialog_GetItem(dialog, "well"_item), nullptr, nullptr);
    const _t_QSRect bounds{0, 0, 30, 20};
    kdmItem_SetBoundsRect(well, &bounds);
    // The frame lies 5 inside the bounds on each side, so 30 by 20 gives (5 5 25 15), and the
    // colour lies 1 further in. A new well is black.
    EXPECT_EQ(drawn(well),
              "kdmDrawer_FrameRect (5 5 25 15) index 4\n"
              "kdmDrawer_FillRect (6 6 24 14) rgb 0 0 0\n");
    well.setColor(255, 255, 255, false);
    well.setState(1, false);
    // State 1 changes the frame's index from 4 to 6 and adds a styled rectangle, 1 inside the
    // colour.
    EXPECT_EQ(drawn(well),
              "kdmDrawer_FrameRect (5 5 25 15) index 6\n"
              "kdmDrawer_FillRect (6 6 24 14) rgb 65535 65535 65535\n"
              "kdmDrawer_DrawStyledRect (7 7 23 13) index 15 style 63\n");
    kdmItem_Enable(well, false);
    // A disabled well shows neither its colour nor its state. Each fill is 1 shorter at the right
    // and bottom than the one before, so an edge of the earlier ones stays visible there.
    EXPECT_EQ(drawn(well),
              "kdmDrawer_FillRect (5 5 25 15) index 4\n"
              "kdmDrawer_FillRect (5 5 24 14) index 5\n"
              "kdmDrawer_FillRect (5 5 23 13) index 6\n");
  });
}

}  // namespace
