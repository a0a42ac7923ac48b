// Which font a description gets, what is said of it, and what the user is warned of.
#include "host/api/userinterface.h"
#include "plugin/appearance/fonts/editing_fonts.h"
#include "plugin/appearance/fonts/system_fonts.h"
#include "plugin/foundation/values/agg_cabinet.h"
#include "plugin/library/fonts/css_matching.h"
#include "plugin/library/fonts/embed_alerts.h"
#include "plugin/library/fonts/font_catalogues.h"
#include "plugin/library/fonts/font_manager.h"
#include "plugin/library/fonts/installed_resources.h"
#include "tests/plugin/appearance/fonts/fixture.h"
#include "tests/support/installed_fonts.h"

namespace {

// Four fonts are installed for each test: DejaVu Sans in regular and bold, DejaVu Sans Mono, and
// DejaVu Serif, which may only be used for preview and print. Tests describe a font with wanted()
// and compare the name of what they get.
class FontMatching : public FontStoreTest {
 protected:
  FontMatching() {
    hostTest_SetFolder(1, 0, (folder + "/program").c_str());
    const InstalledFonts fonts(folder);
    fonts.install("DejaVuSans.ttf");
    fonts.install("DejaVuSans-Bold.ttf");
    fonts.install("DejaVuSansMono.ttf", InstalledFonts::kInstallable, true);
    fonts.install("DejaVuSerif.ttf", InstalledFonts::kPreviewAndPrint);
  }

  static CAgg properties(std::vector<const char*> families, i32 weight = 400, const char* style = "normal") {
    CAgg map;
    map["fontWeight"] = weight;
    map["fontStyle"] = atom(style);
    // Makes the entry a vector even when no family is given, as in the case of properties({},
    // 700).
    map["fontFamily"].toVector();
    for (const char* family : families) map["fontFamily"].toVector().push_back(atom(family));
    return map;
  }
  CSSFontData wanted(const CAgg& map, i32 script = -1) const {
    CSSFontData description(store());
    description.setPropsFromCAgg(map);
    description.m_script = script;
    return description;
  }
  // Checks that the font is really in the document's store, then gives its name, followed by
  // whatever style has to be made up because the font itself lacks it.
  std::string found(const CSSFontData& description) const {
    EXPECT_NE(FontGet(store(), description.getResourceName()), CosObj());
    return nameOf(description.getResourceName()) + (description.m_synthBold ? " +bold" : "") +
           (description.m_synthItalic ? " +italic" : "");
  }
  // Puts a font straight into the document's resources without going through FontNew, so nothing
  // tells the font manager of it.
  void addDocumentFont() const {
    const CCosDict font = objects().newDict(4, true), descriptor = objects().newDict(1, true);
    font.put(Type_K, objects().newName(Font_K));
    font.put(Subtype_K, objects().newName(Type1_K));
    // Six capitals and a plus sign mark a subset in PDF. The font must still be found as family
    // "Own".
    font.put(BaseFont_K, objects().newName(atom("ABCDEF+Own-Bold")));
    font.put(FontDescriptor_K, descriptor);
    // A weight of 690 is near enough to a wanted 700 that nothing is made up: the first case below
    // expects plain "F7".
    descriptor.put(FontWeight_K, objects().newInteger(690));
    const CCosDict fonts = PICosDictEnsure(store(), Font_K);
    fonts.put(atom("F6"), objects().newInteger(6));  // no font
    fonts.put(atom("F7"), font);
  }
  static i64 logged(const std::string& beginning) {
    return std::ranges::count_if(hostTest_Log(),
                                 [&](const std::string& line) { return line.starts_with(beginning); });
  }
};

TEST_F(FontMatching, GivesEachDescriptionTheNearestFont) {
  // Rows with a script must stay last, because the descriptions kept in `walked` are compared with
  // the rows by index. A wanted 600 already gets a bold font. DejaVu Serif has no bold face, so
  // +bold is made up for it. With both serif and monospace named, the font follows monospace. An
  // unknown family falls back to Helv, or to a font that suits the script.
  const struct {
    CAgg properties;
    const char* font;
    i32 script = -1;
  } cases[] = {
      {properties({"Own"}, 700), "F7"},
      {properties({"Helvetica"}, 600, "italic"), "HeOb"},
      {properties({"DejaVu Sans"}, 700), "DejaVu Sans Bold"},
      {properties({"DejaVu Serif"}, 700), "DejaVu Serif +bold"},
      {properties({"DejaVu Sans"}, 400, "italic"), "DejaVu Sans +italic"},
      {properties({"Nowhere", "serif", "monospace"}, 700), "CoBo"},
      {properties({"Symbol"}), "Symb"},
      {properties({"Nowhere"}), "Helv"},
      {properties({"Nowhere"}), "DejaVu Sans Mono", kJapaneseScript},
      {properties({}, 700), "HeBo", 21},
  };
  // The second round follows a reopened document and a restarted manager, so its answers can't
  // rest on what the manager remembered from the first.
  for (int round = 0; round < 2; ++round) {
    addDocumentFont();
    miVector<CSSFontData> walked;
    for (const auto& one : cases) {
      CSSFontData description = wanted(one.properties, one.script);
      // The copy is taken before the manager fills in the description, so the walk below starts
      // from the bare properties.
      if (one.script == kNoScript) walked.push_back(description);
      CFontManager::GetOrCreateFonts({&description, 1}, false);
      EXPECT_EQ(found(description), one.font);
    }
    // Handles all the kept descriptions in one call and must reach the same fonts as the manager
    // did.
    FontGetOrNewFromCSSFontProperties(store(), walked);
    for (size_t i = 0; i < walked.size(); ++i)
      EXPECT_EQ(found(walked[i]), cases[i].font) << "without the manager";

    reopen();
    CFontManager::Term();
    CFontManager::Init();
    hostTest_Idle(11);
  }
}

TEST_F(FontMatching, KeepsUpWithDocumentsThatAreSavedAndClosed) {
  // Only asks, with nothing created: a null answer means that the manager knows no such font.
  const auto knowsOwnFont = [&] {
    return CFontManager::GetMatchingFontData(wanted(properties({"Own"}, 700)), false) != nullptr;
  };
  FontNew(store(), Helv_K);
  // Asking before the font is added matters: the manager now has its picture of the document, and
  // the addition below goes unnoticed until the document is saved.
  EXPECT_FALSE(knowsOwnFont());
  addDocumentFont();
  EXPECT_FALSE(knowsOwnFont());
  document.save(CQSPathName(path().c_str()), kSaveWhole);
  EXPECT_TRUE(knowsOwnFont());
  // Asking after the save must not mark the document as changed again.
  EXPECT_FALSE(hostPDModel_DocGetFlags(document) & kDocNeedsSave);

  reopen();
  // What was known of the closed document's fonts must be gone, or it could be offered for another
  // document.
  EXPECT_TRUE(completeCatalogues().docFonts.empty());
}

TEST_F(FontMatching, GivesNoFontThatHasLeftTheDocument) {
  const auto foundFor = [&](i32 script) {
    CSSFontData description = wanted(properties({"Own"}, 700), script);
    const bool reload = false;
    CFontManager::GetOrCreateMatchingFont(description, reload, true);
    return found(description);
  };
  addDocumentFont();
  ASSERT_EQ(foundFor(-1), "F7");
  // No save follows, so the manager has to notice by itself that the font it found a moment ago is
  // no longer in the store.
  FontDelete(store(), atom("F7"));
  EXPECT_EQ(CFontManager::GetMatchingFontData(wanted(properties({"Own"}, 700)), false), nullptr);
  // With "Own" gone, the description gets the bold fallback, with or without a script.
  EXPECT_EQ(foundFor(-1), "HeBo");
  EXPECT_EQ(foundFor(kRomanScript), "HeBo");
}

TEST_F(FontMatching, TellsOfTheNearestFontWithoutMakingIt) {
  OSFontProperties read;
  // The answer describes the font that would be used, not the wish: bold italic is asked for, but
  // the installed bold face is upright, so italic is 0.
  CFontManager::GetOSFontProperties(wanted(properties({"DejaVu Sans"}, 700, "italic")), &read);
  EXPECT_EQ(std::tuple(nameOf(read.familyName), read.weight, read.italic),
            std::tuple("DejaVu Sans", 700u, 0));
  // The caller states how much of the structure it has, here the 16 bytes before `script`. Nothing
  // from there on may be written, so the 99 must survive.
  OSFontProperties brief{.size = offsetof(OSFontProperties, script), .script = 99};
  CFontManager::GetOSFontProperties(wanted(properties({"Courier"}, 400, "italic")), &brief);
  EXPECT_EQ(std::tuple(brief.size, brief.italic, brief.script), std::tuple(16u, 1, 99));

  // The family is written in lower case and still matches the installed DejaVu Serif.
  EXPECT_EQ(CFontManager::GetPermissions(wanted(properties({"dejavu serif"}, 900))), kEmbeddingRestricted);
  EXPECT_EQ(CFontManager::GetFlags(wanted(properties({"Nowhere"}))), 0u);
  // None of the questions above created a font, so the store still has no font resources at all.
  EXPECT_FALSE(store().known(Font_K));
}

TEST_F(FontMatching, UsesARestrictedFontOfTheDocumentOnlyWhenAnyWillDo) {
  // Builds a document font with a font file in it and files it under "F1". The name then tells
  // which was chosen: F1 is the document's own, "DejaVu Serif" one newly made from the installed
  // font.
  const CCosDict font = FontNew(store(), atom("DejaVu Serif"));
  CCosDict(font.get(FontDescriptor_K))
      .put(FontFile2_K, objects().newStream(CQSStm(std::string_view("glyphs"))));
  FontDelete(store(), atom("DejaVu Serif"));
  CCosDict(PICosDictEnsure(store(), Font_K)).put(atom("F1"), font);
  // true goes first, while F1 is the only such font in the document. The round with false passes
  // F1 over and adds a second one.
  for (const bool anyDocFont : {true, false}) {
    CSSFontData description = wanted(properties({"DejaVu Serif"}));
    CFontManager::GetOrCreateMatchingFont(description, true, anyDocFont);
    EXPECT_EQ(found(description), anyDocFont ? "F1" : "DejaVu Serif");
  }
}

TEST_F(FontMatching, MakesUpOnlyWhatTheUsedFontLacks) {
  // Two real fonts, one free and one restricted, stand behind the offers. Their family, weight and
  // slant are invented per case, so only the restriction comes from the font.
  const auto free = findSysFont(atom("DejaVu Sans")), restricted = findSysFont(atom("DejaVu Serif"));
  struct Offer {
    const char* family;
    u32 weight;
    u16 italic;
    bool isRestricted = false;
  };
  // The family named first wins, whatever the order of the offers. In the first row A at 400 beats
  // B at 700, so bold is made up. Within one family the nearer weight wins, so A at 900 replaces A
  // at 400. A font that is too heavy or slanted is used as it is, since only missing styles are
  // made up. The alert depends on the font in use: a restricted B behind a free A causes none.
  const struct {
    i32 weight;
    const char* style;
    std::vector<Offer> offers;
    bool bold, italic, alert = false;
  } cases[] = {
      {700, "normal", {{"A", 400, 0}, {"B", 700, 0}}, true, false},
      {700, "normal", {{"B", 700, 0}, {"A", 400, 0}}, true, false},
      {700, "italic", {{"A", 700, 1}, {"B", 400, 0}}, false, false},
      {700, "normal", {{"A", 400, 0}, {"A", 900, 0}}, false, false},
      {700, "normal", {{"A", 700, 1}}, false, false},
      {400, "italic", {{"A", 700, 1}}, false, false},
      {400, "normal", {{"A", 400, 0}, {"B", 400, 0, true}}, false, false},
      {400, "normal", {{"A", 400, 0, true}, {"B", 400, 0}}, false, false, true},
  };
  for (const auto& [weight, style, offers, bold, italic, alert] : cases) {
    CSSFontData description = wanted(properties({"A", "B"}, weight, style));
    for (const Offer& one : offers)
      description.cacheMatchingFont(
          (one.isRestricted ? restricted : free).get(),
          {.weight = one.weight, .italic = one.italic, .familyName = atom(one.family)});
    EXPECT_EQ(std::tuple(description.m_synthBold, description.m_synthItalic, description.m_needsEmbedAlert),
              std::tuple(bold, italic, alert))
        << weight << ' ' << style << ' ' << offers[0].family << ' ' << offers[0].weight;
  }
}

TEST_F(FontMatching, MakesTheFirstFontOfADescriptionOrAll) {
  CSSFontData description = wanted(properties({"DejaVu Sans", "DejaVu Serif", "monospace"}));
  description.m_genericFallback = true;
  // Offers every installed font to the description, which keeps those that suit its families.
  forEachSysFont([&](_t_PDSysFont* font) {
    OSFontProperties offered;
    hostCoreTool_SysFontGetOSProperties(font, &offered);
    description.cacheMatchingFont(font, offered);
    return true;
  });
  // The copy is cut to one font and given another encoding, so that it makes an embedded font of
  // its own and no longer equals the description it came from.
  CSSFontData copy = description;
  copy.m_fonts.resize(1);
  copy.m_encoding = kIdentityEncoding;
  copy.createFontsWithEncoding();
  EXPECT_TRUE(hostPDFEditRead_FontIsEmbedded(EditingObject<_t_PDEFont>(copy.getPDEFont()).get()));
  EXPECT_FALSE(copy == description);

  // With false only the font for the first family is made, and DejaVu Serif stays out of the
  // document until the call with true.
  description.createFonts(false);
  EXPECT_EQ(found(description), "DejaVu Sans");
  EXPECT_EQ(FontGet(store(), atom("DejaVu Serif")), CosObj());
  description.createFonts(true);
  EXPECT_NE(FontGet(store(), atom("DejaVu Serif")), CosObj());
  // The base font comes from the generic family, monospace, not from the two families named before
  // it.
  EXPECT_EQ(nameOf(description.m_baseResName), "DejaVu Sans Mono");
}

TEST_F(FontMatching, WritesDescriptionsAsCSS) {
  CSSStyleData style(store());
  CAgg map = properties({"Heisei Min", "serif"}, 700, "italic");
  map["fontStretch"] = atom("condensed");
  style.setPropsFromCAgg(map);
  // The colour has the components 1, 0 and 0.5. Half of 255 is 127.5, which is rounded up to 128,
  // hence the 80 at the end of #FF0080.
  style.setProps({1, {points(1), 0, points(0.5)}}, 2, false, true, points(10.5));
  // A family name with a blank is put in quotes, while the generic name serif isn't.
  EXPECT_STREQ(style.createCSSStyleDescriptor(-1).getString(),
               "font: italic bold 'Heisei Min',serif 10.5pt;font-stretch:condensed; text-align:center; "
               "color:#FF0080; text-decoration: line-through ");

  CSSFontData read(store());
  // The font's name is taken apart on reading: "Bold" becomes the weight, the rest is the family,
  // and a generic family is added behind it.
  read.setPropsFromCosObj(FontNew(store(), atom("DejaVu Sans Bold")));
  EXPECT_STREQ(read.createCSSFontDescriptor(0).getString(), "font: bold 'DejaVu Sans',sans-serif 12.0pt");
  // Case doesn't matter, but the word must be a stretch that CSS knows. "narrow" isn't one, so it
  // doesn't even match itself.
  EXPECT_TRUE(CSSFontData::stretchMatches(atom("Condensed"), atom("condensed")));
  EXPECT_FALSE(CSSFontData::stretchMatches(atom("narrow"), atom("narrow")));
}

TEST_F(FontMatching, WarnsOfARestrictedFontAmongOthersUntilToldNotTo) {
  // The restricted font stands in the middle, so a check of only the first or the last would miss
  // it.
  CAgg three;
  three[0] = properties({"Helvetica"});
  three[1] = properties({"DejaVu Serif"});
  three[2] = properties({"DejaVu Sans"});
  const CQSText message, expected;
  hostQuenViewUserInterface_ShowBuiltInMessage(expected, 17);
  // Both start as the opposite of what is expected at the end, so the calls have to set them.
  bool symbolic = true, several = false;
  EXPECT_FALSE(CanEmbedAlertInfoForCAgg(three, store(), message, &symbolic, &several));
  EXPECT_EQ(message.compare(expected), 0);
  miVector<CSSFontData> descriptions{wanted(three[0]), wanted(three[1])};
  EXPECT_FALSE(CanEmbedAlertInfoForVector(descriptions, store(), message, &symbolic, &several));
  EXPECT_TRUE(several && !symbolic);

  // A free font raises no alert. The two alerts counted below come from the cabinet and from the
  // first call with the CAgg, whose queued answer also ticks the box that silences the last call.
  ShowEmbedAlertForSysFont(findSysFont(atom("DejaVu Sans")).get(), nullptr);
  ShowEmbedAlertForQSCab(CAgg2QSCab(three), nullptr, store());
  hostTest_QueueAlert(1, true);
  ShowEmbedAlertForCAgg(three, nullptr, store());
  ShowEmbedAlertForCAgg(three, nullptr, store());
  EXPECT_EQ(logged("alert 2"), 2);

  // Clears the stored choice, so that the alert would be shown again.
  hostQuenView_AlertSetSavedReturnValue("Common:FontEmbedAlert", 0);
  // Ticks the box and then fails. The tick must not be stored, or the warning would stay off
  // without having been seen.
  hostTest_Replace(hostQuenView_AlertWithParams, [](AlertParams* alert) -> i32 {
    alert->checkBoxValue = 1;
    hostCore_Raise(kErrFailed);
  });
  ShowEmbedAlertForCAgg(three, nullptr, store());
  EXPECT_EQ(hostQuenView_AlertGetSavedReturnValue("Common:FontEmbedAlert"), 0) << "nobody saw it";

  for (const char* key : {"UseNonEmbeddable", "UseSymbolicNonEmbeddable"})
    hostQuenViewUserInterface_PrefSetBool("CommonFontPrefs", key, 0);
  CSSFontData refused = wanted(three[1]);
  // With both preferences off, no font is made for a description that only a restricted font can
  // meet.
  EXPECT_FALSE(FontNewFromCSSFontProperties(&refused, true));
}

TEST_F(FontMatching, AsksOnceForTheFilesThatAScriptLacks) {
  // Creates empty files, so the checks that pass here need no more than their presence.
  const auto touch = [&](const std::string& where, FileNames names) {
    std::filesystem::create_directories(folder + "/Resource/" + where);
    for (const char* name : names) std::ofstream(folder + "/Resource/" + where + "/" + name);
  };
  const CJKScript &japanese = *findCJKScript(kJapaneseScript), &korean = *findCJKScript(kKoreanScript);
  // Japanese gets all its CMaps and only the last of its fonts, which is enough. Korean gets all
  // its fonts but not its first CMap, which is too little.
  touch("CMap", japanese.cmaps);
  touch("CMap", korean.cmaps.subspan(1));
  touch("CIDFont", japanese.fonts.last(1));
  touch("CIDFont", korean.fonts);
  FontTerm();
  // The missing Korean files are asked for in both rounds, but the request to download them may go
  // out only once.
  for (int round = 0; round < 2; ++round) {
    EXPECT_TRUE(HaveSupportForScript(kJapaneseScript) &&
                CFontManager::CheckRequiredResources(kJapaneseScript, nullptr));
    EXPECT_FALSE(HaveSupportForScript(kKoreanScript) ||
                 CFontManager::CheckRequiredResources(kKoreanScript, nullptr));
  }
  EXPECT_EQ(logged("hostQuenViewUserInterface_DownloadMissingResource"), 1);
  EXPECT_TRUE(HaveSupportForScript(31));
  EXPECT_FALSE(HaveSupportForScript(21) || AreELPSupportFilesInstalled());

  constexpr const char* kExtended[] = {"KelvoArabic-Regular.otf", "KelvoHebrew-Regular.otf",
                                       "KelvoThai-Regular.otf", "DejaVuSerif.ttf", "DejaVuSans.ttf"};
  constexpr const char* kLibrary[] = {"libthai.so.0"};
  touch("Font", kExtended);
  // Leads out of Resource into the program folder that the fixture gave the host.
  touch("../program/linux/lib", kLibrary);
  unsetenv("QUEN_CONFIG");
  // All the files are there now, but the library lies in a folder called "linux" and is found only
  // once QUEN_CONFIG names that folder.
  EXPECT_FALSE(HaveSupportForScript(21));
  setenv("QUEN_CONFIG", "linux", 1);
  EXPECT_TRUE(HaveSupportForScript(21));

  CSSFontData description = wanted(properties({"Nowhere", "serif"}), kJapaneseScript);
  EXPECT_EQ(nameOf(CFontManager::GetFontForScript(description, false)), "KaGo");
}

}  // namespace
