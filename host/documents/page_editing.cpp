// Making, copying and deleting pages.
#include <algorithm>
#include <vector>

#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/core/notifications.h"
#include "host/core/provide.h"
#include "host/documents/annotations.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/page_copy.h"
#include "host/documents/pages.h"

namespace host {
namespace {

// The index that a page behind `after` gets.
i32 indexAfter(Document& document, i32 after) {
  const i32 count = document.pages.count();
  if (after == -2) return count;
  if (after < -1 || after >= count) throw HostError{kErrBadParameter, "page index"};
  return after + 1;
}

void tellInserted(Document& document, i32 index, _t_PDDoc* source, i32 count) {
  notify(kNotifyPagesInserted, document.handle, index - 1, source, index, index + count - 1, i32{0});
}

// Enters a page and shields it from entries that it would inherit in its new place.
void enterPage(Document& document, i32 index, CosObj page) {
  document.pages.insert(index, page);
  const CosObj parent = entryOf(page, "Parent"_name);
  if (!hostCos_DictKnown(page, "CropBox"_name) && !isNull(inheritedEntry(parent, "CropBox"_name)))
    hostCos_DictPut(page, "CropBox"_name, newRect(document.cos, mediaBoxOf(page)));
  if (!hostCos_DictKnown(page, "Rotate"_name) && !isNull(inheritedEntry(parent, "Rotate"_name)))
    hostCos_DictPut(page, "Rotate"_name, hostCos_NewInteger(document.cos, 0, 0));
}

_t_PDPage* docCreatePage(_t_PDDoc* doc, i32 after, _t_QSFixedRect mediaBox) {
  const HeldOpen open(doc);
  Document& document = requireDocument(doc);
  const i32 index = indexAfter(document, after);
  const CosObj page = hostCos_NewDict(document.cos, 1, 4);
  hostCos_DictPut(page, "Type"_name, hostCos_NewName(document.cos, 0, "Page"_name));
  hostCos_DictPut(page, "MediaBox"_name, newRect(document.cos, mediaBox));
  hostCos_DictPut(page, "Resources"_name, hostCos_NewDict(document.cos, 0, 0));
  enterPage(document, index, page);
  tellInserted(document, index, nullptr, 1);
  return acquirePage(doc, page);
}

// The widgets that no other page shows.
std::vector<CosObj> widgetsLeavingWith(const std::vector<CosObj>& pages, SharedAnnotations& shared) {
  std::vector<CosObj> widgets;
  for (const CosObj page : pages) {
    const CosObj annots = entryOf(page, "Annots"_name);
    for (i32 i = 0; i < lengthOf(annots); ++i) {
      const CosObj annot = elementOf(annots, i);
      const bool isWidget = nameOf(entryOf(annot, "Subtype"_name)) == "Widget"_name;
      if (isWidget && !shared.isOnOthers(page, annot)) widgets.push_back(annot);
      shared.leavePage(annot);
    }
  }
  return widgets;
}

void docDeletePages(_t_PDDoc* doc, i32 first, i32 last, void*, void*) {
  const HeldOpen open(doc);
  PageTree& tree = requireDocument(doc).pages;
  if (first < 0 || last < first || last >= tree.count()) throw HostError{kErrBadParameter, "page range"};
  std::vector<CosObj> pages;
  for (i32 i = first; i <= last; ++i) pages.push_back(tree.page(i));
  notify(kNotifyPagesWillDelete, doc, first, last);

  // Nobody objected. Those who hear of a field let go of it, and their errors wait until it is gone.
  FirstError errors;
  const auto remove = [&] {
    for (const CosObj widget : widgetsLeavingWith(pages, requireDocument(doc).sharedAnnotations)) {
      errors.during([&] { widgetWillBeRemoved(doc, widget); });
      removeFromForm(doc, widget);
    }
    // Whoever was told may have moved pages, or deleted some.
    for (i32 i = last; i >= first; --i) {
      const CosObj page = pages[i - first];
      const i32 now = tree.page(i) == page ? i : tree.indexOf(page);
      if (now >= 0) tree.remove(now);
    }
  };
  changeAndTell(remove, [&](i32 error) { notify(kNotifyPagesDidDelete, doc, first, last, error); });
  errors.raise();
}

void docInsertPages(_t_PDDoc* doc, i32 after, _t_PDDoc* from, i32 first, i32 count, u16, void*, void*, void*,
                    void*) {
  Document& document = requireDocument(doc);
  Document& source = requireDocument(from);
  if (first < 0 || count < 1 || count > source.pages.count() - first)
    throw HostError{kErrBadParameter, "page range"};
  const i32 index = indexAfter(document, after);
  const std::vector<CosObj> copies = copyPages(source, first, count, document);
  for (i32 i = 0; i < count; ++i) enterPage(document, index + i, copies[i]);
  tellInserted(document, index, from, count);
}

CosObj docCopyResource(_t_PDDoc* doc, CosObj resource) {
  if (isNull(resource)) return resource;
  Document& destination = requireDocument(doc);
  Document& source = requireDocument(hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(resource)));
  return &source == &destination ? resource : copyResource(source, resource, destination);
}

const Provided provided{
    {hostPDModel_DocCreatePage, docCreatePage},
    {hostPDModel_DocInsertPages, docInsertPages},
    {hostPDModel_DocDeletePages, docDeletePages},
    {hostPDModel_DocCopyResource, docCopyResource},
};

}  // namespace
}  // namespace host
