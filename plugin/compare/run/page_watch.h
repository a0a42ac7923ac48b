// Notices when pages of two documents come or go: whoever compares them has lists of their pages.
#pragma once

#include "host/api/notifications.h"
#include "host/api/view.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/base/guard.h"

class PageWatch {
 public:
  PageWatch(_t_PDDoc* a, _t_PDDoc* b) : m_a(a), m_b(b) {}
  PageWatch(const PageWatch&) = delete;

  bool haveChanged() const { return m_haveChanged; }

 private:
  template <auto procedure>
  struct Hearing {
    Hearing(Notification number, PageWatch* watch) : number(number), watch(watch) {
      hostQuenView_RegisterNotification(number, gExtensionID, procedure, watch);
    }
    ~Hearing() {
      guard([this] { hostQuenView_UnregisterNotification(number, gExtensionID, procedure, watch); }, swallow);
    }
    Notification number;
    PageWatch* watch;
  };

  static void inserted(_t_PDDoc* document, i32, _t_PDDoc*, i32, i32, i32, void* watch) {
    static_cast<PageWatch*>(watch)->note(document);
  }
  static void deleted(_t_PDDoc* document, i32, i32, i32, void* watch) {
    static_cast<PageWatch*>(watch)->note(document);
  }
  void note(_t_PDDoc* document) { m_haveChanged |= document == m_a || document == m_b; }

  _t_PDDoc *const m_a, *const m_b;
  bool m_haveChanged = false;
  const Hearing<inserted> m_inserted{kNotifyPagesInserted, this};
  const Hearing<deleted> m_deleted{kNotifyPagesDidDelete, this};
};
