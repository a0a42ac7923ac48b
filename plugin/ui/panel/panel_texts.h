// What the lines of the panel say about signatures.
#pragma once

#include "plugin/foundation/text/localised.h"
#include "plugin/foundation/text/string_ids.h"

class CVeraneSignature;

// With the filling in the place of "%s"; null reads "Not Available".
CQSText panelText(StrIDS id, const _t_QSTextRec* filling);
// A moment as people read it; no text for null.
CQSText panelTimeText(const _t_QSDateRec* time);

// "Signed by" and the best name that is known now.
CQSText panelSignerText(const CVeraneSignature* signature);
// The field's name and where it is now, since pages come and go; no text for a field without a name.
CQSText panelFieldText(CVeraneSignature* signature);
