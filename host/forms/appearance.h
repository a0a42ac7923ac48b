// What form fields look like: borders, and the appearances of text, choice and button fields.
#pragma once

#include "host/api/forms.h"
#include "host/forms/content.h"

namespace host {

// Draws the value anew into every widget. Signature fields draw themselves and are left alone.
void rebuildAppearances(CPDField& field);

// From /BS or /Border.
_QFPDWidgetBorderRec borderOf(CosObj widget);

// Fills the box, then draws the border along its inside; colour space 127: none.
void drawBorder(ContentWriter& out, const Box& box, const _QFPDWidgetBorderRec& border,
                const _t_PDColorValueRec& background, const _t_PDColorValueRec& borderColour);

}  // namespace host
