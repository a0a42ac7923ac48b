// Where a signature may be placed with the mouse.
#include "host/api/view.h"
#include "tests/support/one_page.h"

namespace {

// Drags out rectangles with the signature tool and looks at the first alert in the host's log.
// drag() clears what earlier calls left, queues the rectangle and then clicks, because the click
// is what takes the queued drag. It cuts the alert to 50 characters, and the expected texts are
// cut at the same place. The window has to be open and the tool active first, which the
// constructor sees to.
class Tool : public OnePage {
 protected:
  Tool() {
    reopen();
    window = hostTest_OpenDoc(path().c_str());
    hostQuenView_SetActiveTool(hostQuenView_GetToolByName(VeraneTool_K), 1);
  }
  // Answers what the user heard first.
  std::string drag(i32 width, i32 height) const {
    hostTest_Reset();
    hostTest_QueueDrag({100, 100, 100 + width, 100 + height});
    hostTest_Click(hostQuenView_DocGetPageView(window), 100, 100);
    const auto alert =
        std::ranges::find_if(hostTest_Log(), [](const auto& l) { return l.starts_with("alert"); });
    return alert == hostTest_Log().end() ? "" : alert->substr(0, 50);
  }

  _t_QVDoc* window = nullptr;
};

}  // namespace

TEST_F(Tool, WarnsOfPlacesThatAreHardToRead) {
  const std::string noArea = "alert 3: A signature was not created. To sign the ",
                    small = "alert 3: You are about to create a fairly small si",
                    signing = "alert 1: No handlers could be found for signing th";
  EXPECT_EQ(drag(0, 0), noArea);
  EXPECT_EQ(drag(150, 20), small);
  EXPECT_EQ(drag(250, 10), small);
  // One side of zero still counts as a small signature; only a drag without any extent, like the
  // first, counts as no area.
  EXPECT_EQ(drag(100, 0), small);
  // From here the size passes, and signing goes on until it finds no handler.
  EXPECT_EQ(drag(150, 150), signing);
  EXPECT_EQ(drag(250, 250), signing);
}

TEST_F(Tool, SignsNothingWhenTheWindowClosesMeanwhile) {
  // Gives a rectangle of 150 by 150, which would be large enough to sign, but closes the window
  // before returning. The tool must therefore not go on with a view whose document is gone.
  hostTest_Replace(hostQuenView_PageViewDragOutNewRect, [](_t_QVPageView* view, i32, i32, QVRect* dragged) {
    *dragged = {100, 100, 250, 250};
    hostQuenView_DocClose(hostQuenView_PageViewGetQVDoc(view), 1);
  });
  document.close();
  hostTest_Click(hostQuenView_DocGetPageView(window), 100, 100);
  EXPECT_FALSE(hostQuenView_GetActiveDoc());
}
