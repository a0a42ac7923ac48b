// What counts of pages and their annotations.
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/mdp/digest/action_validity.h"
#include "plugin/mdp/digest/annotation_order.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/mdp/digest/object_digest.h"

void CVeraneHash::hashPage(_t_PDPage* page, DigestFeed& into) {
  const CCosDict dict = hostPDModel_PageGetCosObj(page);
  const bool isSpawned = dict.get(TemplateInstantiated_K).getType() == kCosName;
  const VRSelectiveHashObjType kind = isSpawned ? kHashSpawnedPage : kHashPage;
  if (!ShouldHash(dict, kind, kHashSubNone)) return;
  if (ShouldHash(dict, kind, kHashSubContents)) into.add(HashPageContents(page));
  hashSortedAnnots(arrayOf(dict, Annots_K), into);
}

HashRec CVeraneHash::HashPageContents(_t_PDPage* page) {
  const CCosDict dict = hostPDModel_PageGetCosObj(page);
  return digestOnce(dict, [&](DigestFeed& digest) {
    for (const Atom inherited : {Atom{MediaBox_K}, Atom{CropBox_K}, Atom{Resources_K}})
      HashObjPriv(FindKey(dict, inherited), digest);
    HashObjPriv(dict.get(Contents_K), digest);
    HashObjPriv(FindKey(dict, Rotate_K), digest);
    if (PDPageAdditionalActionIsValid(dict.get(AA_K))) digest.add(HashAdditionalAction(dict.get(AA_K)));
  });
}

// --- annotations ---

void CVeraneHash::hashSortedAnnots(CCosArray annots, DigestFeed& into) {
  const AnnotDigests digests = HashAnnots(annots);
  if (digests.empty()) return;
  for (const CosObj annotation : SortAnnots(annots, m_indexes))
    if (const auto found = digests.find(annotation); found != digests.end()) into.add(found->second);
}

CVeraneHash::AnnotDigests CVeraneHash::HashAnnots(CCosArray annots) {
  AnnotDigests digests;
  for (const CCosDict annotation : annotationsOf(annots)) {
    const bool isField = IsValidFieldAnnot(annotation);
    if (isSelected(annotation, isField ? DictionaryKind::kField : DictionaryKind::kAnnotation))
      digests.insert_or_assign(annotation, isField ? HashFieldAnnot(annotation) : HashAnnot(annotation));
  }
  return digests;
}

HashRec CVeraneHash::HashAnnot(CCosDict annotation) {
  return digestOnce(annotation, [&](DigestFeed& digest) {
    // No other text counts: digests in signed documents were made so.
    if (CCosString(annotation.get(Contents_K)).value() == "()") hashValues(annotation, {Contents_K}, digest);
    hashValues(annotation, {T_K}, digest);
    digest.HashInteger(static_cast<i32>(hostPDModel_AnnotGetFlags(annotation)));
    if (annotation.known(A_K)) digest.add(HashAction(annotation.get(A_K)));
    if (PDAnnotAdditionalActionIsValid(annotation.get(AA_K)))
      digest.add(HashAdditionalAction(annotation.get(AA_K)));
    hashValues(annotation, {Dest_K, QuadPoints_K, InkList_K, Name_K, FS_K, Sound_K}, digest);
    hashValues(annotation.get(Movie_K), {F_K, Poster_K}, digest);
    hashAppearance(annotation, digest);
  });
}

// Viewers draw most annotations anew as they like, but a stamp is nothing else than its picture.
void CVeraneHash::hashAppearance(CCosDict annotation, DigestFeed& into) {
  if (!isName(annotation.get(Subtype_K), Stamp_K)) {
    if (m_type == HashType::kQuick) hashValues(annotation, {AP_K}, into);
    return;
  }
  const CCosDict normal = entryOf(annotation.get(AP_K), N_K);
  if (normal == CosObj()) return;
  const CCosName state = annotation.get(AS_K);
  const bool hasState = state.getType() == kCosName && normal.known(state.value());
  if (hasState) return hashValues(normal, {state.value()}, into);
  HashObjPriv(normal, into);
}
