// The preferences that pages and dialogs show, and how they get into items and back. What the administrator
// has locked is shown in disabled items.
#pragma once

#include <functional>

#include "plugin/core/verane.h"
#include "plugin/ui/framework/dialog_errors.h"
#include "plugin/ui/framework/suite_calls.h"

namespace settings {

inline constexpr const char* kValidateOnOpen = "Verane:ValidateOnOpen";
inline constexpr const char* kSignHandler = "Handlers:PrivKey";
inline constexpr const char* kVerifyHandler = "Handlers:Verify";
inline constexpr const char* kVerifyUseAlways = "Handlers:VerifyUseAlways";
// These are for signature handlers: the plug-in only stores them.
inline constexpr const char* kVerifyRevocation = "QSPKI:QSPKI:Verify:ReqRevCheck";
inline constexpr const char* kSignRevocation = "QSPKI:QSPKI:Sign:ReqRevCheck";
inline constexpr const char* kVerificationTime = "TRKHandler:SigVerificationTime";
inline constexpr const char* kValidIcon = "Keyward:DisplayValidIcon";
inline constexpr const char* kTimeStampProvider = "QSPKI:Kelvo_TSPProvider";

// Of both revocation keys.
inline constexpr i32 kRevocationNotChecked = 0, kRevocationRequired = 2;

inline const CVeranePrefs& prefs() { return *gpMain->GetPrefs(); }

// A check box or radio button for this key.
void show(IKDMItem item, const char* key, bool isOn);

// Runs the steps of a Save; the user hears when they fail.
template <class Steps>
void saving(Steps steps) {
  const CVeraneErrorHandler::Nested log(gpMain->GetErrorHandler());
  guard(steps, reportInternalError);
}

// What both forms of the advanced preferences have: the box 'revC', and the radio buttons for the time at
// which signatures are verified.
using ItemFinder = std::function<IKDMItem(i32 id)>;
void showRevocationAndTime(const ItemFinder& item);
void storeRevocationAndTime(const ItemFinder& item);

}  // namespace settings
