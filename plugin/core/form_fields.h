// The fields of a document that can have a value.
#pragma once

#include "host/api/forms.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

// In the order of the form. Those that only hold other fields aren't among them.
inline miVector<CPDField*> terminalFieldsOf(_t_PDDoc* document) {
  miVector<CPDField*> fields;
  const auto add = [](CPDField* field, void* all) -> HostBool {
    static_cast<miVector<CPDField*>*>(all)->push_back(field);
    return 1;
  };
  hostQuenForm_DocEnumFields(document, 1, 1, add, &fields);
  return fields;
}

inline CQSText fullNameOf(CPDField* field) {
  CQSText name;
  name.set(hostQuenForm_FieldGetName(field));
  return name;
}
