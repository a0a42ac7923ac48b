/*
 * Does the assignment, arithmetic and text conversion of dates and spans by handing the owned
 * records to the host. The operators + and - let the host fill a fresh object, so the operands
 * stay as they are; += and -= change the date's own record. Day strings pass a strict check of
 * their form and then the same setter as a time record. Host errors become a result only in the
 * two functions for partial time strings; elsewhere they reach the caller.
 */
#include "plugin/foundation/time/host_date.h"

#include <cstdio>

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/strings.h"

// --- spans ---

CQSTimeSpan::CQSTimeSpan(i32 seconds) : CQSTimeSpan() { hostQSExtra_TimeSpanSetInt32(*this, seconds); }
CQSTimeSpan::CQSTimeSpan(i32 high, u32 low) : CQSTimeSpan() {
  hostQSExtra_TimeSpanSetInt64(*this, high, low);
}
CQSTimeSpan::CQSTimeSpan(const char* seconds) : CQSTimeSpan() {
  hostQSExtra_TimeSpanSetFromString(*this, seconds);
}

// The host copies the value into the record that this span already owns, so a pointer lent by the
// conversion operator stays valid.
CQSTimeSpan& CQSTimeSpan::operator=(const CQSTimeSpan& other) {
  if (this != &other) hostQSExtra_TimeSpanCopy(*this, other);
  return *this;
}

CQSTimeSpan CQSTimeSpan::operator+(const CQSTimeSpan& other) const {
  CQSTimeSpan sum;
  hostQSExtra_TimeSpanAdd(*this, other, sum);
  return sum;
}

CQSTimeSpan CQSTimeSpan::operator-(const CQSTimeSpan& other) const {
  CQSTimeSpan difference;
  hostQSExtra_TimeSpanDiff(*this, other, difference);
  return difference;
}

CQSCalendarTimeSpan CQSCalendarTimeSpan::operator+(const CQSCalendarTimeSpan& other) const {
  CQSCalendarTimeSpan sum;
  hostQSExtra_CalendarSpanAdd(&m_span, &other.m_span, nullptr, &sum.m_span);
  return sum;
}

CQSCalendarTimeSpan CQSCalendarTimeSpan::operator-(const CQSCalendarTimeSpan& other) const {
  CQSCalendarTimeSpan difference;
  hostQSExtra_CalendarSpanDiff(&m_span, &other.m_span, nullptr, &difference.m_span);
  return difference;
}

// Months and years have no fixed length, so an order needs a starting day. Counted from January
// 1970, one month is as long as 31 days.
i32 CQSCalendarTimeSpan::compare(const CQSCalendarTimeSpan& other) const {
  return hostQSExtra_CalendarSpanCompare(&m_span, &other.m_span, nullptr);
}

// --- dates ---

CQSDate::CQSDate(const _t_QSTimeRec* record) : CQSDate() { Set(record); }

CQSDate& CQSDate::operator=(const CQSDate& other) {
  if (this != &other) hostQSExtra_DateCopy(*this, other);
  return *this;
}

bool CQSDate::SetUsingPartialTimeString(const CQSText& text) {
  i32 length = 0;
  const char* string = text.getString(&length, CQSText::kUserInterface);
  // An empty text leaves here too, before its null string could be read.
  if (length != 10) return false;
  for (i32 i = 0; i < length; ++i) {
    const bool isDigit = string[i] >= '0' && string[i] <= '9';
    // With slashes at 4 and 7 and digits elsewhere, the scan below is sure to find three numbers.
    if (i == 4 || i == 7 ? string[i] != '/' : !isDigit) return false;
  }
  _t_QSTimeRec day;
  std::sscanf(string, "%4hd/%2hd/%2hd", &day.year, &day.month, &day.day);
  // Only the form is known to be right: "2024/02/31" gets this far, the host refuses it and the
  // answer is false.
  return guard(
      [&] {
        Set(&day);
        return true;
      },
      fail(false));
}

HostBlock<char> CQSDate::GetTimeString(i8 format) const {
  return HostBlock<char>(hostQSExtra_DateGetTimeString(*this, format));
}

HostBlock<char> CQSDate::GetPartialTimeString() const {
  return guard(
      [&] {
        // UTC fits the midnight UTC that SetUsingPartialTimeString stores. 23:30 on 5 March, two
        // hours behind UTC, therefore gives 6 March.
        const _t_QSTimeRec day = GetUTCTime();
        char string[32];
        std::snprintf(string, sizeof string, "%04d/%02d/%02d", day.year, day.month, day.day);
        return HostBlock<char>(miCopyStrImpl(string));
      },
      [](const HostError&) { return HostBlock<char>(); });
}

CQSDate& CQSDate::operator+=(const CQSCalendarTimeSpan& span) {
  hostQSExtra_DateAddCalendarSpan(*this, &span.record());
  return *this;
}
CQSDate& CQSDate::operator-=(const CQSCalendarTimeSpan& span) {
  hostQSExtra_DateSubtractCalendarSpan(*this, &span.record());
  return *this;
}
CQSDate& CQSDate::operator+=(const CQSTimeSpan& span) {
  hostQSExtra_DateAddTimeSpan(*this, span);
  return *this;
}
CQSDate& CQSDate::operator-=(const CQSTimeSpan& span) {
  hostQSExtra_DateSubtractTimeSpan(*this, span);
  return *this;
}

CQSTimeSpan CQSDate::operator-(const CQSDate& earlier) const {
  CQSTimeSpan difference;
  hostQSExtra_DateDifference(*this, earlier, difference);
  return difference;
}
