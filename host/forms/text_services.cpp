// Text layout for content streams: plain and rich text in one style, in the fonts that every viewer has, or
// in a drawn one where those lack letters.
#include <algorithm>
#include <cmath>
#include <map>
#include <new>
#include <vector>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/api/support.h"
#include "host/api/textservices.h"
#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/documents/objects.h"
#include "host/forms/claimed_standards.h"
#include "host/forms/drawn_font.h"
#include "host/forms/form_font.h"
#include "host/forms/markup_words.h"
#include "host/forms/standard_widths.h"
#include "host/forms/text_layout.h"
#include "host/forms/texts.h"
#include "host/values/encodings.h"

// Words in one style; of a rich text its spans one after the other.
struct _t_RichText {
  std::u16string text;
  std::string fontName;  // the short one of a standard font
  host::TextStyle style;
};

struct _t_LayoutContext {
  _t_CosDoc* document = nullptr;
  std::map<std::string, CosObj> fonts;  // named since the last commit; the standard ones have no object
  _t_QSFixedRect extent;                // of the last flow
  _t_RichText pending;                  // the text measured last, in the style given last
};

namespace host {
namespace {

constexpr char kDefaultFont[] = "Helv";

QSFixed toFixed(double value) { return saturated(std::llround(value * 65536)); }

std::u16string unitsOf(const _t_QSTextRec* text) { return text ? hostQSExtra_TextGetUnicode(text) : u""; }

_t_RichText styled(std::u16string text, const QTSTextAttributesRec* attributes) {
  if (!attributes) return {std::move(text), kDefaultFont, {}};
  const std::string name = attributes->fontName ? encoded(attributes->fontName, nullptr) : "";
  const std::string_view shortName = standardFontShortName(name);
  const int alignment = attributes->alignment < 0 || attributes->alignment > 2 ? 0 : attributes->alignment;
  return {std::move(text),
          std::string(shortName.empty() ? kDefaultFont : shortName),
          {toDouble(attributes->fontSize), attributes->colour, alignment}};
}

// --- fonts

struct TextInFont {
  std::string codes;
  TextFont font;
  CosObj drawn;  // the null object for a standard font
};

TextInFont inFont(const _t_RichText& text, _t_CosDoc* document, bool mustBeEmbedded) {
  const std::string codes = encodeLetters(text.text, Encoding::PdfDoc);
  const std::u16string shown = decode(codes, Encoding::PdfDoc);
  std::optional<DrawnFont> drawn;
  if (shown != text.text || mustBeEmbedded)
    drawn = DrawnFonts(document).draw(text.text, shown, standardFontName(text.fontName),
                                      mustBeEmbedded ? DrawWhen::kHasAsManyToo : DrawWhen::kAddsLetters);
  if (!drawn) return {codes, standardTextFont(text.fontName), {}};
  // By its object number no other text of the document has this name for its font.
  drawn->text.resource = "Drawn" + std::to_string(hostCoreTool_CosObjGetID(drawn->dict));
  return {drawn->encode(text.text), drawn->text, drawn->dict};
}

bool needsEmbeddedFonts(const _t_LayoutContext& context) {
  return claimedStandardsOf(context.document).needEmbeddedFonts();
}

ComplexTextResource* commitLayout(_t_LayoutContext* context) {
  ComplexTextResource* first = nullptr;
  for (const auto& [name, font] : context->fonts) {
    void* block = hostQuenSupport_Malloc(sizeof(ComplexTextResource));
    if (!block) throw std::bad_alloc();
    first = new (block) ComplexTextResource{hostCore_AtomFromString("Font"),
                                            hostCore_AtomFromString(name.c_str()), kNoAtom, font, first};
  }
  context->fonts.clear();
  return first;
}

// --- flowing

struct Flowed {
  _t_QSTextRec* operators = nullptr;
  bool isWhole = false;
};

Flowed flow(_t_LayoutContext& context, const _t_RichText& text, const _t_QSFixedRect& area) {
  const TextStyle& style = text.style;
  if (style.size <= 0) throw HostError{kErrBadParameter, "font size"};
  const Box box(area);
  const auto [codes, font, drawn] = inFont(text, context.document, needsEmbeddedFonts(context));
  const std::vector<std::string> lines = breakLines(codes, font, style.size, box.width());

  // The caller's graphics state is the default one again afterwards.
  ContentWriter out;
  out.op("q");
  const size_t shown = showLines(out, lines, font, style, box);
  out.op("Q");

  double width = 0;
  for (size_t i = 0; i < shown; ++i) width = std::max(width, font.widthOf(lines[i], style.size));
  const double left = box.left + (box.width() - width) * style.alignment / 2;
  context.extent = {toFixed(left), toFixed(box.top), toFixed(left + width),
                    toFixed(box.top - double(shown) * font.lineHeight * style.size)};
  context.fonts[font.resource] = drawn;
  return {hostQSExtra_TextFromEncoded(out.content().c_str(), kPdfDocEncoding), shown == lines.size()};
}

_t_LayoutContext* layoutContextCreate(_t_CosDoc* document, u16) {
  return document ? new _t_LayoutContext{document, {}, {}, {}} : nullptr;
}

void layoutContextDestroy(_t_LayoutContext* context) { delete context; }

_t_QSTextRec* flowText(_t_LayoutContext* context, _t_QSTextRec* text, const QTSTextAttributesRec* attributes,
                       const _t_QSFixedRect* box, u16) {
  return flow(*context, styled(unitsOf(text), attributes), *box).operators;
}

void getTextExtent(_t_LayoutContext* context, _t_QSFixedRect* out, u16) { *out = context->extent; }

// --- measuring

struct Measure {
  double width = 0, height = 0;  // at size 1
};

struct CloseDocument {
  void operator()(_t_CosDoc* document) const { hostCos_DocClose(document); }
};

Measure measure(const _t_LayoutContext& context, const _t_RichText& text) {
  // A font that is drawn only to be measured must not stay in the caller's document.
  const std::unique_ptr<_t_CosDoc, CloseDocument> scratch(hostCos_DocCreate(0));
  const TextInFont measured = inFont(text, scratch.get(), needsEmbeddedFonts(context));
  const std::vector<std::string> lines = breakLines(measured.codes, measured.font, 1, 0);
  Measure result{0, double(lines.size()) * measured.font.lineHeight};
  for (const std::string& line : lines) result.width = std::max(result.width, measured.font.widthOf(line, 1));
  return result;
}

void measureText(_t_LayoutContext* context, _t_QSTextRec* text, const QTSTextAttributesRec* attributes,
                 QSFixed* width, QSFixed* height) {
  context->pending = styled(unitsOf(text), attributes);
  const Measure unit = measure(*context, context->pending);
  *width = toFixed(unit.width * context->pending.style.size);
  *height = toFixed(unit.height * context->pending.style.size);
}

QSFixed autosizeText(_t_LayoutContext* context, _t_QSTextRec* text, QTSTextAttributesRec* attributes,
                     QSFixed* width, QSFixed* height, u16, QSFixed smallest, QSFixed largest) {
  const Measure unit = measure(*context, styled(unitsOf(text), attributes));
  double size = toDouble(*height) / unit.height;
  if (unit.width > 0) size = std::min(size, toDouble(*width) / unit.width);
  QSFixed fixed = saturated(i64(size * 65536));
  if (largest) fixed = std::min(fixed, largest);
  if (smallest) fixed = std::max(fixed, smallest);
  return fixed;
}

void setTextAttributes(_t_LayoutContext* context, const QTSTextAttributesRec* attributes, u16) {
  context->pending = styled(context->pending.text, attributes);
}

_t_QSTextRec* emitText(_t_LayoutContext* context, const _t_QSFixedRect* box, u16) {
  if (!context->pending.text.empty()) return flow(*context, context->pending, *box).operators;
  context->extent = {};
  return hostQSExtra_TextNew();
}

// --- rich text

std::u16string wordsOfSpans(_t_QSCabinet* cabinet) {
  std::u16string words;
  hostQSExtra_CabEnum(
      cabinet,
      [](_t_QSCabinet* spans, const char* key, i16 type, void* data) -> HostBool {
        std::u16string& all = *static_cast<std::u16string*>(data);
        if (type == kCabText) all += unitsOf(hostQSExtra_CabGetText(spans, key));
        // A span's own cabinet holds its characters under "text".
        if (type == kCabCabinet)
          all += unitsOf(hostQSExtra_CabGetText(hostQSExtra_CabGetCab(spans, key), "text"));
        return 1;
      },
      &words);
  return words;
}

_t_RichText* richTextCreate(_t_LayoutContext*, _t_QSCabinet* spans, const QTSTextAttributesRec* attributes) {
  return spans && attributes ? new _t_RichText(styled(wordsOfSpans(spans), attributes)) : nullptr;
}

void richTextDestroy(_t_RichText* text) { delete text; }

_t_QSTextRec* flowPreparedRichText(_t_LayoutContext* context, _t_RichText* text, const _t_QSFixedRect* box,
                                   u16, u16* overflow, u16*) {
  const Flowed flowed = flow(*context, *text, *box);
  if (overflow) *overflow = !flowed.isWhole;
  return flowed.operators;
}

_t_QSTextRec* flowRichText(_t_LayoutContext* context, _t_QSCabinet* spans,
                           const QTSTextAttributesRec* attributes, const _t_QSFixedRect* box, u16) {
  return flow(*context, styled(wordsOfSpans(spans), attributes), *box).operators;
}

_t_QSTextRec* flowRichTextString(_t_LayoutContext* context, _t_QSTextRec* markup,
                                 const QTSTextAttributesRec* attributes, const _t_QSFixedRect* box, u16) {
  return flow(*context, styled(wordsOfMarkup(unitsOf(markup)), attributes), *box).operators;
}

// --- noted only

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
