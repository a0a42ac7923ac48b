#include "plugin/core/drawn_by_viewers.h"

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"

namespace {

// Nothing for what is no container. Some viewers read the dictionary of a stream, too.
CCosObj entryOf(CCosDict container, Atom key) {
  return container.known(key) ? container.get(key) : CCosObj();
}

bool hasAppearance(CosObj annotation) {
  const CCosDict appearances = entryOf(annotation, AP_K);
  return appearances.getType() == kCosDict && appearances.known(N_K);
}

bool isOutOfDate(CCosObj annotation) {
  if (annotation.getType() != kCosDict || !isName(entryOf(annotation, Subtype_K), Widget_K)) return false;
  const CCosObj form = entryOf(CCosDoc(annotation).getRoot(), QuenForm_K);
  const CCosBoolean needsAppearances = entryOf(form, NeedAppearances_K);
  return needsAppearances.getType() == kCosBoolean && needsAppearances.value();
}

}  // namespace

CCosObj shownAppearanceOf(CosObj annotation) {
  const CCosObj normal = entryOf(entryOf(annotation, AP_K), N_K), state = entryOf(annotation, AS_K);
  const bool hasStates = normal.getType() == kCosDict && state.getType() == kCosName;
  const CCosObj shown = hasStates ? entryOf(normal, CCosName(state).value()) : normal;
  return shown.getType() == kCosStream ? shown : CCosObj();
}

bool isDrawnByViewers(CosObj annotation) { return !hasAppearance(annotation) || isOutOfDate(annotation); }

bool isDrawnBySomeViewers(CosObj annotation) {
  const CosType normal = entryOf(entryOf(annotation, AP_K), N_K).getType();
  const bool saysWhich =
      normal == kCosStream || (normal == kCosDict && entryOf(annotation, AS_K).getType() == kCosName);
  return !saysWhich || isDrawnByViewers(annotation);
}

bool lacksCurrentAppearance(CosObj annotation) {
  return shownAppearanceOf(annotation).getType() == kCosNull || isOutOfDate(annotation);
}
