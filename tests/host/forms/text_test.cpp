#include <gtest/gtest.h>

#include <algorithm>

#include "host/api/extra.h"
#include "host/api/fonts.h"
#include "host/api/forms.h"
#include "host/api/pdfedit.h"
#include "host/api/textservices.h"
#include "host/forms/texts.h"
#include "tests/host/forms/documents.h"

namespace {

constexpr QSFixed points(double value) { return QSFixed(value * 65536); }

// A new page of this document with these contents.
void addPage(const TestDocument& document, const std::string& content, const char* fontName, CosObj font) {
  _t_PDPage* page = hostPDModel_DocCreatePage(document, -2, {0, points(300), points(300), 0});
  hostPDModel_PageAddResource(page, "Font"_name, hostCore_AtomFromString(fontName), font);
  _t_QSStmRec* source = hostQuenSupport_MemReadStreamOpen(content.data(), u32(content.size()));
  hostPDModel_PageAddContentStream(page, hostCos_NewStream(document.objects(), 1, source, 0, 1, {}, {}, -1));
  hostQuenSupport_StreamClose(source);
  hostPDModel_PageRelease(page);
}

CosObj helvetica(const TestDocument& document) {
  const CosObj font = hostCos_NewDict(document.objects(), 1, 3);
  for (auto [key, value] : {std::pair{"Type"_name, "Font"_name},
                            {"Subtype"_name, "Type1"_name},
                            {"BaseFont"_name, "Helvetica"_name},
                            {"Encoding"_name, "WinAnsiEncoding"_name}})
    hostCos_DictPut(font, key, hostCos_NewName(document.objects(), 0, value));
  return font;
}

class TextLayout : public testing::Test {
 protected:
  ~TextLayout() override { hostQuenTextServices_LayoutContextDestroy(context_); }
  std::string flow(const char* text, const _t_QSFixedRect& box, i32 alignment = 0) {
    QTSTextAttributesRec attributes;
    attributes.fontSize = points(10);
    attributes.alignment = alignment;
    const host::OwnedText source(hostQSExtra_TextFromEncoded(text, nullptr));
    const host::OwnedText operators(
        hostQuenTextServices_FlowText(context_, source.get(), &attributes, &box, 0));
    return host::encoded(operators.get(), nullptr);
  }
  _t_QSFixedRect extent() {
    _t_QSFixedRect box;
    hostQuenTextServices_GetTextExtent(context_, &box, 0);
    return box;
  }

  TestDocument document_{kOnePage};
  _t_LayoutContext* context_ = hostQuenTextServices_LayoutContextCreate(document_.objects(), 0);
};

TEST_F(TextLayout, WrapsAndIsReadAsItsWords) {
  const _t_QSFixedRect box{points(20), points(280), points(100), points(250)};
  const std::string operators = flow("Größe (in mm) that goes on over more than one line", box);
  EXPECT_EQ(extent().top, box.top);
  EXPECT_NEAR(extent().bottom, box.top - points(23.12), 8);  // the third line has no room

  ComplexTextResource* font = hostQuenTextServices_CommitLayout(context_);
  ASSERT_NE(font, nullptr);
  EXPECT_EQ(font->type, "Font"_name);
  EXPECT_EQ(font->name, "Helv"_name);
  EXPECT_EQ(font->next, nullptr);
  hostQuenSupport_Free(font);
  EXPECT_EQ(hostQuenTextServices_CommitLayout(context_), nullptr);

  addPage(document_, operators, "Helv", helvetica(document_));
  EXPECT_EQ(document_.words(1), "Größe (in mm) that goes on over");
}

TEST_F(TextLayout, UsesTheFontsRealWidths) {
  const _t_QSFixedRect box{0, points(100), points(100), 0};
  flow("Wi", box, 2);  // 0.944 and 0.222 em
  EXPECT_NEAR(extent().left, points(100 - 11.66), 8);
  EXPECT_EQ(extent().right, points(100));
}

TEST_F(TextLayout, KeepsTheBeginningOfWhatEndsInBlanks) {
  flow(("Agreed" + std::string(99, ' ')).c_str(), {0, points(100), points(100), 0}, 2);
  EXPECT_EQ(extent().right, points(100));
  EXPECT_GT(extent().left, points(50));
}

TEST_F(TextLayout, PutsAccentsAboveTheirLetters) {
  const auto shown = [&](const char* text) {
    const std::string operators = flow(text, {0, points(100), points(300), 0});
    return operators.substr(operators.find(" Td"));
  };
  EXPECT_EQ(shown("n\u0303"), shown("ñ"));
  // Vietnamese letters may have their second accent first.
  for (const char* written : {"Vie\u0323\u0302t", "Vi\u00EA\u0323t"})
    EXPECT_EQ(shown(written), shown("Vi\u1EC7t"));
}

TEST_F(TextLayout, LeavesOutWhatIsInvisibleInFileNames) {
  const std::string operators = flow("\u200EOffer\t\u2068(2)\u2069.pdf", {0, points(100), points(300), 0});
  EXPECT_NE(operators.find("(Offer \\(2\\).pdf) Tj"), operators.npos) << operators;
}

struct FontSearch {
  const char* name;
  _t_PDSysFont* found = nullptr;
};

_t_PDSysFont* systemFont(const char* name) {
  FontSearch search{name};
  hostPDSysFont_EnumSysFonts(
      [](_t_PDSysFont* font, void* data) -> HostBool {
        auto& search = *static_cast<FontSearch*>(data);
        if (hostPDSysFont_GetNameAtom(font) == hostCore_AtomFromString(search.name)) search.found = font;
        return search.found == nullptr;
      },
      &search);
  return search.found;
}

TEST(SystemFonts, AreKnownAndCanBeEmbedded) {
  _t_PDSysFont* bold = systemFont("DejaVu Sans Bold");
  ASSERT_NE(bold, nullptr);
  PDSysFontAttrs attributes;
  hostPDSysFont_GetAttrs(bold, &attributes, sizeof attributes);
  EXPECT_EQ(attributes.psName, "DejaVuSans-Bold"_name);
  EXPECT_EQ(attributes.embedding, 0u);
  OSFontProperties properties;
  hostCoreTool_SysFontGetOSProperties(bold, &properties);
  EXPECT_EQ(properties.weight, 700u);
  EXPECT_EQ(properties.genericFamily, "sans-serif"_name);
  EXPECT_EQ(properties.familyName, "DejaVu Sans"_name);

  TestDocument document(kOnePage);
  _t_PDEFont* font = hostPDFEditWrite_FontCreateFromSysFont(bold, kFontEmbed | kFontCompleteLater);
  hostPDFEditWrite_FontEmbedNow(font, nullptr);
  EXPECT_TRUE(hostPDFEditRead_FontIsEmbedded(font));
  const CosObj dict = hostCos_ObjCopy(hostPDFEditRead_FontGetCosObj(font), document.objects(), 1);
  EXPECT_EQ(hostPDSysFont_FindForFont(font, 1), bold);
  hostPDFEditRead_ObjectRelease(font);
  addPage(document, "BT /Bold 12 Tf 20 20 Td (Stra\\337e) Tj ET", "Bold", dict);
  EXPECT_EQ(document.words(1), "Straße");

  // Two-byte codes are glyph numbers, which the font itself translates back.
  _t_PDEEncoding* encoding = hostPDFEditWrite_EncodingCreateFromCMap("Identity-H"_name);
  ASSERT_EQ(hostPDFEditWrite_SysFontGetCreateFlags(bold, encoding), 0);
  font = hostPDFEditWrite_FontCreateFromSysFontAndEncoding(bold, encoding, kNoAtom, kFontEmbedSubset);
  const CosObj composite = hostCos_ObjCopy(hostPDFEditRead_FontGetCosObj(font), document.objects(), 1);
  hostPDFEditRead_ObjectRelease(encoding);
  hostPDFEditRead_ObjectRelease(font);
  addPage(document, "BT /Two 12 Tf 20 20 Td <00240025> Tj ET", "Two", composite);
  EXPECT_EQ(document.words(2), "AB");
}

TEST(SystemFonts, ThatAreNotInstalledAreKnownByTheirDictionary) {
  const struct {
    std::string entries;
    const char* family;
    i32 script = 0;
  } cases[] = {
      {"/BaseFont/ABCDEF+Own-BoldItalic", "Own"},
      {"/BaseFont/Own-Grotesk,Bold", "Own-Grotesk"},
      {"/BaseFont/Black-Letter", "Black-Letter"},
      {"/BaseFont/Own/FontDescriptor<</FontFamily(Caf\\351)/Flags 4>>", "Café", -1},
      {"/BaseFont/Own/FontDescriptor<</FontFamily/Named>>", "Named"},
      {"/DescendantFonts[<</CIDSystemInfo<</Ordering(Japan1)>>/FontDescriptor<</FontFamily<FEFF660E671D>/"
       "Flags 4>>>>]",
       "明朝", 1},
      {"/BaseFont/Own/DescendantFonts[<</CIDSystemInfo<</Ordering(GB1)>>>>]", "Own", 25},
  };
  for (const auto& one : cases) {
    const TestDocument document(std::vector<std::string>{
        "<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>", "<</Type/Font/Subtype/Type1" + one.entries + ">>"});
    _t_PDEFont* font = hostPDFEditWrite_FontCreateFromCosObj(document.object(4));
    OSFontProperties properties;
    hostCoreTool_FontGetOSProperties(font, &properties, 0);
    hostPDFEditRead_ObjectRelease(font);
    EXPECT_STREQ(hostCore_AtomGetString(properties.familyName), one.family);
    EXPECT_EQ(properties.script, one.script) << one.entries;
  }
}

TEST(TextAppearance, ShowsLettersThatStandardFontsLack) {
  TestDocument document(kOnePage);
  document.save();
  const auto before = std::filesystem::file_size(document.path());
  const _t_QSFixedRect box{0, points(100), points(200), 0};
  struct {
    const char *text, *read;
  } const texts[] = {
      {"Jiří Dvořák (ředitel)", "Jiří Dvořák (ředitel)"},
      {"Γιώργος\nИван", "Γιώργος Иван"},
      {"Jiří \uE123", "Jiří •"},  // the last one means nothing outside its own font
      {"\uE123", "•"},
  };
  for (i32 page = 0; const auto& [text, read] : texts) {
    const host::OwnedText source(hostQSExtra_TextFromEncoded(text, kPlatformEncoding));
    QFTextAttributesRec attributes;
    const CosObj drawn = hostQuenForm_CreateTextXObject(document.objects(), &box, 0, 1, nullptr, &attributes,
                                                        source.get(), points(2), points(100));
    addPageWith(document, drawn, box);
    EXPECT_EQ(document.words(++page), read);
    std::vector<u16> pixels(200 * 100);
    _t_PDPage* shown = hostPDModel_DocAcquirePage(document, page);
    hostPDModel_PageDrawToPixels(shown, &box, 72, pixels.data(), 200, 100);
    hostPDModel_PageRelease(shown);
    EXPECT_GT(std::count(pixels.begin(), pixels.end(), u16{0}), 100) << text;
  }
  document.save();
  EXPECT_LT(std::filesystem::file_size(document.path()), before + 30'000);
}

TEST(PageContent, IsCutAndGetsAGround) {
  TestDocument document(std::vector<std::string>{
      "<< /Type /Catalog /Pages 2 0 R >>",
      "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
      "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 300 300] /Contents [4 0 R 5 0 R] /Resources << /Font << "
      "/Helv << "
      "/Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >> /XObject << /I 6 0 R >> >> >>",
      "<< /Length 61 >> stream\n0 0 50 50 re W n BT /Helv 10 Tf 10 10 Td (here) Tj ET q 2 0 0 2  \nendstream",
      "<< /Length 85 >> stream\n0 0 cm 5 0 0 5 100 100 cm /I Do BI /W 1 /H 1 /BPC 1 /CS /G ID ( EI Q "
      "BT 200 200 Td (there) Tj ET\nendstream",
      "<< /Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray /Length 1 >> "
      "stream\nx\nendstream",
  });
  _t_PDPage* page = hostPDModel_DocAcquirePage(document, 0);
  _t_PDEContent* content = hostPagePDEContent_AcquirePageContent(page, 0);
  hostPDModel_PageRelease(page);
  ASSERT_EQ(hostPDFEditRead_ContentGetNumElems(content), 4);
  _t_PDEElement* image = hostPDFEditRead_ContentGetElem(content, 1);
  EXPECT_EQ(hostPDFEditRead_ObjectGetType(image), 3);
  _t_QSFixedRect box;
  hostPDFEditRead_ElementGetBBox(image, &box);
  EXPECT_EQ((std::vector{box.left, box.bottom, box.right, box.top}),
            (std::vector{points(200), points(200), points(210), points(210)}));

  hostPDFEditWrite_ContentRemoveElem(content, 3);
  _t_PDEElement* ground = hostPDFEditWrite_PathCreate();
  hostPDFEditWrite_PathAddSegment(ground, 5, 0, points(50), points(50), points(-50), 0, 0);
  hostPDFEditWrite_PathSetPaintOp(ground, 2);
  hostPDFEditWrite_ContentAddElem(content, -1, ground);
  hostPDFEditRead_ObjectRelease(ground);
  EXPECT_EQ(hostPDFEditRead_ContentGetElem(content, 0), ground);

  TestDocument destination(kOnePage);
  CosObj contents, resources;
  hostPDFEditWrite_ContentToCosObj(content, 2, nullptr, 0, destination.objects(), nullptr, &contents,
                                   &resources);
  hostPDFEditRead_ObjectRelease(content);
  page = hostPDModel_DocCreatePage(destination, -2, {0, points(300), points(300), 0});
  hostCos_DictPut(hostPDModel_PageGetCosObj(page), "Resources"_name, resources);
  hostPDModel_PageAddContentStream(page, contents);
  hostPDModel_PageRelease(page);
  EXPECT_EQ(destination.words(1), "here");
}

}  // namespace
