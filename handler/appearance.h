// What a signature looks like on its page.
#pragma once

#include "handler/statement.h"

// Draws who signed, when and why into the widget, with its border and background and in its direction, unless
// it has no extent.
void drawAppearance(CosObj field, CosObj widget, const Statement& statement);
