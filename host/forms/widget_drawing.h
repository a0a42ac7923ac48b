// Draws what the value of a field looks like in one of its widgets, and the text of a comment in its box.
#pragma once

#include "host/forms/drawn_font.h"
#include "host/forms/fields.h"

namespace host {

struct DrawnWidget {
  CosObj form;
  const char* obstacle = nullptr;  // what keeps this from being the whole value, in words about the field
};

// `isOn` is for check boxes and radio buttons.
DrawnWidget drawWidget(const CPDField& field, CosObj widget, const _t_QSFixedRect& rect, bool isOn = false);

// Of a FreeText comment. The colour is an array as in /C; the null object: that of the text.
DrawnWidget drawTextBox(DrawnFonts& fonts, CosObj comment, const _t_QSFixedRect& rect, CosObj borderColour);

}  // namespace host
