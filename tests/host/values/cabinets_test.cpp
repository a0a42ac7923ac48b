/*
 * Checks the keyed containers called cabinets: the order of their keys, changes during
 * enumeration, typed reading, shared pointers, equality, and the way to bytes and back. The
 * helpers form a round trip, in which written collects what a cabinet sends to a stream, read
 * makes a cabinet from a stream, and codeOfReading reduces a reading to its error code, 0 for
 * success. The tests of damaged and forged bytes rest on that code. The counter destroyed is
 * shared by the whole file and is never reset, so the pointer test relies on finding it at 0.
 */
#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/core/streams.h"
#include "tests/host/values/values.h"

namespace {

// The keys are put in the order of the list, which matters to the tests of key order. The value 1
// is the same throughout, so cabinets with the same keys are equal.
Cabinet withKeys(std::initializer_list<const char*> keys) {
  Cabinet cabinet(hostQSExtra_CabNew());
  for (const char* key : keys) hostQSExtra_CabPutInt(cabinet.get(), key, 1);
  return cabinet;
}

std::string written(const _t_QSCabinet* cabinet) {
  std::string bytes;
  // The stream hands its bytes to the callback, which returns count to say that it took them all.
  // It writes into the local string, so the stream is closed before that string is returned.
  _t_QSStmRec* stream = hostQuenSupport_ProcWriteStreamOpen(
      [](const char* buffer, i32 count, void* bytes) -> i32 {
        static_cast<std::string*>(bytes)->append(buffer, size_t(count));
        return count;
      },
      nullptr, &bytes);
  hostQSExtra_CabWriteToStream(cabinet, stream);
  hostQuenSupport_StreamClose(stream);
  return bytes;
}

Cabinet read(_t_QSStmRec* stream) { return Cabinet(hostQSExtra_CabReadFromStream(stream)); }

i32 codeOfReading(const std::string& bytes) {
  // The deleter closes the stream when the function ends, also after a refused reading.
  const std::unique_ptr<_t_QSStmRec, void (*)(_t_QSStmRec*)> stream(
      host::newByteStream(bytes), [](_t_QSStmRec* stream) { hostQuenSupport_StreamClose(stream); });
  return codeOf([&] { read(stream.get()); });
}

int destroyed = 0;
void countDestroyed(void*) { ++destroyed; }

}  // namespace

TEST(Cabinets, PutNumbersFirstAndTheRestInOrder) {
  // Numbers come first, by value: 9 before 10, and the long one last although it doesn't fit in 64
  // bits. "01" and "-1" don't count as numbers and stay among the other keys in the order they
  // were put.
  const Cabinet cabinet = withKeys({"b", "10", "01", "9", "a", "-1", "0", "99999999999999999999999"});
  const std::string keys = "0 9 10 99999999999999999999999 b 01 a -1 ";
  EXPECT_EQ(keysOf(cabinet.get()), keys);
  hostQSExtra_CabPutNull(cabinet.get(), "b");
  EXPECT_EQ(keysOf(cabinet.get()), keys);
  EXPECT_EQ(keysOf(Cabinet(hostQSExtra_CabDup(cabinet.get())).get()), keys);

  // The renamed entry keeps its place and its null value and pushes out the entry that had the
  // name "-1" before. Renaming "a" to "3" moves it among the numbers, and a missing source leaves
  // even an existing target alone.
  hostQSExtra_CabRenameEntry(cabinet.get(), "b", "-1");
  EXPECT_EQ(keysOf(cabinet.get()), "0 9 10 99999999999999999999999 -1 01 a ");
  EXPECT_EQ(hostQSExtra_CabGetType(cabinet.get(), "-1"), kCabNull);
  hostQSExtra_CabRenameEntry(cabinet.get(), "a", "3");
  hostQSExtra_CabRenameEntry(cabinet.get(), "missing", "0");
  EXPECT_EQ(keysOf(cabinet.get()), "0 3 9 10 99999999999999999999999 -1 01 ");
}

TEST(Cabinets, CanChangeWhileEnumerated) {
  const Cabinet cabinet = withKeys({"a", "b", "c", "d"});
  std::string visited;
  // At "a" the callback removes "b", which is therefore not visited, and turns "c" into a boolean,
  // which is then seen with its new type 0. At "d" it returns 0, which ends the enumeration and
  // becomes its result.
  const HostBool done = hostQSExtra_CabEnum(
      cabinet.get(),
      [](_t_QSCabinet* cabinet, const char* key, i16 type, void* visited) -> HostBool {
        *static_cast<std::string*>(visited) += key + std::to_string(type) + " ";
        hostQSExtra_CabPutInt(cabinet, (std::string("new ") + key).c_str(), 1);
        if (*key == 'a') hostQSExtra_CabRemove(cabinet, "b");
        if (*key == 'a') hostQSExtra_CabPutBool(cabinet, "c", 1);
        // The key is read once more after its own entry is gone, so the enumeration must keep it
        // valid until the callback returns.
        hostQSExtra_CabRemove(cabinet, key);
        return *key != 'd';
      },
      &visited);
  EXPECT_EQ(visited, "a1 c0 d1 ");
  EXPECT_FALSE(done);
  EXPECT_EQ(keysOf(cabinet.get()), "new a new c new d ");
}

TEST(Cabinets, ReadOnlyWhatIsThere) {
  const Cabinet all = everything();
  const _t_QSCabinet* const cabinet = all.get();
  EXPECT_EQ(hostQSExtra_CabGetBool(cabinet, "yes", 0), 1);
  // Signed and unsigned getters read each other's entries bit for bit, so 0xFFFFFFFB here is -5 as
  // a signed number. Other types don't mix: a boolean read as an integer, or an integer read as a
  // double, gives the default.
  EXPECT_EQ(hostQSExtra_CabGetUns32(cabinet, "10", 0), 0xFFFFFFFBu);
  EXPECT_EQ(hostQSExtra_CabGetInt(cabinet, "large", 0), -1);
  EXPECT_EQ(hostQSExtra_CabGetInt(cabinet, "yes", 3), 3);
  EXPECT_EQ(hostQSExtra_CabGetDouble(cabinet, "10", 0.5), 0.5);
  EXPECT_TRUE(hostQSExtra_CabKnown(cabinet, "no string"));
  EXPECT_EQ(hostQSExtra_CabGetString(cabinet, "no string"), nullptr);
  // The 9 shows that the size is set to 0 even when there are no bytes.
  i32 size = 9;
  EXPECT_EQ(hostQSExtra_CabGetBinary(cabinet, "no bytes", &size), nullptr);
  EXPECT_EQ(size, 0);
  // Detaching with the wrong type returns null and leaves the entry where it is, otherwise the
  // next line would find nothing to detach.
  EXPECT_EQ(hostQSExtra_CabDetachText(all.get(), "a:b"), nullptr);
  const Cabinet detached(hostQSExtra_CabDetachCab(all.get(), "a:b"));
  EXPECT_EQ(keysOf(detached.get()), "text empty ");
  EXPECT_FALSE(hostQSExtra_CabKnown(cabinet, "a:b"));
  EXPECT_EQ(hostQSExtra_CabNumEntries(nullptr), 0);
}

TEST(Cabinets, SharePointersAndDestroyThemOnce) {
  Cabinet cabinet(hostQSExtra_CabNew());
  int value = 0;
  hostQSExtra_CabPutPointerRaw(cabinet.get(), "icon", "QVIcon", &value, countDestroyed);
  hostQSExtra_CabPutPointerRaw(cabinet.get(), "none", "QVIcon", nullptr, countDestroyed);
  Cabinet copy(hostQSExtra_CabDup(cabinet.get()));
  // Copying a cabinet onto itself, or between two that share a pointer, must neither lose entries
  // nor destroy the pointer early.
  hostQSExtra_CabCopy(cabinet.get(), cabinet.get());
  hostQSExtra_CabCopy(cabinet.get(), copy.get());
  EXPECT_TRUE(hostQSExtra_CabEqual(cabinet.get(), copy.get()));
  EXPECT_EQ(hostQSExtra_CabGetPointerRaw(copy.get(), "icon", "QVMenu"), nullptr);
  cabinet.reset();
  EXPECT_EQ(destroyed, 0);
  EXPECT_EQ(hostQSExtra_CabGetPointerRaw(copy.get(), "icon", "QVIcon"), &value);
  hostQSExtra_CabPutNull(copy.get(), "icon");
  hostQSExtra_CabMakeEmpty(copy.get());
  // The first cabinet went without a call because the copy still held the pointer. Now the last
  // holder is gone and the count is 1; the null pointer in "none" adds nothing.
  EXPECT_EQ(destroyed, 1);
}

TEST(Cabinets, AreEqualInAnyOrderButToTheBit) {
  EXPECT_TRUE(hostQSExtra_CabEqual(withKeys({"a", "b"}).get(), withKeys({"b", "a"}).get()));
  EXPECT_TRUE(hostQSExtra_CabEqual(nullptr, Cabinet(hostQSExtra_CabNew()).get()));
  const Cabinet all = everything();
  // Each change is made to a fresh duplicate that was equal just before, so the difference can
  // come from that change alone.
  const auto differsAfter = [&](auto change) {
    const Cabinet other(hostQSExtra_CabDup(all.get()));
    EXPECT_TRUE(hostQSExtra_CabEqual(all.get(), other.get()));
    change(other.get());
    return !hostQSExtra_CabEqual(all.get(), other.get());
  };
  // 0 == -0.0 holds in C++, so only a comparison of bits finds this change. The next ones keep the
  // bits but change the type, put an empty string for a null one, and change the country of a text
  // inside an inner cabinet.
  EXPECT_TRUE(differsAfter([](auto* other) { hostQSExtra_CabPutDouble(other, "negative zero", 0); }));
  EXPECT_TRUE(differsAfter([](auto* other) { hostQSExtra_CabPutUns32(other, "10", 0xFFFFFFFB); }));
  EXPECT_TRUE(differsAfter([](auto* other) { hostQSExtra_CabPutString(other, "no string", block("")); }));
  EXPECT_TRUE(differsAfter([](auto* other) {
    hostQSExtra_TextSetCountry(hostQSExtra_CabGetText(hostQSExtra_CabGetCab(other, "a:b"), "text"), 0x5553);
  }));
}

TEST(Cabinets, ComeBackFromAStream) {
  const Cabinet all = everything();
  // The second character is U+0100, bytes 01 00, followed by the terminator 00 00. Looking for two
  // zero bytes without keeping to whole units would end the text one byte early.
  hostQSExtra_CabPutAtom(all.get(), "atom", hostCore_AtomFromString("\xFE\xFF\0a\1\0\0\0"));
  const std::string bytes = written(all.get());
  // Nothing behind the cabinet is taken, pointers are left out.
  const Cabinet second = withKeys({"last"});
  hostQSExtra_CabPutPointerRaw(second.get(), "icon", "QVIcon", &destroyed, nullptr);
  _t_QSStmRec* stream = host::newByteStream(bytes + written(second.get()));
  const Cabinet back = read(stream);
  EXPECT_TRUE(hostQSExtra_CabEqual(back.get(), all.get()));
  EXPECT_EQ(keysOf(back.get()), keysOf(all.get()));
  EXPECT_EQ(keysOf(read(stream).get()), "last ");
  hostQuenSupport_StreamClose(stream);
}

TEST(Cabinets, RefuseDamagedBytes) {
  const std::string bytes = written(everything().get());
  // Each shorter length is tried, from nothing to one byte less than the whole, and each byte is
  // changed in two bits, in the header as well as in the body.
  for (size_t at = 0; at < bytes.size(); ++at) {
    EXPECT_EQ(codeOfReading(bytes.substr(0, at)), kErrFailed) << "cut at " << at;
    std::string changed = bytes;
    changed[at] ^= 0x41;
    EXPECT_EQ(codeOfReading(changed), kErrFailed) << "changed at " << at;
  }
}

// Whoever makes such bytes makes the checksum fit too.
TEST(Cabinets, RefuseHostileBytes) {
  // Puts a valid header before any body: the four letters, the length and the checksum, both as
  // four bytes with the highest first. The checksum is 32-bit FNV-1a and wraps by design. The loop
  // variable is a u8 because a signed char would spread its sign over the sum.
  const auto sealed = [](const std::string& body) {
    u32 sum = 2166136261;
    for (u8 byte : body) sum = (sum ^ byte) * 16777619;
    std::string bytes = "QCB1";
    for (u32 number : {u32(body.size()), sum})
      for (int shift = 24; shift >= 0; shift -= 8) bytes += char(number >> shift);
    return bytes + body;
  };
  const auto bytes = [](std::initializer_list<int> values) {
    return std::string(values.begin(), values.end());
  };
  // The smallest good cabinet: one entry, a key of length 1, the key, its type. As it is accepted,
  // the bodies below are refused for their content and not for their header.
  EXPECT_EQ(codeOfReading(sealed(bytes({0, 0, 0, 1, 0, 0, 0, 1, 'a', kCabNull}))), 0);
  const std::string refused[] = {
      "",
      bytes({0, 0, 0, 0, 0}),                                         // more than the entries
      bytes({-1, -1, -1, -1}),                                        // entries that aren't there
      bytes({0, 0, 0, 1, -1, -1, -1, -1, 'a', kCabNull}),             // a key longer than the data
      bytes({0, 0, 0, 1, 0, 0, 0, 1, 0, kCabNull}),                   // a zero byte in a key
      bytes({0, 0, 0, 1, 0, 0, 0, 1, 'a', kCabPointer, 0, 0, 0, 0}),  // a pointer
      bytes({0, 0, 0, 1, 0, 0, 0, 1, 'a', 99}),
  };
  for (const std::string& body : refused) EXPECT_EQ(codeOfReading(sealed(body)), kErrFailed);
  std::string deep;
  // Each level takes 9 bytes: a count of 1, an empty key and the type of an inner cabinet. The
  // counts and lengths agree, so a reader that simply recursed could run out of stack; an error is
  // expected instead.
  for (int level = 0; level < 100000; ++level) deep += bytes({0, 0, 0, 1, 0, 0, 0, 0, kCabCabinet});
  EXPECT_EQ(codeOfReading(sealed(deep + bytes({0, 0, 0, 0}))), kErrFailed);
}

TEST(Cabinets, KeepPaths) {
  Cabinet cabinet(hostQSExtra_CabNew());
  const Atom kind = hostCore_AtomFromString("Cstring");
  hostQSExtra_CabPutPathName(cabinet.get(), "path", nullptr,
                             hostQuenSupport_FileSysCreatePath(nullptr, kind, "/tmp/ä b", nullptr));
  _t_QSPathNameRec* path = nullptr;
  _t_QSFileSysRec* fileSystem = nullptr;
  ASSERT_TRUE(hostCoreTool_CabGetPathName(cabinet.get(), "path", &path, &fileSystem, 0));
  EXPECT_STREQ(reinterpret_cast<const char*>(path), "/tmp/ä b");
  // The path was put with a null file system and comes back with the default one.
  EXPECT_EQ(fileSystem, hostQuenSupport_GetDefaultFileSys());
  hostQuenSupport_FileSysReleasePath(fileSystem, path);
  // path still holds the address released above, so the null in the next check shows that a failed
  // call overwrites it.
  EXPECT_FALSE(hostCoreTool_CabGetPathName(cabinet.get(), "other", &path, &fileSystem, 0));
  EXPECT_EQ(path, nullptr);
}
