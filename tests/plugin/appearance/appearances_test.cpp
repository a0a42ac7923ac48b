// What signature fields look like once they are signed.
#include "host/api/verane.h"
#include "plugin/appearance/appearance.h"
#include "tests/support/one_page.h"

namespace {

// As a signature handler does it. Answers whether there is anything to see.
bool draw(CCosDict widget) {
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(widget, &rect);
  const CQSText signer = text("Ada Lovelace"), date = text("2024-05-17 10:30");
  // The entries form a list through their first member, so second must exist before first can
  // point at it. With 0.5 each they share the height: a widget from 620 to 660 has one line above
  // 640 and one below.
  _t_VRAPTextEntryRec second{nullptr, points(0.5), date}, first{&second, points(0.5), signer};
  const CosObj form =
      hostVerane_VRAPCreateCompositeTextXObj(widget.getCosDoc(), &first, &rect, widget, widget);
  // An empty rectangle, as the invisible field has, yields no form. Leaving here keeps AP from
  // being added to the widget.
  if (form == CosObj()) return false;
  CCosDict(PICosDictEnsure(widget, AP_K)).put(N_K, form);
  return true;
}

}  // namespace

TEST_F(OnePage, ShowWhoSignedAndWhen) {
  const _t_QSFixedRect upper = rectOf(100, 640, 300, 660), lower = rectOf(100, 620, 300, 640);
  EXPECT_TRUE(draw(addField("visible", Sig_K, rectOf(100, 620, 300, 660))));
  EXPECT_FALSE(draw(addField("invisible", Sig_K, {})));
  reopen();
  EXPECT_GT(marksIn(upper), 100);
  EXPECT_GT(marksIn(lower), 100);
  EXPECT_EQ(marksIn(rectOf(0, 0, 612, 619)), 0) << "all of it lies in the widget";
}

TEST_F(OnePage, ShowTheSameInAllWidgetsOfAField) {
  const CCosDict signature = addField(objects().newDict(3, true), "signature", Sig_K);
  const CCosArray widgets = PICosArrayEnsure(signature, Kids_K, false);
  for (const _t_QSFixedRect& rect :
       {rectOf(100, 600, 300, 640), rectOf(100, 500, 500, 540), rectOf(20, 200, 60, 400)}) {
    const CCosDict widget = addAnnotation(Widget_K, rect);
    widget.put(Parent_K, signature);
    widgets.put(widgets.size(), widget);
  }
  CCosDict(PICosDictEnsure(widgets.get(1), MK_K)).put(R_K, objects().newInteger(45));  // no turn at all
  // Turned by 90 degrees, the first widget's 200 by 40 appearance fits this widget, 40 wide and
  // 200 high.
  CCosDict(PICosDictEnsure(widgets.get(2), MK_K)).put(R_K, objects().newInteger(90));
  // Only the first widget is drawn here; the others get their appearance from UpdateChildren.
  draw(widgets.get(0));
  reopen();

  const CCosArray kids = field("signature").get(Kids_K);
  CVeraneAppearance::UpdateChildren(document, field("signature"), kids.get(0));
  // Bringing the widgets into line must not count as a change to the document.
  EXPECT_FALSE(document.getFlags() & kDocNeedsSave);
  EXPECT_GT(marksIn(rectOf(100, 500, 300, 540)), 100);
  // This widget is 400 wide, but the appearance taken from the first stays 200 wide and ends at
  // 300.
  EXPECT_EQ(marksIn(rectOf(302, 500, 500, 540)), 0) << "as wide as it was";
  EXPECT_GT(marksIn(rectOf(20, 200, 60, 400)), 100);

  // With AP gone from the source widget, the update has to take it from the others too.
  CCosDict(kids.get(0)).remove(AP_K);
  CVeraneAppearance::UpdateChildren(document, field("signature"), kids.get(0));
  EXPECT_EQ(marksIn(rectOf(0, 0, 612, 792)), 0) << "a cleared signature shows nowhere";
}
