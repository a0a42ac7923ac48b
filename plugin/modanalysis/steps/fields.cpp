#include "plugin/modanalysis/steps/fields.h"

#include <algorithm>
#include <map>

#include "host/api/pdmodel.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/objects/time_stamps.h"
#include "plugin/modanalysis/steps/annotations.h"

namespace modanalysis {
namespace {

// Locking sets them, so they may come and go.
constexpr u32 kFieldReadOnly = 0x1, kWidgetReadOnlyOrLocked = 0x40 | 0x80;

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
  u32 flags() const {
    return (handle ? hostQuenForm_FieldGetFlags(handle, 1) : widgetsFlags()) & ~kFieldReadOnly;
  }
  u32 widgetsFlags() const {
    const CCosInteger flags = GetInheritedValue(widget, Ff_K);
    return isNumber(flags) ? static_cast<u32>(flags.value()) & ~kFieldReadOnly : 0;
  }
  bool isSignature() const { return isSignatureField(widget) || isSignatureField(dict); }
  bool isSigned() const { return isSignature() && has(value(), Contents_K); }

  CosObj widget;
  CPDField* handle;
  CosObj dict;
};

// One that the signed revision holds already would lend its validity to any appearance.
bool isNewSignature(const Analysis& analysis, const Field& field) {
  const CPDFObjID id(field.value());
  return field.isSigned() && isDict(field.value()) &&
         (id.objectNumber == 0 || analysis.sets.newObjects.contains(id) ||
          analysis.sets.modifiedObjects.contains(id));
}

// Of the font that a /DA selects.
Atom fontNameOf(CCosString appearance) {
  const std::string_view text = appearance.value();
  const size_t slash = text.rfind('/', text.find("Tf"));
  if (slash == text.npos) return kNoAtom;
  const std::string name(text.substr(slash + 1, text.find_first_of(" \t\r\n", slash) - slash - 1));
  return hostCore_AtomFromString(name.c_str());
}

bool needsAppearances(const Revision& revision) {
  const CCosBoolean needs = entryOf(revision.form, NeedAppearances_K);
  return needs.getType() == kCosBoolean && needs.value();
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
      if (m_now.isSignature() && (m_before.isSigned() || !isNewSignature(m_analysis, m_now))) return {};
      difference = {true, m_now.isSignature() ? permissions.allowSigning : permissions.allowFormFill};
    } else if (lookAlike()) {
      difference = {false, true};
    } else if (!hasAppearance(m_before.widget) && hasAppearance(m_now.widget)) {
      difference = {true, permissions.allowFormFill};
    }
    difference.isAllowed = difference.isAllowed && behaveAlike() && standAlike(compareRects);
    return difference;
  }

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
    if (!haveSameAppearance(m_analysis, m_now.widget, m_before.widget)) return false;
    const bool isDrawnByViewers = !showsAppearance(m_now.widget) || needsAppearances(m_analysis.current);
    return !isDrawnByViewers || !CosObjIsWidgetAnnot(m_now.widget) || areDrawnAlike();
  }

  // What viewers make of the value.
  bool areDrawnAlike() {
    if (!inheritSame({Opt_K, MK_K}, Compared::kPlain)) return false;
    if (isNull(m_now.value()) || m_now.isSignature()) return true;
    // The form may gain fonts, but those that it had stay.
    const CCosObj fonts = entryOf(entryOf(m_analysis.current.form, DR_K), Font_K);
    const CCosObj signedFonts = entryOf(entryOf(m_analysis.revision.form, DR_K), Font_K);
    const Atom font =
        fontNameOf(PICosObjInheritedValue(m_before.widget, DA_K, isDict(m_analysis.revision.form)));
    return inheritSame({DA_K, Q_K, RV_K, MaxLen_K, I_K, TI_K}, Compared::kPlain) &&
           (!has(signedFonts, font) ||
            areSame(entryOf(fonts, font), entryOf(signedFonts, font), Compared::kExact));
  }

  bool behaveAlike() {
    const auto annotFlagsOf = [](const Field& field) {
      return hostPDModel_AnnotGetFlags(field.widget) & ~kWidgetReadOnlyOrLocked;
    };
    return inheritSame({DV_K, A_K, AA_K, SV_K}) && m_now.flags() == m_before.flags() &&
           m_now.widgetsFlags() == m_before.widgetsFlags() && annotFlagsOf(m_now) == annotFlagsOf(m_before);
  }

  bool standAlike(bool compareRects) {
    const CosObj now = m_now.widget, before = m_before.widget;
    return (!compareRects || haveSameRect(m_analysis, now, before)) && haveSameBorder(now, before) &&
           m_analysis.comparison.CompareDirect(entryOf(now, MK_K), entryOf(before, MK_K), {BC_K, BG_K}, false,
                                               Compared::kPlain) &&
           areOnSameLayer(m_analysis, now, before);
  }

  Analysis& m_analysis;
  const Field m_now, m_before;
};

bool isInvisibleNewSignature(const Analysis& analysis, const Field& field) {
  const auto hasActions = [](CosObj dict) {
    return !isNull(GetInheritedValue(dict, A_K)) || !isNull(GetInheritedValue(dict, AA_K));
  };
  const bool isOnPage = analysis.current.pageIndexOf(field.widget) >= 0;
  return isSignatureField(field.widget) && isSignatureField(field.dict) && isNewSignature(analysis, field) &&
         !analysis.revision.fieldNames.contains(fieldNameOf(field.widget)) && !hasActions(field.widget) &&
         !hasActions(field.dict) && (!isOnPage || hasNoArea(entryOf(field.widget, Rect_K))) &&
         (analysis.permissions.allowSigning || isTimeStamp(field.value()));
}

bool isTerminal(CosObj field) { return hostQuenForm_FieldIsTerminal(hostQuenForm_FieldFromCosObj(field)); }

// The terminal fields of the signed revision that wait for their counterparts. Several may have one name.
class SignedFields {
 public:
  explicit SignedFields(const Revision& revision) {
    for (const CosObj field : revision.fieldDicts)
      if (isTerminal(field)) m_fields.emplace(Key(fieldNameOf(field), CPDFObjID(field)), field);
  }

  // The null object when there is none.
  CosObj takeSameObject(CosObj now) { return take(m_fields.find({fieldNameOf(now), CPDFObjID(now)})); }
  CosObj takeNamesake(CosObj now) {
    const CQSText name = fieldNameOf(now);
    const auto first = m_fields.lower_bound({name, {0, 0}});
    return first != m_fields.end() && first->first.first == name ? take(first) : CosObj();
  }
  const auto& rest() const { return m_fields; }

 private:
  using Key = std::pair<CQSText, CPDFObjID>;
  using Fields = std::multimap<Key, CosObj>;
  CosObj take(Fields::iterator field) {
    return field == m_fields.end() ? CosObj() : m_fields.extract(field).mapped();
  }

  Fields m_fields;
};

void compareWithoutWidgets(Analysis& analysis, CosObj now, CosObj before) {
  const bool isOnPage = analysis.current.fieldsOnPages.contains(now);
  if (!analysis.isRunning() || !analysis.judges(fieldNameOf(now))) return;
  if (isNull(before)) {
    if (!isOnPage) recordNewField(analysis, now, -1);
  } else if (!isOnPage || !analysis.revision.fieldsOnPages.contains(before)) {
    recordField(analysis, now, before, CompareTerminalFields(analysis, now, before, false), -1);
  }
}

}  // namespace

CQSText unqualifiedNameOf(CosObj widget) {
  return GetUnqualifiedName(hostQuenForm_FieldFromCosObj(widget) ? fieldNameOf(widget)
                                                                 : CQSText(GetInheritedValue(widget, T_K)));
}

FieldDifference CompareTerminalFields(Analysis& analysis, CosObj now, CosObj before, bool compareRects) {
  return FieldComparison(analysis, now, before).compare(compareRects);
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
  const bool isAllowed = isInvisibleNewSignature(analysis, Field(now));
  analysis.records.AddFormFieldModDetails(now, kModCreated, pageIndex);
  analysis.records.fieldChanges[fieldNameOf(now)].judge(isAllowed);
  if (!isAllowed) analysis.disallow();
}

void recordDeletedField(Analysis& analysis, CosObj before, i32 pageIndex) {
  if (!analysis.judges(fieldNameOf(before))) return;
  analysis.disallow();
  analysis.records.AddFormFieldModDetails(before, kModDeleted, pageIndex);
}

void compareFieldsWithoutWidgets(Analysis& analysis) {
  SignedFields signedFields(analysis.revision);
  std::vector<CosObj> moved;
  for (const CosObj field : analysis.current.fieldDicts) {
    analysis.sets.examine(field);
    if (!isTerminal(field)) {
      // What it hands down is judged in the fields below it.
      analysis.records.fieldChanges[fieldNameOf(field)].judge(true);
    } else if (const CosObj before = signedFields.takeSameObject(field); !isNull(before)) {
      compareWithoutWidgets(analysis, field, before);
    } else {
      moved.push_back(field);
    }
  }
  for (const CosObj field : moved) compareWithoutWidgets(analysis, field, signedFields.takeNamesake(field));

  // Fields may go with a spawned page, but no signature and no locked one.
  for (const auto& [key, field] : signedFields.rest()) {
    const bool mustStay = !analysis.revision.fieldsOnPages.contains(field) || Field(field).isSigned() ||
                          analysis.permissions.fieldLevelOnly;
    if (mustStay && analysis.isRunning()) recordDeletedField(analysis, field, -1);
  }
}

}  // namespace modanalysis
