// Holds one reference to a page of the host and releases it, also when an error passes.
#pragma once

#include <utility>

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/guard.h"

class CSmartPDPage {
 public:
  CSmartPDPage() = default;
  // Takes over the caller's reference, as assignment does.
  explicit CSmartPDPage(_t_PDPage* page) : m_page(page) {}
  CSmartPDPage(CSmartPDPage&& other) noexcept : m_page(std::exchange(other.m_page, nullptr)) {}
  ~CSmartPDPage() { release(); }

  CSmartPDPage& operator=(_t_PDPage* page) {
    release();
    m_page = page;
    return *this;
  }
  operator _t_PDPage*() const { return m_page; }

 private:
  void release() {
    if (_t_PDPage* page = std::exchange(m_page, nullptr))
      guard([&] { hostPDModel_PageRelease(page); }, swallow);
  }

  _t_PDPage* m_page = nullptr;
};
