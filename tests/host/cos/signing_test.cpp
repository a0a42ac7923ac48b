// What signing needs of a save: where placeholders stand in the file, and the file's version of an object
// after somebody wrote into them.
#include <map>

#include "tests/host/cos/cos_test.h"

namespace {

class Placeholders : public CosTest, public testing::WithParamInterface<const char*> {};

struct Span {
  u32 offset, length;
};

TEST_P(Placeholders, AreFoundPatchedAndReadAgain) {
  const std::string file = copy(GetParam());
  _t_CosDoc* const doc = open(file);
  const CosObj signature = hostCos_NewDict(doc, 0, 4);
  hostCos_DictPut(signature, atom("Type"), hostCos_NewName(doc, 0, atom("Sig")));
  const std::string reserved(3000, '\0');
  const CosObj contents = newText(doc, reserved);
  hostCos_DictPut(signature, atom("Contents"), contents);
  const CosObj range = hostCos_NewArray(doc, 0, 4);
  for (i32 i = 0; i < 4; ++i) hostCos_ArrayInsert(range, i, hostCos_NewInteger(doc, 0, 999999990 + i));
  hostCos_DictPut(signature, atom("ByteRange"), range);
  const CosObj reference = hostCos_NewDict(doc, 0, 2);
  hostCos_DictPut(reference, atom("TransformMethod"), hostCos_NewName(doc, 0, atom("DocMDP")));
  const CosObj digest = newText(doc, "sixteen bytes :)");
  hostCos_DictPut(reference, atom("DigestValue"), digest);
  hostCos_DictPut(signature, atom("Reference"), reference);
  const CosObj field = hostCos_NewDict(doc, 1, 4);
  hostCos_DictPut(field, atom("V"), signature);
  hostCos_DictPut(hostCos_DocGetRoot(doc), atom("Field"), field);

  std::map<u32, Span> spans;
  host::cos::SaveOptions options;
  options.watched = {contents, range, digest, signature};
  options.reportSpan = [&](CosObj obj, u32 offset, u32 length) {
    EXPECT_TRUE(spans.emplace(obj.slot, Span{offset, length}).second);
  };
  host::cos::save(doc, options);
  EXPECT_EQ(complaints(file), "");

  const std::string bytes = ::contents(file);
  const auto written = [&](CosObj obj) {
    return bytes.substr(spans[obj.slot].offset, spans[obj.slot].length);
  };
  EXPECT_EQ(written(contents), '<' + std::string(6000, '0') + '>');
  EXPECT_EQ(written(range), "[999999990 999999991 999999992 999999993]");
  EXPECT_EQ(written(digest), "<7369787465656E206279746573203A29>");
  EXPECT_EQ(written(signature).substr(0, 2) + written(signature).substr(written(signature).size() - 2),
            "<<>>");

  // A handler writes into the document's own file.
  _t_QSFileRec* const own = host::cos::file(doc);
  EXPECT_EQ(hostQuenSupport_FileReopen(own, 3), 0);
  const auto patch = [&](CosObj obj, const std::string& text) {
    hostQuenSupport_FileSetPos(own, spans[obj.slot].offset + 1);
    hostQuenSupport_FileWrite(own, text.data(), i32(text.size()));
  };
  patch(contents, "4142");
  patch(range, "7        ");
  hostCos_DictPut(signature, atom("Name"), newText(doc, "never saved"));
  hostCos_DictPut(field, atom("T"), newText(doc, "stays"));
  hostCoreTool_CosObjRevert(signature);
  EXPECT_EQ(text(at(signature, "Contents")), "AB" + reserved.substr(2));
  EXPECT_EQ(hostCos_IntegerValue(at(signature, "ByteRange/0")), 7);
  EXPECT_FALSE(hostCos_DictKnown(signature, atom("Name")));
  EXPECT_EQ(text(at(field, "T")), "stays");
  EXPECT_EQ(at(field, "V"), signature);
  host::cos::close(doc);
}

INSTANTIATE_TEST_SUITE_P(Files, Placeholders,
                         testing::Values("ghostscript.pdf", "object_streams.pdf", "encrypted_aes256.pdf"),
                         caseName);

}  // namespace
