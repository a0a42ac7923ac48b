// The dialog that shows an author what in his document may change its look after he has certified it, and
// takes his comment for the readers.
#pragma once

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

class CVeraneSignature;

// True when he goes on; the comment is then his, or no text. Without `canContinue` he can only give up, and
// reads the reason. Reason and signature may be null; the signature's seed value says which comments he may
// give.
bool VeraneShowBrisvaleWarningsToAuthor(const miVector<CQSText>& warnings, bool canContinue,
                                        const _t_QSTextRec* reason, CVeraneSignature* signature,
                                        CQSText* comment);
