/*
 * Checks how PDF date strings turn into time records and dates and how these are written again. A
 * record's zone counts half-hours, so -11 means -05'30'. The local zone comes from TZ, which a
 * test sets before it depends on it, and the current time is fixed by replacing time(). Together
 * they decide which zone a string without one gets, and when a written date may leave its zone
 * out. The last tests cover date arithmetic and comparison.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>
#include <string>
#include <tuple>

#include "host/api/pdmodel.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/foundation/geometry/text_selection.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/time/host_date.h"
#include "plugin/foundation/time/time_record.h"

using namespace std::string_literals;

namespace {

constexpr time_t kJanuary = 1705320000;  // 15 January 2024, 12:00 UTC
constexpr time_t kJuly = 1720180800;     // 5 July 2024, 12:00 UTC

// A tuple gives the record a comparison and a readable failure message in one step.
auto fields(const _t_QSTimeRec& t) {
  return std::tuple(t.year, t.month, t.day, t.hour, t.minute, t.second, t.millisecond, t.weekday, t.zone);
}

std::string written(const _t_QSTimeRec& record, i16 format) {
  const HostBlock<char> string = miTimeRecToString(&record, format);
  return string ? string.get() : "none";
}

// The same string is template and result, so miTimePrintf must be done with a part of the pattern
// before it overwrites it.
std::string printed(const _t_QSTimeRec& record, const std::string& pattern) {
  const CEStr text = EStrNewImpl(pattern.c_str(), kESPDFText);
  miTimePrintf(text, &record, text);
  return std::string(EStrGetContent(text));
}

}  // namespace

// In place of the C library's, so that it stays January in this program.
extern "C" __attribute__((visibility("default"))) time_t time(time_t* out) noexcept {
  if (out) *out = kJanuary;
  return kJanuary;
}

TEST(PDFDates, AreReadAsFarAsTheyGo) {
  // Marks rows that end up with the local zone. 99 half-hours is no real offset, so it can't be
  // mistaken for one that was read.
  constexpr i16 kLocal = 99;
  // A refused string still leaves what was read before the fault, such as day 32 or hour 25.
  // Missing months and days become 1. Zone minutes count only with both digits, so -05'3 is -10,
  // and an hour without its apostrophe, as in +05, leaves the local zone.
  const struct {
    const char* string;
    bool isDate;
    _t_QSTimeRec read;
  } cases[] = {
      {"D:2024", true, {2024, 1, 1}},
      {"D:202", false, {0, 1, 1}},
      {"D:20240105", true, {2024, 1, 5, 0, 0, 0, 0, 4}},
      {"D:20240132", false, {2024, 1, 32}},
      {"D:20241301", false, {2024, 13, 1}},
      {"D:2024010112", true, {2024, 1, 1, 12}},
      {"D:20240101250000", false, {2024, 1, 1, 25}},
      {"D:20240101236000", false, {2024, 1, 1, 23, 60}},
      {"D:20240101120000", true, {2024, 1, 1, 12, 0, 0, 0, 0, kLocal}},
      {"d:20240101120000", true, {2024, 1, 1, 12, 0, 0, 0, 0, kLocal}},
      {"20240701120000", true, {2024, 7, 1, 12, 0, 0, 0, 0, kLocal}},
      {"D:20240101120000Z", true, {2024, 1, 1, 12}},
      {"D:20240101120000Z00'00'", true, {2024, 1, 1, 12}},
      {"D:20240101120000-05'30'", true, {2024, 1, 1, 12, 0, 0, 0, 0, -11}},
      {"D:20240101120000-05'30", true, {2024, 1, 1, 12, 0, 0, 0, 0, -11}},
      {"D:20240101120000-05'", true, {2024, 1, 1, 12, 0, 0, 0, 0, -10}},
      {"D:20240101120000-05'3", true, {2024, 1, 1, 12, 0, 0, 0, 0, -10}},
      {"D:20240101120000+05", true, {2024, 1, 1, 12, 0, 0, 0, 0, kLocal}},
      {"D:20240101120000+0530", false, {2024, 1, 1, 12, 0, 0, 0, 0, 10}},
      {"D:20240101120000+25'00'", false, {2024, 1, 1, 12, 0, 0, 0, 0, 50}},
      {"D:20240101120000*05'00'", false, {2024, 1, 1, 12, 0, 0, 0, 0, kLocal}},
      {"", false, {0, 1, 1}},
  };
  for (const auto& [zone, halfHours] : {std::pair{"America/New_York", -10}, {"Asia/Kolkata", 11}}) {
    setenv("TZ", zone, 1);
    // The offset is in minutes: -10 half-hours are -300.
    EXPECT_EQ(miTimeGMTOffset(), halfHours * 30);
    for (const auto& each : cases) {
      // The record starts with a wrong year and zone, so a field the reader fails to set shows up
      // in the comparison.
      _t_QSTimeRec expected = each.read, read{.year = 1, .zone = 7};
      if (expected.zone == kLocal) expected.zone = static_cast<i16>(halfHours);
      EXPECT_EQ(miTimeStringToTimeRec(each.string, &read), each.isDate) << each.string;
      EXPECT_EQ(fields(read), fields(expected)) << each.string << " in " << zone;
    }
  }
}

TEST(PDFDates, OfJulyKeepTheirHourInJanuary) {
  // Subtracting this date, at zone 0, gives seconds since 1970, which can be compared with a
  // time_t.
  const _t_QSTimeRec epoch{1970, 1, 1};
  // Noon UTC is 08:00 in New York in July and 07:00 in January. The zone must be the one in force
  // on the date itself, although the current time lies in January. Kolkata has no summer time and
  // shows 17:30 for both.
  const struct {
    const char *zone, *july, *january;
  } cases[] = {
      {"America/New_York", "D:20240705080000-04'00'", "D:20240115070000-05'00'"},
      {"Asia/Kolkata", "D:20240705173000+05'30'", "D:20240115173000+05'30'"},
  };
  for (const auto& each : cases) {
    setenv("TZ", each.zone, 1);
    _t_QSTimeRec july, january;
    miTimeGetTime(&july, kJuly);
    miTimeGetTime(&january, kJanuary);
    // A Friday is 5 here, whereas the string reader above gives 4 for Friday, 5 January 2024.
    EXPECT_EQ(july.weekday, 5);
    EXPECT_EQ(written(july, kPDFDateWithZone), each.july);
    EXPECT_EQ(written(january, kPDFDateWithZone), each.january);

    // And back: the string without a zone, where that is today's, means the same moment.
    for (const auto& [record, seconds] : {std::pair{july, kJuly}, {january, kJanuary}}) {
      // New York's July differs from today's zone, -8 against -10 half-hours, so kPDFDate writes
      // it out. Only a date in today's zone goes without, and the reader then fills in that same
      // zone.
      _t_QSTimeRec read;
      ASSERT_TRUE(miTimeStringToTimeRec(written(record, kPDFDate).c_str(), &read));
      EXPECT_EQ((CQSDate(&read) - CQSDate(&epoch)).GetInt32Value(nullptr), seconds);
    }
  }
}

TEST(PDFDates, NameTheirZoneWhereItIsNotTheLocalOne) {
  setenv("TZ", "Europe/Berlin", 1);
  hostTest_Replace(hostPDModel_GetHostEncoding, [] { return kPlatformEncoding; });
  // The answer shows just the hour, which is enough to tell whether the record was moved to local
  // time. Year 0 gets no string at all.
  hostTest_Replace(hostQuenView_TimeRecToLocaleString, [](const _t_QSTimeRec* time) -> char* {
    return time->year ? miCopyStrImpl(("at " + std::to_string(time->hour)).c_str()) : nullptr;
  });
  // Berlin is at 2 half-hours in January, so the first row leaves its zone out, though the blank
  // before it stays. For the local form the time is moved: 14:07 at -05'30' is 19:37 UTC and 20:37
  // in Berlin.
  const struct {
    i16 zone;
    const char *pdf, *withZone, *plain, *shown, *shownLocally;
  } cases[] = {
      {2, "D:20240305140709", "D:20240305140709+01'00'", "2024.03.05 14:07:09 ", "at 14 ", "at 14"},
      {0, "D:20240305140709Z", "D:20240305140709Z", "2024.03.05 14:07:09 Z", "at 14 Z", "at 15"},
      {-11, "D:20240305140709-05'30'", "D:20240305140709-05'30'", "2024.03.05 14:07:09 -05'30'",
       "at 14 -05'30'", "at 20"},
  };
  for (const auto& each : cases) {
    const _t_QSTimeRec record{2024, 3, 5, 14, 7, 9, 0, 0, each.zone};
    EXPECT_EQ(written(record, kPDFDate), each.pdf);
    EXPECT_EQ(written(record, kPlainDate), each.plain);
    EXPECT_EQ(written(record, kLocaleDate), each.shown);
    EXPECT_EQ(written(record, kLocalLocaleDate), each.shownLocally);
    // A format of -1 gives the PDF form that names its zone even where it's the local one.
    EXPECT_EQ(written(record, -1), each.withZone);
  }
  const _t_QSTimeRec none{};
  // The host has no string for year 0, and that null comes through. The plain form is written
  // without the host and shows the zeros.
  EXPECT_EQ(EStrNewFromTimeRec(&none, kLocaleDate), nullptr);
  EXPECT_EQ(EStrGetContent(EStrNewFromTimeRec(&none, kPlainDate)), "0000.00.00 00:00:00 Z");
}

TEST(PDFDates, FillTemplates) {
  setenv("TZ", "Europe/Berlin", 1);
  const _t_QSTimeRec record{2024, 3, 5, 14, 7, 9, 0, 0, -11};
  // A single M or s is padded with a blank, d and m are not. A backslash keeps the next character
  // as it is, and one at the very end vanishes. Zz and ZZ write the zone once, but zz twice.
  const std::pair<const char*, const char*> cases[] = {
      {"d $$$ yyyy HH:MM:ss z", "5 $$$ 2024 14:07:09 -0530"},
      {"yy m mm dd hh t tt H M s", "24 3 03 05 02 p pm 14  7  9"},
      {"yyy MMM tttt|", "|"},
      {R"(\y\\ y\)", R"(y\ )"},
      {"Zz|ZZ|zz", "-05'30'|-05'30'|-0530-0530"},
      {"", ""},
  };
  // One row takes its expected text from here instead of the table. Runs such as yyy, MMM and tttt
  // write nothing, so two blanks and the bar remain.
  for (const auto& [pattern, text] : cases)
    EXPECT_EQ(printed(record, pattern), pattern == "yyy MMM tttt|"s ? "  |" : text);
  // Midnight is 0 and not 12 on the twelve-hour clock, while noon stays 12.
  for (const auto& [hour, text] : {std::pair<i16, const char*>{0, "0 a"}, {12, "12 p"}, {13, "1 p"}})
    EXPECT_EQ(printed({.hour = hour}, "h t"), text);
  // A wide template stays wide and keeps its other characters. The expected literal is split
  // because \0 followed by a digit would be read as one octal escape.
  EXPECT_EQ(printed(record, "\xFE\xFF\x67\x71\0d\0d\0\0"s),
            "\xFE\xFF\x67\x71\0"
            "0\0"
            "5"s);
}

TEST(HostDates, ReadAndWriteDays) {
  hostTest_Replace(hostQuenView_GetUIEncoding, [] { return kPlatformEncoding; });
  CQSDate date;
  EXPECT_EQ(date.GetPartialTimeString(), nullptr);
  CQSText text;
  // Only the full form with slashes and an existing day is accepted. The first row sets the date,
  // and every refused one after it must leave that date alone, so the row order matters.
  for (const auto& [day, isDay] : {std::pair{"2024/03/05", true},
                                   {"2024-03-05", false},
                                   {"2024/3/05", false},
                                   {"2024/03/06 ", false},
                                   {"2024/02/30", false},
                                   {"", false}}) {
    text.set(day);
    EXPECT_EQ(date.SetUsingPartialTimeString(text), isDay) << day;
    EXPECT_STREQ(date.GetPartialTimeString().get(), "2024/03/05");
  }
  date.Set("D:20240305140709+01'00'", 1);
  EXPECT_STREQ(date.GetTimeString(2).get(), "2024.03.05 14:07:09 +01'00'");
}

TEST(HostDates, AreValues) {
  CQSDate date;
  date.Set("D:20240131Z", 1);
  CQSCalendarTimeSpan month;
  month.SetMonth(1);
  // February has no 31st, so the sum falls on its last day, the 29th in 2024. That is 29 days
  // after 31 January, as the difference below confirms.
  const CQSDate later = date + month;
  EXPECT_STREQ(later.GetPartialTimeString().get(), "2024/02/29");
  EXPECT_TRUE(date < later && later >= date && !(date == later));
  EXPECT_TRUE(later - date == CQSTimeSpan(29 * 86400));
  const CQSDate& same = date;
  date = same;
  // A day less one second, 86399 seconds, stays within 31 January and ends at 23:59:59.
  date += CQSTimeSpan("86400") - CQSTimeSpan(0, 1);
  EXPECT_STREQ(date.GetTimeString(1).get(), "D:20240131235959Z");
  // A host answer of -2 doesn't count as earlier: < is false while <= holds. Testing for any
  // negative number would change that.
  hostTest_Replace(hostQSExtra_DateCompare,
                   [](const _t_QSDateRec*, const _t_QSDateRec*) -> i32 { return -2; });
  EXPECT_TRUE(!(date < later) && date <= later);
}
