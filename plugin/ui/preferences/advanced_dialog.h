// The advanced preferences: a tab for verifying signatures and one for making them.
#pragma once

// OK stores the tabs that were shown, and writes the preferences to disk.
void LaunchAdvancedPrefsDialog();
