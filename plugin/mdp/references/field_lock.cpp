/*
 * Decides which form fields a lock dictionary covers, by full field name. The constructor reduces
 * the dictionary to an action, names and a validity flag; lists compares a field with the names,
 * and locks turns the result into a verdict for the action. The document-wide methods filter the
 * terminal fields with one or the other.
 */
#include "plugin/mdp/references/field_lock.h"

#include "plugin/foundation/base/atoms.h"
#include "plugin/mdp/references/form_fields.h"

FieldLock::FieldLock(CCosDict dict) {
  if (dict.getType() != kCosDict) return;
  m_isValid = !dict.known(Action_K) && dict.get(P_K).getType() == kCosInteger;
  if (dict.get(Action_K).getType() != kCosName) return;
  m_action = CCosName(dict.get(Action_K)).value();
  const CCosArray names = dict.get(Fields_K);
  const bool hasList = (m_action == Include_K || m_action == Exclude_K) && names.getType() == kCosArray;
  m_isValid = hasList || m_action == All_K;
  for (i32 i = 0; hasList && i < names.size(); ++i) m_names.emplace(CQSText(names.get(i)).units());
}

bool FieldLock::lists(CPDField* field) const {
  const CQSText fullName = fullNameOf(field);
  // Tries the name and then each parent, as a.b.c, a.b, a, so a listed parent covers all below it.
  for (std::u16string_view name = fullName.units();; name = name.substr(0, name.rfind(u'.'))) {
    if (m_names.contains(name)) return true;
    if (name.find(u'.') == name.npos) return false;
  }
}

bool FieldLock::locks(CPDField* field) const {
  if (m_action == Include_K) return lists(field);
  if (m_action == Exclude_K) return !lists(field);
  return m_action == All_K;
}

miVector<CPDField*> FieldLock::listedFields(_t_PDDoc* document) const {
  miVector<CPDField*> fields = terminalFieldsOf(document);
  std::erase_if(fields, [&](CPDField* field) { return !lists(field); });
  return fields;
}

miVector<CPDField*> FieldLock::lockedFields(_t_PDDoc* document) const {
  miVector<CPDField*> fields = terminalFieldsOf(document);
  std::erase_if(fields, [&](CPDField* field) { return !locks(field); });
  return fields;
}
