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
      : traverser_(CStringTraverser::CreateStringTraverser(EStrNewImpl(text, kESUCS2), font)),
        metrics_(font),
        textWidth_(traverser_->measure(true)),
        width_(width),
        height_(height),
        multiline_(multiline) {}

  // Nothing where the text can't be measured: too many lines, or a size that is negative.
  std::optional<Room> roomAt(QSFixed size) const {
    const std::optional<i64> usedHeight = multiline_ ? wrappedHeight(size) : metrics_.lineHeight(size);
    const i64 usedWidth = multiline_ ? width_ : hostQuenSupport_FixedMul(textWidth_, size);
    if (!usedHeight || *usedHeight < 0 || usedWidth < 0) return std::nullopt;
    // Wrapped text takes whatever width there is.
    return Room{multiline_ ? INT32_MAX : width_ - usedWidth, height_ - *usedHeight};
  }

 private:
  std::optional<i64> wrappedHeight(QSFixed size) const {
    // The caret needs a line behind a last carriage return.
    const i64 lines = i64{traverser_->countLines(hostQuenSupport_FixedDiv(width_, size), 0)} +
                      (traverser_->text().ends_with(u'\r') ? 1 : 0);
    if (lines > kMostLines) return std::nullopt;
    return lines * metrics_.lineHeight(size) - 2 * i64{metrics_.boxBottom(size)};
  }

  const std::unique_ptr<CStringTraverser> traverser_;
  const PlainLineMetrics metrics_;
  const QSFixed textWidth_ = 0, width_ = 0, height_ = 0;
  const bool multiline_ = false;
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
