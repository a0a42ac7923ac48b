#include "plugin/modanalysis/steps/annotations.h"

#include <algorithm>

#include "host/api/pdmodel.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/modanalysis/objects/scalars.h"

namespace modanalysis {
namespace {

// Viewers draw an annotation that has no appearance from these.
constinit CLazyAtom kDrawnFrom[] = {{.name = "C"},      {.name = "IC"},       {.name = "CA"}, {.name = "BM"},
                                    {.name = "Border"}, {.name = "BE"},       {.name = "RD"}, {.name = "L"},
                                    {.name = "LE"},     {.name = "Vertices"}, {.name = "CL"}, {.name = "DA"},
                                    {.name = "Rotate"}, {.name = "DS"},       {.name = "RC"}, {.name = "Q"}};

// Programs add and drop an empty text as they like.
bool haveSameContents(Analysis& analysis, CosObj now, CosObj before) {
  const CCosString text = entryOf(now, Contents_K), signedText = entryOf(before, Contents_K);
  if (isNull(text) == isNull(signedText))
    return analysis.comparison.CompareDirect(text, signedText, Compared::kPlain);
  const CCosString only = isNull(text) ? signedText : text;
  return only.getType() == kCosString && (only.value().empty() || only.value() == "()");
}

bool haveSameMovie(Analysis& analysis, CosObj now, CosObj before) {
  return has(now, Movie_K) == has(before, Movie_K) &&
         analysis.comparison.CompareDirect(entryOf(now, Movie_K), entryOf(before, Movie_K), {F_K, Poster_K},
                                           false, Compared::kPlain);
}

bool areDrawnAlike(Analysis& analysis, CosObj now, CosObj before) {
  const auto isSame = [&](Atom key) {
    return analysis.comparison.CompareDirect(now, before, {key}, false, Compared::kPlain);
  };
  const auto inheritsSame = [&](Atom key) {
    return analysis.comparison.CompareDirect(GetInheritedValue(now, key), GetInheritedValue(before, key),
                                             Compared::kValue);
  };
  // Viewers take a widget for a field even when the form doesn't.
  if (CosObjIsWidgetAnnot(now) &&
      !std::ranges::all_of(Keys{FT_K, Ff_K, V_K, DA_K, Opt_K, MK_K}, inheritsSame))
    return false;
  return showsAppearance(now) || std::ranges::all_of(kDrawnFrom, isSame);
}

}  // namespace

bool CompareNonFieldAnnots(Analysis& analysis, CosObj now, CosObj before, bool compareGeometry) {
  if (hostPDModel_AnnotGetSubtype(now) != hostPDModel_AnnotGetSubtype(before)) return false;
  const auto showsNothing = [](CosObj annot) {
    return isPlainPopup(annot) || (!hostPDModel_AnnotIsValid(annot) && !has(annot, AP_K));
  };
  if (showsNothing(now) && showsNothing(before)) return true;
  if (compareGeometry && !(haveSameRect(analysis, now, before) && haveSameBorder(now, before))) return false;
  return haveSameContents(analysis, now, before) &&
         hostPDModel_AnnotGetFlags(now) == hostPDModel_AnnotGetFlags(before) &&
         analysis.comparison.CompareDirect(
             now, before, {T_K, A_K, AA_K, Dest_K, QuadPoints_K, InkList_K, Name_K, FS_K, Sound_K}, false,
             Compared::kLinked) &&
         haveSameMovie(analysis, now, before) && haveSameAppearance(analysis, now, before) &&
         areOnSameLayer(analysis, now, before) && areDrawnAlike(analysis, now, before);
}

bool CosObjIsWidgetAnnot(CosObj object) {
  return isDict(object) && isName(entryOf(object, Subtype_K), Widget_K);
}

bool hasAppearance(CosObj annot) { return has(entryOf(annot, AP_K), N_K); }

bool showsAppearance(CosObj annot) {
  const CCosObj normal = entryOf(entryOf(annot, AP_K), N_K);
  const Atom state = nameOf(entryOf(annot, AS_K));
  return isStream(normal) || (state != kNoAtom && isStream(entryOf(normal, state)));
}

bool isPlainPopup(CosObj annot) { return isName(entryOf(annot, Subtype_K), Popup_K) && !has(annot, AP_K); }

bool haveSameRect(Analysis& analysis, CosObj now, CosObj before) {
  if (analysis.comparison.CompareDirect(now, before, {Rect_K}, false, Compared::kExact)) return true;
  if (!isRectangle(entryOf(now, Rect_K)) || !isRectangle(entryOf(before, Rect_K))) return false;
  _t_QSFixedRect rect, signedRect;
  hostPDModel_AnnotGetRect(now, &rect);
  hostPDModel_AnnotGetRect(before, &signedRect);
  return CompareRects(rect, signedRect);
}

bool haveSameBorder(CosObj now, CosObj before) {
  const auto borderOf = [](CosObj annot) {
    const CCosObj width = entryOf(entryOf(annot, BS_K), W_K), style = entryOf(entryOf(annot, BS_K), S_K);
    return std::pair(isNumber(width) ? CCosFixed(width).value() : kFixedOne,
                     isNull(style) ? S_K : nameOf(style));
  };
  return borderOf(now) == borderOf(before);
}

bool haveSameAppearance(Analysis& analysis, CosObj now, CosObj before) {
  return analysis.comparison.CompareDirect(now, before, {AP_K, AS_K}, false, Compared::kExact);
}

bool areOnSameLayer(Analysis& analysis, CosObj now, CosObj before) {
  return analysis.comparison.CompareDirect(now, before, {OC_K}, false, Compared::kExact);
}

}  // namespace modanalysis
