#include "plugin/foundation/text/strings.h"

#include <strings.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>

#include "host/api/userinterface.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/saturate.h"

namespace {

constexpr size_t kMostStripSteps = 65535;

int order(int difference) { return (difference > 0) - (difference < 0); }
u8 lower(char c) { return static_cast<u8>(std::tolower(static_cast<u8>(c))); }
bool areUCS(const char* a, const char* b) { return isUCS(a) && isUCS(b); }
size_t terminatorOf(const char* s) { return isUCS(s) ? 2 : 1; }

int compareUCS(const char* a, const char* b, bool ignoreCase) {
  for (a += 2, b += 2;; a += 2, b += 2) {
    u16 x = ucsUnit(a), y = ucsUnit(b);
    if (ignoreCase && x < 0x100 && y < 0x100) x = lower(a[1]), y = lower(b[1]);
    if (x != y) return order(x - y);
    if (!x) return 0;
  }
}

int comparePairs(const char* a, const char* b, size_t count, bool ignoreCase) {
  const auto second = [&](const char* pair) {
    return ignoreCase && !pair[0] ? lower(pair[1]) : static_cast<u8>(pair[1]);
  };
  for (size_t i = 0; i < count; i += 2, a += 2, b += 2) {
    if (a[0] != b[0]) return order(static_cast<u8>(a[0]) - static_cast<u8>(b[0]));
    if (i + 1 == count) break;
    if (second(a) != second(b)) return order(second(a) - second(b));
    if (!a[0] && !a[1]) break;
  }
  return 0;
}

const char* findIgnoringCase(const char* s, const char* text) {
  const size_t length = std::strlen(text);
  for (; *s; ++s)
    if (!miStrncmp(s, text, length)) return s;
  return nullptr;
}

// A string as characters, whatever it consists of, so that trimming is written once.
struct PlainCharacters {
  char* at;
  u16 get(size_t i) const { return static_cast<u8>(at[i]); }
  void put(size_t i, u16 c) { at[i] = static_cast<char>(c); }
  static bool isSpace(u16 c) { return miIsspace(static_cast<char>(c)); }
};
struct UCSCharacters {
  char* at;
  u16 get(size_t i) const { return ucsUnit(at + 2 * i); }
  void put(size_t i, u16 unit) { putUCSUnit(at + 2 * i, unit); }
  static bool isSpace(u16 unit) { return miUCSIsSpace(unit); }
};
struct MachineCharacters {
  u16* at;
  u16 get(size_t i) const { return at[i]; }
  void put(size_t i, u16 unit) { at[i] = unit; }
  static bool isSpace(u16 unit) { return miUCSIsSpace(unit); }
};

template <class Characters>
bool strip(Characters s) {
  const size_t start = s.get(0) == 0xFEFF ? 1 : 0;
  size_t from = start;
  while (s.get(from) && s.isSpace(s.get(from))) ++from;
  size_t end = from;
  while (s.get(end)) ++end;
  while (end > from && s.isSpace(s.get(end - 1))) --end;
  size_t to = start;
  while (from < end) s.put(to++, s.get(from++));
  s.put(to, 0);
  return to > start;
}

template <class Characters>
bool stripAll(Characters s) {
  const size_t start = s.get(0) == 0xFEFF ? 1 : 0;
  size_t to = start;
  for (size_t from = start; const u16 c = s.get(from); ++from)
    if (from - start >= kMostStripSteps || !s.isSpace(c)) s.put(to++, c);
  s.put(to, 0);
  return to > start;
}

// Calls found(position) for each character equal to the one wanted, until it answers false.
template <class Found>
void eachMatch(const u16* units, u32 character, Found found) {
  while (*units) {
    const u16* at = units;
    u32 here = *units++;
    if ((here & 0xF800) == 0xD800) {
      if (!*units) return;
      here = (here - 0xD800) * 1024 + (*units++ - 0xDC00) + 0x10000;
    }
    if (here == character && !found(at)) return;
  }
}

// Writes the text without a terminator and answers where it ends.
char* replaceAll(char* to, const char* from, const char* pattern, size_t patternLength,
                 const char* replacement, size_t replacementLength) {
  const bool ucs = isUCS(from);
  const size_t step = ucs ? 2 : 1;
  const char* end = from + miStrlen(from);
  while (from < end) {
    const bool fits = patternLength && patternLength <= static_cast<size_t>(end - from);
    if (fits && !(ucs ? miUCSStrncmp : miStrncmp)(from, pattern, patternLength)) {
      to = std::copy_n(replacement, replacement ? replacementLength : 0, to);
      from += patternLength;
    } else {
      to = std::copy_n(from, step, to);
      from += step;
    }
  }
  return to;
}

}  // namespace

// --- length, equality, copies ---

size_t miStrlen(const char* s) { return isUCS(s) ? miUCSStrlen(s) : std::strlen(s); }

size_t miUCSStrlen(const char* bytes) {
  size_t length = 0;
  while (ucsUnit(bytes + length)) length += 2;
  return length;
}

bool miStrEmpty(const char* s) { return !s || (isUCS(s) ? !ucsUnit(s + 2) : !*s); }

bool miStrEq(const char* a, const char* b) { return a && b ? !miStrcmp(a, b) : a == b; }

char* miCopyStrImpl(const char* s) {
  if (!s) return nullptr;
  const size_t length = miStrlen(s);
  char* copy = static_cast<char*>(QSSureMalloc(length + 2));
  std::memcpy(copy, s, length);
  putUCSUnit(copy + length, 0);
  return copy;
}

// --- order ---

int miStrcmp(const char* a, const char* b) {
  return areUCS(a, b) ? compareUCS(a, b, false) : std::strcmp(a, b);
}
int miStricmp(const char* a, const char* b) {
  return areUCS(a, b) ? compareUCS(a, b, true) : strcasecmp(a, b);
}
int miStrncmp(const char* a, const char* b, size_t count) {
  return areUCS(a, b) ? miUCSStrncmp(a, b, count) : strncasecmp(a, b, count);
}
int miUCSStrncmp(const char* a, const char* b, size_t count) { return comparePairs(a, b, count, false); }
int miUCSStrnicmp(const char* a, const char* b, size_t count) { return comparePairs(a, b, count, true); }

int mdStricmp(const char* a, const char* b) {
  while (*a && lower(*a) == lower(*b)) ++a, ++b;
  return order(lower(*a) - lower(*b));
}

// --- search ---

const char* miStrchr(const char* s, int c) {
  return isUCS(s) ? miUCSStrchr_(s, static_cast<u16>(c)) : std::strchr(s, c);
}

const char* miStrrchr(const char* s, int c) {
  if (!isUCS(s)) return std::strrchr(s, c);
  const char* last = nullptr;
  for (; const u16 unit = ucsUnit(s); s += 2)
    if (unit == c) last = s;
  return last;
}

const char* miUCSStrchr_(const char* bytes, u16 unit) {
  for (; const u16 here = ucsUnit(bytes); bytes += 2)
    if (here == unit) return bytes;
  return nullptr;
}

const char* miStrstr(const char* s, const char* text) { return std::strstr(s, text); }

const char* miUCSStrstr(const char* s, const char* text) {
  size_t length = miStrlen(text);
  // The prefix stands only at the beginning of a string; with it the text would be found nowhere else.
  if (isUCS(text)) text += 2, length -= 2;
  for (; ucsUnit(s); s += 2)
    if (!miUCSStrncmp(s, text, length)) return s;
  return nullptr;
}

i32 miCountStr(const char* s, const char* text) {
  if (!*text) return 0;
  i32 count = 0;
  while ((s = findIgnoringCase(s, text))) ++count, s += std::strlen(text);
  return count;
}

const u16* miUCSStrchr(const u16* units, u32 character) {
  const u16* first = nullptr;
  eachMatch(units, character, [&](const u16* at) { return first = at, false; });
  return first;
}

const u16* miUCSStrrchr(const u16* units, u32 character) {
  const u16* last = nullptr;
  eachMatch(units, character, [&](const u16* at) { return last = at, true; });
  return last;
}

// --- trimming ---

bool miStrip(char* s) { return isUCS(s) ? strip(UCSCharacters{s}) : strip(PlainCharacters{s}); }
bool miStripAll(char* s) { return isUCS(s) ? stripAll(UCSCharacters{s}) : stripAll(PlainCharacters{s}); }
bool miUCSStrip(u16* units) { return units && strip(MachineCharacters{units}); }
bool miUCSStripAll(u16* units) { return units && stripAll(MachineCharacters{units}); }

char* miStrlwr(char* s) {
  for (char* at = s; *at; ++at) *at = static_cast<char>(std::tolower(static_cast<u8>(*at)));
  return s;
}
char* miStrupr(char* s) {
  for (char* at = s; *at; ++at) *at = static_cast<char>(std::toupper(static_cast<u8>(*at)));
  return s;
}
void miTranslate(char* s, char from, char to) { std::replace(s, s + std::strlen(s), from, to); }

// --- numbers ---

i32 miAtoi(const char* s) { return saturate<i32>(std::strtol(s, nullptr, 10)); }

char* miItoa(i32 number, char* buffer) {
  std::sprintf(buffer, "%d", number);
  return buffer;
}

char* itoa(i32 number, char* buffer, i32 radix) {
  if (!buffer) return nullptr;
  if (radix == 10)
    std::sprintf(buffer, "%d", number);
  else if (radix == 16)
    std::sprintf(buffer, "%x", static_cast<u32>(number));
  else
    *buffer = 0;
  return buffer;
}

double mdAtof(const char* s) {
  const char separator = hostQuenViewUserInterface_GetDecimalSeparator();
  const char* dot = std::strchr(s, '.');
  if (separator == '.' || !dot) return std::atof(s);
  miBasicString number = s;
  number[dot - s] = separator;
  return std::atof(number.c_str());
}

i32 miFloor(double x) { return saturate<i32>(std::floor(x)); }
i32 miCeil(double x) { return saturate<i32>(std::ceil(x)); }

i32 miRoundToInt(double x) {
  const double whole = std::trunc(x), rest = x - whole;
  return saturate<i32>(whole + (rest > 0.5) - (rest < -0.5));
}

// --- into buffers ---

void miStrcpySAFE(char* to, const char* from) { std::memcpy(to, from, miStrlen(from) + terminatorOf(from)); }

void miStrcatSAFE(char* to, const char* from) { miStrncatSAFE(to, from, SIZE_MAX); }

bool miStrncpySAFE(char* to, const char* from, size_t size) {
  const size_t terminator = terminatorOf(from);
  size -= size % terminator;
  if (size < terminator) return false;
  const size_t length = miStrlen(from);
  const size_t copied = std::min(length, size - terminator);
  std::memcpy(to, from, copied);
  std::memset(to + copied, 0, terminator);
  return copied == length;
}

bool miStrncatSAFE(char* to, const char* from, size_t size) {
  if (!*to && isUCS(from)) return miStrncpySAFE(to, from, size);
  size_t length = miStrlen(to);
  if (!isUCS(to)) {
    if (length >= size) return false;
    const size_t added = std::strlen(from), copied = std::min(added, size - length - 1);
    std::memcpy(to + length, from, copied);
    to[length + copied] = 0;
    return copied == added;
  }
  const bool pairs = isUCS(from);
  if (pairs) from += 2;
  if (length + 2 > size) return false;
  for (;; length += 2, from += pairs ? 2 : 1) {
    const u16 unit = pairs ? ucsUnit(from) : static_cast<u8>(*from);
    const bool fits = !unit || size - length >= 4;
    putUCSUnit(to + length, fits ? unit : 0);
    if (!unit || !fits) return fits;
  }
}

bool miStrncpy_StandardSAFE(char* to, const char* from, size_t size) {
  const bool fits = miStrlen(from) + terminatorOf(from) <= size;
  if (fits)
    miStrcpySAFE(to, from);
  else
    std::memcpy(to, from, size);
  return fits;
}

int miSprintfSAFE(char* to, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int length = miVsprintfSAFE(to, format, arguments);
  va_end(arguments);
  return length;
}

int miVsprintfSAFE(char* to, const char* format, va_list arguments) {
  return std::vsprintf(to, format, arguments);
}

int miSnprintfSAFE(char* to, size_t size, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int length = miVsnprintfSAFE(to, size, format, arguments);
  va_end(arguments);
  return length;
}

int miVsnprintfSAFE(char* to, size_t size, const char* format, va_list arguments) {
  const int length = std::vsnprintf(to, size, format, arguments);
  if (size) to[size - 1] = 0;
  return length;
}

void miReplaceStrSAFE(char* to, const char* from, const char* pattern, const char* replacement) {
  *replaceAll(to, from, pattern, std::strlen(pattern), replacement,
              replacement ? std::strlen(replacement) : 0) = 0;
}

void miReplaceStrExSAFE(char* to, const char* from, const char* pattern, size_t patternLength,
                        const char* replacement, size_t replacementLength) {
  putUCSUnit(from ? replaceAll(to, from, pattern, patternLength, replacement, replacementLength) : to, 0);
}

// --- characters ---

bool miUCSIsSpace(u32 character) {
  static constexpr struct {
    u16 first, last;
  } spaces[] = {{0x0001, 0x000A}, {0x000D, 0x000D}, {0x0020, 0x0020}, {0x00A0, 0x00A0},
                {0x2001, 0x2003}, {0x2007, 0x200B}, {0x3000, 0x3000}, {0xE009, 0xE009},
                {0xFEFF, 0xFEFF}, {0xFF01, 0xFF01}, {0xFF9F, 0xFF9F}};
  return std::any_of(std::begin(spaces), std::end(spaces),
                     [&](const auto& range) { return character >= range.first && character <= range.last; });
}

bool miIsspace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

bool miUCSIsComma(u32 character) { return character == 0x002C || character == 0x3001 || character == 0xFF0C; }

bool miUCSIsQuote(u32 character, u32* partner) {
  static constexpr struct {
    u16 left, right;
  } quotes[] = {{0x0022, 0x0022}, {0x0027, 0x0027}, {0x00AB, 0x00BB}, {0x2018, 0x2019},
                {0x201A, 0x201B}, {0x201C, 0x201D}, {0x201E, 0x201F}, {0x2039, 0x203A}};
  for (const auto& [left, right] : quotes) {
    if (character != left && character != right) continue;
    if (partner) *partner = character == left ? right : left;
    return true;
  }
  return false;
}

bool miUCSIsDigit(u32 character, bool onlyASCII) {
  const auto isDigitFrom = [&](u32 zero) { return character >= zero && character < zero + 10; };
  return isDigitFrom('0') ||
         (!onlyASCII && (isDigitFrom(0x0660) || isDigitFrom(0x06F0) || isDigitFrom(0x0966)));
}

void mdSwab(const char* from, char* to, size_t size) {
  for (size_t i = 0; i + 1 < size; i += 2) {
    const char first = from[i];
    to[i] = from[i + 1];
    to[i + 1] = first;
  }
}

// --- records in text lines ---

const char* miSnarf(const char* source, const char* opening, const char* closing, char* out, size_t size) {
  if (size) *out = 0;
  if (!source) return nullptr;
  if (!miStrEmpty(opening)) {
    source = findIgnoringCase(source, opening);
    if (!source) return nullptr;
    source += std::strlen(opening);
  }
  const char* end = miStrEmpty(closing) ? nullptr : findIgnoringCase(source, closing);
  const size_t length = end ? end - source : std::strlen(source);
  const size_t copied = size ? std::min(length, size - 1) : 0;
  if (size) {
    std::memcpy(out, source, copied);
    out[copied] = 0;
  }
  if (miStrEmpty(closing)) return source + copied;
  return end ? end + std::strlen(closing) : source + length;
}

char* miSnarfEntry(const char* line, i32* index, bool keepEscapes) {
  const char* at = line + *index;
  while (miIsspace(*at)) ++at;
  miBasicString field;
  for (bool quoted = false; *at && (quoted || *at != ','); ++at) {
    if (*at == '"') {
      quoted = !quoted;
    } else if (*at != '\\') {
      field += *at;
    } else {
      const char next = at[1];
      if (keepEscapes && next != ',') field += '\\';
      if (!next) continue;
      ++at;
      field += keepEscapes ? next : next == 'n' ? '\n' : next == 'r' ? '\r' : next;
    }
  }
  *index = static_cast<i32>(at - line) + (*at == ',');
  while (!field.empty() && miIsspace(field.back())) field.pop_back();
  return static_cast<char*>(miCopyMem(field.c_str(), field.size() + 1));
}

void miSubstituteDots(char* path) {
  const auto closeGap = [](char* to, const char* from) { std::memmove(to, from, std::strlen(from) + 1); };
  while (char* dots = std::strstr(path, "/../")) {
    char* item = dots;
    while (item > path && item[-1] != '/') --item;
    // What begins at the root stays there.
    closeGap(dots == path ? path + 1 : item, dots + 4);
  }
  while (char* dot = std::strstr(path, "/./")) closeGap(dot, dot + 2);
}

const char* miStrftime(const char* format) {
  static char buffer[130];
  const std::time_t now = std::time(nullptr);
  std::tm local = {};
  localtime_r(&now, &local);
  if (!format)
    asctime_r(&local, buffer);
  else if (!std::strftime(buffer, sizeof buffer, format, &local))
    *buffer = 0;
  if (const size_t length = std::strlen(buffer); length && buffer[length - 1] == '\n') buffer[length - 1] = 0;
  return buffer;
}
