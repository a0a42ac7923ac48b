// The preferences: one cabinet a section, each in a file of its own in the user's folder. Sections are read
// when first asked for and written when flushed.
#pragma once

namespace host {

// While on, the administrator's section "FeatureLockdown" can be changed too.
void letAdministratorWrite(bool on);

// Writes all that changed since its last flush; what can't be written is reported. The end of the run does
// it, for extensions change some as they terminate.
void flushPreferences();

}  // namespace host
