// Errors on their way between native code and scripts, in both directions and nested.
#include <stdexcept>

#include "tests/host/script/script_test.h"

namespace {

// Sends errors across the border between native code and scripts, in both directions, and checks
// that they arrive with their type, code and message. The fixture provides a global native whose
// member fail raises and whose member callBack calls native.script; tests nest the two by
// assigning that property. Two counters, which the fixture resets, tell whether native frames were
// unwound and whether a reporter heard of an error.
int destructorsRun = 0;
// One lives in each native frame of fail and callBack. If an error left such a frame without
// unwinding it, the destructor would not run and the count would fall short.
struct CountsItsEnd {
  ~CountsItsEnd() { ++destructorsRun; }
};

// Type and name of an event, then a pair of kNoAtom as the end. The array is made at the first
// call and not before main, because making atoms calls into the host.
const Atom* inside() {
  static const Atom pairs[] = {hostCore_AtomFromString("Inside"), hostCore_AtomFromString("Exec"), kNoAtom,
                               kNoAtom};
  return pairs;
}

// Leaves a bracket and an event open on its way out.
HostBool failInside(_s_JVObjectRec*, const char*, _s_JVObjectRec* args, _s_JVValRec*) {
  const CountsItsEnd local;
  hostJV_ContextEnter(context());
  _s_JVObjectRec* event = hostJV_EventCreate(context(), 0);
  auto* cabinet = static_cast<_t_QSCabinet*>(hostJV_ObjectGetPrivateData(event, "Event"));
  hostQSExtra_CabPutAtom(cabinet, "asType", inside()[0]);
  hostQSExtra_CabPutAtom(cabinet, "asName", inside()[1]);
  hostJV_EventPush(event);
  // Makes sure that the event is there, so that its absence after the error means something.
  EXPECT_TRUE(hostJV_CurrentEventIsOneOf(inside(), 0));
  // With an argument the error is a foreign C++ exception, without one a host error.
  if (hostJV_ObjectGetLen(args) > 0) throw std::runtime_error("from a library");
  hostCore_Raise(kErrDiskFull);
}

HostBool callBack(_s_JVObjectRec* object, const char*, _s_JVObjectRec* args, _s_JVValRec* result) {
  const CountsItsEnd local;
  return hostJV_ObjectCallMethod(object, "script", args, result);
}

int reports = 0;
u16 countReport(_s_JVContextRec*, i32, i32, const char*, void*) {
  ++reports;
  return 1;
}

struct Errors : testing::Test {
  // Declared before the object, so it opens before the object is made and closes after the
  // destructor has given it back.
  Bracket bracket;
  _s_JVObjectRec* object = newGlobal("native");

  Errors() {
    destructorsRun = reports = 0;
    hostJV_ObjectSetPreciseCallProc(object, "fail", failInside);
    hostJV_ObjectSetPreciseCallProc(object, "callBack", callBack);
    hostJV_ContextInsertErrorReporter(context(), countReport, 0, nullptr);
  }
  ~Errors() {
    hostJV_ContextEraseErrorReporter(context(), countReport, nullptr);
    hostJV_ObjectDestroy(object);
  }
};

TEST_F(Errors, OfTheHostGoThroughScriptsAsThemselves) {
  // Native code calls a script, which calls native code, which calls a script, which calls what fails.
  run("native.script = function () { native.script = function () { native.fail() }; native.callBack() }");
  try {
    hostJV_ObjectCallMethod(object, "callBack", nullptr, value());
    FAIL();
  } catch (const HostError& error) {
    EXPECT_EQ(error.code, kErrDiskFull);
  }
  // Two frames of callBack and one of failInside. The outer script replaces native.script before
  // it calls back, which keeps it from calling itself for ever.
  EXPECT_EQ(destructorsRun, 3);
  EXPECT_FALSE(hostJV_CurrentEventIsOneOf(inside(), 0));
  EXPECT_FALSE(hostJV_GetPendingException(context(), value()));
  EXPECT_EQ(reports, 0);

  EXPECT_THROW(run("native.fail(1)"), std::runtime_error);
  EXPECT_EQ(run("1 + 1"), "2");
}

TEST_F(Errors, OfTheHostCanBeCaughtByScripts) {
  char message[200];
  hostQuenSupport_GetErrorString(kErrDiskFull, message, sizeof message);
  EXPECT_EQ(
      run("var caught; try { native.fail() } catch (e) { caught = e } caught.code + ': ' + caught.message"),
      std::string("14: ") + message);
  EXPECT_EQ(run("try { native.fail(1) } catch (e) { e instanceof Error && e.message }"), "from a library");
  EXPECT_EQ(destructorsRun, 2);

  // Native code that gets hold of the exception learns the host's code, and thrown anew it is the host's
  // error.
  _s_JVObjectRec* caught = hostJV_ValGetObject(get(object, "caught"), 1);
  EXPECT_FALSE(caught);
  caught = hostJV_ValGetObject(get(hostJV_ContextGetGlobalObject(context()), "caught"), 1);
  // The code itself is stored in the pointer, so it is converted and not dereferenced.
  const auto code = reinterpret_cast<std::intptr_t>(hostJV_ObjectGetPrivateData(caught, "QSRaiseERRORCODE"));
  EXPECT_EQ(static_cast<i32>(code), kErrDiskFull);
  EXPECT_THROW(run("throw caught"), HostError);
}

TEST_F(Errors, OfScriptsArePendingForEveryReporter) {
  struct Seen {
    i32 line = 0;
    std::string message, pending;
  } first, second;
  const auto take = [](_s_JVContextRec* context, i32 line, i32, const char* message, void* data) -> u16 {
    _s_JVValRec* exception = value();
    // Each of the two reporters has to find the exception, even after the other has read it.
    EXPECT_TRUE(hostJV_GetPendingException(context, exception));
    *static_cast<Seen*>(data) = {line, message, text(exception)};
    return 1;
  };
  hostJV_ContextInsertErrorReporter(context(), take, 0, &first);
  hostJV_ContextInsertErrorReporter(context(), take, 0, &second);
  run("native.script = function () {\n  throw new RangeError('too far') }");
  EXPECT_FALSE(hostJV_ObjectCallMethod(object, "script", nullptr, value()));
  for (const Seen& seen : {first, second}) {
    EXPECT_EQ(seen.line, 2);
    EXPECT_EQ(seen.message, "RangeError: too far");
    EXPECT_EQ(seen.pending, seen.message);
  }
  EXPECT_FALSE(hostJV_GetPendingException(context(), value()));

  hostJV_ContextEraseErrorReporter(context(), take, &first);
  hostJV_ContextEraseErrorReporter(context(), take, &second);
  // The reporter left from the fixture does not read the exception, so it is still pending after
  // the call. Both failed calls were counted, hence the 2 below.
  EXPECT_FALSE(hostJV_ObjectCallMethod(object, "missing", nullptr, value()));
  EXPECT_TRUE(hostJV_GetPendingException(context(), value()));
  EXPECT_EQ(reports, 2);
}

TEST_F(Errors, GettersThatThrowStillAnswer) {
  run("Object.defineProperty(native, 'bad', { get: function () { throw 7 }, enumerable: true }); native.good "
      "= 1");
  // Starts at 5, so that the undefined found below must have been written by the failed read.
  _s_JVValRec* result = hostJV_ValCreateInt32(context(), 1, 5);
  EXPECT_TRUE(hostJV_ObjectGet(object, string("bad"), result));
  EXPECT_EQ(hostJV_ValGetType(result), kJVUndefined);
  EXPECT_TRUE(hostJV_GetPendingException(context(), result));
  EXPECT_EQ(text(result), "7");

  std::string names;
  hostJV_ObjectEnum(
      object,
      [](_s_JVObjectRec*, const char* name, _s_JVValRec*, void* data) -> HostBool {
        *static_cast<std::string*>(data) += name;
        return 1;
      },
      &names);
  // The property bad is left out because its getter throws; fail and callBack are not listed
  // either.
  EXPECT_EQ(names, "good");
}

// What a member refuses, as its script sees it.
TEST_F(Errors, OfMembersHaveCodeAndMessage) {
  hostJV_ObjectSetPreciseCallProc(
      object, "refuse",
      [](_s_JVObjectRec* object, const char* name, _s_JVObjectRec* args, _s_JVValRec*) -> HostBool {
        _s_JVValRec* how = value();
        hostJV_ObjectGet(args, hostJV_ValCreateInt32(context(), 1, 0), how);
        const std::string wanted = text(how);
        if (wanted == "silently") return 0;
        // The e is written as \x65 because a plain e after \xDF would be taken as a further hex
        // digit.
        hostJV_RaiseMethodError(object, name, args, kScriptBadArgument, "Gr\xF6\xDF\x65");  // PDFDocEncoding
        hostJV_RaiseMethodError(object, name, args, kScriptFailed, "the second error");
        // Of the two errors the first counts, and a return of 1 drops them both: 'not' gives
        // undefined.
        return wanted == "not";
      });
  hostJV_ObjectSetPreciseGetProc(
      object, "forbidden", [](_s_JVObjectRec* object, const char* name, _s_JVValRec*) -> HostBool {
        return hostJV_RaiseMethodError(object, name, nullptr, kScriptNotAllowed, nullptr);
      });
  struct Case {
    const char* script;
    const char* result;
  };
  const Case cases[] = {
      {"native.refuse('loudly')", "1: Größe"},
      {"native.refuse('silently')", "14: "},
      {"native.refuse('not')", "undefined"},
      {"native.forbidden", "11: "},
      {"try { native.forbidden } catch (e) { typeof e.code + typeof e.message + (e instanceof Error) }",
       "numberstringtrue"},
      {"try { native.refuse.call({}) } catch (e) { e instanceof TypeError }", "true"},
      {"try { (0, native.refuse)() } catch (e) { e instanceof TypeError }", "true"},
      {"Object.create(native).refuse('silently')", "14: "},
  };
  for (const Case& each : cases) EXPECT_EQ(run(each.script), each.result) << each.script;

  // Outside a member there is no script call to fail, so the error becomes the pending exception.
  EXPECT_FALSE(hostJV_RaiseMethodError(object, "outside", nullptr, 13, "no member runs"));
  _s_JVValRec* pending = value();
  EXPECT_TRUE(hostJV_GetPendingException(context(), pending));
  EXPECT_EQ(text(pending), "Error: no member runs");
}

}  // namespace
