// Text layout for content streams: plain and rich Latin text in the fonts that every viewer has.
#include <algorithm>
#include <cmath>
#include <new>
#include <set>
#include <vector>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/api/support.h"
#include "host/api/textservices.h"
#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/documents/objects.h"
#include "host/forms/standard_widths.h"
#include "host/forms/text_layout.h"
#include "host/forms/texts.h"

struct _t_LayoutContext {
  std::set<std::string> fonts, committed;  // short names
  _t_QSFixedRect extent;                   // of the last flow
};

// The spans one after the other, in one style.
struct _t_RichText {
  std::string text;
  QTSTextAttributesRec attributes;
  std::string fontName;
};

namespace host {
namespace {

constexpr char kDefaultFont[] = "Helv";

QSFixed toFixed(double value) { return saturated(std::llround(value * 65536)); }

std::string layoutBytes(const _t_QSTextRec* text) { return encoded(text, kPdfDocEncoding); }

std::string fontNameOf(const QTSTextAttributesRec* attributes) {
  const std::string name = attributes && attributes->fontName ? encoded(attributes->fontName, nullptr) : "";
  const std::string_view shortName = standardFontShortName(name);
  return std::string(shortName.empty() ? kDefaultFont : shortName);
}

struct Flowed {
  _t_QSTextRec* operators = nullptr;
  bool isWhole = false;
};

Flowed flow(_t_LayoutContext& context, const std::string& text, const std::string& fontName,
            const QTSTextAttributesRec& attributes, const _t_QSFixedRect& area) {
  if (attributes.fontSize <= 0) throw HostError{kErrBadParameter, "font size"};
  const Box box(area);
  const TextFont font = standardTextFont(fontName);
  TextStyle style{toDouble(attributes.fontSize), attributes.colour, attributes.alignment};
  if (style.alignment < 0 || style.alignment > 2) style.alignment = 0;
  const std::vector<std::string> lines = breakLines(text, font, style.size, box.width());

  // The caller's graphics state is the default one again afterwards.
  ContentWriter out;
  out.op("q");
  const size_t shown = showLines(out, lines, font, style, box);
  out.op("Q");

  double width = 0;
  for (size_t i = 0; i < shown; ++i) width = std::max(width, font.widthOf(lines[i], style.size));
  const double left = box.left + (box.width() - width) * style.alignment / 2;
  context.extent = {toFixed(left), toFixed(box.top), toFixed(left + width),
                    toFixed(box.top - double(shown) * kLineHeight * style.size)};
  context.fonts.insert(fontName);
  return {hostQSExtra_TextFromEncoded(out.content().c_str(), kPdfDocEncoding), shown == lines.size()};
}

// --- contexts and plain text

_t_LayoutContext* layoutContextCreate(_t_CosDoc* document, u16) {
  return document ? new _t_LayoutContext : nullptr;
}

void layoutContextDestroy(_t_LayoutContext* context) { delete context; }

_t_QSTextRec* flowText(_t_LayoutContext* context, _t_QSTextRec* text, const QTSTextAttributesRec* attributes,
                       const _t_QSFixedRect* box, u16) {
  return flow(*context, layoutBytes(text), fontNameOf(attributes), *attributes, *box).operators;
}

void getTextExtent(_t_LayoutContext* context, _t_QSFixedRect* out, u16) { *out = context->extent; }

ComplexTextResource* commitLayout(_t_LayoutContext* context) {
  ComplexTextResource* first = nullptr;
  for (const std::string& name : context->fonts) {
    if (!context->committed.insert(name).second) continue;
    void* block = hostQuenSupport_Malloc(sizeof(ComplexTextResource));
    if (!block) throw std::bad_alloc();
    auto* resource = new (block) ComplexTextResource;
    resource->type = hostCore_AtomFromString("Font");
    resource->name = hostCore_AtomFromString(name.c_str());
    resource->next = first;
    first = resource;
  }
  return first;
}

struct Measure {
  double width = 0, height = 0;  // at size 1
};

Measure measure(const std::string& text, const TextFont& font) {
  const std::vector<std::string> lines = breakLines(text, font, 1, 0);
  Measure result{0, double(lines.size()) * kLineHeight};
  for (const std::string& line : lines) result.width = std::max(result.width, font.widthOf(line, 1));
  return result;
}

void measureText(_t_LayoutContext*, _t_QSTextRec* text, const QTSTextAttributesRec* attributes,
                 QSFixed* width, QSFixed* height) {
  const Measure unit = measure(layoutBytes(text), standardTextFont(fontNameOf(attributes)));
  const double size = toDouble(attributes->fontSize);
  *width = toFixed(unit.width * size);
  *height = toFixed(unit.height * size);
}

QSFixed autosizeText(_t_LayoutContext*, _t_QSTextRec* text, QTSTextAttributesRec* attributes, QSFixed* width,
                     QSFixed* height, u16, QSFixed smallest, QSFixed largest) {
  const Measure unit = measure(layoutBytes(text), standardTextFont(fontNameOf(attributes)));
  double size = toDouble(*height) / unit.height;
  if (unit.width > 0) size = std::min(size, toDouble(*width) / unit.width);
  QSFixed fixed = QSFixed(size * 65536);
  if (largest) fixed = std::min(fixed, largest);
  if (smallest) fixed = std::max(fixed, smallest);
  return fixed;
}

// --- rich text

_t_RichText* richTextCreate(_t_LayoutContext*, _t_QSCabinet* cabinet,
                            const QTSTextAttributesRec* attributes) {
  if (!cabinet || !attributes) return nullptr;
  auto text = std::make_unique<_t_RichText>();
  text->attributes = *attributes;
  text->attributes.fontName = nullptr;
  text->fontName = fontNameOf(attributes);
  hostQSExtra_CabEnum(
      cabinet,
      [](_t_QSCabinet* spans, const char* key, i16 type, void* data) -> HostBool {
        std::string& all = static_cast<_t_RichText*>(data)->text;
        if (type == kCabText) {
          all += layoutBytes(hostQSExtra_CabGetText(spans, key));
        } else if (type == kCabCabinet) {
          // A span's own cabinet holds its characters under "text".
          _t_QSCabinet* span = hostQSExtra_CabGetCab(spans, key);
          all += layoutBytes(hostQSExtra_CabGetText(span, "text"));
        }
        return 1;
      },
      text.get());
  return text.release();
}

void richTextDestroy(_t_RichText* text) { delete text; }

_t_QSTextRec* flowPreparedRichText(_t_LayoutContext* context, _t_RichText* text, const _t_QSFixedRect* box,
                                   u16, u16* overflow, u16*) {
  const Flowed flowed = flow(*context, text->text, text->fontName, text->attributes, *box);
  if (overflow) *overflow = !flowed.isWhole;
  return flowed.operators;
}

// --- noted only

void setTextAttributes(_t_LayoutContext*, const QTSTextAttributesRec*, u16) { note("text attributes set"); }

_t_QSTextRec* emitText(_t_LayoutContext*, const _t_QSFixedRect*, u16) {
  note("measured text emitted");
  return hostQSExtra_TextNew();
}

_t_QSTextRec* flowRichText(_t_LayoutContext*, _t_QSCabinet*, const QTSTextAttributesRec*,
                           const _t_QSFixedRect*, u16) {
  note("rich text flowed");
  return hostQSExtra_TextNew();
}

_t_QSTextRec* flowRichTextString(_t_LayoutContext*, _t_QSTextRec*, const QTSTextAttributesRec*,
                                 const _t_QSFixedRect*, u16) {
  note("rich text string flowed");
  return hostQSExtra_TextNew();
}

_t_QSTextRec* drawBarcode(_t_LayoutContext*, const QTSBarcodeAttributesRec*, const QTSTextAttributesRec*,
                          const _t_QSFixedRect*) {
  note("barcode drawn");
  return hostQSExtra_TextNew();
}

void primeFudge(_t_LayoutContext*, Atom, i32) { note("layout state primed"); }

const Provided provided{
    {hostQuenTextServices_LayoutContextCreate, layoutContextCreate},
    {hostQuenTextServices_LayoutContextDestroy, layoutContextDestroy},
    {hostQuenTextServices_FlowText, flowText},
    {hostQuenTextServices_GetTextExtent, getTextExtent},
    {hostQuenTextServices_CommitLayout, commitLayout},
    {hostQuenTextServices_MeasureText, measureText},
    {hostQuenTextServices_AutosizeText, autosizeText},
    {hostQuenTextServices_SetTextAttributes, setTextAttributes},
    {hostQuenTextServices_EmitText, emitText},
    {hostQuenTextServices_FlowRichText, flowRichText},
    {hostQuenTextServices_FlowRichTextString, flowRichTextString},
    {hostQuenTextServices_RichTextCreate, richTextCreate},
    {hostQuenTextServices_RichTextDestroy, richTextDestroy},
    {hostQuenTextServices_FlowPreparedRichText, flowPreparedRichText},
    {hostQuenTextServices_DrawBarcode, drawBarcode},
    {hostQuenTextServices_PrimeFudge, primeFudge},
};

}  // namespace
}  // namespace host
