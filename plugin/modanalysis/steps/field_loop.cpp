#include "plugin/modanalysis/steps/field_loop.h"

#include <map>

#include "plugin/modanalysis/objects/names.h"
#include "plugin/modanalysis/steps/field_entries.h"
#include "plugin/modanalysis/steps/fields.h"

namespace modanalysis {
namespace {

bool isTerminal(CosObj field) { return hostQuenForm_FieldIsTerminal(hostQuenForm_FieldFromCosObj(field)); }

// The fields of the signed revision that wait for their counterparts, the terminal ones or the others.
// Several may have one name.
class SignedFields {
 public:
  SignedFields(const Revision& revision, bool terminal) {
    for (const CosObj field : revision.fieldDicts)
      if (isTerminal(field) == terminal) m_fields.emplace(Key(fieldNameOf(field), CPDFObjID(field)), field);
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

// The host still finds a signature on its page then, but readers that go by the form don't.
bool hasLeftForm(const Analysis& analysis, CosObj now, CosObj before) {
  return analysis.revision.listedFields.contains(before) && !analysis.current.listedFields.contains(now) &&
         isNull(entryOf(now, Parent_K));
}

void compareWithoutWidgets(Analysis& analysis, CosObj now, CosObj before) {
  const bool isOnPage = analysis.current.fieldsOnPages.contains(now);
  if (!analysis.isRunning() || !analysis.judges(fieldNameOf(now))) return;
  if (isNull(before)) {
    if (!isOnPage) recordNewField(analysis, now, -1);
  } else if (hasLeftForm(analysis, now, before)) {
    recordDeletedField(analysis, before, -1);
  } else if (!isOnPage || !analysis.revision.fieldsOnPages.contains(before)) {
    recordField(analysis, now, before, CompareTerminalFields(analysis, now, before, false), -1);
  }
}

// Its value is judged in the fields below it, and under a lock all the rest too.
void compareHolder(Analysis& analysis, CosObj now, CosObj before) {
  if (!analysis.isRunning() || analysis.permissions.fieldLevelOnly) return;
  const bool isAllowed =
      (isNull(before) ? onlyHoldsFields(analysis, now) : isSameHolder(analysis, now, before)) &&
      !runsNewScripts(analysis, now);
  analysis.records.fieldChanges[fieldNameOf(now)].judge(isAllowed);
  if (isAllowed) return;
  analysis.disallow(refused::kChangedField);
  analysis.records.AddFormFieldModDetails(now, kModModified, -1);
}

// Each with its own object where that was signed, else with one of its name, else with null. Answers those
// that are left.
SignedFields pairFields(Analysis& analysis, bool terminal, void (*compare)(Analysis&, CosObj, CosObj)) {
  SignedFields signedFields(analysis.revision, terminal);
  std::vector<CosObj> moved;
  for (const CosObj field : analysis.current.fieldDicts) {
    if (isTerminal(field) != terminal) continue;
    analysis.sets.examine(field);
    if (const CosObj before = signedFields.takeSameObject(field); !isNull(before))
      compare(analysis, field, before);
    else
      moved.push_back(field);
  }
  for (const CosObj field : moved) compare(analysis, field, signedFields.takeNamesake(field));
  return signedFields;
}

}  // namespace

void runFieldLoop(Analysis& analysis) {
  pairFields(analysis, false, compareHolder);
  const SignedFields signedFields = pairFields(analysis, true, compareWithoutWidgets);

  // Fields may go with a spawned page, but no signature and no locked one.
  for (const auto& [key, field] : signedFields.rest()) {
    const bool mustStay = !analysis.revision.fieldsOnPages.contains(field) || isSignedField(field) ||
                          analysis.permissions.fieldLevelOnly;
    if (mustStay && analysis.isRunning()) recordDeletedField(analysis, field, -1);
  }
}

}  // namespace modanalysis
