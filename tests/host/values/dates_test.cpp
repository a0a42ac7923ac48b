/*
 * Checks dates as points in time that also carry an offset from UTC. Strings are parsed by the
 * helper date and written back by stringOf, so most expectations are plain strings in normal form.
 * Bad input is expected to raise kErrBadParameter and to leave the target as it was, which the
 * tests check by reading the target again. Parsing without a zone depends on the TZ variable,
 * which stays set for the rest of the process, so a test that needs a certain zone sets it first.
 */
#include <cstdlib>

#include "tests/host/values/values.h"

namespace {

Date date(const char* string) {
  Date made(hostQSExtra_DateNew());
  hostQSExtra_DateSetFromString(made.get(), string, 1);
  return made;
}

// An empty date has no string; the null that comes back for it is turned into "none". Format 1 is
// the PDF form, format 2 the one with dots and colons.
std::string stringOf(const _t_QSDateRec* date, i8 format = 1) {
  const String string(hostQSExtra_DateGetTimeString(date, format));
  return string ? string.get() : "none";
}

}  // namespace

TEST(Dates, AreReadFromPdfStrings) {
  struct Case {
    const char* zone;
    const char* string;
    const char* read;  // null: refused
  };
  // Missing parts become January, the first and midnight. Berlin was 53:28 ahead in 1850, so local
  // midnight is 23:06:32 UTC, and with the 53 whole minutes 23:59:32 on the day before. The St.
  // John's case is 23:59:59 UTC, one second before 1970: the time -1, which mktime also returns
  // for failure.
  const Case cases[] = {
      {"UTC", "D:20240305140709+01'00'", "D:20240305140709+01'00'"},
      {"UTC", "20240305140709-0330", "D:20240305140709-03'30'"},
      {"UTC", "D:20240305140709+05'45", "D:20240305140709+05'45'"},
      {"Asia/Tokyo", "D:2024Z00'00'", "D:20240101000000Z"},
      {"UTC", "D:20240229", "D:20240229000000Z"},
      // Without a zone it is the machine's at that date; a time that the clocks skip moves by an hour.
      {"Europe/Berlin", "D:202401", "D:20240101000000+01'00'"},
      {"Europe/Berlin", "D:20240701", "D:20240701000000+02'00'"},
      {"Europe/Berlin", "D:18500101", "D:18491231235932+00'53'"},  // without the 28 seconds of its offset
      {"America/St_Johns", "D:19691231202959", "D:19691231202959-03'30'"},
      {"UTC", "D:00000101", "D:00000101000000Z"},
      {"UTC", "D:99991231235959Z", "D:99991231235959Z"},
      {"UTC", "D:20230229", nullptr},
      {"UTC", "D:20241301", nullptr},
      {"UTC", "D:20240100", nullptr},
      {"UTC", "D:2024010124", nullptr},
      {"UTC", "D:20240101000060", nullptr},
      {"UTC", "D:20240101000000+25", nullptr},
      {"UTC", "D:20240101000000+01'60'", nullptr},
      {"UTC", "D:20240101000000+01'00'x", nullptr},
      {"UTC", "D:2024010", nullptr},
      {"UTC", "D:20240101 ", nullptr},
      {"UTC", "", nullptr},
      {"UTC", nullptr, nullptr},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.string ? test.string : "null");
    setenv("TZ", test.zone, 1);
    // The target starts with a known date, so a refused string can be seen to change nothing.
    const Date read = date("D:1999Z");
    const i32 code = codeOf([&] { hostQSExtra_DateSetFromString(read.get(), test.string, 1); });
    EXPECT_EQ(code, test.read ? 0 : kErrBadParameter);
    EXPECT_EQ(stringOf(read.get()), test.read ? test.read : "D:19990101000000Z");
  }
}

TEST(Dates, AgreeWithTheirClockTime) {
  setenv("TZ", "Asia/Tokyo", 1);
  // 5:45 is 11.5 half hours, cut to 11 or 5:30. The clock goes back by the same 15 minutes, from
  // 01:02:03 to 00:47:03, so the moment stays the same. In UTC it is 19:17:03 on the 4th, in Tokyo
  // 04:17:03 on the 5th.
  const Date moment = date("D:20240305010203+05'45'");
  const _t_QSTimeRec local = hostQSExtra_DateGetLocalTime(moment.get());
  EXPECT_EQ(local.zone, 11);  // half hours; the clock goes back with the quarter that is cut
  EXPECT_EQ(local.hour, 0);
  EXPECT_EQ(local.minute, 47);
  EXPECT_EQ(local.weekday, 2);
  const Date back(hostQSExtra_DateNew());
  hostQSExtra_DateSetTimeRec(back.get(), &local);
  EXPECT_EQ(hostQSExtra_DateCompare(back.get(), moment.get()), 0);
  EXPECT_EQ(hostQSExtra_DateGetUTCTime(moment.get()).day, 4);
  // Only the offset changes to that of the machine; the moment stays, as the comparison shows.
  hostQSExtra_DateSetLocalTimeOffset(moment.get());
  EXPECT_EQ(hostQSExtra_DateCompare(back.get(), moment.get()), 0);
  EXPECT_EQ(stringOf(moment.get(), 2), "2024.03.05 04:17:03 +09'00'");
  EXPECT_EQ(stringOf(date("D:2024Z").get(), 2), "2024.01.01 00:00:00 Z");

  _t_QSTimeRec impossible = local;
  impossible.month = 0;
  EXPECT_EQ(codeOf([&] { hostQSExtra_DateSetTimeRec(back.get(), &impossible); }), kErrBadParameter);
  // Starts again from the good record so that the zone alone is wrong: 49 half hours are more than
  // a day.
  impossible = local;
  impossible.zone = 49;
  EXPECT_EQ(codeOf([&] { hostQSExtra_DateSetTimeRec(back.get(), &impossible); }), kErrBadParameter);
  EXPECT_EQ(hostQSExtra_DateCompare(back.get(), moment.get()), 0);
}

TEST(Dates, AreEmptyUntilSet) {
  // An empty date comes before even the year 0 and equals itself, but it has no time to give out
  // or to shift.
  const Date empty(hostQSExtra_DateNew()), oldest = date("D:0000Z");
  EXPECT_EQ(hostQSExtra_DateCompare(empty.get(), oldest.get()), -1);
  EXPECT_EQ(hostQSExtra_DateCompare(empty.get(), empty.get()), 0);
  EXPECT_EQ(stringOf(empty.get()), "none");
  EXPECT_EQ(codeOf([&] { hostQSExtra_DateGetUTCTime(empty.get()); }), kErrBadParameter);
  EXPECT_EQ(codeOf([&] { hostQSExtra_DateSetLocalTimeOffset(empty.get()); }), kErrBadParameter);
}

TEST(Dates, MoveByCalendarAndBySeconds) {
  struct Case {
    const char* from;
    HostCalendarSpan span;
    const char* later;
    const char* earlier;
  };
  // Months and years go first, and a day that the new month lacks becomes its last: January 31
  // gives February 29. Days and seconds follow. December 31 less a month is November 30, less a
  // day the 29th, and less -1 second 00:00:01. The largest spans must be refused without
  // overflowing on the way.
  const Case cases[] = {
      {"D:20240131120000+02'00'", {.months = 1}, "D:20240229120000+02'00'", "D:20231231120000+02'00'"},
      {"D:20240229Z", {.years = 1}, "D:20250228000000Z", "D:20230228000000Z"},
      {"D:20231231Z", {.months = 1, .days = 1, .seconds = -1}, "D:20240131235959Z", "D:20231129000001Z"},
      {"D:9999Z", {.years = 1}, nullptr, "D:99980101000000Z"},
      {"D:2024Z", {.years = 0x7FFFFFFF, .days = 0x7FFFFFFF}, nullptr, nullptr},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.from);
    const Date later = date(test.from), earlier = date(test.from);
    EXPECT_EQ(codeOf([&] { hostQSExtra_DateAddCalendarSpan(later.get(), &test.span); }),
              test.later ? 0 : kErrBadParameter);
    EXPECT_EQ(codeOf([&] { hostQSExtra_DateSubtractCalendarSpan(earlier.get(), &test.span); }),
              test.earlier ? 0 : kErrBadParameter);
    // from may be a short form such as D:9999Z, so it is brought into normal form before the
    // comparison.
    const std::string unchanged = stringOf(date(test.from).get());
    EXPECT_EQ(stringOf(later.get()), test.later ? test.later : unchanged);
    EXPECT_EQ(stringOf(earlier.get()), test.earlier ? test.earlier : unchanged);
  }

  const std::unique_ptr<_t_QSTimeSpanRec, void (*)(_t_QSTimeSpanRec*)> span(
      hostQSExtra_TimeSpanNew(), [](_t_QSTimeSpanRec* span) { hostQSExtra_TimeSpanDestroy(span); });
  const Date moved = date("D:2024Z");
  // The later date comes first. 2024 is a leap year, hence 366 days or 31622400 seconds, and
  // adding them leads exactly to 2025.
  hostQSExtra_DateDifference(date("D:2025Z").get(), moved.get(), span.get());
  EXPECT_EQ(hostQSExtra_TimeSpanGetInt32(span.get(), nullptr), 366 * 86400);
  hostQSExtra_DateAddTimeSpan(moved.get(), span.get());
  EXPECT_EQ(stringOf(moved.get()), "D:20250101000000Z");

  // The smallest 64-bit number has no positive counterpart, so a subtraction can't be done by
  // negating it and adding. As an i32 it is held at the lower limit, with the overflow reported.
  hostQSExtra_TimeSpanSetFromString(span.get(), "-9223372036854775808");
  HostBool overflow = 0;
  EXPECT_EQ(hostQSExtra_TimeSpanGetInt32(span.get(), &overflow), i32(0x80000000));
  EXPECT_TRUE(overflow);
  EXPECT_EQ(codeOf([&] { hostQSExtra_DateSubtractTimeSpan(moved.get(), span.get()); }), kErrBadParameter);
  EXPECT_EQ(codeOf([&] { hostQSExtra_TimeSpanSetFromString(span.get(), "12 "); }), kErrBadParameter);
  EXPECT_EQ(stringOf(moved.get()), "D:20250101000000Z");

  const HostCalendarSpan month{.months = 1}, days{.days = 30};
  EXPECT_EQ(hostQSExtra_CalendarSpanCompare(&month, &days, nullptr), 1);
}
