// What the viewer says about a document as a whole, as icons with explanations: that it is signed, and that
// it is certified and whether that holds.
#pragma once

// Offers the viewer the commands "DocSignatureStatus" and "DocCertifiedStatus".
void VeraneQVStatusCommandsInit();
