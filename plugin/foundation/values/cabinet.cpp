#include "plugin/foundation/values/cabinet.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include "host/api/coretool.h"
#include "plugin/foundation/text/strings.h"

CabKey::CabKey(i32 number) { std::to_chars(std::begin(m_digits), std::end(m_digits) - 1, number); }

// --- the whole cabinet ---

_t_QSCabinet* CQSCab::release() {
  return m_cabinet.get_deleter().isElsewhere ? hostQSExtra_CabDup(m_cabinet.get()) : m_cabinet.release();
}

void CQSCab::ensure() {
  if (!m_cabinet) *this = CQSCab();
}

void CQSCab::clear(bool create) {
  if (create) ensure();
  if (m_cabinet) hostQSExtra_CabMakeEmpty(m_cabinet.get());
}

const char* CQSCab::getNthEntry(i32 n, CabinetType* type) const {
  const char* found = nullptr;
  enumerate([&](const char* key, CabinetType keyType) {
    if (n-- != 0) return true;
    found = key;
    if (type) *type = keyType;
    return false;
  });
  return found;
}

bool operator==(const CQSCab& a, _t_QSCabinet* b) {
  return !a.m_cabinet == !b && hostQSExtra_CabEqual(a.m_cabinet.get(), b);
}

// --- entries ---

bool CQSCab::prepare(const CabKey& key) {
  if (!key) return false;
  ensure();
  return true;
}

CabinetType CQSCab::getType(CabKey key) const {
  return key ? static_cast<CabinetType>(hostQSExtra_CabGetType(m_cabinet.get(), key)) : kCabAbsent;
}

void CQSCab::remove(CabKey key) {
  if (key && m_cabinet) hostQSExtra_CabRemove(m_cabinet.get(), key);
}

bool CQSCab::getBool(CabKey key, bool fallback) const {
  return key ? hostQSExtra_CabGetBool(m_cabinet.get(), key, fallback) : fallback;
}
i32 CQSCab::getInt32(CabKey key, i32 fallback) const {
  return key ? hostQSExtra_CabGetInt(m_cabinet.get(), key, fallback) : fallback;
}
u32 CQSCab::getUns32(CabKey key, u32 fallback) const {
  return key ? hostQSExtra_CabGetUns32(m_cabinet.get(), key, fallback) : fallback;
}
Atom CQSCab::getAtom(CabKey key, Atom fallback) const {
  return key ? hostQSExtra_CabGetAtom(m_cabinet.get(), key, fallback) : fallback;
}
double CQSCab::getDouble(CabKey key, double fallback) const {
  return key ? hostQSExtra_CabGetDouble(m_cabinet.get(), key, fallback) : fallback;
}
const char* CQSCab::getString(CabKey key) const {
  return key ? hostQSExtra_CabGetString(m_cabinet.get(), key) : nullptr;
}
_t_QSTextRec* CQSCab::getText(CabKey key) const {
  return key ? hostQSExtra_CabGetText(m_cabinet.get(), key) : nullptr;
}
const void* CQSCab::getBinData(CabKey key, i32* size) const {
  if (size) *size = 0;
  return key ? hostQSExtra_CabGetBinary(m_cabinet.get(), key, size) : nullptr;
}

void CQSCab::setBool(CabKey key, bool value) {
  if (prepare(key)) hostQSExtra_CabPutBool(m_cabinet.get(), key, value);
}
void CQSCab::setInt32(CabKey key, i32 value) {
  if (prepare(key)) hostQSExtra_CabPutInt(m_cabinet.get(), key, value);
}
void CQSCab::setUns32(CabKey key, u32 value) {
  if (prepare(key)) hostQSExtra_CabPutUns32(m_cabinet.get(), key, value);
}
void CQSCab::setAtom(CabKey key, Atom value) {
  if (prepare(key)) hostQSExtra_CabPutAtom(m_cabinet.get(), key, value);
}
void CQSCab::setDouble(CabKey key, double value) {
  if (prepare(key)) hostQSExtra_CabPutDouble(m_cabinet.get(), key, value);
}
void CQSCab::setString(CabKey key, const char* value) {
  putString(key, HostBlock<char>(miCopyStrImpl(value)));
}
void CQSCab::putString(CabKey key, HostBlock<char> value) {
  if (prepare(key)) hostQSExtra_CabPutString(m_cabinet.get(), key, value.release());
}
void CQSCab::setBinData(CabKey key, const void* bytes, u32 size) {
  if (!prepare(key)) return;
  size = std::min<u32>(size, INT32_MAX);
  hostQSExtra_CabPutBinary(m_cabinet.get(), key, size ? miCopyMem(bytes, size) : nullptr,
                           static_cast<i32>(size));
}

void CQSCab::setText(CabKey key, const _t_QSTextRec* value) { putText(key, CQSText(value)); }

void CQSCab::putText(CabKey key, CQSText value) {
  if (value.isEmpty()) {
    remove(key);
  } else if (prepare(key)) {
    hostQSExtra_CabPutText(m_cabinet.get(), key, value.release());
  }
}

CQSText CQSCab::detachText(CabKey key) {
  return CQSText::own(key && m_cabinet ? hostQSExtra_CabDetachText(m_cabinet.get(), key) : nullptr);
}

// --- cabinets and paths in the cabinet ---

CQSCabRef CQSCab::getCabRef(CabKey key) const {
  return key ? hostQSExtra_CabGetCab(m_cabinet.get(), key) : nullptr;
}

void CQSCab::putCab(CabKey key, CQSCab value) {
  if (!value) {
    remove(key);
  } else if (prepare(key)) {
    hostQSExtra_CabPutCab(m_cabinet.get(), key, value.release());
  }
}

CQSCab CQSCab::detachCab(CabKey key) {
  return own(key && m_cabinet ? hostQSExtra_CabDetachCab(m_cabinet.get(), key) : nullptr);
}

CQSPathName CQSCab::getPath(CabKey key) const {
  CQSPathName path;
  switch (getType(key)) {
    case kCabCabinet: {
      _t_QSPathNameRec* stored = nullptr;
      _t_QSFileSysRec* fileSys = nullptr;
      hostCoreTool_CabGetPathName(m_cabinet.get(), key, &stored, &fileSys, 0);
      return CQSPathName::own(stored, fileSys);
    }
    case kCabString:
      path.set(getString(key), true);
      return path;
    case kCabText:
      path.set(getText(key), true);
      return path;
    default:
      return path;
  }
}

void CQSCab::putPath(CabKey key, CQSPathName value) {
  if (!value) {
    remove(key);
  } else if (prepare(key)) {
    hostQSExtra_CabPutPathName(m_cabinet.get(), key, value.fileSys(), value.detachPath());
  }
}

// --- lists ---

namespace {

bool isElementKey(const char* key) { return *key && !key[std::strspn(key, "0123456789")]; }

// Goes over gaps, which lists in older preferences have where a member was empty.
template <class Element, class Read>
miVector<Element> listOf(const CQSCab& cabinet, Read read) {
  miVector<Element> elements;
  cabinet.enumerate([&](const char* key, CabinetType) {
    if (!isElementKey(key)) return false;  // numbers come first
    elements.push_back(read(key));
    return true;
  });
  return elements;
}

}  // namespace

// What is stored so far is the number of the next element: empty ones leave no gap, at which reading would
// once have stopped.
void CQSCab::setTextList(const miVector<CQSText>& texts) {
  clear(true);
  for (const CQSText& text : texts) setText(numEntries(), text);
}

miVector<CQSText> CQSCab::getTextList() const {
  return listOf<CQSText>(*this, [&](const char* key) { return CQSText(getText(key)); });
}

void CQSCab::setPathList(const miVector<CQSPathName>& paths) {
  clear(true);
  for (const CQSPathName& path : paths) putPath(numEntries(), path);
}

miVector<CQSPathName> CQSCab::getPathList() const {
  return listOf<CQSPathName>(*this, [&](const char* key) { return getPath(key); });
}

// --- rectangles ---

namespace {

constexpr struct {
  const char* key;
  i32 _t_QSRect::*coordinate;
} kSides[] = {
    {"top", &_t_QSRect::top},
    {"left", &_t_QSRect::left},
    {"bottom", &_t_QSRect::bottom},
    {"right", &_t_QSRect::right},
};

}  // namespace

void CQSCab::setRect(const _t_QSRect& rect) {
  ensure();
  for (const auto& side : kSides) {
    if (rect.*side.coordinate) {
      setInt32(side.key, rect.*side.coordinate);
    } else {
      remove(side.key);
    }
  }
}

_t_QSRect CQSCab::getRect() const {
  _t_QSRect rect;
  for (const auto& side : kSides) rect.*side.coordinate = getInt32(side.key, 0);
  return rect;
}

// --- any bytes as a key ---

std::string CQSCab::keyEncode(const char* key) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string digits;
  for (const char c : std::string_view(key, miStrlen(key))) {
    digits += kDigits[static_cast<u8>(c) >> 4];
    digits += kDigits[c & 15];
  }
  return digits;
}

std::string CQSCab::keyDecode(std::string_view digits) {
  const auto valueAt = [&](size_t at) {
    int value = 0;
    if (at < digits.size()) std::from_chars(&digits[at], &digits[at] + 1, value, 16);
    return value;
  };
  std::string key;
  for (size_t at = 0; at < digits.size(); at += 2)
    key += static_cast<char>(valueAt(at) << 4 | valueAt(at + 1));
  return key;
}

CQSCabRef& CQSCabRef::operator=(const CQSCabRef& other) {
  if (m_cabinet != other.m_cabinet) m_cabinet = {other.m_cabinet.get(), {.isElsewhere = true}};
  return *this;
}
