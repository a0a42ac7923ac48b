#include "host/viewer/comparison.h"

#include "host/api/view.h"
#include "host/core/provide.h"
#include "host/values/text.h"

namespace host {
namespace {

void comparisonDidSucceed(_t_PDDoc* document, HostBool isSame, const _t_QSTextRec* const* lines, i32 count) {
  ComparisonResult result{document, isSame != 0, {}};
  for (i32 i = 0; i < count; ++i) result.lines.push_back(utf8(lines[i]));
  lastComparison() = std::move(result);
}

const Provided provided{{hostQuenView_ComparisonDidSucceed, comparisonDidSucceed}};

}  // namespace

std::optional<ComparisonResult>& lastComparison() {
  static std::optional<ComparisonResult> last;
  return last;
}

}  // namespace host
