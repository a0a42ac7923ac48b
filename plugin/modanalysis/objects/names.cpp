/*
 * Finds the names of fields and annotations as text: the host's form answers first for a field,
 * and the dictionary's own entry or an inherited one only when it knows none.
 */
#include "plugin/modanalysis/objects/names.h"

#include "host/api/forms.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {

CQSText fieldNameOf(CosObj fieldOrWidget) {
  CPDField* const field = hostQuenForm_FieldFromCosObj(fieldOrWidget);
  if (!field) return CQSText(GetInheritedValue(fieldOrWidget, T_K));
  CQSText name;
  name.set(hostQuenForm_FieldGetName(field));
  return name;
}

CQSText GetUnqualifiedName(const CQSText& name) {
  const size_t period = name.units().rfind(u'.');
  // From a.b.c this takes c; a name that ends in a period gives an empty text.
  if (period == std::u16string_view::npos) return name;
  CQSText last;
  last.set(name.units().substr(period + 1));
  return last;
}

CQSText GetNM(CosObj annotation) {
  constexpr size_t kLongestName = 4096;
  const CCosObj name = entryOf(annotation, NM_K);
  if (name.getType() != kCosString) return {};
  // A length of exactly 4096 still passes.
  if (CCosString(name).value().size() > kLongestName) hostCore_Raise(kErrFailed);
  return CQSText(name);
}

}  // namespace modanalysis
