// The toolkit's view of a dialog's items, in answers instead of out arguments. Null gives null, or nothing.
#pragma once

#include "plugin/ui/framework/suite_calls.h"

// What a toolkit operation leaves in its last argument: resultOf(uitItem_GetParent, item).
template <class Suite, class Owner, class Handle, class Result>
Result resultOf(SuiteCall<Suite, i32 (*Owner::*)(Handle, Result*)> operation, Handle handle) {
  Result result{};
  operation(handle, &result);
  return result;
}

namespace CUITItem {

// The toolkit has two keys for an item's rectangle: panes are sized by the first.
enum RectKey { kPaneRect, kItemRect };
_t_QSRect GetRect(UITItem item, RectKey key = kItemRect);
void SetRect(UITItem item, const _t_QSRect& rect, RectKey key = kItemRect);

void SetText(UITItem item, const char16_t* text);
// With all that is in it.
void SetVisible(UITItem item, bool visible);

}  // namespace CUITItem
