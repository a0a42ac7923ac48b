// Values in documents: as PDF objects, and those that stand for a part of one.
#include <fstream>
#include <iterator>

#include "host/test/driver.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/time/time_record.h"
#include "tests/plugin/foundation/cos/fixture.h"
#include "tests/plugin/foundation/values/values.h"

namespace {

using namespace std::string_literals;
using enum CAgg::CAggType;

using ValuesInDocuments = CosWrappers;

// A value read from a document, with the kinds that another one has.
CAgg readLike(CAgg model, CAgg value) {
  // The outer value has to be converted first, since its elements can be reached only once it is a
  // map or a list. The model is passed by value because model[key] adds a void element for a key
  // it lacks, which would otherwise change the caller's model.
  value.convert(model.getType());
  if (model.getType() == kMap)
    for (auto& [key, element] : value.toMap()) element = readLike(model[key], element);
  // The model's elements are walked in step with the value's, so element 0 takes the kind of
  // model[0], and so on down through nested lists and maps.
  if (model.getType() == kVector)
    for (i32 i = 0; CAgg & element : value.toVector()) element = readLike(model[i++], element);
  return value;
}

CCosDict rootOf(CPDDoc doc) { return CCosDoc(doc.getCosDoc()).getRoot(); }

}  // namespace

TEST_F(ValuesInDocuments, ComeBackFromAFile) {
  // The s suffix keeps all four bytes. As a plain literal the string would end at the zero after
  // the first letter.
  const std::string bytes = "a\0b\xFF"s;
  _t_QSTimeRec date;
  miTimeStringToTimeRec("D:20240305140709+05'30'", &date);
  CAgg value =
      map({{"string", "Zürich 東京"},
           {"integer", -5},
           {"double", 1.5},
           {"large", 1e6},
           {"date", date},
           {"rect", _t_QSFixedRect{points(0.5), points(100), points(50), points(10)}},
           {"list", list({1, CAgg(), map({{"ключ", true}, {"aж", "x"}}), Atom(Filter_K), list({})})}});
  // The copy is taken before the stream is added, because the two differ there: value gets a
  // stream, while expected gets the same four bytes as a string, the kind that readLike then asks
  // for.
  CAgg expected = value;
  value["stream"] = CAgg(CQSStm(bytes).release(), true);
  EStrSetBytesWithSize(expected["stream"].toEStr(), bytes.data(), kESPDFDoc, 4);

  CPDDoc doc = open("two_pages.pdf");
  // Hanging the value on the document's root makes it reachable from there, so that the save
  // writes it and it can be found again under the same key.
  rootOf(doc).put(A_K, value.toCosObj(doc.getCosDoc()));
  const CQSPathName file = path("saved.pdf");
  doc.save(file, kSaveWhole);
  doc.close();

  // The raw bytes of the file are searched, since a PDF name writes a zero byte as #00. A key such
  // as "aж" would bring one in if it were written as UTF-16, where the letter a is 00 61.
  std::ifstream saved(folder_ + "/saved.pdf", std::ios::binary);
  const std::string content(std::istreambuf_iterator<char>(saved), {});
  EXPECT_EQ(content.find("#00"), content.npos) << "a name without zero bytes";
  doc.open(file, false);
  // A PDF object doesn't tell its former kind: a date is stored as a string and a rectangle as an
  // array. The expected value therefore serves as the model for the conversion before the two are
  // compared.
  EXPECT_EQ(readLike(expected, rootOf(doc).get(A_K)), expected);
  doc.close();
}

// What can't be written ends a map or a list, and what is there stays whole.
TEST_F(ValuesInDocuments, EndWhereTheHostRaises) {
  CPrivateCosDoc doc;
  doc.create();
  // From here on making a boolean raises an error. The former function is kept, to be put back at
  // the end of the test.
  const auto host = hostTest_Replace(
      hostCos_NewBoolean, [](_t_CosDoc*, HostBool, HostBool) -> CosObj { throw HostError{kErrFailed}; });
  CAgg value = map({{"a", 1}, {"b", list({2, 3, true, 4})}, {"c", true}, {"d", 5}});
  value.toCosObj(doc);
  // In b the numbers 2 and 3 are written before true raises, so 4 never follows. The same happens
  // at c in the map, so d is missing too. The model names only a and b, and anything more would
  // show up as a further entry.
  EXPECT_EQ(show(readLike(map({{"a", 1}, {"b", list({1, 1})}}), value)), "{a: 1, b: [2, 3]}");
  value = true;
  EXPECT_EQ(codeOf([&] { value.toCosObj(doc); }), kErrFailed);
  // A single value that can't be converted raises the error to the caller and keeps its old
  // content.
  EXPECT_EQ(value, CAgg(true));
  hostTest_Replace(hostCos_NewBoolean, host);
}

TEST_F(ValuesInDocuments, AreObjectsOfTheDocumentAskedFor) {
  CPrivateCosDoc doc, other;
  doc.create();
  other.create();
  const CosObj dict = doc.newDict(1, true), number = doc.newInteger(7), real = doc.newFixed(points(2.5));
  // An object that already belongs to the document asked for is handed back as it is, whereas
  // asking for another document below gives an object that belongs to that one.
  EXPECT_EQ(CAgg(dict).toCosObj(doc), dict);
  EXPECT_NE(CAgg(number).toCosObj(doc), number) << "a number stands in one place";
  EXPECT_EQ(CCosObj(CAgg(dict).toCosObj(other)).getCosDoc(), other);
  // Without a document, or with a colour record that was only default-initialized, the result is
  // the null object and no error.
  EXPECT_EQ(CAgg(5).toCosObj(nullptr), CosObj());
  EXPECT_EQ(CAgg(_t_PDColorValueRec()).toCosObj(doc), CosObj());
  EXPECT_EQ(CCosObj(CAgg(5).toCCosObjShadow(doc).getCosObj()).getType(), kCosInteger);
  EXPECT_EQ(CAgg(CCosObjShadow(dict)).toQSStm(), nullptr);

  // Halves round upwards: 2.5 becomes 3 and -2.5 becomes -2. The largest fixed number, just under
  // 32768, becomes exactly 32768 as a double, since the ".0" is printed only for whole values.
  // Strings aren't parsed as numbers, a short date gets January 1st and midnight, and an object of
  // the wrong kind gives an empty map or list.
  const struct {
    CosObj from;
    CAgg::CAggType wanted;
    const char* to;
  } cases[] = {
      {real, kInt32, "3"},
      {doc.newFixed(points(-2.5)), kInt32, "-2"},
      {doc.newFixed(INT32_MAX), kDouble, "32768.0"},
      {doc.newString("12"), kInt32, "0"},
      {doc.newString("12"), kAtom, "/"},
      {doc.newName(Filter_K), kAtom, "/Filter"},
      {doc.newString("D:2024"), kTime, "time D:20240101000000"},
      {newArray(doc, number, real), kPoint, "point [7.0, 2.5]"},
      {newArray(doc, number, real, real), kColour, "colour [\"RGB\", 7.0, 2.5, 2.5]"},
      {newArray(doc, number), kMap, "{}"},
      {newStream(doc, "data"), kMap, "{}"},
      {newStream(doc, "data"), kEStr, "\"data\""},
      {dict, kVector, "[]"},
  };
  for (const auto& each : cases) EXPECT_EQ(show(CAgg(each.from).converted(each.wanted)), each.to);
}

TEST_F(ValuesInDocuments, StandForPagesAndOutliveTheirDocument) {
  CPDDoc doc = open("two_pages.pdf");
  _t_PDPage* const page = doc.acquirePage(1);
  CAgg value = page, copy = value;
  const CAgg annot = CAgg(hostPDModel_PageGetAnnot(page, 0)).converted(kAnnot);
  // The page is released while value and copy still refer to it, so what follows depends on the
  // values keeping their own hold on the page.
  hostPDModel_PageRelease(page);
  EXPECT_EQ(annot.converted(kPage), value);
  EXPECT_EQ(value.converted(kPDDoc).toPDDoc(), doc);
  EXPECT_EQ(annot.converted(kCosDoc).converted(kPDDoc).toPDDoc(), doc);
  EXPECT_EQ(value.toQSInt32(), 1);
  EXPECT_EQ(CAgg(copy.converted(kCosObj)).toPDPage(), copy.toPDPage());
  // A null page has no index and yields -1, while the second page above yields 1, counted from
  // zero.
  EXPECT_EQ(CAgg(static_cast<_t_PDPage*>(nullptr)).toQSInt32(), -1);

  value = map({{"root", doc.getCosDoc()}, {"list", list({rootOf(doc), 5})}});
  // This has to come before the document is closed, because the root dictionary in the list is
  // read afterwards. The document under "root" keeps its kind.
  value.makeIndependent();
  EXPECT_EQ(value["root"].getType(), kCosDoc);
  // The copy lets go of its page before the close, as value did when the map was assigned to it.
  copy = CAgg();
  doc.close();
  CAgg& catalog = value["list"][0];
  EXPECT_EQ(catalog["Type"].toQSAtom(), Atom(Catalog_K));
  EXPECT_EQ(catalog["Pages"]["Count"].toQSInt32(), 2);
}
