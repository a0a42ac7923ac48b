#include "host/values/text.h"

#include <algorithm>
#include <cstdarg>
#include <memory>

#include "host/api/extra.h"
#include "host/api/scriptinterface.h"
#include "host/core/journal.h"
#include "host/core/memory.h"
#include "host/core/provide.h"
#include "host/core/work.h"

_t_QSTextRec::_t_QSTextRec(const _t_QSTextRec& other) { *this = other; }

_t_QSTextRec& _t_QSTextRec::operator=(const _t_QSTextRec& other) {
  host::work.spend(std::ssize(other.units()));
  set(host::PdfText(other.content_));
  return *this;
}

void _t_QSTextRec::set(host::PdfText content) {
  content_ = std::move(content);
  encoded_.clear();
}

void _t_QSTextRec::setUnits(std::u16string units) {
  host::work.spend(std::ssize(units));
  content_.units = std::move(units);
  encoded_.clear();
}

const char* _t_QSTextRec::encoded(host::Encoding encoding) const {
  auto at = encoded_.find(encoding);
  if (at == encoded_.end())
    at = encoded_.emplace(encoding, host::encode(units(), encoding).append(3, '\0')).first;
  return at->second.data();
}

namespace host {

const _t_QSTextRec& orEmpty(const _t_QSTextRec* text) {
  static const _t_QSTextRec empty;
  return text ? *text : empty;
}

namespace {

std::string_view sized(const void* bytes, i32 length) {
  return bytes && length > 0 ? std::string_view(static_cast<const char*>(bytes), size_t(length))
                             : std::string_view();
}

Encoding unicodeEncoding(i16 format) {
  return format == kTextUtf8 ? Encoding::Utf8 : format == kTextUtf16BE ? Encoding::Utf16BE : Encoding::Utf16;
}

void set(_t_QSTextRec* text, std::string_view bytes, Encoding encoding) {
  text->set({decode(bytes, encoding)});
}

void setTerminated(_t_QSTextRec* text, const void* bytes, Encoding encoding) {
  set(text, terminated(bytes, encoding), encoding);
}

// --- replacing the content; New makes the operation that gives a new text from the same arguments

void setPdfString(_t_QSTextRec* text, const char* string) {
  text->set(readPdfString(terminatedPdfString(string)));
}
void setSizedPdfString(_t_QSTextRec* text, const char* string, i32 length) {
  text->set(readPdfString(sized(string, length)));
}
void setEncoded(_t_QSTextRec* text, const char* string, HostEncoding encoding) {
  setTerminated(text, string, encodingNamed(encoding));
}
void setSizedEncoded(_t_QSTextRec* text, const char* string, i32 length, HostEncoding encoding) {
  set(text, sized(string, length), encodingNamed(encoding));
}
void setScriptBytes(_t_QSTextRec* text, const char* string, i32) {
  setTerminated(text, string, Encoding::Utf8);
}
void setSizedScriptBytes(_t_QSTextRec* text, const char* string, i32 length, i32) {
  set(text, sized(string, length), Encoding::Utf8);
}
void setUnicode(_t_QSTextRec* text, const void* units, i16 format) {
  setTerminated(text, units, unicodeEncoding(format));
}
void setSizedUnicode(_t_QSTextRec* text, const void* units, i32 length, i16 format) {
  set(text, sized(units, length), unicodeEncoding(format));
}
template <class Number>
void setNumber(_t_QSTextRec* text, Number value) {
  set(text, std::to_string(value), Encoding::Utf8);
}

template <auto set, class = decltype(set)>
struct New;
template <auto set, class... Arguments>
struct New<set, void (*)(_t_QSTextRec*, Arguments...)> {
  static _t_QSTextRec* text(Arguments... arguments) {
    auto made = std::make_unique<_t_QSTextRec>();
    set(made.get(), arguments...);
    return made.release();
  }
};

_t_QSTextRec* newText() { return new _t_QSTextRec; }
_t_QSTextRec* dup(const _t_QSTextRec* text) { return text ? new _t_QSTextRec(*text) : nullptr; }
void destroy(_t_QSTextRec* text) { delete text; }
void copy(_t_QSTextRec* to, const _t_QSTextRec* from) { *to = orEmpty(from); }
void makeEmpty(_t_QSTextRec* text) { text->set({}); }
void setLanguage(_t_QSTextRec* text, u16 language) { text->setLanguage(language); }
void setCountry(_t_QSTextRec* text, u16 country) { text->setCountry(country); }

// --- reading

const char16_t* getUnicode(const _t_QSTextRec* text) {
  return reinterpret_cast<const char16_t*>(orEmpty(text).encoded(Encoding::Utf16));
}
const char* getEncoded(const _t_QSTextRec* text, HostEncoding encoding) {
  return orEmpty(text).encoded(encodingNamed(encoding));
}
const char* getScriptBytes(const _t_QSTextRec* text, i32) { return orEmpty(text).encoded(Encoding::Utf8); }

char* getCopy(const _t_QSTextRec* text, Encoding encoding) {
  return newBlock(encode(orEmpty(text).units(), encoding));
}
char* getPdfStringCopy(const _t_QSTextRec* text, i32* length) {
  const _t_QSTextRec& from = orEmpty(text);
  const std::string bytes = writePdfString(from.units(), from.language(), from.country());
  if (length) *length = i32(bytes.size());
  return newBlock(bytes);
}
void* getUnicodeCopy(const _t_QSTextRec* text, i16 format) { return getCopy(text, unicodeEncoding(format)); }
char* getEncodedCopy(const _t_QSTextRec* text, HostEncoding encoding) {
  return getCopy(text, encodingNamed(encoding));
}
char* getScriptBytesCopy(const _t_QSTextRec* text, i32) { return getCopy(text, Encoding::Utf8); }

// --- comparing and changing

HostBool isEmpty(const _t_QSTextRec* text) { return orEmpty(text).units().empty(); }

i32 compare(const _t_QSTextRec* a, const _t_QSTextRec* b) {
  const int order = orEmpty(a).units().compare(orEmpty(b).units());
  return (order > 0) - (order < 0);
}

void cat(_t_QSTextRec* to, const _t_QSTextRec* from) {
  to->setUnits(std::u16string(to->units()).append(orEmpty(from).units()));
}

void catMany(_t_QSTextRec* to, const _t_QSTextRec* first, ...) {
  std::u16string units(to->units());
  va_list more;
  va_start(more, first);
  for (const _t_QSTextRec* text = first; text; text = va_arg(more, const _t_QSTextRec*))
    units += text->units();
  va_end(more);
  to->setUnits(std::move(units));
}

void replaceAll(_t_QSTextRec* text, std::u16string_view find, const _t_QSTextRec* by) {
  const std::u16string_view units = text->units();
  size_t from = 0, at = find.empty() ? units.npos : units.find(find);
  if (at == units.npos) return;
  std::u16string result;
  for (; at != units.npos; at = units.find(find, from)) {
    result.append(units, from, at - from).append(orEmpty(by).units());
    from = at + find.size();
  }
  text->setUnits(result.append(units, from));
}
void replace(_t_QSTextRec* text, const _t_QSTextRec* find, const _t_QSTextRec* by) {
  replaceAll(text, orEmpty(find).units(), by);
}
void replaceCString(_t_QSTextRec* text, const char* find, const _t_QSTextRec* by) {
  replaceAll(text, decode(terminated(find, Encoding::Utf8), Encoding::Utf8), by);
}

void prepareForDisplay(_t_QSTextRec* text) { note("TextPrepareForDisplay " + utf8(text)); }
void applyUIFilter(_t_QSTextRec* text, i16 filter) {
  note("TextApplyUIFilter " + utf8(text) + " " + std::to_string(filter));
}

// --- encodings

HostEncoding bestEncoding(const _t_QSTextRec* text, HostEncoding preferred) {
  const Encoding encoding = encodingNamed(preferred);
  return nameOf(fits(orEmpty(text).units(), encoding) ? encoding : Encoding::Utf8);
}

HostEncoding encodingForCode(i32 script) {
  return script == kScriptLatin ? kWinAnsiEncoding : kPlatformEncoding;
}

struct UnitRange {
  char16_t first, last;
};
constexpr UnitRange kKana[] = {{0x3041, 0x30FF}, {0x31F0, 0x31FF}, {0xFF66, 0xFF9F}};
constexpr UnitRange kHangul[] = {
    {0x1100, 0x11FF}, {0x3131, 0x318E}, {0xA960, 0xA97F}, {0xAC00, 0xD7FF}, {0xFFA0, 0xFFDC}};
// The last range: high surrogates of the two planes that hold nothing but Han characters.
constexpr UnitRange kHan[] = {{0x3400, 0x4DBF}, {0x4E00, 0x9FFF}, {0xF900, 0xFAFF}, {0xD840, 0xD8BF}};

template <size_t count>
bool hasAny(std::u16string_view text, const UnitRange (&ranges)[count]) {
  return std::any_of(text.begin(), text.end(), [&](char16_t unit) {
    return std::any_of(std::begin(ranges), std::end(ranges),
                       [&](UnitRange range) { return unit >= range.first && unit <= range.last; });
  });
}

constexpr u16 pair(const char (&letters)[3]) { return u16(letters[0] << 8 | letters[1]); }

i32 bestScript(const _t_QSTextRec* handle, i32) {
  const _t_QSTextRec& text = orEmpty(handle);
  if (hasAny(text.units(), kKana)) return kScriptJapanese;
  if (hasAny(text.units(), kHangul)) return kScriptKorean;
  if (!hasAny(text.units(), kHan)) return kScriptLatin;
  if (text.language() == pair("ja")) return kScriptJapanese;
  if (text.language() == pair("ko")) return kScriptKorean;
  const bool isTraditional = text.country() == pair("TW") || text.country() == pair("HK");
  return isTraditional ? kScriptTraditionalChinese : kScriptSimplifiedChinese;
}

HostEncoding bestEncodingWithPref(const char* utf16be, i32 length, HostEncoding preferred) {
  const std::u16string text = decode(sized(utf16be, length), Encoding::Utf16BE);
  for (Encoding encoding : {encodingNamed(preferred), Encoding::PdfDoc, Encoding::ShiftJis})
    if (fits(text, encoding)) return nameOf(encoding);
  return kPlatformEncoding;
}

const Provided provided{
    {hostQSExtra_TextNew, newText},
    {hostQSExtra_TextDup, dup},
    {hostQSExtra_TextDestroy, destroy},
    {hostQSExtra_TextFromPdfString, New<setPdfString>::text},
    {hostQSExtra_TextFromSizedPdfString, New<setSizedPdfString>::text},
    {hostQSExtra_TextFromEncoded, New<setEncoded>::text},
    {hostQSExtra_TextFromSizedEncoded, New<setSizedEncoded>::text},
    {hostQSExtra_TextFromScriptBytes, New<setScriptBytes>::text},
    {hostQSExtra_TextFromSizedScriptBytes, New<setSizedScriptBytes>::text},
    {hostQSExtra_TextFromUnicode, New<setUnicode>::text},
    {hostQSExtra_TextFromSizedUnicode, New<setSizedUnicode>::text},
    {hostQSExtra_TextFromInt32, New<setNumber<i32>>::text},
    {hostQSExtra_TextFromUns32, New<setNumber<u32>>::text},
    {hostQSExtra_TextSetPdfString, setPdfString},
    {hostQSExtra_TextSetEncoded, setEncoded},
    {hostQSExtra_TextSetScriptBytes, setScriptBytes},
    {hostQSExtra_TextSetUnicode, setUnicode},
    {hostQSExtra_TextSetSizedUnicode, setSizedUnicode},
    {hostQSExtra_TextCopy, copy},
    {hostQSExtra_TextMakeEmpty, makeEmpty},
    {hostQSExtra_TextSetLanguage, setLanguage},
    {hostQSExtra_TextSetCountry, setCountry},
    {hostQSExtra_TextGetUnicode, getUnicode},
    {hostQSExtra_TextGetEncoded, getEncoded},
    {hostQSExtra_TextGetScriptBytes, getScriptBytes},
    {hostQSExtra_TextGetPdfStringCopy, getPdfStringCopy},
    {hostQSExtra_TextGetUnicodeCopy, getUnicodeCopy},
    {hostQSExtra_TextGetEncodedCopy, getEncodedCopy},
    {hostQSExtra_TextGetScriptBytesCopy, getScriptBytesCopy},
    {hostQSExtra_TextIsEmpty, isEmpty},
    {hostQSExtra_TextCompare, compare},
    {hostQSExtra_TextCompareCaseSensitive, compare},
    {hostQSExtra_TextCat, cat},
    {hostQSExtra_TextCatMany, catMany},
    {hostQSExtra_TextReplace, replace},
    {hostQSExtra_TextReplaceCString, replaceCString},
    {hostQSExtra_TextPrepareForDisplay, prepareForDisplay},
    {hostQSExtra_TextApplyUIFilter, applyUIFilter},
    {hostQSExtra_TextGetBestEncoding, bestEncoding},
    {hostQSExtra_TextGetBestScript, bestScript},
    {hostQSExtra_GetEncodingForCode, encodingForCode},
    {hostQuenScriptInterface_BestEncodingWithPref, bestEncodingWithPref},
};

}  // namespace
}  // namespace host
