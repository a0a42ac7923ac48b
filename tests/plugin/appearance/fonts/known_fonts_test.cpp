// The fonts that have abbreviations, and the encodings that fonts share.
#include "plugin/appearance/fonts/shared_encodings.h"
#include "tests/plugin/appearance/fonts/fixture.h"

namespace {

// Makes fonts, encodings and Unicode maps in the form's font store and checks their entries, in
// memory or after reopening the saved file. The Asian fonts can be made once installFiles has put
// files with the right names in the folder, while the Latin ones need none. Calls that find
// nothing or cannot make an object answer with the null object, CosObj().
class KnownFonts : public FontStoreTest {
 protected:
  // The files are empty, so their names alone decide which fonts count as present. The folder
  // given to the host is a sibling of Resource. FontTerm comes last so that the next question
  // about fonts meets the new files, even in a test that has already listed the fonts.
  void installFiles(std::initializer_list<const char*> files) const {
    const std::string fonts = folder + "/Resource/CIDFont/";
    std::filesystem::create_directories(fonts);
    for (const char* file : files) std::ofstream(fonts + file);
    hostTest_SetFolder(1, 0, (folder + "/Reader").c_str());
    FontTerm();
  }
  // Puts a blank after each name, so the expected lists end in one too.
  static std::string abbreviationsFrom(i32 first) {
    std::string names;
    for (i32 n = first; n < FontStoreGetNumFonts(); ++n) names += nameOf(FontStoreGetNthFontName(n)) + ' ';
    return names;
  }
};

TEST_F(KnownFonts, AreTheFourteenAndThoseWhoseFilesAreThere) {
  EXPECT_EQ(abbreviationsFrom(0), "Cour CoOb CoBo CoBO Helv HeOb HeBo HeBO TiRo TiIt TiBo TiBI Symb ZaDb ");
  EXPECT_EQ(FontStoreGetNthFontName(14), kNoAtom);
  EXPECT_EQ(nameOf(FontGetBaseName(atom("HeBo"))), "Helvetica-Bold");
  EXPECT_EQ(nameOf(FontGetBaseName(Helvetica_K)), "Helvetica");
  EXPECT_EQ(nameOf(FontGetAbbrevName(Helvetica_K)), "Helv");
  EXPECT_STREQ(FontGetLanguage(ZapfDingbats_K), "ENU");
  char name[32];
  EXPECT_STREQ(FontGetUIName(TiBI_K, name, sizeof name), "Times Bold-Italic");

  // Without its file a font is still known as a CID font, but it has no type and cannot be made.
  EXPECT_EQ(FontGetType(KaGo_K), kUnknownFont);
  EXPECT_TRUE(isBaseCID(KaGo_K));
  // The plain call gives the name back unchanged while the font is absent; the Ex call knows the
  // abbreviation all the same.
  EXPECT_EQ(nameOf(FontGetAbbrevName(MSung_K)), "MSung");
  EXPECT_EQ(nameOf(FontGetAbbrevNameEx(MSung_K)), "MSun");
  EXPECT_EQ(FontNew(store(), KaGo_K), CosObj());
  EXPECT_EQ(FontNew(store(), MSun_K), CosObj());

  // One file can stand for two fonts, so five files add six abbreviations. The name in small
  // letters adds nothing: STSo is missing below, though KelvoSongStd-Light.otf brings it in the
  // test of the Asian fonts.
  installFiles({"VelmorGoPro-Medium.otf", "VelmorMinProVI-Regular.otf", "KelvoMingStd-Light.otf",
                "KelvoMyungjoStd-Medium.otf", "kelvosongstd-light.otf"});
  EXPECT_EQ(abbreviationsFrom(14), "MHei MSun HySm HyGo KaGo KaMi ");
  EXPECT_STREQ(FontGetLanguage(MSun_K), "CHT");
  const CQSText uiName;
  EXPECT_TRUE(FontGetUINameQSText(MSun_K, uiName));
  EXPECT_EQ(uiName, text("MSung Light"));
}

TEST_F(KnownFonts, LatinOnesShareOneEncodingAndCanBeRead) {
  const CCosDict helvetica = FontNew(store(), Helv_K), times = FontGetOrNew(store(), TiRo_K),
                 dingbats = FontNew(store(), ZaDb_K);
  EXPECT_EQ(shown(helvetica, {Type_K, Name_K, BaseFont_K, Subtype_K}), "/Font /Helv /Helvetica /Type1");
  // The same object, not merely an equal one: the Latin fonts point to one shared encoding.
  // ZapfDingbats has letters of its own and gets none.
  EXPECT_EQ(helvetica.get(Encoding_K), times.get(Encoding_K));
  EXPECT_EQ(shown(dingbats, {BaseFont_K, Subtype_K, Encoding_K}), "/ZapfDingbats /Type1 null");

  // FontGetOrNew hands back what the store holds, whereas FontNew makes another font under the
  // same name.
  EXPECT_EQ(FontGetOrNew(store(), TiRo_K), times);
  EXPECT_NE(FontNew(store(), TiRo_K), times);
  FontDelete(store(), ZaDb_K);
  EXPECT_EQ(FontGet(store(), ZaDb_K), CosObj());

  // The codes are octal and those of PDFDocEncoding: 215 and 216 are the double quotes, 204 the
  // long dash, 225 the Ł, 236 the ž and 240 the euro sign.
  EXPECT_EQ(textRead("BT /Helv 12 Tf 72 700 Td (\\215Caf\\351\\216 \\204 ) Tj /TiRo 12 Tf (\\225\\363d\\236 "
                     "5\\240) Tj ET"),
            "“Café” — Łódž 5€");
}

TEST_F(KnownFonts, AsianOnesDescribeTheirCollection) {
  installFiles({"VelmorGoPro-Medium.otf", "KelvoMingStd-Light.otf", "KelvoSongStd-Light.otf",
                "KelvoMyungjoStd-Medium.otf"});
  const struct {
    // In the widths, three numbers are a run and a number before brackets is a single glyph: "1 2
    // 278" gives glyphs 1 to 2 the width 278, and "3 [355]" gives glyph 3 the width 355.
    const char *name, *font, *collection, *descriptor, *firstWidths, *lastWidths;
  } cases[] = {
      {"KaGo", "/HeiseiKakuGo-W5-UniJIS-UCS2-H /UniJIS-UCS2-H", "(Kelvo) (Japan1) 2",
       "/HeiseiKakuGo-W5 [-92 -250 1010 922] -221",
       "[1 2 278 3 [355] 4 5 556 6 [889] 7 [667] 8 [191] 9 10 333", "95 [584] 231 632 500 8718 8719 500]"},
      {"MSun", "/MSung /UniCNS-UTF16-H", "(Kelvo) (CNS1) 0", "/MSungDescendant [-160 -249 1015 888] -271",
       "[1 2 250 3 [408] 4 [668] 5 [490] 6 [833]", "98 [1000] 13648 13742 500]"},
      {"STSo", "/STSong /UniGB-UCS2-H", "(Kelvo) (GB1) 2", "/STSongDescendant [-25 -254 1000 880] -271",
       "[1 [207] 2 [270]", "95 [541] 7715 [1000] 7716 [500]]"},
      {"HyGo", "/HYGoThic /UniKS-UCS2-H", "(Kelvo) (Korea1) 1", "/HYGoThicDescendant [-6 -145 1003 880] -271",
       "[1 [333] 2 3 416 4 [833] 5 [666] 6 [889]", "100 [1000] 8094 8190 500]"},
  };
  // All four are made before the document is reopened, so what follows is read from the file and
  // the fonts have to get along in one store.
  for (const auto& each : cases) FontNew(store(), atom(each.name));
  reopen();
  const auto descendantOf = [&](Atom name) -> CCosDict {
    return CCosArray(CCosDict(FontGet(store(), name)).get(DescendantFonts_K)).get(0);
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    const CCosDict descendant = descendantOf(atom(each.name));
    EXPECT_EQ(shown(FontGet(store(), atom(each.name)), {BaseFont_K, Encoding_K}), each.font);
    EXPECT_EQ(shown(descendant.get(CIDSystemInfo_K), {Registry_K, Ordering_K, Supplement_K}),
              each.collection);
    EXPECT_EQ(shown(descendant.get(FontDescriptor_K), {FontName_K, FontBBox_K, Descent_K}), each.descriptor);
    const std::string widths = shown(descendant.get(W_K));
    EXPECT_TRUE(widths.starts_with(each.firstWidths) && widths.ends_with(each.lastWidths)) << widths;
  }
  EXPECT_NE(shown(descendantOf(MSun_K).get(W_K)).find(" 85 [292] 85 86 521 87 "), std::string::npos);
  const CCosDict style = CCosDict(descendantOf(KaGo_K).get(FontDescriptor_K)).get(Style_K);
  // A Panose string in a PDF has two bytes for the family class before the ten of the
  // classification.
  EXPECT_EQ(CCosString(style.get(Panose_K)).value().size(), 12u);
}

TEST_F(KnownFonts, CodePagesAreMadeOnceWithTheirUnicodeMaps) {
  const struct {
    const char* name;
    // Counts the entries of the Differences array, codes and glyph names together.
    i32 differences;
    std::string ranges;
  } cases[] = {
      {"WinCP1250", 91, "94"}, {"WinCP1251", 113, "54"}, {"WinCP1252", 10, "29"}, {"WinCP1253", 84, "46"}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    const Atom name = atom(each.name);
    const CCosDict encoding = EncodingGetOrNew(store(), name);
    EXPECT_EQ(CCosArray(encoding.get(Differences_K)).size(), each.differences);
    EXPECT_EQ(EncodingGetOrNew(store(), name), encoding);

    const CCosStream map = ToUnicodeGetOrNew(store(), name);
    EXPECT_EQ(shown(map.get(Filter_K)), "[/FlateDecode]");
    // The map is stored compressed, so its text has to be read decoded. The number before
    // beginbfrange must match the ranges that follow; the first maps 20 to 7E onto themselves and
    // 7F to a bullet.
    EXPECT_NE(restOf(map.openStream(CCosStream::kDecoded))
                  .find("endcodespacerange\n\n" + each.ranges +
                        " beginbfrange\n<20> <7E> <0020>\n<7F> <7F> <2022>\n"),
              std::string::npos);
    EXPECT_EQ(ToUnicodeGetOrNew(store(), name), map);

    // With both deleted, the plain getters must find nothing rather than make them anew.
    EncodingDelete(store(), name);
    ToUnicodeDelete(store(), name);
    EXPECT_EQ(EncodingGet(store(), name), CosObj());
    EXPECT_EQ(ToUnicodeGet(store(), name), CosObj());
  }
  // PDFDocEncoding has no Unicode map here and 1254 is not among the code pages, so neither call
  // makes anything.
  EXPECT_EQ(ToUnicodeNew(store(), PDFDocEncoding_K), CosObj());
  EXPECT_EQ(EncodingNew(store(), atom("WinCP1254")), CosObj());
}

}  // namespace
