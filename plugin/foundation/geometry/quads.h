// Quads, the boxes of text runs: their corners, their reading order, and neighbours joined into one, so that
// a single markup covers a whole stretch of text.
//
// In upright text tl is the upper left corner; in turned text the corners turn with it.
#pragma once

#include <vector>

#include "plugin/foundation/geometry/geometry.h"

using FixedQuadVector = std::vector<_t_QSFixedQuad>;

// --- corners ---

void FixedQuadCenter(_t_QSFixedPoint* out, const _t_QSFixedQuad* quad);
// Names corners that came in any order as in upright text.
void FixedQuadUpright(_t_QSFixedQuad* quad);
// The same for a quad that is merely mirrored.
void QSFixedQuadQuickNormalize(_t_QSFixedQuad* quad);

// --- reading order ---

// Line by line, whatever the angle; text of other angles stands apart.
void FixedQuadVectorSort(FixedQuadVector& quads);
// For text that is all turned by 0, 90, 180 or 270 degrees; strictly by position.
void FixedQuadVectorXYSort(FixedQuadVector& quads, i16 angle);

// --- joining; the answer says whether `a` now covers `b` too ---

// Runs of one line at any angle, with a gap of up to three quarters of their height.
bool GlomQuads(_t_QSFixedQuad* a, const _t_QSFixedQuad* b);
// Runs side by side, or one above the other, with a gap smaller than their height; not when they touch.
bool GlomQuadsH(_t_QSFixedQuad* a, const _t_QSFixedQuad* b);
bool GlomQuadsV(_t_QSFixedQuad* a, const _t_QSFixedQuad* b);

// Join each quad with those that follow it, as long as they fit. The first takes sorted quads of any angle,
// the second those of lines turned by this many degrees.
void FixedQuadVectorGlom(FixedQuadVector& quads);
void FixedQuadVectorGlomQuads(FixedQuadVector& quads, i16 angle);
