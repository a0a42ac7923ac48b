// What plug-ins have drawn for their own appearances: borders, and text in a box.
#include <algorithm>

#include "host/api/extra.h"
#include "host/api/forms.h"
#include "host/core/provide.h"
#include "host/forms/border.h"
#include "host/forms/form_font.h"
#include "host/forms/text_layout.h"

namespace host {
namespace {

void widgetGetBorder(CosObj widget, _QFPDWidgetBorderRec* out) { *out = borderOf(widget); }

CosObj createTextXObject(_t_CosDoc* document, const _t_QSFixedRect* rect, u16, u16,
                         _QFPDWidgetBorderRec* border, QFTextAttributesRec* attributes, _t_QSTextRec* text,
                         QSFixed, QSFixed largest) {
  const Box onPage(*rect), box(0, 0, onPage.width(), onPage.height());
  const std::u16string shown = hostQSExtra_TextGetUnicode(text);
  DrawnFonts fonts(document);
  const FormFont font = newFont(fonts, "Helvetica", shown);
  const std::string bytes = font.encode(shown);
  Box inner = box.inset(border ? toDouble(border->width) : 0);
  FittedText fitted{attributes->fontSize, {}};
  if (fitted.size > 0) {
    fitted.lines = breakLines(bytes, font.text, fitted.size, inner.width());
  } else {
    fitted = fitText(bytes, font.text, inner, toDouble(largest));
    inner.top -= (inner.height() - double(fitted.lines.size()) * fitted.size * font.text.lineHeight) / 2;
  }
  ContentWriter out;
  out.op("q");
  showLines(out, fitted.lines, font.text,
            {fitted.size, attributes->colour, attributes->alignment <= 2 ? attributes->alignment : 0}, inner);
  out.op("Q");
  return newFormXObject(document, out.content(), box, font.resources);
}

struct StreamBuilder {
  _t_CosDoc* document;
  Box box;
  ContentWriter out;
};

void* streamBuilderCreate(const _t_QSFixedRect* box, u16, _t_CosDoc* document) {
  return new StreamBuilder{document, Box(*box), {}};
}

void streamDrawBorder(void* builder, _QFPDWidgetBorderRec* border, _t_PDColorValueRec* background,
                      _t_PDColorValueRec* borderColour, u16) {
  auto& target = *static_cast<StreamBuilder*>(builder);
  drawBorder(target.out, target.box, *border, *background, *borderColour);
}

CosObj streamBuilderGetStream(void* builder) {
  const auto& source = *static_cast<StreamBuilder*>(builder);
  if (source.out.content().empty()) return {};
  return newFormXObject(source.document, source.out.content(), source.box, {});
}

void streamBuilderDestroy(void* builder) { delete static_cast<StreamBuilder*>(builder); }

const Provided provided{
    {hostQuenForm_WidgetGetBorder, widgetGetBorder},
    {hostQuenForm_CreateTextXObject, createTextXObject},
    {hostQuenForm_StreamBuilderCreate, streamBuilderCreate},
    {hostQuenForm_StreamDrawBorder, streamDrawBorder},
    {hostQuenForm_StreamBuilderGetStream, streamBuilderGetStream},
    {hostQuenForm_StreamBuilderDestroy, streamBuilderDestroy},
};

}  // namespace
}  // namespace host
