// How the writer of page content finds the largest font size at which a plain text fits into a box.
#include <algorithm>

#include "plugin/appearance/content/layout.h"
#include "plugin/library/text/line_metrics.h"
#include "plugin/library/text/string_traverser.h"

namespace {

constexpr QSFixed kDoesNotFit = -1;
constexpr QSFixed kMultilinePrecision = kFixedOne, kSingleLinePrecision = kFixedOne / 16;
constexpr int kMostProbes = 33;
constexpr i32 kMostLines = INT16_MAX;
// As the largest size it gets half a point more room in the search.
constexpr QSFixed kTenAndAHalf = 21 * kFixedOne / 2;

// A text and the box that it must fit into.
class Fitting {
 public:
  // What a text leaves of the box; negative where it sticks out.
  struct Room {
    i64 width = 0, height = 0;
    i64 least() const { return std::min(width, height); }
  };

  Fitting(const char* text, _t_PDFont* font, QSFixed width, QSFixed height, bool multiline)
      : m_traverser(CStringTraverser::CreateStringTraverser(EStrNewImpl(text, kESUCS2), font)),
        m_metrics(font),
        m_textWidth(m_traverser->measure(true)),
        m_width(width),
        m_height(height),
        m_multiline(multiline) {}

  // Nothing where the text can't be measured: too many lines, or a size that is negative.
  std::optional<Room> roomAt(QSFixed size) const {
    const std::optional<i64> usedHeight = m_multiline ? wrappedHeight(size) : m_metrics.lineHeight(size);
    const i64 usedWidth = m_multiline ? m_width : hostQuenSupport_FixedMul(m_textWidth, size);
    if (!usedHeight || *usedHeight < 0 || usedWidth < 0) return std::nullopt;
    // Wrapped text takes whatever width there is.
    return Room{m_multiline ? INT32_MAX : m_width - usedWidth, m_height - *usedHeight};
  }

 private:
  std::optional<i64> wrappedHeight(QSFixed size) const {
    // The caret needs a line behind a last carriage return.
    const i64 lines = i64{m_traverser->countLines(hostQuenSupport_FixedDiv(m_width, size), 0)} +
                      (m_traverser->text().ends_with(u'\r') ? 1 : 0);
    if (lines > kMostLines) return std::nullopt;
    return lines * m_metrics.lineHeight(size) - 2 * i64{m_metrics.boxBottom(size)};
  }

  const std::unique_ptr<CStringTraverser> m_traverser;
  const PlainLineMetrics m_metrics;
  const QSFixed m_textWidth = 0, m_width = 0, m_height = 0;
  const bool m_multiline = false;
};

QSFixed bisect(const Fitting& fitting, i64 fits, i64 tooBig, QSFixed precision) {
  for (int probe = 0; probe < kMostProbes; ++probe) {
    const QSFixed size = saturate<QSFixed>((fits + tooBig) / 2);
    const auto room = fitting.roomAt(size);
    const bool doesFit = room && room->least() >= 0;
    (doesFit ? fits : tooBig) = size;
    if (tooBig - fits < precision || (doesFit && room->least() < precision)) break;
  }
  return saturate<QSFixed>(fits);
}

}  // namespace

QSFixed CLayout::stringMaxFontSize(const char* text, _t_PDFont* font, QSFixed width, QSFixed height,
                                   bool multiline, QSFixed minSize, QSFixed maxSize, QSFixed precision) {
  if (!precision) precision = multiline ? kMultilinePrecision : kSingleLinePrecision;
  const Fitting fitting(text, font, width, height, multiline);
  if (const auto room = fitting.roomAt(maxSize); room && room->least() >= 0) return maxSize;
  // A single line that is merely too tall is still shown, at the smallest size.
  if (const auto room = fitting.roomAt(minSize); room && (multiline ? room->height : room->width) < 0)
    return kDoesNotFit;

  const i64 tooBig = i64{maxSize} + precision + (maxSize == kTenAndAHalf ? kFixedOne / 2 : 0);
  return std::max(minSize, std::min(bisect(fitting, minSize, tooBig, precision), maxSize));
}
