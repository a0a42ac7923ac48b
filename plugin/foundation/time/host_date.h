// Moments and spans of time that can be calculated with. CQSDate and CQSTimeSpan own an object of the host,
// whose errors pass through every operation where nothing else is said.
#pragma once

#include <memory>

#include "plugin/foundation/text/text.h"

// Comparisons as the host answers them.
template <class Value>
struct HostOrder {
  friend bool operator<(const Value& a, const Value& b) { return a.compare(b) == -1; }
  friend bool operator>(const Value& a, const Value& b) { return a.compare(b) == 1; }
  friend bool operator<=(const Value& a, const Value& b) { return a.compare(b) <= 0; }
  friend bool operator>=(const Value& a, const Value& b) { return a.compare(b) >= 0; }
  friend bool operator==(const Value& a, const Value& b) { return a.compare(b) == 0; }
};

// A number of seconds. Where a _t_QSTimeSpanRec* is wanted, a CQSTimeSpan fits.
class CQSTimeSpan : public HostOrder<CQSTimeSpan> {
 public:
  CQSTimeSpan() : m_span(hostQSExtra_TimeSpanNew()) {}
  explicit CQSTimeSpan(i32 seconds);
  CQSTimeSpan(i32 high, u32 low);
  // Signed decimal seconds; anything else raises kErrBadParameter.
  explicit CQSTimeSpan(const char* seconds);
  CQSTimeSpan(const CQSTimeSpan& other) : m_span(hostQSExtra_TimeSpanDup(other)) {}
  CQSTimeSpan& operator=(const CQSTimeSpan& other);

  CQSTimeSpan operator+(const CQSTimeSpan& other) const;
  CQSTimeSpan operator-(const CQSTimeSpan& other) const;
  i32 compare(const CQSTimeSpan& other) const { return hostQSExtra_TimeSpanCompare(*this, other); }

  // The nearest limit, and *overflow set, when the span is longer.
  i32 GetInt32Value(HostBool* overflow) const { return hostQSExtra_TimeSpanGetInt32(*this, overflow); }
  operator _t_QSTimeSpanRec*() const { return m_span.get(); }

 private:
  struct Destroy {
    void operator()(_t_QSTimeSpanRec* span) const { hostQSExtra_TimeSpanDestroy(span); }
  };
  std::unique_ptr<_t_QSTimeSpanRec, Destroy> m_span;
};

// Years to seconds, each counted for itself.
class CQSCalendarTimeSpan : public HostOrder<CQSCalendarTimeSpan> {
 public:
  void SetYear(u32 years) { m_span.years = static_cast<i32>(years); }
  void SetMonth(u32 months) { m_span.months = static_cast<i32>(months); }
  void SetDay(u32 days) { m_span.days = static_cast<i32>(days); }
  void SetHour(u32 hours) { m_span.hours = static_cast<i32>(hours); }
  void SetMinute(u32 minutes) { m_span.minutes = static_cast<i32>(minutes); }
  void SetSecond(u32 seconds) { m_span.seconds = static_cast<i32>(seconds); }

  CQSCalendarTimeSpan operator+(const CQSCalendarTimeSpan& other) const;
  CQSCalendarTimeSpan operator-(const CQSCalendarTimeSpan& other) const;
  // Counted from 1 January 1970.
  i32 compare(const CQSCalendarTimeSpan& other) const;
  const HostCalendarSpan& record() const { return m_span; }

 private:
  HostCalendarSpan m_span;
};

// A moment with an offset from UTC of its own, empty until it is set. Where a _t_QSDateRec* is wanted, a
// CQSDate fits.
class CQSDate : public HostOrder<CQSDate> {
 public:
  CQSDate() : m_date(hostQSExtra_DateNew()) {}
  explicit CQSDate(const _t_QSTimeRec* record);
  CQSDate(const CQSDate& other) : m_date(hostQSExtra_DateDup(other)) {}
  CQSDate& operator=(const CQSDate& other);

  // Impossible dates raise kErrBadParameter and leave the date as it was.
  void Set(const _t_QSTimeRec* record) { hostQSExtra_DateSetTimeRec(*this, record); }
  // Format 1: a PDF date string.
  void Set(const char* string, i8 format) { hostQSExtra_DateSetFromString(*this, string, format); }
  void SetToCurrentLocalTime() { hostQSExtra_DateSetToCurrentLocalTime(*this); }
  void SetToCurrentUTCTime() { hostQSExtra_DateSetToCurrentUTCTime(*this); }
  // The same moment as the machine's clocks show it.
  void SetLocalTimeOffset() { hostQSExtra_DateSetLocalTimeOffset(*this); }
  // From "2024/03/05", as midnight UTC. False, and no change, for anything else.
  bool SetUsingPartialTimeString(const CQSText& text);

  // By the date's own offset.
  _t_QSTimeRec GetLocalTime() const { return hostQSExtra_DateGetLocalTime(*this); }
  _t_QSTimeRec GetUTCTime() const { return hostQSExtra_DateGetUTCTime(*this); }
  // Format 1: a PDF date string, 2: for people. Null for an empty date.
  HostBlock<char> GetTimeString(i8 format) const;
  // The day in UTC as "2024/03/05"; null for an empty date.
  HostBlock<char> GetPartialTimeString() const;

  CQSDate& operator+=(const CQSCalendarTimeSpan& span);
  CQSDate& operator-=(const CQSCalendarTimeSpan& span);
  CQSDate& operator+=(const CQSTimeSpan& span);
  CQSDate& operator-=(const CQSTimeSpan& span);
  template <class Span>
  CQSDate operator+(const Span& span) const {
    CQSDate later(*this);
    return later += span;
  }
  CQSTimeSpan operator-(const CQSDate& earlier) const;
  i32 compare(const CQSDate& other) const { return hostQSExtra_DateCompare(*this, other); }

  operator _t_QSDateRec*() const { return m_date.get(); }

 private:
  struct Destroy {
    void operator()(_t_QSDateRec* date) const { hostQSExtra_DateDestroy(date); }
  };
  std::unique_ptr<_t_QSDateRec, Destroy> m_date;
};
