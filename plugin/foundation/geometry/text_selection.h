// What the user selected on a page: where it stands and what it says. Selections are the host's.
#pragma once

#include "plugin/foundation/geometry/quads.h"
#include "plugin/foundation/text/estring.h"

// Appends a quad for each run.
void PDTextSelectToFixedQuadVector(void* selection, FixedQuadVector& quads);
// The same, then everything sorted and joined; the angle doesn't matter.
void PDTextSelectToGlommedFixedQuadVector(void* selection, FixedQuadVector& quads, i16 angle);

// Replaces the string by the text in UCS-2, with CR alone at the ends of lines. After an error it holds what
// came before.
void PDTextSelectToEStr(void* selection, _EStrRec* string);
