#include "plugin/library/ini_records.h"

#include <algorithm>
#include <charconv>
#include <cstdarg>
#include <string>
#include <string_view>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/text/strings.h"

struct IniRec : CmiAlloc {
  explicit IniRec(const char* name) : section(name) {}
  miBasicString section;
};

namespace {

constexpr size_t kLongestKey = 31, kLongestRecord = 255;
constexpr std::string_view kUCSPrefix = "\xFE\xFF", kSeparators = " ,";
constexpr size_t kDigitsOfUnit = 4;

std::string keyOf(const char* name, u16 index) {
  const std::string key = index == kIniNoIndex ? name : name + std::to_string(index);
  return key.substr(0, kLongestKey);
}

// --- writing ---

std::string fixedField(QSFixed value) {
  char text[130];
  hostQuenSupport_FixedToCString(value, text, sizeof text, 9);
  return text;
}

std::string stringField(const char* string) {
  if (!string || !isUCS(string)) return string ? string : "";
  constexpr size_t kMostUnits = 63;
  size_t units = miStrlen(string) / 2 - 1;
  if (units > kMostUnits) units = kMostUnits - 1;
  std::string field(kUCSPrefix);
  for (size_t i = 1; i <= units; ++i) {
    char digits[kDigitsOfUnit + 1];
    miSnprintfSAFE(digits, sizeof digits, "%04x", ucsUnit(string + 2 * i));
    field += digits;
  }
  return field;
}

std::string recordOf(std::string_view format, va_list values) {
  std::string record;
  for (size_t i = 0; i < format.size(); ++i) {
    if (i > 0) record += ' ';
    switch (format[i]) {
      case 'b':
        record += static_cast<u16>(va_arg(values, int)) ? 'Y' : 'N';
        break;
      case 'd':
      case 'l':
        record += std::to_string(va_arg(values, i32));
        break;
      case 'x':
        record += fixedField(va_arg(values, QSFixed));
        break;
      case 's':
        record += stringField(va_arg(values, const char*));
        break;
    }
  }
  return record.substr(0, kLongestRecord);
}

// --- reading ---

void readString(const std::string& rest, char* out, i32 size) {
  if (!rest.starts_with(kUCSPrefix)) {
    if (size > 0) miStrncpySAFE(out, rest.c_str(), size);
    return;
  }
  if (size < 4) return;
  const char* const end = out + size;
  out = std::ranges::copy(kUCSPrefix, out).out;
  for (size_t at = kUCSPrefix.size(); at + kDigitsOfUnit <= rest.size() && end - out >= 4;
       at += kDigitsOfUnit) {
    u16 unit = 0;
    const char* const last = rest.data() + at + kDigitsOfUnit;
    // Fields that were written behind the string are no units.
    if (std::from_chars(rest.data() + at, last, unit, 16).ptr != last) break;
    putUCSUnit(out, unit);
    out += 2;
  }
  putUCSUnit(out, 0);
}

void readFields(std::string rest, std::string_view format, va_list variables) {
  for (const char kind : format) {
    if (rest.empty()) return;
    // The first field, too, may have blanks in front. A comma ends a number also where the locale would take
    // it for the point.
    const size_t start = std::min(rest.find_first_not_of(kSeparators), rest.size());
    const std::string field = rest.substr(start, rest.find_first_of(kSeparators, start) - start);
    switch (kind) {
      case 'b':
        *va_arg(variables, HostBool*) = field.starts_with('Y');
        break;
      case 'd':
        *va_arg(variables, i16*) = static_cast<i16>(miAtoi(field.c_str()));
        break;
      case 'l':
        *va_arg(variables, i32*) = miAtol(field.c_str());
        break;
      case 'f':
        *va_arg(variables, float*) = static_cast<float>(mdAtof(field.c_str()));
        break;
      case 'x':
        *va_arg(variables, QSFixed*) =
            saturate<QSFixed>(static_cast<float>(mdAtof(field.c_str())) * 65536.0 + 0.5);
        break;
      case 's': {
        char* const out = va_arg(variables, char*);
        return readString(rest, out, va_arg(variables, int));
      }
      default:
        continue;
    }
    rest.erase(0, rest.find_first_not_of(kSeparators, start + field.size()));
  }
}

}  // namespace

IniRec* Ini_New() { return new IniRec("VERANE"); }
void Ini_Delete(IniRec* ini) { delete ini; }
void Ini_SetSection(IniRec* ini, const char* section) { ini->section.assign(section); }

HostBool Ini_Printf(IniRec* ini, const char* name, u16 index, const char* format, ...) {
  va_list values;
  va_start(values, format);
  std::string record = recordOf(format, values);
  va_end(values);
  // The host ends a string that begins with FE FF only at a pair of zeros, wherever its pairs begin.
  record.append(2, '\0');
  hostQuenViewUserInterface_PrefSetString(ini->section.c_str(), keyOf(name, index).c_str(), record.c_str());
  return true;
}

HostBool Ini_Scanf(IniRec* ini, const char* name, u16 index, const char* format, ...) {
  const HostBlock<char> stored(hostQuenView_PrefGetString(ini->section.c_str(), keyOf(name, index).c_str()));
  if (!stored || !*stored) return false;
  va_list variables;
  va_start(variables, format);
  readFields(std::string(stored.get()).substr(0, kLongestRecord), format, variables);
  va_end(variables);
  return true;
}

HostBool Ini_SaveString(const char* section, const char* key, const char* string) {
  IniRec ini(section);
  return Ini_Printf(&ini, key, kIniNoIndex, "s", string);
}

i32 Ini_ReadString(const char* section, const char* key, const char* fallback, char* out, i16 size) {
  if (!out || size < 1) return 0;
  IniRec ini(section);
  *out = 0;
  if (!Ini_Scanf(&ini, key, kIniNoIndex, "s", out, size)) miStrncpySAFE(out, fallback ? fallback : "", size);
  return static_cast<i32>(miStrlen(out));
}

HostBool Ini_SaveInt(const char* section, const char* key, i32 number) {
  return Ini_SaveString(section, key, std::to_string(number).c_str());
}

i32 Ini_ReadInt(const char* section, const char* key, i32 fallback) {
  IniRec ini(section);
  i32 number = fallback;
  Ini_Scanf(&ini, key, kIniNoIndex, "l", &number);
  return number;
}

void Ini_SaveURL(const char* name, std::span<const char* const> strings) {
  IniRec ini("URL");
  for (size_t i = 0; i < strings.size(); ++i)
    if (strings[i]) Ini_Printf(&ini, name, static_cast<u16>(i), "s", strings[i]);
}

void Ini_RestoreURL(const char* name, std::span<char* const> buffers, i32 bufferSize) {
  IniRec ini("URL");
  for (size_t i = 0; i < buffers.size(); ++i)
    if (buffers[i]) Ini_Scanf(&ini, name, static_cast<u16>(i), "s", buffers[i], bufferSize);
}
