// Byte strings in either of two forms, told apart by their first two bytes:
// - plain: 8-bit bytes ended by a zero byte;
// - UCS: the bytes FE FF, UTF-16BE units, and the unit 00 00.
// Where both are accepted, two strings of different forms are treated as plain ones. Strings are never null
// where nothing else is said. Upper and lower case follow the process locale.
#pragma once

#include <cstdarg>
#include <cstring>

#include "plugin/foundation/base/memory.h"

inline bool isUCS(const char* s) { return static_cast<u8>(s[0]) == 0xFE && static_cast<u8>(s[1]) == 0xFF; }
inline u16 ucsUnit(const char* at) {
  return static_cast<u16>(static_cast<u8>(at[0]) << 8 | static_cast<u8>(at[1]));
}
inline void putUCSUnit(char* at, u16 unit) {
  at[0] = static_cast<char>(unit >> 8);
  at[1] = static_cast<char>(unit);
}

// --- length, equality, copies ---

// Bytes before the terminator; the prefix of a UCS string counts.
size_t miStrlen(const char* s);
// Bytes before the first 00 00 pair.
size_t miUCSStrlen(const char* bytes);
// Null is empty, and so is a UCS string of the prefix alone.
bool miStrEmpty(const char* s);
// Null equals only null.
bool miStrEq(const char* a, const char* b);
// A new block of host memory; null for null.
char* miCopyStrImpl(const char* s);

// --- order: less than, equal to or greater than 0 ---

int miStrcmp(const char* a, const char* b);
// Ignores case, in UCS strings that of units below 0x100.
int miStricmp(const char* a, const char* b);
// Over `count` bytes. Plain strings ignore case here, UCS strings don't.
int miStrncmp(const char* a, const char* b, size_t count);
// Byte pairs from the very first byte on, until both are 00 00.
int miUCSStrncmp(const char* a, const char* b, size_t count);
int miUCSStrnicmp(const char* a, const char* b, size_t count);
// Plain strings only.
int mdStricmp(const char* a, const char* b);

// --- search: null when there is none ---

const char* miStrchr(const char* s, int c);
const char* miStrrchr(const char* s, int c);
// The first byte pair with this value, the prefix included.
const char* miUCSStrchr_(const char* bytes, u16 unit);
const char* miStrstr(const char* s, const char* text);
// The first pair at which `text` begins, compared over its miStrlen.
const char* miUCSStrstr(const char* s, const char* text);
// Matches in a plain string that don't overlap, ignoring case. An empty text matches nothing.
i32 miCountStr(const char* s, const char* text);
// In units of machine order ended by 0; surrogate pairs count as one character.
const u16* miUCSStrchr(const u16* units, u32 character);
const u16* miUCSStrrchr(const u16* units, u32 character);

// --- trimming, in place; the answer says whether anything is left ---

// White space at both ends.
bool miStrip(char* s);
// White space everywhere, in the first 65,535 characters.
bool miStripAll(char* s);
// The same for units in machine order; a leading 0xFEFF stays. Null gives false.
bool miUCSStrip(u16* units);
bool miUCSStripAll(u16* units);

char* miStrlwr(char* s);
char* miStrupr(char* s);
void miTranslate(char* s, char from, char to);

// --- numbers ---

// The decimal number at the beginning, 0 when there is none. One of more than 32 bits stops at their limit.
i32 miAtoi(const char* s);
inline i32 miAtol(const char* s) { return miAtoi(s); }
// Answers buffer, which takes up to 12 bytes.
char* miItoa(i32 number, char* buffer);
// In radix 10 or 16; empty for any other. Null for a null buffer.
char* itoa(i32 number, char* buffer, i32 radix);
// Reads "." as well as the decimal separator of the process locale.
double mdAtof(const char* s);
i32 miFloor(double x);
i32 miCeil(double x);
// Halves go towards zero.
i32 miRoundToInt(double x);

// --- into buffers; operations that take a size never write behind it ---

inline void* miMemsetSAFE(void* to, int byte, size_t size) { return std::memset(to, byte, size); }
inline void* miMemcpySAFE(void* to, const void* from, size_t size) { return std::memcpy(to, from, size); }
inline void* miMemmoveSAFE(void* to, const void* from, size_t size) { return std::memmove(to, from, size); }
// strcpy and strcat as they are, without a bound.
inline char* miStrcpy_localSAFE(char* to, const char* from) { return std::strcpy(to, from); }
inline char* miStrcat_localSAFE(char* to, const char* from) { return std::strcat(to, from); }

// Either form, terminator included. The buffer must be large enough, as for miStrcatSAFE.
void miStrcpySAFE(char* to, const char* from);
// Keeps the form of `to`: behind a UCS string the prefix of another is dropped and plain bytes become units.
void miStrcatSAFE(char* to, const char* from);
// These answer whether everything fitted; else the text is cut and terminated.
bool miStrncpySAFE(char* to, const char* from, size_t size);
bool miStrncatSAFE(char* to, const char* from, size_t size);
// As strncpy: what doesn't fit is cut without a terminator.
bool miStrncpy_StandardSAFE(char* to, const char* from, size_t size);

// The buffer must hold the whole output.
int miSprintfSAFE(char* to, const char* format, ...) __attribute__((format(printf, 2, 3)));
int miVsprintfSAFE(char* to, const char* format, va_list arguments) __attribute__((format(printf, 2, 0)));
// Always terminated, unless size is 0. Answers the length that the whole output has.
int miSnprintfSAFE(char* to, size_t size, const char* format, ...) __attribute__((format(printf, 3, 4)));
int miVsnprintfSAFE(char* to, size_t size, const char* format, va_list arguments)
    __attribute__((format(printf, 3, 0)));

// Copies with every match of the pattern replaced, ignoring case in plain strings. The buffer must be large
// enough; a null replacement is an empty one, an empty pattern matches nothing.
void miReplaceStrSAFE(char* to, const char* from, const char* pattern, const char* replacement);
// Either form, with lengths in bytes. Writes two zero bytes behind the result. A null source is empty.
void miReplaceStrExSAFE(char* to, const char* from, const char* pattern, size_t patternLength,
                        const char* replacement, size_t replacementLength);

// --- characters ---

// Unicode white space as PDF forms know it; not quite what miIsspace knows.
bool miUCSIsSpace(u32 character);
// The six of ASCII; no byte above 0x7F.
bool miIsspace(char c);
bool miUCSIsComma(u32 character);
// Stores the partner, unless the pointer is null.
bool miUCSIsQuote(u32 character, u32* partner);
bool miUCSIsDigit(u32 character, bool onlyASCII);
inline char miGetUserNativeZeroDigit() { return '0'; }
inline bool miIsCurrentKeyBoardRightToLeft() { return false; }
// Swaps the bytes of each pair; an odd last byte isn't copied. Source and target may be the same.
void mdSwab(const char* from, char* to, size_t size);

// --- records in text lines, plain strings ---

// Copies what stands between two texts into a buffer of `size` bytes, cut when it is longer. Answers where
// the line goes on, null when the opening text isn't there. Without an opening text it starts at once,
// without a closing one it takes as much as fits.
const char* miSnarf(const char* source, const char* opening, const char* closing, char* out, size_t size);
// The next field of a comma-separated line, as a new block; *index moves behind it. Double quotes protect
// commas, a backslash the character behind it; with keepEscapes only "\," loses its backslash.
char* miSnarfEntry(const char* line, i32* index, bool keepEscapes);
// Takes "/../" with the item before it, and "/./", out of a path, in place.
void miSubstituteDots(char* path);
// The local time now, as ctime writes it when the format is null. Valid until the next call.
const char* miStrftime(const char* format);
