// Small services of the operating system.
#pragma once

#include <string>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/files/path_name.h"

// --- folders ---

// "*" stands for any run of characters.
bool MatchName(const char* name, const char* pattern, bool ignoreCase);
// The entries that match, each with the folder in front; none when the folder can't be read.
miVector<miBasicString> GetAllDirEntries(const char* folder, const char* pattern, bool ignoreCase);

struct DirIterator {
  miVector<miBasicString> entries;
  size_t next = 0;
};
// Both answer an entry, which the iterator owns, or null at the end. Letter case doesn't count.
const char* mdReadDir(const char* folder, const char* pattern, DirIterator* iterator);
const char* mdReadNext(DirIterator* iterator);
void mdCloseDir(DirIterator* iterator);

// 0, or -1 for a null path and on failure.
i32 mdChdir(const char* path);

// The folder that the plug-in's shared object lies in, without "/" at the end.
std::string mdGetAppDir();
// The shared object itself.
CQSPathName miCreatePathNameOfPluginBinary();

// --- texts ---

// Between UTF-8 and the encoding of the locale, in a new block. What can't be converted is copied.
HostBlock<char> unix_locale_from_utf8(const char* text);
HostBlock<char> unix_locale_to_utf8(const char* text);
// To the standard error stream.
void mdOutputDebugString(const char* text);
// Whether it is UTF-8 without any character that means something to a shell.
bool mdIsCommandLineSafe(const char* text);
inline void mdAssert(bool) {}

// --- network ---

// Writes the first IPv4 address, "192.0.2.1", into a buffer of 16 bytes. False when it isn't found in time.
bool mdNetworkResolveHostname(const char* name, char* address, i32 seconds);
// Whether a server takes connections at this IPv4 address.
bool mdNetworkCanConnect(const char* address, u16 port, i32 milliseconds);

// --- windows ---

inline i32 mdGetSystemScrollWidth() { return 15; }
// White, else black. Always true.
bool mdGetSystemHighlightColor(_t_PDColorValueRec* colour, bool white);
inline void mdFillWindowRect(void*, const QVRect*) {}

// These need GTK 2 and a display. Without them they answer null.

// A hidden window, made once, as the root of widgets.
void* mdInitUtils();
inline void* gRootWidget = nullptr;
// The X display, window and screen of a GTK widget.
void* gtk_widget_get_xdisplay(void* widget);
unsigned long gtk_widget_get_xwindow(void* widget);
void* gtk_widget_get_xscreen(void* widget);
