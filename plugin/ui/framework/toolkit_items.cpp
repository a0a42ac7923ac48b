/*
 * Reads and sets the rectangle, text and visibility of dialog items. Each access goes through the
 * item's visual object, and the keys for rectangle and text are asked of the toolkit at first use
 * and kept.
 */
#include "plugin/ui/framework/toolkit_items.h"

namespace {

constexpr i32 kConstantsVersion = 1;

UITVisualObject visualOf(UITItem item) { return resultOf(uitItem_AsVisualObject, item); }

i32 rectKey(CUITItem::RectKey which) {
  static i32 keys[2] = {};
  // Zero means not fetched yet, so a request that brought nothing is repeated at the next call.
  if (!keys[0]) uitItem_GetConstants(keys, kConstantsVersion, sizeof keys);
  return keys[which];
}

i32 textKey() {
  static i32 key = 0;
  if (!key) uitVisualObject_GetConstants(&key, kConstantsVersion, sizeof key);
  return key;
}

}  // namespace

_t_QSRect CUITItem::GetRect(UITItem item, RectKey key) {
  _t_QSRect rect;
  uitVisualObject_GetRectProperty(visualOf(item), rectKey(key), &rect);
  return rect;
}

void CUITItem::SetRect(UITItem item, const _t_QSRect& rect, RectKey key) {
  uitVisualObject_SetRectProperty(visualOf(item), rectKey(key), &rect);
}

void CUITItem::SetText(UITItem item, const char16_t* text) {
  uitVisualObject_SetTextProperty(visualOf(item), textKey(), text);
}

void CUITItem::SetVisible(UITItem item, bool visible) { uitVisualObject_SetVisible(visualOf(item), visible); }
