// Identity and ownership of objects, and what callers may rely on when they are wrong.
#include <functional>

#include "tests/host/cos/cos_test.h"

namespace {

i32 codeOf(const std::function<void()>& action) {
  try {
    action();
    return 0;
  } catch (const HostError& error) {
    return error.code;
  }
}

class Objects : public CosTest {
 protected:
  ~Objects() override {
    if (host::cos::isOpen(doc)) host::cos::close(doc);
  }
  CosObj dict(HostBool indirect = 0) { return hostCos_NewDict(doc, indirect, 0); }
  CosObj integer(i32 value) { return hostCos_NewInteger(doc, 0, value); }
  static void put(CosObj dict, const char* key, CosObj value) { hostCos_DictPut(dict, atom(key), value); }

  _t_CosDoc* doc = hostCos_DocCreate(0);
  CosObj root = hostCos_DocGetRoot(doc);
};

TEST_F(Objects, OfTwoHoldersAreOneObjectInTheFile) {
  const CosObj shared = dict(), first = dict(1), second = dict(1), loop = dict();
  put(shared, "Name", integer(7));
  put(root, "First", first);
  put(root, "Second", second);
  put(first, "V", shared);
  EXPECT_FALSE(hostCos_ObjIsIndirect(shared));
  put(second, "V", shared);
  EXPECT_TRUE(hostCos_ObjIsIndirect(shared));
  EXPECT_EQ(at(first, "V"), shared);
  put(root, "Loop", loop);
  put(loop, "Me", loop);

  save(doc, true, path("new.pdf"));
  _t_CosDoc* const again = open(path("new.pdf"));
  const CosObj top = hostCos_DocGetRoot(again);
  EXPECT_EQ(at(top, "First/V"), at(top, "Second/V"));
  EXPECT_EQ(hostCos_IntegerValue(at(top, "First/V/Name")), 7);
  EXPECT_EQ(at(top, "Loop/Me"), at(top, "Loop"));
  host::cos::close(again);
}

TEST_F(Objects, KeepTheirHandles) {
  const CosObj number = integer(5), same = integer(5), array = hostCos_NewArray(doc, 0, 0);
  EXPECT_FALSE(hostCos_ObjEqual(number, same));
  put(root, "A", array);
  hostCos_ArrayPut(array, 2, number);
  EXPECT_EQ(hostCos_ArrayLength(array), 3);
  EXPECT_EQ(at(root, "A/0"), CosObj{});
  EXPECT_EQ(at(root, "A/2"), number);
  hostCos_ArrayRemove(array, number);
  EXPECT_EQ(hostCos_IntegerValue(number), 5);
  hostCos_ArrayInsert(array, 0x7FFFFFFF, same);
  put(root, "B", same);
  hostCos_ObjDestroy(same);  // everywhere
  EXPECT_EQ(hostCos_ArrayLength(array), 3);
  EXPECT_EQ(at(root, "A/2"), CosObj{});
  EXPECT_FALSE(hostCos_DictKnown(root, atom("B")));
  EXPECT_EQ(hostCos_ObjGetType(same), kCosNull);
  host::cos::close(doc);
  EXPECT_EQ(hostCos_ObjGetDoc(number), nullptr);
  EXPECT_EQ(hostCos_ObjGetType(root), kCosNull);
  EXPECT_TRUE(hostCos_ObjEqual(number, number));
}

TEST_F(Objects, AreCopiedWithWhatTheyReferTo) {
  const CosObj parent = dict(1), child = dict(1), page = dict(1);
  put(parent, "Kid", child);
  put(child, "Parent", parent);
  put(child, "Page", page);
  put(child, "Again", page);
  put(child, "Text", newText(doc, std::string("a\0b", 3)));
  const CosObj shallow = hostCos_ObjCopy(child, doc, 0);
  EXPECT_EQ(at(shallow, "Page"), page);
  EXPECT_NE(at(shallow, "Text"), at(child, "Text"));

  _t_CosDoc* const other = hostCos_DocCreate(0);
  const CosObj copy = hostCos_ObjCopy(parent, other, 0);
  host::cos::close(doc);
  EXPECT_EQ(hostCos_ObjGetDoc(copy), other);
  EXPECT_EQ(at(copy, "Kid/Parent"), copy);
  EXPECT_EQ(at(copy, "Kid/Page"), at(copy, "Kid/Again"));
  EXPECT_EQ(text(at(copy, "Kid/Text")), std::string("a\0b", 3));
  host::cos::close(other);
}

TEST_F(Objects, AreEnumeratedAsTheyStoodAtTheStart) {
  for (const char* key : {"C", "A", "B"}) put(root, key, integer(1));
  std::vector<CosObj> keys;
  const auto visit = [](CosObj key, CosObj value, void* data) -> HostBool {
    static_cast<std::vector<CosObj>*>(data)->push_back(key);
    const CosObj container = hostCos_DocGetRoot(hostCos_ObjGetDoc(value));
    hostCos_DictRemove(container, hostCos_NameValue(key));
    return 1;
  };
  EXPECT_EQ(hostCos_ObjEnum(root, +visit, &keys), 1);
  ASSERT_EQ(keys.size(), 3u);
  EXPECT_EQ(hostCos_NameValue(keys[0]), atom("C"));
  EXPECT_FALSE(hostCos_DictKnown(root, atom("A")));
  put(root, "A", integer(2));
  std::vector<CosObj> later;
  hostCos_ObjEnum(root, +visit, &later);
  EXPECT_EQ(later, std::vector{keys[1]});
}

TEST_F(Objects, RaiseWhenTheyAreOfTheWrongKind) {
  const CosObj number = integer(1), none = hostCos_NewNull();
  _t_CosDoc* const other = hostCos_DocCreate(0);
  const struct {
    std::function<void()> action;
    i32 code;
  } cases[] = {
      {[&] { hostCos_DictGet(number, atom("A")); }, kErrNotDict},
      {[&] { hostCos_NameValue(number); }, kErrNotName},
      {[&] { hostCos_StringValue(none, nullptr); }, kErrNotString},
      {[&] { hostCos_IntegerValue(none); }, kErrWrongType},
      {[&] { hostCos_StreamOpen(none, 0); }, kErrWrongType},
      {[&] { hostCos_DictPut(none, atom("A"), number); }, kErrBadParameter},
      {[&] { hostCos_DictPut(hostCos_DocGetRoot(other), atom("A"), number); }, kErrBadParameter},
      {[&] { hostCos_NewInteger(nullptr, 0, 1); }, kErrBadParameter},
      {[&] { hostCoreTool_CosObjRevert(root); }, kErrFailed},
      {[&] { hostCos_DictGet(none, atom("A")); }, 0},
      {[&] { hostCos_DictKnown(number, atom("A")); }, 0},
      {[&] { hostCos_DictRemove(root, atom("A")); }, 0},
  };
  for (const auto& each : cases) EXPECT_EQ(codeOf(each.action), each.code) << &each - cases;
  host::cos::close(other);
}

TEST_F(Objects, OfPrivateFilesComeBack) {
  put(root, "Real", hostCos_NewFixed(doc, 0, 0x10000));
  put(root, "Smallest", hostCos_NewFixed(doc, 0, -1));
  put(root, "QuenForm", dict());
  _t_QSPathNameRec* const file = host::newPath(path("store"));
  _t_QSFileRec* out = nullptr;
  hostQuenSupport_FileSysOpenFile(nullptr, file, kFileWrite | kFileCreate, &out);
  HostCosSaveParams save;
  save.header = "%CSO-1.0";
  hostCoreTool_CosDocSaveToFile(doc, out, 43, &save);
  hostQuenSupport_FileClose(out);
  EXPECT_EQ(contents(path("store")).substr(0, 9), "%CSO-1.0\n");

  HostCosOpenParams params;
  params.path = file;
  EXPECT_EQ(codeOf([&] { hostCos_DocOpenWithParams(&params); }), kErrCannotOpen);
  params.header = "%CSO-";
  _t_CosDoc* const again = hostCos_DocOpenWithParams(&params);
  const CosObj top = hostCos_DocGetRoot(again);
  EXPECT_EQ(hostCos_ObjGetType(at(top, "Real")), kCosReal);
  EXPECT_EQ(hostCos_FixedValue(at(top, "Smallest")), -1);
  EXPECT_TRUE(hostCos_DictKnown(top, atom("QuenForm")));
  hostCos_DocClose(again);
  hostQuenSupport_Free(file);
}

TEST_F(Objects, OfALockedFileNeedThePassword) {
  const std::string file = copy("password.pdf");
  EXPECT_EQ(codeOf([&] { open(file); }), kErrCannotOpen);
  host::cos::OpenOptions options;
  int asked = 0;
  options.askPassword = [&]() -> std::optional<std::string> { return ++asked == 1 ? "wrong" : "secret"; };
  _t_CosDoc* const locked = open(file, options);
  host::cos::OpenOptions like;
  like.like = locked;
  _t_CosDoc* const second = open(file, like);
  EXPECT_EQ(text(at(hostCos_DocGetInfoDict(second), "Producer")),
            text(at(hostCos_DocGetInfoDict(locked), "Producer")));
  host::cos::close(second);
  host::cos::close(locked);
}

}  // namespace
