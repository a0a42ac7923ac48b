// What changed since a revision is told only when all readers take the file alike.
#include "host/cos/poppler_search.h"
#include "tests/host/cos/cos_test.h"
#include "tests/support/odd_bytes.h"
#include "tests/support/what_is_odd.h"

namespace {

std::string anySignature(const std::string&) { return "signature"; }

class Updates : public CosTest {
 protected:
  void TearDown() override { host::cos::close(doc); }
  void load(const std::string& bytes) {
    host::cos::close(std::exchange(doc, nullptr));
    write(file, bytes);
    doc = open(file);
  }
  CosObj spare() const { return at(hostCos_DocGetRoot(doc), "Spare"); }
  // A signed file whose catalog refers to this object, which is then written again by us.
  void rewrite(const std::string& object) {
    HandMadePdf pdf(anySignature);
    pdf.put(1, "<</Type/Catalog/Pages 3 0 R/Spare 2 0 R>>").put(3, "<</Type/Pages/Kids[]/Count 0>>");
    load(pdf.put(2, object).endRevision().bytes());
    const bool isStream = hostCos_ObjGetType(spare()) == kCosStream;
    hostCos_DictPut(isStream ? hostCos_StreamDict(spare()) : spare(), atom("Mark"), newText(doc, "1"));
    save(doc);
    load(contents(file));
    EXPECT_EQ(whatIsOdd(doc, pdf.firstEnd()), "") << object;
  }
  std::string decodedByOthers() const {
    std::ignore = std::system(
        ("qpdf --show-object=2 --filtered-stream-data " + file + " >" + path("data") + " 2>/dev/null")
            .c_str());
    return contents(path("data"));
  }

  const std::string file = path("file.pdf");
  _t_CosDoc* doc = nullptr;
};

class HandMade : public Updates, public testing::WithParamInterface<OddBytesGroup> {};

TEST_P(HandMade, AreRefusedWithTheReason) {
  for (const OddBytes& odd : GetParam().cases) {
    const HandMadePdf pdf = odd.make(anySignature);
    load(pdf.bytes());
    EXPECT_EQ(whatIsOdd(doc, pdf.firstEnd()), odd.reason) << odd.what;
  }
}

INSTANTIATE_TEST_SUITE_P(Updates, HandMade, testing::ValuesIn(oddBytes()), testing::PrintToStringParamName());

TEST_F(Updates, CountOnlyForWhatTheyFollow) {
  for (const char* what : {"a word between objects", "an object that isn't listed", "a comment inside"}) {
    HandMadePdf pdf = oddBytes(what).make(anySignature);
    const size_t second = pdf.bytes().size();
    load(pdf.put(11, "1").endRevision().bytes());
    EXPECT_NE(whatIsOdd(doc, pdf.firstEnd()), "") << what;
    EXPECT_EQ(whatIsOdd(doc, second), "") << what;
  }
}

TEST_F(Updates, MayNotPushTheEndOutOfSightByOneByte) {
  std::string bytes = oddBytes("an empty table").make(anySignature).bytes();
  bytes.insert(bytes.rfind("%%EOF"), 1024 - (bytes.size() - bytes.rfind("startxref")), ' ');
  load(bytes + '\n');
  EXPECT_EQ(whatIsOdd(doc, bytes.size()), "bytes follow the last revision");
}

TEST_F(Updates, MayNameACompressedObjectInAnyGeneration) {
  load(oddBytes("any generation of a compressed object, or of none").make(anySignature).bytes());
  EXPECT_EQ(hostCoreTool_CosObjGetID(at(spare(), "0")), 8u);
}

// Large files are searched piece by piece.
TEST_F(Updates, HoldWhatPopplerFindsAcrossTwoPieces) {
  constexpr size_t kPiece = 1 << 16;
  for (size_t place = kPiece - 10; place <= kPiece; ++place) {
    write(file, std::string(place - 1, ' ') + "\n12\r\n3\nobj" + std::string(kPiece, ' '));
    const host::cos::FileBytes bytes(file.c_str());
    for (const auto search : {&host::cos::searchAsPoppler, &host::cos::searchAsNewPoppler}) {
      std::vector<i64> objects;
      search(bytes, 0, bytes.size(), [&](const host::cos::FoundByPoppler& found) {
        objects.insert(objects.end(), {found.place, found.number, found.generation});
      });
      EXPECT_EQ(objects, (std::vector<i64>{static_cast<i64>(place), 12, 3}));
    }
  }
}

TEST_F(Updates, OfOurOwnKeepTheLimits) {
  const std::string zeros(40, '0');
  rewrite("<</Reals[1" + zeros + " -1" + zeros + ".5 -0." + zeros +
          "1 0.00000000000000006123233995736766]>>");
  rewrite("<</Rotate null/None 1>>");
  rewrite("<</Gone 9 0 R%\n/None 1>>");
  rewrite("<</Words[(1 0 obj)(trailer<<)(1 0 %)(\nobj)]>>");
  EXPECT_EQ(text(at(spare(), "Words/0")), "1 0 obj");

  constexpr size_t kDepth = 70;
  rewrite("<</Deep" + std::string(kDepth, '[') + "(end)" + std::string(kDepth, ']') + ">>");
  CosObj inner = at(spare(), "Deep");
  for (size_t i = 0; i < kDepth; ++i) inner = at(inner, "0");
  EXPECT_EQ(text(inner), "end");
}

TEST_F(Updates, OfOurOwnHideWhatLooksLikeAnObjectInAStream) {
  constexpr char kUnpacked[] = "x\1\1\t\0\xF6\xFFtrailer<<\x12\x84\3l";
  rewrite(streamOf("", "(1 0 obj) Tj"));
  EXPECT_EQ(decodedByOthers(), "(1 0 obj) Tj");
  rewrite(streamOf("/Filter/FlateDecode/DecodeParms<</Predictor 1>>", {kUnpacked, sizeof kUnpacked - 1}));
  EXPECT_EQ(decodedByOthers(), "trailer<<");
}

}  // namespace
