// What goes between scripts and the rest of the plug-in: cabinets, dates, colours, and strings that stand for
// something else.
#include <cstdlib>
#include <ctime>

#include "plugin/foundation/geometry/colour.h"
#include "plugin/script/conversions/cabinet_objects.h"
#include "plugin/script/conversions/dates.h"
#include "plugin/script/conversions/shapes.h"
#include "plugin/script/conversions/typed_strings.h"
#include "plugin/script/engine/safe_strings.h"
#include "plugin/script/engine/script_event.h"
#include "tests/plugin/script/scripts.h"

using CJV::Context;
using CJV::Object;
using CJV::Val;

TEST_F(PluginScripts, GoToACabinetAndBack) {
  setenv("TZ", "Europe/Berlin", 1);
  run("thing = {count: 3, name: 'K\\u00E4stchen', empty: '', on: true, nothing: null, method: function () {},"
      "         list: [1, ['two'], {three: 3}], day: new Date('5 March 2004 13:45:10 GMT'),"
      "         never: new Date(NaN), Date: {month: 'May'}, inner: {}};"
      "thing.inner.outer = thing; thing.inner.again = thing.list");
  const CQSCab cabinet = JVObject2QSCab(Object(Val(global("thing"))));
  EXPECT_EQ(cabinet.getType("count"), kCabDouble);
  EXPECT_EQ(cabinet.getType("name"), kCabText);
  EXPECT_EQ(source(Val(QSCab2JVObject(Context(), cabinet))),
            R"({"count":3,"name":"Kästchen","empty":"","on":true,"nothing":null,)"
            R"("list":[1,["two"],{"three":3}],"day":"D:20040305144510+01'00'","never":{},)"
            R"("Date":{"month":"May"},"inner":{"outer":null,"again":[1,["two"],{"three":3}]}})");

  run("deep = {}; for (var i = 0; i < 5000; ++i) deep = {deep: deep}");
  const CQSCab deep = JVObject2QSCab(Object(Val(global("deep"))));
  size_t depth = 1;
  for (CQSCabRef level(deep); level.getType("deep") == kCabCabinet; level = level.getCabRef("deep")) ++depth;
  EXPECT_EQ(depth, kMaxObjectNesting);
}

TEST_F(PluginScripts, GetAnArrayForACabinetThatIsAList) {
  const struct {
    std::initializer_list<const char*> keys;
    const char* source;
  } cases[] = {{{}, "{}"},
               {{"1", "0", "2"}, R"(["0","1","2"])"},
               {{"0", "2"}, R"({"0":"0","2":"2"})"},
               {{"00"}, R"(["00"])"},
               {{""}, R"([""])"},
               {{"0", "name"}, R"({"0":"0","name":"name"})"}};
  for (const auto& test : cases) {
    CQSCab cabinet;
    for (const char* key : test.keys) cabinet.setString(key, key);
    EXPECT_EQ(source(Val(QSCab2JVObject(Context(), cabinet))), test.source);
  }

  CQSCab kinds;
  kinds.setAtom("atom", hostCore_AtomFromString("Name"));
  kinds.setInt32("integer", -1);
  kinds.setUns32("unsigned", 0xFFFFFFFF);
  kinds.setBinData("bytes", "x", 1);
  kinds.putCab("Doc", CQSCab());
  _s_JVObjectRec* const object = QSCab2JVObject(Context(), kinds, "SigSeedValue");
  EXPECT_EQ(source(Val(object)),
            R"({"atom":"Name","integer":-1,"unsigned":4294967295,"bytes":null,"Doc":{}})");
  EXPECT_TRUE(Object(object).isNamed("SigSeedValue"));
  EXPECT_TRUE(Object(Val(Object(object)["Doc"])).isNamed("Object"));
}

// A date keeps its moment although the clocks of that day were set otherwise than today's.
TEST_F(PluginScripts, GetDatesOfTheHost) {
  setenv("TZ", "Europe/Berlin", 1);
  const struct {
    _t_QSTimeRec record;
    const char* expected;
  } cases[] = {{{2004, 3, 5, 13, 45, 10, 0, 0, 0}, R"("2004-03-05T13:45:10.000Z")"},
               {{2004, 3, 5, 13, 45, 10, 250, 0, 2}, R"("2004-03-05T12:45:10.250Z")"},
               {{2004, 8, 5, 13, 45, 10, 0, 0, 4}, R"("2004-08-05T11:45:10.000Z")"},
               {{2004, 8, 5, 3, 5, 1, 0, 0, -7}, R"("2004-08-05T06:35:01.000Z")"},
               {{2004, 13, 5, 0, 0, 0, 0, 0, 0}, "null"},
               {{2004, 0, 5, 0, 0, 0, 0, 0, 0}, "null"},
               {{2004, 2, 30, 0, 0, 0, 0, 0, 0}, "null"}};
  for (const auto& test : cases) {
    Val date;
    JVValSetTime(date, &test.record);
    EXPECT_EQ(source(date), test.expected);
  }

  Val date;
  JVValSetTime(date, &cases[1].record);
  _t_QSTimeRec read;
  ASSERT_TRUE(JVValGetTime(date, &read));
  EXPECT_EQ(std::tuple(read.year, read.month, read.day, read.hour, read.minute, read.second),
            std::tuple(2004, 3, 5, 13, 45, 10));
  EXPECT_EQ(std::tuple(read.millisecond, read.weekday, read.zone), std::tuple(250, 5, 2));
  EXPECT_FALSE(JVValGetTime(Val("5 March 2004", Context()), &read));

  setenv("TZ", "Asia/Kathmandu", 1);  // 5:45 from UTC, where records count half hours
  tzset();
  ASSERT_TRUE(JVValGetTime(date, &read));
  JVValSetTime(date, &read);
  EXPECT_EQ(source(date), cases[1].expected);
}

TEST_F(PluginScripts, HaveRectanglesAndColoursAsArrays) {
  const Context context;
  const _t_QSFixedRect rect{0x8000, -0x10000, 0x20000, 0};
  const Val array(QJVObjectFromFixedRect(context, rect));
  EXPECT_EQ(source(array), "[0.5,-1,2,0]");
  _t_QSFixedRect read;
  ASSERT_TRUE(QJVValueToFixedRect(array, &read));
  EXPECT_EQ(read.left, rect.left);
  EXPECT_EQ(read.right, rect.right);
  EXPECT_FALSE(QJVValueToFixedRect(Val(5, context), &read));

  const struct {
    const char* colour;
    u8 space;
    QSFixed first, second, last;
    const char* written;
  } cases[] = {{"['RGB', 2, 0.5, -1]", kRGB, 0x10000, 0x8000, 0, R"(["RGB",1,0.5,0])"},
               {"['CMYK', 0, 1]", kCMYK, 0, 0x10000, 0, R"(["CMYK",0,1,0,0])"},
               {"['G', 0.25]", kGray, 0x4000, 0, 0, R"(["G",0.25])"},
               {"['T']", kNoColour, 0, 0, 0, R"(["T"])"},
               {"['HSV', 1, 1, 1]", kNoColour, 0, 0, 0, R"(["T"])"}};
  for (const auto& test : cases) {
    run((std::string("colour = ") + test.colour).c_str());
    _t_PDColorValueRec colour;
    ASSERT_TRUE(QJVUtilUnloadColor(Val(global("colour")), &colour));
    EXPECT_EQ(colour.space, test.space) << test.colour;
    EXPECT_EQ(std::tuple(colour.value[0], colour.value[1], colour.value[2]),
              std::tuple(test.first, test.second, test.last));
    EXPECT_EQ(source(Val(QJVUtilNewColor(context, colour))), test.written);
  }
}

TEST_F(PluginScripts, GetWhatAStringStandsFor) {
  setenv("TZ", "UTC", 1);
  const struct {
    const char* text;
    StringMeaning meaning, meaningUCS;
    const char* value;
  } cases[] = {{"  42", kIntegerString, kIntegerString, "42"},
               {"3.0", kIntegerString, kIntegerString, "3"},
               {"-4.5", kFloatString, kFloatString, "-4.5"},
               {"4.", kIntegerString, kPlainString, "4"},
               {"-", kIntegerString, kPlainString, "0"},
               {"1.2.3", kPlainString, kPlainString, R"("1.2.3")"},
               {"12 pt", kPlainString, kPlainString, R"("12 pt")"},
               {"D:2004", kDateString, kDateString, R"("2004-01-01T00:00:00.000Z")"},
               {"D:9-", kDateString, kDateString, R"("D:9-")"},
               {"D:2004 ", kDateString, kPlainString, R"("2004-01-01T00:00:00.000Z")"},
               {"Data", kPlainString, kPlainString, R"("Data")"},
               {"false", kBooleanString, kBooleanString, "false"},
               {"", kPlainString, kPlainString, R"("")"}};
  const Context context;
  const EngineBracket bracket(context);
  for (const auto& test : cases) {
    const HostBlock<char> ucs = Val(test.text, context).getUCBuffer();
    EXPECT_EQ(QJVUtilGetValueType(test.text), test.meaning) << test.text;
    EXPECT_EQ(QJVUtilGetValueTypeUCS(ucs.get()), test.meaningUCS) << test.text;
    EXPECT_EQ(source(Val(QJVUtilStringToValue(context, test.text))), test.value);
    const std::string unchanged = '"' + std::string(test.text) + '"';
    EXPECT_EQ(source(Val(QJVUtilStringToValueUCS(context, ucs.get()))),
              test.meaningUCS ? test.value : unchanged);
  }
  for (const auto& [format, precision] :
       {std::pair("%.2f", 2), {"%.12", 12}, {"%d", 0}, {"%.f", 0}, {"%.-2f", 0}, {"%. 2f", 0}, {"", 0}})
    EXPECT_EQ(ExtractPrecision(format), precision) << format;
}

TEST_F(PluginScripts, CannotMakeSafeStrings) {
  const Val safe(JVValCreateSafeString(Context(), 1, "OK"));
  EXPECT_TRUE(JVValIsSafeString(safe));
  global("safe") = safe;
  EXPECT_EQ(run("safe + '!'"), "OK!");
  run("forged = new String('OK')");
  EXPECT_FALSE(JVValIsSafeString(Val(global("forged"))));
  EXPECT_FALSE(JVValIsSafeString(Val("OK", Context())));
}
