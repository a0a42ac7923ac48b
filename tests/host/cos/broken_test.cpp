// Files that are damaged or lie. Each opens, is read to its last object and saved in both ways, or is refused
// with a clear error.
#include <set>

#include "host/core/work.h"
#include "tests/host/cos/cos_test.h"

namespace {

const std::set<std::string> kRefused = {"empty", "header_only", "locked_with_nonsense", "no_pdf",
                                        "unknown_lock"};

// What is wrong with these is no matter of syntax and stays as it is.
const std::set<std::string> kWrongInItself = {"looping_pages", "unfinished_string", "unpacks_to_a_gigabyte",
                                              "wide_predictor", "wrong_types"};

std::vector<std::string> brokenFiles() {
  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(TEST_FILES "/broken"))
    names.push_back(entry.path().stem());
  std::sort(names.begin(), names.end());
  return names;
}

// Everything that the catalog leads to, streams decoded too.
size_t walk(_t_CosDoc* doc) {
  std::vector<CosObj> found{hostCos_DocGetRoot(doc)};
  std::set<u32> seen;
  const auto add = [](CosObj item, CosObj value, void* data) -> HostBool {
    static_cast<std::vector<CosObj>*>(data)->push_back(value == CosObj{} ? item : value);
    return 1;
  };
  while (!found.empty()) {
    const CosObj obj = found.back();
    found.pop_back();
    if (obj == CosObj{} || !seen.insert(obj.slot).second) continue;
    hostCos_ObjEnum(obj, +add, &found);
    if (hostCos_ObjGetType(obj) != kCosStream) continue;
    for (i32 mode : {1, 2}) {
      _t_QSStmRec* stream = nullptr;
      try {
        stream = hostCos_StreamOpen(obj, mode);
      } catch (const HostError& error) {
        EXPECT_EQ(error.code, kErrFailed);
        EXPECT_TRUE(host::work.isSpent());  // it would unpack to more than anybody needs
        host::work = {};
        continue;
      }
      char buffer[4096];
      while (hostQuenSupport_StreamRead(buffer, 1, sizeof buffer, stream) > 0) continue;
      hostQuenSupport_StreamClose(stream);
    }
  }
  return seen.size();
}

class Broken : public CosTest, public testing::WithParamInterface<std::string> {};

TEST_P(Broken, IsRepairedOrRefused) {
  const std::string file = copy("broken/" + GetParam() + ".pdf");
  if (kRefused.contains(GetParam())) {
    EXPECT_THROW(open(file), HostError);
    return;
  }
  _t_CosDoc* const doc = open(file);
  const size_t objects = walk(doc);
  EXPECT_GT(objects, 5u);
  const CosObj root = hostCos_DocGetRoot(doc);
  EXPECT_TRUE(hostCos_DictKnown(root, atom("Pages")));
  hostCos_DictPut(root, atom("Mark"), hostCos_NewInteger(doc, 0, 1));
  for (bool whole : {false, true}) {
    save(doc, whole);
    _t_CosDoc* const again = open(file);
    EXPECT_TRUE(hostCos_DictKnown(hostCos_DocGetRoot(again), atom("Mark")));
    host::cos::close(again);
  }
  if (!kWrongInItself.contains(GetParam())) {
    EXPECT_EQ(complaints(file), "");
  }
  host::cos::close(doc);
}

INSTANTIATE_TEST_SUITE_P(Files, Broken, testing::ValuesIn(brokenFiles()),
                         [](const auto& info) { return info.param; });

// However much work a long file may take.
TEST_F(CosTest, NothingUnpacksToAGigabyte) {
  constexpr i64 kLongFile = 1 << 25;
  host::work.growFor(kLongFile);
  _t_CosDoc* const doc = open(copy("broken/unpacks_to_a_gigabyte.pdf"));
  EXPECT_THROW(hostCos_StreamOpen(at(hostCos_DocGetRoot(doc), "X"), 2), HostError);
  EXPECT_TRUE(host::work.isSpent());
  host::work.growFor(kLongFile);
  EXPECT_TRUE(host::work.isSpent()) << "another file must not hide it";
  host::work = {};
}

// Where the parser gives up, a value of any kind turns out to be none.
TEST_F(CosTest, AnythingMayStandInTheDepths) {
  const std::string file = path("deep.pdf");
  for (const auto& [opening, closing] : {std::pair("[", "]"), std::pair("<</A", ">>")}) {
    for (const char* value : {"(text)", "<41>", "/Name", "7", "1 0 R", "null", "[]", "<</A(text)>>"}) {
      for (int depth = 498; depth <= 501; ++depth) {
        std::string before, behind;
        for (int i = 0; i < depth; ++i) before += opening, behind += closing;
        write(file, "%PDF-1.7\n1 0 obj\n<</Type/Catalog/Deep 2 0 R>>\nendobj\n2 0 obj\n" + before + value +
                        behind + "\nendobj\ntrailer\n<</Root 1 0 R>>\n");
        _t_CosDoc* const doc = open(file);
        EXPECT_GE(walk(doc), 498u);
        hostCos_DictPut(hostCos_DocGetRoot(doc), atom("Mark"), hostCos_NewInteger(doc, 0, 1));
        for (bool whole : {false, true}) save(doc, whole);
        host::cos::close(doc);
      }
    }
  }
}

// However far an object goes on behind a bracket too many, and whatever looks like one later in the file.
TEST_F(CosTest, DamagedObjectsAreReadToTheirEnd) {
  const std::string file = path("damaged.pdf"), longText(5000, 'x');
  write(file, "%PDF-1.7\n1 0 obj\n<</Type/Catalog/Pages[]]/Long(" + longText +
                  ")>>\nendobj\n"
                  "2 0 obj\n<</Title(right)>>\nendobj\n2 0 object\n<</Title(wrong)>>\n"
                  "trailer\n<</ID[]]/Info 2 0 R/Root 1 0 R>>\n");
  _t_CosDoc* const doc = open(file);
  EXPECT_EQ(text(at(hostCos_DocGetRoot(doc), "Long")), longText);
  EXPECT_EQ(text(at(hostCos_DocGetInfoDict(doc), "Title")), "right");
  host::cos::close(doc);
}

}  // namespace
