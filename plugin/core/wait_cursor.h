// Tells the user that something takes a while.
#pragma once

#include "host/api/view.h"
#include "plugin/foundation/base/guard.h"

// Shows the busy cursor while it lives.
class WaitCursor {
 public:
  WaitCursor() { hostQuenView_SetCursor(hostQuenView_GetCursorResource(kBusy)); }
  WaitCursor(const WaitCursor&) = delete;
  ~WaitCursor() {
    guard([&] { hostQuenView_SetCursor(m_before); }, swallow);
  }

 private:
  static constexpr i32 kBusy = 1112;

  _t_QVCursor* const m_before = hostQuenView_GetCursor();
};
