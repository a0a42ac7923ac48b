// What the commands of the menus share: their rights, the signatures they act on, and how they report.
#pragma once

#include "plugin/core/error_context.h"
#include "plugin/core/user_interface.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/guard.h"

// --- rights, in the active document; false without one ---

bool isAllowedNow(u32 object, u32 operation, const CVeraneSignature* signature = nullptr);
// The same whatever the document's permissions say: the item stays usable, and can tell why nothing happens.
bool isGrantedNow(u32 object, u32 operation, const CVeraneSignature* signature = nullptr);

// --- what is selected in the active document ---

// The document's own objects: the selection's clones die when a save makes the panel anew.
miVector<CVeraneSignature*> activeSignatures();
// Null unless exactly one is selected.
CVeraneSignature* onlyActiveSignature();
bool hasActiveDataSignatures();

// --- running ---

// Where there are menus there are dialogs.
inline SigningDialogs& signingDialogs() { return *gpMain->GetDialogs(); }

// The key lets the user do without it; null when he may not.
inline void tellUser(StrIDS message, const char* key) {
  gpMain->GetErrorHandler()->AlertUser(message, key, nullptr);
}
