// Appearances of signature fields, as signature handlers have them made. Errors of the host pass through.
#include <cstdlib>

#include "plugin/appearance/list_appearance.h"
#include "plugin/core/exported_tables.h"
#include "plugin/foundation/geometry.h"

namespace {

// Lines of text from the top of the rectangle down, in the style of the field's own text.
CosObj VRAPCreateCompositeTextXObjImpl(_t_CosDoc* document, const _t_VRAPTextEntryRec* lines,
                                       const _t_QSFixedRect* rect, CosObj field, CosObj widget) {
  TextAppearance_t style;
  hostQuenForm_FieldGetTextAppearance(hostQuenForm_FieldFromCosObj(field), &style);
  _QFPDWidgetBorderRec border;
  hostQuenForm_WidgetGetBorder(widget, &border);
  border.second = 0;

  const QSFixed height = saturate<QSFixed>(std::abs(i64{rect->top} - rect->bottom));
  CVeraneListAppearance appearance;
  _t_VRAPXObjEntryRec entry;
  entry.rect = *rect;
  for (const _t_VRAPTextEntryRec* line = lines; line; line = line->next) {
    entry.text = line->text;
    entry.rect.bottom = entry.rect.top - hostQuenSupport_FixedMul(line->share, height);
    appearance.AddTextObj(entry, style, &border, document);
    entry.rect.top = entry.rect.bottom;
  }
  return appearance.ComboStream(document, *rect);
}

const Selectors selectors{{hostVerane_VRAPCreateCompositeTextXObj, VRAPCreateCompositeTextXObjImpl}};

}  // namespace
