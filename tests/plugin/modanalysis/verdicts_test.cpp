// Which updates a certification and a lock let pass.
#include "tests/plugin/modanalysis/fixture.h"

namespace {

class Verdicts : public AnalysisTest, public testing::WithParamInterface<LaterUpdates> {};

TEST_P(Verdicts, AreThoseOfTheTable) {
  for (const LaterUpdate& update : GetParam().updates) {
    load(withUpdate(form, update.what));
    EXPECT_EQ(verdictsSince(form.firstEnd()), update.verdicts) << update.what;
  }
}

INSTANTIATE_TEST_SUITE_P(Updates, Verdicts, testing::ValuesIn(laterUpdates()),
                         testing::PrintToStringParamName());

}  // namespace
