// An icon that is two icons, one drawn over the other.
#pragma once

#include "host/api/view_records.h"
#include "plugin/foundation/base/stream.h"

// Size and flags are those of the first. The two stay the caller's and must outlive the answer, which ends
// with its handler's `release`.
_t_QVIconBundleRec6* IconLayer(_t_QVIconBundleRec6* first, _t_QVIconBundleRec6* second);

// The bytes of one stream, then those of the other. Closing it closes both.
CQSStm join2Stms(CQSStm first, CQSStm second);
