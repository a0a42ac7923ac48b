// Fonts that are installed on the system: their names, and their way into a document.
#include "plugin/appearance/fonts/system_fonts.h"

#include "plugin/appearance/fonts/editing_fonts.h"
#include "plugin/appearance/fonts/font_descriptor.h"
#include "plugin/appearance/fonts/store_names.h"
#include "plugin/appearance/fonts/system_font_names.h"
#include "tests/plugin/appearance/fonts/fixture.h"
#include "tests/support/installed_fonts.h"

namespace {

// Installs four faces of DejaVu, two that may be embedded and two that are restricted, and follows
// them through the plug-in: into the font store, into fonts for editing, and through the functions
// that translate between their names. Where a test needs a kind of font or a failure that these
// files do not give, it replaces host functions, which has to happen before the font is made.
class SystemFonts : public FontStoreTest {
 protected:
  SystemFonts() {
    const InstalledFonts fonts(folder);
    fonts.install("DejaVuSans.ttf");
    fonts.install("DejaVuSans-Bold.ttf");
    fonts.install("DejaVuSerif.ttf", InstalledFonts::kNoEmbedding, false, 380);
    fonts.install("DejaVuSerif-Bold.ttf", InstalledFonts::kPreviewAndPrint);
  }

  static CCosDict descriptorOf(CCosDict font) { return font.get(FontDescriptor_K); }

  // For kinds of fonts that DejaVu has none of.
  static void pretend(void (*change)(PDSysFontAttrs&)) {
    static void (*s_change)(PDSysFontAttrs&) = change;
    // Fetched once, as the host's function stands before the first replacement. A second call of
    // pretend would otherwise take the earlier replacement for the real one.
    static const auto real = hostTest_Replace(hostPDSysFont_GetAttrs, nullptr);
    // The host takes a plain function pointer, so the lambda cannot capture and reaches its two
    // helpers as statics. The real function fills the record first; the change then alters just
    // the fields it is about.
    hostTest_Replace(hostPDSysFont_GetAttrs, [](_t_PDSysFont* font, PDSysFontAttrs* out, i32 size) {
      real(font, out, size);
      s_change(*out);
    });
  }
};

TEST_F(SystemFonts, AreEmbeddedWhereTheirLicenceAllows) {
  const struct {
    const char* name;
    bool byPostScriptName;
    // The last word tells whether the file is embedded: <<>> is a stream under FontFile2, null is
    // none. Both serif faces are restricted and still make a font, merely without its file.
    const char* descriptor;
  } cases[] = {{"DejaVu Sans", false, "(DejaVu Sans) /Normal 400 <<>>"},
               {"DejaVuSans-Bold", true, "(DejaVu Sans) /Normal 700 <<>>"},
               {"DejaVu Serif", false, "(DejaVu Serif) /Normal 400 null"},
               {"DejaVu Serif Bold", false, "(DejaVu Serif) /Normal 700 null"}};
  for (const auto& each : cases) {
    const CCosDict font = FontNew(store(), atom(each.name), each.byPostScriptName);
    EXPECT_EQ(shown(descriptorOf(font), {FontFamily_K, FontStretch_K, FontWeight_K, FontFile2_K}),
              each.descriptor);
    EXPECT_EQ(FontGet(store(), atom(each.name)), font);
  }
  // In turn: a face that is not installed, a PostScript name without the flag for one, a code page
  // prefix without number and plus sign, and a font that the system does not have.
  for (const char* missing : {"DejaVuSans-Oblique", "DejaVuSerif", "WinCPDejaVu Sans", "Helvetica"})
    EXPECT_EQ(FontNew(store(), atom(missing)), CosObj()) << missing;

  // #20 writes the blank in the name of the font. The octal codes are ü, ß and, as in
  // PDFDocEncoding, the euro sign.
  EXPECT_EQ(textRead("BT /DejaVu#20Sans 20 Tf 72 700 Td (Gr\\374\\337e \\240) Tj ET"), "Grüße €");
  EXPECT_GT(marksIn(rectOf(72, 700, 160, 720)), 100);

  // With the PDFEditWrite table set to 0, the font that was made above cannot be made any more.
  hostTest_SetTable("PDFEditWrite", 0x40000, 0);
  EXPECT_EQ(FontNew(store(), atom("DejaVu Sans")), CosObj());
}

TEST_F(SystemFonts, GetACodePageUnlessTheyAreTextFonts) {
  const CCosDict textFont = FontNew(store(), atom("WinCP1253+DejaVu Sans"));
  // For a text font the prefix survives in the name but changes nothing else: there is no Unicode
  // map, and the encoding is the one that Helv uses.
  EXPECT_EQ(shown(textFont, {Name_K, ToUnicode_K}), "/WinCP1253+DejaVu Sans null");
  EXPECT_EQ(textFont.get(Encoding_K), CCosDict(FontNew(store(), Helv_K)).get(Encoding_K));

  // From here on the host reports the installed fonts as symbolic, and the same kind of name now
  // gets the code page it asks for.
  pretend([](PDSysFontAttrs& font) { font.flags = kSysFontSymbolic; });
  EXPECT_TRUE(FontIsSymbolic(atom("DejaVu Sans")));
  EXPECT_FALSE(FontIsSymbolic(Symbol_K));
  FontNew(store(), atom("WinCP1251+DejaVu Sans"));
  FontNew(store(), atom("WinCP1253+DejaVu Sans"));
  // The same range of bytes means different letters in the two fonts: CC E8 F0 is Мир in code page
  // 1251, and E1 E0 F9 is αΰω in 1253. The second text lies 14 points lower and so is read as a
  // line of its own.
  EXPECT_EQ(textRead("BT /WinCP1251+DejaVu#20Sans 12 Tf 72 700 Td (\\314\\350\\360) Tj "
                     "/WinCP1253+DejaVu#20Sans 12 Tf 0 -14 Td (\\341\\340\\371) Tj ET"),
            "Мир\nαΰω");
}

TEST_F(SystemFonts, TellOnlyOfALanguageThatIsMissing) {
  // Static, because the replacements below are plain functions and cannot capture it. Its value is
  // read when they run, so setting it anew changes the next failure.
  static i32 error = 0;
  // With a Korean collection in the record, the general kErrNoLanguage is expected to come back as
  // kErrNoKorean.
  pretend([](PDSysFontAttrs& font) { font.cidOrdering = atom("Korea1"); });
  hostTest_Replace(hostPDFEditWrite_SysFontGetCreateFlags,
                   [](_t_PDSysFont*, _t_PDEEncoding*) -> i32 { hostCore_Raise(error); });
  const auto make = [&] { return FontNew(store(), atom("DejaVu Sans")); };
  // The comma turns a successful call into 0, so that guard can answer either with that or with
  // the code of the exception.
  const auto raised = [&] { return guard([&] { return make(), 0; }, answerCode); };
  _t_QVCursor* const cursor = hostQuenView_GetCursor();

  error = kErrNoLanguage;
  EXPECT_EQ(raised(), kErrNoKorean);
  // A failure must leave neither another cursor on the screen nor half a font in the store.
  EXPECT_EQ(hostQuenView_GetCursor(), cursor);
  EXPECT_EQ(FontGet(store(), atom("DejaVu Sans")), CosObj());

  // Another error at the same place is not passed on: the font is made all the same, without its
  // file.
  error = kErrFailed;
  EXPECT_EQ(shown(descriptorOf(make()), {FontName_K, FontFile2_K}), "/DejaVuSans null")
      << "a CID font is never embedded";

  error = 0x400A0050;
  // Both replacements now raise this code, yet the call is expected to succeed, which the 0 from
  // the comma expression shows.
  hostTest_Replace(hostCoreTool_FontPrepareForEdit, [](_t_PDFont*) -> HostBool { hostCore_Raise(error); });
  EXPECT_EQ(raised(), 0) << "the same code in another error system";
}

TEST_F(SystemFonts, BecomeFontsToEditWith) {
  const EditingObject<_t_PDEFont> identity = FontNew_Identity(atom("DejaVuSans"), true);
  ASSERT_TRUE(identity);
  EXPECT_TRUE(hostPDFEditRead_FontIsEmbedded(identity.get()));
  const CCosDict font = hostPDFEditRead_FontGetCosObj(identity.get());
  const CCosDict descendant = CCosArray(font.get(DescendantFonts_K)).get(0);
  EXPECT_EQ(shown(font.get(Encoding_K)), "/Identity-H");
  EXPECT_EQ(shown(descendant.get(CIDSystemInfo_K), {Registry_K, Ordering_K, Supplement_K}),
            "(Kelvo) (Identity) 0");
  // Helv is not an installed font and the bold serif is restricted; both give an empty object,
  // although embedding is not even asked for.
  EXPECT_FALSE(FontNew_Identity(Helv_K, false));
  EXPECT_FALSE(FontNew_Identity(atom("DejaVu Serif Bold"), false)) << "restricted";

  const struct {
    const char* name;
    i32 kind;
    // The first flag is the wish, the second the outcome. For the restricted face the wish is
    // ignored and the font still made, where FontNew_Identity refuses it.
    bool embed, isEmbedded;
  } cases[] = {{"DejaVu Sans", kIdentityEncoding, false, false},
               {"DejaVu Sans", 0, true, true},
               {"DejaVu Sans", 0, false, false},
               {"DejaVu Serif Bold", 0, true, false}};
  for (const auto& each : cases) {
    const auto made =
        FontNewFromSysFontAndEncoding(findSysFont(atom(each.name)).get(), each.kind, each.embed);
    ASSERT_TRUE(made);
    EXPECT_EQ(hostPDFEditRead_FontIsEmbedded(made.get()), each.isEmbedded)
        << each.name << each.kind << each.embed;
  }
}

TEST_F(SystemFonts, TellTheFamilyOfADocumentsFontWithoutChangingTheDocument) {
  // One font loses its family and must get it from elsewhere; the other gets a family that differs
  // from the installed one, so that it shows which of the two is believed.
  descriptorOf(FontNew(store(), atom("DejaVu Serif"))).remove(FontFamily_K);
  // The escape ends before the l, which is not a hexadecimal digit, so C9 is a single byte, the É.
  descriptorOf(FontNew(store(), atom("DejaVu Serif Bold"))).put(FontFamily_K, objects().newString("\xC9lan"));
  FontNew(store(), Helv_K);
  // Saves the changes made so far, so that the flag checked below can come from the questions
  // alone.
  reopen();
  const auto familyOf = [&](const char* name) {
    return nameOf(GetFontFamilyFromCosObj(FontGet(store(), atom(name))));
  };
  EXPECT_EQ(familyOf("DejaVu Serif"), "DejaVu Serif");
  EXPECT_FALSE(document.getFlags() & kDocNeedsSave);
  // An update must not overwrite a family that the descriptor already has.
  UpdateFontDescriptor(FontGet(store(), atom("DejaVu Serif Bold")), false);
  EXPECT_EQ(familyOf("DejaVu Serif Bold"), "Élan");
  EXPECT_EQ(familyOf("Helv"), "(none)");
  EXPECT_EQ(familyOf("missing"), "(none)");
}

TEST_F(SystemFonts, AreFoundByEachOfTheirNames) {
  const struct {
    const char* name;
    i32 style;
    // The exact answer is a face with just that style or nothing. The sure one falls back: to the
    // plain face of the family, to the matching standard font, or to Helv for an empty name.
    const char *exact, *sure;
  } cases[] = {{"DejaVu Serif", kBoldStyle, "DejaVu Serif Bold", "DejaVu Serif Bold"},
               {"DejaVu Serif", kItalicStyle, "(none)", "DejaVu Serif"},
               {"Helvetica", kItalicStyle, "(none)", "HeOb"},
               {"", kRegularStyle, "(none)", "Helv"}};
  for (const auto& each : cases) {
    EXPECT_EQ(nameOf(FontNameFromSysFontName(each.name, nullptr, each.style, true)), each.exact);
    EXPECT_EQ(nameOf(FontNameFromSysFontNameSure(each.name, nullptr, each.style, true)), each.sure);
  }
  EXPECT_EQ(nameOf(EnsurePSNameForFont(atom("DejaVu Sans Bold"))), "DejaVuSans-Bold");
  EXPECT_EQ(nameOf(EnsurePDSysFontNameForFont(atom("DejaVuSans-Bold"))), "DejaVu Sans Bold");
  // A name that belongs to no installed font comes back unchanged.
  EXPECT_EQ(nameOf(EnsurePSNameForFont(atom("Other"))), "Other");

  const auto bold = findSysFont(atom("DejaVu Sans Bold"));
  CQSText name;
  // With true the name is that of the family, with false that of the single face.
  UINameCQSTextFromPDSysFont(bold.get(), name, true);
  EXPECT_EQ(name, text("DejaVu Sans"));
  UINameCQSTextFromPDSysFont(bold.get(), name, false);
  EXPECT_EQ(name, text("DejaVu Sans Bold"));

  EXPECT_TRUE(CanAuthorWithFont(atom("DejaVu Serif")));
  EXPECT_FALSE(CanAuthorWithFont(atom("Other")));
  // Without the host's table of system fonts the installed ones no longer count, while the
  // standard fonts do not depend on it.
  hostTest_SetTable("PDSysFont", 0x40000, 0);
  EXPECT_FALSE(CanAuthorWithFont(atom("DejaVu Serif")));
  EXPECT_TRUE(CanAuthorWithFont(TimesRoman_K));
}

TEST_F(SystemFonts, TheNamesWantedLastAreRemembered) {
  Atom value = Helv_K;
  const auto isRemembered = [&](i32 style) {
    return FontNameFromSysFontNameCache(Font_K, style, false, &value);
  };
  // Passing true stores a name and false looks one up. Sixteen styles fill the memory.
  for (i32 style = 0; style < 16; ++style) FontNameFromSysFontNameCache(Font_K, style, true, &value);
  // The question itself counts as a use: it makes style 0 the latest, so that the seventeenth
  // entry pushes out style 1 instead.
  EXPECT_TRUE(isRemembered(0));
  FontNameFromSysFontNameCache(Font_K, 16, true, &value);
  EXPECT_TRUE(isRemembered(0));
  EXPECT_FALSE(isRemembered(1));

  // Code page 1251 is the Windows character set 204, which goes in front of the name in brackets.
  EXPECT_EQ(nameOf(MungeFontNameAndCharset("Sans", static_cast<u8>(ConvertCharsetFromCodePage(1251)))),
            "(CS204) Sans");
  // Just the low byte counts: 0x100 + 134 is treated as character set 134, simplified Chinese,
  // whose code page is 936.
  EXPECT_EQ(ConvertCodePageFromCharset(0x100 + 134), 936);
}

}  // namespace
