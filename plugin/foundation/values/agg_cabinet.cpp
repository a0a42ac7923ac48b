/*
 * Translates values into host cabinets and back. On the way out put() reduces a value to a kind
 * that has a cabinet entry, and maps and vectors recurse through CAgg2QSCab(). On the way back
 * valueOf() gathers the entries in a map and makes a vector of it when the keys count up from 0.
 * Map keys are escaped to letters, digits and underscores, and both directions must agree on that.
 */
#include "plugin/foundation/values/agg_cabinet.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <optional>
#include <string>

#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/values/agg_keys.h"

namespace {

constexpr char kStreamPointer[] = "QSStm";
constexpr char kIconPointer[] = "QVIcon";
// Stands for the empty key. No other key is encoded like this, since there four hex digits follow
// each underscore.
constexpr char kEmptyName[] = "_sSs_";

// What a stream entry points to. Others read only the handle.
struct StreamEntry {
  // Must stay the first member: elementOf() reads the entry as a pointer to a handle.
  _t_QSStmRec* stream;
  // Shares the stream, so it isn't closed by its values while the entry exists.
  CAgg holder;
};

void putStream(_t_QSCabinet* cabinet, const char* key, CAgg value) {
  auto entry = std::make_unique<StreamEntry>(StreamEntry{value.toQSStm(), value});
  hostQSExtra_CabPutPointerRaw(cabinet, key, kStreamPointer, entry.get(),
                               [](void* entry) { delete static_cast<StreamEntry*>(entry); });
  // Given up only once the host call has returned; until then an error still deletes the entry
  // here.
  entry.release();
}

void put(_t_QSCabinet* cabinet, const char* key, CAgg value) {
  if (value.getType() == CAgg::kVoid) return hostQSExtra_CabPutNull(cabinet, key);
  value.convert({CAgg::kVector, CAgg::kMap, CAgg::kEStr, CAgg::kAtom, CAgg::kBool, CAgg::kInt32,
                 CAgg::kDouble, CAgg::kStream, CAgg::kIcon});
  switch (value.getType()) {
    case CAgg::kVector:
    case CAgg::kMap:
      return hostQSExtra_CabPutCab(cabinet, key, CAgg2QSCab(std::move(value)).release());
    case CAgg::kEStr:
      return hostQSExtra_CabPutText(cabinet, key, QSTextFromEStr(value.toEStr()).release());
    case CAgg::kAtom:
      return hostQSExtra_CabPutAtom(cabinet, key, value.toQSAtom());
    case CAgg::kBool:
      return hostQSExtra_CabPutBool(cabinet, key, value.toQSBool());
    case CAgg::kInt32:
      return hostQSExtra_CabPutInt(cabinet, key, value.toQSInt32());
    case CAgg::kDouble:
      return hostQSExtra_CabPutDouble(cabinet, key, value.todouble());
    case CAgg::kStream:
      return putStream(cabinet, key, value);
    case CAgg::kIcon:
      return hostQSExtra_CabPutPointerRaw(cabinet, key, kIconPointer, value.toQVIcon(), nullptr);
    default:
      return;
  }
}

CAgg valueOf(_t_QSCabinet* entries, bool byAtom);

std::optional<CAgg> elementOf(const CQSCabRef& cabinet, const char* key, CabinetType type, bool byAtom) {
  switch (type) {
    case kCabBool:
      return CAgg(cabinet.getBool(key, false));
    case kCabInt:
      return CAgg(cabinet.getInt32(key, 0));
    case kCabUns32:
      // Large numbers turn negative: 4294967295 becomes -1.
      return CAgg(static_cast<i32>(cabinet.getUns32(key, 0)));
    case kCabAtom:
      return CAgg(cabinet.getAtom(key, kNoAtom));
    case kCabDouble:
      return CAgg(cabinet.getDouble(key, 0));
    case kCabString:
      return CAgg(EStrNewImpl(cabinet.getString(key), kESPDFText));
    case kCabText:
      return CAgg(EStrNewFromQSText(cabinet.getText(key)));
    case kCabPointer:
      // The new value never closes the stream, so it must not be used longer than the stream's
      // owner keeps it open.
      if (void* const entry = hostQSExtra_CabGetPointerRaw(cabinet, key, kStreamPointer))
        return CAgg(*static_cast<_t_QSStmRec**>(entry), false);
      return std::nullopt;
    case kCabCabinet:
      return valueOf(cabinet.getCabRef(key), byAtom);
    case kCabNull:
      return CAgg();
    default:
      return std::nullopt;
  }
}

CAgg valueOf(_t_QSCabinet* entries, bool byAtom) {
  CAgg value;
  value.convert(byAtom ? CAgg::kAtomMap : CAgg::kMap);
  const CQSCabRef cabinet(entries);
  i32 next = 0;
  bool isList = true;
  cabinet.enumerate([&](const char* key, CabinetType type) {
    // Keys "0", "1", "2" in this order make a list; "0", "2" or "1", "0" don't. A map with such
    // keys therefore comes back as a vector.
    isList = isList && std::strspn(key, "0123456789") == std::strlen(key) && miAtoi(key) == next++;
    if (std::optional<CAgg> element = elementOf(cabinet, key, type, byAtom))
      value[QSCabDecodeName(EStrNewImpl(key, kESPDFText))] = std::move(*element);
    return true;
  });
  // An empty cabinet passes as a list too, so an empty map comes back as a vector, even when maps
  // by atom were asked for.
  if (isList) value.convert(CAgg::kVector);
  return value;
}

u16 hexDigit(u16 character) {
  // '7' is 0x37 and gives 7; 'a' is 0x61 and gives 1 + 9 = 10. The range is tested first because
  // isalpha() is undefined for larger values.
  const bool isLetter = character < 0x80 && std::isalpha(character) && std::isxdigit(character);
  return (character & 15) + (isLetter ? 9 : 0);
}

// 8-bit strings give their bytes above 0x7F with the sign extended.
bool isByte(char16_t unit) { return unit < 0x100 || unit >= 0xFF80; }

}  // namespace

CQSCab CAgg2QSCab(CAgg value) {
  CQSCab cabinet;
  value.convert({CAgg::kVector, CAgg::kMap});
  if (value.getType() == CAgg::kMap) {
    for (auto& [key, element] : value.toMap())
      put(cabinet, EStrGetBytes(QSCabEncodeName(keyOf(key))), std::move(element));
  } else {
    for (i32 i = 0; CAgg & element : value.toVector()) put(cabinet, CabKey(i++), std::move(element));
  }
  return cabinet;
}

void QSCab2CAgg(CAgg& value, _t_QSCabinet* cabinet) { value = valueOf(cabinet, false); }
void QSCabToCAggWithAtomMap(CAgg& value, _t_QSCabinet* cabinet) { value = valueOf(cabinet, true); }

CEStr QSCabEncodeName(const _EStrRec* key) {
  if (!key || EStrIsNull(key)) return EStrNewImpl(kEmptyName, kESPDFDoc);
  CEStr escaped = EStrNewImpl(nullptr, kESPDFDoc);
  for (i32 i = 0; i < EStrGetCharLen(key); ++i) {
    const u16 character = EStrCharAt(key, i);
    char field[6];
    // "a b" becomes "a_0020b" and "_" becomes "_005f": five characters at most, and the final zero
    // fills `field`.
    miSnprintfSAFE(field, sizeof field, character < 0x80 && std::isalnum(character) ? "%c" : "_%04x",
                   character);
    EStrCat(escaped, field);
  }
  return escaped;
}

CEStr QSCabDecodeName(const _EStrRec* escaped) {
  CEStr key = EStrNewImpl(nullptr, kESPDFDoc);
  // Must come before the loop, which would take the letters behind the underscore for hex digits.
  if (EStrGetContent(escaped) == kEmptyName) return key;
  std::u16string units;
  for (i32 i = 0; i < EStrGetCharLen(escaped); ++i) {
    u16 character = EStrCharAt(escaped, i);
    if (character == '_') {
      character = 0;
      // Leaves `i` on the fourth digit, from where the outer loop steps on.
      for (const i32 end = i + 4; i < end;)
        character = static_cast<u16>(character << 4 | hexDigit(EStrCharAt(escaped, ++i)));
    }
    units += static_cast<char16_t>(character);
  }
  // A byte 0xE9 was written as _ffe9 and is cut back to 0xE9 here. A single wider unit, such as
  // 0x20AC, makes the whole key UCS-2.
  if (std::ranges::all_of(units, isByte))
    for (const char16_t unit : units) EStrCatChar(key, unit);
  else
    EStrSetHostEndianUCSBytesWithSize(key, units.data(), static_cast<u32>(units.size() * 2));
  return key;
}

CQSCab QSCabFromPDColorValue(const _t_PDColorValueRec& colour) { return CAgg2QSCab(colour); }
