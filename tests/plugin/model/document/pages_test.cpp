// Annotations that become page content, and pages compared by their content.
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/model/document/document.h"
#include "plugin/model/document/page.h"
#include "tests/support/one_page.h"

namespace {

class Pages : public OnePage {
 protected:
  // Black over the whole rectangle.
  CCosDict addSquare(const _t_QSFixedRect& rect, i32 flags) const {
    // PDF fits the box of an appearance to the annotation's rectangle, so this one stream serves
    // squares of 50 by 50 and rectangles of 30 by 20 alike.
    const CCosDict square = addAnnotation(Square_K, rect);
    square.put(F_K, objects().newInteger(flags));
    const CosObj form = PKStreamToXObject(
        PKCreateStreamFromString(objects(), "0 g 0 0 100 100 re f", nullptr, nullptr, false), nullptr,
        nullptr, true);
    CCosDict(PICosDictEnsure(square, AP_K)).put(N_K, form);
    return square;
  }
  bool flatten(NonPrintFlattenOption option = NonPrintFlattenOption::kFlatten) const {
    return gpMain->GetDoc(document)->FlattenPages(0, 0, option);
  }
  i32 annotations() const {
    const CSmartPDPage page(document.acquirePage(0));
    return hostPDModel_PageGetAnnotCount(page);
  }
  CCosDict page() const {
    const CSmartPDPage page(document.acquirePage(0));
    return hostPDModel_PageGetCosObj(page);
  }
  void setContents(const char* text) const {
    page().put(Contents_K, objects().newStream(CQSStm(std::string_view(text))));
  }
};

constexpr _t_QSFixedRect kPrinted = rectOf(100, 700, 150, 750), kNotPrinted = rectOf(200, 700, 250, 750),
                         kNotShown = rectOf(300, 700, 350, 750);
// marksIn finds one mark for each unit of area, so a filled square of 50 by 50 gives 2500.
constexpr i64 kFull = 50 * 50, kNone = 0;

struct Flattened {
  NonPrintFlattenOption option;
  i64 notPrinted;  // what is seen of it on the page itself
  i32 left;
};

class FlattenedPages : public Pages, public testing::WithParamInterface<Flattened> {};

}  // namespace

TEST_P(FlattenedPages, ShowWhatTheOptionSays) {
  addSquare(kPrinted, kPrint);
  addSquare(kNotPrinted, 0);
  addSquare(kNotShown, kHidden | kPrint);
  // Moves everything behind it, unless it is kept to itself.
  setContents("1 0 0 1 0 -300 cm 100 700 50 50 re f");
  EXPECT_TRUE(flatten(GetParam().option));
  EXPECT_EQ(annotations(), GetParam().left);
  reopen();
  // Whatever the option kept is taken off, so that the marks below come from the contents alone.
  while (annotations() > 0) {
    const CSmartPDPage page(document.acquirePage(0));
    hostPDModel_PageRemoveAnnot(page, 0);
  }
  EXPECT_EQ(marksIn(kPrinted), kFull);
  EXPECT_EQ(marksIn(kNotPrinted), GetParam().notPrinted);
  EXPECT_EQ(marksIn(kNotShown), kNone);
  // The matrix moves the page's own square from y 700 down to 400. If it reached the flattened
  // annotations, they would land 300 too low as well.
  EXPECT_EQ(marksIn(rectOf(100, 400, 150, 450)), kFull) << "the page's own marks";
}

INSTANTIATE_TEST_SUITE_P(Options, FlattenedPages,
                         testing::Values(Flattened{NonPrintFlattenOption::kFlatten, kFull, 0},
                                         Flattened{NonPrintFlattenOption::kKeep, kNone, 1},
                                         Flattened{NonPrintFlattenOption::kRemove, kNone, 0}));

// However the page is turned, the upper left corner of their rectangle stays where it is.
TEST_F(Pages, ShowAnnotationsUprightThatDoNotTurn) {
  constexpr i32 kNoRotate = 0x10;
  // The rectangle is 30 wide and 20 high with its corner at (100, 710). On a page turned by 90
  // degrees the reader's right is the page's up, and the reader's down is the page's right, so it
  // covers 100 to 120 across and 710 to 740 up.
  const std::pair<i32, _t_QSFixedRect> turns[] = {{0, rectOf(100, 690, 130, 710)},
                                                  {90, rectOf(100, 710, 120, 740)},
                                                  {180, rectOf(70, 710, 100, 730)},
                                                  {270, rectOf(80, 680, 100, 710)}};
  for (const auto& [rotation, place] : turns) {
    page().put(Rotate_K, objects().newInteger(rotation));
    addSquare(turns[0].second, kPrint | kNoRotate);
    EXPECT_EQ(marksIn(place), 30 * 20) << rotation;
    EXPECT_TRUE(flatten());
    EXPECT_EQ(marksIn(place), 30 * 20) << rotation << ", as contents";
    // The flattened square is part of the contents now, so they are emptied for the next turn.
    setContents("");
  }
}

TEST_F(Pages, KeepTheirAnnotationsWhenOneCannotBeDrawn) {
  addSquare(kPrinted, kPrint);
  const CCosDict broken = addSquare(kNotPrinted, kPrint);
  // A matrix needs six numbers, so this appearance cannot be placed. The other square has to stay
  // an annotation too: flattening is all or nothing.
  CCosDict(CCosDict(broken.get(AP_K)).get(N_K)).put(Matrix_K, objects().newArray(0));
  EXPECT_FALSE(flatten());
  EXPECT_EQ(annotations(), 2);
}

TEST_F(Pages, KeepInheritedResourcesWhenAnnotationsJoinThem) {
  const CCosDict resources = objects().newDict(1, true), forms = PICosDictEnsure(resources, XObject_K);
  forms.put(hostCore_AtomFromString("Old"),
            PKStreamToXObject(PKCreateStreamFromString(objects(), "0 0 50 50 re f", nullptr, nullptr, false),
                              nullptr, nullptr, true));
  // The page now has only its parent's resources. In PDF a /Resources entry of its own would
  // replace the inherited one entirely, so a fresh dictionary for the flattened square would hide
  // Old.
  page().remove(Resources_K);
  CCosDict(page().get(Parent_K)).put(Resources_K, resources);
  setContents("/Old Do");
  addSquare(kPrinted, kPrint);
  EXPECT_TRUE(flatten());
  reopen();
  EXPECT_EQ(marksIn(rectOf(0, 0, 50, 50)), kFull);
  EXPECT_EQ(marksIn(kPrinted), kFull);
}

TEST_F(Pages, AreComparedByWhatTheyShow) {
  const auto hash = [&](bool skipFields) { return CVeranePage(document, 0).ContentHash(skipFields); };
  setContents("0 0 10 10 re f");
  addSquare(kPrinted, kPrint);
  const u32 before = hash(true);
  reopen();
  EXPECT_EQ(hash(true), before) << "the same in another file";

  addField("field", Tx_K, kNotPrinted);
  EXPECT_EQ(hash(true), before);
  EXPECT_NE(hash(false), before);
  setContents("0 0 10 11 re f");
  EXPECT_NE(hash(true), before);
}

TEST_F(Pages, ShowTheAnnotationsOfThePageThatTheyCopy) {
  addSquare(kPrinted, kPrint);
  const CCosDict square = addSquare(kNotPrinted, kPrint);
  square.put(Subtype_K, objects().newName(Widget_K));
  addField(square, "signature", Sig_K);
  const CCosDict broken = addField(addSquare(kNotShown, kPrint), "broken", Sig_K);
  broken.put(Subtype_K, objects().newName(Widget_K));
  CCosDict(CCosDict(broken.get(AP_K)).get(N_K)).put(Matrix_K, objects().newArray(0));
  reopen();
  // source is taken while it is still page 0. report then goes in front of it, so the helpers that
  // look at page 0 see the report.
  CVeranePage source(document, 0), report(document, -1, nullptr);
  const _t_QSFixedRect nowhere = rectOf(0, 0, 9, 9);
  hostPDModel_PageCreateAnnot(report, -2, Square_K, &nowhere);
  // What appears is contents, so even the annotation put on the report beforehand is gone. The
  // signature with the broken appearance is left out without spoiling the other two squares.
  report.ShowAnnotationsOf(source);
  EXPECT_EQ(marksIn(kPrinted), kFull);
  EXPECT_EQ(marksIn(kNotPrinted), kFull);
  EXPECT_EQ(marksIn(kNotShown), kNone);
  EXPECT_EQ(annotations(), 0);
}

TEST_F(Pages, AreDrawnAtTheirResolution) {
  setContents("0 0 306 792 re f");
  CVeranePage page(document, 0);
  // At 36 dots per inch a page of 612 by 792 units becomes 306 by 396 dots, and its black left
  // half 153 by 396. Each dot takes two bytes, and 0 is black.
  page.SetDPI(36);
  i32 width = 0, height = 0;
  const HostBlock<char> pixels = page.RenderPage(&width, &height);
  EXPECT_TRUE(width == 306 && height == 396);
  const u16* dots = reinterpret_cast<const u16*>(pixels.get());
  EXPECT_EQ(std::count(dots, dots + width * height, 0), 153 * 396);
}

TEST_F(Pages, AreComparedByTheirLook) {
  hostQuenView_SetPref(10, 1);
  CVeranePage kept(document, 0);
  const u32 blank = kept.VisualHash();
  EXPECT_EQ(hostQuenView_GetPref(10), 1);
  setContents("0 0 10 10 re f");  // in the last rows of the picture
  // The page object keeps its first hash although the contents changed. Going to another
  // resolution and back makes it look again.
  EXPECT_EQ(kept.VisualHash(), blank);
  kept.SetDPI(36);
  kept.SetDPI(72);
  const u32 marked = kept.VisualHash();
  EXPECT_NE(marked, blank);
  // Two stacked rectangles are other contents but the same picture, so the hash must be equal.
  setContents("0 0 10 5 re f 0 5 10 5 re f");
  EXPECT_EQ(CVeranePage(document, 0).VisualHash(), marked);
}

TEST_F(Pages, TellOfTheirSignaturesWhenTheyArrive) {
  addField("signature", Sig_K, kPrinted);
  addField("text", Tx_K, kNotPrinted);
  reopen();
  CVeraneDocument* const context = gpMain->GetDoc(document);
  context->RemoveSigAnnot(field("signature"));
  // Status 2 must not bring the signature in, status 1 must, and a repeated 1 must not count it
  // twice. The text field does not count.
  for (const auto& [status, count] : {std::pair<i8, i32>{2, 0}, {1, 1}, {1, 1}}) {
    CVeraneDocument::ProcessPagesCB(document, 0, 5, status, context);
    EXPECT_EQ(context->NumSigs(), count);
  }
}

TEST_F(Pages, HaveWhatTheirTreeSays) {
  const CCosDict parent = page().get(Parent_K);
  page().remove(MediaBox_K);
  PICosPutRect(objects(), parent, MediaBox_K, &kPrinted);
  // In PDF a missing CropBox stands for the MediaBox, which here only the parent has.
  EXPECT_EQ(FindKey(page(), CropBox_K), parent.get(MediaBox_K));
  parent.put(Parent_K, page());
  EXPECT_EQ(FindKey(page(), hostCore_AtomFromString("Missing")), CosObj()) << "a tree that bites its tail";
}

TEST_F(Pages, AreAddedWhereTheyAreWanted) {
  const auto number = [&](i32 after, const _t_QSFixedRect* box) {
    return hostPDModel_PageGetNumber(CVeranePage(document, after, box));
  };
  // Starting from one page, -2 appends (page 1), -5 goes to the front (page 0), 0 goes behind page
  // 0 (page 1), and 100, past the end, appends (page 4).
  EXPECT_EQ(number(-2, nullptr), 1);
  EXPECT_EQ(number(-5, &kPrinted), 0);
  EXPECT_EQ(number(0, nullptr), 1);
  EXPECT_EQ(number(100, nullptr), 4);
  i32 width = 0, height = 0;
  // There are five pages, 0 to 4, so 5 is out of range and gives page 0, made 50 wide above. Page
  // 1 was made without a box and is 792 high, so it did not take the size of page 0.
  CVeranePage(document, 5).GetSize(&width, &height);
  EXPECT_EQ(width, 50) << "the first one again";
  CVeranePage(document, 1).GetSize(&width, &height);
  EXPECT_EQ(height, 792);
}
