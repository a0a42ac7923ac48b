/*
 * Turns a FreeText comment into a form XObject that can serve as its appearance. The text box is
 * drawn first; if the comment's CA is below one, that drawing becomes the content of a second form
 * which paints it through a graphics state. The exported entry brings fonts made for the comment's
 * document and then takes the same path.
 */
#include "host/forms/free_text.h"

#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/content.h"
#include "host/forms/widget_drawing.h"

namespace host {
namespace {

constexpr QSFixed kOpaque = 0x10000;

CosObj withOpacity(QSFixed opacity, CosObj drawing) {
  _t_CosDoc* const document = hostCos_ObjGetDoc(drawing);
  const auto dictWith = [&](Atom key, CosObj value) {
    const CosObj dict = hostCos_NewDict(document, 0, 2);
    hostCos_DictPut(dict, key, value);
    return dict;
  };
  // CA fades strokes and ca the rest, so border and text pale alike only with both.
  const CosObj state = dictWith("CA"_name, hostCos_NewFixed(document, 0, opacity));
  hostCos_DictPut(state, "ca"_name, hostCos_NewFixed(document, 0, opacity));
  const CosObj resources = dictWith("ExtGState"_name, dictWith("Pale"_name, state));
  hostCos_DictPut(resources, "XObject"_name, dictWith("Text"_name, drawing));
  const Box box(rectOf(entryOf(drawing, "BBox"_name)).value_or(_t_QSFixedRect{}));
  return newFormXObject(document, "/Pale gs\n/Text Do", box, resources);
}

CosObj freeTextDraw(CosObj comment, CosObj borderColour) {
  DrawnFonts fonts(hostCos_ObjGetDoc(comment));
  return drawFreeText(fonts, comment, borderColour);
}

const Provided provided{{hostQuenForm_FreeTextDraw, freeTextDraw}};

}  // namespace

CosObj drawFreeText(DrawnFonts& fonts, CosObj comment, CosObj borderColour) {
  const auto rect = rectOf(entryOf(comment, "Rect"_name));
  if (!rect) return {};
  const OnlyNewObjects scope(requireDocument(hostPDModel_DocFromCosDoc(fonts.document())));
  const DrawnWidget drawn = drawTextBox(fonts, comment, *rect, borderColour);
  if (drawn.obstacle) throw HostError{kErrFailed, drawn.obstacle};
  // A missing CA counts as opaque. 0x8000, one half, gets the wrapper; 0x10000 returns the drawing
  // itself.
  const QSFixed opacity = fixedOf(entryOf(comment, "CA"_name)).value_or(kOpaque);
  return opacity < kOpaque ? withOpacity(opacity, drawn.form) : drawn.form;
}

}  // namespace host
