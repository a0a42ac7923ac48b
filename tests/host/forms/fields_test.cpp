#include "host/forms/fields.h"

#include <gtest/gtest.h>

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFAcroFormDocumentHelper.hh>

#include "host/api/forms.h"
#include "host/api/notifications.h"
#include "host/api/verane.h"
#include "host/core/notifications.h"
#include "host/documents/pages.h"
#include "tests/host/forms/documents.h"

namespace {

// What happened, in order: "added customer", "annotation removed".
std::vector<std::string>& events() {
  static std::vector<std::string> all;
  return all;
}

template <i32 event>
void tell(FormsEventRecord* record) {
  const char* names[] = {"", "value of", "", "added", "removing"};
  events().push_back(std::string(event == kFieldAttributeChanged ? "attribute of" : names[event]) + " " +
                     hostQuenForm_FieldGetName(record->field));
  // Whoever hears of a field sees all of them, and starts no second round.
  hostQuenForm_DocGetFieldByName(record->document, "nobody");
  EXPECT_EQ(record->widget != nullptr, event == kFieldWillBeRemoved);
  EXPECT_TRUE(hostQuenForm_FieldIsValid(record->field));
}

class Fields : public testing::Test {
 protected:
  Fields() {
    hostQuenForm_RegisterFieldEvent(kFieldValueChanged, &tell<kFieldValueChanged>, nullptr, nullptr);
    hostQuenForm_RegisterFieldEvent(kFieldAdded, &tell<kFieldAdded>, nullptr, nullptr);
    hostQuenForm_RegisterFieldEvent(kFieldWillBeRemoved, &tell<kFieldWillBeRemoved>, nullptr, nullptr);
    hostQuenForm_RegisterFieldEvent(kFieldAttributeChanged, &tell<kFieldAttributeChanged>, nullptr, nullptr);
    host::addNotificationHandler(
        kNotifyAnnotAdded,
        {0, +[](_t_PDPage*, CosObj, i32, void*) { events().push_back("annotation added"); }, nullptr});
    host::addNotificationHandler(
        kNotifyAnnotWillRemove,
        {0, +[](_t_PDPage*, i32, void*) { events().push_back("annotation removing"); }, nullptr});
    host::addNotificationHandler(
        kNotifyAnnotDidRemove,
        {0, +[](_t_PDPage*, i32, i32, void*) { events().push_back("annotation removed"); }, nullptr});
  }

  static std::string names(_t_PDDoc* document, HostBool terminalOnly) {
    std::string all;
    hostQuenForm_DocEnumFields(
        document, terminalOnly, 1,
        [](CPDField* field, void* data) -> HostBool {
          events().push_back("walk");
          static_cast<std::string*>(data)->append(hostQuenForm_FieldGetName(field)) += ' ';
          return 1;
        },
        &all);
    return all;
  }
  static std::vector<std::string> happened() { return std::exchange(events(), {}); }
  static CPDField* field(_t_PDDoc* document, const char* name) {
    return hostQuenForm_DocGetFieldByName(document, name);
  }
  // The field names that another reader finds in the saved file.
  static std::string namesElsewhere(const TestDocument& document) {
    QPDF file;
    file.processFile(document.path().c_str());
    std::string all;
    for (auto& found : QPDFAcroFormDocumentHelper(file).getFormFields())
      all += found.getFieldType() + ":" + found.getFullyQualifiedName() + " ";
    return all;
  }
};

using Events = std::vector<std::string>;

TEST_F(Fields, OfAnotherProgramsFormAreAllAnnouncedBeforeAnybodyWalksThem) {
  TestDocument document("form_reportlab.pdf");
  EXPECT_EQ(names(document, 1), "customer express size colour ");
  EXPECT_EQ(happened(), (Events{"added customer", "added express", "added size", "added colour", "walk",
                                "walk", "walk", "walk"}));
  EXPECT_EQ(host::bytesOf(hostQuenForm_FieldGetValue(field(document, "customer"))), "Ada");
  EXPECT_EQ(hostQuenForm_FieldGetFlags(field(document, "size"), 1), 0x20000u);
  EXPECT_EQ(happened(), Events{});
}

TEST_F(Fields, MadeHereAreFieldsForOtherPrograms) {
  TestDocument document("form_reportlab.pdf");
  names(document, 1);
  happened();
  CPDField* added =
      host::addSignatureField(document, "Unterschrift für Ada", 0, {10 << 16, 40 << 16, 90 << 16, 20 << 16});
  EXPECT_EQ(happened(), (Events{"annotation added", "added Unterschrift f\xFCr Ada"}));
  EXPECT_EQ(field(document, "Unterschrift f\xFCr Ada"), added);
  EXPECT_EQ(field(document, "Unterschrift für Ada"), added);
  for (const char* name : {"", "a.b", "customer"})
    EXPECT_THROW(host::addSignatureField(document, name, 0, {}), HostError) << name;

  document.save();
  EXPECT_EQ(namesElsewhere(document),
            "/Tx:customer /Btn:express /Ch:size /Btn:colour /Btn:colour /Sig:Unterschrift für Ada ");

  happened();
  host::removeField(document, "Unterschrift für Ada");
  EXPECT_EQ(happened(),
            (Events{"annotation removing", "removing Unterschrift f\xFCr Ada", "annotation removed"}));
  EXPECT_FALSE(hostQuenForm_FieldIsValid(added));
  document.save();
  EXPECT_EQ(namesElsewhere(document), "/Tx:customer /Btn:express /Ch:size /Btn:colour /Btn:colour ");
}

// signpdf looks for just this text, and drops the fields of other forms.
TEST_F(Fields, StandInAFormThatSaysWhatItIs) {
  TestDocument document(kOnePage);
  host::addSignatureField(document, "a", 0, {});
  document.save();
  std::ifstream file(document.path(), std::ios::binary);
  const std::string written(std::istreambuf_iterator<char>(file), {});
  EXPECT_NE(written.find("<</Type /AcroForm/Fields ["), written.npos);
}

TEST_F(Fields, StandWhereTheUserSeesThem) {
  TestDocument document(std::vector<std::string>{
      "<< /Type /Catalog /Pages 2 0 R >>", "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
      "<< /Type /Page /Parent 2 0 R /MediaBox [100 100 300 400] /Rotate 90 >>"});
  const CPDField* shown = host::addSignatureField(document, "a", 0, {10 << 16, 60 << 16, 50 << 16, 20 << 16});
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(shown->dict, &rect);
  EXPECT_EQ((std::vector{rect.left >> 16, rect.bottom >> 16, rect.right >> 16, rect.top >> 16}),
            (std::vector{240, 110, 280, 150}));
  const CPDField* invisible = host::addSignatureField(document, "b", 0, {7 << 16, 7 << 16, 7 << 16, 7 << 16});
  hostPDModel_AnnotGetRect(invisible->dict, &rect);
  EXPECT_EQ(rect.left | rect.bottom | rect.right | rect.top, 0);
}

// A tree that leads back into itself, entries that are no fields, and a parent that names its own child.
const std::vector<std::string> kTangledForm = {
    "<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [null 7 (x) 9 0 R 4 0 R 4 0 R 8 0 R] >> >>",
    "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
    "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Annots [5 0 R 6 0 R 8 0 R] >>",
    "<< /T (order) /FT /Tx /Ff 1 /V (old) /Parent 5 0 R /Kids [7 0 R 4 0 R 12 0 R] >>",
    "<< /Type /Annot /Subtype /Widget /Rect [0 0 50 20] /Parent 7 0 R /P 3 0 R >>",
    "<< /Type /Annot /Subtype /Widget /Rect [0 30 50 50] /Parent 7 0 R /P 3 0 R /F 4 >>",
    "<< /T (item) /Parent 4 0 R /Kids [5 0 R 6 0 R] >>",
    "<< /Type /Annot /Subtype /Widget /Rect [0 60 50 80] /FT /Tx /T (last) /P 3 0 R >>",
};

TEST_F(Fields, OfATangledFormHideNoOthers) {
  TestDocument document(kTangledForm);
  EXPECT_EQ(names(document, 1), "order.item last ");
  EXPECT_EQ(names(document, 0), "order order.item last ");
  CPDField* item = field(document, "order.item");
  EXPECT_EQ(hostQuenForm_FieldFromCosObj(document.object(6)), item);
  EXPECT_EQ(hostQuenForm_FieldFromCosObj(document.object(3)), nullptr);
  EXPECT_EQ(host::bytesOf(hostQuenForm_FieldGetValue(item)), "old");
  EXPECT_EQ(hostQuenForm_FieldGetFlags(item, 1), 1u);
}

// Not every widget names its page, and a copy of a page may share its list.
TEST_F(Fields, StandOnTheFirstPageThatListsThem) {
  TestDocument document(std::vector<std::string>{
      "<< /Type /Catalog /Pages 2 0 R >>", "<< /Type /Pages /Kids [3 0 R 4 0 R 5 0 R] /Count 3 >>",
      "<< /Type /Page /Parent 2 0 R /Annots [null 7 0 R] >>", "<< /Type /Page /Parent 2 0 R /Annots 6 0 R >>",
      "<< /Type /Page /Parent 2 0 R /Annots 6 0 R >>", "[7 0 R 8 0 R]", "<< /Subtype /Widget >>",
      "<< /Subtype /Widget >>", "<< /Subtype /Widget >>"});
  const auto pages = [&] {
    std::vector<i32> found;
    for (const u32 widget : {7, 8, 9})
      found.push_back(hostQuenForm_DocFindWidgetPage(document, document.object(widget)));
    return found;
  };
  EXPECT_EQ(pages(), (std::vector{0, 1, -1}));
  hostCos_ArrayInsert(document.object(6), 0, document.object(9));
  EXPECT_EQ(pages(), (std::vector{0, 1, 1}));
  hostPDModel_DocDeletePages(document, 0, 0, nullptr, nullptr);
  EXPECT_EQ(pages(), (std::vector{0, 0, 0}));
  hostCos_DictRemove(document.object(4), "Annots"_name);
  EXPECT_EQ(pages(), (std::vector{1, 1, 1}));
}

TEST_F(Fields, GoWithTheirLastWidget) {
  std::vector<std::string> objects = kTangledForm;
  objects[0] = "<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [4 0 R 8 0 R] >> >>";
  objects[3] = "<< /T (order) /FT /Tx /Kids [7 0 R] >>";
  TestDocument document(objects);
  names(document, 1);
  happened();
  _t_PDPage* page = hostPDModel_DocAcquirePage(document, 0);
  hostPDModel_PageRemoveAnnot(page, 0);
  EXPECT_EQ(names(document, 1), "order.item last ");
  hostPDModel_PageRemoveAnnot(page, 0);
  EXPECT_EQ(names(document, 0), "last ");
  hostPDModel_PageRelease(page);
  Events events = happened();
  events.resize(3);
  EXPECT_EQ(events, (Events{"annotation removing", "removing order.item", "annotation removed"}));
}

// And the list of a page, or of several, can be that of the form.
TEST_F(Fields, StayWhileAnotherPageShowsThem) {
  const std::string widget = "<< /Subtype /Widget /Rect [0 0 50 20] /FT /Tx /P 3 0 R /T ";
  for (const std::string fields : {"[6 0 R 7 0 R]", "5 0 R"}) {
    SCOPED_TRACE(fields);
    TestDocument document(std::vector<std::string>{
        "<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields " + fields + " >> >>",
        "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 >>", "<< /Type /Page /Parent 2 0 R /Annots 5 0 R >>",
        "<< /Type /Page /Parent 2 0 R /Annots 5 0 R >>", "[6 0 R 7 0 R]", widget + "(a) >>",
        widget + "(b) >>"});
    const host::OwnedPage first(hostPDModel_DocAcquirePage(document, 0)),
        second(hostPDModel_DocAcquirePage(document, 1));
    const auto counts = [&] {
      return std::pair(hostPDModel_PageGetAnnotCount(first.get()),
                       hostPDModel_PageGetAnnotCount(second.get()));
    };
    hostPDModel_PageRemoveAnnot(first.get(), 0);
    EXPECT_EQ(names(document, 1), "a b ");
    EXPECT_EQ(counts(), std::pair(1, 2));
    host::addSignatureField(document, "c", 1, {});
    EXPECT_EQ(names(document, 1), "a b c ");
    EXPECT_EQ(counts(), std::pair(1, 3));
    host::removeField(document, "b");
    EXPECT_EQ(counts(), std::pair(0, 2));
    hostPDModel_DocDeletePages(document, 0, 0, nullptr, nullptr);
    EXPECT_EQ(names(document, 1), "a c ");
    hostPDModel_PageRemoveAnnot(second.get(), 0);
    EXPECT_EQ(names(document, 1), "c ");
  }
}

// The file need not say above a widget whose it is.
TEST_F(Fields, LeaveTheFormWhateverTheirWidgetsNameAsParent) {
  for (const std::string parent : {"", "/Parent 8 0 R", "/Parent 4 0 R"}) {
    SCOPED_TRACE(parent);
    std::vector<std::string> objects = kTangledForm;
    objects[0] = "<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [4 0 R 8 0 R] >> >>";
    objects[3] = "<< /T (order) /FT /Tx /Kids [7 0 R] >>";
    objects[4] = "<< /Type /Annot /Subtype /Widget /Rect [0 0 50 20] /P 3 0 R " + parent + ">>";
    objects[5] = "<< /Type /Annot /Subtype /Widget /Rect [0 30 50 50] /P 3 0 R " + parent + ">>";
    TestDocument document(objects);
    host::removeField(document, "order.item");
    EXPECT_EQ(names(document, 0), "last ");
    document.save();
    EXPECT_EQ(namesElsewhere(document), "/Tx:last ");
  }
}

std::string signatureField(const std::string& entries) {
  return "<< /Subtype /Widget /Rect [0 0 0 0] /FT /Sig " + entries + ">>";
}

// poppler leaves them so. Of each signature the first field counts.
TEST_F(Fields, OfSignaturesCountWhenOnlyTheirPageListsThem) {
  const auto signature = [](int gap) {
    return "<< /ByteRange [0 " + std::to_string(gap) + " 2 3] /Contents <00> >>";
  };
  const std::string image = "<< /Length 70000 >> stream\n" + std::string(70000, '.') + "\nendstream";
  TestDocument document(std::vector<std::string>{
      "<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [5 0 R] >> >>",
      "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 >>",
      "<< /Type /Page /Parent 2 0 R /Annots [5 0 R 6 0 R 7 0 R 8 0 R] >>",
      "<< /Type /Page /Parent 2 0 R /Annots [9 0 R 10 0 R 11 0 R] >>",
      signatureField("/T (listed) /V 12 0 R"), signatureField("/T (again) /V 12 0 R"),
      signatureField("/T (empty)"), signatureField("/T (below) /V 13 0 R /Parent 1 0 R"),
      signatureField("/T (direct) /V " + signature(1)), signatureField("/T (alone) /V 15 0 R"),
      signatureField("/T (twin) /V 15 0 R"), signature(2), signature(3), image, signature(4), image});
  EXPECT_EQ(names(document, 1), "listed below direct alone ");
  EXPECT_EQ(host::inheritedEntry(*field(document, "alone"), "V"_name), document.object(15));

  // Without its signature the form has to list it.
  hostQuenForm_FieldSetValue(field(document, "direct"), {});
  host::removeField(document, "alone");
  EXPECT_EQ(names(document, 1), "listed direct below ");
  EXPECT_EQ(host::lengthOf(host::entryOf(host::entryOf(document.root(), "QuenForm"_name), "Fields"_name)), 2);
}

TEST_F(Fields, KeepTheirHandleInANewDictionary) {
  TestDocument document(kTangledForm);
  CPDField* last = field(document, "last");
  happened();
  const CosObj copy = hostCos_ObjCopy(last->dict, document.objects(), 0);
  hostCos_ArrayPut(host::entryOf(host::entryOf(document.root(), "QuenForm"_name), "Fields"_name), 6, copy);
  EXPECT_EQ(hostQuenForm_FieldGetCosObj(last), copy);
  EXPECT_EQ(hostQuenForm_FieldFromCosObj(copy), last);
  EXPECT_EQ(happened(), Events{});
}

TEST_F(Fields, FollowTheirDictionary) {
  TestDocument document(kTangledForm);
  CPDField* last = field(document, "last");
  hostCos_DictPut(last->dict, "T"_name, hostCos_NewString(document.objects(), 0, "first", 5));
  EXPECT_STREQ(hostQuenForm_FieldGetName(last), "first");
  EXPECT_EQ(field(document, "first"), last);
  hostCos_ObjDestroy(last->dict);
  EXPECT_EQ(names(document, 1), "order.item ");
}

// Stands in for the signature plug-in's table.
HostTable* provideTable(HostTableServer* server, u32, void*) {
  static HostTable* table = nullptr;
  if (table) return table;
  table = hostQuenSupport_NewTable(server, 53);
  const auto fill = [](const auto& operation, AnyCallback procedure) {
    hostQuenSupport_ReplaceEntry(table, operation.slot(), procedure, kFillOwnEntry);
  };
  fill(
      hostVerane_AddedSigEx, +[](_t_PDDoc*, CosObj) { events().push_back("plug-in: added"); });
  fill(
      hostVerane_DeletedSigEx, +[](_t_PDDoc*, CosObj) { events().push_back("plug-in: deleted"); });
  fill(
      hostVerane_DeletedSig, +[](_t_PDDoc*) { events().push_back("plug-in: some deleted"); });
  return table;
}

TEST_F(Fields, OfSignaturesAreToldToThePlugInUnlessItSaves) {
  hostQuenSupport_NewTableServer("VeraneHFT", &provideTable, nullptr, nullptr);
  TestDocument document(kOnePage);
  host::addSignatureField(document, "a", 0, {});
  EXPECT_EQ(happened(), (Events{"annotation added", "added a", "plug-in: added"}));
  host::removeField(document, "a");
  EXPECT_EQ(happened().back(), "plug-in: deleted");

  host::addNotificationHandler(
      kNotifyWillSave,
      {0, +[](_t_PDDoc* saved, _t_PDDocSaveParams*, void*) { host::addSignatureField(saved, "b", 0, {}); },
       nullptr});
  document.save();
  EXPECT_EQ(happened(), (Events{"annotation added", "added b"}));
  EXPECT_EQ(namesElsewhere(document), "/Sig:b ");

  hostPDModel_PageRelease(hostPDModel_DocCreatePage(document, -2, {}));
  hostPDModel_DocDeletePages(document, 0, 0, nullptr, nullptr);
  EXPECT_EQ(happened(), (Events{"removing b", "plug-in: some deleted"}));
}

TEST_F(Fields, ShowTheirNewValue) {
  TestDocument document("form_reportlab.pdf");
  names(document, 1);
  happened();
  CPDField* customer = field(document, "customer");
  struct {
    std::string value, shown;
  } const values[] = {{"Grace (H.)", "Grace (H.)"}, {{"\xFE\xFF\1\x58\0e", 6}, "Ře"}};
  for (i32 i = 0; const auto& [bytes, shown] : values) {
    const CosObj value = hostCos_NewString(document.objects(), 0, bytes.data(), i32(bytes.size()));
    EXPECT_TRUE(hostQuenForm_FieldSetValue(customer, value));
    EXPECT_EQ(hostQuenForm_FieldGetValue(customer), value);
    EXPECT_EQ(happened(), Events{"value of customer"});

    // Other programs draw the appearance: made page contents, poppler reads it.
    const CosObj appearance =
        host::entryOf(host::entryOf(hostQuenForm_FieldGetCosObj(customer), "AP"_name), "N"_name);
    addPageWith(document, appearance, {0, 100 << 16, 200 << 16, 0});
    EXPECT_EQ(document.words(++i), shown);
  }
}

TEST_F(Fields, TellOfChangedFlagsButNotOfAppearances) {
  TestDocument document(kTangledForm);
  CPDField* item = field(document, "order.item");
  happened();
  hostQuenForm_FieldSetFlags(item, 0, 0x80);
  for (const auto& [widget, flags] : {std::pair(5, 0x80u), {6, 0x84u}})
    EXPECT_EQ(hostPDModel_AnnotGetFlags(document.object(widget)), flags) << "what differed";
  EXPECT_EQ(happened(), Events{"attribute of order.item"});
  hostQuenForm_FieldSetFlags(item, 0, 0x80);
  hostQuenForm_FieldSetFlags(item, 6, 0);
  EXPECT_EQ(happened(), Events{});
  EXPECT_TRUE(hostCos_DictKnown(document.object(5), "AP"_name));
}

TEST_F(Fields, OfSignaturesKeepTheirAppearance) {
  TestDocument document("form_reportlab.pdf");
  CPDField* signature = host::addSignatureField(document, "Signature1", 0, {0, 20 << 16, 20 << 16, 0});
  const auto look = [&] { return hostCos_DictGet(hostCos_DictGet(signature->dict, "AP"_name), "N"_name); };
  const CosObj before = look();
  hostQuenForm_FieldSetValue(signature, hostCos_NewDict(document.objects(), 0, 1));
  hostQuenForm_FieldSetFlags(signature, 6, 0);
  EXPECT_EQ(look(), before);
}

}  // namespace
