#include "plugin/modanalysis/steps/fields.h"

#include <algorithm>

#include "host/api/pdmodel.h"
#include "plugin/core/drawn_by_viewers.h"
#include "plugin/core/field_lock.h"
#include "plugin/core/form_fields.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/looks/drawn_words.h"
#include "plugin/modanalysis/looks/expected_words.h"
#include "plugin/modanalysis/objects/field.h"
#include "plugin/modanalysis/objects/names.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/time_stamps.h"
#include "plugin/modanalysis/steps/annotations.h"
#include "plugin/modanalysis/steps/field_entries.h"

namespace modanalysis {
namespace {

constexpr u32 kReadOnly = 0x1;
// Whether a box must be checked, is exported, and goes with others. MuPDF forgets that when it checks one,
// and makes a check box of a radio button.
constexpr u32 kOfBoxes = 0x2 | 0x4 | 0x4000 | 0x8000 | 0x2000000;

// One that the signed revision holds already would lend its validity to any appearance. One that is only
// inherited is never verified.
bool isNewSignature(const Analysis& analysis, const Field& field) {
  const CPDFObjID id(field.value());
  return field.isSigned() && isDict(entryOf(field.dict, V_K)) &&
         (id.objectNumber == 0 || analysis.sets.newObjects.contains(id) ||
          analysis.sets.modifiedObjects.contains(id));
}

miSet<CQSText> namesLockedSince(const Analysis& analysis) {
  miSet<CQSText> names;
  const auto addLockedBy = [&](CosObj lock) {
    for (CPDField* const field : FieldLock(lock).lockedFields(analysis.current.document))
      names.insert(fullNameOf(field));
  };
  for (const CosObj dict : analysis.current.fieldDicts) {
    const Field field(dict);
    if (!isNewSignature(analysis, field) || isTimeStamp(field.value())) continue;
    addLockedBy(entryOf(dict, Lock_K));
    for (const CosObj reference : elementsOf(entryOf(field.value(), Reference_K)))
      addLockedBy(entryOf(reference, TransformParams_K));
  }
  return names;
}

// MuPDF draws nothing of a page where the state is no name, or stands behind a reference.
bool hasPlainState(CosObj widget) {
  const CCosObj state = entryOf(widget, AS_K);
  return isNull(state) || (state.getType() == kCosName && !state.isIndirect());
}
bool hasSameState(Analysis& analysis, CosObj now, CosObj before) {
  return analysis.comparison.CompareDirect(entryOf(now, AS_K), entryOf(before, AS_K), Compared::kExact);
}

// In all states and for all uses. The signed widget may be null; what it had already counts only when it
// comes into view.
bool drawsOnlyInside(Analysis& analysis, const Field& field, CosObj signedWidget) {
  const CosObj widget = field.widget;
  if (!hasPlainState(widget) && !hasSameState(analysis, widget, signedWidget)) return false;
  const bool isMadeByViewers = lacksCurrentAppearance(widget);
  const bool wasHidden = !isMadeByViewers && lacksCurrentAppearance(signedWidget);
  const auto comesIntoView = [&](Atom state) {
    return (wasHidden || state != nameOf(entryOf(signedWidget, AS_K))) &&
           (state == nameOf(entryOf(widget, AS_K)) || state == nameOf(field.value()));
  };
  const auto isHarmless = [&](CosObj appearance, CosObj before, bool isNewlyShown) {
    return analysis.appearances.staysInside(isStream(appearance) ? appearance : CosObj(), widget) ||
           (!isNewlyShown && analysis.comparison.CompareDirect(appearance, before, Compared::kExact));
  };
  const auto isHarmlessUse = [&](Atom use, CCosDict states) {
    const CCosObj before = entryOf(entryOf(signedWidget, AP_K), use);
    if (!isDict(states)) return isHarmless(states, before, wasHidden && use == N_K);
    return states.forEach([&](Atom state, CCosObj appearance) {
      return isHarmless(appearance, entryOf(before, state), comesIntoView(state));
    });
  };
  const CCosDict uses = entryOf(widget, AP_K);
  if (isDict(uses) ? !uses.forEach(isHarmlessUse) : !isHarmless(uses, entryOf(signedWidget, AP_K), false))
    return false;
  // Viewers copy the operators of /DA into the appearance that they make.
  return !CosObjIsWidgetAnnot(widget) || !isMadeByViewers ||
         analysis.appearances.staysInside(defaultAppearanceOf(analysis.current, widget), widget);
}

// A field that people may fill in keeps its name, kind, place, border and actions, and draws only inside its
// rectangle. Any other is as it was signed.
class FieldComparison {
 public:
  FieldComparison(Analysis& analysis, CosObj now, CosObj before)
      : m_analysis(analysis), m_now(now), m_before(before) {}

  // Whoever fills in a field may give back its signed value in the end.
  FieldDifference compare(bool compareRects, bool wasGivenBack = false) {
    if (unqualifiedNameOf(m_now.widget) != unqualifiedNameOf(m_before.widget) || !inheritSame({FT_K}))
      return {};
    FieldDifference difference =
        !wasGivenBack && isAsSigned() ? FieldDifference{false, true} : judgeFillingIn();
    if (difference.isFilledIn && !drawsOnlyInside(m_analysis, m_now, m_before.widget))
      return {!haveSameValue(), false};
    difference.isAllowed = difference.isAllowed && behaveAlike() && standAlike(compareRects);
    return difference;
  }

  // Viewers make what they show anew, or show what is stored. Once they no longer make it, the stored one
  // comes into view; that of a signature was signed to be seen.
  bool isShownAsSigned() {
    const CosObj widget = m_now.widget;
    if (!CosObjIsWidgetAnnot(widget)) return true;
    if (lacksCurrentAppearance(widget))
      return m_now.isSignature() || (isMadeFromTheSame() && (m_now.isEmpty() || !areLooksNeededNoMore()));
    return !lacksCurrentAppearance(m_before.widget) ||
           (m_analysis.appearances.staysInside(shownAppearanceOf(widget), widget) &&
            (m_now.isSignature() || showsItsValue()));
  }

  // What became of the value, once they are compared.
  ObjectKind kind() const { return m_kind; }

 private:
  bool isAsSigned() { return isStoredAsSigned() && isShownAsSigned() && isReadOnlyAsSigned(); }

  FieldDifference judgeFillingIn() {
    const Permissions& permissions = m_analysis.permissions;
    if (m_now.isSignature() && !haveSameValue()) {
      // Outside the form it would never be verified.
      if (m_before.isSigned() || !m_now.handle || !isNewSignature(m_analysis, m_now)) return {};
      m_kind = ObjectKind::kSigned;
      return {true, permissions.allowSigning};
    }
    if (permissions.allowSigning && mayHaveBeenCleared()) return {false, true};
    // These show what their signer or author wrote there.
    if (m_now.isSignature() || m_now.isPushButton())
      return {false, permissions.allowFormFill && isStoredAsSigned() &&
                         (isShownAsSigned() || showsStoredLookInside())};
    m_kind = m_now.kindWhenFilledIn();
    return {true, permissions.allowFormFill};
  }

  // Whoever takes back his signature leaves the field without a look, whatever it had before.
  bool mayHaveBeenCleared() const {
    return m_now.isSignature() && !m_now.isSigned() && isNull(entryOf(m_now.widget, AP_K));
  }

  bool inheritSame(Keys keys, Compared how = Compared::kLinked) {
    const auto haveSame = [&](CosObj now, CosObj before, Atom key) {
      return m_analysis.comparison.CompareEntry(
          {key, GetInheritedValue(now, key), GetInheritedValue(before, key)}, how);
    };
    const bool gainsParent = gainsItsParent(m_now.widget, m_before.widget);
    return std::ranges::all_of(keys, [&](Atom key) {
      const bool isOfField = gainsParent && !has(m_before.widget, key);
      return haveSame(m_now.widget, isOfField ? m_before.dict : m_before.widget, key) &&
             haveSame(m_now.dict, m_before.dict, key);
    });
  }

  bool haveSameValue() {
    return m_analysis.comparison.CompareDirect(m_now.value(), m_before.value(), Compared::kValue) &&
           inheritSame({V_K}, Compared::kValue);
  }

  bool isStoredAsSigned() {
    return haveSameValue() && haveSameAppearance(m_analysis, m_now.widget, m_before.widget) &&
           haveSameAppearance(m_analysis, m_now.dict, m_before.dict);
  }

  bool showsStoredLookInside() {
    return !lacksCurrentAppearance(m_now.widget) && drawsOnlyInside(m_analysis, m_now, m_before.widget);
  }

  // Some viewers make those that are missing only when asked to.
  bool areLooksNeededNoMore() {
    const auto areNeeded = [](const Revision& document) {
      const CCosBoolean needs = entryOf(document.form, NeedAppearances_K);
      return needs.getType() == kCosBoolean && needs.value();
    };
    return areNeeded(m_analysis.revision) && !areNeeded(m_analysis.current);
  }

  bool isMadeFromTheSame() {
    return inheritSame({Opt_K, MK_K}, Compared::kPlain) &&
           (m_now.isEmpty() || (inheritSame({DA_K, Q_K, RV_K, MaxLen_K, I_K, TI_K}, Compared::kPlain) &&
                                keepsItsFont(m_analysis, m_now.widget, m_before.widget)));
  }

  bool showsItsValue() {
    const CosObj widget = m_now.widget;
    const std::optional<CQSText> words = expectedWordsOf(m_now);
    // A lock is about the field, not about the page below it.
    const Ground ground = m_analysis.permissions.fieldLevelOnly ? Ground::kLight : Ground::kNone;
    return hasNoArea(entryOf(widget, Rect_K)) ||
           (words && writesOnly(shownAppearanceOf(widget), widget, *words, ground));
  }

  // But for those that a later signature locks.
  bool isReadOnlyAsSigned() {
    const u32 now = m_now.flags(), before = m_before.flags();
    const u32 changed = (now ^ before) | (m_now.widgetsFlags() ^ m_before.widgetsFlags());
    return !(changed & kReadOnly) || (now & m_now.widgetsFlags() & kReadOnly && isLockedSince());
  }

  bool isLockedSince() {
    std::optional<miSet<CQSText>>& names = m_analysis.namesLockedSince;
    if (!names) names = namesLockedSince(m_analysis);
    return names->contains(fieldNameOf(m_now.widget));
  }

  bool behaveAlike() {
    const u32 mayDiffer = m_kind == ObjectKind::kFilledIn && m_now.isBox() ? kReadOnly | kOfBoxes : kReadOnly;
    const auto areSameFlags = [&](u32 now, u32 before) { return (now | mayDiffer) == (before | mayDiffer); };
    const auto annotFlagsOf = [](const Field& field) { return hostPDModel_AnnotGetFlags(field.widget); };
    return inheritSame({DV_K, A_K, AA_K, SV_K}) && areSameFlags(m_now.flags(), m_before.flags()) &&
           areSameFlags(m_now.widgetsFlags(), m_before.widgetsFlags()) &&
           areFlagsKept(m_kind, annotFlagsOf(m_now), annotFlagsOf(m_before));
  }

  bool standAlike(bool compareRects) {
    const CosObj now = m_now.widget, before = m_before.widget;
    return (!compareRects || isInPlace(m_analysis, m_kind, now, before)) &&
           haveSameBorder(m_kind, now, before) &&
           m_analysis.comparison.CompareDirect(entryOf(now, MK_K), entryOf(before, MK_K), {BC_K, BG_K}, false,
                                               Compared::kCharacteristics) &&
           areOnSameLayer(m_analysis, now, before);
  }

  Analysis& m_analysis;
  const Field m_now, m_before;
  ObjectKind m_kind = ObjectKind::kSameValue;
};

bool hasActions(CosObj dict) {
  return !isNull(GetInheritedValue(dict, A_K)) || !isNull(GetInheritedValue(dict, AA_K));
}

bool isVisible(const Analysis& analysis, const Field& field) {
  return analysis.current.pageIndexOf(field.widget) >= 0 && !hasNoArea(entryOf(field.widget, Rect_K));
}

bool isInvisibleNewSignature(const Analysis& analysis, const Field& field) {
  return isSignatureField(field.widget) && isSignatureField(field.dict) && isNewSignature(analysis, field) &&
         !analysis.revision.fieldNames.contains(fieldNameOf(field.widget)) && !hasActions(field.widget) &&
         !hasActions(field.dict) && !isVisible(analysis, field) &&
         (analysis.permissions.allowSigning || isTimeStamp(field.value()));
}

}  // namespace

CQSText unqualifiedNameOf(CosObj widget) { return GetUnqualifiedName(fieldNameOf(widget)); }

bool isSignedField(CosObj field) { return Field(field).isSigned(); }

bool runsNewScripts(Analysis& analysis, CosObj field) {
  return std::ranges::any_of(oneOrMany(entryOf(field, Kids_K)), [&](CosObj kid) {
    const CosObj before = analysis.revision.counterpartOf(kid);
    const bool hasOwnStep = analysis.current.fieldDicts.contains(kid) || analysis.revision.pageOf(before);
    return !hasOwnStep && (hasActions(kid) || has(kid, Kids_K)) &&
           !analysis.comparison.CompareDirect(kid, before, Compared::kLinked);
  });
}

FieldDifference CompareTerminalFields(Analysis& analysis, CosObj now, CosObj before, bool compareRects) {
  // What viewers make of it depends on the form, too.
  if (analysis.untouched.isField(now, before) && FieldComparison(analysis, now, before).isShownAsSigned())
    return {false, true};
  // Some readers don't find a widget behind a reference, or only there.
  const bool isFoundAlike = CCosObj(now).isIndirect() == CCosObj(before).isIndirect();
  const auto judge = [&](bool wasGivenBack) {
    FieldComparison comparison(analysis, now, before);
    FieldDifference difference = comparison.compare(compareRects, wasGivenBack);
    difference.isAllowed = difference.isAllowed && isFoundAlike &&
                           haveSameOtherEntries(analysis, comparison.kind(), now, before);
    return difference;
  };
  const FieldDifference difference = judge(false);
  if (difference.isAllowed || difference.isFilledIn) return difference;
  const FieldDifference asFilledIn = judge(true);
  return asFilledIn.isAllowed ? asFilledIn : difference;
}

FieldDifference compareWithTemplate(Analysis& analysis, CosObj widget, CosObj original) {
  return FieldComparison(analysis, widget, original).compare(false);
}

void recordField(Analysis& analysis, CosObj now, CosObj before, FieldDifference difference, i32 pageIndex) {
  if (difference.isFilledIn) analysis.records.AddFormFieldModDetails(now, kModFilledIn, pageIndex);
  analysis.records.fieldChanges[fieldNameOf(now)].judge(difference.isAllowed);
  if (!difference.isAllowed) {
    analysis.disallow(difference.isFilledIn && !analysis.permissions.allowFormFill ? refused::kFilledInField
                                                                                   : refused::kChangedField);
    analysis.records.AddFormFieldModDetails(now, kModModified, pageIndex);
    return;
  }
  // A field that only moved to another object is neither new nor gone.
  const Field field(now), signedField(before);
  if (!isSameObject(now, before)) analysis.sets.settle(now, before);
  if (!isSameObject(field.dict, signedField.dict) && fieldNameOf(now) == fieldNameOf(before))
    analysis.sets.settle(field.dict, signedField.dict);
}

void recordNewField(Analysis& analysis, CosObj now, i32 pageIndex) {
  const Field field(now);
  // Else it would be listed as just one more signature.
  const bool actsOutside =
      field.isSigned() && (!drawsOnlyInside(analysis, field, {}) || runsNewScripts(analysis, field.dict));
  if (actsOutside) analysis.records.AddFormFieldModDetails(now, kModModified, pageIndex);
  const bool isAllowed = !actsOutside && isInvisibleNewSignature(analysis, field);
  // Some programs leave it out of the form. Then there is no field to list.
  if (isAllowed && !field.handle) return;
  analysis.records.AddFormFieldModDetails(now, kModCreated, pageIndex);
  analysis.records.fieldChanges[fieldNameOf(now)].judge(isAllowed);
  if (!isAllowed)
    analysis.disallow(field.isSigned() && isVisible(analysis, field) ? refused::kVisibleSignature
                                                                     : refused::kNewField);
}

void recordDeletedField(Analysis& analysis, CosObj before, i32 pageIndex) {
  if (!analysis.judges(fieldNameOf(before))) return;
  analysis.disallow(refused::kRemovedField);
  analysis.records.AddFormFieldModDetails(before, kModDeleted, pageIndex);
}

}  // namespace modanalysis
