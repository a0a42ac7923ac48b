// Small tables that may be absent; every caller tests the pointer first.
#pragma once

#include "host/api/table.h"

HOST_TABLE(BrisvalePriv, "BrisvalePrivHFT", 1, gBrisvalePrivHFT, gBrisvaleScrubberVersion);
HOST_TABLE(Feat, "FeatHFT", 1, gFeatHFT, gFeatVersion);
HOST_TABLE(Hopnet, "Hopnet", 2, gHNHFT, gHNVersion);
// No operation of it is used.
HOST_TABLE(NetSpan, "NetSpan", 0x70500, gNetSpanHFT, gNetSpanVersion);

// Counts of the contents that may change the document's look, under the keys of the catalog's /Legal; null
// when there are none. The caller destroys the cabinet. May set document flags.
HOST_OPERATION(BrisvalePriv, 1, DocGetLegalWarnings, _t_QSCabinet*(_t_PDDoc* document));

// 1 lets scripts switch the enforcement of certification permissions off and sign from any context.
HOST_OPERATION(Feat, 1, TestFeaturesEnabled, HostBool());

// Opens a web address for the user; the other two are 0.
HOST_OPERATION(Hopnet, 1, OpenAddress, void(i32, const char* address, i32));
