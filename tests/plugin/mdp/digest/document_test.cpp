// What the digest of a document is made of. Signatures hold such digests, so not a byte of it may change.
#include "host/api/xfa.h"
#include "plugin/foundation/cos/page_form.h"
#include "plugin/mdp/digest/annotation_order.h"
#include "plugin/mdp/digest/object_digest.h"
#include "tests/plugin/mdp/digest/serialised.h"
#include "tests/plugin/mdp/small_document.h"

namespace {

using serialised::array, serialised::container, serialised::dict, serialised::integer, serialised::kNothing,
    serialised::kNull, serialised::md5, serialised::name, serialised::number, serialised::string;

// Builds by hand the byte string that a document's digest should be made from, and compares its
// MD5 with what digest() returns. The serialised helpers write single values, and inner digests
// are nested in outer ones as raw bytes. everyPart gives the objects of a full document and
// expectedOfEveryPart its digest, so the two must change together. Smaller documents from openPage
// cover loops, wrong types and depth. The last tests look at errors and at the order of
// annotations, on which the digest depends.
std::string stream(const std::string& data, i32 count = 1, const std::string& filter = "") {
  const i32 length = static_cast<i32>(data.size());
  return container('\x8', count, filter + name("Length") + integer(length), number(length) + data);
}

// Built from a pair of pointers, so zero bytes inside the digest are kept.
std::string bytesIn(const HashRec& digest) { return {digest.digest(), digest.digest() + digest.length()}; }

class DocumentDigest : public SmallDocument {
 protected:
  void openPage(const std::string& entries, std::vector<std::string> others = {}) {
    // Catalog, page tree and page are put in front, so the first of the others becomes object 4.
    others.insert(others.begin(), {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                                   "<</Type/Page/Parent 2 0 R" + entries + ">>"});
    open(others);
  }

  std::string formOf(CosObj page) const {
    CPrivateCosDoc scratch;
    scratch.create();
    // The stream is read still encoded: the compressed bytes themselves go into the digest, and
    // the dictionary therefore has two entries, Filter and Length.
    const miBasicString data =
        restOf(CCosStream(QFPDFormFromCoPage(scratch, page)).openStream(CCosStream::kEncoded));
    return stream({data.begin(), data.end()}, 2, name("Filter") + array(1, name("FlateDecode")));
  }

  const std::string script = md5(name("JavaScript") + string("go"));
  // A widget of the field with two, by its flags.
  std::string choice(i32 flags, const std::string& xfa = "") const {
    // The name is U+012E U+2E01 with the high byte first. Two of its bytes equal a full stop,
    // which must not be taken for the dot between parts of a name.
    return md5(xfa + string("\x01\x2E\x2E\x01") + name("Ch") + kNull + array(1, integer(0)) + string("x") +
               script + integer(0) + integer(flags));
  }

  std::string expectedOfEveryPart(const std::string& xfaTemplate = "", const std::string& xfa = "") const {
    const std::string box = array(4, integer(0) + integer(0) + integer(9) + integer(9)),
                      drawing = stream("0 0 m");
    const std::string ofCatalog =
        md5(md5(script) + dict(1, name("Attestation") + string("ok")) + name("UR3"));
    // Spaces and line ends are dropped from the title while the form feed stays: "A title\r\n\f"
    // counts as "Atitle\f". The producer does not count.
    const std::string info = md5(string("Atitle\f") + string("Ada"));
    const std::string firstPage =
        md5(box + box + md5(name("Font") + dict(0, "")) + drawing + integer(90) + md5(script + script));
    // An entry that the page lacks is written as null, not left out, so the later ones keep their
    // places.
    const std::string secondPage = md5(box + box + kNull + kNull + kNull);

    // A destination holds the digest of the page it leads to, not a reference, so object numbers
    // do not matter.
    const std::string link = md5(integer(0) + md5(integer(1) + script) + array(2, secondPage + name("Fit")) +
                                 array(1, integer(1)));
    // Data of an XFA form comes first in what a field's widget yields; the link, stamp, screen and
    // note have none.
    const std::string textField = md5(xfa + string("name") + name("Tx") + string("-") + string("Ada") +
                                      md5(script) + integer(2) + integer(4));
    const std::string signature = md5(xfa + string("sign") + name("Sig") + kNull + kNull + integer(0) +
                                      integer(0) + dict(1, name("Action") + name("All")) + dict(0, ""));
    const std::string stamp = md5(integer(0) + drawing);
    const std::string screen = md5(integer(0) + md5(md5(md5(string("clip")))));
    const std::string note = md5(string("()") + string("Ada") + integer(4) + name("Note"));
    // The order is that of the identifiers, not of the page's array.
    const std::string annotations =
        link + choice(0, xfa) + choice(2, xfa) + textField + signature + stamp + screen + note;

    const std::string movie = md5(integer(0) + string("m") + "\3\1");
    const std::string templates =
        md5(md5(string("t") + md5(formOf(object(16))) + movie) + md5(string("p") + secondPage));
    const std::string attached =
        md5(md5(string("z") + dict(1, name("F") + string("z"))) +
            md5(string("aa") +
                dict(2, name("EF") + dict(1, name("F") + stream("file")) + name("F") + string("aa"))));
    const std::string scripts = md5(md5(string("s") + md5(name("JavaScript") + string("s"))));
    // Annotations follow the page they stand on, before the next page. Without an XFA form the
    // digest of empty text still holds the template's place.
    return md5(ofCatalog + info + md5(xfaTemplate) + firstPage + annotations + secondPage + templates +
               attached + scripts);
  }
  void openEveryPart() {
    open(everyPart());
    document.setInfo("Title", "A title\r\n\f", 10);
    document.setInfo("Subject", "Ada", 3);
    document.setInfo("Producer", "no", 2);
  }
};

}  // namespace

TEST_F(DocumentDigest, TakesEveryPartInItsOrder) {
  openEveryPart();
  const std::string expected = expectedOfEveryPart();
  EXPECT_EQ(digest(), expected);
  reopen();
  EXPECT_EQ(digest(), expected);
  EXPECT_EQ(document.getFlags() & kDocNeedsSave, 0u) << "a digest changes nothing";

  const CCosArray annots =
      CCosDict(hostPDModel_PageGetCosObj(CSmartPDPage(document.acquirePage(0)))).get(Annots_K);
  // Turns the array round in place: item i goes to the front, which moves its old copy to i + 1,
  // where it is removed. From a b c come b a c and then c b a.
  for (i32 i = 1; i < annots.size(); ++i) {
    annots.insert(0, annots.get(i));
    annots.removeNth(i + 1);
  }
  EXPECT_EQ(digest(), expected) << "the other way round";
}

TEST_F(DocumentDigest, TakesWhatAnXFAFormHolds) {
  hostTest_SetTable("XFA", 2, 1);
  gXFAHFT = hostCore_GetFunctionTable(XFA_K, 2);
  hostTest_Replace(hostXFA_DocHasXFA, [](_t_PDDoc*) -> HostBool { return 1; });
  // The data is handed over as a copy in a block of its own, with its length and no closing zero.
  hostTest_Replace(hostXFA_DocGetPacket, [](_t_PDDoc*, i32, void** data, i32* length) {
    *data = miCopyMem("template", *length = 8);
  });
  hostTest_Replace(hostXFA_DocGetFieldData, [](_t_PDDoc*, CPDField*, u16, void** data, i32* length) {
    *data = miCopyMem("data", *length = 4);
  });
  openEveryPart();
  EXPECT_EQ(digest(), expectedOfEveryPart("template", "data"));
}

TEST_F(DocumentDigest, HasPartsOfItsOwnForFieldsAndTemplates) {
  open(everyPart());
  CVeraneHash hash(document, HashType::kMD5);
  // The second widget adds only its flags here, 2, whereas in the digest of the document it is
  // written out in full.
  EXPECT_EQ(bytesIn(hash.HashField(hostQuenForm_FieldFromCosObj(object(10)))),
            md5(choice(0) + md5(integer(2))));
  hash.LoadTemplates();
  EXPECT_EQ(bytesIn(hash.HashObj(object(16))), md5(md5(formOf(object(16)))));
}

TEST_F(DocumentDigest, EndsWhereObjectsLeadBackOrNowhere) {
  // Object 4 is the annotation, 5 the other object and 6 a popup. A reference that leads back to
  // an object still being digested, or to a page outside the tree, yields kNothing, and the rest
  // goes on.
  const struct {
    const char* what;
    std::string annotation, other, expected;
  } cases[] = {
      {"action", "/A 5 0 R", "<</S/GoTo/D 5 0 R>>", md5(integer(0) + md5(name("GoTo") + kNothing))},
      {"annotation", "/A<</S/Hide/T 4 0 R>>", "0", md5(integer(0) + md5(name("Hide") + kNothing))},
      {"rendition", "/A<</S/Rendition/R 5 0 R>>", "<</S/SR/R[5 0 R]>>", md5(integer(0) + md5(md5(kNothing)))},
      {"deleted page", "/Dest[5 0 R]", "<</Type/Page>>", md5(integer(0) + array(1, kNothing))},
      {"wrong types", "/A 1/AA[]/Movie(x)/AP 2/Popup 5 0 R", "0", md5(integer(0) + md5(""))},
  };
  const std::string none = md5(""), page = md5(kNull + kNull + kNull + kNull + kNull);
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    // The null, the number and the popup in the array add nothing to the expected digest.
    openPage("/Annots[null 4 0 R 7 6 0 R]",
             {"<</Subtype/Link" + one.annotation + ">>", one.other, "<</Subtype/Popup/Parent 6 0 R>>"});
    // The same order as for a full document: catalog, information and XFA template are empty, then
    // come the page and its annotation, then templates, attachments and scripts, empty again.
    EXPECT_EQ(digest(), md5(none + none + none + page + one.expected + none + none + none));
  }

  std::vector<std::string> chain{"<</Subtype/Screen/A<</S/Rendition/R 5 0 R>>>>"};
  // Objects 5 to 4998 each lead to the next one. No loop ends this chain, only a limit on depth,
  // and then there is no digest at all instead of one of a part.
  for (int next = 6; next < 5'000; ++next) chain.push_back("<</S/SR/R[" + std::to_string(next) + " 0 R]>>");
  openPage("/Annots[4 0 R]", chain);
  EXPECT_EQ(digest(), "") << "too deep";
}

TEST_F(DocumentDigest, SaysThatATemplateHasAnInvalidAction) {
  open(everyPart());
  // An empty dictionary has no kind of action. It is put on an annotation of the template page,
  // object 16.
  CCosDict(CCosArray(object(16).get(Annots_K)).get(0)).put(A_K, objects().newDict(1));
  // The comma gives 0 if the digest succeeds, so the next line fails unless an error was raised.
  const i32 code = guard([&] { return digest(), 0; }, answerCode);
  EXPECT_TRUE(CVeraneHash::IsYourError(code));
  char message[255];
  EXPECT_STREQ(hostQuenSupport_GetErrorString(code, message, sizeof message),
               "Verane Internal error.::Invalid Action");
}

TEST_F(DocumentDigest, OrdersAnnotationsByIdentifiers) {
  open(everyPart());
  ArrayIndexes indexes;
  EXPECT_EQ(GetID(object(19), indexes), text("z.0"));
  EXPECT_EQ(GetID(object(12), indexes).units(), u"group.\u012E\u2E01.1");
  // Case does not count, nor which of these punctuation marks stands in a place: "_" equals "/",
  // and "[" equals ":".
  EXPECT_EQ(CompareIDsCaseInsensitive("Form1_Page[0]", "FORM1/PAGE:0/"), 0);
  EXPECT_EQ(CompareIDsCaseInsensitive("abc", "abcd"), -1);
  // As a signed byte 0xC3 is -61, below the 97 of "a". Unsigned comparison would reverse the order
  // and with it the digest.
  EXPECT_EQ(CompareIDsCaseInsensitive("a", "\xC3\xA4"), 1) << "bytes have a sign";

  const CCosArray unnamed = objects().newArray(40);
  for (i32 i = 0; i < 40; ++i) unnamed.put(i, objects().newDict(1));
  // Annotations without names must stay in the order of the array, so the sorting has to be
  // stable.
  const miVector<CCosDict> sorted = SortAnnots(unnamed, indexes);
  for (i32 i = 0; i < 40; ++i) EXPECT_EQ(sorted[static_cast<size_t>(i)], unnamed.get(i));
}
