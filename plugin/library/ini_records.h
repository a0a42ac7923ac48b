// Small records of values as strings among the host's preferences, written and read by a format of one letter
// for each field:
//
//      writing takes    stored as              reading fills
//   b  int              Y or N                 HostBool*
//   d  i32              decimal                i16*
//   l  i32              decimal                i32*
//   f  nothing          nothing                float*
//   x  QSFixed          decimal with a point   QSFixed*
//   s  const char*      itself; UCS as FE FF   char* and its size as int: all the rest of the record
//                       and hexadecimal units
//
// Keys are cut to 31 bytes, records to 255.
#pragma once

#include <span>

#include "host/api/types.h"

// Knows the section, which is "VERANE" at first.
struct IniRec;
IniRec* Ini_New();
void Ini_Delete(IniRec* ini);
void Ini_SetSection(IniRec* ini, const char* section);

// Any other index stands behind the name in the key.
inline constexpr u16 kIniNoIndex = 0xFFFF;

HostBool Ini_Printf(IniRec* ini, const char* name, u16 index, const char* format, ...);
// False when nothing is stored. Variables for which the record has no field stay as they are.
HostBool Ini_Scanf(IniRec* ini, const char* name, u16 index, const char* format, ...);

// Null is empty, and an empty string reads as missing.
HostBool Ini_SaveString(const char* section, const char* key, const char* string);
// Answers the length of what `out` holds then.
i32 Ini_ReadString(const char* section, const char* key, const char* fallback, char* out, i16 size);
HostBool Ini_SaveInt(const char* section, const char* key, i32 number);
i32 Ini_ReadInt(const char* section, const char* key, i32 fallback);

// Numbered strings in the section "URL". Null pointers among them are passed over.
void Ini_SaveURL(const char* name, std::span<const char* const> strings);
void Ini_RestoreURL(const char* name, std::span<char* const> buffers, i32 bufferSize);
