#include "plugin/model/document/annotation_appearances.h"

#include <algorithm>

#include "host/api/forms.h"
#include "host/api/view.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/document_flags.h"
#include "plugin/model/document/document.h"

namespace {

bool isMarkup(Atom subtype) {
  const Atom kinds[] = {Text_K,     Line_K,      FreeText_K,  Square_K, Circle_K,         Highlight_K,
                        Squiggly_K, Underline_K, StrikeOut_K, Ink_K,    FileAttachment_K, Sound_K};
  return std::ranges::find(kinds, subtype) != std::end(kinds);
}

// The old appearance stays when nobody can draw another one.
void redrawMarkup(CVeraneDocument* document, _t_QVPageView* view, CCosDict annotation, Atom subtype) {
  _t_AnnotHandlerRec* const handler = hostQuenView_GetAnnotHandlerByName(subtype);
  if (!handler || !handler->newAppearance || !annotation.known(AP_K)) return;
  const CosObj before = annotation.get(AP_K);
  CosObj old = before;
  annotation.remove(AP_K);
  u32 flags = hostPDModel_AnnotGetFlags(annotation);
  guard([&] { handler->newAppearance(handler, annotation, &flags, view, &old); },
        [&](const HostError& error) {
          annotation.put(AP_K, before);
          throw error;
        });
  if (!annotation.known(AP_K)) annotation.put(AP_K, before);
  if (document) document->GetRedrawnAppearances().note(*document, annotation, before);
}

void redrawField(CVeraneDocument* document, CosObj widget) {
  CPDField* const field = hostQuenForm_FieldFromCosObj(widget);
  if (!field || !document) return;
  RedrawnAppearances& redrawn = document->GetRedrawnAppearances();
  if (redrawn.IsFieldAPRegenerated(field)) return;
  redrawn.redraw(*document, field);
  redrawn.AddFieldAPRegenerated(field);
}

}  // namespace

void ForceAnnotsAPregeneration(_t_QVPageView* view, bool markup, bool widgets) {
  _t_PDDoc* const document = hostQuenView_DocGetPDDoc(hostQuenView_PageViewGetQVDoc(view));
  if (!document) return;
  const CKeepPDDocFlags flags(document, kDocNeedsSave | kDocSaveAsOnly);
  CVeraneDocument* const context = gpMain->GetDoc(document);
  _t_PDPage* const page = hostQuenView_PageViewGetPage(view);
  for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i) {
    const CosObj annotation = hostPDModel_PageGetAnnot(page, i);
    if (!hostPDModel_AnnotIsValid(annotation)) continue;
    const Atom subtype = hostPDModel_AnnotGetSubtype(annotation);
    if (markup && isMarkup(subtype)) redrawMarkup(context, view, annotation, subtype);
    if (widgets && subtype == Widget_K) redrawField(context, annotation);
  }
}
