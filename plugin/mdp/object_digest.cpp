#include "plugin/mdp/object_digest.h"

#include <string_view>

#include "plugin/foundation/atoms.h"
#include "plugin/model/page.h"

namespace {

// Files may nest objects without end. What lies deeper counts as nothing.
constexpr i32 kDeepest = 200;

HashRec started() {
  HashRec hash(HashType::kQuick);
  hash.Init();
  return hash;
}

void feed(HashRec& hash, u32 number) {
  const u8 bytes[] = {static_cast<u8>(number >> 24), static_cast<u8>(number >> 16),
                      static_cast<u8>(number >> 8), static_cast<u8>(number)};
  hash.Update(bytes, sizeof bytes);
}

void feed(HashRec& hash, CosType tag, std::string_view bytes) {
  feed(hash, static_cast<u32>(tag));
  feed(hash, HashRec::HashBytes(bytes.data(), static_cast<i32>(bytes.size())));
}

void feed(HashRec& hash, const HashRec& part) { hash.Update(part.digest(), static_cast<i32>(part.length())); }

bool isPage(CCosObj object) {
  if (object.getType() != kCosDict) return false;
  const CCosObj type = CCosDict(object).get(Type_K);
  return type.getType() == kCosName && CCosName(type).value() == Page_K;
}

// By name: the order in which a file has them says nothing.
std::map<std::string_view, CCosObj> sortedEntries(CCosDict dict) {
  std::map<std::string_view, CCosObj> entries;
  dict.forEach([&](Atom key, CCosObj value) { entries.emplace(hostCore_AtomGetString(key), value); });
  return entries;
}

}  // namespace

void CVeraneHash::HashObjPriv(CCosObj object, HashRec& into) {
  const CosType type = object.getType();
  switch (type) {
    case kCosName:
      return feed(into, type, hostCore_AtomGetString(CCosName(object).value()));
    case kCosString:
      return feed(into, type, CCosString(object).value());
    case kCosDict:
    case kCosArray:
    case kCosStream:
      return feed(into, hashComposite(object));
    default:
      break;
  }
  const u8 tag = static_cast<u8>(type);
  into.Update(&tag, 1);
  if (type == kCosInteger) feed(into, static_cast<u32>(CCosInteger(object).value()));
  if (type == kCosReal) feed(into, static_cast<u32>(CCosFixed(object).value()));
  if (type == kCosBoolean) feed(into, CCosBoolean(object).value());
}

HashRec CVeraneHash::hashComposite(CCosObj object) {
  if (isPage(object)) return HashPageContents(object);
  // An object that is met inside itself counts as nothing there.
  const auto [known, isNew] = m_known.emplace(object, HashRec(HashType::kQuick));
  if (!isNew || m_depth == kDeepest) return known->second;
  ++m_depth;
  const CosType type = object.getType();
  known->second = type == kCosDict    ? hashEntries(object)
                  : type == kCosArray ? hashElements(object)
                                      : hashStream(object);
  --m_depth;
  return known->second;
}

HashRec CVeraneHash::hashEntries(CCosDict dict) {
  HashRec hash = started();
  feed(hash, kCosDict);
  for (const auto& [key, value] : sortedEntries(dict)) {
    feed(hash, kCosName, key);
    HashObjPriv(value, hash);
  }
  return hash;
}

HashRec CVeraneHash::hashElements(CCosArray array) {
  HashRec hash = started();
  feed(hash, kCosArray);
  for (i32 i = 0; i < array.size(); ++i) HashObjPriv(array.get(i), hash);
  return hash;
}

HashRec CVeraneHash::hashStream(CCosStream stream) {
  HashRec hash = hashEntries(hostCos_StreamDict(stream));
  feed(hash, static_cast<u32>(stream.length()));
  const CQSStm data = stream.openStream(CCosStream::kEncoded);
  char block[4096];
  while (const i32 count = data.read(block, 1, sizeof block))
    feed(hash, kCosStream, {block, static_cast<size_t>(count)});
  return hash;
}

HashRec CVeraneHash::HashPageContents(CosObj page) {
  const auto [known, isNew] = m_known.emplace(page, HashRec(HashType::kQuick));
  if (!isNew) return known->second;
  HashRec hash = started();
  for (const Atom inherited : {Atom{MediaBox_K}, Atom{CropBox_K}, Atom{Resources_K}, Atom{Rotate_K}})
    HashObjPriv(FindKey(page, inherited), hash);
  for (const Atom own : {Atom{Contents_K}, Atom{AA_K}}) HashObjPriv(CCosDict(page).get(own), hash);
  return known->second = hash;
}

HashRec CVeraneHash::HashAnnot(CosObj annotation) {
  HashRec hash = started();
  feed(hash, hostPDModel_AnnotGetFlags(annotation));
  for (const Atom key : {Atom{T_K}, Atom{A_K}, Atom{AA_K}, Atom{Dest_K}, Atom{QuadPoints_K}, Atom{InkList_K},
                         Atom{Name_K}, Atom{FS_K}, Atom{Sound_K}, Atom{Movie_K}, Atom{AP_K}})
    HashObjPriv(CCosDict(annotation).get(key), hash);
  return hash;
}
