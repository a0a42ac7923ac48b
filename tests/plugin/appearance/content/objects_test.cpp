// The forms, images and patterns that the writer of page content makes.
#include "plugin/appearance/content/operands.h"
#include "plugin/appearance/content/patterns.h"
#include "plugin/foundation/geometry/colour.h"
#include "tests/support/written_page.h"

namespace {

using namespace std::string_view_literals;

class ContentObjects : public WrittenPage {
 protected:
  // Gives the value in PDF syntax; a missing key comes out as null.
  static std::string spelled(CosObj dict, Atom key) { return objectOperand(CCosDict(dict).get(key)); }
  static CCosDict resource(CCosDict form, Atom type, const char* name) {
    return CCosDict(CCosDict(form.get(Resources_K)).get(type)).get(atom(name));
  }
  // Draws into the shared layout, so a second call in a test adds to the content and resources
  // already there. The box is set outright to 200 by 100 with its corner at (10, 30), away from
  // the origin on purpose of the turning test.
  CosObj square(i16 rotation = 0) {
    layout.rect(10.0, 30.0, 200.0, 100.0);
    layout.fill();
    layout.setBBox(rectOf(10, 30, 210, 130));
    return layout.createStream(objects(), rotation);
  }

  CLayout layout;
};

}  // namespace

TEST_F(ContentObjects, AreCompressedAbove256Bytes) {
  EXPECT_EQ(layout.createStream(objects(), 0), CosObj());
  layout.catString(std::string(256, ' '));
  // 256 bytes are still stored plain; the next space makes 257 and brings in the filter.
  EXPECT_EQ(spelled(layout.createRawStream(objects()), Filter_K), "null");
  layout.catString(" ");
  const CosObj stream = layout.createRawStream(objects());
  EXPECT_EQ(spelled(stream, Filter_K), "[ /FlateDecode ]");
  EXPECT_EQ(dataOf(stream), contentOf(layout));
}

TEST_F(ContentObjects, FormsBeginAtTheOriginHoweverTheyAreTurned) {
  for (const i16 rotation : {0, 90, 180, 270}) {
    CLayout caller;
    caller.addXObjectResource(Form_K, kNoAtom, square(rotation));
    caller.doForm(Form_K, true);
    const _t_QSFixedRect box = caller.getBBox(), size = rectOf(0, 0, 200, 100);
    _t_QSFixedMatrix matrix;
    _t_QSFixedRect expected;
    CLayoutGetFormMatrix(rotation, size, &matrix);
    hostQuenSupport_FixedMatrixTransformRect(&expected, &matrix, &size);
    // The combined bits are 0 only if both sides are 0, so the turned box starts at the origin
    // although the square was drawn at (10, 30).
    EXPECT_EQ(expected.left | expected.bottom, 0);
    for (const auto side :
         {&_t_QSFixedRect::left, &_t_QSFixedRect::bottom, &_t_QSFixedRect::right, &_t_QSFixedRect::top})
      EXPECT_NEAR(box.*side, expected.*side, points(0.01)) << rotation;
  }
}

TEST_F(ContentObjects, FormsListTheirResources) {
  CPrivateCosDoc other;
  other.create();
  // The repeated A is dropped and B counts as a second entry, hence two in the list. Both are
  // named P, and in the form's dictionary the first keeps the name, with the value 1.
  layout.addResource(Properties_K, A_K, P_K, other.newInteger(1));
  layout.addResource(Properties_K, A_K, P_K, objects().newInteger(2));
  layout.addResource(Properties_K, B_K, P_K, objects().newInteger(3));
  EXPECT_EQ(layout.getResourceList(false).size(), 2u);
  layout.setStrokeOpacity(points(0.25), Multiply_K);
  layout.makeTransparencyGroup(true, false);
  const CosObj form = square();
  EXPECT_EQ(spelled(form, Resources_K),
            "<< /ProcSet [ /PDF ] /Properties << /P 1 >> "
            "/ExtGState << /R0 << /Type /ExtGState /AIS false /BM /Multiply /CA 0.25 >> >> >>");
  EXPECT_EQ(spelled(form, Group_K), "<< /S /Transparency /I true >>");

  // A font brings Text into the ProcSet. It is filed under the resource name F, while
  // CLayoutGetFontName still answers Helv.
  layout.addFontResource(Helv_K, F_K, {});
  EXPECT_EQ(spelled(CCosDict(square()).get(Resources_K), ProcSet_K), "[ /PDF /Text ]");
  EXPECT_EQ(CLayoutGetFontName(resource(square(), Font_K, "F")), atom("Helv"));
  EXPECT_EQ(errorOf([&] { CLayoutGetFontName(form); }), kErrGeneral);
  // The entry for Solid comes without an object, and createStream then gives no form at all.
  layout.addPatternResource(Solid_K, kNoAtom, {});
  EXPECT_EQ(square(), CosObj());
}

TEST_F(ContentObjects, FormsAreWrappedForOpacity) {
  const CosObj form = square();
  // Full opacity in normal mode needs no wrapper, and unwrapping a form that has none gives the
  // same form back.
  EXPECT_EQ(CLayout::maybeWrapForOpacity(form, kFixedOne, normalBlendMode()), form);
  EXPECT_EQ(CLayout::maybeUnwrapFromOpacity(form), form);

  const CosObj wrapper = CLayout::maybeWrapForOpacity(form, points(0.5), normalBlendMode());
  EXPECT_EQ(dataOf(wrapper), "/R0 gs\n/MWFOForm Do\n");
  // Two layers lie around the form: the wrapper sets the graphics state and draws a transparency
  // group, and the group draws the form. Unwrapping takes off the outer one only.
  const CosObj group = CLayout::maybeUnwrapFromOpacity(wrapper);
  EXPECT_EQ(spelled(group, Group_K), "<< /S /Transparency >>");
  EXPECT_EQ(resource(group, XObject_K, "Form"), form);

  CLayout caller;
  caller.addXObjectResource(Form_K, kNoAtom, wrapper);
  caller.doForm(Form_K, false);
  // Black at half opacity over white gives 255 / 2, about 127.
  EXPECT_NEAR(shown(caller).colourAt(195, 95)[0], 127, 2);
}

TEST_F(ContentObjects, ImagesGetAMaskOnlyWhereTheyNeedOne) {
  // A pixel has four bytes, alpha first. A layer of 2 by 1 takes 8, so these 20 bytes hold two
  // layers and a rest of 4 that is left out. The literal is split after FF because letters from a
  // to f would be read as further digits of the escape.
  const CQSStm data(
      "\xFF\x10\x20\x30\x80\x40\x50\x60"
      "\xFF"
      "abc"
      "\xFF"
      "def"
      "\xFF"
      "ghi"sv);
  const CosObj form = CLayout::createLayeredARGBImageXObject(objects(), 2, 1, data);
  EXPECT_EQ(dataOf(form), "/Layer0 Do\n/Layer1 Do\n");
  EXPECT_EQ(spelled(form, BBox_K), "[ -0.0002 -0.0002 1.0002 1.0002 ]");
  const CCosDict first = resource(form, XObject_K, "Layer0"), second = resource(form, XObject_K, "Layer1");
  EXPECT_EQ(dataOf(first), "\x10\x20\x30\x40\x50\x60");
  EXPECT_EQ(dataOf(first.get(SMask_K)), "\xFF\x80");
  EXPECT_EQ(dataOf(second), "abcdef");
  // Both alpha bytes of this layer are FF, so there is nothing to mask.
  EXPECT_FALSE(second.known(SMask_K));

  EXPECT_EQ(CLayout::createLayeredARGBImageXObject(objects(), 0, 0, data), CosObj());
  EXPECT_EQ(errorOf([&] { CLayout::createRGBImageXObject(objects(), -1, -1, data); }), kErrBadParameter);
  // 65536 * 65536 is 2^32, which no longer fits 32 bits; the size is refused with an error instead
  // of wrapping to 0.
  EXPECT_EQ(errorOf([&] { CLayout::createARGBImageXObject(objects(), 65536, 65536, data); }),
            kErrOutOfMemory);
}

TEST_F(ContentObjects, PatternsAreFoundWhereTheyWerePut) {
  const CCosDict resources = objects().newDict(2);
  // Solid gets no pattern object, and asking for it doesn't even leave an empty Pattern dictionary
  // behind.
  EXPECT_EQ(PatternGetOrNew(resources, Solid_K), CosObj());
  EXPECT_EQ(objectOperand(resources), "<< >>");

  const Atom name = atom("vhatch"), spaceName = atom("Pattern+DeviceRGB");
  const CosObj pattern = PatternGetOrNew(resources, name);
  EXPECT_EQ(PatternGetOrNew(resources, name), pattern);
  EXPECT_EQ(dataOf(pattern), "q 1 i  1 J 1 j 0.25 w 10 M []0 d 1 -2 m 1 4 l S Q ");
  EXPECT_EQ(spelled(pattern, BBox_K), "[ 0 0 2 2 ]");
  const CosObj space = SimplePatternColorSpaceGetOrNew(resources, DeviceRGB_K);
  EXPECT_EQ(ColorSpaceGet(resources, spaceName), space);
  PatternDelete(resources, name);
  ColorSpaceDelete(resources, spaceName);
  // Deleting takes out the entries but leaves their emptied dictionaries.
  EXPECT_EQ(objectOperand(resources), "<< /Pattern << >> /ColorSpace << >> >>");

  const CLayout::Colour orange{kRGB, {kFixedOne, points(0.5)}};
  // The blue that isn't given is 0, and 0.5 * 255 = 127.5 is cut to 7F. The sv suffix keeps the
  // closing zero byte in the expected data.
  EXPECT_EQ(dataOf(RGBSampledFunctionNew(objects(), {&orange, 1})), "\xFF\x7F\0"sv);
}
