// Values of any kind, streams and PDF objects on their way to scripts and back.
#include "plugin/script/conversions/aggregates.h"

#include <filesystem>

#include "host/api/userinterface.h"
#include "host/core/files.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/script/conversions/cabinet_objects.h"
#include "plugin/script/conversions/cos_streams.h"
#include "plugin/script/conversions/stream_objects.h"
#include "tests/plugin/script/scripts.h"

using CJV::Context;
using CJV::Object;
using CJV::Val;

namespace {

class Aggregates : public PluginScripts {
 protected:
  Aggregates() {
    folder = testing::TempDir() + "aggregates-XXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    setenv("TMPDIR", folder.c_str(), 1);
    objects.create();
  }
  ~Aggregates() override {
    EXPECT_FALSE(isAnythingOpen());
    EXPECT_TRUE(std::filesystem::is_empty(folder)) << "temporary files";
    std::filesystem::remove_all(folder);
  }

  static void give(const char* name, const CAgg& aggregate) {
    const Val value;
    CAggToJVVal(value, aggregate);
    global(name) = value;
  }
  static Val evaluate(const std::string& text) {
    run(("made = " + text + "; null").c_str());
    const Val value = global("made");
    run("made = null");
    return value;
  }
  static CAgg take(const std::string& text, bool byString = true) {
    CAgg aggregate;
    JVValToCAgg(aggregate, evaluate(text), byString);
    return aggregate;
  }

  // One that refers to a stream.
  CCosDict newDict() const {
    const CCosDict dict = objects.newDict(2, true);
    dict.put(Name_K, objects.newString("Ada"));
    dict.put(Contents_K, objects.newStream(CQSStm("\xFF data")));
    return dict;
  }
  static std::string contentsOf(CCosDict dict) {
    const miBasicString data = restOf(CCosStream(dict.get(Contents_K)).openStream(CCosStream::kDecoded));
    return CCosString(dict.get(Name_K)).stringValue() + data.c_str();
  }

  std::string folder;
  CPrivateCosDoc objects;
};

}  // namespace

TEST_F(Aggregates, GoToAScriptAndBack) {
  setenv("TZ", "UTC", 1);
  {
    CAgg note;
    note["name"] = EStrNewImpl("K\xE4stchen", kESPDFDoc);
    note["inner"][Type_K] = Atom(Annot_K);
    note["list"][0] = 3;
    note["list"][2] = true;
    note["day"] = _t_QSTimeRec{2004, 3, 5, 13, 45, 10, 0, 5, 0};
    note["never"] = _t_QSTimeRec{};
    note["object"] = CosObj(newDict());
    note["stream"] = CAgg(CQSStm("abc").release(), true);
    give("note", note);
    give("twin", note);
  }
  objects.close();
  EXPECT_EQ(run("JSON.stringify(note)"),
            R"({"day":"2004-03-05T13:45:10.000Z","inner":{"Type":"Annot"},)"
            R"("list":[3,null,true],"name":"Kästchen","never":null,"object":{},"stream":{}})");
  EXPECT_EQ(run("twin.stream.read(1)"), "61");

  CAgg back = take("note");
  run("note = twin = null");
  hostTest_CollectGarbage();
  EXPECT_EQ(back.getType(), CAgg::kMap);
  EXPECT_EQ(EStrCmp(back["name"].toEStr(), EStrNewImpl("K\xE4stchen", kESPDFDoc)), 0);
  EXPECT_EQ(back["inner"][Type_K].toQSAtom(), Atom(Annot_K));
  EXPECT_EQ(back["list"].toVector(), (CAgg::Vector{3.0, CAgg(), true}));
  EXPECT_EQ(back["day"], CAgg(_t_QSTimeRec{2004, 3, 5, 13, 45, 10, 0, 5, 0}));
  EXPECT_EQ(contentsOf(back["object"].toCCosObjShadow().getCosObj()), "Ada\xFF data");
  EXPECT_EQ(restOf(back["stream"].toQSStm()), "bc") << "the last who holds it closes it";
}

TEST_F(Aggregates, TakeWhatScriptsMakeWithinLimits) {
  CAgg twice =
      take("(function (o) { o.self = o; return {a: o, b: o, list: [{}], get bad() { throw 1 }} })({})");
  EXPECT_EQ(twice["a"].getType(), CAgg::kMap);
  EXPECT_EQ(twice["a"]["self"], CAgg());
  EXPECT_EQ(twice["b"], CAgg());
  EXPECT_EQ(twice["list"][0].getType(), CAgg::kAtomMap);
  EXPECT_EQ(take("new String('x')").toEStr()->encoding, kESHost);

  run("deep = {}; for (var i = 0; i < 5000; ++i) deep = {deep: deep}");
  CAgg deep = take("deep", false);
  size_t depth = 0;
  for (CAgg* level = &deep; level->getType() == CAgg::kAtomMap;
       level = &(*level)[hostCore_AtomFromString("deep")])
    ++depth;
  EXPECT_EQ(depth, kMaxObjectNesting);
  for (const char* huge : {"new Array(4294967295)", "[0, new Array(999999)]"})
    EXPECT_EQ(codeOf([&] { take(huge); }), kErrOutOfMemory) << huge;

  for (const char* pretended : {"Icon", "CosObj", "CosObjShadow"}) {
    global("fake") = CJV::newObject(Context(), pretended);
    EXPECT_EQ(take("fake"), CAgg()) << pretended;
  }
}

TEST_F(Aggregates, ReplaceTheProperties) {
  const Object object(evaluate("{old: 1, '\\u4E2D': 2}"));
  CAgg entries;
  entries[Type_K] = 7;
  JVClearObjectProps(object);
  JVSetObjectProps(object, entries);
  EXPECT_EQ(source(Val(object)), R"({"Type":7})");
}

TEST_F(Aggregates, ShowIconsAsStreams) {
  IconHandlerRec handler;
  handler.measure = [](_t_QVIconBundleRec6*, i32* width, i32*) { *width = 2; };
  handler.openStm = [](_t_QVIconBundleRec6*, i16) { return CQSStm("\x01\x02").release(); };
  _t_QVIconBundleRec6 icon{.handler = &handler};
  hostTest_Replace(hostQuenViewUserInterface_IconGetImageData,
                   [](_t_QVIconBundleRec6* icon) { return icon; });
  give("icon", CAgg(static_cast<void*>(&icon)));
  give("none", CAgg(static_cast<void*>(nullptr)));
  EXPECT_EQ(run("[icon.width, icon.height, icon.read(), typeof none].join()"), "2,-1,0102,undefined");
}

TEST_F(Aggregates, GiveAnnotationsTheirAppearance) {
  CPDDoc document;
  document.open(CQSPathName(TEST_FILES "/cairo.pdf"), false);
  give("look", CosObj(objects.newStream(CQSStm("0 0 9 9 re f"))));
  run("this.addAnnot({type: 'Stamp', page: 0, rect: [0, 0, 9, 9], APCosObj: look})", document);
  _t_PDPage* const page = document.acquirePage(0);
  const CCosDict stamp = hostPDModel_PageGetAnnot(page, hostPDModel_PageGetAnnotCount(page) - 1);
  EXPECT_EQ(restOf(CCosStream(CCosDict(stamp.get(AP_K)).get(N_K)).openStream(CCosStream::kDecoded)),
            "0 0 9 9 re f");
  hostPDModel_PageRelease(page);
  document.close();
}

TEST_F(Aggregates, StreamsAreReadAndWrittenAsDigits) {
  const std::string large(kMaxScriptRead + 5000, 'x');
  const CQSStm borrowed{large};
  const Object input = Object::own(QSStmToJVObject(Context(), 0, borrowed, false));
  global("input") = input;
  EXPECT_EQ(run("input.read(-1)"), "1: nBytes must be 0 or more");
  EXPECT_EQ(run("[input.read().length / 2, input.read(2e9).length / 2].join()"), "4096,16777216");
  JVObjectQSStmGotClosed(input);
  EXPECT_EQ(run("[input.read(), input.write('ab')].join()"), ",0");

  // A stream of the host around a script's object, and an object around that.
  run("written = ''");
  const auto writeTo = [&](const std::string& answer) {
    const Object sink(evaluate("{write: function (hex) { written += hex; return " + answer + " }}"));
    global("output") = Object::own(QSStmToJVObject(Context(), 0, JVObjectToWrQSStm(sink), true));
  };
  writeTo("hex.length / 2");
  hostTest_CollectGarbage();
  EXPECT_EQ(run("[output.write('0a FF'), output.write('abc'), written].join()"), "2,1,0affab");
  for (const char* failure : {"hex.length", "-1", "0", "missing()"}) {
    writeTo(failure);
    EXPECT_EQ(run("output.write('0102')"), "14: The operation failed") << failure;
  }
}

TEST_F(Aggregates, CarryPdfObjectsAsStreams) {
  const auto offer = [&] { global("input") = Object::own(CosObjToStreamJVObject(Context(), 0, newDict())); };
  const auto fetch = [&](const char* stream) {
    return StreamJVObjectToCosObj(Object(evaluate(stream)), objects);
  };
  offer();
  EXPECT_EQ(contentsOf(fetch("input")), "Ada\xFF data");
  offer();
  EXPECT_EQ(contentsOf(fetch("{read: function () { return input.read(7) }}")), "Ada\xFF data");

  offer();
  global("output") = Object::own(WrStreamToCosObjJVObjectCreate(Context(), 0));
  EXPECT_EQ(run("all = input.read(100000); output.write(all); all.slice(0, 16)"), "2543534f2d312e30")
      << "%CSO-1.0";
  EXPECT_EQ(contentsOf(take("output.getCosObj()").toCCosObjShadow().getCosObj()), "Ada\xFF data");
  EXPECT_EQ(run("[typeof output.getCosObj(), output.write('00')].join()"), "undefined,0");
  global("output") = Object::own(WrStreamToCosObjJVObjectCreate(Context(), 0));
  EXPECT_EQ(run("output.write('00'); output.getCosObj()"), "undefined");

  // The whole document has come when the source fails.
  EXPECT_NE(codeOf([&] { fetch("{read: function () { return this.isDone ? 0 : (this.isDone = all) }}"); }),
            0);
  EXPECT_NE(codeOf([&] { fetch("{read: function () { return '' }}"); }), 0);
  offer();
  host::failFileWrite(1);
  EXPECT_NE(codeOf([&] { fetch("input"); }), 0);
  run("input = output = null");
}
