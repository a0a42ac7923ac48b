// Which annotations viewers draw themselves, instead of showing an appearance that the file brings. Where
// they differ, whoever must not miss anything asks one of the stricter questions.
#pragma once

#include "plugin/foundation/cos/cos_object.h"

// The stream that the annotation brings for the state that it is in; the null object when there is none.
CCosObj shownAppearanceOf(CosObj annotation);

// Whether it brings no appearance, or the form asks viewers to make those of all its fields anew.
bool isDrawnByViewers(CosObj annotation);
// Also when it brings several, but doesn't say which to show: some viewers then go by the field's value.
bool isDrawnBySomeViewers(CosObj annotation);
// Also when it brings none for the state that it is in. Most boxes that aren't ticked are like that.
bool lacksCurrentAppearance(CosObj annotation);
