// Default appearances as they are read, and as they are after their font was renamed.
#include "plugin/library/fonts/da_parser.h"
#include "plugin/library/fonts/embedded_fonts.h"
#include "plugin/library/fonts/font_renaming.h"
#include "tests/plugin/appearance/fonts/fixture.h"
#include "tests/support/installed_fonts.h"

namespace {

using DefaultAppearances = FontStoreTest;

// One long appearance is read and its values checked, then broken ones are tried, each with its
// own error code. Reopening first gives a document without changes, which the last line needs.
TEST_F(DefaultAppearances, AreReadOrRefusedAndLeaveTheDocumentClean) {
  reopen();
  TextAppearance_t read;
  // Turns a thrown HostError into its code, with 0 for success. All calls write to the same
  // `read`, so its values are checked before the next text is parsed.
  const auto parse = [&](const std::string& text) {
    try {
      DAParser(objects().newString(std::string_view(text))).parseString(&read);
      return 0;
    } catch (const HostError& error) {
      return error.code;
    }
  };
  // Covers the odd but valid forms: marked content with a nested dictionary is passed over, #20 in
  // a name is a blank, and operands may stand in an array. TD sets the leading to the negative of
  // its second operand, and the operator " sets the word spacing from its first.
  EXPECT_EQ(parse("/Tag <</A <</B 1>>>> BDC /He#20lv 12 Tf [0 0.5 1] rg 1 0 0 0 K 2 1 TD 40000 Tz 1 0 0 1 5 "
                  "6 Tm 2 Tr 3 4 (x) \""),
            0);
  EXPECT_EQ(nameOf(read.font), "He lv");
  EXPECT_EQ(std::tuple(read.fill.space, read.fill.value[1], read.stroke.space, read.stroke.value[0]),
            std::tuple(1, points(0.5), 2, points(1)));
  // 40000 is beyond the 32767 that a 16.16 number can hold, so the scale stops at INT32_MAX
  // instead of wrapping round to a negative value.
  EXPECT_EQ(std::tuple(read.fontSize, read.leading, read.horizontalScale, read.matrix.h, read.renderMode,
                       read.wordSpacing),
            std::tuple(points(12), -points(1), INT32_MAX, points(5), 2, points(3)));

  // Twenty thousand dictionaries are opened and none closed. This must end in an error, not in a
  // stack overflow.
  std::string deep;
  for (int i = 0; i < 20000; ++i) deep += "<</A";
  const std::pair<std::string, i32> refused[] = {
      {"1 2 re", kErrUnknownOperator}, {"/Helv Tf", kErrOperandNotNumber}, {"1 2 sc", kErrOperandCount},
      {"<<1 2>>", kErrKeyNotName},     {"<</A 1", kErrKeyNotName},         {deep, kErrBadParameter}};
  for (const auto& [text, code] : refused) EXPECT_EQ(parse(text), code) << text.substr(0, 20);
  EXPECT_FALSE(hostPDModel_DocGetFlags(document) & kDocNeedsSave);
}

TEST_F(DefaultAppearances, FollowTheirFontWhenItIsRenamed) {
  const CCosDict font = objects().newDict(4, true), descriptor = objects().newDict(2, true);
  font.put(Type_K, objects().newName(Font_K));
  font.put(Subtype_K, objects().newName(TrueType_K));
  font.put(BaseFont_K, objects().newName(T_K));
  font.put(FontDescriptor_K, descriptor);
  descriptor.put(FontName_K, objects().newName(T_K));
  descriptor.put(FontFile2_K, objects().newStream(CQSStm(std::string_view("glyphs"))));
  CCosDict(PICosDictEnsure(store(), Font_K)).put(T_K, font);

  const _t_QSFixedRect rect = rectOf(0, 0, 9, 9);
  // #54 is the letter T, so this name means the font too. The /T before gs names a graphics state
  // and must stay as it is.
  addField("own", Tx_K, rect).put(DA_K, objects().newString("/T gs 1 Tc/#54 9 Tf 0 g"));
  // Only begins with the font's name, so it must not change.
  addField("other", Tx_K, rect).put(DA_K, objects().newString("/TT 9 Tf"));
  // An annotation whose subtype isn't a name: the search must get past it to those that follow.
  addAnnotation(Widget_K, rect).put(Subtype_K, objects().newInteger(1));
  addField("inherited", Tx_K, rect);
  CCosDict(catalog().get(QuenForm_K)).put(DA_K, objects().newString("/T 0 Tf"));
  const CCosDict comment = addAnnotation(FreeText_K, rect);
  comment.put(DA_K, objects().newString("[1 0 0] rg /T 12 Tf"));
  // The style string names the font as well. It is removed, not rewritten: null is expected for it
  // below.
  comment.put(DS_K, objects().newString("font: T"));

  Atom renamed = kNoAtom;
  EXPECT_FALSE(MakeDocSafeForFont(objects(), T_K, &renamed, false)) << "no installed font clashes with it";
  // The last argument asks for the renaming even without a clash.
  ASSERT_TRUE(MakeDocSafeForFont(objects(), T_K, &renamed, true));
  const std::string name = "/" + nameOf(renamed), prefix = FontWasRenamed(renamed).value();
  reopen();
  EXPECT_EQ(shown(field("own"), {DA_K}), "(/T gs 1 Tc" + name + " 9 Tf 0 g)");
  EXPECT_EQ(shown(field("other"), {DA_K}), "(/TT 9 Tf)");
  EXPECT_EQ(shown(field("inherited"), {DA_K}), "(" + name + " 0 Tf)");
  // Index 4 is the comment, the fifth annotation added.
  EXPECT_EQ(shown(hostPDModel_PageGetAnnot(CSmartPDPage(document.acquirePage(0)), 4), {DA_K, DS_K}),
            "([1 0 0] rg " + name + " 12 Tf) null");

  const CCosDict saved = FontGet(store(), renamed);
  EXPECT_EQ(shown(saved, {BaseFont_K}), name);
  // The prefix is taken off before the font is unembedded, which leaves the old name and no font
  // file.
  EXPECT_TRUE(RemoveRenamePrefixFromFont(prefix, saved));
  UnembedFont(saved);
  EXPECT_EQ(shown(saved.get(FontDescriptor_K), {FontName_K, FontFile2_K}), "/T null");
  // A rename prefix is six capitals and a hyphen with a name behind it. Each of these misses one
  // part: a small letter, only five letters, an underscore, and nothing after the letters.
  for (const char* plain : {"ABCDEf-Name", "ABCDE-Name", "ABCDEF_Name", "ABCDEF"})
    EXPECT_FALSE(FontWasRenamed(atom(plain)));
}

TEST_F(DefaultAppearances, ChangeOnlyWhereTheyChooseTheFont) {
  // Names inside strings, even nested or escaped, and after % are left alone. A bad size or a
  // string cut short doesn't prevent the change. The answer is null when a later Tf picks another
  // font, or when an operator such as S doesn't belong in an appearance.
  const std::pair<const char*, const char*> cases[] = {
      {"(\\) (/T 1 Tf) /T 2 Tf) Tj /T 9 Tf % /T 3 Tf",
       "((\\) (/T 1 Tf) /T 2 Tf) Tj /ABCDEF-T 9 Tf % /T 3 Tf)"},
      {"/T [9] Tf", "(/ABCDEF-T [9] Tf)"},
      {"/T 9 Tf (cut short\\", "(/ABCDEF-T 9 Tf (cut short\\)"},
      {"/T 9 Tf /Helv 9 Tf", "null"},
      {"/T 9 Tf S", "null"},
  };
  for (const auto& [before, after] : cases)
    EXPECT_EQ(shown(RenameFontInDefaultAppearance("ABCDEF-", T_K, objects().newString(before))), after);
}

TEST_F(DefaultAppearances, AreFoundInAnAncestorOrInTheForm) {
  const CCosDict parent = addField(objects().newDict(2, true), "parent", Tx_K);
  const CCosDict widget = addAnnotation(Widget_K, rectOf(0, 0, 9, 9)), form = catalog().get(QuenForm_K);
  widget.put(Parent_K, parent);
  form.put(DA_K, objects().newString("0 g"));
  // `dict` starts at the widget and has to end at the topmost ancestor, even when the value comes
  // from the form. `foundIn` tells the holder of the value, or that ancestor when there is none.
  const auto lookUp = [&](Atom key, bool useFormDefault, CosObj holder) {
    CosObj dict = widget, foundIn;
    const CosObj value = PICosObjInheritedValueEx(&dict, key, useFormDefault, &foundIn);
    EXPECT_TRUE(dict == parent && foundIn == holder);
    return shown(value);
  };
  EXPECT_EQ(lookUp(FT_K, true, parent), "/Tx");
  EXPECT_EQ(lookUp(DA_K, true, form), "(0 g)");
  EXPECT_EQ(lookUp(DA_K, false, parent), "null");
}

using EmbeddedFonts = FontStoreTest;

TEST_F(EmbeddedFonts, MakeWayForANewOneOnlyWhenTheyAreRestricted) {
  const InstalledFonts installed(folder);
  installed.install("DejaVuSans.ttf");
  installed.install("DejaVuSerif.ttf", InstalledFonts::kPreviewAndPrint);
  const Atom free = atom("DejaVu Sans"), restricted = atom("DejaVu Serif");
  const auto fileOf = [](CCosDict font) { return CCosDict(font.get(FontDescriptor_K)).get(FontFile2_K); };
  const CCosDict lender = FontNew(store(), free), old = FontNew(store(), restricted);
  // Borrows the free font's file, so that the document seems to have the restricted font embedded.
  CCosDict(old.get(FontDescriptor_K)).put(FontFile2_K, fileOf(lender));
  addField("text", Tx_K, rectOf(0, 0, 9, 9)).put(DA_K, objects().newString("/DejaVu#20Serif 9 Tf"));
  EXPECT_TRUE(PDSysFontByNameForUsage(restricted, 1)) << "there is no other format of it";
  EXPECT_FALSE(PDSysFontByNameForUsage(atom("Nowhere"), 1));

  Atom renamed = kNoAtom;
  // Even with the last argument true, the free font is left alone, while the restricted one is
  // renamed without it.
  EXPECT_FALSE(MakeDocSafeForFont(objects(), free, &renamed, true));
  ASSERT_TRUE(MakeDocSafeForFont(objects(), restricted, &renamed, false));
  // The old font lives on under the new name, and a newly made one takes over the old name.
  EXPECT_EQ(FontGet(store(), renamed), old);
  EXPECT_NE(FontGet(store(), restricted), old);

  const std::string operators = "/" + FontWasRenamed(renamed).value() + "DejaVu#20Serif 9 Tf";
  // Text set in either font must still be readable on the same page.
  EXPECT_EQ(textRead("BT 9 99 Td " + operators + " (old) Tj /DejaVu#20Serif 9 Tf ( new) Tj ET"), "old new");
  EXPECT_EQ(shown(field("text"), {DA_K}), "(" + operators + ")");
}

}  // namespace
