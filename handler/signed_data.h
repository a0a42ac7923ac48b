// Forms data that are signed without a PDF document around them. Their file may be written anew at any time,
// so the signature can't cover its bytes.
#pragma once

#include "handler/digest.h"
#include "host/api/types.h"

// Of all that the data and the signature say, but for the signature's own /Contents. Throws a Refusal for
// data that are nested too deeply, and for numbers that the host can't tell exactly.
Digest digestOfData(_t_CosDoc* data, CosObj signature);
