#include "plugin/ui/framework/kdm_lists.h"

namespace KDMUtils {
namespace {

constexpr i32 kAtEnd = -1;

// Every other type is some kind of popup.
bool isListBox(IKDMItem item) {
  const char* type = kdmItem_GetItemType(item);
  return type && std::string_view(type) == kKDMListBoxType;
}

template <class Entry>
void selectSmartly(Entry entry, bool select) {
  using EntrySuite = SuiteOf<Entry>;
  const auto setSelected = callOf<EntrySuite>(&EntrySuite::Select);
  auto list = callOf<EntrySuite>(&EntrySuite::GetList)(entry);
  using ListSuite = SuiteOf<decltype(list)>;
  const bool allowsSeveral =
      kdmItem_GetItemStyle(callOf<ListSuite>(&ListSuite::GetItem)(list)) & kKDMMultiSelect;
  if (select && !allowsSeveral) {
    // From the last one, since deselecting one renumbers those behind it.
    for (i32 nth = callOf<ListSuite>(&ListSuite::NumberOfSelectedEntries)(list); nth-- > 0;)
      setSelected(callOf<ListSuite>(&ListSuite::IndexSelectedEntry)(list, nth), false);
  }
  setSelected(entry, select);
}

template <class List>
auto insertEntry(List list, i32 index, const _t_QSTextRec* text, bool select, i32 id) {
  const auto entry = callOf<SuiteOf<List>>(&SuiteOf<List>::InsertEntry)(list, index);
  using EntrySuite = SuiteOf<std::remove_const_t<decltype(entry)>>;
  callOf<EntrySuite> (&EntrySuite::SetID)(entry, id);
  SetQSText(entry, text);
  if (select) selectSmartly(entry, true);
  return entry;
}

// Of the first entry whose text passes the test; kAtEnd when none does.
template <class Test>
i32 findText(IKDMItem item, Test test) {
  const IKDMList list = kdmItem_GetList(item);
  for (i32 index = 0; index < kdmList_NumberOfEntries(list); ++index)
    if (test(GetQSText(kdmList_IndexEntry(list, index)))) return index;
  return kAtEnd;
}

}  // namespace

IKDMEntry AddStringToItemList(IKDMItem item, const _t_QSTextRec* text, bool select, i32 id) {
  return insertEntry(kdmItem_GetList(item), kAtEnd, text, select, id);
}

IKDMEntry AddStringToItemList(IKDMItem item, StrIDS text, bool select, i32 id) {
  return AddStringToItemList(item, localised(text), select, id);
}

IKDMEntry AddStringToItemList(IKDMItem item, const _EStrRec* text, bool select, i32 id) {
  return AddStringToItemList(item, QSTextFromEStr(text), select, id);
}

IKDMEntry AddStringToItemList(IKDMItem item, const char16_t* text, bool select, i32 id) {
  return AddStringToItemList(item, CQSText::own(hostQSExtra_TextFromUnicode(text, kTextUtf16)), select, id);
}

IKDMEntry AddSeparatorToItemList(IKDMItem item) {
  const IKDMEntry entry = kdmList_InsertEntry(kdmItem_GetList(item), kAtEnd);
  kdmEntry_MakeSeparator(entry, true);
  return entry;
}

IKDMListEntry AddStringToItemHierarchyList(IKDMItem item, const _t_QSTextRec* text, bool select, i32 id) {
  return insertEntry(kdmItem_GetHierarchyList(item), kAtEnd, text, select, id);
}

IKDMEntry InsertStringToItemList(IKDMItem item, const _t_QSTextRec* text, bool select, i32 id) {
  const i32 index =
      findText(item, [&](const CQSText& other) { return hostQSExtra_TextCompare(other, text) > 0; });
  return insertEntry(kdmItem_GetList(item), index, text, select, id);
}

IKDMEntry InsertStringToItemList(IKDMItem item, StrIDS text, bool select, i32 id) {
  return InsertStringToItemList(item, localised(text), select, id);
}

IKDMEntry InsertStringToItemList(IKDMItem item, const _EStrRec* text, bool select, i32 id) {
  return InsertStringToItemList(item, QSTextFromEStr(text), select, id);
}

void RemoveAllEntries(IKDMItem item) {
  const IKDMList list = kdmItem_GetList(item);
  for (i32 left = kdmList_NumberOfEntries(list); left > 0; --left) kdmList_RemoveEntry(list, 0);
  RemoveAllEntriesFromHierarchy(kdmItem_GetHierarchyList(item));
}

void RemoveAllEntriesFromHierarchy(IKDMHierarchyList list) {
  for (i32 left = kdmHierarchyList_NumberOfEntries(list); left > 0; --left)
    kdmHierarchyList_RemoveEntry(list, 0);
}

IKDMEntry GetSelectedEntry(IKDMItem item) {
  const IKDMList list = kdmItem_GetList(item);
  return isListBox(item) ? kdmList_IndexSelectedEntry(list, 0) : kdmList_GetActiveEntry(list);
}

i32 GetIndexOfSelectedEntry(IKDMItem item) {
  const IKDMEntry entry = GetSelectedEntry(item);
  return entry ? kdmEntry_GetIndex(entry) : -1;
}

CQSText GetTextOfSelectedEntry(IKDMItem item) { return GetQSText(GetSelectedEntry(item)); }

void SetSelectedEntryByIndex(IKDMItem item, i32 index) {
  const IKDMEntry entry = kdmList_IndexEntry(kdmItem_GetList(item), index);
  if (isListBox(item))
    SmartSelect(entry, true);
  else
    kdmEntry_Activate(entry, true);
}

void SetSelectedEntryByText(IKDMItem item, const _t_QSTextRec* text) {
  const i32 index =
      findText(item, [&](const CQSText& other) { return hostQSExtra_TextCompare(other, text) == 0; });
  if (index != kAtEnd) SetSelectedEntryByIndex(item, index);
}

void SelectAllEntries(IKDMItem item, bool select) {
  const IKDMList list = kdmItem_GetList(item);
  for (i32 index = 0; index < kdmList_NumberOfEntries(list); ++index)
    kdmEntry_Select(kdmList_IndexEntry(list, index), select);
}

void SmartSelect(IKDMEntry entry, bool select) { selectSmartly(entry, select); }
void SmartSelect(IKDMListEntry entry, bool select) { selectSmartly(entry, select); }

}  // namespace KDMUtils
