// The writer's resources as a dictionary of a document.
#include <algorithm>

#include "plugin/appearance/content/layout.h"
#include "plugin/appearance/content/patterns.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_copy.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"

namespace {

// Text is listed only when the writer holds a font, which createResources finds out from
// m_resources.
CosObj newProcSet(CCosDoc doc, bool hasText) {
  const CCosArray names = doc.newArray(1);
  names.insert(0, doc.newName(PDF_K));
  if (hasText) names.insert(1, doc.newName(Text_K));
  return names;
}

CosObj objectOf(const ComplexTextResource& resource, _t_CosDoc* doc) {
  const bool isFont = resource.type == Font_K;
  const bool isGiven = hostCos_ObjGetType(resource.object) != kCosNull;
  // Only fonts and patterns can be made from their name. Any other type without an object is
  // passed on as null, and createResources then writes no entry for it.
  if (isGiven || (!isFont && resource.type != Pattern_K)) return resource.object;
  const CosObj store = FontGetDefaultStore(doc);
  const CosObj object = isFont ? FontGetOrNew(store, resource.name) : PatternGetOrNew(store, resource.name);
  // The content would name something that isn't there.
  if (object == CosObj()) hostCore_Raise(kErrFailed);
  return object;
}

// The object as a dictionary of this document may hold it. A direct one has one holder only.
CosObj entryFor(CCosObj object, _t_CosDoc* doc) {
  // An object of another document has to be copied, because a dictionary can't refer across
  // documents. Within one document the copy is asked to share what it can.
  if (object.getCosDoc() != doc) return hostCos_ObjCopy(object, doc, 1);
  CosObjTrack track;
  return QFCosObjCopyEx(track, doc, object, {.share = true});
}

}  // namespace

void CLayout::createResources(_t_CosDoc* doc, CosObj resources) const {
  const auto category = [&](Atom type) { return CCosDict(PICosDictEnsure(resources, type)); };
  const auto isFont = [](const ComplexTextResource& resource) { return resource.type == Font_K; };
  CCosDict(resources).put(ProcSet_K, newProcSet(doc, std::ranges::any_of(m_resources, isFont)));

  for (const ComplexTextResource& resource : m_resources) {
    // The object is looked up before its category is made, so a font or pattern that can't be
    // found raises before an empty dictionary is added for it.
    const CosObj object = objectOf(resource, doc);
    const CCosDict entries = category(resource.type);
    if (hostCos_ObjGetType(object) != kCosNull)
      entries.put(resource.key == kNoAtom ? resource.name : resource.key, entryFor(object, doc));
  }
  // The name of a state comes from its position alone, so m_opacities must keep its order: the
  // content refers to the states by these names.
  for (size_t number = 0; const auto& [fill, stroke, blend] : m_opacities)
    category(ExtGState_K).put(opacityName(number++), createOpacityExtGState(doc, fill, stroke, blend));
}

// A negative opacity or kNoAtom as blend mode leaves its entry out, so drawing keeps the value in
// force for it. The lower-case ca is for fills and CA for strokes.
CosObj CLayout::createOpacityExtGState(_t_CosDoc* doc, QSFixed fill, QSFixed stroke, Atom blend) {
  const CCosDoc in(doc);
  const CCosDict state = in.newDict(5);
  state.put(Type_K, in.newName(ExtGState_K));
  state.put(AIS_K, in.newBoolean(false));
  if (blend != kNoAtom) state.put(BM_K, in.newName(blend));
  if (fill >= 0) state.put(ca_K, in.newFixed(fill));
  if (stroke >= 0) state.put(CA_K, in.newFixed(stroke));
  return state;
}
