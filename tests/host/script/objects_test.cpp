// Objects: one handle each, kept as long as somebody holds them, finalised once.
#include <set>
#include <vector>

#include "tests/host/script/script_test.h"

namespace {

// Follows script objects and the handles through which native code holds them. Objects with a
// label and a destruct proc are let go by scripts, by native code, by a closing bracket and by the
// end of the context, and the labels gathered here show when each was finalised and how often. The
// vector outlives a test, so the tests that use it clear it first. Others cover class names,
// enumeration, property attributes and members registered for a class.
std::vector<std::string> finalised;
// The private data can still be read here although the script object is gone. The error raised at
// the end must not reach whoever dropped the object: the tests carry on after it.
HostBool noteEnd(_s_JVObjectRec* object) {
  finalised.push_back(static_cast<const char*>(hostJV_ObjectGetPrivateData(object, "label")));
  // Nothing is left of the script object, and asking doesn't hurt.
  EXPECT_FALSE(hostJV_ObjectSet(object, string("late"), string("")));
  hostCore_Raise(kErrGeneral);
}

// The caller gets a hold and has to give it back, while the global variable holds the object for
// scripts. The label is handed over as a bare pointer, so it has to be a literal or live as long
// as the object.
_s_JVObjectRec* newLabelled(const char* global, const char* label) {
  _s_JVObjectRec* object = newGlobal(global);
  hostJV_ObjectSetPrivateData(object, "label", const_cast<char*>(label));
  hostJV_ObjectSetDestructProc(object, noteEnd);
  return object;
}

TEST(Objects, HaveOneHandleForLife) {
  const Bracket bracket;
  _s_JVObjectRec* global = hostJV_ContextGetGlobalObject(context());
  run("var a = Object.freeze({ name: 'a' }), child = Object.create(a), list = [a, a]");
  _s_JVObjectRec* first = hostJV_ValGetObject(get(global, "a"), 0);
  // The object is frozen, so its private data can't be kept as an ordinary property.
  hostJV_ObjectSetPrivateData(first, "mark", first);
  hostJV_ObjectDestroy(first);
  // Reached by another path, after the first hold was given back, the object still has the same
  // handle and its data.
  _s_JVObjectRec* second = hostJV_ValGetObject(get(hostJV_ValGetObject(get(global, "list"), 1), "1"), 1);
  EXPECT_EQ(first, second);
  EXPECT_EQ(hostJV_ObjectGetPrivateData(second, "mark"), first);
  // What inherits from it is another object, and has no data of its own.
  _s_JVObjectRec* child = hostJV_ValGetObject(get(global, "child"), 1);
  EXPECT_NE(child, first);
  EXPECT_FALSE(hostJV_ObjectGetPrivateData(child, "mark"));
  EXPECT_EQ(text(get(child, "name")), "a");
  hostJV_ObjectDestroy(global);
}

TEST(Objects, LiveUntilScriptsAndNativeCodeLetGo) {
  finalised.clear();
  _s_JVObjectRec* kept = nullptr;
  {
    const Bracket bracket;
    kept = newLabelled("kept", "kept");
    hostJV_ObjectDestroy(newLabelled("reachable", "reachable"));
    hostJV_ObjectDestroy(newLabelled("cyclic", "cyclic"));
    // The object cyclic refers to itself, so counting references alone would not free it. From
    // here on the native handle is what keeps kept alive.
    run("cyclic.self = cyclic; kept.value = 5; kept = cyclic = null");
    run("frozen = null");
  }
  hostTest_CollectGarbage();
  EXPECT_EQ(finalised, std::vector<std::string>{"cyclic"});
  {
    const Bracket bracket;
    EXPECT_EQ(text(get(kept, "value")), "5");
    hostJV_ObjectDestroy(kept);
    // Giving back the last hold finalises at once, without a collection.
    EXPECT_EQ(finalised.back(), "kept");
    // Not while a script runs that made it unreachable.
    _s_JVObjectRec* native = newGlobal("native");
    hostJV_ObjectSetPreciseGetProc(native, "count",
                                   [](_s_JVObjectRec*, const char*, _s_JVValRec* result) -> HostBool {
                                     hostJV_ValSetInt32(result, static_cast<i32>(finalised.size()));
                                     return 1;
                                   });
    // The 2 are cyclic and kept: the object dropped in this script has to wait until the script
    // has ended, and makes 3 afterwards.
    EXPECT_EQ(run("reachable = null; native.count"), "2");
    EXPECT_EQ(finalised.size(), 3u);
    hostJV_ObjectDestroy(native);
  }
  // A further collection must not finalise anything twice.
  hostTest_CollectGarbage();
  EXPECT_EQ(finalised.size(), 3u);
}

TEST(Objects, GivenToTheEngineLiveAsLongAsTheOutermostBracket) {
  finalised.clear();
  hostJV_ContextEnter(context());
  {
    const Bracket inner;
    _s_JVObjectRec* object = hostJV_ObjectCreate(context(), 1, "Object", nullptr);
    hostJV_ObjectSetPrivateData(object, "label", const_cast<char*>("brief"));
    hostJV_ObjectSetDestructProc(object, noteEnd);
  }
  run("1");
  EXPECT_TRUE(finalised.empty());
  hostJV_ContextLeave(context());
  EXPECT_EQ(finalised, std::vector<std::string>{"brief"});
}

TEST(Objects, TellTheirClass) {
  const Bracket bracket;
  const std::pair<const char*, const char*> cases[] = {
      {"({})", "Object"},
      {"[1, 2]", "Array"},
      {"new String('ab')", "String"},
      {"new Date()", "Date"},
      {"function (a) {}", "Function"},
      {"new RangeError()", "Error"},
      {"/x/", "Object"},
      {"(function () { return arguments })()", "Object"},
      {"Object.defineProperty({}, Symbol.toStringTag, { get: function () { throw 1 } })", "Object"},
  };
  for (const auto& [script, name] : cases) {
    // As the value of a var, braces and function are read as expressions and not as a block or a
    // declaration.
    EXPECT_EQ(run((std::string("var probe = ") + script).c_str()), "undefined");
    _s_JVObjectRec* object = hostJV_ValGetObject(get(hostJV_ContextGetGlobalObject(context()), "probe"), 1);
    EXPECT_STREQ(hostJV_ObjectGetClassName(object), name) << script;
    EXPECT_EQ(hostJV_ObjectIsArrayObject(object), name == std::string_view("Array"));
  }
  _s_JVObjectRec* array = hostJV_ObjectCreate(context(), 1, "Array", nullptr);
  EXPECT_TRUE(hostJV_ObjectIsArrayObject(array));
  EXPECT_STREQ(hostJV_ClassGetName(hostJV_ObjectGetClass(hostJV_ObjectCreate(context(), 1, "/Key", nullptr))),
               "/Key");
}

TEST(Objects, EnumerateTheirOwnPropertiesWhileTheyChange) {
  const Bracket bracket;
  _s_JVObjectRec* object = newGlobal("object");
  hostJV_ObjectSetPreciseGetProc(object, "getter",
                                 [](_s_JVObjectRec*, const char*, _s_JVValRec*) -> HostBool { return 1; });
  hostJV_ObjectSetPreciseCallProc(
      object, "method",
      [](_s_JVObjectRec*, const char*, _s_JVObjectRec*, _s_JVValRec*) -> HostBool { return 1; });
  run("object.b = 1; object[10] = 1; object[2] = 1; object.a = 1; object.gone = 1; object.ü = 1");
  const auto note = [](_s_JVObjectRec* object, const char* name, _s_JVValRec*, void* data) -> HostBool {
    *static_cast<std::string*>(data) += std::string(name) + " ";
    hostJV_ObjectDeleteProp(object, "gone");
    hostJV_ObjectSet(object, string("new"), string(""));
    return name != std::string_view("stop");
  };
  std::string names;
  EXPECT_TRUE(hostJV_ObjectEnum(object, note, &names));
  // Integer keys come first in rising order, the others as they were made; method is not listed.
  // The first call deletes gone before its turn and adds new, which appears in the next pass.
  EXPECT_EQ(names, "2 10 getter b a ü ");
  names.clear();
  run("object.stop = 1; object.after = 1");
  hostJV_ObjectEnum(object, note, &names);
  EXPECT_EQ(names, "2 10 getter b a ü new stop ");
  const auto raise = [](_s_JVObjectRec*, const char* name, _s_JVValRec*, void*) -> HostBool {
    // The name "2" in UTF-16: the mark FE FF, then 00 32, then two zero bytes as the end. The
    // explicit length 6 is needed because a zero would otherwise end the string early.
    EXPECT_EQ(std::string(name, 6), std::string("\xFE\xFF\0002\0\0", 6));
    hostCore_Raise(kErrFailed);
  };
  EXPECT_THROW(hostJV_ObjectEnumUnicode(object, raise, nullptr), HostError);
  hostJV_ObjectDestroy(object);
}

TEST(Objects, KeepPropertyAttributes) {
  const Bracket bracket;
  _s_JVObjectRec* object = newGlobal("object");
  hostJV_ObjectSetPreciseGetProc(object, "getter",
                                 [](_s_JVObjectRec*, const char*, _s_JVValRec*) -> HostBool { return 1; });
  hostJV_ObjectSetPreciseSetProc(object, "both",
                                 [](_s_JVObjectRec*, const char*, _s_JVValRec*) -> HostBool { return 1; });
  hostJV_ObjectSetPreciseGetProc(object, "both",
                                 [](_s_JVObjectRec*, const char*, _s_JVValRec*) -> HostBool { return 1; });
  run("object.data = 1");
  EXPECT_TRUE(hostJV_ObjectGetPropertyReadOnly(object, string("getter")));
  EXPECT_FALSE(hostJV_ObjectGetPropertyReadOnly(object, string("both")));
  EXPECT_FALSE(hostJV_ObjectGetPropertyReadOnly(object, string("data")));
  hostJV_ObjectSetPropertyReadOnly(object, string("both"), 1);
  hostJV_ObjectSetPropertyReadOnly(object, string("data"), 1);
  hostJV_ObjectSetPropertyPermanent(object, string("data"), 1);
  hostJV_ObjectSetPropertyEnumerable(object, string("both"), 0);
  EXPECT_TRUE(hostJV_ObjectGetPropertyReadOnly(object, string("both")));
  EXPECT_FALSE(hostJV_ObjectSet(object, string("data"), string("new")));
  EXPECT_FALSE(hostJV_ObjectDeleteProp(object, "data"));
  // Outside strict mode the write and the delete fail silently, so data stays 1. The property both
  // is missing as it is no longer enumerable.
  EXPECT_EQ(run("object.data = 2; delete object.data; object.data + ' ' + Object.keys(object)"),
            "1 getter,data");
  hostJV_ObjectDestroy(object);
}

TEST(Objects, GetTheMembersOfTheirClass) {
  const Bracket bracket;
  hostJV_ObjectDestroy(newGlobal("first", "Feat"));
  // Registered after first was made, yet the check below expects the member on first and on Feat
  // itself too.
  hostJV_RegisterClientObject(
      [](_s_JVContextRec*, _s_JVObjectRec* object) {
        hostJV_ObjectSetPreciseCallProc(
            object, "describe",
            [](_s_JVObjectRec* object, const char* name, _s_JVObjectRec* args,
               _s_JVValRec* result) -> HostBool {
              hostJV_ValSetString(result, (std::string(name) + std::to_string(hostJV_ObjectGetLen(args)) +
                                           hostJV_ObjectGetClassName(object))
                                              .c_str());
              return 1;
            });
      },
      "Feat", nullptr);
  hostJV_ObjectDestroy(newGlobal("second", "Feat"));
  EXPECT_EQ(run("[Feat.describe(), first.describe(1), second.describe(1, 2), typeof App.describe] + ''"),
            "describe0Feat,describe1Feat,describe2Feat,undefined");
}

TEST(Objects, EndWithTheContext) {
  finalised.clear();
  _s_JVObjectRec* held = newLabelled("held", "held");
  hostJV_ObjectDestroy(newLabelled("global", "global"));
  // Static, so that the lambda can use it without a capture, which would keep it from serving as a
  // plain function pointer.
  static bool termSeesObjects = false;
  hostJV_RegisterContextProcs(
      [](_s_JVContextRec*, void*) -> HostBool { return 1; },
      [](_s_JVContextRec*, void* data) {
        // At this point objects must still answer, with neither of the two finalised.
        termSeesObjects = finalised.empty() && hostJV_ObjectGetLen(static_cast<_s_JVObjectRec*>(data)) == 0;
      },
      held);
  hostTest_End();
  EXPECT_TRUE(termSeesObjects);
  EXPECT_EQ(std::set(finalised.begin(), finalised.end()), (std::set<std::string>{"held", "global"}));
  // The set above hides repeats, so the count shows that neither was finalised twice.
  EXPECT_EQ(finalised.size(), 2u);
  // The handle outlives its context: it answers as an empty object and is still given back.
  EXPECT_EQ(hostJV_ObjectGetLen(held), 0);
  hostJV_ObjectDestroy(held);
}

}  // namespace
