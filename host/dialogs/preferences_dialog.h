// The host's preferences dialog, which shows a page of a plug-in.
#pragma once

#include "host/dialogs/user.h"

namespace host::dialogs {

// Runs it on this page. OK ends it only when the page agrees, and saves the page. False when there is no such
// page, or when it refused.
bool runPreferences(Atom page, const Answer& answer);

}  // namespace host::dialogs
