// "QSExtra": texts, cabinets, dates and time spans.
//
// Blocks handed over in either direction come from hostQuenSupport_Malloc and are freed with
// hostQuenSupport_Free. Lack of memory raises 2; New, Dup and copy operations otherwise never answer null.
// A null text or cabinet reads as an empty one, destroying null does nothing, Dup of null is null; targets
// and keys are never null. Where one object is copied or added into another, the target comes first; both
// may be the same object.
#pragma once

#include "host/api/table.h"

struct _t_QSTimeSpanRec;

HOST_TABLE(QSExtra, "QSExtra", 0x50000, gQSExtraHFT, gQSExtraVersion);

// The encodings by name; compare the texts, never the pointers. Null is the platform encoding too.
inline constexpr HostEncoding kPdfDocEncoding = "PDFDocEncoding";
inline constexpr HostEncoding kWinAnsiEncoding = "WinAnsiEncoding";
inline constexpr HostEncoding kShiftJis = "Shift-JIS";
inline constexpr HostEncoding kPlatformEncoding = "UTF-8";

// Forms of Unicode bytes, never with a byte-order mark. Malformed bytes read as U+FFFD.
enum TextFormat : i16 { kTextUtf16BE = 0, kTextUtf16 = 1, kTextUtf8 = 2 };

// Languages of user-interface strings. The bytes are UTF-8 whatever the script.
enum TextScript : i32 {
  kScriptAny = -1,
  kScriptLatin = 0,
  kScriptJapanese = 1,
  kScriptTraditionalChinese = 2,
  kScriptKorean = 3,
  kScriptSimplifiedChinese = 25,
};

enum CabinetType : i16 {
  kCabAbsent = -1,
  kCabBool = 0,
  kCabInt = 1,
  kCabAtom = 2,
  kCabDouble = 3,
  kCabString = 4,
  kCabText = 5,
  kCabBinary = 6,
  kCabPointer = 7,
  kCabCabinet = 8,  // paths too
  kCabNull = 9,
  kCabUns32 = 10,
};

// --- Texts: UTF-16 units with a language and a country.
// The caller owns every new text; null bytes give an empty one. Operations without a length read to the zero
// byte or unit; sized ones keep zero characters inside.

HOST_OPERATION(QSExtra, 1, TextNew, _t_QSTextRec*());
// With language and country.
HOST_OPERATION(QSExtra, 2, TextDup, _t_QSTextRec*(const _t_QSTextRec* text));
HOST_OPERATION(QSExtra, 3, TextDestroy, void(_t_QSTextRec* text));
// PDFDocEncoding, or FE FF and UTF-16BE up to 00 00. A language escape becomes the text's language and
// country.
HOST_OPERATION(QSExtra, 4, TextFromPdfString, _t_QSTextRec*(const char* string));
HOST_OPERATION(QSExtra, 5, TextFromSizedPdfString, _t_QSTextRec*(const char* string, i32 byteLength));
HOST_OPERATION(QSExtra, 6, TextFromEncoded, _t_QSTextRec*(const char* string, HostEncoding encoding));
HOST_OPERATION(QSExtra, 7, TextFromSizedEncoded,
               _t_QSTextRec*(const char* string, i32 byteLength, HostEncoding encoding));
HOST_OPERATION(QSExtra, 8, TextFromScriptBytes, _t_QSTextRec*(const char* string, i32 script));
HOST_OPERATION(QSExtra, 9, TextFromSizedScriptBytes,
               _t_QSTextRec*(const char* string, i32 byteLength, i32 script));
HOST_OPERATION(QSExtra, 10, TextFromUnicode, _t_QSTextRec*(const void* units, i16 format));
// The length counts bytes, not units.
HOST_OPERATION(QSExtra, 11, TextFromSizedUnicode,
               _t_QSTextRec*(const void* units, i32 byteLength, i16 format));
// Decimal.
HOST_OPERATION(QSExtra, 12, TextFromInt32, _t_QSTextRec*(i32 value));
HOST_OPERATION(QSExtra, 13, TextFromUns32, _t_QSTextRec*(u32 value));

// Replacing the content in place clears language and country.

HOST_OPERATION(QSExtra, 14, TextSetPdfString, void(_t_QSTextRec* text, const char* string));
HOST_OPERATION(QSExtra, 15, TextSetEncoded,
               void(_t_QSTextRec* text, const char* string, HostEncoding encoding));
HOST_OPERATION(QSExtra, 16, TextSetScriptBytes, void(_t_QSTextRec* text, const char* string, i32 script));
HOST_OPERATION(QSExtra, 17, TextSetUnicode, void(_t_QSTextRec* text, const void* units, i16 format));
HOST_OPERATION(QSExtra, 18, TextSetSizedUnicode,
               void(_t_QSTextRec* text, const void* units, i32 byteLength, i16 format));
// Content, language and country.
HOST_OPERATION(QSExtra, 19, TextCopy, void(_t_QSTextRec* to, const _t_QSTextRec* from));
HOST_OPERATION(QSExtra, 20, TextMakeEmpty, void(_t_QSTextRec* text));
// Two ASCII letters, the first in the high byte ("en" = 0x656E); 0 none.
HOST_OPERATION(QSExtra, 21, TextSetLanguage, void(_t_QSTextRec* text, u16 language));
HOST_OPERATION(QSExtra, 22, TextSetCountry, void(_t_QSTextRec* text, u16 country));

// Reading without a copy: the text owns the bytes, which end with three zero bytes and stay valid until it
// changes or is destroyed, also while other forms are read.

// Machine order, no byte-order mark.
HOST_OPERATION(QSExtra, 23, TextGetUnicode, const char16_t*(const _t_QSTextRec* text));
// Characters that the encoding lacks are lost.
HOST_OPERATION(QSExtra, 24, TextGetEncoded, const char*(const _t_QSTextRec* text, HostEncoding encoding));
HOST_OPERATION(QSExtra, 25, TextGetScriptBytes, const char*(const _t_QSTextRec* text, i32 script));

// Reading into a new block that the caller frees; it ends with three zero bytes.

// PDFDocEncoding when every character fits, the language is then dropped; else FE FF, the language escape and
// UTF-16BE. `length` (may be null): bytes without terminator.
HOST_OPERATION(QSExtra, 26, TextGetPdfStringCopy, char*(const _t_QSTextRec* text, i32* length));
HOST_OPERATION(QSExtra, 27, TextGetUnicodeCopy, void*(const _t_QSTextRec* text, i16 format));
HOST_OPERATION(QSExtra, 28, TextGetEncodedCopy, char*(const _t_QSTextRec* text, HostEncoding encoding));
HOST_OPERATION(QSExtra, 29, TextGetScriptBytesCopy, char*(const _t_QSTextRec* text, i32 script));

// Comparing and changing.

HOST_OPERATION(QSExtra, 30, TextIsEmpty, HostBool(const _t_QSTextRec* text));
// -1, 0 or 1 by UTF-16 units, letter case included; language and country do not count.
HOST_OPERATION(QSExtra, 31, TextCompare, i32(const _t_QSTextRec* a, const _t_QSTextRec* b));
HOST_OPERATION(QSExtra, 32, TextCompareCaseSensitive, i32(const _t_QSTextRec* a, const _t_QSTextRec* b));
HOST_OPERATION(QSExtra, 33, TextCat, void(_t_QSTextRec* to, const _t_QSTextRec* from));
// Appends each text in order; the first null ends the list. End the call with nullptr, never 0.
HOST_OPERATION(QSExtra, 34, TextCatMany, void(_t_QSTextRec* to, const _t_QSTextRec* first, ...));
// Every occurrence in one pass; an empty `find` changes nothing.
HOST_OPERATION(QSExtra, 35, TextReplace,
               void(_t_QSTextRec* text, const _t_QSTextRec* find, const _t_QSTextRec* by));
// The same with an ASCII place-holder.
HOST_OPERATION(QSExtra, 36, TextReplaceCString,
               void(_t_QSTextRec* text, const char* find, const _t_QSTextRec* by));
// Both leave the text unchanged.
HOST_OPERATION(QSExtra, 37, TextPrepareForDisplay, void(_t_QSTextRec* text));
HOST_OPERATION(QSExtra, 38, TextApplyUIFilter, void(_t_QSTextRec* text, i16 filter));

// Encodings.

// `preferred` when every character fits, else the platform encoding.
HOST_OPERATION(QSExtra, 39, TextGetBestEncoding,
               HostEncoding(const _t_QSTextRec* text, HostEncoding preferred));
// 1 with kana, 3 with Hangul, other Han characters by language and country, everything else 0.
HOST_OPERATION(QSExtra, 40, TextGetBestScript, i32(const _t_QSTextRec* text, i32 preferred));
// 0: "WinAnsiEncoding", the bytes of simple Latin fonts; any other: the platform encoding.
HOST_OPERATION(QSExtra, 41, GetEncodingForCode, HostEncoding(i32 script));

// --- Cabinets: typed values under C-string keys, compared byte for byte.
// Keys that are plain decimal numbers come first, by value, the others in the order of their first put.

// Empty, owned by the caller.
HOST_OPERATION(QSExtra, 42, CabNew, _t_QSCabinet*());
// Deep copy; pointer entries are shared, and destroyed with the last entry that holds them.
HOST_OPERATION(QSExtra, 43, CabDup, _t_QSCabinet*(const _t_QSCabinet* cabinet));
HOST_OPERATION(QSExtra, 44, CabDestroy, void(_t_QSCabinet* cabinet));
HOST_OPERATION(QSExtra, 45, CabMakeEmpty, void(_t_QSCabinet* cabinet));
// Adds deep copies of every entry, replacing equal keys; other entries of `to` stay.
HOST_OPERATION(QSExtra, 46, CabCopy, void(_t_QSCabinet* to, const _t_QSCabinet* from));
// The same; the mode is always 4.
HOST_OPERATION(QSExtra, 47, CabMergeInto, void(_t_QSCabinet* to, const _t_QSCabinet* from, i32 mode));
// Same keys, types and values, recursively, in any order.
HOST_OPERATION(QSExtra, 48, CabEqual, HostBool(const _t_QSCabinet* a, const _t_QSCabinet* b));
HOST_OPERATION(QSExtra, 49, CabNumEntries, i32(const _t_QSCabinet* cabinet));
// In order; 0 from the procedure stops, true when it ran to the end. The procedure may change the cabinet:
// removed entries are not visited any more, new ones not at all. The key lives as long as its entry.
HOST_OPERATION(
    QSExtra, 50, CabEnum,
    HostBool(_t_QSCabinet* cabinet,
             Callback<HostBool(_t_QSCabinet* cabinet, const char* key, i16 type, void* data)> procedure,
             void* data));
// All types but pointers, in the host's own form. Raises stream errors.
HOST_OPERATION(QSExtra, 51, CabWriteToStream, void(const _t_QSCabinet* cabinet, _t_QSStmRec* stream));
// New cabinet, equal to the written one. Damaged or foreign data raises kErrFailed.
HOST_OPERATION(QSExtra, 52, CabReadFromStream, _t_QSCabinet*(_t_QSStmRec* stream));

// Entries.

// True for any type, null entries included.
HOST_OPERATION(QSExtra, 53, CabKnown, HostBool(const _t_QSCabinet* cabinet, const char* key));
// -1 when absent.
HOST_OPERATION(QSExtra, 54, CabGetType, i16(const _t_QSCabinet* cabinet, const char* key));
HOST_OPERATION(QSExtra, 55, CabRemove, void(_t_QSCabinet* cabinet, const char* key));
// Value and place stay; an entry under the new key is replaced.
HOST_OPERATION(QSExtra, 56, CabRenameEntry,
               void(_t_QSCabinet* cabinet, const char* oldKey, const char* newKey));
// Removes the entry and gives its value to the caller; null, and no change, when absent or of another type.
HOST_OPERATION(QSExtra, 57, CabDetachText, _t_QSTextRec*(_t_QSCabinet* cabinet, const char* key));
HOST_OPERATION(QSExtra, 58, CabDetachCab, _t_QSCabinet*(_t_QSCabinet* cabinet, const char* key));

// Reading. An absent key or an entry of another type gives the default, or null; only CabGetInt and
// CabGetUns32 read each other's entries. What is returned belongs to the cabinet until the entry goes.

HOST_OPERATION(QSExtra, 59, CabGetBool,
               HostBool(const _t_QSCabinet* cabinet, const char* key, HostBool fallback));
HOST_OPERATION(QSExtra, 60, CabGetInt, i32(const _t_QSCabinet* cabinet, const char* key, i32 fallback));
HOST_OPERATION(QSExtra, 61, CabGetUns32, u32(const _t_QSCabinet* cabinet, const char* key, u32 fallback));
HOST_OPERATION(QSExtra, 62, CabGetAtom, Atom(const _t_QSCabinet* cabinet, const char* key, Atom fallback));
HOST_OPERATION(QSExtra, 63, CabGetDouble,
               double(const _t_QSCabinet* cabinet, const char* key, double fallback));
HOST_OPERATION(QSExtra, 64, CabGetString, const char*(const _t_QSCabinet* cabinet, const char* key));
HOST_OPERATION(QSExtra, 65, CabGetText, _t_QSTextRec*(const _t_QSCabinet* cabinet, const char* key));
HOST_OPERATION(QSExtra, 66, CabGetCab, _t_QSCabinet*(const _t_QSCabinet* cabinet, const char* key));
// Null and size 0 when absent or empty.
HOST_OPERATION(QSExtra, 67, CabGetBinary,
               const void*(const _t_QSCabinet* cabinet, const char* key, i32* size));
// Null unless stored under the same type name.
HOST_OPERATION(QSExtra, 68, CabGetPointerRaw,
               void*(const _t_QSCabinet* cabinet, const char* key, const char* typeName));

// Writing. Every put releases an earlier entry of the key, whatever its type. Texts, cabinets, strings, bytes
// and paths pass to the cabinet; a null text or cabinet removes the key.

HOST_OPERATION(QSExtra, 69, CabPutBool, void(_t_QSCabinet* cabinet, const char* key, HostBool value));
HOST_OPERATION(QSExtra, 70, CabPutInt, void(_t_QSCabinet* cabinet, const char* key, i32 value));
HOST_OPERATION(QSExtra, 71, CabPutUns32, void(_t_QSCabinet* cabinet, const char* key, u32 value));
HOST_OPERATION(QSExtra, 72, CabPutAtom, void(_t_QSCabinet* cabinet, const char* key, Atom value));
HOST_OPERATION(QSExtra, 73, CabPutDouble, void(_t_QSCabinet* cabinet, const char* key, double value));
HOST_OPERATION(QSExtra, 74, CabPutNull, void(_t_QSCabinet* cabinet, const char* key));
// Ends with a zero byte, a string led by FE FF with 00 00. Null is stored as a null string.
HOST_OPERATION(QSExtra, 75, CabPutString, void(_t_QSCabinet* cabinet, const char* key, char* string));
HOST_OPERATION(QSExtra, 76, CabPutText, void(_t_QSCabinet* cabinet, const char* key, _t_QSTextRec* text));
HOST_OPERATION(QSExtra, 77, CabPutCab, void(_t_QSCabinet* cabinet, const char* key, _t_QSCabinet* value));
// Null with size 0 is a valid empty entry.
HOST_OPERATION(QSExtra, 78, CabPutBinary,
               void(_t_QSCabinet* cabinet, const char* key, void* bytes, i32 size));
// `destroy` (may be null) runs when the entry goes, not for a null pointer. The type name is copied.
HOST_OPERATION(QSExtra, 79, CabPutPointerRaw,
               void(_t_QSCabinet* cabinet, const char* key, const char* typeName, void* pointer,
                    Callback<void(void*)> destroy));
// Stored as a nested cabinet; read back with hostCoreTool_CabGetPathName.
HOST_OPERATION(QSExtra, 80, CabPutPathName,
               void(_t_QSCabinet* cabinet, const char* key, _t_QSFileSysRec* fileSystem,
                    _t_QSPathNameRec* path));

// --- Dates: an instant in whole seconds with its own offset from UTC, or empty.
// Reading, moving or adding to an empty date raises kErrBadParameter, and so does a result outside the years
// 0 to 9999. An operation that raises leaves the date unchanged.

// Empty date, owned by the caller.
HOST_OPERATION(QSExtra, 81, DateNew, _t_QSDateRec*());
HOST_OPERATION(QSExtra, 82, DateDup, _t_QSDateRec*(const _t_QSDateRec* date));
HOST_OPERATION(QSExtra, 83, DateDestroy, void(_t_QSDateRec* date));
// Makes it empty.
HOST_OPERATION(QSExtra, 84, DateClear, void(_t_QSDateRec* date));
HOST_OPERATION(QSExtra, 85, DateCopy, void(_t_QSDateRec* to, const _t_QSDateRec* from));
// Weekday and millisecond are ignored; an impossible date raises kErrBadParameter.
HOST_OPERATION(QSExtra, 86, DateSetTimeRec, void(_t_QSDateRec* date, const _t_QSTimeRec* record));
// Format 1, a PDF date string; a missing zone is the machine's. Malformed text raises kErrBadParameter.
HOST_OPERATION(QSExtra, 87, DateSetFromString, void(_t_QSDateRec* date, const char* string, i8 format));
HOST_OPERATION(QSExtra, 88, DateSetToCurrentLocalTime, void(_t_QSDateRec* date));
HOST_OPERATION(QSExtra, 89, DateSetToCurrentUTCTime, void(_t_QSDateRec* date));
// Takes the machine's offset at that instant; the instant stays.
HOST_OPERATION(QSExtra, 90, DateSetLocalTimeOffset, void(_t_QSDateRec* date));
// Clock time in the date's own offset, cut to half hours.
HOST_OPERATION(QSExtra, 91, DateGetLocalTime, _t_QSTimeRec(const _t_QSDateRec* date));
HOST_OPERATION(QSExtra, 92, DateGetUTCTime, _t_QSTimeRec(const _t_QSDateRec* date));
// 1: PDF date string, 2: text for people. New block; null for an empty date or another format.
HOST_OPERATION(QSExtra, 93, DateGetTimeString, char*(const _t_QSDateRec* date, i8 format));
// -1, 0 or 1 by instant; an empty date comes first.
HOST_OPERATION(QSExtra, 94, DateCompare, i32(const _t_QSDateRec* a, const _t_QSDateRec* b));
// a - b.
HOST_OPERATION(QSExtra, 95, DateDifference,
               void(const _t_QSDateRec* a, const _t_QSDateRec* b, _t_QSTimeSpanRec* out));
HOST_OPERATION(QSExtra, 96, DateAddTimeSpan, void(_t_QSDateRec* date, const _t_QSTimeSpanRec* span));
HOST_OPERATION(QSExtra, 97, DateSubtractTimeSpan, void(_t_QSDateRec* date, const _t_QSTimeSpanRec* span));
// Years and months first, the day cut to the month's last, then days to seconds.
HOST_OPERATION(QSExtra, 98, DateAddCalendarSpan, void(_t_QSDateRec* date, const HostCalendarSpan* span));
HOST_OPERATION(QSExtra, 99, DateSubtractCalendarSpan, void(_t_QSDateRec* date, const HostCalendarSpan* span));

// --- Time spans: a signed 64-bit number of seconds.

HOST_OPERATION(QSExtra, 100, TimeSpanNew, _t_QSTimeSpanRec*());
HOST_OPERATION(QSExtra, 101, TimeSpanDup, _t_QSTimeSpanRec*(const _t_QSTimeSpanRec* span));
HOST_OPERATION(QSExtra, 102, TimeSpanDestroy, void(_t_QSTimeSpanRec* span));
HOST_OPERATION(QSExtra, 103, TimeSpanCopy, void(_t_QSTimeSpanRec* to, const _t_QSTimeSpanRec* from));
HOST_OPERATION(QSExtra, 104, TimeSpanSetInt32, void(_t_QSTimeSpanRec* span, i32 value));
HOST_OPERATION(QSExtra, 105, TimeSpanSetInt64, void(_t_QSTimeSpanRec* span, i32 high, u32 low));
// Signed decimal seconds; anything else raises kErrBadParameter.
HOST_OPERATION(QSExtra, 106, TimeSpanSetFromString, void(_t_QSTimeSpanRec* span, const char* string));
// `overflow` (may be null): 1 when the span does not fit, the result is then the nearest limit.
HOST_OPERATION(QSExtra, 107, TimeSpanGetInt32, i32(const _t_QSTimeSpanRec* span, HostBool* overflow));
// a + b and a - b.
HOST_OPERATION(QSExtra, 108, TimeSpanAdd,
               void(const _t_QSTimeSpanRec* a, const _t_QSTimeSpanRec* b, _t_QSTimeSpanRec* out));
HOST_OPERATION(QSExtra, 109, TimeSpanDiff,
               void(const _t_QSTimeSpanRec* a, const _t_QSTimeSpanRec* b, _t_QSTimeSpanRec* out));
HOST_OPERATION(QSExtra, 110, TimeSpanCompare, i32(const _t_QSTimeSpanRec* a, const _t_QSTimeSpanRec* b));
// Field by field, nothing carried over; `base` is not used.
HOST_OPERATION(QSExtra, 111, CalendarSpanAdd,
               void(const HostCalendarSpan* a, const HostCalendarSpan* b, const _t_QSDateRec* base,
                    HostCalendarSpan* out));
HOST_OPERATION(QSExtra, 112, CalendarSpanDiff,
               void(const HostCalendarSpan* a, const HostCalendarSpan* b, const _t_QSDateRec* base,
                    HostCalendarSpan* out));
// Compares `base` plus a with `base` plus b; a null base is 1 January 1970 UTC.
HOST_OPERATION(QSExtra, 113, CalendarSpanCompare,
               i32(const HostCalendarSpan* a, const HostCalendarSpan* b, const _t_QSDateRec* base));
