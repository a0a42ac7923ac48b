// Signing for the user, who clicked a field, chose a menu command or drew a place. What goes wrong is in the
// error log afterwards.
#pragma once

class CVeraneDocument;
class CVeraneHandler;
class CVeraneSignature;

// Whether this field may be signed now; without one, whether the document may. Whoever lets the user begin a
// signing asks here before he asks him anything. What is in the way is logged, but a document that is still
// arriving is fetched first, and a user who does without it knows that himself.
bool maySignNow(CVeraneDocument* document, const CVeraneSignature* signature);
// The same for a new field that is seen.
bool maySignInNewField(CVeraneDocument* document);

// Without a handler one is chosen.
void signExistingField(CVeraneSignature* signature, CVeraneHandler* handler = nullptr);
// Whoever signs first may certify the document instead. The author can settle that in the field; else the
// user is asked.
void signOrCertify(CVeraneSignature* signature);
