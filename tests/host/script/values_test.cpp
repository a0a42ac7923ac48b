// Values, texts and arguments on their way in and out.
#include <cmath>

#include "tests/host/script/script_test.h"

namespace {

using namespace std::string_literals;

// The expression of a case becomes the global variable probe and is then read through the host's
// getters, one for each column of the table. Where the value's own type differs from the getter's,
// the getter has to convert it.
TEST(Values, ConvertAsScriptsDo) {
  const Bracket bracket;
  struct Case {
    const char* script;
    i32 type;
    double number;
    i32 integer;
    u32 unsignedInteger;
    bool truth;
    const char* string;
  };
  const double nan = std::nan("");
  // Integers are cut toward zero and held at the limits instead of wrapping: -2.9 gives -2 signed
  // but 0 unsigned, and 1e20 gives INT32_MAX and UINT32_MAX. NaN gives 0. Spaces around a number
  // in a string don't matter and hexadecimal counts, so ' 0x10 ' is 16. An object is true whatever
  // its text, so even a toString that throws leaves the truth at true, while the numbers become 0.
  const Case cases[] = {
      {"undefined", kJVUndefined, nan, 0, 0, false, "undefined"},
      {"null", kJVNull, 0, 0, 0, false, "null"},
      {"true", kJVBoolean, 1, 1, 1, true, "true"},
      {"-2.9", kJVNumber, -2.9, -2, 0, true, "-2.9"},
      {"1e20", kJVNumber, 1e20, INT32_MAX, UINT32_MAX, true, "100000000000000000000"},
      {"0/0", kJVNumber, nan, 0, 0, false, "NaN"},
      {"''", kJVString, 0, 0, 0, false, ""},
      {"' 0x10 '", kJVString, 16, 16, 16, true, " 0x10 "},
      {"[3]", kJVObject, 3, 3, 3, true, "3"},
      {"({ toString: function () { return 'me' } })", kJVObject, nan, 0, 0, true, "me"},
      {"({ toString: function () { throw 1 } })", kJVObject, 0, 0, 0, true, "(none)"},
  };
  for (const Case& each : cases) {
    // A top-level var is a property of the global object, which is where the next line looks for
    // it.
    run((std::string("var probe = ") + each.script).c_str());
    _s_JVValRec* probe = get(hostJV_ContextGetGlobalObject(context()), "probe");
    EXPECT_EQ(hostJV_ValGetType(probe), each.type) << each.script;
    const double number = hostJV_ValGetDouble(probe);
    // NaN is unequal to itself, so a plain comparison would fail for undefined and 0/0.
    EXPECT_TRUE(std::isnan(each.number) ? std::isnan(number) : number == each.number)
        << each.script << number;
    EXPECT_EQ(hostJV_ValGetInt32(probe), each.integer) << each.script;
    EXPECT_EQ(hostJV_ValGetUns32(probe), each.unsignedInteger) << each.script;
    EXPECT_EQ(hostJV_ValGetBool(probe), each.truth) << each.script;
    EXPECT_EQ(text(probe), each.string) << each.script;
  }
}

// Bytes of any contract form, as a script sees them and as they come back.
TEST(Values, CarryTextsInEveryForm) {
  const Bracket bracket;
  // The backslashes in inScript are doubled so that the script resolves the escapes, not C++. The
  // texts in big contain zero bytes and need the s suffix; without it they would end at the first
  // one.
  struct Case {
    const char* name;
    const char* in;
    const char* inScript;
    std::string utf8, big;
  };
  // The smiley is U+1F600. Less 0x10000 that is 0xF600, whose upper bits 0x3D make the unit D83D
  // and whose lower ten bits 0x200 make DE00.
  const Case cases[] = {
      {"UTF-8", "Käse €", "K\\u00e4se \\u20ac", "Käse €", "\xFE\xFF\0K\0\xE4\0s\0e\0 \x20\xAC"s},
      {"PDFDocEncoding", "K\xE4se \xA0", "K\\u00e4se \\u20ac", "Käse €",
       "\xFE\xFF\0K\0\xE4\0s\0e\0 \x20\xAC"s},
      {"UTF-16", "\xFE\xFF\xD8\x3D\xDE\x00\0!\0\0", "\\ud83d\\ude00!", "😀!", "\xFE\xFF\xD8\x3D\xDE\x00\0!"s},
      {"beyond the first plane", "😀", "\\ud83d\\ude00", "😀", "\xFE\xFF\xD8\x3D\xDE\x00"s},
      {"bytes that the engine hides", "\xFFrecord", "\\u00ffrecord", "ÿrecord",
       "\xFE\xFF\0\xFF\0r\0e\0c\0o\0r\0d"s},
      {"nothing", nullptr, "", "", "\xFE\xFF"},
  };
  _s_JVObjectRec* holder = newGlobal("holder");
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    ASSERT_TRUE(hostJV_ObjectSet(holder, string("text"), string(each.in)));
    EXPECT_EQ(run(("holder.text === '"s + each.inScript + "'").c_str()), "true");
    _s_JVValRec* back = get(holder, "text");
    EXPECT_EQ(text(back), each.utf8);
    char* units = hostJV_ValGetUCString(back, 0);
    // Two bytes more than big are compared, to take in the zero unit that ends the text. For the
    // null input that is FE FF 00 00.
    EXPECT_EQ(std::string(units, each.big.size() + 2), each.big + "\0\0"s);
    hostJV_ContextAlloc(context(), units, 0);
    _t_QSTextRec* asText = hostJV_ValGetText(back);
    EXPECT_EQ(hostQSExtra_TextGetEncoded(asText, nullptr), each.utf8);
    // A value made from a native text has the type kJVText, but once it was stored in a script
    // object it is read back as kJVString and is strictly equal to the first string.
    _s_JVValRec* native = hostJV_ValCreateText(context(), 1, asText);
    EXPECT_EQ(hostJV_ValGetType(native), kJVText);
    hostJV_ObjectSet(holder, string("copy"), native);
    EXPECT_EQ(run("holder.copy === holder.text"), "true");
    EXPECT_EQ(hostJV_ValGetType(get(holder, "copy")), kJVString);
    hostQSExtra_TextDestroy(asText);
  }
  hostJV_ObjectDestroy(holder);
}

// What a member understands of its arguments.
HostBool describe(_s_JVObjectRec* object, const char* name, _s_JVObjectRec* args, _s_JVValRec* result) {
  // The starting values are marks. An argument that isn't supplied keeps its mark, so take()
  // prints 7 7 7, and a 0 in the result was really written by the parser.
  HostBool flag = 7;
  i32 integer = 7, count = -1, code = 0;
  double number = 7;
  _s_JVObjectRec* inner = nullptr;
  const char* utf8 = "-";
  _t_QSTextRec* text = nullptr;
  const char* message = nullptr;
  // Both numbers are kArgNumber; the 1 in the third field goes with an i32 as target, the 0 with a
  // double. The entry without a name ends the table.
  ArgSpec specs[] = {{"oInner", kArgObject, 0, 1, &inner},
                     {"bFlag", kArgBoolean, 0, 1, &flag},
                     {"nInteger", kArgNumber, 1, 1, &integer},
                     {"nNumber", kArgNumber, 0, 1, &number},
                     {"cString", kArgString, 0, 1, &utf8},
                     {"cText", kArgText, 0, 1, &text},
                     {nullptr, kArgEnd, 0, 1}};
  // With this field at 0 an argument may be neither missing nor null, as the needy cases show.
  if (std::string_view(name) == "needy") specs[1].flag2 = 0;
  if (!hostJV_ParseArguments(specs, context(), args, &count, &code, &message))
    return hostJV_RaiseMethodError(object, name, args, code, message);
  EXPECT_EQ(hostJV_FindArgument(specs, "cText")->supplied, text != nullptr);
  EXPECT_FALSE(hostJV_FindArgument(specs, "cOther"));
  char line[200];
  std::snprintf(line, sizeof line, "%d: %s %d %d %g %s %s", count,
                inner ? hostJV_ObjectGetClassName(inner) : "-", flag, integer, number, utf8,
                text ? hostQSExtra_TextGetEncoded(text, nullptr) : "-");
  hostJV_ValSetString(result, line);
  return 1;
}

TEST(Arguments, AreGivenByNameOrByPosition) {
  const Bracket bracket;
  _s_JVObjectRec* member = newGlobal("member");
  // Only the handle is given up here. The object stays reachable as the script's global document,
  // which a case below passes on.
  hostJV_ObjectDestroy(newGlobal("document", "Doc"));
  hostJV_ObjectSetPreciseCallProc(member, "take", describe);
  hostJV_ObjectSetPreciseCallProc(member, "needy", describe);
  struct Case {
    const char* call;
    const char* result;
  };
  // A single plain object is read by names, while a Doc, Date or Array is the first argument by
  // position. The count leaves out null, undefined and surplus arguments: the call with seven
  // gives 5. A refused call yields the name of the argument at fault, also when its getter throws.
  const Case cases[] = {
      {"take()", "0: - 7 7 7 - -"},
      {"take({})", "0: - 7 7 7 - -"},
      {"take({ nInteger: 2.9, cText: 'Käse' })", "2: - 7 2 7 - Käse"},
      {"take({ oInner: { a: 1 } })", "1: Object 7 7 7 - -"},
      {"take({ name: 'X' })", "1: Object 7 7 7 - -"},  // no argument has this name: it is the first one
      {"take(document)", "1: Doc 7 7 7 - -"},
      {"take(new Date())", "1: Date 7 7 7 - -"},
      {"take([])", "1: Array 7 7 7 - -"},
      {"take(null, true, 1e99, 0.5, 12, 'text', 'surplus')", "5: - 1 2147483647 0.5 12 text"},
      {"take(undefined, 0, true, false, new String('safe'))", "4: - 0 1 0 safe -"},
      {"take(null, 'yes')", "1: bFlag"},
      {"take(null, null, 0/0)", "1: nInteger"},
      {"take(null, null, null, '5')", "1: nNumber"},
      {"take({ cString: {} })", "1: cString"},
      {"take({ get cString() { throw 1 } })", "1: cString"},
      {"take(5)", "1: oInner"},
      {"needy()", "1: bFlag"},
      {"needy({ bFlag: null })", "1: bFlag"},
  };
  for (const Case& each : cases) EXPECT_EQ(run(("member."s + each.call).c_str()), each.result) << each.call;
  hostJV_ObjectDestroy(member);
}

}  // namespace
