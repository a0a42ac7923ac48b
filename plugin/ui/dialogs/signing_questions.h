// What the user is asked before he signs or certifies.
#pragma once

#include "plugin/core/user_interface.h"

// Before the first signature of a document that isn't certified. Answers the button: kKDMOK to sign,
// kKDMOther to certify instead, kKDMCancel. Certifying isn't offered with a handler that can't; the handler
// may be null.
i32 CVeraneAlertDocNotCertified(bool canCertify, const CVeraneHandler* handler);

// Explains certifying, unless the user has switched that off. True to go on.
bool DisplaySaveAsCertifiedDlg();

// False, and nothing written, when the user gives up.
bool DisplayCertifyDocModeDlg(bool* visible);

SigningDialogs::SigningPlace DisplaySignDocumentDlg(bool hasUnsignedFields);
