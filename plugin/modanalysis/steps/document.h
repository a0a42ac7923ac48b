// The steps that compare what belongs to the document as a whole. No level of certification lets any of it
// change. Each answers whether it found no difference, and records those that it finds.
#pragma once

#include "plugin/modanalysis/steps/analysis.h"

namespace modanalysis {

// Actions, layers and every entry that may not differ; for a certification also /Legal and /Perms.
bool CompareCatalogs(Analysis& analysis);
// Fields and their order of calculation may change. A default appearance, resources and fonts may come.
bool CompareQuenFormDict(Analysis& analysis);
// All but the data, where fields may be filled in. With the host's XFA table only the template. Raises
// kErrFailed for new data from which viewers make the pages.
bool CompareXFA(Analysis& analysis);

// False without the XFA table.
bool isDynamicXFA(_t_PDDoc* document);
bool haveSameXFATemplate(_t_PDDoc* document, _t_PDDoc* signedCopy);

}  // namespace modanalysis
