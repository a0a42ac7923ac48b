// Scripts as they run: events and privilege, dates, and texts that mean harm.
#include <ctime>

#include "tests/host/script/script_test.h"

namespace {

using namespace std::string_literals;

// Runs scripts under events of different kinds, on dates in several time zones, and in shapes made
// to strain the engine and the native code it calls. Global native objects give scripts members
// that call back into scripts, list properties or tell the privilege of the current event. Results
// are mostly compared as text, where run() turns an uncaught error into "code: message".
TEST(Scripts, HavePrivilegesByTheirInnermostEvent) {
  const Bracket bracket;
  _s_JVObjectRec* native = newGlobal("native");
  hostJV_ObjectSetPreciseGetProc(native, "isPrivileged",
                                 [](_s_JVObjectRec*, const char*, _s_JVValRec* result) -> HostBool {
                                   hostJV_ValSetBoolean(result, hostJV_CurrentEventIsOneOf(nullptr, 0));
                                   return 1;
                                 });
  // Native code that calls a script back under an event of its own.
  hostJV_ObjectSetPreciseCallProc(
      native, "callBack",
      [](_s_JVObjectRec* object, const char*, _s_JVObjectRec* args, _s_JVValRec* result) -> HostBool {
        // The event made here is of a kind without privilege, so the script called back loses what
        // the outer event has and the outer script has it again after the pop: hence "true false
        // true".
        _s_JVObjectRec* event = hostJV_EventCreate(context(), 1);
        auto* cabinet = static_cast<_t_QSCabinet*>(hostJV_ObjectGetPrivateData(event, "Event"));
        hostQSExtra_CabPutAtom(cabinet, "asType", hostCore_AtomFromString("Internal"));
        hostQSExtra_CabPutAtom(cabinet, "asName", hostCore_AtomFromString("Exec"));
        hostJV_EventPush(event);
        const HostBool answer = hostJV_ObjectCallMethod(object, "script", args, result);
        hostJV_EventPop();
        hostJV_EventPop();  // one too many must not end the script's own event
        return answer;
      });
  run("native.script = function () { return native.isPrivileged }");
  const char* script = "native.isPrivileged + ' ' + native.callBack() + ' ' + native.isPrivileged";
  EXPECT_EQ(run(script, "Console", "Exec"), "true false true");
  EXPECT_EQ(run(script, "App", "Init"), "true false true");
  EXPECT_EQ(run(script, "Batch", "Exec"), "true false true");
  EXPECT_EQ(run(script, "Doc", "Open"), "false false false");
  EXPECT_FALSE(hostJV_CurrentEventIsOneOf(nullptr, 0));

  // Switches off the scripts of documents; those of the console still run.
  hostJV_SetEnabled(0);
  EXPECT_EQ(run("1", "Doc", "Open"), "11: scripts of documents are disabled");
  EXPECT_EQ(run("1", "Console", "Exec"), "1");
  hostJV_ObjectDestroy(native);
}

TEST(Scripts, AreCompiledOnceAndRunOnAnyObject) {
  const Bracket bracket;
  _s_JVObjectRec* self = newGlobal("self");
  EXPECT_FALSE(hostJV_ScriptCreate(context(), 1, "1 +", "broken", 1));
  EXPECT_TRUE(hostJV_GetPendingException(context(), value()));

  // The 40 is the number given to the script's first line, which the error thrown further down
  // carries as its lineNumber.
  _s_JVScriptRec* script = hostJV_ScriptCreateFromPlatformUCSString(
      context(), 0,
      u"this.count = (this.count || 0) + 1; if (count2 < 0) throw new Error('ü'); 'Käse' + this.count",
      "name", 40);
  // Runs the script with self as its this. The count is kept there from run to run, so the second
  // run of the same compiled script ends in "Käse2".
  JVExec* exec = hostJV_ExecCreate(self, 0);
  _s_JVValRec* result = value();
  run("var count2 = 1");
  EXPECT_EQ(hostJV_ExecScript(exec, script, result, 0), 1);
  EXPECT_EQ(hostJV_ExecScript(exec, script, result, 0), 1);
  EXPECT_EQ(text(result), "Käse2");
  run("count2 = -1");
  EXPECT_EQ(hostJV_ExecScript(exec, script, result, 0), 0);
  EXPECT_TRUE(hostJV_GetPendingException(context(), result));
  EXPECT_EQ(text(get(hostJV_ValGetObject(result, 1), "lineNumber")), "40");
  hostJV_ExecDestroy(exec);
  hostJV_ScriptDestroy(script);
  hostJV_ObjectDestroy(self);
}

// Each zone needs a process of its own: the library reads it once.
void expectDates(const char* zone, const std::vector<std::pair<const char*, const char*>>& cases) {
  setenv("TZ", zone, 1);
  tzset();
  const Bracket bracket;
  for (const auto& [date, parts] : cases) {
    // The source in UTF-16, high byte first: the mark FE FF, then a zero byte before each
    // character, then two zero bytes. This widening works for ASCII alone, which the dates here
    // are.
    const std::string source = "\xFE\xFF"s + [&] {
      std::string units;
      for (const char c : "new Date(\""s + date + "\")") units += {'\0', c};
      return units + "\0\0"s;
    }();
    _s_JVValRec* result = value();
    EXPECT_TRUE(hostJV_EvaluateText(nullptr, source.c_str(), hostJV_EventCreate(context(), 0), result, 1, 0));
    _s_JVObjectRec* object = hostJV_ValGetObject(result, 1);
    EXPECT_STREQ(hostJV_ObjectGetClassName(object), "Date");
    std::string read;
    // In the order of the expected strings. Months count from 0, weekdays from Sunday as 0, and
    // the offset is UTC minus local time in minutes.
    for (const char* method : {"getFullYear", "getMonth", "getDate", "getHours", "getMinutes", "getSeconds",
                               "getDay", "getTimezoneOffset"}) {
      EXPECT_TRUE(hostJV_ObjectCallMethod(object, method, nullptr, result));
      read += text(result) + " ";
    }
    EXPECT_EQ(read, parts) << date;
  }
}

TEST(Dates, InBerlin) {
  // 13:45:10 GMT is 14:45:10 in winter, with an offset of -60; in July the offset is -120. 00:10
  // at +0130 is 22:40 GMT of the day before, thus 23:40 on 31 December in Berlin. 23:00 at -0500
  // is 04:00 GMT of the next day, thus 05:00.
  expectDates("Europe/Berlin", {{"5 March 2004 13:45:10 GMT", "2004 2 5 14 45 10 5 -60 "},
                                {"5 March 2004 13:45:10", "2004 2 5 13 45 10 5 -60 "},
                                {"5 July 2004 13:45:10", "2004 6 5 13 45 10 1 -120 "},
                                {"1 January 2005 00:10:00 +0130", "2004 11 31 23 40 0 5 -60 "},
                                {"31 December 1999 23:00:00 -0500", "2000 0 1 5 0 0 6 -60 "}});
}

TEST(Dates, InNewfoundland) {
  // The zone is three and a half hours behind GMT in winter, hence 210. The year 2050 lies past
  // January 2038, where seconds in a signed 32-bit number end.
  expectDates("America/St_Johns", {{"5 March 2004 13:45:10 GMT", "2004 2 5 10 15 10 5 210 "},
                                   {"5 July 2050 13:45:10", "2050 6 5 13 45 10 2 150 "}});
}

TEST(Dates, InTheLanguageAreAsBefore) {
  setenv("TZ", "Asia/Kolkata", 1);
  // India is 5:30 ahead of GMT, so 19:15:10 there is 13:45:10 GMT, and three of the rows lead to
  // the same 1078494310000.
  const std::pair<const char*, const char*> cases[] = {
      {"new Date('nonsense').getTime()", "NaN"},
      {"new Date('2004-03-05T13:45:10Z').getTime()", "1078494310000"},
      {"new Date(1078494310000).getHours()", "19"},
      {"new Date(2004, 2, 5, 19, 15, 10, 0).getTime()", "1078494310000"},
      {"new Date(new Date(5000)).getTime()", "5000"},
      {"Date.UTC(1970, 0, 2)", "86400000"},
      {"Date.parse('5 March 2004 19:15:10')", "1078494310000"},
      {"var d = new Date(0); d.setMilliseconds(7); d.getTime()", "7"},
      {"new Date() instanceof Date && new Date().constructor === Date && typeof Date() === 'string'", "true"},
  };
  for (const auto& [script, result] : cases) EXPECT_EQ(run(script), result) << script;
}

TEST(Scripts, GiveTheirSource) {
  const Bracket bracket;
  EXPECT_EQ(run("({ a: [1, 'x'], b: null }).toSource()"), R"(({"a":[1,"x"],"b":null}))");
  // Plain objects have toSource, but it must not turn up when a script loops over their keys.
  EXPECT_EQ(run("var keys = []; for (var key in {}) keys.push(key); keys.length"), "0");
  EXPECT_EQ(run("var o = {}; o.self = o; try { o.toSource() } catch (e) { e instanceof TypeError }"), "true");
}

// None of these may do more than fail.
TEST(Scripts, ThatMeanHarmOnlyFail) {
  _s_JVObjectRec* native = newGlobal("native");
  hostJV_ObjectSetPreciseCallProc(
      native, "callBack",
      [](_s_JVObjectRec* object, const char*, _s_JVObjectRec* args, _s_JVValRec* result) -> HostBool {
        return hostJV_ObjectCallMethod(object, "script", args, result);
      });
  hostJV_ObjectSetPreciseCallProc(
      native, "enumerate",
      [](_s_JVObjectRec*, const char*, _s_JVObjectRec* args, _s_JVValRec* result) -> HostBool {
        _s_JVObjectRec* object = hostJV_ValGetObject(get(args, "0"), 1);
        i32 count = 0;
        hostJV_ObjectEnum(
            object,
            [](_s_JVObjectRec*, const char*, _s_JVValRec* value, void* count) -> HostBool {
              // Turning a value into text can run script code, such as its toString, which may
              // throw or call back. The enumeration stops at the tenth property.
              text(value);
              return ++*static_cast<i32*>(count) < 10;
            },
            &count);
        hostJV_ValSetInt32(result, count);
        return 1;
      });
  // The rows share one context and build on each other: the names of native include script, which
  // an earlier row has set. The array that contains itself counts 2, for its keys 0 and o. Of a, b
  // and c just c counts, as both getters throw. An error whose message can't be read still has the
  // code 14.
  const std::pair<const char*, const char*> cases[] = {
      {"function f() { return f() + 1 } try { f() } catch (e) { e instanceof RangeError }", "true"},
      // Native code is called where the engine's stack is all but used up.
      {"var locals = 'var a0 = 1'; for (var i = 1; i < 240; ++i) locals += ', a' + i + ' = ' + i;"
       "native.script = function () { return 1 };"
       "var f = new Function('n', locals + '; for (var i = 0; i < 3; ++i) try { native.enumerate({ a: "
       "native.callBack({}, [n]) }) }"
       " catch (e) {} return f(n + 1) + a1 + a239'); try { f(0) } catch (e) { e instanceof Error }",
       "true"},
      // Through native code and back, until there is no more room.
      {"var deepest = 0; native.script = function (n) { deepest = n; native.callBack(n + 1) };"
       "try { native.callBack(1) } catch (e) {} deepest > 50",
       "true"},
      {"native.script = function () { throw { get message() { throw 1 }, toString: function () { throw 2 } } "
       "};"
       "try { native.callBack() } catch (e) { e.code }",
       "14"},
      {"var o = []; o[0] = o; o.o = o; native.enumerate(o)", "2"},
      {"native.enumerate({ get a() { throw 1 }, get b() { return native.missing.thing }, c: 1 })", "1"},
      // Arguments reach native code whatever becomes of the arrays' prototype.
      {"Object.defineProperty(Array.prototype, 0, { set: function () {}, get: function () { throw 3 }, "
       "configurable: true });"
       "var n; try { n = native.enumerate({ a: 1 }) } finally { delete Array.prototype[0] } n",
       "1"},
      {"typeof Proxy + typeof Duktape + typeof CBOR", "undefinedundefinedundefined"},
      {"Object.getOwnPropertyNames(native) + Reflect.ownKeys(native).length", "callBack,enumerate,script3"},
      {"typeof native['\\u00ffrecord']", "undefined"},
      {"native.callBack.call(new String('x'))", "14: callBack called on another object"},
      {"throw undefined", "0: undefined"},
  };
  for (const auto& [script, result] : cases) EXPECT_EQ(run(script), result) << script;

  _s_JVValRec* huge = hostJV_ValCreate(context(), 0);
  // The array has a length of four thousand million, more than an i32 can hold, but no elements.
  // The 0 at the end is the script's value, which spares turning the array into text.
  run("native.script = function () { return arguments.length }; native.huge = new Array(4e9); 0");
  hostJV_ContextEnter(context());
  _s_JVObjectRec* list = hostJV_ValGetObject(get(native, "huge"), 1);
  // Used as the list of arguments, the array must make the call fail instead of being passed on
  // element by element.
  EXPECT_FALSE(hostJV_ObjectCallMethod(native, "script", list, huge));
  hostJV_ContextLeave(context());
  hostJV_ValDestroy(huge);
  hostJV_ObjectDestroy(native);
}

}  // namespace
