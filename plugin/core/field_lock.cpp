#include "plugin/core/field_lock.h"

#include <algorithm>

#include "plugin/core/form_fields.h"
#include "plugin/foundation/base/atoms.h"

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

// The name, or that of a field above, can only be the nearest one in the list, or be a part that both have.
bool FieldLock::lists(CPDField* field) const {
  const CQSText fullName = fullNameOf(field);
  std::u16string_view name = fullName.units();
  for (auto next = m_names.upper_bound(name); next != m_names.begin(); next = m_names.upper_bound(name)) {
    const std::u16string& nearest = *std::prev(next);
    if (nearest == name) return true;
    const auto difference = std::ranges::mismatch(name, nearest).in1 - name.begin();
    const size_t end = name.rfind(u'.', static_cast<size_t>(difference));
    if (end == name.npos) return false;
    name = name.substr(0, end);
  }
  return false;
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
