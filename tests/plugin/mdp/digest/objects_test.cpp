// What the digest of an object is made of. Signatures hold such digests, so not a byte of it may change.
#include "host/api/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "tests/plugin/mdp/data_file.h"
#include "tests/plugin/mdp/digest/serialised.h"

namespace {

using namespace serialised;

// Checks the digests the host makes of parsed objects against byte strings spelt out by hand with
// the helpers in the serialised namespace. A test opens a small file or builds objects, passes one
// of them to digestOf and compares the answer with the MD5 of the expected bytes. digestOf hands
// back the raw digest bytes, or an empty string when the host answers with a null object. An
// optional callback with its client pointer decides which objects take part.
std::string digestOf(CosObj object, Callback<VRSelectiveHashProc> isPart = {}, void* client = nullptr) {
  const CCosObj digest = hostVeranePriv_ObjHash(object, isPart, client);
  return digest == CosObj() ? "" : std::string(CCosString(digest).value());
}

using ObjectDigest = DataFile;

}  // namespace

TEST_F(ObjectDigest, SaysWhatAnObjectMeans) {
  // Entries count in byte order of their keys, so A (0x41) precedes a (0x61) although the cases
  // below write them in either order.
  const std::string inner = dict(2, name("A") + string("x") + name("a") + integer(1));
  // The full length is written, but just 70,000 - 65,536 = 4,464 bytes of the text follow it.
  // Signatures rely on this, so it has to stay.
  const std::string longText(70'000, 'x');
  const struct {
    const char* what;
    std::string object, others, expected;
  } cases[] = {
      {"integer", "-2", "", integer(-2)},
      {"real", "2.4999", "", real(2)},
      {"halves upwards", "2.5", "", real(3)},
      {"also below zero", "-2.5", "", real(-2)},
      {"boolean", "true", "", "\3\1"},
      {"name", "/Some#20name", "", name("Some name")},
      {"string", "<610062>", "", string({'a', '\0', 'b'})},
      {"long string", "(" + longText + ")", "", "\5" + number(70'000) + longText.substr(0, 4'464)},
      {"array", "[1 null []]", "", array(3, integer(1) + kNull + array(0, ""))},
      {"dictionary", "<</a 1 /A (x)>>", "", inner},
      {"indirect objects", "3 0 R", "3 0 obj <</A 4 0 R /a 1>> endobj 4 0 obj (x) endobj", inner},
      {"one that is met twice", "[3 0 R 3 0 R]", "3 0 obj <</a 1 /A (x)>> endobj", array(2, inner + inner)},
      {"one that contains itself", "3 0 R", "3 0 obj <</Self 3 0 R>> endobj",
       dict(1, name("Self") + kNothing)},
      {"what is a catalog elsewhere", "<</Type /Catalog>>", "", dict(1, name("Type") + name("Catalog"))},
      {"stream", "3 0 R",
       "3 0 obj <</Length 3 /DecodeParms 1 /DecodeParams 2 /Resources [5]>>\nstream\nabc\nendstream endobj",
       container('\x8', 2, name("DecodeParams") + integer(2) + name("Length") + integer(3),
                 number(3) + "abc") +
           array(1, integer(5))},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    open("1 0 obj <</Data " + one.object + ">> endobj " + one.others);
    // A container has already been reduced to its own MD5 by the helpers, so at the top it is
    // digested twice; a plain value such as an integer is digested once.
    EXPECT_EQ(digestOf(CCosDict(data.getRoot()).get(Data_K)), md5(one.expected));
  }
}

TEST_F(ObjectDigest, LeavesOutWhatTheCallerDoes) {
  open("1 0 obj <</A 1 /B 2 /C [1 2]>> endobj");
  // A nonzero answer keeps the object. The comparison is by object and not by value, which is why
  // leaving out the array's element 1 keeps the entry /A 1.
  const auto isPart = [](CosObj object, i32 kind, i32, void* left) -> u16 {
    return kind == kHashPlain && !(object == *static_cast<CosObj*>(left));
  };
  const auto without = [&](CosObj left) { return digestOf(data.getRoot(), isPart, &left); };
  const CCosDict root = data.getRoot();
  const std::string a = name("A") + integer(1), b = name("B") + integer(2);
  const CCosArray elements = root.get(C_K);
  // What is left out is not counted either: without B the dictionary says 2 entries, not 3.
  EXPECT_EQ(without(root.get(B_K)), md5(dict(2, a + name("C") + array(2, integer(1) + integer(2)))));
  EXPECT_EQ(without(elements), md5(dict(2, a + b)));
  EXPECT_EQ(without(elements.get(0)), md5(dict(3, a + b + name("C") + array(1, integer(2)))));
}

// Each box of an article names the next one.
TEST_F(ObjectDigest, FollowsLongChains) {
  data.create();
  CCosArray chain = data.newArray(1);
  std::string expected = array(0, "");
  // 49,999 wraps round an empty array make 50,000 levels, which the digest must get through
  // without exhausting the stack.
  for (i32 length = 1; length < 50'000; ++length) {
    const CCosArray longer = data.newArray(1);
    longer.put(0, chain);
    chain = longer;
    // Built from the inside out, so it stays 16 bytes long at each level.
    expected = array(1, expected);
  }
  EXPECT_EQ(digestOf(chain), md5(expected));
}

TEST_F(ObjectDigest, HasRulesForACatalog) {
  EXPECT_EQ(digestOf({}), "");

  CPDDoc document;
  document.open(CQSPathName(TEST_FILES "/two_pages.pdf"), false);
  const CCosObj catalog = CCosDoc(document.getCosDoc()).getRoot();
  EXPECT_EQ(digestOf(catalog), md5(md5(""))) << "in a document, a catalog has rules of its own";
  // A callback that refuses everything, the catalog included, leaves the 16 zero bytes, which are
  // then digested like any value.
  EXPECT_EQ(digestOf(catalog, [](CosObj, i32, i32, void*) -> u16 { return 0; }), md5(kNothing));
  document.close();
}
