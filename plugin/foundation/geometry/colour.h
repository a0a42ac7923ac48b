// Colours as PDF pages have them: a space and up to four components from 0 to 1.0, which nothing clips.
#pragma once

#include "host/api/cos.h"

enum ColourSpace : u8 { kGray = 0, kRGB = 1, kCMYK = 2, kNoColour = 127 };

void QFPDColorValueSet(_t_PDColorValueRec* colour, u8 space, QSFixed c0, QSFixed c1, QSFixed c2, QSFixed c3);
bool QFPDColorValueIs(const _t_PDColorValueRec* colour, u8 space);
// Compares what the space uses. Null equals only null.
bool QFPDColorValueEqual(const _t_PDColorValueRec* a, const _t_PDColorValueRec* b);
// Converts in place. False, and no change, for a space that isn't known.
bool QFPDColorValueConvert(_t_PDColorValueRec* colour, u8 space);

// Channels from 0 to 255.
void QFPDColorValueFromRGB(_t_PDColorValueRec* colour, u16 red, u16 green, u16 blue);
// False, and nothing stored, when the colour can't be converted.
bool QFPDColorValueGetRGB(const _t_PDColorValueRec* colour, u16* red, u16* green, u16* blue);
// 0x00RRGGBB, 0xCCMMYYKK, or a gray level in whole numbers. Nothing happens for any other space.
void QSInt32ToPDColorValue(u32 packed, _t_PDColorValueRec* colour, u8 space);

// What a content stream says to choose the colour for filling, or for stroking; empty for no colour. Equal
// parts of red, green and blue are written as gray. Answers the buffer, which must take this many bytes.
inline constexpr i32 kColourScriptSize = 138;
char* QFPDColorValueGetScript(const _t_PDColorValueRec* colour, char* buffer, HostBool stroke);

// A new direct array with a number for each component.
CosObj QFPDColorValueGetCosObj(_t_CosDoc* document, const _t_PDColorValueRec* colour);
// The length of the array tells the space; none fits other lengths than 1, 3 and 4. Answers the colour, or
// null, and no change, for anything but an array.
_t_PDColorValueRec* QFPDColorValueFromCosObj(CosObj object, _t_PDColorValueRec* colour);
