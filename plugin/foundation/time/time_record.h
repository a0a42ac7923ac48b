// Dates as records of clock time and zone, and the forms in which files, people and scripts see them.
//
// The local zone is the machine's offset from UTC now, cut to half hours, summer time included. A date
// string that names no zone is read, and one in the local zone may be written, by what the clock says today.
#pragma once

#include "plugin/foundation/text/estring.h"

// --- the clock ---

// Since 1970.
i64 miTimeSecs();
// Local time less UTC now, in minutes.
i16 miTimeGMTOffset();
// Local time at that second, with the zone of that date; 0 means now. Weekdays count from Sunday.
void miTimeGetTime(_t_QSTimeRec* record, i64 seconds);
// Counts from Monday, unlike the host.
i16 miTimeGetDayOfWeek(const _t_QSTimeRec* record);

// --- reading ---

// Answers whether it is a PDF date, "D:" being optional. The record is filled as far as the string could be
// read; weekdays count from Monday.
bool miTimeStringToTimeRec(const char* string, _t_QSTimeRec* record);

// --- writing ---

enum TimeFormat : i16 {
  kPDFDate = 0,          // without the local zone
  kPlainDate = 1,        // 2024.03.05 14:07:09, and the zone unless it is the local one
  kLocaleDate = 2,       // as the host shows dates, and the zone unless it is the local one
  kPDFDateWithZone = 3,  // any other number too
  kLocalLocaleDate = 4,  // as the host shows dates, moved to local time
};

// Null when the host has no text for it.
HostBlock<char> miTimeRecToString(const _t_QSTimeRec* record, i16 format);
// The text is empty when there is none.
void QSTextFromTimeRec(const _t_QSTimeRec* record, i16 format, _t_QSTextRec* text);
// No string when there is none.
CEStr EStrNewFromTimeRec(const _t_QSTimeRec* record, i16 format);

// Replaces `out` by the template filled in, in the encoding of the template. Runs of one letter stand for a
// part of the date; runs of other lengths than these write nothing:
//   yyyy yy   year                 H HH  hour, 0 to 23       t tt  a or p, am or pm
//   m mm      month                h hh  hour, 0 to 12
//   d dd      day                  M MM  minute              s ss  second
//   Z         zone as in PDF dates, unless it is the local one; ZZ and Zz always
//   z         zone without apostrophes, always
// The two-letter forms have two digits. A backslash protects the character behind it.
void miTimePrintf(_EStrRec* out, const _t_QSTimeRec* record, const _EStrRec* pattern);

// --- in PDF dictionaries ---

// As kPDFDate. A null record removes the key.
void miTimeCosDictSetDate(CosObj dictionary, Atom key, const _t_QSTimeRec* record);
// False, and the year 0, when there is no date; never raises.
bool miTimeCosDictGetDate(CosObj dictionary, Atom key, _t_QSTimeRec* record);
