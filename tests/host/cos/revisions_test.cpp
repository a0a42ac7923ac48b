// Revisions: where they end, what changed since one, and a file cut back to one.
#include <algorithm>

#include "tests/host/cos/cos_test.h"

namespace {

using Numbers = std::vector<u32>;

std::vector<i64> ends(_t_CosDoc* doc) {
  std::vector<i64> found;
  const auto add = [](_t_CosDoc*, i64 end, void* data) -> HostBool {
    static_cast<std::vector<i64>*>(data)->push_back(end);
    return 1;
  };
  hostCos_DocEnumEOFs(doc, +add, &found);
  return found;
}

struct Since {
  Numbers added, changed, deleted;
  friend bool operator==(const Since&, const Since&) = default;
};

Since changesSince(_t_CosDoc* doc, i64 end) {
  ChangedObjects record;
  record.revisionEOF = end;
  hostCoreTool_CosDocGetChangedObjects(doc, &record);
  const auto take = [](ObjId* ids, i32 count) {
    Numbers numbers;
    for (i32 i = 0; i < count; ++i) numbers.push_back(ids[i].number);
    EXPECT_EQ(ids == nullptr, count == 0);
    hostQuenSupport_Free(ids);
    return numbers;
  };
  return {take(record.added, record.numAdded), take(record.changed, record.numChanged),
          take(record.deleted, record.numDeleted)};
}

class Revisions : public CosTest, public testing::WithParamInterface<const char*> {};

TEST_P(Revisions, TellWhatChangedSince) {
  const std::string file = copy(GetParam());
  _t_CosDoc* const doc = open(file);
  const i64 first = i64(contents(file).size());
  const std::vector<i64> before = ends(doc);
  EXPECT_EQ(before.back(), first);
  EXPECT_EQ(changesSince(doc, first), Since());

  const CosObj root = hostCos_DocGetRoot(doc), page = at(root, "Pages/Kids/0"), pages = at(root, "Pages");
  const CosObj box = at(page, "MediaBox");
  const u32 rootId = hostCoreTool_CosObjGetID(root), pageId = hostCoreTool_CosObjGetID(page);
  const CosObj added = hostCos_NewDict(doc, 1, 0), scratch = hostCos_NewDict(doc, 1, 0);
  hostCos_DictPut(scratch, atom("Added"), added);
  EXPECT_EQ(changesSince(doc, first), Since());  // nothing of the document leads there
  EXPECT_FALSE(host::cos::isDirty(doc));

  hostCos_DictPut(page, atom("Extra"), added);
  const Since expected{{hostCoreTool_CosObjGetID(added)}, {pageId}, {}};
  EXPECT_EQ(changesSince(doc, first), expected);
  EXPECT_FALSE(hostCos_ObjUnchangedSince(page, first, 2));
  EXPECT_TRUE(hostCos_ObjUnchangedSince(box, first, 2));  // only its neighbour changed
  save(doc);
  EXPECT_EQ(changesSince(doc, first), expected);
  EXPECT_FALSE(hostCos_ObjUnchangedSince(box, first, 2));  // now it was written again
  const i64 second = i64(contents(file).size());
  EXPECT_EQ(ends(doc).front(), second);
  EXPECT_EQ(ends(doc).size(), before.size() + 1);
  for (i64 end : {second - 1, second, second + 1}) EXPECT_EQ(changesSince(doc, end), Since());
  EXPECT_TRUE(hostCos_ObjUnchangedSince(page, second, 2));
  EXPECT_THROW(changesSince(doc, second + 2), HostError);
  EXPECT_FALSE(hostCos_ObjUnchangedSince(page, second + 2, 2));

  const u32 addedId = hostCoreTool_CosObjGetID(added);
  hostCos_ObjDestroy(added);
  hostCos_DictPut(root, atom("Mark"), hostCos_NewInteger(doc, 0, 1));
  const Since third{{}, {rootId}, {addedId}};
  EXPECT_EQ(changesSince(doc, second), third);
  save(doc);
  EXPECT_EQ(complaints(file), "");
  host::cos::close(doc);

  _t_CosDoc* const again = open(file);
  EXPECT_EQ(changesSince(again, second), third);
  EXPECT_EQ(hostCoreTool_CosDocGetObjByID(again, addedId), CosObj{});
  EXPECT_THROW(changesSince(again, first), HostError);  // the page has gained a reference to nothing
  hostCos_DictPut(at(hostCos_DocGetRoot(again), "Pages/Kids/0"), atom("Mark"),
                  hostCos_NewInteger(again, 0, 1));
  save(again);
  EXPECT_EQ(changesSince(again, first),
            (Since{{}, {std::min(rootId, pageId), std::max(rootId, pageId)}, {}}));
  EXPECT_TRUE(hostCos_ObjUnchangedSince(at(hostCos_DocGetRoot(again), "Pages"), first, 2));
  static_cast<void>(pages);

  // The file as it stood after the first save, its last line end missing.
  write(path("cut.pdf"), contents(file).substr(0, size_t(second) - 1));
  _t_CosDoc* const cut = open(path("cut.pdf"));
  EXPECT_EQ(ends(cut).size(), before.size() + 1);
  EXPECT_TRUE(hostCos_DictKnown(at(hostCos_DocGetRoot(cut), "Pages/Kids/0"), atom("Extra")));
  EXPECT_FALSE(hostCos_DictKnown(hostCos_DocGetRoot(cut), atom("Mark")));
  EXPECT_NE(hostCos_ObjCompare(hostCos_DocGetRoot(cut), hostCos_DocGetRoot(again)), 0);
  host::cos::close(cut);
  host::cos::close(again);
}

INSTANTIATE_TEST_SUITE_P(Files, Revisions,
                         testing::Values("ghostscript.pdf", "object_streams.pdf", "linearized.pdf",
                                         "encrypted_aes128.pdf"),
                         caseName);

TEST_F(CosTest, NoRevisionHasAnotherEncryptionThanTheOneBefore) {
  const std::string file = copy("encrypted_aes128.pdf");
  _t_CosDoc* const doc = open(file);
  const size_t first = contents(file).size();
  hostCos_DictPut(hostCos_DocGetRoot(doc), atom("Mark"), hostCos_NewInteger(doc, 0, 1));
  save(doc);
  host::cos::close(doc);

  std::string bytes = contents(file);
  write(file, bytes.replace(bytes.find("/Encrypt", first), 8, "/Encrypz"));
  _t_CosDoc* const plain = open(file);
  EXPECT_THROW(changesSince(plain, i64(first)), HostError);
  EXPECT_THROW(hostCos_ObjUnchangedSince(hostCos_DocGetRoot(plain), i64(first), 2), HostError);
  host::cos::close(plain);
}

TEST_F(CosTest, ALinearizedFileIsOneRevision) {
  const std::string file = copy("linearized.pdf");
  _t_CosDoc* const doc = open(file);
  const std::vector<i64> found = ends(doc);
  ASSERT_EQ(found.size(), 2u);  // its first page has a mark of its own
  EXPECT_LT(found[0], found[1]);
  EXPECT_EQ(found[1], i64(contents(file).size()));
  host::cos::close(doc);

  _t_CosDoc* const other = open(copy("linearized_object_streams.pdf"));
  EXPECT_EQ(ends(other), std::vector{i64(contents(path("linearized_object_streams.pdf")).size())});
  host::cos::close(other);

  // qpdf leaves so many where the section got shorter than the room that it had kept.
  std::string bytes = contents(path("linearized_object_streams.pdf"));
  bytes.insert(bytes.rfind("startxref"), 9000, ' ');
  write(file, bytes);
  _t_CosDoc* const withBlanks = open(file);
  EXPECT_EQ(ends(withBlanks), std::vector{i64(bytes.size())});
  host::cos::close(withBlanks);
}

}  // namespace
