#include "plugin/modanalysis/steps/annotations.h"

#include <algorithm>

#include "host/api/pdmodel.h"
#include "plugin/core/drawn_by_viewers.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/modanalysis/looks/new_fonts.h"
#include "plugin/modanalysis/objects/content_tokens.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/steps/field_entries.h"

namespace modanalysis {
namespace {

LAZY_ATOM(StructParent, "StructParent")

// Of a longer /DA any font may be the one that it names.
constexpr size_t kLongestDefaultAppearance = 256;

// Readers differ in which name of a /DA they take, where they end it, and whether they undo its escapes.
std::set<Atom> namesIn(std::string_view text) {
  std::set<Atom> names;
  for (size_t slash = text.find('/'); slash != text.npos; slash = text.find('/', slash + 1)) {
    const std::string_view rest = text.substr(slash + 1);
    for (const std::string_view ends : {kEndsOfWord, kWhiteSpace}) {
      const std::string name(rest.substr(0, rest.find_first_of(ends)));
      names.insert({hostCore_AtomFromString(name.c_str()), hostCore_AtomFromString(unescaped(name).c_str())});
    }
  }
  return names;
}

std::array<CCosObj, 4> fontsFor(const Revision& document, CosObj annot) {
  const CosObj field = hostQuenForm_FieldGetCosObj(hostQuenForm_FieldFromCosObj(annot));
  return {entryOf(GetInheritedValue(annot, DR_K), Font_K), entryOf(GetInheritedValue(field, DR_K), Font_K),
          entryOf(entryOf(document.form, DR_K), Font_K),
          entryOf(entryOf(entryOf(entryOf(annot, AP_K), N_K), Resources_K), Font_K)};
}

// Among the resources of the widget, its field and the form.
bool lacksItsFont(const Revision& document, CosObj widget, std::string_view appearance) {
  const std::array<CCosObj, 4> fonts = fontsFor(document, widget);
  const auto isMissing = [&](Atom name) {
    return std::none_of(fonts.begin(), fonts.end() - 1, [&](CosObj place) { return has(place, name); });
  };
  return appearance.size() > kLongestDefaultAppearance || std::ranges::any_of(namesIn(appearance), isMissing);
}

// Some readers draw no free text unless the form has fonts, and each says that it is one.
bool areFormFontsAsUsable(Analysis& analysis) {
  const auto areUsable = [](const Revision& document) {
    const CCosDict fonts = entryOf(entryOf(document.form, DR_K), Font_K);
    return isDict(fonts) &&
           fonts.forEach([](Atom, CCosObj font) { return isName(entryOf(font, Type_K), Font_K); });
  };
  std::optional<bool>& known = analysis.areFormFontsAsUsable;
  if (!known) known = areUsable(analysis.current) == areUsable(analysis.revision);
  return *known;
}

// poppler enters a font of its own for a missing one. In a dictionary that it reads from the file anew each
// time, that gets lost, and the value with it.
bool losesSubstituteFont(const Revision& document, CosObj widget) {
  const CCosObj own = GetInheritedValue(widget, DR_K);
  const CCosObj fonts = entryOf(isDict(own) ? own : entryOf(document.form, DR_K), Font_K);
  return fonts.isIndirect() && !hostCoreTool_CosObjIsCompressed(fonts);
}

// Programs add and drop an empty text as they like.
bool haveSameContents(Analysis& analysis, CosObj now, CosObj before) {
  const CCosString text = entryOf(now, Contents_K), signedText = entryOf(before, Contents_K);
  if (isNull(text) == isNull(signedText))
    return analysis.comparison.CompareDirect(text, signedText, Compared::kPlain) ||
           isSameText(text, signedText);
  const CCosString only = isNull(text) ? signedText : text;
  return only.getType() == kCosString &&
         (only.value().empty() || only.value() == "()" || only.value() == "\xFE\xFF");
}

// A free text without a /DA is drawn by that of the form, in fonts that readers bring, or not at all.
// Programs give the usual one to forms that have none; it says what readers do anyway.
std::string_view formsAppearanceFor(const Revision& document, CosObj comment) {
  const CCosString appearance = defaultAppearanceOf(document, comment);
  const std::string_view text = appearance.value();
  return text == "/Helv 0 Tf 0 g " || text == "/Helv 0 Tf 0 g" ? std::string_view() : text;
}

bool areDrawnAlike(Analysis& analysis, CosObj now, CosObj before) {
  if (!lacksCurrentAppearance(now)) return true;
  if (has(now, DA_K) || has(before, DA_K)) return keepsItsFont(analysis, now, before);
  return formsAppearanceFor(analysis.current, now) == formsAppearanceFor(analysis.revision, before);
}

}  // namespace

bool CompareNonFieldAnnots(Analysis& analysis, CosObj now, CosObj before) {
  return analysis.allowedKeys.coverAllDifferences(ObjectKind::kComment, now, before) &&
         haveSameRect(analysis, now, before) && haveSameContents(analysis, now, before) &&
         areDrawnAlike(analysis, now, before);
}

bool isCopyOfComment(Analysis& analysis, CosObj now, CosObj original) {
  const auto isSeenTo = [&](Atom key) {
    return !has(now, key) || analysis.current.pageOf(entryOf(now, key));
  };
  return std::ranges::all_of(Keys{IRT_K, Parent_K, Popup_K}, isSeenTo) &&
         analysis.comparison.CompareDirect(
             now, original, {IRT_K, Parent_K, Popup_K, P_K, M_K, NM_K, StructParent_K, Rect_K, Contents_K},
             true, Compared::kLinked) &&
         haveSameContents(analysis, now, original) && areDrawnAlike(analysis, now, original);
}

bool CosObjIsWidgetAnnot(CosObj object) {
  return isDict(object) && isName(entryOf(object, Subtype_K), Widget_K);
}

CCosObj defaultAppearanceOf(const Revision& document, CosObj annot) {
  if (has(annot, DA_K)) return entryOf(annot, DA_K);
  if (!CosObjIsWidgetAnnot(annot) && !isName(entryOf(annot, Subtype_K), FreeText_K)) return {};
  const CCosObj inherited = GetInheritedValue(annot, DA_K);
  return isNull(inherited) ? entryOf(document.form, DA_K) : inherited;
}

bool isPlainPopup(CosObj annot) { return isName(entryOf(annot, Subtype_K), Popup_K) && !has(annot, AP_K); }

// PDFium goes by the first corner of some comments. MuPDF writes the rectangle of a field that it fills in
// anew, with the lower left corner first and behind no reference.
bool haveSameRect(Analysis& analysis, CosObj now, CosObj before) {
  Comparison& comparison = analysis.comparison;
  const CCosObj rect = entryOf(now, Rect_K), signedRect = entryOf(before, Rect_K);
  const bool isInOrder = CosObjIsWidgetAnnot(now) && !rect.isIndirect() && startsAtLowerLeft(rect) &&
                         CompareRects(rect, signedRect, comparison.roundingIn(Compared::kPlain));
  return hasNoArea(rect) == hasNoArea(signedRect) &&
         (isInOrder || comparison.CompareDirect(now, before, {Rect_K}, false, Compared::kPlain));
}

// MuPDF gives the usual width to a border that had none, where it fills in.
bool haveSameBorder(ObjectKind kind, CosObj now, CosObj before) {
  constexpr double kUsualWidth = 1;
  const auto borderOf = [](CosObj annot) {
    const CCosObj width = entryOf(entryOf(annot, BS_K), W_K), style = entryOf(entryOf(annot, BS_K), S_K);
    return std::pair(isNumber(width) ? hostCos_DoubleValue(width) : kUsualWidth,
                     isNull(style) ? S_K : nameOf(style));
  };
  const auto [width, style] = borderOf(now);
  const auto [signedWidth, signedStyle] = borderOf(before);
  return style == signedStyle && (width == signedWidth || (kind != ObjectKind::kSameValue &&
                                                           width == kUsualWidth && signedWidth == 0));
}

bool haveSameAppearance(Analysis& analysis, CosObj now, CosObj before) {
  // poppler draws nothing when the states of a box stand behind a reference.
  const CCosObj states = entryOf(entryOf(now, AP_K), N_K);
  const CCosObj signedStates = entryOf(entryOf(before, AP_K), N_K);
  if (isDict(states) && states.isIndirect() != signedStates.isIndirect()) return false;
  return analysis.comparison.CompareDirect(now, before, {AP_K, AS_K}, false, Compared::kExact);
}

bool keepsItsFont(Analysis& analysis, CosObj now, CosObj before) {
  const auto areSame = [&](CosObj a, CosObj b) {
    return analysis.comparison.CompareDirect(a, b, Compared::kExact);
  };
  const CCosString appearance = defaultAppearanceOf(analysis.current, now);
  if (!areSame(appearance, defaultAppearanceOf(analysis.revision, before)) ||
      (isName(entryOf(now, Subtype_K), FreeText_K) && !areFormFontsAsUsable(analysis)))
    return false;
  if (CosObjIsWidgetAnnot(now) && appearance.getType() == kCosString &&
      lacksItsFont(analysis.current, now, appearance.value()) &&
      losesSubstituteFont(analysis.current, now) != losesSubstituteFont(analysis.revision, before))
    return false;
  // Programs add the usual fonts to a form that had none, and comments may name them.
  const auto isUsualOne = [&](CosObj font, CosObj signedFont) {
    return isNull(signedFont) && !CosObjIsWidgetAnnot(now) && isUsualSubstitute(font);
  };
  const auto keepNamedFonts = [&](CosObj fonts, CosObj signedFonts) {
    return areSame(fonts, signedFonts) || (appearance.value().size() <= kLongestDefaultAppearance &&
                                           std::ranges::all_of(namesIn(appearance.value()), [&](Atom name) {
                                             const CosObj font = entryOf(fonts, name),
                                                          signedFont = entryOf(signedFonts, name);
                                             return areSame(font, signedFont) || isUsualOne(font, signedFont);
                                           }));
  };
  return std::ranges::equal(fontsFor(analysis.current, now), fontsFor(analysis.revision, before),
                            keepNamedFonts);
}

bool areOnSameLayer(Analysis& analysis, CosObj now, CosObj before) {
  return analysis.comparison.CompareDirect(now, before, {OC_K}, false, Compared::kExact);
}

}  // namespace modanalysis
