#include "plugin/mdp/object_digest.h"

#include <string_view>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/mdp/dictionary_kind.h"

namespace {

// Files may nest objects without end.
constexpr i32 kDeepest = 400;

// By name: the order in which a file has them says nothing.
std::map<std::string_view, CCosObj> sortedEntries(CCosDict dict) {
  std::map<std::string_view, CCosObj> entries;
  dict.forEach([&](Atom key, CCosObj value) { entries.emplace(hostCore_AtomGetString(key), value); });
  return entries;
}

// Those of a stream that count in a long digest. The odd one is no mistake here: signed documents have it.
bool describesData(std::string_view key) {
  for (const std::string_view one : {"Length", "Filter", "DecodeParams", "F", "FFilter", "FDecodeParams"})
    if (key == one) return true;
  return false;
}

// To the nearest whole number, halves upwards.
i32 rounded(QSFixed value) { return static_cast<i32>((i64{value} + 0x8000) >> 16); }

}  // namespace

// A digest while it is being made.
class CVeraneHash::Feed {
 public:
  explicit Feed(HashType type) : m_type(type), m_hash(type) { m_hash.Init(); }

  void byte(u8 value) { m_hash.Update(&value, 1); }
  void tag(CosType type) { byte(static_cast<u8>(type)); }
  void number(i32 value) {
    const u32 bits = static_cast<u32>(value);
    const u8 bytes[] = {static_cast<u8>(bits >> 24), static_cast<u8>(bits >> 16), static_cast<u8>(bits >> 8),
                        static_cast<u8>(bits)};
    m_hash.Update(bytes, sizeof bytes);
  }
  void text(CosType type, std::string_view bytes) {
    if (m_type == HashType::kQuick) return quickText(type, bytes);
    tag(type);
    number(static_cast<i32>(bytes.size()));
    m_hash.Update(bytes.data(), static_cast<i32>(bytes.size()));
  }
  void scalar(CCosObj object) {
    const CosType type = object.getType();
    if (type == kCosName) return text(type, hostCore_AtomGetString(CCosName(object).value()));
    if (type == kCosString) return text(type, CCosString(object).value());
    tag(type);
    if (type == kCosInteger) number(CCosInteger(object).value());
    if (type == kCosReal) number(rounded(CCosFixed(object).value()));
    if (type == kCosBoolean) byte(CCosBoolean(object).value());
  }
  void dataOf(CCosStream stream) {
    number(stream.length());
    const CQSStm data = stream.openStream(CCosStream::kEncoded);
    char block[4096];
    while (const i32 size = data.read(block, 1, sizeof block)) {
      if (m_type == HashType::kQuick)
        quickText(kCosStream, {block, static_cast<size_t>(size)});
      else
        m_hash.Update(block, size);
    }
  }
  void part(const HashRec& digest) { m_hash.Update(digest.digest(), static_cast<i32>(digest.length())); }
  void parts(i32 count, Feed& all) {
    number(count);
    part(all.finish());
  }

  const HashRec& finish() {
    m_hash.Final();
    return m_hash;
  }

 private:
  void quickText(CosType type, std::string_view bytes) {
    number(type);
    number(static_cast<i32>(HashRec::HashBytes(bytes.data(), static_cast<i32>(bytes.size()))));
  }

  const HashType m_type;
  HashRec m_hash;
};

HashRec CVeraneHash::HashObj(CosObj object) {
  Feed digest(m_type);
  HashObjPriv(object, digest);
  return digest.finish();
}

bool CVeraneHash::shouldHash(CosObj object, VRSelectiveHashObjType kind,
                             VRSelectiveHashObjSubType subKind) const {
  return !m_isPart || m_isPart(object, kind, subKind, m_data);
}

bool CVeraneHash::shouldHash(CCosDict dict, DictionaryKind kind) const {
  switch (kind) {
    case DictionaryKind::kCatalog:
      return shouldHash(dict, kHashDocument, kHashSubCatalog);
    case DictionaryKind::kPage:
      return shouldHash(dict, kHashPage, kHashSubNone);
    case DictionaryKind::kFormResources:
      return shouldHash({}, kHashField, kHashSubValue);
    case DictionaryKind::kField:
      return shouldHash(dict, kHashField, kHashSubNone);
    case DictionaryKind::kAnnotation:
      return shouldHash(dict, kHashAnnot, kHashSubNone) && hostPDModel_AnnotGetSubtype(dict) != Popup_K;
    default:
      return true;
  }
}

void CVeraneHash::HashObjPriv(CCosObj object, Feed& into) {
  if (m_depth == kDeepest) {
    if (m_type == HashType::kQuick) return;
    // What is left out here could be changed in a signed document.
    hostCore_Raise(kErrFailed);
  }
  ++m_depth;
  const CosType type = object.getType();
  if (type != kCosDict && type != kCosArray && type != kCosStream) {
    into.scalar(object);
  } else {
    into.part(hashContainer(type, object));
    if (type == kCosStream && CCosStream(object).known(Resources_K))
      HashObjPriv(CCosStream(object).get(Resources_K), into);
  }
  --m_depth;
}

HashRec CVeraneHash::hashContainer(CosType type, CCosObj object) {
  if (type == kCosDict) {
    if (const std::optional<HashRec> special = hashSpecial(object)) return *special;
  }
  // An object that is met inside itself counts as nothing there.
  const auto [known, isNew] = m_known.emplace(object, HashRec(m_type));
  if (!isNew) return known->second;
  return known->second = type == kCosDict    ? hashDict(object)
                         : type == kCosArray ? hashArray(object)
                                             : hashStream(object);
}

HashRec CVeraneHash::hashDict(CCosDict dict) {
  Feed hash(m_type), entries(m_type);
  i32 count = 0;
  for (const auto& [key, value] : sortedEntries(dict)) {
    if (m_type == HashType::kMD5 && !shouldHash(value, kHashPlain, kHashSubDictEntry)) continue;
    entries.text(kCosName, key);
    HashObjPriv(value, entries);
    ++count;
  }
  hash.tag(kCosDict);
  hash.parts(count, entries);
  return hash.finish();
}

HashRec CVeraneHash::hashArray(CCosArray array) {
  Feed hash(m_type), elements(m_type);
  i32 count = 0;
  for (i32 i = 0; i < array.size(); ++i) {
    const CCosObj element = array.get(i);
    if (!shouldHash(element, kHashPlain, kHashSubArrayElement)) continue;
    HashObjPriv(element, elements);
    ++count;
  }
  hash.tag(kCosArray);
  hash.parts(count, elements);
  return hash.finish();
}

HashRec CVeraneHash::hashStream(CCosStream stream) {
  Feed hash(m_type), entries(m_type);
  i32 count = 0;
  for (const auto& [key, value] : sortedEntries(stream.dict())) {
    if (m_type == HashType::kMD5) {
      if (!describesData(key)) continue;
      ++count;
    }
    entries.text(kCosName, key);
    HashObjPriv(value, entries);
  }
  hash.tag(kCosStream);
  hash.parts(count, entries);
  hash.dataOf(stream);
  return hash.finish();
}

std::optional<HashRec> CVeraneHash::hashSpecial(CCosDict dict) {
  if (m_type == HashType::kQuick) {
    if (isName(dict.get(Type_K), Page_K)) return HashPageContents(dict);
    return {};
  }
  const DictionaryKind kind = m_document ? kindOf(dict, m_document) : DictionaryKind::kPlain;
  if (kind == DictionaryKind::kPlain) return {};
  if (shouldHash(dict, kind)) hostCore_Raise(kErrNotAvailable);
  return HashRec(m_type);
}

// --- pages and annotations, quickly ---

HashRec CVeraneHash::HashPageContents(CosObj page) {
  const auto [known, isNew] = m_known.emplace(page, HashRec(m_type));
  if (!isNew) return known->second;
  Feed hash(m_type);
  for (const Atom inherited : {Atom{MediaBox_K}, Atom{CropBox_K}, Atom{Resources_K}, Atom{Rotate_K}})
    HashObjPriv(FindKey(page, inherited), hash);
  for (const Atom own : {Atom{Contents_K}, Atom{AA_K}}) HashObjPriv(CCosDict(page).get(own), hash);
  return known->second = hash.finish();
}

HashRec CVeraneHash::HashAnnot(CosObj annotation) {
  Feed hash(m_type);
  hash.number(static_cast<i32>(hostPDModel_AnnotGetFlags(annotation)));
  for (const Atom key : {Atom{T_K}, Atom{A_K}, Atom{AA_K}, Atom{Dest_K}, Atom{QuadPoints_K}, Atom{InkList_K},
                         Atom{Name_K}, Atom{FS_K}, Atom{Sound_K}, Atom{Movie_K}, Atom{AP_K}})
    HashObjPriv(CCosDict(annotation).get(key), hash);
  return hash.finish();
}
