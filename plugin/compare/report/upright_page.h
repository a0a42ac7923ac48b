// A page as people see it: what its crop box shows, turned upright, from the lower left corner.
#pragma once

#include "host/api/pdmodel.h"
#include "plugin/foundation/geometry/geometry.h"

class UprightPage {
 public:
  explicit UprightPage(_t_PDPage* page) {
    _t_QSFixedMatrix fromPage;
    hostPDModel_PageGetDefaultMatrix(page, &fromPage);
    hostPDModel_PageGetCropBox(page, &m_box);
    hostQuenSupport_FixedMatrixTransformRect(&m_box, &fromPage, &m_box);
    hostQuenSupport_FixedMatrixInvert(&m_toPage, &fromPage);
  }

  const _t_QSFixedRect& box() const { return m_box; }
  const _t_QSFixedMatrix& toPage() const { return m_toPage; }
  _t_QSFixedRect onPage(const _t_QSFixedRect& rect) const {
    _t_QSFixedRect mapped;
    hostQuenSupport_FixedMatrixTransformRect(&mapped, &m_toPage, &rect);
    return mapped;
  }

 private:
  _t_QSFixedRect m_box;
  _t_QSFixedMatrix m_toPage;
};
