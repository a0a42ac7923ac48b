// The appearances of text, choice and button fields.
#pragma once

#include "host/forms/fields.h"

namespace host {

// Draws the value anew into every widget. Signature fields draw themselves and are left alone.
void rebuildAppearances(CPDField& field);

}  // namespace host
