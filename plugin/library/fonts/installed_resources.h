// Whether the host's folder "Resource" has the files that a writing system needs. They are looked for, never
// read.
#pragma once

#include "plugin/foundation/files/path_name.h"
#include "plugin/library/fonts/scripts.h"

// A folder inside it, which need not exist; no path when the host names none.
CQSPathName resourceFolder(const char* name);
// Each in the one folder or in the second, which may be none.
bool AllFilesPresent(const CQSPathName& folder, const CQSPathName& second, FileNames names);
bool AnyFilesPresent(const CQSPathName& folder, FileNames names);

// --- false also when the host raises ---

// In "CIDFont", "CMap" and "Font".
bool IsAnyCIDFontInstalled(FileNames names);
bool AreCMapsInstalled(FileNames names);
bool AreFontsInstalled(FileNames names);
// The tables of encodings for further languages.
bool AreELPSupportFilesInstalled();
// In the installation's folder that the variable QUEN_CONFIG names.
bool IsThaiBreakFinderAvailable();

// True too for one that needs nothing.
bool HaveSupportForScript(i32 script);
