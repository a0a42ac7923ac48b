/*
 * Cabinets are turned into Cos objects and back, and the results are compared in content, order
 * and type. The fixture owns one document, which the tests fill directly or send through a file;
 * that step replaces the document, so objects made earlier can't be used after it. Other tests
 * pass a cabinet through the preferences from one process to another, read objects that contain
 * themselves or grow enormously when expanded, build plain arrays, and check the types of entries
 * against a table.
 */
#include "plugin/foundation/values/cabinet_cos.h"

#include <sys/wait.h>
#include <unistd.h>

#include "host/api/coretool.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/settings.h"
#include "host/test/driver.h"
#include "plugin/foundation/files/file.h"
#include "tests/plugin/foundation/files/folder.h"

namespace {

Atom atom(const char* name) { return hostCore_AtomFromString(name); }

// Lists the keys in the order of enumeration, each followed by a space, so that two cabinets can
// be compared for order as well as content. The comma expression ends in true, which lets the
// enumeration go on.
std::string keysOf(const CQSCab& cabinet) {
  std::string keys;
  cabinet.enumerate([&](const char* key, CabinetType) { return keys += key, keys += ' ', true; });
  return keys;
}

class CabinetsAndObjects : public InFolder {
 protected:
  CabinetsAndObjects() : doc_(hostCos_DocCreate(0)) {}
  ~CabinetsAndObjects() override { hostCos_DocClose(doc_); }

  CosObj newDict(bool indirect = false) const { return hostCos_NewDict(doc_, indirect, 4); }
  // The length is passed along, so bytes after a zero are kept.
  CosObj newText(const std::string& bytes) const {
    return hostCos_NewString(doc_, 0, bytes.data(), i32(bytes.size()));
  }

  // The object as it stands in a file.
  CosObj saved(CosObj obj) {
    // The object is attached to the root so that it is written with the document and can be
    // fetched by the same key afterwards.
    hostCos_DictPut(hostCos_DocGetRoot(doc_), atom("Saved"), obj);
    CQSFile file;
    file.open(path("saved"), CQSFile::kWrite);
    const HostCosSaveParams save{.header = "%CSO-1.0"};
    hostCoreTool_CosDocSaveToFile(doc_, file, 43, &save);
    file.close();
    // This ends the life of obj and of everything else made in the old document. Callers must go
    // on with the returned object.
    hostCos_DocClose(doc_);
    const CQSPathName path = this->path("saved");
    // The header asked for here is just the beginning of the one written, "%CSO-1.0", without its
    // version.
    const HostCosOpenParams open{.fileSys = path.fileSys(), .path = path, .header = "%CSO-"};
    doc_ = hostCos_DocOpenWithParams(&open);
    return hostCos_DictGet(hostCos_DocGetRoot(doc_), atom("Saved"));
  }

  // Replaced by saved(), so the destructor closes whichever document is current.
  _t_CosDoc* doc_;
};

}  // namespace

TEST_F(CabinetsAndObjects, KeepOrderAndValuesInFilesAndPreferences) {
  CQSCab list;
  // The entries are stored from 11 down to 0, so a conversion that sorted them by key or index
  // would be noticed when the order is compared.
  for (i32 i = 11; i >= 0; --i) list.setText(i, text(("Zürich 東京 " + std::to_string(i)).c_str()));
  CQSCab cabinet = list;
  cabinet.putCab("list", list);
  cabinet.putCab("empty", CQSCab());
  cabinet.putPath("path", path("é"));
  cabinet.setAtom("atom", atom("Keyward"));
  cabinet.setDouble("double", 1.25);
  cabinet.setBool("bool", true);

  for (const bool arrays : {false, true}) {
    // The object is built anew on each pass, since saved() has closed the document that the
    // previous one belonged to.
    CosObj dict = CCabCos::ConvertToCos(cabinet, doc_, true, arrays);
    EXPECT_TRUE(hostCos_ObjIsIndirect(dict));
    // The flag decides whether a cabinet with numbers as keys becomes an array or stays a
    // dictionary. Either form has to read back as the same cabinet.
    EXPECT_EQ(hostCos_ObjGetType(hostCos_DictGet(dict, atom("list"))), arrays ? kCosArray : kCosDict);
    dict = saved(dict);
    const CQSCab back = CCabCos::ReadFromCos(dict);
    EXPECT_EQ(back, cabinet);
    EXPECT_EQ(keysOf(back), keysOf(cabinet));
    EXPECT_EQ(back.getPath("path"), path("é"));
    EXPECT_EQ(back.getCabRef("list").getTextList(), list.getTextList());
  }

  cabinet.setBinData("bytes", "\0\1\n", 3);
  // The folder is set before the fork, so that the writing and the reading process share it.
  host::setSpecialFolder(0, 2, folder_);
  // The child stores the cabinet and the parent waits for it to end. What the parent reads can't
  // come from its own memory, since the child's changes don't reach it.
  if (const pid_t earlierRun = fork()) {
    waitpid(earlierRun, nullptr, 0);
  } else {
    // The cabinet is given away in the child alone. The parent's copy is untouched and still
    // serves for the comparison.
    hostQuenViewUserInterface_PrefSetCab("Security", "Main", cabinet.release());
    hostQuenViewUserInterface_PrefFlushSection("Security");
    // Leaves at once, without running destructors or exit handlers, so the fixture is taken down
    // only by the parent.
    _exit(0);
  }
  const CQSCab stored = CQSCab::own(hostQuenView_PrefGetCab("Security", "Main"));
  EXPECT_EQ(stored, cabinet);
  EXPECT_EQ(keysOf(stored), keysOf(cabinet));
}

TEST_F(CabinetsAndObjects, KeepBytesWhereAsked) {
  const CosObj dict = newDict();
  hostCos_DictPut(dict, atom("Cert"), newText({"\0\n\xFF", 3}));
  // The escape \0 ends before the A, which makes four bytes: FE FF 00 41, the letter A in UTF-16.
  hostCos_DictPut(dict, atom("Reason"), newText({"\xFE\xFF\0A", 4}));
  hostCos_DictPut(dict, atom("None"), newText(""));
  _t_QSStmRec* source = hostQuenSupport_MemReadStreamOpen("data", 4);
  const CosObj null = hostCos_NewNull();
  hostCos_DictPut(dict, atom("Stream"), hostCos_NewStream(doc_, 1, source, 0, 0, null, null, -1));
  // The source is closed before the stream object is read, so the object can't depend on it any
  // more.
  hostQuenSupport_StreamClose(source);

  // Whatever length a stream claims to have.
  hostTest_Replace(hostCos_StreamLength, [](CosObj) -> i32 { return 1000; });
  // Strings under these keys are to stay bytes. "Reason" isn't among them and is decoded as text.
  const Atom binary[] = {atom("Cert"), atom("None")};
  CQSCab cabinet = CCabCos::ReadFromCos(dict, false, binary);
  i32 size;
  EXPECT_EQ(std::string(static_cast<const char*>(cabinet.getBinData("Cert", &size)), 3),
            std::string("\0\n\xFF", 3));
  EXPECT_EQ(size, 3);
  // An empty string under a binary key is kept as an entry without bytes instead of being left
  // out.
  EXPECT_EQ(cabinet.getType("None"), kCabBinary);
  EXPECT_EQ(CQSText(cabinet.getText("Reason")), text("A"));
  EXPECT_EQ(std::string(static_cast<const char*>(cabinet.getBinData("Stream", &size)), 4), "data");
  // The size counts the four bytes actually read, not the thousand that the stream reports.
  EXPECT_EQ(size, 4);
  // With the flag set, strings are kept as bytes without their keys being listed.
  EXPECT_EQ(CCabCos::ReadFromCos(dict, true).getType("Reason"), kCabBinary);
}

TEST_F(CabinetsAndObjects, EndOnObjectsThatReferBack) {
  const CosObj seedValue = newDict(true);
  const CosObj reasons = hostCos_NewArray(doc_, 0, 2);
  hostCos_ArrayInsert(reasons, 0, newText("I agree"));
  // The dictionary can now be reached from itself in two ways: through this array, and directly
  // through "SV" below.
  hostCos_ArrayInsert(reasons, 1, seedValue);
  hostCos_DictPut(seedValue, atom("Reasons"), reasons);
  hostCos_DictPut(seedValue, atom("SV"), seedValue);
  hostCos_DictPut(seedValue, atom("Ff"), hostCos_NewInteger(doc_, 0, 2));

  CQSCab cabinet = CCabCos::ReadFromCos(seedValue);
  // The entry that leads straight back is dropped, but reading goes on to "Ff" after it. In the
  // array, likewise, just the text is left.
  EXPECT_EQ(keysOf(cabinet), "Reasons Ff ");
  EXPECT_EQ(cabinet.getCabRef("Reasons").getTextList(), miVector<CQSText>{text("I agree")});
  CQSCab plain;
  CosObj2QSCab(seedValue, plain);
  EXPECT_EQ(plain, cabinet);

  CosObj nested = hostCos_NewArray(doc_, 0, 1);
  for (i32 depth = 0; depth < 5000; ++depth) {
    const CosObj outer = hostCos_NewArray(doc_, 0, 1);
    hostCos_ArrayInsert(outer, 0, nested);
    nested = outer;
  }
  // Reading has to cope with 5000 levels of nesting. Only the outermost is checked, which holds
  // one entry.
  EXPECT_EQ(CCabCos::ReadFromCos(nested).numEntries(), 1);

  // Two references to the same part, thirty times over, and a thousand to one long string.
  CosObj twice = newDict(true);
  // Each round doubles the ways to the innermost dictionary, so 30 rounds make 2^30, over a
  // billion, out of some thirty objects. Copying each occurrence would never fit, so the result is
  // null.
  for (i32 depth = 0; depth < 30; ++depth) {
    const CosObj outer = hostCos_NewArray(doc_, 1, 2);
    hostCos_ArrayInsert(outer, 0, twice);
    hostCos_ArrayInsert(outer, 1, twice);
    twice = outer;
  }
  const CosObj strings = hostCos_NewArray(doc_, 0, 1000);
  // A single string of 100,000 bytes, referred to a thousand times, would grow to 100 million
  // bytes in a cabinet.
  const CosObj string = newText(std::string(100'000, 'x'));
  for (i32 i = 0; i < 1000; ++i) hostCos_ArrayInsert(strings, i, string);
  EXPECT_EQ(CCabCos::ReadFromCos(twice), nullptr);
  EXPECT_EQ(CCabCos::ReadFromCos(strings, true), nullptr);
  // The same excess that gives null from ReadFromCos is raised as an error by this function.
  EXPECT_EQ(codeOf([&] { CosObj2QSCab(strings, plain); }), kErrFailed);
}

TEST_F(CabinetsAndObjects, BecomePlainArrays) {
  CQSCab cabinet;
  cabinet.setText("t", text("é"));
  cabinet.setInt32("left out", 1);
  cabinet.setDouble("d", 0.5);
  cabinet.setBool("b", false);
  // The cabinet is put into itself as a copy made before "c" exists, so the inner one has no
  // further level.
  cabinet.putCab("c", cabinet);
  const CosObj array = QSCabToCosArray(cabinet, doc_, false, kCosString, kCosReal);
  // Five entries give four elements, because the integer has no place in the array. The order of
  // the others is kept.
  ASSERT_EQ(hostCos_ArrayLength(array), 4);
  EXPECT_STREQ(hostCos_StringValue(hostCos_ArrayGet(array, 0), nullptr), "\xE9");
  // Fixed numbers have 16 bits after the point, so 0.5 is 0x8000.
  EXPECT_EQ(hostCos_FixedValue(hostCos_ArrayGet(array, 1)), 0x8000);
  EXPECT_FALSE(hostCos_BooleanValue(hostCos_ArrayGet(array, 2)));
  EXPECT_EQ(hostCos_ArrayLength(hostCos_ArrayGet(array, 3)), 3);
  // Texts become names here, and with kCosNull as the kind for doubles the number is left out,
  // which leaves three elements.
  const CosObj names = QSCabToCosArray(cabinet, doc_, false, kCosName, kCosNull);
  EXPECT_EQ(hostCos_NameValue(hostCos_ArrayGet(names, 0)), atom("\xE9"));
  EXPECT_EQ(hostCos_ArrayLength(names), 3);

  CQSCab plain;
  CosObj2QSCab(names, plain);
  EXPECT_STREQ(plain.getString(0), "\xE9");
}

TEST_F(CabinetsAndObjects, HaveTheirTypesChecked) {
  CQSCab cabinet;
  cabinet.setAtom("Filter", atom("x"));
  cabinet.setInt32("V", 1);
  // Each row gives a key, the type it must have and whether it may be missing. The check also
  // writes to the table, setting found in each row.
  _t_QSCabTypeCheckDataRec table[] = {
      {atom("Ff"), kCabInt, true}, {atom("Filter"), kCabAtom}, {atom("V"), kCabInt}};
  EXPECT_TRUE(TypeCheckQSCabEntries(cabinet, table));
  EXPECT_FALSE(table[0].found);
  EXPECT_TRUE(table[2].found);
  table[0].optional = false;
  EXPECT_FALSE(TypeCheckQSCabEntries(cabinet, table));
  // The earlier call had set this to true. A failed check must not leave it so, even though "V" is
  // in the cabinet.
  EXPECT_FALSE(table[2].found);
  cabinet.setDouble("V", 1);
  table[0].optional = true;
  // All the keys needed are present, but "V" is now a double where an integer is demanded.
  EXPECT_FALSE(TypeCheckQSCabEntries(cabinet, table));

  // This form asks for one type throughout the cabinet, so the number under "V" fails it. A null
  // cabinet has no entry that could and passes.
  EXPECT_FALSE(TypeCheckQSCabEntries(cabinet, kCabAtom));
  cabinet.remove("V");
  EXPECT_TRUE(TypeCheckQSCabEntries(cabinet, kCabAtom));
  EXPECT_TRUE(TypeCheckQSCabEntries(nullptr, kCabAtom));
}
