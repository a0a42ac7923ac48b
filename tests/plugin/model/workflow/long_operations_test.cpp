// What a user sees of a long operation, and how it ends.
#include "plugin/model/workflow/long_operation.h"
#include "tests/support/one_page.h"

namespace {

// A dialog of another plug-in.
struct Client {
  // The callbacks below capture nothing, so they can be plain functions, and share their state
  // through this one global.
  i32 value = 0, maximum = 0, questions = 0;
  bool cancels = false;
  std::string end;
} client;

// The monitor hands back just what it was last told, so the tests see each value that the
// operation passes on.
const _t_VeraneCompareWordsProgress kProgress{nullptr, [](i32 value) { client.value = value; },
                                              [](i32) { return client.value; },
                                              [](i32 maximum) { client.maximum = maximum; }, nullptr};
const _t_VeraneCompareWordsLongOpHandler kClient{[](void*) -> HostBool {
                                                   ++client.questions;
                                                   return client.cancels;
                                                 },
                                                 [](HostBool cancelled, void* data) {
                                                   // The data is the "over" given below. It ends up as
                                                   // "over" after a normal end and as "cancelled over"
                                                   // after a cancelled one.
                                                   client.end = std::string(cancelled ? "cancelled " : "") +
                                                                static_cast<const char*>(data);
                                                 },
                                                 const_cast<char*>("over"), &kProgress};

}  // namespace

TEST_F(OnePage, StagesAddUpToAWholeInAnyNumberOfSteps) {
  CVeraneClientDialogLongOp operation(kClient);
  operation.Begin(3);
  // Each stage is worth 100 units, whatever its number of steps: 3 stages make 300.
  EXPECT_EQ(client.maximum, 300);
  std::vector<i32> gains;
  const auto step = [&](i32 steps) {
    // The gain is the difference on the client's side, so rounding shows up in it.
    const i32 before = client.value;
    operation.IncrementStageProgressBy(steps);
    gains.push_back(client.value - before);
  };
  operation.SetCurrentStageLimit(3);
  for (int i = 0; i < 4; ++i) step(1);
  // The value is worked out from all steps so far: 33, 66, then the full 100, which makes the last
  // gain 34. A fourth step of three adds nothing.
  EXPECT_EQ(gains, (std::vector<i32>{33, 33, 34, 0}));

  operation.SetCurrentStageLimit(250);
  // 248 of 250 steps are 99.2 of 100 units, cut to 99. With the first stage that makes 199.
  for (int i = 0; i < 248; ++i) operation.IncrementStageProgress();
  operation.IncrementStageProgressBy(5);
  EXPECT_EQ(client.value, 199) << "more than there are left";
  // The five steps were dropped as a whole, not cut down to two, so the last two still count.
  operation.IncrementStageProgressBy(2);
  EXPECT_EQ(client.value, 200);

  // A stage without steps must neither divide by zero nor move the value, and a value set directly
  // is ignored while stages are counted.
  operation.SetCurrentStageLimit(0);
  operation.IncrementStageProgressBy(0);
  operation.SetProgMonCurrValue(7);
  EXPECT_EQ(client.value, 200);
  operation.End();
  // The end fills up what the third stage left open.
  EXPECT_EQ(client.value, 300);
}

TEST_F(OnePage, ClientsCancelOnce) {
  CVeraneClientDialogLongOp operation(kClient);
  operation.BeginSimple(10);
  // Without stages the value is set directly, but held at the maximum of 10.
  operation.SetProgMonCurrValue(12);
  EXPECT_EQ(client.value, 10);
  EXPECT_FALSE(operation.CallCancelProc());
  client.cancels = true;
  EXPECT_TRUE(operation.CallCancelProc());
  // The client would say no again, but its yes is remembered. It isn't asked a third time, hence
  // two questions for three calls.
  client.cancels = false;
  EXPECT_TRUE(operation.CallCancelProc());
  EXPECT_EQ(client.questions, 2);
  operation.CallFinishProc();
  EXPECT_EQ(client.end, "cancelled over");
}

TEST_F(OnePage, TheHostIsBusyMeanwhile) {
  {
    CVeraneLongOp operation;
    operation.Begin(1);
    // A second beginning without an end starts over with the new stages. One of two steps then
    // gives 50, and the one end at the close of the block is enough to free the host.
    operation.Begin(2);
    EXPECT_TRUE(hostQuenView_AppIsBusy());
    operation.SetCurrentStageLimit(2);
    operation.IncrementStageProgress();
    EXPECT_EQ(operation.GetProgMonCurrValue(), 50);
    hostTest_CancelAfter(0);
    EXPECT_TRUE(operation.CallCancelProc());
  }
  EXPECT_FALSE(hostQuenView_AppIsBusy()) << "ended by itself";
}
