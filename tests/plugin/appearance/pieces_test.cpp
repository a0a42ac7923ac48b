// The pieces that other plug-ins have made for their signatures: icons, logos, layers and lists.
#include "host/api/verane.h"
#include "plugin/appearance/appearance.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/geometry/colour.h"
#include "tests/support/one_page.h"

namespace {

// Builds forms through the functions offered to other plug-ins and looks at them in two ways: as
// content, read back as text, and as dots on a drawn page. A test makes its pieces with patch,
// lets the function under test combine them, and calls show, which saves and reopens the document.
// After that liesAt, placeOf and marksIn tell where the colours ended up. Forms taken from the
// document before show are not used after it, since show reopens the file.
class AppearancePieces : public OnePage {
 protected:
  // Dots have 15 bits, five for each of red, green and blue, so 0x7C00 is full red.
  enum Colour : u16 { kWhite = 0x7FFF, kRed = 0x7C00, kGreen = 0x03E0, kBlue = 0x001F, kYellow = 0x7FEC };

  // A form that is all of one colour.
  CosObj patch(const std::string& colour, const _t_QSFixedRect& box = rectOf(0, 0, 50, 20)) const {
    // Paints far beyond the box, so the clipping to the box alone decides how large the coloured
    // area is.
    const std::string content = colour + " rg -999 -999 1998 1998 re f";
    return PKStreamToXObject(PKCreateStreamFromString(objects(), content, &box, nullptr, false), nullptr,
                             nullptr, true);
  }
  static std::string contentOf(CCosStream stream) {
    return restOf(stream.openStream(CCosStream::kDecoded)).c_str();
  }
  static CCosStream formIn(const CCosDict& form, const char* name) {
    return CCosDict(CCosDict(form.get(Resources_K)).get(XObject_K)).get(hostCore_AtomFromString(name));
  }

  // Draws the forms on the page, whose saved file is sound.
  void show(std::initializer_list<CosObj> forms) {
    miVector<_t_PDMergeXObjEntryRec> layers;
    for (const CosObj form : forms)
      layers.push_back({nullptr, static_cast<i16>(layers.size()), form, kIdentityMatrix});
    // Linked after the vector is complete, because a push_back may move the entries and leave
    // earlier pointers dangling.
    for (size_t i = 1; i < layers.size(); ++i) layers[i - 1].next = &layers[i];
    const _t_QSFixedRect page = rectOf(0, 0, 612, 792);
    // The forms are merged into one, which becomes the appearance of a stamp as large as the page;
    // later forms cover earlier ones.
    const CosObj all = CVeraneAppearance::LayerXObjects(objects(), page, layers.data());
    CCosDict(PICosDictEnsure(addAnnotation(Stamp_K, page), AP_K))
        .put(N_K, PKStreamToXObject(all, nullptr, nullptr, true));
    reopen();
    EXPECT_EQ(std::system(("qpdf --check " + path() + " >/dev/null").c_str()), 0);
  }

  // Left, bottom, right and top of the dots of this colour, in points; empty when there is none.
  std::vector<i32> placeOf(u16 colour, i32 left = 0, i32 right = 500) const {
    constexpr i32 kHeight = 200;
    const i32 width = right - left;
    // Drawn at 72 dots to the inch, so a dot is a point and the numbers can be compared with those
    // of the rectangles.
    const _t_QSFixedRect area = rectOf(left, 0, right, kHeight);
    std::vector<u16> dots(static_cast<size_t>(width * kHeight));
    hostPDModel_PageDrawToPixels(CSmartPDPage(document.acquirePage(0)), &area, 72, dots.data(), width,
                                 kHeight);
    std::set<i32> xs, ys;
    for (i32 i = 0; i < width * kHeight; ++i) {
      // Wants the exact colour; dots that are blended along an edge do not count, which is why
      // liesAt allows a difference of one.
      if (dots[static_cast<size_t>(i)] != colour) continue;
      xs.insert(left + i % width);
      // The first row of dots is the top one: row 0 has the height 199 and row 199 the height 0.
      ys.insert(kHeight - 1 - i / width);
    }
    if (xs.empty()) return {};
    // One is added to turn the last dot into an edge: a single dot at 3 reaches from 3 to 4.
    return {*xs.begin(), *ys.begin(), *xs.rbegin() + 1, *ys.rbegin() + 1};
  }
  // Give or take a dot.
  testing::AssertionResult liesAt(u16 colour, std::initializer_list<i32> wanted) const {
    const std::vector<i32> place = placeOf(colour);
    // Ranges of different length are not equal, so a colour that is absent, with its empty place,
    // fails here too.
    const bool isNear = std::ranges::equal(place, wanted, [](i32 a, i32 b) { return std::abs(a - b) <= 1; });
    return testing::AssertionResult(isNear) << testing::PrintToString(place);
  }

  // A widget of 200 by 50 points with nothing but a main layer.
  struct Pile : _t_VRAPCreateLayeredStreamExParams {
    Pile(_t_CosDoc* document, CosObj main) : forms{{}, main, {}, {}} {
      doc = document;
      // Points into this same object, so a copy of a Pile would still use the layers of the first
      // one.
      layers = forms;
      width = points(200);
      height = points(50);
    }
    CosObj forms[4];
    // Has no effect until a test sets flags to it.
    u16 mayBeEmpty[4] = {};
  };
};

TEST_F(AppearancePieces, IconsLieInTheirRectangles) {
  const auto icon = [&](i32 kind) {
    // Kinds 1 to 4 stand side by side, 100 points wide with gaps of 20: kind 1 from 20 to 120,
    // kind 2 from 140 to 240.
    const _t_QSFixedRect target = rectOf(120 * kind - 100, 40, 120 * kind, 160);
    return hostVerane_CreateStdXObj(objects(), &target, kind);
  };
  EXPECT_EQ(icon(kXObjBlank), CosObj());
  EXPECT_EQ(icon(5), CosObj());
  show({icon(kXObjUnknown), icon(kXObjInvalid), icon(kXObjValid), icon(kXObjDoubleValid)});

  i64 marks = 0;
  const u16 colours[] = {kYellow, kRed, kYellow, 0x02C7};
  for (i32 i = 0; i < 4; ++i) {
    EXPECT_FALSE(placeOf(colours[i], 120 * i, 120 * i + 120).empty()) << i;
    marks += marksIn(rectOf(120 * i + 20, 48, 120 * i + 120, 152));
  }
  // What was counted inside the rectangles must be everything on the page, so no icon has marks
  // outside its own.
  EXPECT_EQ(marksIn(rectOf(0, 0, 612, 792)), marks);
}

TEST_F(AppearancePieces, SharedIconsAreMadeOnce) {
  const CosObj blank = hostVerane_GetStdXObj(objects(), kXObjBlank);
  EXPECT_EQ(contentOf(blank), "% VRBlank\n");
  EXPECT_EQ(hostVerane_GetStdXObj(objects(), kXObjBlank), blank);
  EXPECT_TRUE(contentOf(hostVerane_GetStdXObj(objects(), kXObjInvalid)).starts_with("% VRInvalid\n"));
  EXPECT_EQ(hostVerane_GetStdXObj(objects(), kXObjValid), CosObj());
}

TEST_F(AppearancePieces, ALogoIsCentredWhereverItsBoxBegins) {
  const auto logo = [&](std::string_view content, const _t_QSFixedRect& box, const _t_QSFixedRect& target) {
    return hostVerane_VRAPXObjectFromLogo(objects(), content.data(), static_cast<i32>(content.size()),
                                          &target, &box);
  };
  // A box or a target without area gives no form: here the box has no width, and then the target
  // no height.
  EXPECT_EQ(logo("", rectOf(5, 0, 5, 10), rectOf(0, 0, 10, 10)), CosObj());
  EXPECT_EQ(logo("", rectOf(0, 0, 10, 10), rectOf(0, 5, 10, 5)), CosObj());
  show({logo("1 0 0 rg 300 -40 20 10 re f", rectOf(300, -40, 320, -30), rectOf(100, 20, 200, 120)),
        logo("0 0 1 rg 10 10 10 20 re f", rectOf(20, 30, 10, 10), rectOf(300, 120, 400, 20))});
  // The logo is 20 by 10 and its target 100 by 100, so it grows five times to 100 by 50. The 50
  // points left over are shared, and it lies from 45 to 95.
  EXPECT_TRUE(liesAt(kRed, {100, 45, 200, 95}));
  // Here 10 by 20 becomes 50 by 100, centred between 300 and 400.
  EXPECT_TRUE(liesAt(kBlue, {325, 20, 375, 120}));
}

TEST_F(AppearancePieces, LayersThatAreNotGivenGetStandardOnes) {
  // Icons that draw something else, as a file may bring them.
  for (const Atom name : {Atom{VRy_K}, Atom{VRz_K}})
    CCosDict(PICosDictEnsure(FontGetDefaultStore(objects()), XObject_K)).put(name, patch("1 0 0"));
  Pile pile(objects(), patch("0 0 1"));
  const CCosStream form = hostVerane_VRAPCreateLayeredStreamEx(&pile);
  EXPECT_TRUE(isName(form.get(Subtype_K), Form_K));
  EXPECT_EQ(contentOf(form), "q 1 0 0 1 0 0 cm /FRM Do Q");
  const CCosStream frame = formIn(form, "FRM");
  // The two icons measure 100 units and are drawn at 0.45, nine tenths of the height of 50. Being
  // 45 points wide, they start at (200 - 45) / 2 = 77.5 and (50 - 45) / 2 = 2.5. The main layer
  // keeps its size at the lower left.
  EXPECT_EQ(contentOf(frame),
            "q 1 0 0 1 0 0 cm /n0 Do Q\n"
            "q 0.45 0 0 0.45 77.5 2.5 cm /n1 Do Q\n"
            "q 1 0 0 1 0 0 cm /n2 Do Q\n"
            "q 0.45 0 0 0.45 77.5 2.5 cm /n3 Do Q\n");
  show({form});
  EXPECT_TRUE(liesAt(kBlue, {0, 0, 50, 20}));
  EXPECT_FALSE(placeOf(kYellow, 77, 123).empty());
  // The icons that the file brought under the standard names are not used.
  EXPECT_TRUE(placeOf(kRed).empty());
}

TEST_F(AppearancePieces, TurnedFormsKeepTheirShapeInOtherWidgets) {
  const CCosDict signature = addField(objects().newDict(3, true), "signature", Sig_K);
  const CCosArray widgets = PICosArrayEnsure(signature, Kids_K, false);
  for (const _t_QSFixedRect& rect : {rectOf(0, 0, 20, 50), rectOf(100, 0, 200, 50)}) {
    const CCosDict widget = addAnnotation(Widget_K, rect);
    CCosDict(PICosDictEnsure(widget, MK_K)).put(R_K, objects().newInteger(90));
    widgets.put(widgets.size(), widget);
  }
  const _t_QSFixedRect box = rectOf(0, 0, 50, 20);
  // Takes (x, y) to (20 - y, x), so the form of 50 by 20 stands upright and fills the first widget
  // of 20 by 50 exactly.
  const _t_QSFixedMatrix upright{0, kFixedOne, -kFixedOne, 0, points(20), 0};
  const CosObj form = PKCreateStreamFromString(objects(), "1 0 0 rg 0 0 50 20 re f", &box, nullptr, false);
  CCosDict(PICosDictEnsure(widgets.get(0), AP_K)).put(N_K, PKStreamToXObject(form, &upright, nullptr, true));
  CVeraneAppearance::UpdateChildren(document, signature, widgets.get(0));
  // Leaves the second widget as the one place where the red can come from.
  CCosDict(widgets.get(0)).remove(AP_K);
  // The other widget is 100 wide, but the form stays 20 by 50. It moves to the right edge, which
  // is the lower edge for someone reading the turned text.
  EXPECT_TRUE(liesAt(kRed, {180, 0, 200, 50}));
}

TEST_F(AppearancePieces, LayersAreTurnedClockwiseOverTheirBackground) {
  const _t_PDColorValueRec green{kRGB, {0, kFixedOne, 0}};
  Pile pile(objects(), patch("0 0 1"));
  pile.first = &green;
  pile.rotation = 90;
  pile.flags = pile.mayBeEmpty;
  // The layers at 0 and 2 may stay empty and get no standard form, which leaves two lines of
  // content: the main layer and the last one.
  pile.mayBeEmpty[0] = pile.mayBeEmpty[2] = 1;
  pile.forms[3] = patch("1 0 0", rectOf(0, 190, 10, 200));

  pile.optionIndex = 3;
  const std::string drawn = contentOf(formIn(hostVerane_VRAPCreateLayeredStreamEx(&pile), "FRM"));
  EXPECT_EQ(std::ranges::count(drawn, '\n'), 2) << drawn;
  pile.optionIndex = 7;
  const CosObj form = hostVerane_VRAPCreateLayeredStreamEx(&pile);
  // With this option the last layer goes by the name n7, and it is the given form itself.
  EXPECT_EQ(formIn(formIn(form, "FRM"), "n7"), pile.forms[3]);
  show({form});
  EXPECT_TRUE(liesAt(kGreen, {20, 0, 200, 50}));
  // A quarter turn clockwise takes (x, y) to (y, 50 - x): the blue form of 50 by 20 stands at the
  // left edge, 20 wide and 50 high. Green, the background, shows from 20 on.
  EXPECT_TRUE(liesAt(kBlue, {0, 0, 20, 50}));
  // By the same rule x from 0 to 10 becomes 50 down to 40, and y from 190 to 200 becomes the place
  // across.
  EXPECT_TRUE(liesAt(kRed, {190, 40, 200, 50}));
}

TEST_F(AppearancePieces, LayersGiveNothingWithoutAMainOneOrAMerge) {
  const auto stack = [&](CosObj main, const _t_QSFixedMatrix* matrix) {
    return hostVerane_VRAPCreateLayeredStream(objects(), {}, nullptr, main, matrix, {}, nullptr, {}, nullptr,
                                              0, nullptr, nullptr, nullptr, points(200), points(50), 0);
  };
  EXPECT_NE(stack(patch("0 0 1"), &kIdentityMatrix), CosObj());
  EXPECT_EQ(stack(patch("0 0 1"), nullptr), CosObj());
  EXPECT_EQ(stack({}, &kIdentityMatrix), CosObj());
  const _t_VRAPCreateLayeredStreamExParams asItBegins;
  EXPECT_EQ(hostVerane_VRAPCreateLayeredStreamEx(&asItBegins), CosObj());
  CPrivateCosDoc other;
  other.create();
  // A main layer from another document gives no form.
  EXPECT_EQ(stack(PKCreateStreamFromString(other, "", nullptr, nullptr, false), &kIdentityMatrix), CosObj());

  // An entry that is its own successor would have no end; the merge stops by itself after 49
  // lines.
  _t_PDMergeXObjEntryRec endless{&endless, 0, patch("0 0 1"), kIdentityMatrix};
  EXPECT_EQ(std::ranges::count(contentOf(CVeraneAppearance::LayerXObjects(objects(), {}, &endless)), '\n'),
            49);
}

class AppearanceLists : public AppearancePieces, public testing::WithParamInterface<bool> {};

// Runs once for each way of merging, and both must put the pieces in the same places.
TEST_P(AppearanceLists, PutEachPieceIntoItsRectangle) {
  const bool hostMerges = GetParam();
  const CQSText words = text("Ada Lovelace");
  // In turn: a piece with text instead of a form, one handed over to the callee, one whose box has
  // no width, and one that is centred at half its scale.
  _t_VRAPXObjEntryRec entries[] = {
      {.xobject = {}, .rect = rectOf(0, 120, 200, 160), .text = words},
      {.xobject = patch("1 0 0"), .rect = rectOf(0, 0, 104, 100), .owned = 1},
      {.xobject = patch("0 1 0", rectOf(0, 0, 0, 10)), .rect = rectOf(400, 0, 500, 100)},
      {.xobject = patch("0 0 1", rectOf(30, 30, 80, 50)),
       .rect = rectOf(198, 0, 302, 100),
       .hAlign = 1,
       .vAlign = 1,
       .scale = points(0.5)},
  };
  for (size_t i = 1; i < std::size(entries); ++i) entries[i - 1].next = &entries[i];
  const TextAppearance_t style;
  _QFPDWidgetBorderRec border{.width = points(2)};
  const _t_QSFixedRect box = rectOf(0, 0, 500, 200);
  const CosObj form =
      hostVerane_VRAPXObjectFromXObjList(objects(), &box, entries, &style, sizeof style, &border, hostMerges);
  EXPECT_EQ(std::ranges::count(contentOf(form), '\n'), 3) << "what has no area is left out";
  // A form that is handed over is taken out of its entry when the host merges, while the other way
  // leaves it there. One that is not handed over stays in both.
  EXPECT_EQ(entries[1].xobject == CosObj(), hostMerges);
  EXPECT_NE(entries[3].xobject, CosObj());

  show({form});
  // The patch of 50 by 20 doubles to 100 by 40. It begins 4 points in, under a border of 2.
  EXPECT_TRUE(liesAt(kRed, {4, 4, 104, 44}));
  // Centred in its rectangle at (250, 50). Filling it would about double the patch, and the scale
  // of 0.5 brings it back to about 50 by 20, although its box begins at 30.
  EXPECT_TRUE(liesAt(kBlue, {225, 40, 275, 60}));
  EXPECT_GT(marksIn(rectOf(0, 120, 200, 160)), 500);
  // Above the coloured pieces there are no marks but the text, so the border itself paints nothing
  // there.
  EXPECT_EQ(marksIn(rectOf(0, 61, 612, 792)), marksIn(rectOf(0, 120, 200, 160)));
}

INSTANTIATE_TEST_SUITE_P(ByThePlugInOrTheHost, AppearanceLists, testing::Bool());

TEST_F(AppearancePieces, AListMayShowTheSameFormTwice) {
  const CosObj seal = patch("1 0 0");
  // Declared before the first entry, which needs its address.
  _t_VRAPXObjEntryRec second{.xobject = seal, .rect = rectOf(400, 0, 450, 20)};
  _t_VRAPXObjEntryRec first{.next = &second, .xobject = seal, .rect = rectOf(0, 0, 50, 20)};
  const TextAppearance_t style;
  const _t_QSFixedRect box = rectOf(0, 0, 500, 200);
  show({hostVerane_VRAPXObjectFromXObjList(objects(), &box, &first, &style, sizeof style, nullptr, 0)});
  // The place spans both copies: the first begins at 0 and the second ends at 450.
  EXPECT_TRUE(liesAt(kRed, {0, 0, 450, 20}));
}

TEST_F(AppearancePieces, LinesEndWhereTheNumbersDo) {
  const CCosDict widget = addField("signature", Sig_K, rectOf(0, 0, 200, 40));
  const CQSText words = text("Ada Lovelace");
  const _t_VRAPTextEntryRec line{nullptr, points(3), words};
  // The rectangle lies far down in the range of the fixed-point numbers, and the small line leaves
  // room for very many rows below it. The top of the finished box must still be the top given
  // here.
  const _t_QSFixedRect low = rectOf(0, -30000, 200, -20000);
  const CosObj form = hostVerane_VRAPCreateCompositeTextXObj(objects(), &line, &low, widget, widget);
  EXPECT_EQ(CVeraneAppearance::GetNormalizedBBox(form).top, low.top);
}

TEST_F(AppearancePieces, AListOfOneIsThatOneAndLeavesTheFormsFontAlone) {
  _t_VRAPXObjEntryRec entry{.xobject = patch("1 0 0"), .rect = rectOf(0, 0, 100, 100), .owned = 1};
  // Kept apart from the entry, which is marked as handed over. That the second call answers the
  // same form shows that a single entry is not emptied.
  const CosObj only = entry.xobject;
  TextAppearance_t style;
  style.font = TiRo_K;
  const auto list = [&] {
    return hostVerane_VRAPXObjectFromXObjList(objects(), &entry.rect, &entry, &style, sizeof style, nullptr,
                                              3);
  };
  EXPECT_EQ(list(), only);
  // The font of the style is put in the store although no text is drawn. The next call must find
  // it there and not make another.
  const CosObj font = FontGet(FontGetDefaultStore(objects()), TiRo_K);
  EXPECT_NE(font, CosObj());
  EXPECT_EQ(list(), only);
  EXPECT_EQ(FontGet(FontGetDefaultStore(objects()), TiRo_K), font);
  EXPECT_EQ(hostVerane_VRAPXObjectFromXObjListObsolete(objects(), &entry.rect, &entry, &style, nullptr, 1),
            only);
}

}  // namespace
