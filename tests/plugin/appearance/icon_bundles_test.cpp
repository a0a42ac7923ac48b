// The icons of the user interface.
#include "plugin/appearance/icon_bundles.h"

#include "plugin/appearance/icon_layer.h"
#include "plugin/foundation/platform/icon_data.h"
#include "tests/support/one_page.h"

namespace {

using IconBundles = OnePage;

// Compares the bytes that a bundle's handler streams for a state with those of the image files, so
// a wrong choice of image shows at once. Bundles come by name, from three images, or from two
// other bundles laid over each other.
miBasicString imageOf(_t_QVIconBundleRec6* icon, i16 state) {
  return restOf(CQSStm(icon->handler->openStm(icon, state)));
}
miBasicString fileOf(const char* name) { return restOf(CQSStm(mdGetIconDataFromName(name))); }

TEST_F(IconBundles, AreMadeOnceOfTheImagesThatExist) {
  _t_QVIconBundleRec6* const icon = miGetIconBundle6FromName("C_Sign_Md_H.png");
  ASSERT_TRUE(icon);
  // The name asked for ends in H, yet state 0 shows the N image: the name stands for its whole
  // family.
  EXPECT_EQ(imageOf(icon, 0), fileOf("C_Sign_Md_N.png"));
  EXPECT_EQ(miGetIconBundle6FromName("C_Sign_Md_H.png"), icon);
  for (const char* name : {"C_Sign_Md_X.png", "missingN.png", "missing.bundle", ".png", "N", ""})
    EXPECT_FALSE(miGetIconBundle6FromName(name)) << name;
  EXPECT_FALSE(mdCreateIconBundle6(0, 1, 2, 3));

  _t_QVIconBundleRec6* const mixed =
      mdCreateIconBundle6FromName("C_Sign_Md_N.png", nullptr, "C_Sign_Lg_N.png");
  // State 1 was given no image and falls back to the first.
  EXPECT_EQ(imageOf(mixed, 1), fileOf("C_Sign_Md_N.png"));
  EXPECT_EQ(imageOf(mixed, 2), fileOf("C_Sign_Lg_N.png"));
}

TEST_F(IconBundles, ALayerIsOneImageAfterTheOther) {
  _t_QVIconBundleRec6* const layer =
      IconLayer(miGetIconBundle6FromName("C_Sign_Lg_N.png"), miGetIconBundle6FromName("C_RedTag_Md_N.png"));
  i32 width = 0, height = 0;
  layer->handler->measure(layer, &width, &height);
  EXPECT_EQ(width, 24);
  EXPECT_EQ(imageOf(layer, 0), fileOf("C_Sign_Lg_N.png") + fileOf("C_RedTag_Md_N.png"));
  // This layer is released by its user, through its own handler.
  layer->handler->release(layer);
}

}  // namespace
