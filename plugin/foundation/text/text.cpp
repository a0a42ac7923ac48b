#include "plugin/foundation/text/text.h"

#include <algorithm>
#include <charconv>

#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/view.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/stream.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/text/utf16.h"

namespace {

using Units = std::basic_string<char16_t, std::char_traits<char16_t>, CmiAllocator<char16_t>>;

// The encoding of a form whose bytes are in one.
HostEncoding encodingOf(CQSText::encodingType type, const CQSText::Format& format) {
  if (type == CQSText::kPlatform) return hostPDModel_GetHostEncoding();
  if (type == CQSText::kUserInterface) return hostQuenView_GetUIEncoding();
  return format.encoding;
}

i32 lengthOf(const char* bytes, CQSText::encodingType type, const CQSText::Format& format) {
  if (type == CQSText::kUnicode && format.code != kTextUtf8) return static_cast<i32>(miUCSStrlen(bytes));
  const bool mayBeUCS = type == CQSText::kPDFText || type >= CQSText::kUCS;
  return static_cast<i32>(mayBeUCS ? miStrlen(bytes) : std::strlen(bytes));
}

_t_QSTextRec* read(const char* bytes, i32 length, CQSText::encodingType type, const CQSText::Format& format) {
  switch (type) {
    case CQSText::kScript:
      return hostQSExtra_TextFromSizedScriptBytes(bytes, length, format.code);
    case CQSText::kEncoded:
    case CQSText::kPlatform:
    case CQSText::kUserInterface:
      return hostQSExtra_TextFromSizedEncoded(bytes, length, encodingOf(type, format));
    case CQSText::kUnicode:
      return hostQSExtra_TextFromSizedUnicode(bytes, length, static_cast<i16>(format.code));
    default:
      return hostQSExtra_TextFromSizedPdfString(bytes, length);
  }
}

char* toUCS(std::u16string_view units) {
  char* bytes = static_cast<char*>(QSSureCalloc(units.size() + 2, 2));
  char* at = bytes;
  putUCSUnit(at, 0xFEFF);
  for (char16_t unit : units) putUCSUnit(at += 2, unit);
  return bytes;
}

bool isSpace(char16_t unit) { return miUCSIsSpace(unit); }

// Scripts that count from one.
bool hasZero(u32 zero) { return zero != 0x0BE6 && zero != 0x1368; }

}  // namespace

CQSText::Format CQSText::getDefaultFormat(encodingType type) {
  if (type == kEncoded) return hostQuenView_GetUIEncoding();
  return type == kUnicode ? kTextUtf16 : 0;
}

// --- making ---

CQSText::CQSText(char character) {
  const char bytes[] = {character, 0};
  set(bytes);
}

CQSText::CQSText(CosObj object, bool inScript, i32 script) {
  const encodingType type = !inScript ? kPDFText : script == -1 ? kPlatform : kScript;
  const i32 kind = hostCos_ObjGetType(object);
  i32 length = 0;
  if (kind == kCosString) {
    const char* bytes = hostCos_StringValue(object, &length);
    set(bytes, length, type, script);
  } else if (kind == kCosName) {
    set(hostCore_AtomGetString(hostCos_NameValue(object)), type, script);
  } else if (kind != kCosStream) {
    ensure();
  } else if (const HostBlock<char> data = getStreamBuff(object, &length)) {
    set(data.get(), length, type, script);
  }
}

CQSText CQSText::own(_t_QSTextRec* text) {
  CQSText owner(nullptr);
  owner.m_text.reset(text);
  return owner;
}

// --- replacing the content ---

void CQSText::set(i32 number) { m_text.reset(hostQSExtra_TextFromInt32(number)); }

void CQSText::set(std::u16string_view units) {
  m_text.reset(
      hostQSExtra_TextFromSizedUnicode(units.data(), static_cast<i32>(units.size() * 2), kTextUtf16));
}

void CQSText::set(const char* bytes, encodingType type, std::optional<Format> format) {
  if (!format) format = getDefaultFormat(type);
  set(bytes, bytes ? lengthOf(bytes, type, *format) : 0, type, format);
}

void CQSText::set(const char* bytes, i32 length, encodingType type, std::optional<Format> format) {
  m_text.reset(read(bytes, bytes ? length : 0, type, format ? *format : getDefaultFormat(type)));
}

void CQSText::erase() {
  m_text.reset();
  m_cache.reset();
}

void CQSText::makeEmpty() const {
  if (m_text) hostQSExtra_TextMakeEmpty(m_text.get());
}

void CQSText::ensure() {
  if (!m_text) m_text.reset(hostQSExtra_TextNew());
}

// --- reading ---

HostBlock<char> CQSText::getStringCopy(i32* length, encodingType type, std::optional<Format> format) const {
  i32 unused;
  i32& size = length ? *length : unused;
  size = 0;
  if (isEmpty()) return nullptr;
  if (!format) format = getDefaultFormat(type);
  HostBlock<char> bytes;
  switch (type) {
    case kPDFText:
      return HostBlock<char>(hostQSExtra_TextGetPdfStringCopy(m_text.get(), &size));
    case kScript:
      bytes.reset(hostQSExtra_TextGetScriptBytesCopy(m_text.get(), format->code));
      break;
    case kEncoded:
    case kPlatform:
    case kUserInterface:
      bytes.reset(hostQSExtra_TextGetEncodedCopy(m_text.get(), encodingOf(type, *format)));
      break;
    case kUnicode:
      bytes.reset(
          static_cast<char*>(hostQSExtra_TextGetUnicodeCopy(m_text.get(), static_cast<i16>(format->code))));
      break;
    case kUCS:
      bytes.reset(toUCS(units()));
      break;
    default:
      return nullptr;
  }
  size = lengthOf(bytes.get(), type, *format);
  return bytes;
}

const char* CQSText::getString(i32* length, encodingType type, std::optional<Format> format) const {
  if (type == kPDFText) {
    m_cache = getStringCopy(length);
    return m_cache.get();
  }
  if (length) *length = 0;
  if (isEmpty() || type < kPDFText || type > kUnicode) return nullptr;
  if (!format || type == kUnicode) format = getDefaultFormat(type);
  const char* bytes = type == kUnicode
                          ? reinterpret_cast<const char*>(hostQSExtra_TextGetUnicode(m_text.get()))
                      : type == kScript ? hostQSExtra_TextGetScriptBytes(m_text.get(), format->code)
                                        : hostQSExtra_TextGetEncoded(m_text.get(), encodingOf(type, *format));
  if (length) *length = lengthOf(bytes, type, *format);
  return bytes;
}

i32 CQSText::len(encodingType type, std::optional<Format> format) const {
  i32 length;
  getStringCopy(&length, type, format);
  return length;
}

std::u16string_view CQSText::units() const {
  return m_text ? std::u16string_view(hostQSExtra_TextGetUnicode(m_text.get())) : std::u16string_view();
}

Atom CQSText::getQSAtom() const {
  return isEmpty() ? kNoAtom : hostCore_AtomFromString(getString(nullptr, kUserInterface));
}

HostEncoding CQSText::getBestEncoding() const {
  return isEmpty() ? nullptr : hostQSExtra_TextGetBestEncoding(m_text.get(), hostPDModel_GetHostEncoding());
}

bool CQSText::canPDEncode() const {
  const HostBlock<char> bytes = getStringCopy(nullptr);
  return !bytes || !isUCS(bytes.get());
}

i32 CQSText::valueAsQSInt32() const {
  return m_text ? unix_wtoi(hostQSExtra_TextGetUnicode(m_text.get())) : 0;
}

// --- comparing and finding ---

i32 CQSText::compare(const _t_QSTextRec* other) const {
  return m_text && other ? hostQSExtra_TextCompare(m_text.get(), other) : bool(m_text) - bool(other);
}

i32 CQSText::compareCaseSensitive(const _t_QSTextRec* other) const {
  return m_text && other ? hostQSExtra_TextCompareCaseSensitive(m_text.get(), other)
                         : bool(m_text) - bool(other);
}

i32 CQSText::find(const _t_QSTextRec* other) const {
  if (isEmpty() || hostQSExtra_TextIsEmpty(other)) return -1;
  const char16_t* text = hostQSExtra_TextGetUnicode(m_text.get());
  const char16_t* found = utf16strstr(text, hostQSExtra_TextGetUnicode(other));
  return found ? static_cast<i32>(found - text) : -1;
}

// --- changing ---

CQSText& CQSText::operator+=(const _t_QSTextRec* other) {
  if (hostQSExtra_TextIsEmpty(other)) return *this;
  if (m_text)
    hostQSExtra_TextCat(m_text.get(), other);
  else
    set(other);
  return *this;
}

CQSText CQSText::operator+(const _t_QSTextRec* other) const {
  CQSText sum(*this);
  sum += other;
  return sum;
}

void CQSText::appendInt32(i32 number) {
  CQSText digits;
  digits.set(number);
  *this += digits;
}

void CQSText::appendUns32(u32 number, i32 radix) {
  char digits[33] = {};
  std::to_chars(digits, std::end(digits), number, radix);
  CQSText text;
  text.set(digits);
  *this += text;
}

void CQSText::replace(const char* find, const CQSText& by) {
  if (m_text) hostQSExtra_TextReplaceCString(m_text.get(), find, by);
}

void CQSText::replace(const CQSText& find, const CQSText& by) {
  if (m_text) hostQSExtra_TextReplace(m_text.get(), find, by);
}

void CQSText::stripSpaces(bool everywhere) {
  if (!m_text) return;
  Units text(units());
  if (everywhere) {
    std::erase_if(text, isSpace);
  } else {
    text.erase(std::find_if_not(text.rbegin(), text.rend(), isSpace).base(), text.end());
    text.erase(text.begin(), std::find_if_not(text.begin(), text.end(), isSpace));
  }
  if (text.empty())
    erase();
  else
    set(text);
}

void CQSText::replaceDigits(u32 sourceZero, u32 targetZero) {
  if (isEmpty() || sourceZero == targetZero) return;
  if (!IsValidZeroDigit(sourceZero) || !IsValidZeroDigit(targetZero)) return;
  Units text(units());
  for (char16_t& unit : text) {
    if (unit == sourceZero && hasZero(sourceZero))
      unit = static_cast<char16_t>(hasZero(targetZero) ? targetZero : '0');
    else if (unit > sourceZero && unit <= sourceZero + 9)
      unit = static_cast<char16_t>(unit - sourceZero + targetZero);
  }
  set(text);
}

void CQSText::normalizeEndOfLineFast() {
  if (isEmpty()) return;
  const auto isLineEnd = [](char16_t unit) { return unit == '\r' || unit == '\n'; };
  const std::u16string_view text = units();
  Units lines;
  for (size_t i = 0; i < text.size(); ++i) {
    lines += isLineEnd(text[i]) ? u'\n' : text[i];
    const bool isPair = i + 1 < text.size() && isLineEnd(text[i]) && isLineEnd(text[i + 1]);
    if (isPair && text[i] != text[i + 1]) ++i;
  }
  hostQSExtra_TextSetSizedUnicode(m_text.get(), lines.data(), static_cast<i32>(lines.size() * 2), kTextUtf16);
}

// --- taking a text apart ---

i32 CQSText::snarf(i32 start, const CQSText& open, const CQSText& close, CQSText& out) const {
  constexpr size_t kNowhere = std::u16string_view::npos;
  const std::u16string_view text = units(), opening = open.units(), closing = close.units();
  size_t from = static_cast<size_t>(start) / 2;
  if (start >= 0 && from < text.size()) from = text.find(opening, from);
  if (start < 0 || from >= text.size()) {
    out = CQSText();
    return 0;
  }
  from += opening.size();
  size_t to = closing.empty() ? kNowhere : text.find(closing, from);
  const size_t end = to == kNowhere ? text.size() : to + closing.size();
  out.set(text.substr(from, to == kNowhere ? to : to - from));
  return static_cast<i32>(end * 2);
}

bool CQSText::snarfEntry(u32* index, CQSText& out) const {
  const std::u16string_view text = units();
  size_t at = std::min<size_t>(*index / 2, text.size());
  while (at < text.size() && isSpace(text[at])) ++at;
  Units field;
  for (bool quoted = false; at < text.size() && (quoted || text[at] != ','); ++at) {
    if (text[at] == '"') {
      quoted = !quoted;
      continue;
    }
    if (text[at] == '\\' && ++at == text.size()) break;
    field += text[at];
  }
  *index = static_cast<u32>(2 * (at + (at < text.size())));
  out.set(field);
  return !field.empty();
}

HostBlock<char> getStreamBuff(CosObj stream, i32* length) {
  *length = 0;
  const miBasicString data = restOf(CQSStm(hostCos_StreamOpen(stream, 2)));
  if (data.empty()) return nullptr;
  HostBlock<char> block(static_cast<char*>(QSSureMalloc(data.size() + 2)));
  std::memcpy(block.get(), data.data(), data.size());
  putUCSUnit(block.get() + data.size(), 0);
  *length = static_cast<i32>(data.size());
  return block;
}
