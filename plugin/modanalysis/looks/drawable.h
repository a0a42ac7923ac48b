// What appearances draw beside text, lines and images. At some colours and patterns readers give up: they
// crash or hang, or leave out all that the page draws later.
#pragma once

#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

bool isDrawableColour(CosObj space);
// And of a shading: neither can have a pattern for a colour.
bool isDrawableColourOfImage(CosObj space);
bool isDrawableShading(CosObj shading);
// Of a stitched one each part, too.
bool isDrawableFunction(CosObj function);
bool isDrawableFont(CosObj font);
// Of a comment for which readers make a look.
bool isDrawableWithoutLook(CosObj comment);
// In a content with this /BBox.
bool isDrawablePattern(CosObj pattern, CosObj box);

// 0 when there is none.
double numberAt(CosObj dict, Atom key);
std::vector<double> matrixOf(CosObj formOrPattern);

}  // namespace modanalysis
