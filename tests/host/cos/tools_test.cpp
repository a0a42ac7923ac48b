// Text encodings, file specifications and merged layers.
#include "tests/host/cos/cos_test.h"

namespace {

std::string utf16(const std::u16string& text) {
  std::string bytes;
  for (const char16_t unit : text) {
    bytes += static_cast<char>(unit >> 8);
    bytes += static_cast<char>(unit);
  }
  return bytes;
}

TEST(TextTools, ConvertWithinTheRoomThatThereIs) {
  const struct {
    std::u16string text;
    HostEncoding encoding;
    std::string bytes;
    i32 error;
  } cases[] = {
      {u"aé•", "PDFDocEncoding", "a\xE9\x80", 0},
      {u"aé", nullptr, "aé", 0},
      {u"日本", "Shift-JIS", "\x93\xFA\x96\x7B", 0},
      {u"a日", "PDFDocEncoding", "a\x80", 3},
  };
  for (const auto& each : cases) {
    const std::string source = utf16(each.text);
    const i32 size = static_cast<i32>(source.size()), wanted = static_cast<i32>(each.bytes.size());
    i32 error = -1;
    char out[20] = "untouched";
    EXPECT_EQ(hostCoreTool_UCSToHost(source.data(), size, each.encoding, nullptr, 0, &error), wanted);
    EXPECT_EQ(error, each.error);
    EXPECT_EQ(hostCoreTool_UCSToHost(source.data(), size, each.encoding, out, wanted - 1, &error), 0);
    EXPECT_EQ(error, 2);
    EXPECT_STREQ(out, "untouched");
    EXPECT_EQ(hostCoreTool_UCSToHost(source.data(), size, each.encoding, out, sizeof out, &error), wanted);
    EXPECT_EQ(std::string(out, each.bytes.size()), each.bytes);
    if (each.error) continue;
    EXPECT_EQ(hostCoreTool_HostToUCS(each.bytes.data(), wanted, each.encoding, out, sizeof out, &error),
              size);
    EXPECT_EQ(std::string(out, source.size()), source);
  }
  EXPECT_STREQ(hostCoreTool_BestEncodingForUCS(utf16(u"é").data(), 2), "PDFDocEncoding");
  EXPECT_STREQ(hostCoreTool_BestEncodingForUCS(utf16(u"日").data(), 2), "Shift-JIS");
  EXPECT_STREQ(hostCoreTool_BestEncodingForUCS(utf16(u"ไ").data(), 2), "UTF-8");
  // The pattern also stands at an odd place, where it is no text.
  const char text[] = "\1\0\1\0\2\0\0\1\0\2\0", pattern[] = "\0\1\0\2\0";
  EXPECT_EQ(hostCoreTool_StrFind(text, pattern), text + 6);
  EXPECT_EQ(hostCoreTool_StrFind(pattern, text), nullptr);
}

TEST_F(CosTest, FileSpecificationsNameAFile) {
  _t_CosDoc* const doc = hostCos_DocCreate(0);
  const CosObj spec = hostCos_NewDict(doc, 0, 2);
  EXPECT_FALSE(hostCoreTool_FileSpecIsValid(hostCoreTool_FileSpecFromCosObj(spec)));
  EXPECT_EQ(hostCoreTool_FileSpecGetFileName({spec}), nullptr);
  hostCos_DictPut(spec, atom("F"), newText(doc, "short.txt"));
  hostCos_DictPut(spec, atom("UF"), newText(doc, "\xFE\xFF" + utf16(u"länger.txt")));
  EXPECT_TRUE(hostCoreTool_FileSpecIsValid({spec}));
  _t_QSTextRec* const name = hostCoreTool_FileSpecGetFileName({spec});
  EXPECT_STREQ(hostQSExtra_TextGetEncoded(name, nullptr), "länger.txt");
  hostQSExtra_TextDestroy(name);
  host::cos::close(doc);
}

TEST_F(CosTest, LayersAreDrawnInOrder) {
  _t_CosDoc* const doc = hostCos_DocCreate(0);
  const CosObj icon = hostCos_NewDict(doc, 1, 0);
  constexpr QSFixed kOne = 0x10000;
  _t_PDMergeXObjEntryRec last{nullptr, 7, icon, {kOne / 2, 0, 0, kOne, -kOne, kOne / 3}};
  _t_PDMergeXObjEntryRec none{&last, 2, {}, {}};
  _t_PDMergeXObjEntryRec first{&none, 0, icon, {kOne, 0, 0, kOne, 0, 0}};
  const _t_QSFixedRect box{0, 2 * kOne, 3 * kOne, -kOne};
  const CosObj merged = hostCoreTool_LayerXObjects(doc, &box, &first);
  _t_QSStmRec* const stream = hostCos_StreamOpen(merged, 0);
  char content[200] = {};
  hostQuenSupport_StreamRead(content, 1, sizeof content - 1, stream);
  hostQuenSupport_StreamClose(stream);
  EXPECT_STREQ(content, "q 1 0 0 1 0 0 cm /n0 Do Q\nq 0.5 0 0 1 -1 0.3333 cm /n7 Do Q\n");
  EXPECT_EQ(at(merged, "Resources/XObject/n7"), icon);
  EXPECT_EQ(hostCos_FixedValue(at(merged, "BBox/1")), -kOne);
  host::cos::close(doc);
}

}  // namespace
