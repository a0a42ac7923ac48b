// The states of check boxes and radio buttons, which bring a drawing for each.
#pragma once

#include "host/forms/fields.h"

namespace host {

CosObj statesOf(CosObj widget);

// Has the widget show the state of this name, or that it is off when it has none.
void chooseState(CosObj widget, Atom value);

// The state of a check box or radio button by its field's value. Raises when that turns on nobody knows
// which.
Atom stateOf(const CPDField& field, CosObj widget);

}  // namespace host
