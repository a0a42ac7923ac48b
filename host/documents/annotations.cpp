#include "host/documents/annotations.h"

#include <algorithm>
#include <cstring>

#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/core/notifications.h"
#include "host/core/provide.h"
#include "host/cos/document_files.h"
#include "host/cos/signature_gaps.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {

void (*widgetWillBeRemoved)(_t_PDDoc* doc, CosObj widget) = nullptr;
void (*removeFromForm)(_t_PDDoc* doc, CosObj widget) = nullptr;

// For those who can't see the page. Once there is a signature, the page may change no more than it must.
static void letKeyboardFollowStructure(CosObj page) {
  _t_CosDoc* const document = hostCos_ObjGetDoc(page);
  if (isDict(entryOf(hostCos_DocGetRoot(document), "StructTreeRoot"_name)) && !cos::hasSignature(document))
    hostCos_DictPut(page, "Tabs"_name, hostCos_NewName(document, 0, "S"_name));
}

void addAnnot(_t_PDPage* page, i32 after, CosObj annot) {
  const CosObj dict = requirePage(page).dict;
  CosObj annots = requireDocument(page->doc).sharedAnnotations.ownList(dict, "Annots"_name);
  if (!isArray(annots)) {
    annots = hostCos_NewArray(hostCos_ObjGetDoc(dict), 0, 1);
    hostCos_DictPut(dict, "Annots"_name, annots);
  }
  const i32 count = lengthOf(annots);
  if (count == 0) letKeyboardFollowStructure(dict);
  hostCos_ArrayInsert(annots, after == -2 ? count : std::clamp(after + 1, 0, count), annot);
  notify(kNotifyAnnotAdded, page, annot, i32{0});
}

namespace {

i32 pageGetAnnotCount(_t_PDPage* page) { return lengthOf(entryOf(requirePage(page).dict, "Annots"_name)); }

CosObj pageGetAnnot(_t_PDPage* page, i32 index) {
  const CosObj annot = elementOf(entryOf(requirePage(page).dict, "Annots"_name), index);
  return isDict(annot) ? annot : CosObj{};
}

i32 pageGetAnnotIndex(_t_PDPage* page, CosObj annot) {
  const CosObj annots = entryOf(requirePage(page).dict, "Annots"_name);
  return isNull(annot) ? -1 : cos::indexIn(annots, annot);
}

CosObj pageCreateAnnot(_t_PDPage* page, i32 after, Atom subtype, const _t_QSFixedRect* rect) {
  const CosObj dict = requirePage(page).dict;
  _t_CosDoc* cos = hostCos_ObjGetDoc(dict);
  const CosObj annot = hostCos_NewDict(cos, 1, 8);
  hostCos_DictPut(annot, "Type"_name, hostCos_NewName(cos, 0, "Annot"_name));
  hostCos_DictPut(annot, "Subtype"_name, hostCos_NewName(cos, 0, subtype));
  hostCos_DictPut(annot, "Rect"_name, newRect(cos, *rect));
  hostCos_DictPut(annot, "P"_name, dict);
  addAnnot(page, after, annot);
  return annot;
}

void pageRemoveAnnot(_t_PDPage* page, i32 index) {
  const HeldOpen open(requirePage(page).doc);
  SharedAnnotations& shared = requireDocument(page->doc).sharedAnnotations;
  const CosObj dict = page->dict;
  const auto list = [&] { return entryOf(dict, "Annots"_name); };
  if (index < 0 || index >= lengthOf(list())) throw HostError{kErrBadParameter, "annotation index"};
  const CosObj annot = elementOf(list(), index);
  const bool isWidget = nameOf(entryOf(annot, "Subtype"_name)) == "Widget"_name;
  const bool leavesForm = isWidget && !shared.isOnOthers(dict, annot);
  notify(kNotifyAnnotWillRemove, page, index);

  // Nobody objected. Those who hear of the field let go of it, and their errors wait until it is gone.
  FirstError errors;
  if (leavesForm) errors.during([&] { widgetWillBeRemoved(page->doc, annot); });
  const auto remove = [&] {
    // Whoever was told may have changed the list.
    const CosObj annots = list();
    const i32 now = elementOf(annots, index) == annot ? index : cos::indexIn(annots, annot);
    if (now >= 0) {
      shared.leavePage(annot);
      requireDocument(page->doc).annotationPages.remove(shared.ownList(dict, "Annots"_name), now);
    }
    if (leavesForm) removeFromForm(page->doc, annot);
  };
  changeAndTell(remove, [&](i32 error) { notify(kNotifyAnnotDidRemove, page, index, error); });
  errors.raise();
}

CosObj sameObject(CosObj object) { return object; }
HostBool annotEqual(CosObj a, CosObj b) { return a == b; }

Atom annotGetSubtype(CosObj annot) { return nameOf(entryOf(annot, "Subtype"_name)); }
HostBool annotIsValid(CosObj annot) { return isDict(annot) && annotGetSubtype(annot) != kNoAtom; }
u32 annotGetFlags(CosObj annot) { return static_cast<u32>(integerOf(entryOf(annot, "F"_name)).value_or(0)); }
void annotGetRect(CosObj annot, _t_QSFixedRect* out) {
  *out = rectOf(entryOf(annot, "Rect"_name)).value_or(_t_QSFixedRect{});
}

// Replies are read in the window of the comment that they answer.
bool isReply(CosObj annot) {
  const Atom relation = nameOf(entryOf(annot, "RT"_name));
  return !isNull(entryOf(annot, "IRT"_name)) && (relation == kNoAtom || relation == "R"_name);
}

HostBool annotIsShown(CosObj annot) {
  constexpr u32 kHidden = 0x2, kNoView = 0x20;
  return !(annotGetFlags(annot) & (kHidden | kNoView)) && annotGetSubtype(annot) != "Popup"_name &&
         !isReply(annot) && isOnShownLayer(entryOf(annot, "OC"_name));
}

void annotAnnounceWillChange(CosObj annot, Atom key) { notify(kNotifyAnnotWillChange, annot, key); }
void annotAnnounceDidChange(CosObj annot, Atom key, i32 error) {
  if (!isNull(annot)) notify(kNotifyAnnotDidChange, annot, key, error);
}

void annotSetRect(CosObj annot, const _t_QSFixedRect* rect) {
  if (!isDict(annot)) throw HostError{kErrBadAnnotation, "annotation"};
  annotAnnounceWillChange(annot, "Rect"_name);
  changeAndTell([&] { hostCos_DictPut(annot, "Rect"_name, newRect(hostCos_ObjGetDoc(annot), *rect)); },
                [&](i32 error) { annotAnnounceDidChange(annot, "Rect"_name, error); });
}

i32 annotGetTextProperty(CosObj annot, char* buffer, i32 maxBytes) {
  const std::string author = bytesOf(entryOf(annot, "T"_name)).value_or("");
  const i32 length = std::clamp(static_cast<i32>(author.size()), 0, std::max(maxBytes, 0));
  std::memcpy(buffer, author.data(), length);
  buffer[length] = buffer[length + 1] = 0;
  return length;
}

// The host draws annotations itself, so nobody has registered a handler.
_t_AnnotHandlerRec* getAnnotHandler(Atom) { return nullptr; }

const Provided provided{
    {hostPDModel_PageGetAnnotCount, pageGetAnnotCount},
    {hostPDModel_PageGetAnnot, pageGetAnnot},
    {hostPDModel_PageGetAnnotIndex, pageGetAnnotIndex},
    {hostPDModel_PageCreateAnnot, pageCreateAnnot},
    {hostPDModel_PageRemoveAnnot, pageRemoveAnnot},
    {hostPDModel_AnnotFromCosObj, sameObject},
    {hostPDModel_AnnotGetCosObj, sameObject},
    {hostPDModel_AnnotIsValid, annotIsValid},
    {hostPDModel_AnnotEqual, annotEqual},
    {hostPDModel_AnnotGetSubtype, annotGetSubtype},
    {hostPDModel_AnnotGetFlags, annotGetFlags},
    {hostPDModel_AnnotGetRect, annotGetRect},
    {hostPDModel_AnnotIsShown, annotIsShown},
    {hostPDModel_AnnotSetRect, annotSetRect},
    {hostPDModel_AnnotGetTextProperty, annotGetTextProperty},
    {hostPDModel_AnnotAnnounceWillChange, annotAnnounceWillChange},
    {hostPDModel_AnnotAnnounceDidChange, annotAnnounceDidChange},
    {hostPDModel_GetAnnotHandler, getAnnotHandler},
};

}  // namespace
}  // namespace host
