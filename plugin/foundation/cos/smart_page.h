// Holds one reference to a page of the host and releases it, also when an error passes.
#pragma once

#include <utility>

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/guard.h"

class CSmartPDPage {
 public:
  CSmartPDPage() = default;
  // Takes over the caller's reference, as assignment does.
  explicit CSmartPDPage(_t_PDPage* page) : page_(page) {}
  CSmartPDPage(CSmartPDPage&& other) noexcept : page_(std::exchange(other.page_, nullptr)) {}
  ~CSmartPDPage() { release(); }

  CSmartPDPage& operator=(_t_PDPage* page) {
    release();
    page_ = page;
    return *this;
  }
  operator _t_PDPage*() const { return page_; }

 private:
  void release() {
    if (_t_PDPage* page = std::exchange(page_, nullptr))
      guard([&] { hostPDModel_PageRelease(page); }, swallow);
  }

  _t_PDPage* page_ = nullptr;
};
