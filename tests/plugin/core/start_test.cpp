// The start seen from inside: the plug-in is linked into this program.
#include <gtest/gtest.h>

#include "host/api/auditor.h"
#include "host/api/core.h"
#include "host/api/optional.h"
#include "host/api/pdmodel.h"
#include "host/api/userinterface.h"
#include "host/api/verane.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/core/verane.h"

// The tables are set before the start because the plug-in looks for them then and keeps what it
// found in globals.
TEST(Start, KeepsTheVersionsItFound) {
  hostTest_SetTable("QuenView", 0xFFFFFFFF, 1);
  hostTest_SetTable("QuenViewUserInterface", 0x50003, 1);
  hostTest_SetTable("AuditorUI", 0x10000, 0);
  hostTest_SetTable("FeatHFT", 1, 0);
  ASSERT_TRUE(hostTest_Start({""}));
  // The host offers far more, but the plug-in keeps the highest version it asked for and got.
  EXPECT_EQ(gQuenViewVersion, 0x50001u) << "newer than all versions tried, but it can't tell";
  EXPECT_EQ(gQuenViewUserInterfaceVersion, 0x50003u) << "counted down to";
  EXPECT_EQ(gPDModelVersion, 0x70000u);
  EXPECT_EQ(gAuditorHFT, nullptr) << "no use without its user interface";
  EXPECT_EQ(gFeatHFT, nullptr);
  hostTest_End();
}

TEST(Start, MakesOneMainObjectAndCallsItsOwnTables) {
  static const char* product = nullptr;
  // Replaced before the start, so the plug-in sees this product while it sets itself up. `product`
  // is static because the lambda can't capture it.
  hostTest_Replace(hostCore_GetConfiguration, [](Atom) { return product; });
  product = "Sollenar";
  ASSERT_TRUE(hostTest_Start({""}));
  ASSERT_TRUE(gpMain && gpMain->IsValid());
  EXPECT_TRUE(gpMain->IsHeadless());
  // The second object is destroyed at once, and the calls below still need the first one to be in
  // place.
  EXPECT_FALSE(std::make_unique<CVerane>()->IsValid()) << "only the first one counts";
  // Goes through the host's side into the plug-in's own table and has to bear a null argument.
  hostVerane_UpdatePanel(nullptr);
  ASSERT_TRUE(gVeranePrivHFT);
  EXPECT_EQ(gVeranePrivHFT->count, 28);
  hostTest_End();
  // Ending the host clears the global too, so a later start can make a new main object.
  EXPECT_EQ(gpMain, nullptr);
}
