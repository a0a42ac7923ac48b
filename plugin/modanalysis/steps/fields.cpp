#include "plugin/modanalysis/steps/fields.h"

#include <algorithm>
#include <map>

#include "host/api/pdmodel.h"
#include "plugin/core/field_lock.h"
#include "plugin/core/form_fields.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/content_tokens.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/stream_data.h"
#include "plugin/modanalysis/objects/time_stamps.h"
#include "plugin/modanalysis/steps/annotations.h"
#include "plugin/modanalysis/steps/field_entries.h"

namespace modanalysis {
namespace {

bool isEmptyValue(CCosObj value) {
  if (value.getType() == kCosString) return CQSText(value).isEmpty();
  return isNull(value) || isName(value, Off_K) || (isArray(value) && CCosArray(value).size() == 0);
}

// A widget with its field, or a field by itself. The host goes down the tree of fields, and other readers go
// up from the widget; a forger can make the two ways disagree.
struct Field {
  explicit Field(CosObj fieldOrWidget)
      : widget(fieldOrWidget),
        handle(hostQuenForm_FieldFromCosObj(widget)),
        dict(handle ? hostQuenForm_FieldGetCosObj(handle) : widget) {}

  // The widgets of a template need not belong to the form.
  CCosObj value() const {
    return handle ? hostQuenForm_FieldGetValue(handle) : GetInheritedValue(widget, V_K);
  }
  u32 flags() const { return handle ? hostQuenForm_FieldGetFlags(handle, 1) : widgetsFlags(); }
  u32 widgetsFlags() const {
    const CCosInteger flags = GetInheritedValue(widget, Ff_K);
    return isNumber(flags) ? static_cast<u32>(flags.value()) : 0;
  }
  bool isSignature() const { return isSignatureField(widget) || isSignatureField(dict); }
  bool isSigned() const { return isSignature() && has(value(), Contents_K); }
  // It shows what its author wrote there.
  bool isPushButton() const {
    constexpr u32 kPushButton = 0x10000;
    return isName(GetInheritedValue(widget, FT_K), Btn_K) && ((flags() | widgetsFlags()) & kPushButton);
  }
  ObjectKind kindWhenFilledIn() const {
    if (isSignature()) return ObjectKind::kSigned;
    return isName(GetInheritedValue(widget, FT_K), Ch_K) ? ObjectKind::kChosen : ObjectKind::kFilledIn;
  }
  bool isEmpty() const { return isEmptyValue(value()) && isEmptyValue(GetInheritedValue(widget, V_K)); }

  CosObj widget;
  CPDField* handle;
  CosObj dict;
};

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

// In all states and for all uses. The signed widget may be null; what it had already counts only when it
// comes into view.
bool drawsOnlyInside(Analysis& analysis, const Field& field, CosObj signedWidget) {
  const CosObj widget = field.widget;
  const auto comesIntoView = [&](Atom state) {
    return state != nameOf(entryOf(signedWidget, AS_K)) &&
           (state == nameOf(entryOf(widget, AS_K)) || state == nameOf(field.value()));
  };
  const auto isHarmless = [&](CosObj appearance, CosObj before, bool isNewlyShown) {
    return analysis.appearances.staysInside(isStream(appearance) ? appearance : CosObj(), widget) ||
           (!isNewlyShown && analysis.comparison.CompareDirect(appearance, before, Compared::kExact));
  };
  const auto isHarmlessUse = [&](Atom use, CCosDict states) {
    const CCosObj before = entryOf(entryOf(signedWidget, AP_K), use);
    if (!isDict(states)) return isHarmless(states, before, false);
    return states.forEach([&](Atom state, CCosObj appearance) {
      return isHarmless(appearance, entryOf(before, state), comesIntoView(state));
    });
  };
  const CCosDict uses = entryOf(widget, AP_K);
  if (isDict(uses) ? !uses.forEach(isHarmlessUse) : !isHarmless(uses, entryOf(signedWidget, AP_K), false))
    return false;
  // Viewers copy the operators of /DA into the appearance that they make.
  return !CosObjIsWidgetAnnot(widget) || !isDrawnByViewers(analysis.current, widget) ||
         analysis.appearances.staysInside(defaultAppearanceOf(analysis.current, widget), widget);
}

class FieldComparison {
 public:
  FieldComparison(Analysis& analysis, CosObj now, CosObj before)
      : m_analysis(analysis), m_now(now), m_before(before) {}

  FieldDifference compare(bool compareRects) {
    if (unqualifiedNameOf(m_now.widget) != unqualifiedNameOf(m_before.widget) || !inheritSame({FT_K}))
      return {};
    const Permissions& permissions = m_analysis.permissions;
    FieldDifference difference;
    if (!haveSameValue()) {
      if (m_now.isPushButton()) return {};
      m_kind = m_now.kindWhenFilledIn();
      // Outside the form it would never be verified.
      const bool isVerified = m_now.handle && isNewSignature(m_analysis, m_now);
      if (m_now.isSignature() && (m_before.isSigned() || !isVerified)) return {};
      difference = {true, m_now.isSignature() ? permissions.allowSigning : permissions.allowFormFill};
    } else if (lookAlike()) {
      difference = {false, true};
    } else if (gainsFirstAppearance()) {
      difference = {true, permissions.allowFormFill};
    }
    if (difference.isFilledIn && !drawsOnlyInside(m_analysis, m_now, m_before.widget)) return {};
    difference.isAllowed = difference.isAllowed && behaveAlike() && standAlike(compareRects);
    return difference;
  }

  // What became of the value, once they are compared.
  ObjectKind kind() const { return m_kind; }

 private:
  bool areSame(CosObj now, CosObj before, Compared how) {
    return m_analysis.comparison.CompareDirect(now, before, how);
  }

  bool inheritSame(Keys keys, Compared how = Compared::kLinked) {
    return std::ranges::all_of(keys, [&](Atom key) {
      return areSame(GetInheritedValue(m_now.widget, key), GetInheritedValue(m_before.widget, key), how) &&
             areSame(GetInheritedValue(m_now.dict, key), GetInheritedValue(m_before.dict, key), how);
    });
  }

  bool haveSameValue() {
    return areSame(m_now.value(), m_before.value(), Compared::kValue) && inheritSame({V_K}, Compared::kValue);
  }

  bool lookAlike() {
    return haveSameAppearance(m_analysis, m_now.widget, m_before.widget) && areDrawnAlike() &&
           (!comesIntoView() || isBlank());
  }

  // What viewers made anew when it was signed, and show as it is stored since.
  bool comesIntoView() {
    return isDrawnByViewers(m_analysis.revision, m_before.widget) &&
           !isDrawnByViewers(m_analysis.current, m_now.widget);
  }

  bool isBlank() {
    const std::optional<std::string> content = soundContentOf(shownAppearanceOf(m_before.widget));
    return hasNoArea(entryOf(m_before.widget, Rect_K)) ||
           (m_before.isEmpty() && content && leavesNoMark(*content));
  }

  // Or one that counts, where viewers made their own. That of a signature field could pass for a signature,
  // or for what another signer saw.
  bool gainsFirstAppearance() {
    const bool hadOne = hasAppearance(m_before.widget) && !needsAppearances(m_analysis.revision);
    return !hadOne && hasAppearance(m_now.widget) && !m_now.isSignature() && !m_now.isPushButton() &&
           areDrawnAlike();
  }

  // What viewers make of the value, where they do.
  bool areDrawnAlike() {
    const CosObj now = m_now.widget, before = m_before.widget;
    if (!CosObjIsWidgetAnnot(now) || !isDrawnByViewers(m_analysis.current, now)) return true;
    if (!inheritSame({Opt_K}, Compared::kPlain) || !inheritSame({MK_K}, Compared::kCharacteristics))
      return false;
    if (m_now.isSignature()) return true;
    return (isNull(m_now.value()) || inheritSame({DA_K, Q_K, RV_K, MaxLen_K, I_K, TI_K}, Compared::kPlain)) &&
           (m_now.isEmpty() || keepsItsFont(m_analysis, now, before));
  }

  bool behaveAlike() {
    const auto annotFlagsOf = [](const Field& field) { return hostPDModel_AnnotGetFlags(field.widget); };
    return inheritSame({DV_K, A_K, AA_K, SV_K}) && areSameFlags(m_now.flags(), m_before.flags()) &&
           areSameFlags(m_now.widgetsFlags(), m_before.widgetsFlags()) &&
           areFlagsKept(m_kind, annotFlagsOf(m_now), annotFlagsOf(m_before));
  }

  // Some viewers show the value of a field that can be filled in, and the appearance of a read-only one.
  bool areSameFlags(u32 now, u32 before) {
    constexpr u32 kReadOnly = 0x1;
    return now == before || (now == (before | kReadOnly) && isLockedSince());
  }

  bool isLockedSince() {
    std::optional<miSet<CQSText>>& names = m_analysis.namesLockedSince;
    if (!names) names = namesLockedSince(m_analysis);
    return names->contains(fieldNameOf(m_now.widget));
  }

  bool standAlike(bool compareRects) {
    const CosObj now = m_now.widget, before = m_before.widget;
    return (!compareRects || isInPlace(m_analysis, m_kind, now, before)) && haveSameBorder(now, before) &&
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

bool isInvisibleNewSignature(const Analysis& analysis, const Field& field) {
  const bool isOnPage = analysis.current.pageIndexOf(field.widget) >= 0;
  return isSignatureField(field.widget) && isSignatureField(field.dict) && isNewSignature(analysis, field) &&
         !analysis.revision.fieldNames.contains(fieldNameOf(field.widget)) && !hasActions(field.widget) &&
         !hasActions(field.dict) && (!isOnPage || hasNoArea(entryOf(field.widget, Rect_K))) &&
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
  FieldComparison comparison(analysis, now, before);
  FieldDifference difference = comparison.compare(compareRects);
  difference.isAllowed =
      difference.isAllowed && haveSameOtherEntries(analysis, comparison.kind(), now, before);
  return difference;
}

FieldDifference compareWithTemplate(Analysis& analysis, CosObj widget, CosObj original) {
  return FieldComparison(analysis, widget, original).compare(false);
}

void recordField(Analysis& analysis, CosObj now, CosObj before, FieldDifference difference, i32 pageIndex) {
  if (difference.isFilledIn) analysis.records.AddFormFieldModDetails(now, kModFilledIn, pageIndex);
  analysis.records.fieldChanges[fieldNameOf(now)].judge(difference.isAllowed);
  if (!difference.isAllowed) {
    analysis.disallow();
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
  if (!isAllowed) analysis.disallow();
}

void recordDeletedField(Analysis& analysis, CosObj before, i32 pageIndex) {
  if (!analysis.judges(fieldNameOf(before))) return;
  analysis.disallow();
  analysis.records.AddFormFieldModDetails(before, kModDeleted, pageIndex);
}

}  // namespace modanalysis
