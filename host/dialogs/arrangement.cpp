#include "host/dialogs/arrangement.h"

#include <algorithm>

#include "host/dialogs/kinds.h"

namespace host::dialogs {
namespace {

struct Size {
  i32 width = 0, height = 0;
};

Size placeSideBySide(Element& row, WishesByElement& wishes) {
  Size size;
  for (const auto& child : row.children) size.height = std::max(size.height, heightOf(child->bounds));
  i32 left = 0;
  for (const auto& child : row.children) {
    const i32 top = wishes[&row].centresChildren ? (size.height - heightOf(child->bounds)) / 2 : 0;
    child->shift(left + wishes[child.get()].indent, top);
    size.width = child->bounds.right;
    left = size.width + kGap;
  }
  return size;
}

Size placeUnderOneAnother(Element& column, WishesByElement& wishes) {
  Size size;
  i32 top = 0;
  for (const auto& child : column.children) {
    child->shift(wishes[child.get()].indent, top);
    size = {std::max(size.width, child->bounds.right), child->bounds.bottom};
    top = size.height + kGap;
  }
  return size;
}

}  // namespace

void arrange(Element& element, WishesByElement& wishes) {
  for (const auto& child : element.children) arrange(*child, wishes);
  const Size content =
      element.kind == Kind::kRow ? placeSideBySide(element, wishes) : placeUnderOneAnother(element, wishes);
  if (element.kind == Kind::kCluster)
    for (const auto& child : element.children) child->shift(kPad, kPad + kLineHeight);

  const KindInfo& kind = infoOf(element.kind);
  const Wishes& own = wishes[&element];
  const i32 width = own.width.value_or(kind.width + std::max(content.width, textWidth(element.text)));
  i32 height = kind.height + content.height;
  if (element.kind == Kind::kText && own.width) height = std::max(height, textHeight(element.text, width));
  element.bounds = {0, 0, width, own.height.value_or(height)};
}

}  // namespace host::dialogs
