// Script values in the hands of C++ code: reading, writing, calling, and what becomes of exceptions.
#include "plugin/script/engine/value.h"

#include "plugin/foundation/text/text.h"
#include "plugin/script/engine/compiled_script.h"
#include "plugin/script/engine/safe_call.h"
#include "tests/plugin/script/scripts.h"

using CJV::Context;
using CJV::Object;
using CJV::Val;

namespace {

// A native member that raises.
HostBool raiseError(_s_JVObjectRec*, const char*, _s_JVObjectRec*, _s_JVValRec*) {
  throw HostError{0x40000007};
}
Val read(const CJV::Proxy& property) { return property; }
HostBool tellPrivilege(_s_JVObjectRec*, const char*, _s_JVObjectRec*, _s_JVValRec* result) {
  hostJV_ValSetBoolean(result, hostJV_CurrentEventIsOneOf(nullptr, 0));
  return 1;
}

}  // namespace

TEST_F(PluginScripts, ShareTheirObjectsWithNativeCode) {
  const Context context;
  run("box = {size: 3, name: 'K\\u00E4stchen', inside: {list: [5, 'x', null]},"
      "       add: function (a, b) { return a + b + this.size; }, count: function () { return "
      "arguments.length; }}");
  const Val box = global("box");

  EXPECT_EQ(i32(Val(box["size"])), 3);
  EXPECT_EQ(std::string(Val(box["name"])), "Kästchen");
  EXPECT_EQ(std::string(Val(box["inside"]["list"][1])), "x");
  EXPECT_TRUE(box["name"].Known());
  EXPECT_FALSE(box["nothing"].Known());
  EXPECT_EQ(double(box["add"]({Val(1, context), Val(0.5, context)})), 4.5);
  EXPECT_EQ(i32(box["count"]()), 0);
  EXPECT_EQ(i32(box["count"].apply(Object(Val(box["inside"]["list"])))), 3);

  box["size"] = 7.5;
  box["inside"]["list"][3] = "end";
  box["copy"] = box["inside"];
  EXPECT_EQ(run("[box.size, box.copy.list].join()"), "7.5,5,x,,end");

  std::string elements, properties;
  const Val list = box["inside"]["list"];
  for (const Val& element : list) elements += std::string(element) + " ";
  EXPECT_EQ(elements, "5 x null end ");
  EXPECT_EQ(list.len(), 4);
  EXPECT_EQ(box.len(), 0);
  for (auto at = box.begin(); at != box.end(); ++at) properties += std::string(at.getPair().first) + " ";
  EXPECT_EQ(properties, "size name inside add count copy ");
  EXPECT_TRUE(Val(3, context).begin() == Val(3, context).begin());
}

TEST_F(PluginScripts, RaiseWhatNobodyCaught) {
  const Context context;
  run("bad = {get plain() { throw new Error('x'); }, get text() { throw 'x'; }, set plain(v) { throw 1; },"
      "       coded: new Error('y'), fail: function () { throw this.coded; }, number: 5}");
  const Val bad = global("bad");
  Object(Val(bad["coded"])).setPrivateData("QSRaiseERRORCODE", reinterpret_cast<void*>(0x40000008));
  Object(bad).setPreciseCallProc("raise", raiseError);

  EXPECT_EQ(codeOf([&] { bad["fail"](); }), 0x40000008);
  EXPECT_EQ(codeOf([&] { read(bad["plain"]); }), 1);
  EXPECT_EQ(codeOf([&] { read(bad["text"]); }), 1);
  EXPECT_EQ(codeOf([&] { bad["plain"] = 2; }), 1);
  EXPECT_EQ(codeOf([&] { bad["raise"](); }), 1);
  EXPECT_EQ(codeOf([&] { bad["missing"](); }), 1);
  EXPECT_EQ(codeOf([&] { read(bad["number"])["length"]; }), 1);
  // None of them is left for the next one, nor for whoever called the one that settled it.
  EXPECT_FALSE(bad["plain"].Known());
  EXPECT_EQ(i32(Val(bad["number"])), 5);
  Object(bad).setPreciseCallProc(
      "settle", [](_s_JVObjectRec* object, const char*, _s_JVObjectRec*, _s_JVValRec* result) -> HostBool {
        hostJV_ValSetInt32(result, codeOf([&] { CJV::Proxy(object, "fail")(); }));
        return 1;
      });
  EXPECT_EQ(i32(bad["settle"]()), 0x40000008);

  EXPECT_EQ(codeOf([&] { CJV::Script(context, "1 +", "broken", 1); }), 1);
  const CJV::Script script(context, "if (this.number) throw this.coded; 8", "script", 1);
  Val result;
  EXPECT_TRUE(script.execute(result, Object()));
  EXPECT_EQ(i32(result), 8);
  EXPECT_EQ(codeOf([&] { script.executeOrRaise(result, Object(bad)); }), 0x40000008);
}

// The test looks from inside a member, since the engine itself closes what members leave open.
TEST_F(PluginScripts, EndTheirEventsWhenNativeCodeRaises) {
  static std::string seen;
  const auto look = [](_s_JVObjectRec* object, const char*, _s_JVObjectRec*, _s_JVValRec*) -> HostBool {
    const auto note = [](const char* what, bool isPrivileged) {
      seen += std::string(what) + (isPrivileged ? " privileged\n" : " not\n");
    };
    const Object self(object);
    note("own", bool(self["tell"]()));
    note("external", bool(self["tell"]({}, CJV::kExternalEvent)));
    Val internal;
    JVObjectSafeCall(object, "tell", nullptr, internal);
    note("internal", bool(internal));
    seen += std::to_string(codeOf([&] { self["raise"]({}, CJV::kExternalEvent); })) + "\n";
    seen += std::to_string(codeOf([&] { JVObjectSafeCall(object, "raise", nullptr, internal); })) + "\n";
    note("afterwards", hostJV_CurrentEventIsOneOf(nullptr, 0));
    return 1;
  };
  const Object probe("Object");
  probe.setPreciseCallProc("look", look);
  probe.setPreciseCallProc("tell", tellPrivilege);
  probe.setPreciseCallProc("raise", raiseError);
  global("probe") = probe;
  run("probe.look()");
  EXPECT_EQ(seen, "own privileged\nexternal not\ninternal not\n1\n1073741831\nafterwards privileged\n");

  EXPECT_EQ(codeOf([&] { JVObjectSafeCall(probe, "raise", nullptr, nullptr); }), 0x40000007);
  EXPECT_FALSE(isAnythingOpen());
}

TEST_F(PluginScripts, ShareTextsUntilTheLastLetsGo) {
  CQSText borrowed;
  borrowed.set("borrowed");
  {
    const SharedText view(borrowed, true, false);
    const SharedText copy = view;
    EXPECT_TRUE(copy == SharedText(CQSText(borrowed), false, true)) << "by what they say";
    EXPECT_FALSE(copy == static_cast<_t_QSTextRec*>(CQSText('b')));
  }
  EXPECT_STREQ(borrowed.getString(), "borrowed");

  _t_QSTextRec* const text = CQSText(borrowed).release();
  SharedText first(text, true, true);
  {
    const SharedText second(text, true, true);
    EXPECT_EQ(static_cast<_t_QSTextRec*>(second), text);
  }
  EXPECT_EQ(borrowed.compare(first), 0);
}
