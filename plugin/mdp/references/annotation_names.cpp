#include "plugin/mdp/references/annotation_names.h"

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/mdp/digest/annotation_order.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/modanalysis/objects/names.h"

static HostBool EnsureUniqueAnnotsIDsProc(CosObj, CosObj page, void*) {
  EnsureUniqueAnnotsIDs(page);
  return 1;
}

void EnsureUniqueAnnotsIDs(_t_PDDoc* document) {
  for (i32 i = 0, pages = hostPDModel_DocGetNumPages(document); i < pages; ++i)
    EnsureUniqueAnnotsIDs(CSmartPDPage(hostPDModel_DocAcquirePage(document, i)));
  for (const Atom name : {Atom{Templates_K}, Atom{Pages_K}}) {
    const CosObj tree = hostPDModel_DocGetNameTree(document, name);
    if (hostPDModel_NameTreeIsValid(tree)) hostPDModel_NameTreeEnum(tree, EnsureUniqueAnnotsIDsProc, nullptr);
  }
}

void EnsureUniqueAnnotsIDs(_t_PDPage* page) { EnsureUniqueAnnotsIDs(hostPDModel_PageGetCosObj(page)); }

void EnsureUniqueAnnotsIDs(CosObj page) {
  for (const CCosDict annotation : annotationsOf(arrayOf(page, Annots_K))) EnsureUniqueAnnotsID(annotation);
}

void EnsureUniqueAnnotsID(CCosDict annotation) {
  if (IsValidFieldAnnot(annotation) || !modanalysis::GetNM(annotation).isEmpty()) return;
  if (isName(annotation.get(Subtype_K), Popup_K) && annotation.known(Parent_K)) return;
  _t_QSUniqueId id;
  if (!hostQuenSupport_NewUniqueId(&id)) return;
  char name[37];
  hostQuenSupport_UniqueIdToString(&id, name);
  hostPDModel_AnnotAnnounceWillChange(annotation, NM_K);
  annotation.put(NM_K, CCosDoc(annotation).newString(name));
  hostPDModel_AnnotAnnounceDidChange(annotation, NM_K, 0);
}
