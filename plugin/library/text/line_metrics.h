// How tall the lines of a font are, and how far they reach below their baseline.
#pragma once

#include "host/api/pdmodel.h"
#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/foundation/geometry/geometry.h"

// Each answers points for a font size; below the baseline is negative.
class PlainLineMetrics {
 public:
  // Without a font all are 0.
  PlainLineMetrics() = default;
  explicit PlainLineMetrics(_t_PDFont* font) {
    hostPDModel_FontGetMetrics(font, &m_metrics, sizeof m_metrics);
  }

  // That of the box around all glyphs.
  QSFixed lineHeight(QSFixed size) const {
    return scaled(fixedmath::distance(m_metrics.top, m_metrics.bottom), size);
  }
  QSFixed boxTop(QSFixed size) const { return scaled(m_metrics.top, size); }
  QSFixed boxBottom(QSFixed size) const { return scaled(m_metrics.bottom, size); }
  QSFixed xHeight(QSFixed size) const { return scaled(fixedmath::fromInteger(m_metrics.xHeight), size); }
  QSFixed descent(QSFixed size) const {
    const QSFixed stated = scaled(fixedmath::fromInteger(m_metrics.descent), size);
    return stated ? stated : boxBottom(size);
  }

 private:
  static QSFixed scaled(QSFixed thousandths, QSFixed size) {
    return hostQuenSupport_FixedMul(size, hostQuenSupport_FixedDiv(thousandths, 1000 * kFixedOne));
  }

  _t_PDFontMetrics m_metrics;
};
