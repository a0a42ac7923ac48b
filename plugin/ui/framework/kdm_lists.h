// Filling popups and list boxes, and selecting in them. A null item has no entries and takes none.
#pragma once

#include "plugin/ui/framework/kdm_texts.h"

namespace KDMUtils {

// --- filling; each answers the new entry ---

// As the last one.
IKDMEntry AddStringToItemList(IKDMItem item, const _t_QSTextRec* text, bool select = false, i32 id = 1);
IKDMEntry AddStringToItemList(IKDMItem item, StrIDS text, bool select = false, i32 id = 1);
IKDMEntry AddStringToItemList(IKDMItem item, const _EStrRec* text, bool select = false, i32 id = 1);
IKDMEntry AddStringToItemList(IKDMItem item, const char16_t* text, bool select = false, i32 id = 1);
IKDMEntry AddSeparatorToItemList(IKDMItem item);
IKDMListEntry AddStringToItemHierarchyList(IKDMItem item, const _t_QSTextRec* text, bool select = false,
                                           i32 id = 1);

// In front of the first one whose text is greater.
IKDMEntry InsertStringToItemList(IKDMItem item, const _t_QSTextRec* text, bool select = false, i32 id = 1);
IKDMEntry InsertStringToItemList(IKDMItem item, StrIDS text, bool select = false, i32 id = 1);
IKDMEntry InsertStringToItemList(IKDMItem item, const _EStrRec* text, bool select = false, i32 id = 1);

// Of its list or its hierarchy list.
void RemoveAllEntries(IKDMItem item);
void RemoveAllEntriesFromHierarchy(IKDMHierarchyList list);

// --- the selection ---

// The first one of a list box. Null, -1 and an empty text when there is none.
IKDMEntry GetSelectedEntry(IKDMItem item);
i32 GetIndexOfSelectedEntry(IKDMItem item);
CQSText GetTextOfSelectedEntry(IKDMItem item);

// Nothing changes when there is no such entry.
void SetSelectedEntryByIndex(IKDMItem item, i32 index);
void SetSelectedEntryByText(IKDMItem item, const _t_QSTextRec* text);
void SelectAllEntries(IKDMItem item, bool select);
// Selecting deselects the others, unless the list allows several.
void SmartSelect(IKDMEntry entry, bool select);
void SmartSelect(IKDMListEntry entry, bool select);

}  // namespace KDMUtils
