// Signature fields on a page are drawn and served by the plug-in that exports "VeraneHFT".
#pragma once

#include "host/api/types.h"

namespace host {

// After the page was drawn: each visible signature widget of it.
void drawSignatureWidgets(_t_QVPageView* view);

// To the topmost signature widget at this device point; false when there is none.
bool clickSignatureWidget(_t_QVPageView* view, i32 x, i32 y);
bool rightClickSignatureWidget(_t_QVPageView* view, i32 x, i32 y);

}  // namespace host
