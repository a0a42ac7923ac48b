// The suites of lists and their entries. Plain lists and hierarchy lists differ only in their handles.
#include "host/dialogs/suites/offer.h"

namespace host::dialogs {
namespace {

Entry* insertEntry(List& list, i32 index) {
  if (!list.element) return nullptr;
  const auto at = list.at(index) ? list.entries.begin() + index : list.entries.end();
  Entry* entry = list.entries.insert(at, std::make_shared<Entry>())->get();
  entry->list = &list;
  return entry;
}

Entry* entryWithID(const List& list, i32 id) {
  for (const auto& entry : list.entries)
    if (entry->id == id) return entry.get();
  return nullptr;
}

Entry* selectedEntry(const List& list, i32 nth) {
  const std::vector<Entry*> selected = list.selected();
  return nth >= 0 && nth < std::ssize(selected) ? selected[nth] : nullptr;
}

// -1 once it is removed.
i32 indexOf(const Entry& entry) {
  if (!entry.list) return 0;
  for (i32 index = 0; entry.list->at(index); ++index)
    if (entry.list->at(index) == &entry) return index;
  return -1;
}

template <class ListHandle, class EntryHandle>
void fillList(KDMListOperations<ListHandle, EntryHandle>& suite) {
  suite.GetItem = [](ListHandle list) -> IKDMItem { return behind<List>(list).element; };
  suite.NumberOfEntries = [](ListHandle list) { return static_cast<i32>(behind<List>(list).entries.size()); };
  suite.InsertEntry = [](ListHandle list, i32 index) -> EntryHandle {
    return insertEntry(behind<List>(list), index);
  };
  suite.RemoveEntry = [](ListHandle list, i32 index) {
    if (Entry* entry = behind<List>(list).at(index)) destroy(*entry);
  };
  suite.IndexEntry = [](ListHandle list, i32 index) -> EntryHandle { return behind<List>(list).at(index); };
  suite.GetEntry = [](ListHandle list, i32 id) -> EntryHandle { return entryWithID(behind<List>(list), id); };
  suite.GetActiveEntry = [](ListHandle handle) -> EntryHandle {
    const List& list = behind<List>(handle);
    return list.element && list.element->isPopup() ? selectedEntry(list, 0) : nullptr;
  };
  suite.IndexSelectedEntry = [](ListHandle list, i32 nth) -> EntryHandle {
    return selectedEntry(behind<List>(list), nth);
  };
  suite.NumberOfSelectedEntries = [](ListHandle list) {
    return static_cast<i32>(behind<List>(list).selected().size());
  };
}

template <class ListHandle, class EntryHandle>
void fillEntry(KDMEntryOperations<ListHandle, EntryHandle>& suite) {
  fillTexts<Entry>(suite);
  suite.GetList = [](EntryHandle entry) -> ListHandle { return behind<Entry>(entry).list; };
  suite.GetIndex = [](EntryHandle entry) { return indexOf(behind<Entry>(entry)); };
  suite.SetID = [](EntryHandle entry, i32 id) { behind<Entry>(entry).id = id; };
  suite.Select = [](EntryHandle entry, HostBool selected) { behind<Entry>(entry).select(selected); };
  suite.Activate = suite.Select;
  suite.MakeSeparator = [](EntryHandle entry, HostBool is) { behind<Entry>(entry).isSeparator = is; };
}

Offered offerListSuites() {
  KDMListSuite lists{};
  fillProcedures<List>(lists);
  fillList(lists);
  KDMEntrySuite entries{};
  fillProcedures<Entry>(entries);
  fillEntry(entries);
  KDMHierarchyListSuite hierarchyLists{};
  fillList(hierarchyLists);
  KDMListEntrySuite hierarchyEntries{};
  fillEntry(hierarchyEntries);
  return {lists, entries, hierarchyLists, hierarchyEntries};
}

const Offered offered = offerListSuites();

}  // namespace
}  // namespace host::dialogs
