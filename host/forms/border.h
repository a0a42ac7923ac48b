// Borders of form fields and comments.
#pragma once

#include "host/api/forms.h"
#include "host/forms/content.h"

namespace host {

inline constexpr u8 kNoColour = 127;  // as a colour space

// From /BS or /Border.
_QFPDWidgetBorderRec borderOf(CosObj widget);

// Fills the box, then draws the border along its inside; colour space 127: none.
void drawBorder(ContentWriter& out, const Box& box, const _QFPDWidgetBorderRec& border,
                const _t_PDColorValueRec& background, const _t_PDColorValueRec& borderColour);

}  // namespace host
