// Contents that may change the look of a certified document, as people are told about them. The author hears
// of them before he certifies, and everybody who reads the document later.
#pragma once

#include "host/api/verane.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

// One text for each kind of content that the dictionary, a catalog's /Legal, or the cabinet counts; what the
// level and a form that changes its pages allow comes last. The author's own words are no warning.
// Nearly every document has fonts that aren't embedded: with `fontsByPreference` users hear of them only when
// they have asked for it.
miVector<CQSText> CreateScrubberWarningStrings(_t_PDDoc* document, CosObj findings, VRMDPType level,
                                               bool fontsByPreference = true);
miVector<CQSText> CreateScrubberWarningStrings(_t_PDDoc* document, _t_QSCabinet* findings, VRMDPType level,
                                               bool fontsByPreference = true);
