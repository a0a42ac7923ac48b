// Signing an existing field for the user, who clicked it or chose a menu command. What goes wrong is in the
// error log afterwards.
#pragma once

class CVeraneHandler;
class CVeraneSignature;

// Without a handler one is chosen.
void signExistingField(CVeraneSignature* signature, CVeraneHandler* handler = nullptr);
// Whoever signs first may certify the document instead. The author can settle that in the field; else the
// user is asked.
void signOrCertify(CVeraneSignature* signature);
