// FreeText comments that bring no appearance.
#pragma once

#include "host/forms/drawn_font.h"

namespace host {

// As hostQuenForm_FreeTextDraw, in these fonts.
CosObj drawFreeText(DrawnFonts& fonts, CosObj comment, CosObj borderColour);

}  // namespace host
