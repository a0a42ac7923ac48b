// Dates and time spans: instants in whole seconds, each date with an offset from UTC of its own.
#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <limits>
#include <optional>
#include <string_view>

#include "host/api/extra.h"
#include "host/core/memory.h"
#include "host/core/provide.h"

// The instant alone says when the date is; the offset only decides which clock time is shown. A
// new or cleared date is unset, and most functions refuse it.
struct _t_QSDateRec {
  bool isSet = false;
  i64 instant = 0;  // seconds since 1970 UTC
  i32 offset = 0;   // seconds east of UTC
};

struct _t_QSTimeSpanRec {
  i64 seconds = 0;
};

namespace host {
namespace {

using std::chrono::day;
using std::chrono::month;
using std::chrono::sys_days;
using std::chrono::year;
using std::chrono::year_month_day;

constexpr i64 kMinute = 60, kHalfHour = 1800, kHour = 3600, kDay = 86400;
constexpr i8 kPdfDate = 1, kDateForPeople = 2;

[[noreturn]] void fail(const char* why) { throw HostError{kErrBadParameter, why}; }

const _t_QSDateRec& mustBeSet(const _t_QSDateRec* date) {
  if (!date->isSet) fail("empty date");
  return *date;
}

// Gives the nearest value that the narrower type can hold. The comparison is made in 64 bits,
// before anything is cut off.
template <class Number>
Number saturated(i64 value) {
  using Limits = std::numeric_limits<Number>;
  return value < Limits::min() ? Limits::min() : value > Limits::max() ? Limits::max() : Number(value);
}

i64 sum(i64 a, i64 b) {
  i64 result = 0;
  if (!__builtin_add_overflow(a, b, &result)) return result;
  // A sum overflows only when both numbers have the same sign, so the sign of one tells which
  // limit was passed.
  return b < 0 ? std::numeric_limits<i64>::min() : std::numeric_limits<i64>::max();
}

i64 difference(i64 a, i64 b) {
  i64 result = 0;
  if (!__builtin_sub_overflow(a, b, &result)) return result;
  // Taking away a positive number can only overflow downwards, and a negative one only upwards.
  return b > 0 ? std::numeric_limits<i64>::min() : std::numeric_limits<i64>::max();
}

template <class Value>
i32 order(const Value& a, const Value& b) {
  // Gives 1, 0 or -1: for 5 and 3 it is 1 - 0 = 1.
  return (b < a) - (a < b);
}

// --- calendar

// Seconds from 1970 to midnight of a date, for any year: the calendar repeats itself every 400 years.
i64 secondsTo(i64 ofYear, unsigned ofMonth, unsigned ofDay) {
  // 400 years have 400 * 365 + 97 leap days = 146,097 days.
  constexpr i64 kCycle = 400, kDaysOfCycle = 146097;
  // The remainder is made positive for years before 0: -1 gives 399.
  const i64 inCycle = (ofYear % kCycle + kCycle) % kCycle;
  const sys_days days = year(int(inCycle)) / month(ofMonth) / day(ofDay);
  // Adds the whole cycles left out above. Year 10000 is year 0 plus 25 cycles; year -1 is year 399
  // less one cycle.
  return (days.time_since_epoch().count() + (ofYear - inCycle) / kCycle * kDaysOfCycle) * kDay;
}

// The clock time at an instant, by a clock this many seconds east of UTC. Raises outside the years 0 to 9999.
_t_QSTimeRec clockTime(i64 instant, i64 offset) {
  static const i64 first = secondsTo(0, 1, 1), end = secondsTo(10000, 1, 1);
  // A rough test before the addition, so that an extreme instant can't overflow. The day of slack
  // is there because an offset may be as much as a day; the exact test follows on the local time.
  if (instant < first - kDay || instant >= end + kDay) fail("date out of range");
  const i64 local = instant + offset;
  if (local < first || local >= end) fail("date out of range");
  // Keeps the second of the day positive before 1970: -1 gives 86399, and the division below then
  // gives day -1, so the clock shows 23:59:59 on 31 December 1969.
  const i64 second = (local % kDay + kDay) % kDay;
  const sys_days days{std::chrono::days((local - second) / kDay)};
  const year_month_day date = days;
  // The weekday counts from 0 for Sunday. The zone is cut to half hours towards zero: 20,700
  // seconds, or 5:45, give 11.
  return {.year = i16(int(date.year())),
          .month = i16(unsigned(date.month())),
          .day = i16(unsigned(date.day())),
          .hour = i16(second / kHour),
          .minute = i16(second % kHour / kMinute),
          .second = i16(second % kMinute),
          .weekday = i16(std::chrono::weekday(days).c_encoding()),
          .zone = i16(offset / kHalfHour)};
}

// The seconds of a clock that shows this time, as if it showed UTC; raises when there is no such time.
i64 clockSeconds(const _t_QSTimeRec& time) {
  const year_month_day date = year(time.year) / month(unsigned(time.month)) / day(unsigned(time.day));
  const auto within = [](int value, int limit) { return value >= 0 && value < limit; };
  // The ranges are tested as well as the date, because the calendar types hold only small numbers
  // and might turn a month like 257 into a good one. Month 0, day 0 and days such as 30 February
  // fall to date.ok(). A leap second, 60, is refused.
  if (!within(time.year, 10000) || !within(time.month, 13) || !within(time.day, 32) || !date.ok() ||
      !within(time.hour, 24) || !within(time.minute, 60) || !within(time.second, 60))
    fail("impossible date");
  return secondsTo(time.year, unsigned(time.month), unsigned(time.day)) + time.hour * kHour +
         time.minute * kMinute + time.second;
}

void set(_t_QSDateRec* date, i64 instant, i64 offset) {
  if (offset < -kDay || offset > kDay) fail("date offset");
  // Called only for its test: a date that its own clock couldn't show raises here, before anything
  // is stored, so the old date survives a failure.
  clockTime(instant, offset);
  *date = {true, instant, i32(offset)};
}

// --- the machine's zone

i64 machineOffset(i64 instant) {
  // The offset belongs to this instant, so summer time counts when it was in force then.
  const time_t time = instant;
  tm local = {};
  // localtime_r need not look at the time zone setting by itself.
  tzset();
  if (!localtime_r(&time, &local)) fail("date out of range");
  return local.tm_gmtoff;
}

// The instant at which the machine's clocks show this time. One that they skip is taken as the library takes
// it, an hour earlier or later.
i64 machineInstant(const _t_QSTimeRec& time) {
  tm local = {};
  // The library counts years from 1900 and months from 0.
  local.tm_year = time.year - 1900;
  local.tm_mon = time.month - 1;
  local.tm_mday = time.day;
  local.tm_hour = time.hour;
  local.tm_min = time.minute;
  local.tm_sec = time.second;
  // Leaves it to the library to find out whether summer time is in force.
  local.tm_isdst = -1;
  local.tm_wday = -1;  // stays when the call fails; its answer -1 is a good instant too
  const time_t instant = mktime(&local);
  if (local.tm_wday == -1) fail("date out of range");
  return instant;
}

// --- date strings

class DateString {
 public:
  explicit DateString(std::string_view text) : rest_(text) {}

  // Takes the character only if it comes next; otherwise the text stays as it is.
  bool take(char wanted) {
    if (!rest_.starts_with(wanted)) return false;
    rest_.remove_prefix(1);
    return true;
  }
  bool atDigit() const { return !rest_.empty() && rest_.front() >= '0' && rest_.front() <= '9'; }
  // Wants exactly this many digits and raises when one is missing. Four digits, the most asked for
  // here, still fit an i16.
  i16 number(int digits) {
    int value = 0;
    for (; digits > 0; --digits) {
      if (!atDigit()) fail("date string");
      value = value * 10 + (rest_.front() - '0');
      rest_.remove_prefix(1);
    }
    return i16(value);
  }
  bool atEnd() const { return rest_.empty(); }

 private:
  std::string_view rest_;
};

_t_QSTimeRec readClockTime(DateString& text) {
  // Parts that the string leaves out keep these values, so "2024" means midnight on 1 January
  // 2024.
  _t_QSTimeRec time{.month = 1, .day = 1};
  time.year = text.number(4);
  for (i16* part : {&time.month, &time.day, &time.hour, &time.minute, &time.second}) {
    // The string may end after any part, but a part that is begun needs both digits.
    if (!text.atDigit()) break;
    *part = text.number(2);
  }
  return time;
}

// Seconds east of UTC; none when the string names no zone.
std::optional<i64> readZone(DateString& text) {
  if (text.atEnd()) return std::nullopt;
  // Nothing behind the Z is read, so "Z00'00'" means UTC too.
  if (text.take('Z')) return 0;
  const bool isWest = text.take('-');
  if (!isWest && !text.take('+')) fail("date string");
  // Up to 99 hours pass here; set refuses more than a day.
  i64 offset = text.number(2) * kHour;
  // The apostrophes are optional, as are the minutes: "+0530", "+05'30" and "+05'30'" all give
  // 19,800.
  text.take('\'');
  if (text.atDigit()) {
    const i16 minutes = text.number(2);
    if (minutes >= 60) fail("date string");
    offset += minutes * kMinute;
    text.take('\'');
  }
  if (!text.atEnd()) fail("date string");
  return isWest ? -offset : offset;
}

// --- dates

_t_QSDateRec* newDate() { return new _t_QSDateRec; }
_t_QSDateRec* dupDate(const _t_QSDateRec* date) { return date ? new _t_QSDateRec(*date) : nullptr; }
void destroyDate(_t_QSDateRec* date) { delete date; }
void clear(_t_QSDateRec* date) { *date = {}; }
void copyDate(_t_QSDateRec* to, const _t_QSDateRec* from) { *to = *from; }

void setTimeRec(_t_QSDateRec* date, const _t_QSTimeRec* time) {
  // The record counts its zone in half hours: 12:00 with zone 2 lies 3,600 seconds east and is
  // 11:00 UTC.
  const i64 offset = time->zone * kHalfHour;
  set(date, clockSeconds(*time) - offset, offset);
}

void setFromString(_t_QSDateRec* date, const char* string, i8 format) {
  if (!string || format != kPdfDate) fail("date string");
  std::string_view characters = string;
  if (characters.starts_with("D:")) characters.remove_prefix(2);
  DateString text(characters);
  const _t_QSTimeRec time = readClockTime(text);
  // Needed even when no zone follows: mktime would quietly turn 31 February into a day in March,
  // whereas this raises.
  const i64 clock = clockSeconds(time);
  // A zone in the string wins over the machine's: 12:00 with "+01'00'" becomes the instant 11:00
  // UTC.
  if (const std::optional<i64> zone = readZone(text)) return set(date, clock - *zone, *zone);
  const i64 instant = machineInstant(time);
  set(date, instant, machineOffset(instant));
}

void setToCurrentLocalTime(_t_QSDateRec* date) {
  const i64 now = std::time(nullptr);
  set(date, now, machineOffset(now));
}
void setToCurrentUTCTime(_t_QSDateRec* date) { set(date, std::time(nullptr), 0); }
void setLocalTimeOffset(_t_QSDateRec* date) {
  // The instant stays and only the offset changes, so the date still compares as equal to what it
  // was.
  const i64 instant = mustBeSet(date).instant;
  set(date, instant, machineOffset(instant));
}

// The record counts the zone in half hours; what is more is cut, and the clock time moves with it.
_t_QSTimeRec getLocalTime(const _t_QSDateRec* date) {
  const _t_QSDateRec& from = mustBeSet(date);
  // At 5:45 east, 12:00 is given as 11:45 with a zone of 5:30, which is the same instant.
  return clockTime(from.instant, from.offset / kHalfHour * kHalfHour);
}
_t_QSTimeRec getUTCTime(const _t_QSDateRec* date) { return clockTime(mustBeSet(date).instant, 0); }

char* getTimeString(const _t_QSDateRec* date, i8 format) {
  // An unset date or an unknown format gives null here, where the other readers raise.
  if (!date || !date->isSet || (format != kPdfDate && format != kDateForPeople)) return nullptr;
  const bool isPdf = format == kPdfDate;
  // Old zones have seconds, which the string has no room for.
  const i64 offset = date->offset / kMinute * kMinute;
  const _t_QSTimeRec time = clockTime(date->instant, offset);
  char text[64];
  // At most 20 characters come from this call and 7 from the zone, so the buffer has room.
  size_t length = size_t(std::snprintf(
      text, sizeof text, isPdf ? "D:%04d%02d%02d%02d%02d%02d" : "%04d.%02d.%02d %02d:%02d:%02d ", time.year,
      time.month, time.day, time.hour, time.minute, time.second));
  if (offset == 0) {
    text[length++] = 'Z';
  } else {
    // The sign is printed on its own, so hours and minutes come from the absolute value: -19,800
    // seconds are 330 minutes and give "-05'30'".
    const int minutes = int(std::abs(offset) / kMinute);
    length += size_t(std::snprintf(text + length, sizeof text - length, "%c%02d'%02d'",
                                   offset < 0 ? '-' : '+', minutes / 60, minutes % 60));
  }
  return newBlock({text, length});
}

i32 compareDates(const _t_QSDateRec* a, const _t_QSDateRec* b) {
  // An unset date comes before each set one, and two unset dates are equal.
  if (!a->isSet || !b->isSet) return order(a->isSet, b->isSet);
  return order(a->instant, b->instant);
}

void dateDifference(const _t_QSDateRec* a, const _t_QSDateRec* b, _t_QSTimeSpanRec* out) {
  // Can't overflow, since set lets in only instants that lie near the years 0 to 9999.
  out->seconds = mustBeSet(a).instant - mustBeSet(b).instant;
}
void addTimeSpan(_t_QSDateRec* date, const _t_QSTimeSpanRec* span) {
  // A sum that is too large stops at the limit of i64, which set then refuses, so the date never
  // wraps around.
  const _t_QSDateRec& from = mustBeSet(date);
  set(date, sum(from.instant, span->seconds), from.offset);
}
void subtractTimeSpan(_t_QSDateRec* date, const _t_QSTimeSpanRec* span) {
  const _t_QSDateRec& from = mustBeSet(date);
  set(date, difference(from.instant, span->seconds), from.offset);
}

// The instant that lies the span, taken `times` times, after the date.
i64 moved(const _t_QSDateRec& date, const HostCalendarSpan& span, i64 times) {
  const _t_QSTimeRec clock = clockTime(date.instant, date.offset);
  // Counts months from year 0, so that years and months carry over by themselves: January 2024 is
  // 2024 * 12 + 0 = 24,288.
  const i64 months = clock.year * 12 + clock.month - 1 + (i64(span.years) * 12 + span.months) * times;
  // Made positive like the year in secondsTo, for spans that lead before year 0.
  const i64 inYear = (months % 12 + 12) % 12;
  const i64 toYear = (months - inYear) / 12;
  const i64 first = secondsTo(toYear, unsigned(inYear) + 1, 1);
  const i64 next = inYear == 11 ? secondsTo(toYear + 1, 1, 1) : secondsTo(toYear, unsigned(inYear) + 2, 1);
  // A day that the new month doesn't have becomes its last: 31 January 2024 plus one month has
  // min(31, 29) - 1 = 28 days after the first, which is 29 February.
  const i64 inMonth = std::min<i64>(clock.day, (next - first) / kDay) - 1;
  const i64 inDay = clock.hour * kHour + clock.minute * kMinute + clock.second;
  // Days and smaller units are plain seconds, added after the day has been fitted to the month.
  const i64 rest = span.days * kDay + span.hours * kHour + span.minutes * kMinute + span.seconds;
  return first + inMonth * kDay + inDay - date.offset + rest * times;
}
void addCalendarSpan(_t_QSDateRec* date, const HostCalendarSpan* span) {
  set(date, moved(mustBeSet(date), *span, 1), date->offset);
}
// Doesn't always undo an addition: 31 January 2024 plus a month is 29 February, and less a month
// that is 29 January.
void subtractCalendarSpan(_t_QSDateRec* date, const HostCalendarSpan* span) {
  set(date, moved(mustBeSet(date), *span, -1), date->offset);
}

// --- time spans

_t_QSTimeSpanRec* newSpan() { return new _t_QSTimeSpanRec; }
_t_QSTimeSpanRec* dupSpan(const _t_QSTimeSpanRec* span) {
  return span ? new _t_QSTimeSpanRec(*span) : nullptr;
}
void destroySpan(_t_QSTimeSpanRec* span) { delete span; }
void copySpan(_t_QSTimeSpanRec* to, const _t_QSTimeSpanRec* from) { *to = *from; }
void setInt32(_t_QSTimeSpanRec* span, i32 value) { span->seconds = value; }
// The high half goes through u32 so that its sign doesn't spread: -1 and 0xFFFFFFFF give -1.
void setInt64(_t_QSTimeSpanRec* span, i32 high, u32 low) { span->seconds = i64(u64(u32(high)) << 32 | low); }

void setSpanFromString(_t_QSTimeSpanRec* span, const char* string) {
  std::string_view text = string ? string : "";
  // from_chars knows a minus but no plus, so one plus is dropped here. "+-5" keeps its plus and is
  // refused.
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  i64 seconds = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), seconds);
  // The whole text must be a number that fits 64 bits; otherwise the span keeps its old value.
  if (error != std::errc() || end != text.data() + text.size()) fail("time span string");
  span->seconds = seconds;
}

i32 getInt32(const _t_QSTimeSpanRec* span, HostBool* overflow) {
  const i32 value = saturated<i32>(span->seconds);
  // Set when the value had to be cut: 3,000,000,000 comes back as 2,147,483,647 with overflow 1.
  if (overflow) *overflow = value != span->seconds;
  return value;
}

void addSpans(const _t_QSTimeSpanRec* a, const _t_QSTimeSpanRec* b, _t_QSTimeSpanRec* out) {
  // Stops at the limits of i64 rather than wrapping, as does the difference below.
  out->seconds = sum(a->seconds, b->seconds);
}
void diffSpans(const _t_QSTimeSpanRec* a, const _t_QSTimeSpanRec* b, _t_QSTimeSpanRec* out) {
  out->seconds = difference(a->seconds, b->seconds);
}
i32 compareSpans(const _t_QSTimeSpanRec* a, const _t_QSTimeSpanRec* b) {
  return order(a->seconds, b->seconds);
}

HostCalendarSpan combined(const HostCalendarSpan& a, const HostCalendarSpan& b, i64 sign) {
  // Each part is worked out alone in 64 bits and nothing carries over: 50 and 20 minutes give 70
  // minutes, not an hour and 10.
  const auto part = [&](i32 HostCalendarSpan::*member) {
    return saturated<i32>(a.*member + sign * b.*member);
  };
  using Span = HostCalendarSpan;
  return {part(&Span::years), part(&Span::months),  part(&Span::days),
          part(&Span::hours), part(&Span::minutes), part(&Span::seconds)};
}
// The date has no influence, because the parts are added without turning months into days.
void addCalendarSpans(const HostCalendarSpan* a, const HostCalendarSpan* b, const _t_QSDateRec*,
                      HostCalendarSpan* out) {
  *out = combined(*a, *b, 1);
}
void diffCalendarSpans(const HostCalendarSpan* a, const HostCalendarSpan* b, const _t_QSDateRec*,
                       HostCalendarSpan* out) {
  *out = combined(*a, *b, -1);
}
i32 compareCalendarSpans(const HostCalendarSpan* a, const HostCalendarSpan* b, const _t_QSDateRec* base) {
  // Months have no fixed length, so both spans are laid from one date and the ends compared;
  // without a base that is 1 January 1970 UTC. One month is longer than 30 days from there, but
  // shorter from 1 February 2023.
  const _t_QSDateRec from = base ? mustBeSet(base) : _t_QSDateRec{true};
  return order(moved(from, *a, 1), moved(from, *b, 1));
}

const Provided provided{
    {hostQSExtra_DateNew, newDate},
    {hostQSExtra_DateDup, dupDate},
    {hostQSExtra_DateDestroy, destroyDate},
    {hostQSExtra_DateClear, clear},
    {hostQSExtra_DateCopy, copyDate},
    {hostQSExtra_DateSetTimeRec, setTimeRec},
    {hostQSExtra_DateSetFromString, setFromString},
    {hostQSExtra_DateSetToCurrentLocalTime, setToCurrentLocalTime},
    {hostQSExtra_DateSetToCurrentUTCTime, setToCurrentUTCTime},
    {hostQSExtra_DateSetLocalTimeOffset, setLocalTimeOffset},
    {hostQSExtra_DateGetLocalTime, getLocalTime},
    {hostQSExtra_DateGetUTCTime, getUTCTime},
    {hostQSExtra_DateGetTimeString, getTimeString},
    {hostQSExtra_DateCompare, compareDates},
    {hostQSExtra_DateDifference, dateDifference},
    {hostQSExtra_DateAddTimeSpan, addTimeSpan},
    {hostQSExtra_DateSubtractTimeSpan, subtractTimeSpan},
    {hostQSExtra_DateAddCalendarSpan, addCalendarSpan},
    {hostQSExtra_DateSubtractCalendarSpan, subtractCalendarSpan},
    {hostQSExtra_TimeSpanNew, newSpan},
    {hostQSExtra_TimeSpanDup, dupSpan},
    {hostQSExtra_TimeSpanDestroy, destroySpan},
    {hostQSExtra_TimeSpanCopy, copySpan},
    {hostQSExtra_TimeSpanSetInt32, setInt32},
    {hostQSExtra_TimeSpanSetInt64, setInt64},
    {hostQSExtra_TimeSpanSetFromString, setSpanFromString},
    {hostQSExtra_TimeSpanGetInt32, getInt32},
    {hostQSExtra_TimeSpanAdd, addSpans},
    {hostQSExtra_TimeSpanDiff, diffSpans},
    {hostQSExtra_TimeSpanCompare, compareSpans},
    {hostQSExtra_CalendarSpanAdd, addCalendarSpans},
    {hostQSExtra_CalendarSpanDiff, diffCalendarSpans},
    {hostQSExtra_CalendarSpanCompare, compareCalendarSpans},
};

}  // namespace
}  // namespace host
