// The writer's content on a page. A page may inherit its resources, and share any part of them or its array
// of contents with other pages, so whatever changes is copied first.
#include "plugin/appearance/content/layout.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_copy.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/flated_stream.h"
#include "plugin/foundation/cos/smart_page.h"

namespace {

// Clips nothing. The writer's own box won't do, since text doesn't count in it.
constexpr QSFixed kFarAway = 32767 * kFixedOne;
constexpr _t_QSFixedRect kEverywhere{-kFarAway, kFarAway, kFarAway, -kFarAway};

// The null object, which reads as an empty dictionary, for anything else.
CCosDict asDict(CCosObj object) { return object.getType() == kCosDict ? object : CCosObj(); }

void copyEntries(CCosDict from, CCosDict to) {
  from.forEach([&](Atom key, CCosObj) { QFCosObjCopyEntry(from, key, to, false, false); });
}

// New resources with the entries of both; the added ones go first.
CosObj mergedResources(CCosDict old, CCosDict added) {
  const CCosDoc doc(added);
  const CCosDict merged = doc.newDict(4);
  copyEntries(old, merged);
  added.forEach([&](Atom type, CCosObj entries) {
    if (entries.getType() != kCosDict) return QFCosObjCopyEntry(added, type, merged, false, false);
    const CCosDict category = doc.newDict(4);
    copyEntries(asDict(old.get(type)), category);
    copyEntries(entries, category);
    merged.put(type, category);
  });
  return merged;
}

// Whether no added name means another object in the old resources.
bool agree(CCosDict old, CCosDict added) {
  return added.forEach([&](Atom type, CCosObj entries) {
    const CCosDict taken = asDict(old.get(type));
    return asDict(entries).forEach(
        [&](Atom name, CCosObj object) { return !taken.known(name) || taken.get(name) == object; });
  });
}

void appendStream(_t_PDPage* page, CosObj stream) {
  const CCosDict dict = hostPDModel_PageGetCosObj(page);
  const CCosObj old = dict.get(Contents_K);
  if (old.getType() == kCosNull) return hostPDModel_PageAddContentStream(page, stream);

  const CCosArray contents = CCosDoc(stream).newArray(0, true);
  const auto append = [&](CCosObj element) {
    if (element.getType() == kCosStream) contents.put(contents.size(), element);
  };
  if (old.getType() == kCosArray) {
    for (i32 i = 0; i < CCosArray(old).size(); ++i) append(CCosArray(old).get(i));
  } else {
    append(old);
  }
  append(stream);
  dict.put(Contents_K, contents);
  hostPDModel_PageSignalContentsChanged(page);
}

}  // namespace

void CLayout::addPageContents(_t_PDPage* page) {
  const CCosDoc doc = CPDDoc(hostPDModel_PageGetDoc(page)).getCosDoc();
  commitPendingText();
  const CCosStream stream = createRawStream(doc);
  if (stream.getType() != kCosStream) return;

  const CCosDict dict = hostPDModel_PageGetCosObj(page);
  const CCosDict old = asDict(PICosObjInheritedValue(dict, Resources_K)), added = doc.newDict(4);
  createResources(doc, added);
  if (agree(old, added)) {
    dict.put(Resources_K, mergedResources(old, added));
    return appendStream(page, stream);
  }

  // In a form of its own the content has names of its own, and still those of the page.
  PKStreamToXObject(stream, nullptr, &kEverywhere, true);
  stream.put(Resources_K, mergedResources(old, added));
  size_t number = 0;
  while (asDict(old.get(XObject_K)).known(numberedName("Fm", number))) ++number;
  CLayout caller;
  caller.addXObjectResource(numberedName("Fm", number), kNoAtom, stream);
  caller.doForm(numberedName("Fm", number), false);
  caller.addPageContents(page);
}

_t_PDPage* CLayout::createPDPageFromCosApp(_t_PDDoc* doc, i32 after, CosObj appearance) {
  Rect box;
  PICosGetRect(appearance, BBox_K, &box);
  const CSmartPDPage page(CPDDoc(doc).createPage(after, box));
  if (!page) return nullptr;

  _t_CosDoc* objects = CPDDoc(doc).getCosDoc();
  const CCosStream source = appearance;
  const CCosDict dict = hostPDModel_PageGetCosObj(page);
  dict.put(Contents_K, createFlatedCosStream(objects, source.openStream(CCosStream::kDecoded), -1));
  if (source.known(Resources_K)) dict.put(Resources_K, hostCos_ObjCopy(source.get(Resources_K), objects, 1));
  hostPDModel_PageSignalContentsChanged(page);
  hostPDModel_PageAddRef(page);
  return page;
}
