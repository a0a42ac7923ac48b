// Numbers in arrays, inherited values, content streams, and pages that are drawn in other documents.
#include "host/api/verane.h"
#include "host/test/driver.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/page_form.h"
#include "tests/plugin/foundation/cos/fixture.h"

namespace {

template <class... Numbers>
CCosArray numbers(CCosDoc doc, Numbers... values) {
  return newArray(doc, doc.newFixed(points(values))...);
}

_t_QSFixedRect rect(double left, double bottom, double right, double top) {
  // The arguments follow the order of a PDF rectangle, but the structure holds top before bottom.
  return {points(left), points(top), points(right), points(bottom)};
}

std::vector<double> numbersOf(CCosArray array) {
  std::vector<double> values;
  // Fixed numbers count in 65536ths: 98304 is read as 1.5.
  for (i32 i = 0; i < array.size(); ++i) values.push_back(CCosFixed(array.get(i)).value() / 65536.0);
  return values;
}
using Numbers = std::vector<double>;

_t_QSFixedMatrix matrixOf(CosObj form) {
  _t_QSFixedMatrix matrix;
  PICosGetMatrix(form, Matrix_K, &matrix);
  return matrix;
}

// What a page's content does to a form that it draws.
_t_QSFixedMatrix matrixIn(const std::string& content) {
  int a, b, c, d, h, v;
  // Takes whole numbers alone. A fraction such as 0.5 would stop the match before all six are read
  // and fail the check.
  EXPECT_EQ(std::sscanf(content.c_str(), "q %d %d %d %d %d %d cm", &a, &b, &c, &d, &h, &v), 6) << content;
  return {a * kFixedOne, b * kFixedOne, c * kFixedOne, d * kFixedOne, h * kFixedOne, v * kFixedOne};
}

CPDDoc newDocument(const _t_QSFixedRect& mediaBox) {
  CPDDoc doc;
  doc.create();
  // The new page comes with a hold on it that is given back at once; the document keeps the page.
  hostPDModel_PageRelease(doc.createPage(-1, mediaBox));
  return doc;
}

// 612 by 792 points. Drawn at 72 dots per inch, a point is a pixel, which gives the size of the
// buffer in pictureOf.
constexpr _t_QSFixedRect kLetterPage{0, 792 * kFixedOne, 612 * kFixedOne, 0};

std::vector<u16> pictureOf(CPDDoc doc) {
  std::vector<u16> pixels(612 * 792);
  _t_PDPage* const page = doc.acquirePage(0);
  EXPECT_EQ(hostPDModel_PageDrawToPixels(page, &kLetterPage, 72, pixels.data(), 612, 792), 1);
  hostPDModel_PageRelease(page);
  return pixels;
}

// Pixels that differ for the eye.
i32 differences(const std::vector<u16>& a, const std::vector<u16>& b) {
  i32 count = 0;
  // Compares the lowest five bits of each pixel, from 0 to 31. 31 against 27 passes as equal, 31
  // against 26 counts as different.
  for (size_t i = 0; i < a.size(); ++i) count += std::abs((a[i] & 31) - (b[i] & 31)) > 4;
  return count;
}

}  // namespace

TEST_F(CosWrappers, ReadNumbersFromArrays) {
  CPrivateCosDoc doc;
  doc.create();
  const CCosDict root = doc.getRoot();
  const struct {
    CosObj array;
    // Expected values stand in the structure's order of left, top, right, bottom. Numbers beyond
    // the range of a fixed number, such as 40000, are held at its limits. A wrong entry, a short
    // array or no array at all gives a rectangle of zeros.
    _t_QSFixedRect expected;
  } rects[] = {
      {numbers(doc, 1.5, 2, 3, 4), rect(1.5, 2, 3, 4)},
      {newArray(doc, doc.newInteger(-40000), doc.newInteger(0), doc.newInteger(40000), doc.newInteger(10)),
       {INT32_MIN, points(10), INT32_MAX, 0}},
      {newArray(doc, doc.newInteger(1), doc.newInteger(1), doc.newName(A_K), doc.newInteger(1)), {}},
      {numbers(doc, 1, 2, 3), {}},
      {doc.newInteger(1), {}},
  };
  for (const auto& test : rects) {
    // Starts with nines, so a read that fails without setting the rectangle would be noticed.
    _t_QSFixedRect read = rect(9, 9, 9, 9);
    root.put(Rect_K, test.array);
    PICosGetRect(root, Rect_K, &read);
    PICosPutRect(doc, root, BBox_K, &read);
    // The expected rectangle is written the same way as the one that was read, so both pass
    // through the same rounding before they are compared.
    PICosPutRect(doc, root, CropBox_K, &test.expected);
    EXPECT_EQ(numbersOf(root.get(BBox_K)), numbersOf(root.get(CropBox_K)));
  }

  const CCosArray quads = numbers(doc, 0);
  // Eight different values, so that corners written in one order and read in another would show.
  const _t_QSFixedQuad quad{{1, 2}, {3, 4}, {5, 6}, {7, 8}};
  CosArrayFromFixedQuad(quads, 1, &quad);
  _t_QSFixedQuad read;
  CosArrayToFixedQuad(quads, 1, &read);
  EXPECT_TRUE(read.tl == quad.tl && read.tr == quad.tr && read.bl == quad.bl && read.br == quad.br);

  // Rect_K still holds the integer of the last case, which has to give way to a dictionary. Asked
  // again, the existing dictionary is returned, even when an indirect one is wanted. An array in
  // turn replaces the dictionary.
  const CosObj dict = PICosDictEnsure(root, Rect_K);
  EXPECT_EQ(hostCos_ObjGetType(dict), kCosDict) << "in place of the number";
  EXPECT_EQ(PICosDictEnsureEx(root, Rect_K, true), dict);
  EXPECT_TRUE(CCosObj(PICosArrayEnsure(root, Rect_K, true)).isIndirect());

  const std::string bytes(65'536, 'x');
  // The limit itself still fits: 10 bytes with a limit of 10 make a string, with a limit of 9 a
  // stream.
  EXPECT_EQ(hostCos_ObjGetType(PICosObjStringOrStream(doc, "0123456789", 10)), kCosString);
  EXPECT_EQ(hostCos_ObjGetType(PICosObjStringOrStream(doc, "0123456789", 9)), kCosStream);
  // A stream although the limit is higher than 65,536, so a generous limit doesn't force long data
  // into a string. Its length under 1000 shows that it is compressed.
  const CCosStream stream = PICosObjStringOrStream(doc, bytes, 100'000);
  EXPECT_EQ(dataOf(stream), bytes);
  EXPECT_LT(stream.length(), 1000);
}

TEST_F(CosWrappers, EndInTreesThatLeadBack) {
  CPrivateCosDoc doc;
  doc.create();
  const CCosDict page = doc.newDict(1, true), tree = doc.newDict(1, true), form = doc.newDict(1);
  // Page and tree are each other's parent. A search for a value that neither has must notice that
  // it is back where it began.
  page.put(Parent_K, tree);
  tree.put(Parent_K, page);
  tree.put(MediaBox_K, numbers(doc, 0, 0, 10, 20));
  tree.put(Rotate_K, doc.newFixed(points(90)));
  form.put(DA_K, doc.newName(A_K));
  CCosDict(doc.getRoot()).put(QuenForm_K, form);

  _t_QSFixedRect box;
  // Neither dictionary has a crop box, so the media box inherited from tree takes its place.
  QFCosGetCropBox(page, &box);
  EXPECT_EQ(box.top, points(20));
  EXPECT_EQ(QFCosGetGetRotate(page), 0) << "a real number is none";
  CosObj holder;
  // The holder tells which dictionary supplied the value, here the parent and not the page asked.
  PICosObjInheritedValue(page, Rotate_K, false, &holder);
  EXPECT_EQ(holder, tree);
  EXPECT_EQ(PICosObjInheritedValue(page, DA_K), CosObj());
  // With the third argument true, the search goes on to the form dictionary in the root once the
  // parents have nothing.
  EXPECT_EQ(PICosObjInheritedValue(page, DA_K, true), form.get(DA_K));

  // The children lead back to page as well, and one of them is no dictionary.
  page.put(children_K, newArray(doc, tree, doc.newInteger(1)));
  tree.put(children_K, newArray(doc, page));
  page.put(T_K, doc.newInteger(1));
  tree.put(T_K, doc.newInteger(1));
  // Removes the entry below the starting dictionary but not from it, even though page is reached
  // again as a child of tree.
  QFRecursiveCosDictRemove(page, T_K);
  EXPECT_TRUE(page.known(T_K));
  EXPECT_FALSE(tree.known(T_K));
}

TEST_F(CosWrappers, MakeFormsOfText) {
  CPrivateCosDoc doc;
  doc.create();
  // Compression starts above 300 bytes: 300 stay plain although it is asked for, 301 are
  // compressed.
  const std::string shortText(300, ' '), longText(301, ' ');
  EXPECT_FALSE(CCosStream(PKCreateStreamFromString(doc, shortText, nullptr, nullptr, true)).known(Filter_K));
  EXPECT_FALSE(CCosStream(PKCreateStreamFromString(doc, longText, nullptr, nullptr, false)).known(Filter_K));
  const CCosStream compressed = PKCreateStreamFromString(doc, longText, nullptr, nullptr, true);
  EXPECT_EQ(CCosName(compressed.get(Filter_K)).value(), Atom(FlateDecode_K));
  EXPECT_EQ(dataOf(compressed), longText);
  EXPECT_EQ(numbersOf(compressed.get(BBox_K)), (Numbers{0, 0, 100, 100}));

  const char* const lines[] = {"q", "1 g", "", "Q"};
  // The empty line ends the list, so the Q after it isn't written.
  const CCosStream stream = PKCreateStreamFromStringArray(doc, lines, nullptr, nullptr, true, false);
  EXPECT_EQ(dataOf(stream), "q\n1 g\n");

  const _t_QSFixedMatrix twice{points(2), 0, 0, points(2), 0, 0},
      aside{kFixedOne, 0, 0, kFixedOne, points(10), 0};
  // The last argument says whether the stream itself may be changed. With false a copy becomes the
  // form and the stream stays as it was.
  const CCosStream copy = PKStreamToXObject(stream, &twice, nullptr, false);
  EXPECT_NE(copy, stream);
  EXPECT_FALSE(stream.known(Subtype_K));
  EXPECT_EQ(PKStreamToXObject(copy, nullptr, nullptr, true), copy);
  EXPECT_EQ(numbersOf(copy.get(Matrix_K)), (Numbers{2, 0, 0, 2, 0, 0}));
  // The new matrix is applied after the one already there, which moves by 10. The other way round,
  // the move would be doubled to 20.
  PKStreamToXObject(copy, &aside, nullptr, true);
  EXPECT_EQ(numbersOf(copy.get(Matrix_K)), (Numbers{2, 0, 0, 2, 10, 0}));
  EXPECT_EQ(numbersOf(CCosStream(PKStreamToXObject(stream, nullptr, nullptr, false)).get(Matrix_K)),
            (Numbers{1, 0, 0, 1, 0, 0}));

  const CCosStream drawing = PKXObjectToStream(copy, nullptr, nullptr);
  EXPECT_EQ(dataOf(drawing), "q 1 0 0 1 0 0 cm /FRM Do Q");
  // The content names the form as FRM, so the resources must lead from that name to the form.
  EXPECT_EQ(CCosDict(CCosDict(drawing.get(Resources_K)).get(XObject_K)).get(FRM_K), copy);
  EXPECT_EQ(dataOf(PKXObjectToStream(copy, &aside, nullptr)), "q 1 0 0 1 10 0 cm /FRM Do Q");

  // A form of 100 by 100 points, shown twice as large on a page that is turned by 90 degrees.
  copy.remove(Matrix_K);
  QFPDFormMakeStampAppearance(copy, 90, &twice);
  _t_QSFixedMatrix matrix = matrixOf(copy);
  _t_QSFixedRect box = rect(0, 0, 100, 100);
  // The matrix is applied to the form's corners to see where they land. The tolerances are in
  // 65536ths of a point, so 1000 is about 0.015 points.
  hostQuenSupport_FixedMatrixTransformRect(&box, &matrix, &box);
  EXPECT_NEAR(box.left, 0, 10);
  EXPECT_NEAR(box.bottom, 0, 10);
  EXPECT_NEAR(box.top, points(200), 1000);

  // Characters with a meaning in PDF syntax, the space and bytes beyond ASCII become # and two
  // hexadecimal digits; letters and digits stay.
  EXPECT_EQ(WritePDFAtom(hostCore_AtomFromString("x#y (1)\xE9")), "/x#23y#20#281#29#E9");
}

TEST_F(CosWrappers, DrawPagesInOtherDocumentsWhereTheyWere) {
  CPDDoc doc = open("pdftex_form.pdf"), report = newDocument(kLetterPage);
  const CCosDict page = firstPage(doc), target = firstPage(report);
  const CCosDoc destination(target);
  // Annotations go before the reference picture is taken, so that it shows the page's contents
  // alone, like the forms.
  page.remove(Annots_K);
  const std::vector<u16> expected = pictureOf(doc);
  EXPECT_GT(differences(pictureOf(report), expected), 100) << "empty so far";
  for (const i32 rotation : {0, 90, 180, 270}) {
    page.put(Rotate_K, CCosDoc(page).newInteger(rotation));
    const CosObj form = QFPDFormFromCoPage(destination, page);
    const std::string drawing = QFCreateWrapperContents(page, "a b");
    EXPECT_TRUE(drawing.ends_with(" cm /a#20b Do Q")) << drawing;

    _t_QSFixedMatrix both = matrixOf(form);
    const _t_QSFixedMatrix onPage = matrixIn(drawing);
    // The form's own matrix followed by the one in the contents must cancel out to the identity,
    // whatever the rotation. Subtracting one from a and d below makes all six parts comparable
    // with 0.
    hostQuenSupport_FixedMatrixConcat(&both, &onPage, &both);
    const QSFixed parts[] = {both.a - kFixedOne, both.b, both.c, both.d - kFixedOne, both.h, both.v};
    for (const QSFixed part : parts) EXPECT_NEAR(part, 0, points(0.02)) << rotation;

    // Contents and form are replaced in every turn, while the resource dictionaries made in the
    // first turn are used again.
    target.put(Contents_K, newStream(destination, drawing));
    const CosObj xObjects = PICosDictEnsure(PICosDictEnsure(target, Resources_K), XObject_K);
    hostCos_DictPut(xObjects, hostCore_AtomFromString("a b"), form);
    EXPECT_EQ(differences(pictureOf(report), expected), 0) << rotation;
  }
  doc.close();
  report.close();
}

TEST_F(CosWrappers, JoinTheContentsOfAPage) {
  CPDDoc doc = newDocument(rect(0, 0, 100, 200));
  const CCosDoc objects = doc.getCosDoc();
  const CCosDict page = firstPage(doc);
  const CCosArray inner = newArray(objects, newStream(objects, "2\n"));
  // The array contains itself, so joining the contents must not follow it a second time.
  inner.put(1, inner);
  // Used twice on purpose. A stream may be repeated and is written both times; the null, the
  // number and the empty stream add nothing.
  const CosObj again = newStream(objects, "1");
  page.put(Contents_K,
           newArray(objects, again, CosObj(), objects.newInteger(5), inner, newStream(objects, ""), again));
  page.put(CropBox_K, newArray(objects, objects.newName(A_K)));
  page.put(Rotate_K, objects.newName(A_K));
  // Builds a new form on each call, so the later checks see the changed page and permissions.
  const auto contentOf = [&] { return dataOf(QFPDFormFromCoPage(objects, page)); };
  EXPECT_EQ(contentOf(), "q\n1\n2\n1\nQ\n") << "damaged entries hide nothing";
  page.remove(Contents_K);
  EXPECT_EQ(contentOf(), "q\nQ\n");

  hostTest_RefusePermission(doc, 1, 5);
  EXPECT_EQ(contentOf(), "q\nQ\n");
  // Refusing 5 left the form unchanged; with 9 refused, a null object comes back in place of a
  // form.
  hostTest_RefusePermission(doc, 1, 9);
  EXPECT_EQ(QFPDFormFromCoPage(objects, page), CosObj());
  doc.close();
}

namespace {

// Kept outside the function because the host calls it through a plain pointer, which can't carry a
// reference to the test's own variables.
std::vector<CosObj> drawnAnnots;

// Stands in for the drawing of annotations.
CosObj drawAnnots(_t_CosDoc* destination, _t_PDPage*, const CosObj* annots, i32 count, CosObj) {
  drawnAnnots.assign(annots, annots + count);
  return newStream(destination, "annotations");
}

}  // namespace

// A page with a red and a blue square.
class PageForms : public CosWrappers {
 protected:
  PageForms() {
    hostPDModel_PageAddContentStream(
        page, newStream(objects, "1 0 0 rg 10 10 20 20 re f 0 0 1 rg 200 200 20 20 re f"));
  }
  ~PageForms() override {
    // The page is released before its document is closed.
    hostPDModel_PageRelease(page);
    doc.close();
  }

  // The order of these three members matters: each is initialized from the ones above it.
  CPDDoc doc = newDocument(rect(0, 0, 400, 400));
  const CCosDoc objects = doc.getCosDoc();
  _t_PDPage* const page = doc.acquirePage(0);
};

TEST_F(PageForms, ShowVisibleAnnotations) {
  const auto addAnnot = [&](double left, i32 flags, std::initializer_list<const char*> names) {
    const _t_QSFixedRect box = rect(left, 50, left + 10, 60);
    const CCosDict annot = hostPDModel_PageCreateAnnot(page, -2, Square_K, &box);
    annot.put(F_K, objects.newInteger(flags));
    for (const char* name : names) annot.put(hostCore_AtomFromString(name), objects.newDict(0));
    return annot;
  };
  const CosObj shown = addAnnot(300, 4, {"AP"}), drawnByViewers = addAnnot(290, 4, {});
  // These three must be left out: hidden by flag 2, not viewed by flag 32, or a reply by its IRT
  // entry. They stand at 5, left of everything else, so counting one of them would move the left
  // edge of BBox_K from 10 to 5.
  addAnnot(5, 2, {"AP"});
  addAnnot(5, 32, {"AP"});
  addAnnot(5, 4, {"AP", "IRT"});

  AnyCallback entries[11];
  // The drawing call is looked up at index 10, which is why the table has eleven places for a
  // count of 10.
  entries[10] = AnyCallback(&drawAnnots);
  HostTable table{.version = 1, .count = 10, .entries = entries};
  gVeranePrivHFT = &table;
  i32 count = -1;
  const CCosStream form = QFPDFormFromPage(objects, page, {.flatten = true, .flattened = &count});
  EXPECT_EQ(count, 2);
  EXPECT_EQ(drawnAnnots, (std::vector{shown, drawnByViewers}));
  // The annotations follow the Q, so the graphics state left by the page's contents doesn't affect
  // them.
  EXPECT_TRUE(dataOf(form).ends_with("\nQ\nannotations\n"));
  // From the red square's corner at 10, 10 to the annotation's right edge at 300 + 10 and the blue
  // square's top at 200 + 20.
  EXPECT_EQ(numbersOf(form.get(BBox_K)), (Numbers{10, 10, 310, 220}));
}

TEST_F(PageForms, LeaveOutWhatIsClipped) {
  const _t_QSFixedRect clip = rect(0, 0, 100, 100);
  i32 count = -1;
  const CCosStream form =
      QFPDFormFromPage(objects, page, {.whiteBackground = true, .clip = &clip, .flattened = &count});
  EXPECT_EQ(count, 0);
  EXPECT_EQ(numbersOf(form.get(BBox_K)), (Numbers{0, 0, 100, 100}));
  const std::string content = dataOf(form);
  // White has to be painted first, or it would cover the red square. The blue one, which starts at
  // 200, lies outside the clip and is dropped from the contents.
  const size_t white = content.find("0 0 100 100 re"), red = content.find("10 10 20 20 re");
  EXPECT_LT(white, red) << content;
  EXPECT_NE(red, content.npos);
  EXPECT_EQ(content.find("200"), content.npos);
}
