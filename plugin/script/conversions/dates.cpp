/*
 * Makes a Date by evaluating a `new Date("…")` text built from the host's record, and reads one
 * back through its getters. Both ways run inside a script event of their own. The text has no
 * milliseconds, so a separate call sets them. Records count zones in half hours, so on the way
 * back the clock is moved by what the script's zone has beyond them.
 */
#include "plugin/script/conversions/dates.h"

#include <string>
#include <string_view>

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/time/host_date.h"
#include "plugin/foundation/time/time_record.h"
#include "plugin/script/engine/script_event.h"

namespace {

constexpr const char* kMonths[] = {"January", "February", "March",     "April",   "May",      "June",
                                   "July",    "August",   "September", "October", "November", "December"};
// The unit of a record's zone: +0100 is 60 minutes and is stored as 2.
constexpr int kZoneMinutes = 30;

bool isDate(const _t_QSTimeRec* record) {
  return guard(
      [&] {
        // The date is thrown away; what counts is whether setting it raises.
        CQSDate().Set(record);
        return true;
      },
      fail(false));
}

std::string printed(const _t_QSTimeRec* record, const char* pattern) {
  const CEStr out = EStrNewImpl(nullptr, kESPDFDoc);
  miTimePrintf(out, record, EStrNewImpl(pattern, kESPDFDoc));
  return std::string(EStrGetContent(out));
}

// As the constructor of Date reads it: 5 March 2004 13:45:10 +0100. The zone always stands there, since the
// clocks may have changed between that day and today.
std::string dateText(const _t_QSTimeRec* record) {
  std::string zone = printed(record, "z");
  // A "Z" is written out, so that the text ends in "13:45:10 GMT".
  if (zone == "Z") zone = "GMT";
  // The month's name comes from the table, not from the printer: month 3 takes kMonths[2],
  // "March". The index needs 1 to 12, so the record has to pass isDate first.
  return printed(record, "d ") + kMonths[record->month - 1] + printed(record, " yyyy HH:MM:ss ") + zone;
}

// Puts the clock back by what a zone has beyond half hours, as the host does.
void turnBack(_t_QSTimeRec* record, i64 minutes) {
  CQSDate date(record);
  date -= CQSTimeSpan(static_cast<i32>(minutes * 60));
  // The whole record is replaced in the next step, so the milliseconds are set aside and put back.
  const i16 millisecond = record->millisecond;
  *record = date.GetLocalTime();
  record->millisecond = millisecond;
}

}  // namespace

void JVValSetTime(_s_JVValRec* value, const _t_QSTimeRec* record) {
  // Set first, so that a bad date or a failed evaluation leaves null behind.
  hostJV_ValSetNull(value);
  if (!isDate(record)) return;

  _s_JVContextRec* const context = hostJV_ValGetContext(value);
  // Scripts of documents may have replaced what is called here.
  const ScriptEvent event(context, "Internal");
  // A value apart from the caller's, which stays null until the date is complete.
  _s_JVValRec* const date = hostJV_ValCreate(context, 1);
  const std::string text = "new Date(\"" + dateText(record) + "\")";
  if (!hostJV_EvaluateText(nullptr, text.c_str(), newScriptEvent(context, "Internal"), date, 1, 0)) return;
  if (record->millisecond) {
    _s_JVValRec* arguments[] = {hostJV_ValCreateInt32(context, 1, record->millisecond)};
    hostJV_ObjectCallMethod(hostJV_ValGetObject(date, 1), "setMilliseconds",
                            hostJV_ObjectCreateArrayFromVals(context, arguments, 1, 1),
                            hostJV_ValCreate(context, 1));
  }
  hostJV_ValSetVal(value, date);
}

bool JVValGetTime(_s_JVValRec* value, _t_QSTimeRec* record) {
  _s_JVContextRec* const context = hostJV_ValGetContext(value);
  const ScriptEvent event(context, "Internal");
  _s_JVObjectRec* const date = hostJV_ValGetObject(value, 1);
  if (!date || std::string_view(hostJV_ObjectGetClassName(date)) != "Date") return false;

  _s_JVValRec* const answer = hostJV_ValCreate(context, 1);
  const auto read = [&](const char* method) -> i64 {
    // The calls share one answer value, so its number is taken out before the next call overwrites
    // it.
    hostJV_ObjectCallMethod(date, method, nullptr, answer);
    return hostJV_ValGetInt32(answer);
  };
  // Scripts count the minutes from local time to UTC, so the sign is turned: at +0100 the method
  // gives -60 and the zone is 60. Months start at 0 there and at 1 in the record.
  const i64 zone = -read("getTimezoneOffset");
  *record = {.year = saturate<i16>(read("getFullYear")),
             .month = saturate<i16>(read("getMonth") + 1),
             .day = saturate<i16>(read("getDate")),
             .hour = saturate<i16>(read("getHours")),
             .minute = saturate<i16>(read("getMinutes")),
             .second = saturate<i16>(read("getSeconds")),
             .millisecond = saturate<i16>(read("getMilliseconds")),
             .weekday = saturate<i16>(read("getDay")),
             .zone = saturate<i16>(zone / kZoneMinutes)};
  // At +0545 the zone is 345 minutes: 11 half hours and a rest of 15. 12:00 +0545 becomes 11:45
  // +0530, the same moment. West of Greenwich the rest is negative and the clock goes forward.
  if (const i64 rest = zone % kZoneMinutes) guard([&] { turnBack(record, rest); }, swallow);
  return true;
}
