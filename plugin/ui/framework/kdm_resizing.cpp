#include "plugin/ui/framework/kdm_resizing.h"

#include <algorithm>
#include <optional>

#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/ui/framework/toolkit_items.h"

namespace KDMUtils {
namespace {

constexpr i32 kFixedEdge = 32767;

// Draws in the window of an item, with its font.
class ItemDrawer {
 public:
  explicit ItemDrawer(IKDMItem item)
      : m_window(kdmDialog_GetWindowRef(kdmItem_GetDialog(item))), m_port(kdmDrawer_GetWindowPort(m_window)) {
    const _t_QSRect rect = kdmItem_GetBoundsRect(item);
    m_drawer = kdmDrawer_Create(m_port, &rect, kdmItem_GetFont(item), 0);
    kdmDrawer_SetFont(m_drawer, kdmItem_GetFont(item));
  }
  ~ItemDrawer() {
    guard([&] { kdmDrawer_Destroy(m_drawer); }, swallow);
    guard([&] { kdmDrawer_ReleaseWindowPort(m_window, m_port); }, swallow);
  }
  operator IKDMDrawer() const { return m_drawer; }

 private:
  void* const m_window;
  void* const m_port;
  IKDMDrawer m_drawer = nullptr;
};

class UpdatesHeldBack {
 public:
  explicit UpdatesHeldBack(IKDMDialog dialog) : m_dialog(dialog), m_were(kdmDialog_GetUpdateEnabled(dialog)) {
    kdmDialog_SetUpdateEnabled(dialog, false);
  }
  ~UpdatesHeldBack() {
    guard([&] { kdmDialog_SetUpdateEnabled(m_dialog, m_were); }, swallow);
  }

 private:
  const IKDMDialog m_dialog;
  const HostBool m_were;
};

UITItem getRootItem(UITItem item) {
  while (const UITItem parent = resultOf(uitItem_GetParent, item)) item = parent;
  return item;
}

void preorder_uit_tree_walk(UITItem node, miVector<IKDMItem>& items) {
  if (const IKDMItem item = kdmUITConversion_GetKDMItem(node)) items.push_back(item);
  for (i32 index = 0; index < resultOf(uitItem_GetChildCount, node); ++index) {
    UITItem child = nullptr;
    uitItem_GetChild(node, index, &child);
    preorder_uit_tree_walk(child, items);
  }
}

void old_world_item_walk(IKDMDialog dialog, miVector<IKDMItem>& items) {
  for (IKDMItem item = kdmDialog_GetItem(dialog, kKDMFirstItem); item;
       item = kdmDialog_GetNextItem(dialog, item))
    if (kdmItem_GetID(item) >= 1 && kdmItem_GetItemType(item) != std::string_view(kKDMItemGroupType))
      items.push_back(item);
}

// The other items of its dialog, parents first.
miVector<IKDMItem> itemsBesides(IKDMItem changed, std::span<const i32> ignore) {
  miVector<IKDMItem> items;
  if (const UITItem node = kdmUITConversion_GetUITItem(changed))
    preorder_uit_tree_walk(getRootItem(node), items);
  else
    old_world_item_walk(kdmItem_GetDialog(changed), items);
  std::erase_if(items, [&](IKDMItem item) {
    const i32 id = kdmItem_GetID(item);
    return id == 0 || id == kdmItem_GetID(changed) || std::ranges::count(ignore, id);
  });
  return items;
}

// The top of whatever comes next below it; its own bottom when nothing does.
i32 findNextItemTop(IKDMItem item, std::span<const i32> ignore) {
  const i32 bottom = kdmItem_GetBoundsRect(item).bottom;
  std::optional<i32> next;
  for (IKDMItem other : itemsBesides(item, ignore)) {
    const i32 top = kdmItem_GetBoundsRect(other).top;
    if (top > bottom) next = std::min(top, next.value_or(top));
  }
  return next.value_or(bottom);
}

// Answers how far what stands below the item has to move.
i32 fitOrHide(IKDMItem item, const _t_QSTextRec* text, std::span<const i32> ignore, bool allowShrinking) {
  const _t_QSRect old = kdmItem_GetBoundsRect(item);
  const bool isEmpty = !text || hostQSExtra_TextIsEmpty(text);
  kdmItem_Show(item, !isEmpty);
  if (!isEmpty) ResizeItemToFitText(item, text);
  const i32 distance =
      isEmpty ? old.top - findNextItemTop(item, ignore) : kdmItem_GetBoundsRect(item).bottom - old.bottom;
  return allowShrinking ? distance : std::max(distance, 0);
}

}  // namespace

i32 GetTextHeight(IKDMItem item, const _t_QSTextRec* text) {
  if (!text || hostQSExtra_TextIsEmpty(text)) return 0;
  const i16 width = saturate<i16>(kdmItem_GetLocalRect(item).right);
  return saturate<i16>(
      kdmDrawer_GetTextRectHeightW(ItemDrawer(item), width, hostQSExtra_TextGetUnicode(text)));
}

void ResizeItemToFitText(IKDMItem item, const _t_QSTextRec* text) {
  _t_QSRect rect = kdmItem_GetBoundsRect(item);
  const i32 bottom = rect.top + GetTextHeight(item, text);
  if (std::exchange(rect.bottom, bottom) != bottom) kdmItem_SetBoundsRect(item, &rect);
}

void MoveItemsBelow(IKDMItem item, i32 oldBottom, i32 distance, std::span<const i32> ignore) {
  const UpdatesHeldBack heldBack(kdmItem_GetDialog(item));
  const auto moved = [&](i32 edge) {
    return edge >= oldBottom && edge != kFixedEdge ? edge + distance : edge;
  };

  miVector<std::pair<IKDMItem, i32>> oldTops;
  for (IKDMItem other : itemsBesides(item, ignore))
    oldTops.emplace_back(other, kdmItem_GetBoundsRect(other).top);
  for (const auto& [other, oldTop] : oldTops) {
    _t_QSRect rect = kdmItem_GetBoundsRect(other);
    if (rect.top != oldTop) continue;  // the toolkit has moved it along with what it stands in
    rect.top = moved(rect.top);
    rect.bottom = std::max(moved(rect.bottom), rect.top);
    kdmItem_SetBoundsRect(other, &rect);
  }
}

void SetTextAndResize(IKDMItem item, const _t_QSTextRec* text, std::span<const i32> ignore,
                      bool allowShrinking, bool resizeDialog) {
  const i32 oldBottom = kdmItem_GetBoundsRect(item).bottom;
  if (const i32 distance = fitOrHide(item, text, ignore, allowShrinking)) {
    const IKDMDialog dialog = kdmItem_GetDialog(item);
    _t_QSRect bounds = kdmDialog_GetBoundsRect(dialog);
    bounds.bottom += distance;
    if (resizeDialog) kdmDialog_SetBoundsRect(dialog, &bounds);
    MoveItemsBelow(item, oldBottom, distance, ignore);
  }
  SetQSText(item, text);
}

}  // namespace KDMUtils
