// Texts whose length is only known when the dialog is there: their item is sized to them, and the rest of the
// dialog makes room.
#pragma once

#include <span>

#include "plugin/ui/framework/kdm_texts.h"

namespace KDMUtils {

// How high the text is when it is wrapped to the item's width, 32767 at most. 0 for an empty one.
i32 GetTextHeight(IKDMItem item, const _t_QSTextRec* text);

// Gives the item that height, and nothing else.
void ResizeItemToFitText(IKDMItem item, const _t_QSTextRec* text);
inline void ResizeItemToFitText(IKDMItem item, const _EStrRec* text) {
  ResizeItemToFitText(item, QSTextFromEStr(text));
}

// Sets the text and fits the item to it; an empty text hides the item. Then what stands below it moves,
// except for the items to ignore, and so does the dialog's lower edge.
void SetTextAndResize(IKDMItem item, const _t_QSTextRec* text, std::span<const i32> ignore = {},
                      bool allowShrinking = true, bool resizeDialog = true);
inline void SetTextAndResize(IKDMItem item, const _EStrRec* text, std::span<const i32> ignore = {},
                             bool allowShrinking = true, bool resizeDialog = true) {
  SetTextAndResize(item, QSTextFromEStr(text), ignore, allowShrinking, resizeDialog);
}

// After the lower edge of an item has moved: the edges of all others that were at least as low follow it. So
// items below it move, and those around it stretch. An edge at 32767 stays.
void MoveItemsBelow(IKDMItem item, i32 oldBottom, i32 distance, std::span<const i32> ignore = {});

}  // namespace KDMUtils
