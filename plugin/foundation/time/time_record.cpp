/*
 * Converts between time records, clock seconds, printed dates and the date entries of PDF
 * dictionaries. Apart from the host's own locale form, dates are printed from small patterns:
 * miTimeRecToString picks one, filledIn expands it, and the text and dictionary functions build on
 * that string. Reading goes part by part from the year to the zone. Both directions share the
 * machine's current zone: a PDF date in that zone is written without one, and a date complete to
 * the second but without a zone is read as being in it.
 */
#include "plugin/foundation/time/time_record.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>
#include <string_view>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/api/view.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/time/host_date.h"

namespace {

// Zones count in half hours.
constexpr int kZoneMinutes = 30;

std::tm localTime(time_t seconds) {
  tzset();  // localtime_r needn't notice that the zone has changed
  std::tm time{};
  if (!localtime_r(&seconds, &time)) hostCore_Raise(kErrBadParameter);
  return time;
}

// Uses the offset of the present moment, summer time included. 330 minutes give 11; the division
// drops what is less than half an hour, so 345 give 11 too.
i16 localZone() { return miTimeGMTOffset() / kZoneMinutes; }

// --- reading

// Takes so many digits off the front; -1 when they aren't there.
i16 takeNumber(std::string_view& text, size_t digits) {
  if (text.size() < digits) return -1;
  int number = 0;
  for (const char c : text.substr(0, digits)) {
    if (c < '0' || c > '9') return -1;
    number = number * 10 + c - '0';
  }
  // Shortened only after the digits have passed, so a failed call leaves the text whole.
  text.remove_prefix(digits);
  return static_cast<i16>(number);
}

struct Part {
  i16 _t_QSTimeRec::*member;
  size_t digits;
  i16 least, most;
};
// In the order of the date string. The day's limit is the same for every month, so 31 February
// passes here; it is the host's date object that refuses it.
constexpr Part kParts[] = {
    {&_t_QSTimeRec::year, 4, 0, 9999}, {&_t_QSTimeRec::month, 2, 0, 12},  {&_t_QSTimeRec::day, 2, 1, 31},
    {&_t_QSTimeRec::hour, 2, 0, 23},   {&_t_QSTimeRec::minute, 2, 0, 59}, {&_t_QSTimeRec::second, 2, 0, 59},
};

// Z, or a sign and HH'mm'. What is too short for a zone leaves the record's.
bool readZone(std::string_view text, i16* zone) {
  if (text.starts_with('Z')) {
    *zone = 0;
    return true;
  }
  if (text.size() < 4) return true;
  // Kept as a factor, because the hours of "-00'30'" are 0 and can't carry the sign; the zone
  // becomes -1.
  const int sign = text.front() == '-' ? -1 : 1;
  if (sign > 0 && text.front() != '+') return false;
  text.remove_prefix(1);

  const int hours = takeNumber(text, 2);
  if (hours < 0) return false;
  *zone = static_cast<i16>(sign * 2 * hours);
  if (hours > 24 || !text.starts_with('\'')) return false;
  text.remove_prefix(1);

  // Most programs leave the last apostrophe out; the minutes count all the same.
  const bool endsHere = text.size() < 3;
  // "+05'30'" has made the zone 10 by its hours and makes it 11 by its minutes. Where the text
  // ends early, as in "+05'", the hours count alone.
  const int minutes = takeNumber(text, 2);
  if (minutes < 0) return endsHere;
  *zone = static_cast<i16>(sign * (2 * hours + minutes / kZoneMinutes));
  return endsHere || text.starts_with('\'');
}

// --- writing

template <class... Values>
std::string print(const char* format, Values... values) {
  // snprintf returns the length of the full output, even if it was cut, so what a format yields
  // has to stay below 32 characters.
  char text[32];
  return {text, static_cast<size_t>(std::snprintf(text, sizeof text, format, values...))};
}

std::string zoneText(i16 zone, const char* format) {
  if (zone == 0) return "Z";
  // Halving the bare size keeps the sign of zones below one hour: -1 gives "-00'30'" and 11 gives
  // "+05'30'" in the PDF form.
  const int size = std::abs(zone);
  return print(format, zone < 0 ? '-' : '+', size / 2, size % 2 * kZoneMinutes);
}

constexpr std::u16string_view kPartLetters = u"ymdHhMst";

// The length of the run chooses the form: for the fifth, "d" gives 5 and "dd" gives 05. A single
// H, M or s is padded with a blank. A run without a form, such as "yyy", writes nothing.
std::string partText(char16_t letter, size_t run, const _t_QSTimeRec& time) {
  const auto number = [run](int value, const char* alone) {
    return run == 1 ? print(alone, value) : run == 2 ? print("%02d", value) : "";
  };
  switch (letter) {
    case 'y':
      return run == 4 ? print("%04d", time.year) : run == 2 ? print("%02d", time.year % 100) : "";
    case 'm':
      return number(time.month, "%d");
    case 'd':
      return number(time.day, "%d");
    case 'H':
      return number(time.hour, "%2d");
    case 'h':
      return number(time.hour > 12 ? time.hour - 12 : time.hour, "%d");
    case 'M':
      return number(time.minute, "%2d");
    case 's':
      return number(time.second, "%2d");
    default:
      // The run is also the number of characters taken from the word, so "t" gives "p" and "tt"
      // gives "pm"; a longer run would read past its letters.
      return run > 2 ? "" : std::string(time.hour > 11 ? "pm" : "am", run);
  }
}

std::u16string filledIn(std::u16string_view pattern, const _t_QSTimeRec& time) {
  std::u16string out;
  const auto write = [&out](const std::string& text) { out.append(text.begin(), text.end()); };
  while (!pattern.empty()) {
    const char16_t letter = pattern.front();
    size_t taken = 1;
    if (letter == '\\') {
      // A backslash that ends the pattern writes nothing, and the min at the foot of the loop
      // keeps the removal within the pattern.
      out += pattern.substr(1, 1);
      taken = 2;
    } else if (letter == 'z') {
      write(zoneText(time.zone, "%c%02d%02d"));
    } else if (letter == 'Z' || kPartLetters.find(letter) != kPartLetters.npos) {
      // A run that reaches the end of the pattern makes the search return npos, hence the min.
      taken = std::min(pattern.find_first_not_of(letter), pattern.size());
      if (letter == 'Z') {
        // A single Z leaves the local zone out; "ZZ" and "Zz" write it in any case. The z is
        // consumed along with the Z, or the zone would appear twice.
        const bool always = taken == 2 || pattern.substr(taken).starts_with('z');
        if (always || time.zone != localZone()) write(zoneText(time.zone, "%c%02d'%02d'"));
        if (pattern.substr(taken).starts_with('z')) ++taken;
      } else {
        write(partText(letter, taken, time));
      }
    } else {
      out += letter;
    }
    pattern.remove_prefix(std::min(taken, pattern.size()));
  }
  return out;
}

HostBlock<char> printed(const _t_QSTimeRec* record, const char* before, const char* pattern) {
  const CEStr text = EStrNewImpl(nullptr, kESHost);
  miTimePrintf(text, record, EStrNewImpl(pattern, kESHost));
  // Put in front only after the pattern is filled in; as part of the pattern, the M in a month's
  // name would turn into minutes.
  EStrPrepend(text, before);
  return HostBlock<char>(miCopyStrImpl(EStrGetBytes(text)));
}

_t_QSTimeRec inLocalTime(const _t_QSTimeRec& record) {
  if (record.zone == localZone()) return record;
  // A record that the host refuses as a date comes back unchanged.
  return guard(
      [&] {
        CQSDate date(&record);
        date.SetLocalTimeOffset();
        return date.GetLocalTime();
      },
      fail(record));
}

}  // namespace

// --- the clock ---

i64 miTimeSecs() { return std::time(nullptr); }

i16 miTimeGMTOffset() { return static_cast<i16>(localTime(miTimeSecs()).tm_gmtoff / 60); }

void miTimeGetTime(_t_QSTimeRec* record, i64 seconds) {
  // 0 stands for now, so the moment at which 1970 began in UTC can't be asked for.
  if (seconds == 0) return hostCoreTool_GetLocalTime(record);
  // The zone stored below is that of the given moment, which summer time can make differ from
  // miTimeGMTOffset. The year is added in 64 bits and held within the range of i16.
  const std::tm time = localTime(seconds);
  *record = {.year = saturate<i16>(i64{time.tm_year} + 1900),
             .month = static_cast<i16>(time.tm_mon + 1),
             .day = static_cast<i16>(time.tm_mday),
             .hour = static_cast<i16>(time.tm_hour),
             .minute = static_cast<i16>(time.tm_min),
             .second = static_cast<i16>(time.tm_sec),
             .weekday = static_cast<i16>(time.tm_wday),
             .zone = static_cast<i16>(time.tm_gmtoff / (60 * kZoneMinutes))};
}

i16 miTimeGetDayOfWeek(const _t_QSTimeRec* record) {
  // The year begins in March, so that the leap day is its last.
  const bool isEarly = record->month == 1 || record->month == 2;
  // January and February count as months 13 and 14 of the year before: for February 2024, m is 14
  // and y is 2023.
  const int m = record->month + (isEarly ? 12 : 0), y = record->year - (isEarly ? 1 : 0);
  return static_cast<i16>((record->day + 2 * m + (3 * m + 3) / 5 + y + y / 4 - y / 100 + y / 400) % 7);
}

// --- reading ---

bool miTimeStringToTimeRec(const char* string, _t_QSTimeRec* record) {
  *record = {.month = 1, .day = 1};
  std::string_view text = string;
  if (text.starts_with("D:") || text.starts_with("d:")) text.remove_prefix(2);
  for (const Part& part : kParts) {
    // The text may end after the year or a later part, and the rest keeps its defaults: "D:2024"
    // is midnight on 1 January. The year itself is required, so an empty string fails.
    if (text.size() < 2 && part.member != &_t_QSTimeRec::year) return true;
    const i16 number = takeNumber(text, part.digits);
    if (number < 0) return false;
    // Stored before the range check, so after false the record may hold a number out of range.
    record->*part.member = number;
    if (number < part.least || number > part.most) return false;
    if (part.member == &_t_QSTimeRec::day) record->weekday = miTimeGetDayOfWeek(record);
  }
  // Set beforehand, because readZone leaves it alone when no zone follows.
  record->zone = localZone();
  return readZone(text, &record->zone);
}

// --- writing ---

void miTimePrintf(_EStrRec* out, const _t_QSTimeRec* record, const _EStrRec* pattern) {
  std::u16string characters;
  for (i32 i = 0; i < EStrGetCharLen(pattern); ++i) characters += EStrCharAt(pattern, i);
  // The pattern has been copied by now, and its encoding becomes that of the output.
  EStrSetBytes(out, nullptr, EStrGetEncoding(pattern));
  for (const char16_t character : filledIn(characters, *record)) EStrCatChar(out, character);
}

HostBlock<char> miTimeRecToString(const _t_QSTimeRec* record, i16 format) {
  switch (format) {
    case kPDFDate:
      return printed(record, "", "D:yyyymmddHHMMssZ");
    case kPlainDate:
      return printed(record, "", "yyyy.mm.dd HH:MM:ss Z");
    case kLocaleDate: {
      const HostBlock<char> shown(hostQuenView_TimeRecToLocaleString(record));
      return shown ? printed(record, shown.get(), " Z") : nullptr;
    }
    case kLocalLocaleDate: {
      const _t_QSTimeRec local = inLocalTime(*record);
      return HostBlock<char>(hostQuenView_TimeRecToLocaleString(&local));
    }
    default:
      // The doubled Z writes the zone even when it is the local one, unlike kPDFDate.
      return printed(record, "", "D:yyyymmddHHMMssZZ");
  }
}

void QSTextFromTimeRec(const _t_QSTimeRec* record, i16 format, _t_QSTextRec* text) {
  hostQSExtra_TextMakeEmpty(text);
  if (const HostBlock<char> string = miTimeRecToString(record, format))
    hostQSExtra_TextSetEncoded(text, string.get(), hostPDModel_GetHostEncoding());
}

CEStr EStrNewFromTimeRec(const _t_QSTimeRec* record, i16 format) {
  // The const covers only the owner; QSTextFromTimeRec fills the record that it lends.
  const CQSText text;
  QSTextFromTimeRec(record, format, text);
  return text.isEmpty() ? CEStr() : EStrNewFromQSText(text);
}

// --- in PDF dictionaries ---

void miTimeCosDictSetDate(CosObj dictionary, Atom key, const _t_QSTimeRec* record) {
  if (!record) return hostCos_DictRemove(dictionary, key);
  const HostBlock<char> string = miTimeRecToString(record, kPDFDate);
  const i32 length = static_cast<i32>(miStrlen(string.get()));
  hostCos_DictPut(dictionary, key, hostCos_NewString(hostCos_ObjGetDoc(dictionary), 0, string.get(), length));
}

bool miTimeCosDictGetDate(CosObj dictionary, Atom key, _t_QSTimeRec* record) {
  // Done outside the guard, so a failure before the parser starts leaves year 0 and the other
  // parts as they were.
  record->year = 0;
  return guard(
      [&] {
        if (hostCos_ObjGetType(dictionary) != kCosDict || key == kNoAtom) return false;
        const CEStr date = EStrNewFromCosObjImpl(hostCos_DictGet(dictionary, key));
        // The parser compares single bytes with ASCII characters, so the string is put into
        // PDFDocEncoding first.
        return miTimeStringToTimeRec(EStrGetBytes(EStrSetEncoding(date, kESPDFDoc)), record);
      },
      fail(false));
}
