// How the text of a field is set: its default appearance string and its alignment.
#pragma once

#include "host/forms/fields.h"

namespace host {

// Enters what the widget, its field or the form says; everything else stays.
void readTextAppearance(const CPDField& field, CosObj widget, TextAppearance_t& out);

}  // namespace host
