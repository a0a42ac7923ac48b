// Two documents for those who compare without the dialog, and have no titles for them.
#pragma once

#include "plugin/compare/run/compare_params.h"

// As they are now, as "document A" and "document B". False when the plug-in has no context for one of them.
bool setDocuments(CVeraneCompareParams& params, _t_PDDoc* a, _t_PDDoc* b);
