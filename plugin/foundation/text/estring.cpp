#include "plugin/foundation/text/estring.h"

#include <cstdio>
#include <functional>
#include <new>

#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/view.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/text/strings.h"

namespace {

constexpr u32 kGranule = 32;
constexpr u32 kSmallest = 128;    // below it no room is given back
constexpr u32 kTerminator = 4;    // zero bytes behind the content
constexpr i64 kMost = INT32_MAX;  // lengths travel as 32-bit numbers
constexpr u32 kHashSeed = 725005;
constexpr u16 kEscape = 0x001B;

bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

bool isOwn(const _EStrRec* s, const char* bytes) {
  return !std::less<>()(bytes, s->bytes) && std::less<>()(bytes, s->bytes + s->capacity);
}

// Replaces what begins at `offset`.
void write(_EStrRec* s, u32 offset, std::string_view bytes) {
  miBasicString own;
  // The string's own bytes may move when room is made.
  if (isOwn(s, bytes.data())) bytes = own.assign(bytes);
  const i64 length = i64{offset} + static_cast<i64>(bytes.size());
  EStrCheckImpl(s, length + kTerminator);
  if (!bytes.empty()) std::memcpy(s->bytes + offset, bytes.data(), bytes.size());
  std::memset(s->bytes + length, 0, kTerminator);
  s->length = static_cast<u32>(length);
  s->hash = 0;
}

CEStr newRecord() { return CEStr::own(new (QSSureCalloc(1, sizeof(_EStrRec))) _EStrRec); }

// What kESPDFText and kESUCS2 come to for these bytes.
ESEncoding encodingFor(std::string_view bytes, ESEncoding asked) {
  if (asked != kESPDFText && asked != kESUCS2) return asked;
  if (bytes.empty()) return asked == kESUCS2 ? kESUCS2 : kESPDFDoc;
  return bytes.size() >= 2 && isUCS(bytes.data()) ? kESUCS2 : kESPDFDoc;
}

void setText(_EStrRec* s, const char* text, ESEncoding encoding = kESPDFDoc) {
  EStrSetBytes(s, text, encoding);
}

// One round of Bob Jenkins' hash of 1996.
void mix(u32& a, u32& b, u32& c) {
  a = (a - b - c) ^ (c >> 13);
  b = (b - c - a) ^ (a << 8);
  c = (c - a - b) ^ (b >> 13);
  a = (a - b - c) ^ (c >> 12);
  b = (b - c - a) ^ (a << 16);
  c = (c - a - b) ^ (b >> 5);
  a = (a - b - c) ^ (c >> 3);
  b = (b - c - a) ^ (a << 10);
  c = (c - a - b) ^ (b >> 15);
}

}  // namespace

u32 hash(std::string_view bytes, u32 initial) {
  constexpr size_t kBlock = 12;
  u32 words[3] = {0x9E3779B9, 0x9E3779B9, initial};
  size_t at = 0;
  for (; bytes.size() - at >= kBlock; at += kBlock) {
    for (size_t i = 0; i < kBlock; ++i) words[i / 4] += u32{static_cast<u8>(bytes[at + i])} << i % 4 * 8;
    mix(words[0], words[1], words[2]);
  }
  words[2] += static_cast<u32>(bytes.size());
  for (size_t i = 0; at < bytes.size(); ++at, ++i) {
    const size_t place = i < 8 ? i : i + 1;  // the length takes the first byte of the third word
    words[place / 4] += u32{static_cast<u8>(bytes[at])} << place % 4 * 8;
  }
  mix(words[0], words[1], words[2]);
  return words[2];
}

void EStrDelete(_EStrRec* s) {
  if (!s) return;
  QSIfNotNullFree(s->bytes);
  QSIfNotNullFree(s);
}

void EStrDeleteSecure(_EStrRec* s) {
  if (!s) return;
  if (s->bytes) explicit_bzero(s->bytes, s->capacity);
  QSIfNotNullFree(s->bytes);
  explicit_bzero(s, sizeof *s);
  QSIfNotNullFree(s);
}

void EStrDestroy(_EStrRec** s) {
  if (s) EStrDeleteSecure(std::exchange(*s, nullptr));
}

CEStr::CEStr(const _EStrRec* s) : CEStr(EStrCopyImpl(s)) {}

CEStr& CEStr::operator=(const _EStrRec* s) {
  if (!s)
    EStrDeleteSecure(release());
  else if (s_)
    EStrAssign(s_.get(), s);
  else
    *this = EStrCopyImpl(s);
  return *this;
}

CEStr& CEStr::operator+=(const CEStr& other) {
  if (!other.s_) return *this;
  if (!s_ || EStrIsNull(s_.get())) return *this = other.s_.get();
  if (s_->encoding != other->encoding) EStrSetEncoding(s_.get(), kESUCS2);
  EStrCatEStr(s_.get(), {other});
  return *this;
}

CEStr CEStr::own(_EStrRec* s) {
  CEStr owner;
  owner.s_.reset(s);
  return owner;
}

// --- making ---

CEStr EStrNewImpl(const char* bytes, ESEncoding encoding) {
  CEStr s = newRecord();
  EStrSetBytes(s, bytes, encoding);
  return s;
}

CEStr EStrNewSizeImpl(u32 size, ESEncoding encoding) {
  CEStr s = newRecord();
  EStrCheckImpl(s, i64{size} + kTerminator);
  if (encoding == kESUCS2) putUCSUnit(s->bytes, 0xFEFF);
  std::memset(s->bytes + size, 0, kTerminator);
  s->length = size;
  s->encoding = encoding;
  return s;
}

CEStr EStrNewFromEStr(std::initializer_list<const _EStrRec*> strings) {
  CEStr all;
  for (const _EStrRec* s : strings) {
    if (!s || EStrIsNull(s)) continue;
    if (all)
      EStrCatEStr(all, {s});
    else
      all = EStrCopyImpl(s);
  }
  return all;
}

CEStr EStrNewFromQSUns16(const char16_t* units) {
  const size_t count = units ? std::char_traits<char16_t>::length(units) : 0;
  return EStrNewFromQSUns16WithLen(units, static_cast<u32>(2 * count));
}

CEStr EStrNewFromQSUns16WithLen(const char16_t* units, u32 byteLength) {
  CEStr s = newRecord();
  EStrSetHostEndianUCSBytesWithSize(s, byteLength ? units : nullptr, byteLength);
  return s;
}

CEStr EStrNewFromIntImpl(i32 number) {
  CEStr s = newRecord();
  EStrSetBytesFromInt(s, number);
  return s;
}

CEStr EStrCopyImpl(const _EStrRec* s) {
  if (!s) return {};
  CEStr copy = newRecord();
  EStrAssign(copy, s);
  copy->hash = s->hash;
  return copy;
}

CEStr EStrCopySetEncodingImpl(const _EStrRec* s, ESEncoding encoding) {
  CEStr copy = EStrCopyImpl(s);
  if (copy) EStrSetEncoding(copy, encoding);
  return copy;
}

// --- replacing the content ---

_EStrRec* EStrSetBytes(_EStrRec* s, const char* bytes, ESEncoding encoding) {
  // An empty C string is no UCS-2, where no bytes at all are.
  if (bytes && !*bytes && encoding == kESUCS2) encoding = kESPDFDoc;
  return EStrSetBytesWithSize(s, bytes, encoding, bytes ? static_cast<u32>(miStrlen(bytes)) : 0);
}

_EStrRec* EStrSetBytesWithSize(_EStrRec* s, const char* bytes, ESEncoding encoding, u32 size) {
  const std::string_view given(bytes, bytes ? size : 0);
  encoding = encodingFor(given, encoding);
  if (encoding != kESUCS2)
    write(s, 0, given);
  else if (given.empty())
    write(s, 0, "\xFE\xFF");
  else
    write(s, 0, given.substr(0, size & ~1u));
  s->encoding = encoding;
  EStrCollapseCountryAndLanguageEscapes(s);
  return s;
}

_EStrRec* EStrSetUCSBytesWithSize(_EStrRec* s, const char* units, u32 byteLength) {
  if (!units) return EStrSetBytes(s, nullptr, kESUCS2);
  miBasicString bytes("\xFE\xFF");
  bytes.append(units, byteLength ? byteLength : miUCSStrlen(units));
  return EStrSetBytesWithSize(s, bytes.data(), kESUCS2, static_cast<u32>(bytes.size()));
}

_EStrRec* EStrSetHostEndianUCSBytesWithSize(_EStrRec* s, const char16_t* units, u32 byteLength) {
  if (!units) return EStrSetBytes(s, nullptr, kESUCS2);
  const std::u16string_view text =
      byteLength ? std::u16string_view(units, byteLength / 2) : std::u16string_view(units);
  miBasicString bytes(2 * text.size() + 2, '\0');
  char* at = bytes.data();
  putUCSUnit(at, 0xFEFF);
  for (char16_t unit : text) putUCSUnit(at += 2, unit);
  return EStrSetBytesWithSize(s, bytes.data(), kESUCS2, static_cast<u32>(bytes.size()));
}

_EStrRec* EStrSetBytesFromInt(_EStrRec* s, i32 number) {
  char digits[12];
  return s ? EStrSetBytes(s, miItoa(number, digits), kESHost) : nullptr;
}

_EStrRec* EStrPrintf(_EStrRec* s, const char* format, ...) {
  char text[4097];
  va_list arguments;
  va_start(arguments, format);
  miVsnprintfSAFE(text, sizeof text, format, arguments);
  va_end(arguments);
  return EStrSetBytes(s, text, s->encoding);
}

void EStrAssign(_EStrRec* to, const _EStrRec* from) {
  if (to == from) return;
  write(to, 0, EStrGetContent(from));
  to->encoding = from->encoding;
  to->language = from->language;
  to->country = from->country;
}

void EStrSetSize(_EStrRec* s, u32 size, bool zeroFill) {
  EStrCheckImpl(s, i64{size} + kTerminator);
  const u32 from = zeroFill ? 0 : size;
  std::memset(s->bytes + from, 0, size - from + kTerminator);
  s->length = size;
  s->hash = 0;
}

void EStrCheckImpl(_EStrRec* s, i64 needed) {
  if (needed < 0) hostCore_Raise(kErrBadParameter);
  if (needed > kMost) hostCore_Raise(kErrOutOfMemory);
  const u32 rounded = static_cast<u32>(needed) / kGranule * kGranule + kGranule;
  u32 capacity = s->capacity;
  if (!s->bytes) {
    capacity = rounded;
  } else if (rounded > capacity) {
    while (capacity < rounded) capacity *= 2;
  } else if (rounded <= capacity / 2 && capacity > kSmallest) {
    capacity = rounded;
  }
  if (s->bytes && capacity == s->capacity) return;
  s->bytes = static_cast<char*>(QSSureRealloc(s->bytes, capacity));
  s->capacity = capacity;
}

void EStrCollapseCountryAndLanguageEscapes(_EStrRec* s) {
  if (s->encoding != kESUCS2 || s->length <= 2 || ucsUnit(s->bytes + 2) != kEscape) return;
  const char* at = s->bytes + 4;
  const auto letters = [&]() -> u16 {
    if (!isLetter(at[0]) || !isLetter(at[1])) return 0;
    at += 2;
    return ucsUnit(at - 2);
  };
  s->language = letters();
  s->country = s->language ? letters() : 0;
  if (ucsUnit(at) == kEscape) at += 2;
  const char* end = s->bytes + s->length;
  write(s, 2, at < end ? std::string_view(at, end) : std::string_view());
}

// --- reading ---

i32 EStrGetCharLen(const _EStrRec* s) {
  const i32 length = static_cast<i32>(s->length);
  return s->encoding == kESUCS2 ? (length - 2) / 2 : length;
}

bool EStrIsNull(const _EStrRec* s) { return EStrGetCharLen(s) <= 0; }

u16 EStrCharAt(const _EStrRec* s, i32 index) {
  const i32 at = getBytePosForCharIndex(s, index);
  if (at < 0) return 0;
  return s->encoding == kESUCS2 ? ucsUnit(s->bytes + at)
                                : static_cast<u16>(static_cast<signed char>(s->bytes[at]));
}

i32 getBytePosForCharIndex(const _EStrRec* s, i32 index) {
  const i64 at = s->encoding == kESUCS2 ? 2 * i64{index} + 2 : index;
  return index >= 0 && at <= s->length ? static_cast<i32>(at) : -1;
}

u16 ReadOneUniChar(const char* bytes, i32 remaining) { return remaining < 2 ? 0 : ucsUnit(bytes); }

u32 EStrHash(_EStrRec* s) {
  if (!s->hash) s->hash = hash(EStrGetContent(s), kHashSeed);
  if (!s->hash) s->hash = kHashSeed;
  return s->hash;
}

// --- appending ---

void EStrCat(_EStrRec* s, const char* bytes) {
  if (miStrEmpty(bytes)) return;
  const u32 mark = isUCS(bytes) ? 2 : 0;
  EStrCatWithSize(s, bytes + mark, static_cast<u32>(miStrlen(bytes)) - mark);
}

void EStrCatWithSize(_EStrRec* s, const char* bytes, u32 size) { write(s, s->length, {bytes, size}); }

_EStrRec* EStrCatEStr(_EStrRec* s, std::initializer_list<const _EStrRec*> others) {
  for (const _EStrRec* other : others) {
    if (!other || EStrIsNull(other)) continue;
    CEStr converted;
    if (other->encoding != s->encoding) other = converted = EStrCopySetEncodingImpl(other, s->encoding);
    const u32 mark = other->encoding == kESUCS2 ? 2 : 0;
    EStrCatWithSize(s, other->bytes + mark, other->length - mark);
  }
  return s;
}

void EStrCatChar(_EStrRec* s, u16 character) {
  char bytes[2];
  putUCSUnit(bytes, character);
  const bool isUnit = s->encoding == kESUCS2 || s->encoding == kESTwoByte;
  write(s, s->length, isUnit ? std::string_view(bytes, 2) : std::string_view(bytes + 1, 1));
}

void EStrPrepend(_EStrRec* s, const char* bytes) {
  if (miStrEmpty(bytes)) return;
  CEStr whole = EStrNewImpl(bytes, isUCS(bytes) ? kESUCS2 : s->encoding == kESUCS2 ? kESPDFDoc : s->encoding);
  EStrSetEncoding(whole, s->encoding);
  EStrCatEStr(whole, {s});
  swapEStrs(s, whole);
}

// --- texts and PDF objects ---

CQSText QSTextFromEStr(const _EStrRec* s) {
  CQSText text;
  if (!s || EStrIsNull(s)) return text;
  const i32 length = static_cast<i32>(s->length);
  switch (s->encoding) {
    case kESHost:
      text.set(s->bytes, length, CQSText::kUserInterface);
      break;
    case kESPlatform:
      text.set(s->bytes, length, CQSText::kPlatform);
      break;
    case kESPDFDoc:
    case kESUCS2:
    case kESTwoByte:
      text.set(s->bytes, length, CQSText::kPDFText);
      break;
    default: {
      const CEStr units = EStrCopySetEncodingImpl(s, kESUCS2);
      text.set(units->bytes, static_cast<i32>(units->length), CQSText::kPDFText);
    }
  }
  hostQSExtra_TextSetLanguage(text, s->language);
  hostQSExtra_TextSetCountry(text, s->country);
  return text;
}

CEStr EStrNewFromQSText(const _t_QSTextRec* text) {
  CEStr s = newRecord();
  i32 length = 0;
  const HostBlock<char> bytes(text ? hostQSExtra_TextGetPdfStringCopy(text, &length) : nullptr);
  EStrSetBytesWithSize(s, bytes.get(), kESPDFText, static_cast<u32>(length));
  return s;
}

CEStr EStrNewFromCosObjImpl(CosObj object) {
  CEStr s = EStrNewImpl(nullptr, kESPDFDoc);
  EStrSetBytesFromCosObj(s, object);
  return s;
}

void EStrSetBytesFromCosObj(_EStrRec* s, CosObj object) {
  i32 length = 0;
  switch (hostCos_ObjGetType(object)) {
    case kCosNull:
      return setText(s, nullptr);
    case kCosInteger:
      EStrPrintf(s, "%d", hostCos_IntegerValue(object));
      return;
    case kCosReal: {
      char number[34];
      hostQuenSupport_FixedToCString(hostCos_FixedValue(object), number, sizeof number, 4);
      return setText(s, number);
    }
    case kCosBoolean:
      return setText(s, hostCos_BooleanValue(object) ? "true" : "false");
    case kCosName:
      return setText(s, hostCore_AtomGetString(hostCos_NameValue(object)));
    case kCosString: {
      const char* bytes = hostCos_StringValue(object, &length);
      EStrSetBytesWithSize(s, bytes, kESPDFText, static_cast<u32>(length));
      return;
    }
    case kCosDict:
      return setText(s, "<<dict>>");
    case kCosArray:
      return setText(s, "[array]");
    case kCosStream: {
      const HostBlock<char> data = getStreamBuff(object, &length);
      EStrSetBytesWithSize(s, data.get(), kESPDFText, static_cast<u32>(length));
    }
  }
}

CosObj EStrNewCosString(const _EStrRec* s, _t_CosDoc* document, HostBool indirect) {
  i32 length = 0;
  const HostBlock<char> bytes(hostQSExtra_TextGetPdfStringCopy(QSTextFromEStr(s), &length));
  return hostCos_NewString(document, indirect, bytes.get(), length);
}

void EStrCosDictPut(CosObj dictionary, Atom key, const _EStrRec* s) {
  if (!s || key == kNoAtom) return;
  _t_CosDoc* document = hostCos_ObjGetDoc(dictionary);
  if (!document || hostCos_ObjGetType(dictionary) != kCosDict) hostCore_Raise(kErrOutOfMemory);
  hostCos_DictPut(dictionary, key, EStrNewCosString(s, document));
}

CEStr EStrCosDictGet(CosObj dictionary, Atom key) {
  return guard(
      [&] {
        const CosObj value = hostCos_DictGet(dictionary, key);
        return hostCos_ObjGetType(value) == kCosString ? EStrNewFromCosObjImpl(value) : CEStr();
      },
      [](const HostError&) { return CEStr(); });
}
