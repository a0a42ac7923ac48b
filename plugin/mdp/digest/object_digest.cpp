/*
 * Walks PDF objects of any type and makes digests of them. HashObjPriv works through arrays and
 * plain dictionaries with a list of open containers; hashOther feeds plain values directly and
 * goes by recursion, counted in m_depth, into streams and dictionaries with rules of their own.
 * Both ways share m_known, where an object that was begun stands as zeros until its digest is
 * ready, so cycles end and shared objects are digested once. ShouldHash asks the caller's
 * procedure what takes part.
 */
#include "plugin/mdp/digest/object_digest.h"

#include <algorithm>

#include "host/api/xfa.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/mdp/digest/entries.h"

namespace {

// How deeply objects may stand within each other that have rules of their own.
constexpr i32 kDeepest = 400;

// The entries of a stream that count in MD5. /DecodeParams is no mistake here: signed documents have it so.
bool describesData(Atom key) {
  const Atom keys[] = {Length_K, Filter_K, DecodeParams_K, F_K, FFilter_K, FDecodeParams_K};
  return std::ranges::find(keys, key) != std::end(keys);
}

// An array or a plain dictionary whose members are being digested.
struct OpenContainer {
  OpenContainer(CCosObj object, miVector<std::pair<CCosObj, CCosObj>> members, HashType type)
      : object(object), members(std::move(members)), digest(type) {}

  const CCosObj object;
  const miVector<std::pair<CCosObj, CCosObj>> members;
  DigestFeed digest;
  size_t next = 0;
};

// What a container holds enters its digest as a count and one digest of all.
void feedMembers(CosType container, i32 count, DigestFeed& members, DigestFeed& into) {
  // An empty array and an empty dictionary have equal digests of their members; the tag tells them
  // apart.
  into.HashTag(container);
  into.HashLength(count);
  into.add(members.finish());
}

void feedData(CCosStream stream, DigestFeed& into) {
  into.HashLength(stream.length());
  // The bytes as they are stored, with their filters still on: the same content compressed in
  // another way gives another digest.
  const CQSStm data = stream.openStream(CCosStream::kEncoded);
  // MD5 runs on from block to block, so their size doesn't show in it as long as it stays below
  // the 65,536 at which Update wraps. In a quick digest each block becomes one number, so there
  // the size does matter.
  char block[4096];
  while (const i32 size = data.read(block, 1, sizeof block))
    into.HashBytes({block, static_cast<size_t>(size)});
}

}  // namespace

// The XFA functions are called only if their table is there. The answer is kept for the life of
// the object.
CVeraneHash::CVeraneHash(_t_PDDoc* document, HashType type, Callback<VRSelectiveHashProc> isPart, void* data)
    : m_document(document),
      m_type(type),
      m_isPart(isPart),
      m_data(data),
      m_hasXFA(document && gXFAHFT && hostXFA_DocHasXFA(document)) {}

bool CVeraneHash::ShouldHash(CosObj object, VRSelectiveHashObjType kind,
                             VRSelectiveHashObjSubType subKind) const {
  return !m_isPart || m_isPart(object, kind, subKind, m_data);
}

std::optional<HashRec> CVeraneHash::IsHashed(CosObj object) const {
  // An object that is still being digested is found too, with zeros.
  const auto known = m_known.find(object);
  return known == m_known.end() ? std::nullopt : std::optional(known->second);
}

HashRec CVeraneHash::AddCosObjHash(CosObj object, const HashRec& digest) {
  // Has to overwrite: HashObjPriv has already entered zeros for the containers that it opens.
  m_known.insert_or_assign(object, digest);
  return digest;
}

bool CVeraneHash::mayGoDeeper() const {
  // What is left out here could be changed in a signed document.
  if (m_depth == kDeepest && m_type == HashType::kMD5) hostCore_Raise(kErrFailed);
  // Depths 0 to 399 may go on, so 400 levels fit and the next one is refused.
  return m_depth < kDeepest;
}

// --- any object ---

HashRec CVeraneHash::HashObj(CosObj object) {
  return digestOf([&](DigestFeed& digest) { HashObjPriv(object, digest); });
}

// Arrays and dictionaries may form long chains, as the boxes of an article do. Those that were begun wait in
// a list, and not on the program's stack.
void CVeraneHash::HashObjPriv(CosObj outermost, DigestFeed& into) {
  // A list leaves its elements where they are. A container that grows by copying them would break
  // MD5, since a copied HashRec loses its running checksum.
  miList<OpenContainer> open;
  const auto feed = [&](CCosObj object, DigestFeed& digest) {
    const CosType type = object.getType();
    const DictionaryKind kind =
        type == kCosDict && m_document ? kindOf(object, m_document, m_templates) : DictionaryKind::kPlain;
    if (type != kCosArray && (type != kCosDict || kind != DictionaryKind::kPlain))
      return hashOther(object, kind, digest);
    // Met inside itself, it counts as zeros.
    const auto [known, isNew] = m_known.try_emplace(object, m_type);
    // A new container is only opened here; its digest follows when it closes in the loop below. A
    // known one is fed at once and not walked again.
    if (isNew)
      open.emplace_back(object, membersOf(object), m_type);
    else
      digest.add(known->second);
  };
  feed(outermost, into);
  // For [1 [2]] the outer array takes 1 and opens the inner one; that takes 2, closes with a count
  // of 1 and feeds its digest to the outer array, which then closes with a count of 2. A plain
  // outermost value opens nothing and skips the loop.
  while (!open.empty()) {
    OpenContainer& last = open.back();
    if (last.next < last.members.size()) {
      const auto& [key, value] = last.members[last.next++];
      // Elements of arrays come with the null object as their key, and feed none.
      if (key != CosObj()) last.digest.HashScalar(key);
      feed(value, last.digest);
      continue;
    }
    const HashRec digest = digestOf([&](DigestFeed& whole) {
      feedMembers(last.object.getType(), static_cast<i32>(last.members.size()), last.digest, whole);
    });
    AddCosObjHash(last.object, digest);
    // Ends the life of last, so its digest was copied out before. The container now at the back is
    // the one that holds it.
    open.pop_back();
    (open.empty() ? into : open.back().digest).add(digest);
  }
}

void CVeraneHash::hashOther(CCosObj object, DictionaryKind kind, DigestFeed& into) {
  const CosType type = object.getType();
  if (type != kCosDict && type != kCosStream) return into.HashScalar(object);
  if (!mayGoDeeper()) return;
  ++m_depth;
  if (type == kCosDict) {
    into.add(HashDict(object, kind));
  } else {
    into.add(HashStream(object));
    // In MD5 the stream's own digest leaves /Resources out, as describesData doesn't name it. It
    // is added behind that digest and isn't part of what m_known keeps for the stream.
    hashValues(object, {Resources_K}, into);
  }
  --m_depth;
}

void CVeraneHash::hashValues(CCosDict dict, std::initializer_list<Atom> keys, DigestFeed& into) {
  for (const Atom key : keys)
    if (dict.known(key)) HashObjPriv(dict.get(key), into);
}

// --- containers ---

miVector<std::pair<CCosObj, CCosObj>> CVeraneHash::membersOf(CCosObj container) const {
  miVector<std::pair<CCosObj, CCosObj>> members;
  if (container.getType() == kCosDict) {
    // Entries come sorted by key, while elements below keep their order, which has a meaning. The
    // procedure is asked about entries for MD5 only, but about elements for both types. What it
    // refuses isn't in the count either.
    for (const auto& [key, value] : sortedEntriesOf(container))
      if (m_type != HashType::kMD5 || ShouldHash(value, kHashPlain, kHashSubDictEntry))
        members.emplace_back(key, value);
    return members;
  }
  const CCosArray array = container;
  for (i32 i = 0, size = array.size(); i < size; ++i)
    if (const CCosObj element = array.get(i); ShouldHash(element, kHashPlain, kHashSubArrayElement))
      members.emplace_back(CCosObj(), element);
  return members;
}

HashRec CVeraneHash::HashStream(CCosStream stream) {
  return digestOnce(stream, [&](DigestFeed& digest) {
    DigestFeed entries(m_type);
    i32 count = 0;
    for (const auto& [key, value] : sortedEntriesOf(stream.dict())) {
      if (m_type == HashType::kMD5) {
        // Other entries, such as /Type, may change without touching an MD5 digest; a quick one
        // takes them all.
        if (!describesData(CCosName(key).value())) continue;
        ++count;
      }
      entries.HashScalar(key);
      HashObjPriv(value, entries);
    }
    feedMembers(kCosStream, count, entries, digest);
    feedData(stream, digest);
  });
}

// --- dictionaries with rules of their own ---

HashRec CVeraneHash::HashDict(CCosDict dict, DictionaryKind kind) {
  // One that isn't selected still counts as zeros, so its place among the other members shows.
  if (!isSelected(dict, kind)) return HashRec(m_type);
  switch (kind) {
    case DictionaryKind::kCatalog:
      return HashCatalog();
    case DictionaryKind::kPage:
      return hashPageOf(dict);
    case DictionaryKind::kTemplate:
      return HashTemplateContents(dict);
    case DictionaryKind::kFormResources:
      return HashQuenFormResource(dict);
    case DictionaryKind::kField:
      return HashFieldAnnot(dict);
    case DictionaryKind::kAnnotation:
      return HashAnnot(dict);
    case DictionaryKind::kAction:
      return HashAction(dict);
    case DictionaryKind::kRendition:
      return HashRendObj(dict);
    // HashObjPriv walks plain dictionaries itself and doesn't pass them on to here.
    case DictionaryKind::kPlain:
      break;
  }
  return HashRec(m_type);
}

bool CVeraneHash::isSelected(CCosDict dict, DictionaryKind kind) const {
  switch (kind) {
    case DictionaryKind::kCatalog:
      return ShouldHash(dict, kHashDocument, kHashSubCatalog);
    case DictionaryKind::kPage:
      return ShouldHash(dict, kHashPage, kHashSubNone);
    case DictionaryKind::kTemplate:
      return ShouldHash(dict, kHashTemplate, kHashSubContents);
    case DictionaryKind::kFormResources:
      // Asked without an object: these resources go with the values of fields as a whole.
      return ShouldHash({}, kHashField, kHashSubValue);
    case DictionaryKind::kField:
      return ShouldHash(dict, kHashField, kHashSubNone);
    case DictionaryKind::kAnnotation:
      return ShouldHash(dict, kHashAnnot, kHashSubNone) && !isName(dict.get(Subtype_K), Popup_K);
    default:
      return true;
  }
}

// Links outlive the pages that they lead to.
HashRec CVeraneHash::hashPageOf(CCosDict page) {
  const i32 number = hostPDModel_PageNumFromCosObj(page);
  // The page is no longer among the document's pages, so there is nothing to acquire, and the link
  // counts as zeros.
  if (number < 0) return HashRec(m_type);
  // Contents only: with the annotations, a link would draw in all that stands on the page it leads
  // to.
  return HashPageContents(CSmartPDPage(hostPDModel_DocAcquirePage(m_document, number)));
}
