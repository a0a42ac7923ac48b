// Cross-references that we append: other programs go on with the file, and earlier signatures stay checkable.
#include "tests/host/cos/cos_test.h"
#include "tests/support/odd_bytes.h"
#include "tests/support/what_is_odd.h"

namespace {

class CrossReferencesTest : public CosTest {
 protected:
  void TearDown() override { host::cos::close(doc); }

  // What we append to it, once this has changed the document.
  template <class Change>
  std::string appended(const std::string& bytes, Change change) {
    host::cos::close(std::exchange(doc, nullptr));
    write(file, bytes);
    doc = open(file);
    change(hostCos_DocGetRoot(doc));
    save(doc);
    EXPECT_EQ(complaints(file), "");
    return contents(file).substr(bytes.size());
  }

  const std::string file = path("file.pdf");
  _t_CosDoc* doc = nullptr;
};

void mark(CosObj dict) {
  hostCos_DictPut(dict, atom("Mark"), hostCos_NewInteger(hostCos_ObjGetDoc(dict), 0, 1));
}

HandMadePdf signedAndUpdated(void (*update)(HandMadePdf& pdf)) {
  return OddBytes{"", update, ""}.make([](const std::string&) { return "signature"; });
}

void hybrid(HandMadePdf& pdf) { oddBytes("a hybrid section").append(pdf); }

// iText takes files in which tables and streams take turns for damaged, and PoDoFo reads no place of more
// than four bytes.
TEST_F(CrossReferencesTest, GoOnInTheKindOfThoseBefore) {
  const std::string table = "\nxref\n", stream = "/Type/XRef/W[1 4 2]/";
  const auto expectOnly = [&](const std::string& bytes, const std::string& kind) {
    const std::string update = appended(bytes, mark);
    for (const std::string& each : {table, stream})
      EXPECT_EQ(update.find(each) != update.npos, each == kind) << update;
  };
  expectOnly(contents(copy("ghostscript.pdf")), table);
  expectOnly(contents(copy("object_streams.pdf")), stream);
  expectOnly(signedAndUpdated(hybrid).bytes(), table);
}

// Behind a table poppler repairs the file, and loses compressed objects, when it meets a free object or looks
// for a number that nobody lists. A long text makes it look for all.
TEST_F(CrossReferencesTest, LeaveNothingToSeekInAHybridFile) {
  const HandMadePdf pdf = signedAndUpdated([](HandMadePdf& update) {
    update.put(8, "<</A<</B(" + std::string(300, 'a') + ")>>>>").add(3, "/Long 8 0 R");
    hybrid(update);
  });
  appended(pdf.bytes(), [](CosObj root) { hostCos_ObjDestroy(at(root, "Pages/Kids/0/Contents")); });
  EXPECT_EQ(whatIsOdd(doc, pdf.firstEnd()), "");
}

// MuPDF prefers copies in object streams when it repairs a file, and LibreOffice can sign only what stands
// outside. So both get what they need as far as possible.
TEST_F(CrossReferencesTest, NameAnObjectStreamForWhatWasPackedSinceASignature) {
  const auto markBoth = [](CosObj root) {
    mark(root);
    mark(at(root, "Spare"));
  };
  const auto standsOutside = [](const std::string& update, const char* object) {
    return ('\n' + update).find(std::string("\n") + object + " 0 obj") != update.npos;
  };
  const HandMadePdf pdf = signedAndUpdated([](HandMadePdf& update) { update.put(7, "<<>>").pack(12, {7}); });
  std::string update = appended(pdf.bytes(), markBoth);
  EXPECT_EQ(whatIsOdd(doc, pdf.firstEnd()), "");
  EXPECT_TRUE(standsOutside(update, "1"));
  EXPECT_FALSE(standsOutside(update, "7"));

  // Beside a table.
  const HandMadePdf besideTable = signedAndUpdated(hybrid);
  update = appended(besideTable.bytes(), [](CosObj root) {
    hostCos_ArrayInsert(at(root, "Spare/0"), 0, hostCos_NewInteger(hostCos_ObjGetDoc(root), 0, 1));
  });
  EXPECT_EQ(whatIsOdd(doc, besideTable.firstEnd()), "");
  EXPECT_FALSE(standsOutside(update, "11"));
  EXPECT_NE(update.find("/XRefStm "), update.npos);

  HandMadePdf notSigned(nullptr);
  notSigned.put(1, "<</Type/Catalog/Pages 2 0 R/Spare 7 0 R>>").put(2, "<</Type/Pages/Kids[3 0 R]/Count 1>>");
  notSigned.put(3, "<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>");
  notSigned.endRevision().put(7, "<<>>").pack(12, {7}).endRevision();
  update = appended(notSigned.bytes(), markBoth);
  EXPECT_TRUE(standsOutside(update, "7"));
}

}  // namespace
