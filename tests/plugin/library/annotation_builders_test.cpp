// Annotations that are put together as maps, as they stand in the saved file.
#include "plugin/library/annotation_builders.h"

#include "tests/support/one_page.h"

namespace {

using AnnotationBuilders = OnePage;

TEST_F(AnnotationBuilders, PutEachKindIntoTheFile) {
  const _t_QSFixedRect rect = rectOf(100, 100, 200, 150);
  const _t_QSFixedPoint start{points(10), points(20)}, end{points(30), points(40)};
  // Two quadrilaterals of four corners each, that is 16 coordinates, the number expected in the
  // file below.
  const _t_QSFixedQuad quads[2] = {
      {{0, points(10)}, {points(50), points(10)}, {0, 0}, {points(50), 0}},
      {{0, points(30)}, {points(70), points(30)}, {0, points(20)}, {points(70), points(20)}}};
  const _t_PDColorValueRec red{1, {points(1), 0, 0, 0}};
  const CEStr words = EStrNewImpl("Look here", kESPDFText), author = EStrNewImpl("Me", kESPDFText);
  CAgg gesture;
  // Indexing the void value makes it a list, so the gesture becomes a list of two points.
  gesture[0] = start;
  gesture[1] = end;

  CAgg annots[9];
  SetCAggHighlightAnnot(annots[0], quads);
  SetCAggInkAnnot(annots[1], {gesture}, 2);
  SetCAggStrikeoutAnnot(annots[2], quads);
  SetCAggUnderlineAnnot(annots[3], quads);
  SetCAggSquigglyAnnot(annots[4], quads);
  SetCAggSquareAnnot(annots[5], &rect);
  SetCAggCircleAnnot(annots[6], &rect);
  SetCAggFreeTextAnnot(annots[7], &rect, EStrNewImpl("Helv", kESPDFText), 12, 0, 1);
  SetCAggTextAnnot(annots[8], &start);
  // The popup is added to the map of the text annotation and isn't a tenth map of its own.
  SetCAggAnnotPopup(annots[8], &rect, true);
  for (CAgg& annot : annots) {
    PrepareAnnotCAgg(annot, 0, false);
    SetCAggAnnotContents(annot, words, author);
    SetCAggAnnotColors(annot, &red, nullptr);
    // Passing null as the second colour must leave the key out altogether, rather than store an
    // empty colour.
    EXPECT_FALSE(annot.has("fillColor"));
    EXPECT_TRUE(CreateAnnot(document, annot));
  }
  CAgg nowhere;
  // A highlight without quadrilaterals covers nothing, and creating it is refused with false, not
  // with an error.
  SetCAggHighlightAnnot(nowhere, {});
  EXPECT_FALSE(CreateAnnot(document, nowhere));

  // From here the annotations are read from the saved file, so the checks cover what was written
  // and not what is still in memory.
  reopen();
  const CCosArray saved =
      CCosDict(hostPDModel_PageGetCosObj(CSmartPDPage(document.acquirePage(0)))).get(Annots_K);
  std::string kinds;
  for (i32 i = 0; i < saved.size(); ++i)
    kinds +=
        hostCore_AtomGetString(CCosName(CCosDict(saved.get(i)).get(Subtype_K)).value()) + std::string(" ");
  // Only the beginning is compared: the nine kinds must stand in the order of their creation, and
  // anything after them, such as a popup, is left open.
  EXPECT_TRUE(kinds.starts_with("Highlight Ink StrikeOut Underline Squiggly Square Circle FreeText Text "))
      << kinds;
  const CCosDict highlight = saved.get(0), ink = saved.get(1);
  EXPECT_EQ(CCosArray(highlight.get(QuadPoints_K)).size(), 16);
  EXPECT_EQ(CCosString(highlight.get(Contents_K)).value(), "Look here");
  EXPECT_EQ(CCosString(highlight.get(T_K)).value(), "Me");
  _t_QSFixedPoint last;
  // Coordinates lie one after another, so the second point starts at index 2, after the two
  // numbers of the first.
  CosArrayToFixedPoint(CCosArray(ink.get(InkList_K)).get(0), 2, &last);
  EXPECT_EQ(std::pair(last.h, last.v), std::pair(end.h, end.v));
}

}  // namespace
