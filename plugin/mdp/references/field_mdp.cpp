#include "plugin/mdp/references/field_mdp.h"

#include "host/api/forms.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_object.h"

namespace {

bool isListed(CCosObj fields, const CQSText& name) {
  if (fields.getType() != kCosArray) return false;
  for (i32 i = 0; i < CCosArray(fields).size(); ++i)
    if (CQSText(CCosArray(fields).get(i)) == name) return true;
  return false;
}

}  // namespace

bool CFieldMDPHandler::WillFieldBeLocked(_t_PDDoc* document, CosObj lock, const CQSText& name) {
  const CCosDict rules = lock;
  if (rules.getType() != kCosDict || rules.get(Action_K).getType() != kCosName) return false;
  CPDField* const field = hostQuenForm_DocGetFieldByName(document, name.getString());
  if (!field || !hostQuenForm_FieldIsTerminal(field)) return false;
  const Atom action = CCosName(rules.get(Action_K)).value();
  if (action == All_K) return true;
  return (action == Include_K || action == Exclude_K) &&
         isListed(rules.get(Fields_K), name) == (action == Include_K);
}
