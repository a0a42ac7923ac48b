// The tools that a click on a page goes to.
#pragma once

#include "host/api/view_records.h"

namespace host {

// A click or right click with the active tool; false when it doesn't care.
bool clickPage(_t_QVPageView* view, i32 x, i32 y, i32 flags, i32 clicks);
bool rightClickPage(_t_QVPageView* view, i32 x, i32 y);

}  // namespace host
