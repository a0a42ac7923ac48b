// A page as it is shown in a window. Zoom 1.0 is one pixel a point; device coordinates count from the upper
// left corner of the page, y downward.
#pragma once

#include <vector>

#include "host/api/view_records.h"

struct _t_QVPageView {
  _t_QVDoc* document = nullptr;
  i32 page = 0;
  QSFixed zoom = 0x10000;
  i32 scrolledX = 0, scrolledY = 0;
  _t_PDColorValueRec colour;
  std::vector<_t_PDPage*> lentPages;  // one reference each, until the window closes
};

namespace host {

// The page itself, valid while the window is open; null when there is none.
_t_PDPage* shownPage(_t_QVPageView* view);
void returnPages(_t_QVPageView& view);

// Tells everybody that the page is drawn, then has the signature widgets on it drawn.
void drawPage(_t_QVPageView* view);

}  // namespace host
