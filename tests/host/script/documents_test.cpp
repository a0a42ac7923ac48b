// Documents and their fields as scripts see them, on a real file.
#include <cstdio>
#include <filesystem>

#include "host/api/cos.h"
#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/documents/objects.h"
#include "host/forms/content.h"
#include "tests/host/script/script_test.h"
#include "tests/support/shell.h"

namespace {

using namespace std::string_literals;

// Drives a document through scripts and checks the outcome with native calls: signature fields and
// annotations are added, found, refused and removed, and script objects are kept past the closing
// of their document. The fixture opens a private copy of a PDF and hands it to the scripts it
// runs. Script globals last from one run to the next within a test, so later steps use variables
// made in earlier ones. Where the written bytes matter, the document is saved and an outside tool
// reads the file.
CosObj entry(CosObj dict, const char* key) { return hostCos_DictGet(dict, hostCore_AtomFromString(key)); }

// A blank follows each number, the last included, so [1 0.5 0] gives "1 0.5 0 " and an array
// without numbers gives "".
std::string numbers(CosObj array) {
  std::string text;
  for (i32 i = 0; i < hostCos_ArrayLength(array); ++i) {
    char number[32];
    hostQuenSupport_FixedToCString(hostCos_FixedValue(hostCos_ArrayGet(array, i)), number, sizeof number, 4);
    text += number + " "s;
  }
  return text;
}

// A copy of a file, opened.
struct ScriptedDocuments : testing::Test {
  // The process id keeps test processes that run side by side from writing to the same copy.
  std::filesystem::path file =
      std::filesystem::temp_directory_path() / ("script" + std::to_string(getpid()) + ".pdf");
  // Null means that there is nothing to close. A test that closes the document itself has to reset
  // this, or the destructor would close it a second time.
  _t_PDDoc* document = nullptr;

  ScriptedDocuments() {
    std::filesystem::copy_file(TEST_FILES "/cairo.pdf", file,
                               std::filesystem::copy_options::overwrite_existing);
    open();
  }
  ~ScriptedDocuments() {
    if (document) hostPDModel_DocClose(document);
    std::filesystem::remove(file);
  }

  // Also serves to start afresh: the document before is closed without being saved, so the file is
  // read as it stands on disk.
  void open() {
    if (document) hostPDModel_DocClose(document);
    const Atom kind = hostCore_AtomFromString("Cstring");
    _t_QSPathNameRec* path = hostQuenSupport_FileSysCreatePath(nullptr, kind, file.c_str(), nullptr);
    document = hostPDModel_DocOpen(path, nullptr, nullptr, 0);
    hostQuenSupport_FileSysReleasePath(nullptr, path);
  }
  // Hides the free run() within these tests, so that scripts run as a Console event and with the
  // fixture's document instead of none. An uncaught error comes back as "code: message".
  std::string run(const char* text) {
    std::string result;
    hostTest_RunScript("Console", "Exec", document, text, &result);
    return result;
  }
  // Relies on new annotations being put at the end of the page's list. One has to exist, as a page
  // without any would be asked for index -1.
  CosObj lastAnnotation() {
    _t_PDPage* page = hostPDModel_DocAcquirePage(document, 0);
    const CosObj annotation = hostPDModel_PageGetAnnot(page, hostPDModel_PageGetAnnotCount(page) - 1);
    hostPDModel_PageRelease(page);
    return annotation;
  }
};

std::vector<std::string> events;
// Entries read like "added Signature1". The name is asked of the field during the event, which is
// why removal is observed before it happens and not after.
void noteEvent(const char* event, FormsEventRecord* record) {
  events.push_back(event + " "s + hostQuenForm_FieldGetName(record->field));
}

TEST_F(ScriptedDocuments, GetSignatureFieldsThatEverybodySees) {
  hostQuenForm_RegisterFieldEvent(
      kFieldAdded, [](FormsEventRecord* record) { noteEvent("added", record); }, nullptr, nullptr);
  hostQuenForm_RegisterFieldEvent(
      kFieldWillBeRemoved, [](FormsEventRecord* record) { noteEvent("leaves", record); }, nullptr, nullptr);

  EXPECT_EQ(run("var field = this.addField('Signature1', 'signature', 0, [100, 150, 250, 100]); field.type + "
                "' ' + field.name"),
            "signature Signature1");
  EXPECT_EQ(events, std::vector{"added Signature1"s});
  // The variable field comes from the run before, and === shows that getField gives back the very
  // object that addField made.
  EXPECT_EQ(
      run("this.addField('Invisible', 'signature', 0, [0, 0, 0, 0]); this.getField('Signature1') === field"),
      "true");
  EXPECT_EQ(numbers(entry(lastAnnotation(), "Rect")), "0 0 0 0 ");

  // Of errors only the beginning.
  const std::pair<const char*, std::string> refused[] = {
      {"this.addField('Signature1', 'signature', 0, [0, 0, 0, 0])", "1: cName is taken"},
      {"this.addField('', 'signature', 0, [0, 0, 0, 0])", "1: cName"},
      {"this.addField('a.b', 'signature', 0, [0, 0, 0, 0])", "1: cName"},
      {"this.addField('Text', 'text', 0, [0, 0, 0, 0])", "1: cFieldType"},
      {"this.addField('Late', 'signature', 99, [0, 0, 0, 0])", "1: nPage"},
      {"this.addField('Nowhere', 'signature', 0)", "1: oCoords must be"},
      {"this.addField('Nowhere', 'signature', 0, [1, 2, 3])", "1: oCoords must be"},
      {"this.addField('Nowhere', 'signature', 0, [1, 2, 3, 'right'])", "1: oCoords must be"},
      {"this.removeField('Nobody')", "1: cName names no field"},
      {"this.getField('Nobody')", "null"},
      {"field.value", "14: Scripts can't"},
      {"field.value = 'Bob'", "14: Scripts can't"},
      {"JSON.stringify(field)", R"({"type":"signature","name":"Signature1"})"},
  };
  for (const auto& [script, result] : refused)
    EXPECT_EQ(run(script).substr(0, result.size()), result) << script;

  // pdfsig reads the file on disk, which until now is still the plain copy.
  hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
  const std::string signatures = outputOf("pdfsig " + file.string());
  EXPECT_NE(signatures.find("Signature Field Name: Signature1"), signatures.npos) << signatures;

  events.clear();
  EXPECT_EQ(run("this.removeField('Signature1'); this.getField('Signature1')"), "null");
  EXPECT_EQ(events, std::vector{"leaves Signature1"s});
  EXPECT_EQ(run("field.type"), "13: The field is gone");
}

TEST_F(ScriptedDocuments, AreDeadOnceClosed) {
  // Keeps the handles taken with a 1 below usable until the test ends, past the closing of the
  // document.
  const Bracket bracket;
  _s_JVObjectRec* object = hostJV_DocObjFromPDDoc(document);
  EXPECT_EQ(hostJV_DocObjFromPDDoc(document), object);
  hostJV_ObjectDestroy(object);
  EXPECT_EQ(hostJV_ObjectGetPrivateData(object, "PDDoc"), document);
  run("var field = this.addField('Signature1', 'signature', 0, [0, 0, 0, 0])");
  _s_JVObjectRec* field = hostJV_ValGetObject(get(hostJV_ContextGetGlobalObject(context()), "field"), 1);
  EXPECT_EQ(hostJV_ObjectGetPrivateData(field, "Field"),
            hostQuenForm_DocGetFieldByName(document, "Signature1"));
  hostTest_SetGlobal("doc", object);
  _t_CosDoc* cos = hostCos_DocCreate(0);
  _s_JVObjectRec* fdf = hostTest_MakeFDF(cos);
  EXPECT_EQ(hostJV_ObjectGetPrivateData(fdf, "CosDoc"), cos);

  hostPDModel_DocClose(document);
  hostCos_DocClose(cos);
  EXPECT_FALSE(hostJV_DocObjFromPDDoc(document));
  // Keeps the destructor from closing the document again, and makes the last run go without one.
  document = nullptr;
  for (_s_JVObjectRec* dead : {object, field, fdf}) {
    EXPECT_TRUE(hostJV_ObjectGetPrivateData(dead, "Dead"));
    for (const char* key : {"PDDoc", "Field", "CosDoc"}) EXPECT_FALSE(hostJV_ObjectGetPrivateData(dead, key));
  }
  EXPECT_EQ(run("doc.getField('Signature1')"), "13: The document is closed");
  hostJV_ObjectDestroy(fdf);
}

// Also in a document that was changed just as often as the one before.
TEST_F(ScriptedDocuments, FindTheirAnnotationsWhileTheyChange) {
  for (int i = 0; i < 3; ++i) {
    // Each round starts from the same file and makes one addition, so the counts of changes are
    // equal between rounds. A list of annotations remembered by that count alone would be the one
    // of the closed document.
    open();
    EXPECT_EQ(run("this.getAnnot(0, 'nobody');"
                  "var made = this.addAnnot({ type: 'Text', page: 0, point: [10, 50] });"
                  "this.getAnnot(0, made.name).name === made.name"),
              "true");
  }
}

TEST_F(ScriptedDocuments, GetAnnotationsFromScripts) {
  struct Case {
    const char* properties;
    const char* subtype;
    const char* rect;
    const char* key;
    const char* numbers;
    double border = 0;
    // PDF flag bits: 0x44 is Print (4) and ReadOnly (0x40), the latter from the readOnly that the
    // loop adds. With noView and toggleNoView the last case has 0x20 + 0x40 + 0x100 = 0x160,
    // without Print.
    u32 flags = 0x44;
  };
  // A Text note takes its point as the upper left corner of a box of 20 by 20, so [10, 50] becomes
  // 10 30 30 50. Ink accepts pairs and flat lists alike, and its box spans x from 1 to 7 and y
  // from 2 to 9. Corners given in reverse are put in order, as the Circle shows. The colour ['T']
  // leaves no numbers behind.
  const Case cases[] = {
      {"type: 'Text', point: [10, 50]", "Text", "10 30 30 50 ", "C", ""},
      {"type: 'Strikeout', quads: [[10, 40, 60, 40, 10, 30, 60, 30]]", "StrikeOut", "10 30 60 40 ",
       "QuadPoints", "10 40 60 40 10 30 60 30 "},
      {"type: 'Ink', gestures: [[[1, 2], [3, 9]], [5, 6, 7, 8]], width: 2", "Ink", "1 2 7 9 ", "C", "0 ", 2},
      {"type: 'Square', rect: [1, 2, 30, 40], strokeColor: ['T']", "Square", "1 2 30 40 ", "C", "", 1},
      {"type: 'Highlight', quads: [[10, 40, 60, 40, 10, 30, 60, 30]]", "Highlight", "10 30 60 40 ", "C",
       "1 1 0 "},
      {"type: 'Square', rect: [1, 2, 30, 40], strokeColor: ['RGB', 1, 0.5, 0]", "Square", "1 2 30 40 ", "C",
       "1 0.5 0 ", 1},
      {"type: 'Circle', rect: [30, 40, 1, 2], fillColor: ['G', 0.25]", "Circle", "1 2 30 40 ", "IC", "0.25 ",
       1},
      {"type: 'Stamp', rect: [1, 2, 30, 40], noView: true, toggleNoView: true", "Stamp", "1 2 30 40 ", "C",
       "", 0, 0x160},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.properties);
    // Must stop the test on failure: without a new annotation, lastAnnotation() would show that of
    // the case before.
    ASSERT_EQ(run(("var made = this.addAnnot({ page: 0, contents: 'Käse €', readOnly: true, "s +
                   each.properties + " }); this.getAnnot(0, made.name).name === made.name")
                      .c_str()),
              "true");
    const CosObj annotation = lastAnnotation();
    EXPECT_STREQ(hostCore_AtomGetString(hostPDModel_AnnotGetSubtype(annotation)), each.subtype);
    EXPECT_EQ(numbers(entry(annotation, "Rect")), each.rect);
    EXPECT_EQ(numbers(entry(annotation, each.key)), each.numbers);
    const CosObj style = entry(annotation, "BS");
    EXPECT_EQ(host::isNull(style) ? 0 : hostCos_DoubleValue(entry(style, "W")), each.border);
    EXPECT_EQ(hostPDModel_AnnotGetFlags(annotation), each.flags);
    // Stored in PDFDocEncoding, where ä is E4 and the euro sign A0.
    EXPECT_STREQ(hostCos_StringValue(entry(annotation, "Contents"), nullptr), "K\xE4se \xA0");
  }
  const std::pair<const char*, std::string> refused[] = {
      {"this.addAnnot()", "1: type"},
      {"this.addAnnot({ type: 'Movie', page: 0 })", "1: type"},
      {"this.addAnnot({ type: 'Text', point: [1, 2] })", "1: page"},
      {"this.addAnnot({ type: 'Text', page: 0 })", "1: point"},
      {"this.addAnnot({ type: 'Underline', page: 0, quads: [[1, 2, 3]] })", "1: quads"},
      {"this.addAnnot({ type: 'Ink', page: 0, gestures: [[]] })", "1: gestures"},
      {"this.addAnnot({ type: 'Square', page: 0, rect: [1, 2, 3, 4], strokeColor: 'red' })",
       "1: strokeColor"},
      {"this.addAnnot({ type: 'Square', page: 0, rect: [1, 2, 3, 4], fillColor: ['RGB', 255, 0, 0] })",
       "1: fillColor"},
      {"this.addAnnot({ type: 'FreeText', page: 0, rect: [1, 2, 3, 4], textSize: 'big' })", "1: textSize"},
      {"this.addAnnot({ type: 'Text', page: 0, point: [1, 2], author: 'Bob' })", "1: author"},
      {"this.getAnnot(0, 'nobody')", "null"},
  };
  for (const auto& [script, result] : refused)
    EXPECT_EQ(run(script).substr(0, result.size()), result) << script;

  // The border of a text has a colour of its own, and its ground another.
  run("this.addAnnot({ type: 'FreeText', page: 0, rect: [0, 0, 99, 99], contents: 'Hi', strokeColor: [1, 0, "
      "0],"
      " fillColor: [1, 1, 0] })");
  EXPECT_EQ(numbers(entry(lastAnnotation(), "C")), "1 1 0 ");
  const std::string look = host::readStream(entry(entry(lastAnnotation(), "AP"), "N"));
  for (const char* part : {"1 1 0 rg", "1 0 0 RG", "0 g", "(Hi) Tj"})
    EXPECT_NE(look.find(part), look.npos) << look;

  // A font name can't add operators, and an appearance is believed from native code alone.
  run("this.addAnnot({ type: 'FreeText', page: 0, rect: [0, 0, 9, 9], textFont: 'A B/C', textSize: 9, "
      "APCosObj: {} })");
  // In a PDF name #20 stands for the blank and #2F for the slash, so the whole font name stays one
  // token.
  EXPECT_STREQ(hostCos_StringValue(entry(lastAnnotation(), "DA"), nullptr), "0 g /A#20B#2FC 9 Tf");
  EXPECT_EQ(hostCos_ObjGetType(entry(lastAnnotation(), "AP")), kCosNull);

  const Bracket bracket;
  _t_CosDoc* other = hostCos_DocCreate(0);
  _t_QSStmRec* content = hostQuenSupport_MemReadStreamOpen("0 0 9 9 re f", 12);
  CosObj stream = hostCos_NewStream(other, 1, content, -1, 1, {}, {}, -1);
  hostQuenSupport_StreamClose(content);
  // The private data is the address of a pointer to the object, so both stream and pointer have to
  // live until the script below has run.
  CosObj* pointer = &stream;
  _s_JVObjectRec* shadow = hostJV_ObjectCreate(context(), 1, "CosObjShadow", nullptr);
  hostJV_ObjectSetPrivateData(shadow, "*", &pointer);
  hostTest_SetGlobal("shadow", shadow);
  run("this.addAnnot({ type: 'Stamp', page: 0, rect: [0, 0, 9, 9], APCosObj: shadow })");
  // Closed before the check, so the 12 bytes found afterwards must belong to the test's own
  // document and not be borrowed from this one.
  hostCos_DocClose(other);
  EXPECT_EQ(hostCos_StreamLength(entry(entry(lastAnnotation(), "AP"), "N")), 12);

  hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
  const std::string check = outputOf("qpdf --check " + file.string());
  EXPECT_NE(check.find("No syntax or stream encoding errors found"), check.npos) << check;
}

TEST_F(ScriptedDocuments, AreSavedByScriptsWhereTheFolderAllows) {
  const Atom kind = hostCore_AtomFromString("Cstring");
  const std::pair<const char*, bool> cases[] = {{"/tmp/new.pdf", true},
                                                {"/tmp/new.PDF", true},
                                                {"/tmp/new.exe", false},
                                                {"/no/such/folder/new.pdf", false}};
  // The extension is compared without regard to case, and a folder that does not exist rules out a
  // name whose extension fits.
  for (const auto& [name, allowed] : cases) {
    _t_QSPathNameRec* path = hostQuenSupport_FileSysCreatePath(nullptr, kind, name, nullptr);
    EXPECT_EQ(hostJV_CheckSavePath(nullptr, path, "pdf"), allowed) << name;
    hostQuenSupport_FileSysReleasePath(nullptr, path);
  }
}

}  // namespace
