// The names by which fields and annotations are known.
#pragma once

#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/text.h"

namespace modanalysis {

// The full name of a field, or of a widget's field. A widget outside the form has its own, which may be
// empty.
CQSText fieldNameOf(CosObj fieldOrWidget);
// What follows the last period of such a name.
CQSText GetUnqualifiedName(const CQSText& name);

// The /NM of an annotation; empty when that is no string. Raises for one longer than any program makes, as
// many annotations may share it.
CQSText GetNM(CosObj annotation);

}  // namespace modanalysis
