#include "host/forms/appearance.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/provide.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/fields.h"
#include "host/forms/form_font.h"
#include "host/forms/text_layout.h"
#include "host/forms/texts.h"

namespace host {
namespace {

enum BorderStyle : i32 { kSolid, kDashed, kBeveled, kInset, kUnderlined };
constexpr u8 kNoColour = 127;

enum FieldFlag : u32 {
  kMultiline = 1 << 12,
  kPassword = 1 << 13,
  kPushButton = 1 << 16,
  kCombo = 1 << 17,
  kComb = 1 << 24,
};

CosObj formDict(const CPDField& field) {
  return entryOf(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(field.document)), "QuenForm"_name);
}

// From the widget, its field or the form.
CosObj defaultEntry(const CPDField& field, CosObj widget, Atom key) {
  if (const CosObj own = entryOf(widget, key); !isNull(own)) return own;
  const CosObj value = inheritedEntry(field, key);
  return isNull(value) ? entryOf(formDict(field), key) : value;
}

// --- default appearance strings

QSFixed fixedOfToken(const PDStmToken& token) {
  return token.type == kTokenReal ? token.value : saturated(i64{token.value} * 65536);
}

_t_PDColorValueRec colourOf(const std::vector<QSFixed>& operands, size_t count) {
  _t_PDColorValueRec colour;
  if (operands.size() < count) return colour;
  colour.space = count == 1 ? 0 : count == 3 ? 1 : 2;
  std::copy(operands.end() - i64(count), operands.end(), colour.value);
  return colour;
}

// Enters what the operators say; everything else stays.
void readDefaultAppearance(const std::string& operators, TextAppearance_t& out) {
  _t_QSStmRec* stream = hostQuenSupport_MemReadStreamOpen(operators.data(), u32(operators.size()));
  std::vector<QSFixed> operands;
  Atom name = kNoAtom;
  PDStmToken token;
  while (hostPDModel_StmReadToken(stream, 1, 0, 0, &token), token.type != kTokenEnd) {
    const std::string_view word = token.type == kTokenWord ? token.text : "";
    if (token.type == kTokenInteger || token.type == kTokenReal) {
      operands.push_back(fixedOfToken(token));
      continue;
    }
    if (word.starts_with('/')) {
      name = hostCore_AtomFromString(token.text + 1);
      continue;
    }
    const auto set = [&](QSFixed& value) {
      if (!operands.empty()) value = operands.back();
    };
    if (word == "Tf") {
      if (name != kNoAtom) out.font = name;
      set(out.fontSize);
    }
    if (word == "g") out.fill = colourOf(operands, 1);
    if (word == "rg") out.fill = colourOf(operands, 3);
    if (word == "k") out.fill = colourOf(operands, 4);
    if (word == "G") out.stroke = colourOf(operands, 1);
    if (word == "RG") out.stroke = colourOf(operands, 3);
    if (word == "K") out.stroke = colourOf(operands, 4);
    if (word == "Tc") set(out.charSpacing);
    if (word == "Tw") set(out.wordSpacing);
    if (word == "Tz") set(out.horizontalScale);
    if (word == "TL") set(out.leading);
    if (word == "Ts") set(out.rise);
    if (word == "Tr" && !operands.empty()) out.renderMode = operands.back() >> 16;
    if (word == "Tm" && operands.size() >= 6) {
      const QSFixed* value = &operands[operands.size() - 6];
      out.matrix = {value[0], value[1], value[2], value[3], value[4], value[5]};
    }
    operands.clear();
  }
  hostQuenSupport_StreamClose(stream);
}

void readTextAppearance(const CPDField& field, CosObj widget, TextAppearance_t& out) {
  if (const auto operators = bytesOf(defaultEntry(field, widget, "DA"_name)))
    readDefaultAppearance(*operators, out);
  if (const auto alignment = integerOf(defaultEntry(field, widget, "Q"_name)))
    out.alignment = u16(*alignment);
}

// --- fields

// The colours of a widget's /MK.
_t_PDColorValueRec characteristicColour(CosObj widget, Atom key) {
  const CosObj values = entryOf(entryOf(widget, "MK"_name), key);
  const i32 count = lengthOf(values);
  _t_PDColorValueRec colour;
  colour.space = count == 1 ? 0 : count == 3 ? 1 : count == 4 ? 2 : kNoColour;
  for (i32 i = 0; i < count && i < 4 && colour.space != kNoColour; ++i)
    colour.value[i] = fixedOf(elementOf(values, i)).value_or(0);
  return colour;
}

std::u16string valueText(CosObj value) {
  OwnedText text(hostCos_ObjGetType(value) == kCosName
                     ? hostQSExtra_TextFromEncoded(hostCore_AtomGetString(hostCos_NameValue(value)), nullptr)
                     : nullptr);
  if (const auto bytes = bytesOf(value))
    text.reset(hostQSExtra_TextFromSizedPdfString(bytes->data(), i32(bytes->size())));
  return text ? hostQSExtra_TextGetUnicode(text.get()) : u"";
}

struct Option {
  std::u16string shown;
  bool isSelected = false;
};

std::vector<Option> optionsOf(const CPDField& field) {
  const CosObj value = inheritedEntry(field, "V"_name), options = inheritedEntry(field, "Opt"_name);
  std::vector<std::u16string> selected;
  for (i32 i = 0; i < lengthOf(value); ++i) selected.push_back(valueText(elementOf(value, i)));
  if (!isArray(value) && !isNull(value)) selected.push_back(valueText(value));
  std::vector<Option> all;
  for (i32 i = 0; i < lengthOf(options); ++i) {
    const CosObj option = elementOf(options, i);
    const bool isPair = isArray(option);
    const std::u16string exported = valueText(isPair ? elementOf(option, 0) : option);
    all.push_back({isPair ? valueText(elementOf(option, 1)) : exported,
                   std::find(selected.begin(), selected.end(), exported) != selected.end()});
  }
  return all;
}

class WidgetDrawing {
 public:
  WidgetDrawing(const CPDField& field, CosObj widget, const _t_QSFixedRect& rect)
      : field_(field), widget_(widget), document_(hostCos_ObjGetDoc(widget)) {
    const Box onPage(rect);
    turns_ = (integerOf(entryOf(entryOf(widget, "MK"_name), "R"_name)).value_or(0) / 90 % 4 + 4) % 4;
    box_ =
        turns_ % 2 ? Box(0, 0, onPage.height(), onPage.width()) : Box(0, 0, onPage.width(), onPage.height());
    readTextAppearance(field, widget, appearance_);
  }

  CosObj draw(bool isChoice) {
    const _QFPDWidgetBorderRec border = borderOf(widget_);
    drawBorder(out_, box_, border, characteristicColour(widget_, "BG"_name),
               characteristicColour(widget_, "BC"_name));
    const double edge = toDouble(border.width);
    const Box clip = box_.inset(std::max(edge, 1.0));
    out_.op("/Tx BMC\nq");
    out_.rectangle(clip);
    out_.op("W n");
    if (isChoice)
      drawChoice(clip.inset(edge));
    else
      drawText(valueText(inheritedEntry(field_, "V"_name)), clip.inset(std::max(edge, 1.0)));
    out_.op("Q\nEMC");
    const CosObj stream = newFormXObject(document_, out_.content(), box_, font_.resources);
    if (turns_) hostCos_DictPut(stream, "Matrix"_name, turnedMatrix());
    return stream;
  }

 private:
  u32 flags() const { return u32(integerOf(inheritedEntry(field_, "Ff"_name)).value_or(0)); }

  TextStyle style(double size) const {
    return {size, appearance_.fill, appearance_.alignment <= 2 ? appearance_.alignment : 0};
  }

  void drawText(std::u16string shown, const Box& box) {
    const u32 flags = this->flags();
    if (flags & kPassword) std::fill(shown.begin(), shown.end(), u'*');
    font_ = formFont(document_, appearance_.font, shown);
    std::string text = font_.encode(shown);
    if (text.empty()) return;
    const double wanted = toDouble(appearance_.fontSize);
    if (flags & kMultiline) {
      const double size = wanted > 0 ? wanted : fittingSize(text, font_.text, box, 4, 12);
      showLines(out_, breakLines(text, font_.text, size, box.width()), font_.text, style(size),
                {box.left, -1e6, box.right, box.top});
      return;
    }
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
    const i32 cells = flags & kComb ? integerOf(inheritedEntry(field_, "MaxLen"_name)).value_or(0) : 0;
    double size = wanted;
    if (size <= 0) {
      const double width = font_.text.widthOf(text, 1);
      size = std::max(box.height() / font_.text.lineHeight, 2.0);
      if (cells <= 0 && width > 0) size = std::clamp(box.width() / width, 2.0, size);
    }
    if (cells > 0)
      drawComb(text, size, cells);
    else
      drawLine(text, size, box);
  }

  // One line in the middle of the box's height.
  void drawLine(const std::string& line, double size, const Box& box) {
    const double top = (box.bottom + box.top + size * font_.text.lineHeight) / 2;
    showLines(out_, {line}, font_.text, style(size), {box.left, -1e6, box.right, top});
  }

  void drawComb(const std::string& text, double size, i32 cells) {
    appearance_.alignment = 1;
    const double width = box_.width() / cells;
    for (i32 i = 0; i < cells && i < i32(text.size()); ++i)
      drawLine({text[i]}, size, {i * width, box_.bottom, (i + 1) * width, box_.top});
  }

  void drawChoice(const Box& box) {
    std::vector<Option> options = optionsOf(field_);
    if (flags() & kCombo) {
      const auto chosen =
          std::find_if(options.begin(), options.end(), [](const Option& o) { return o.isSelected; });
      drawText(chosen == options.end() ? valueText(inheritedEntry(field_, "V"_name)) : chosen->shown, box);
      return;
    }
    const double size = appearance_.fontSize > 0 ? toDouble(appearance_.fontSize) : 12;
    // Only those in sight: a font for a long list might lack room.
    const auto above = size_t(std::max(integerOf(inheritedEntry(field_, "TI"_name)).value_or(0), 0));
    options.erase(options.begin(), options.begin() + i64(std::min(above, options.size())));
    options.resize(std::min(options.size(), size_t(std::ceil(box.height() / (size * kLineHeight)))));
    std::u16string all;
    for (const Option& option : options) all += option.shown;
    font_ = formFont(document_, appearance_.font, all);
    double top = box.top;
    for (const Option& option : options) {
      const Box line(box.left, top - size * font_.text.lineHeight, box.right, top);
      if (option.isSelected) {
        out_.op("rg", 0.6, 0.75, 0.85);
        out_.rectangle(line);
        out_.op("f");
      }
      showLines(out_, {font_.encode(option.shown)}, font_.text, style(size), line);
      top = line.bottom;
    }
  }

  // Turns the drawing counterclockwise; it is fitted into the rectangle afterwards.
  CosObj turnedMatrix() const {
    constexpr i32 kTurns[4][4] = {{1, 0, 0, 1}, {0, 1, -1, 0}, {-1, 0, 0, -1}, {0, -1, 1, 0}};
    const CosObj matrix = hostCos_NewArray(document_, 0, 6);
    for (i32 i = 0; i < 6; ++i)
      hostCos_ArrayPut(matrix, i, hostCos_NewInteger(document_, 0, i < 4 ? kTurns[turns_][i] : 0));
    return matrix;
  }

  const CPDField& field_;
  CosObj widget_;
  _t_CosDoc* document_;
  int turns_ = 0;
  Box box_;
  TextAppearance_t appearance_;
  FormFont font_;
  ContentWriter out_;
};

void putNormalAppearance(CosObj widget, CosObj stream) {
  CosObj appearances = entryOf(widget, "AP"_name);
  if (!isDict(appearances)) {
    appearances = hostCos_NewDict(hostCos_ObjGetDoc(widget), 0, 1);
    hostCos_DictPut(widget, "AP"_name, appearances);
  }
  hostCos_DictPut(appearances, "N"_name, stream);
}

// Check boxes and radio buttons bring a drawing for each of their states.
void chooseState(CosObj widget, Atom value) {
  const CosObj states = entryOf(entryOf(widget, "AP"_name), "N"_name);
  if (!isDict(states)) return;
  const Atom state = hostCos_DictKnown(states, value) ? value : "Off"_name;
  if (nameOf(entryOf(widget, "AS"_name)) != state)
    hostCos_DictPut(widget, "AS"_name, hostCos_NewName(hostCos_ObjGetDoc(widget), 0, state));
}

// --- operations

void fieldGetTextAppearance(CPDField* field, TextAppearance_t* out) {
  if (field) readTextAppearance(*field, field->widgets.empty() ? CosObj{} : field->widgets[0], *out);
}

void widgetGetBorder(CosObj widget, _QFPDWidgetBorderRec* out) { *out = borderOf(widget); }

CosObj createTextXObject(_t_CosDoc* document, const _t_QSFixedRect* rect, u16, u16,
                         _QFPDWidgetBorderRec* border, QFTextAttributesRec* attributes, _t_QSTextRec* text,
                         QSFixed smallest, QSFixed largest) {
  const Box onPage(*rect), box(0, 0, onPage.width(), onPage.height());
  const std::u16string shown = hostQSExtra_TextGetUnicode(text);
  const FormFont font = newFont(document, "Helvetica", shown);
  const std::string bytes = font.encode(shown);
  const Box inner = box.inset(border ? toDouble(border->width) : 0);
  const double size = attributes->fontSize > 0
                          ? attributes->fontSize
                          : fittingSize(bytes, font.text, inner, toDouble(smallest), toDouble(largest));
  ContentWriter out;
  out.op("q");
  showLines(out, breakLines(bytes, font.text, size, inner.width()), font.text,
            {size, attributes->colour, attributes->alignment <= 2 ? attributes->alignment : 0}, inner);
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
    {hostQuenForm_FieldGetTextAppearance, fieldGetTextAppearance},
    {hostQuenForm_WidgetGetBorder, widgetGetBorder},
    {hostQuenForm_CreateTextXObject, createTextXObject},
    {hostQuenForm_StreamBuilderCreate, streamBuilderCreate},
    {hostQuenForm_StreamDrawBorder, streamDrawBorder},
    {hostQuenForm_StreamBuilderGetStream, streamBuilderGetStream},
    {hostQuenForm_StreamBuilderDestroy, streamBuilderDestroy},
};

}  // namespace

void rebuildAppearances(CPDField& field) {
  const Atom type = nameOf(inheritedEntry(field, "FT"_name));
  const bool isChoice = type == "Ch"_name;
  if (type == "Btn"_name) {
    const Atom value = nameOf(inheritedEntry(field, "V"_name));
    for (CosObj widget : field.widgets) chooseState(widget, value);
  }
  if (type != "Tx"_name && !isChoice) return;
  for (CosObj widget : field.widgets)
    if (const auto rect = rectOf(entryOf(widget, "Rect"_name)))
      putNormalAppearance(widget, WidgetDrawing(field, widget, *rect).draw(isChoice));
}

_QFPDWidgetBorderRec borderOf(CosObj widget) {
  _QFPDWidgetBorderRec border;
  border.width = 65536;
  const CosObj style = entryOf(widget, "BS"_name), old = entryOf(widget, "Border"_name);
  if (isDict(style)) {
    border.width = fixedOf(entryOf(style, "W"_name)).value_or(border.width);
    const Atom name = nameOf(entryOf(style, "S"_name));
    border.style = name == "D"_name   ? kDashed
                   : name == "B"_name ? kBeveled
                   : name == "I"_name ? kInset
                   : name == "U"_name ? kUnderlined
                                      : kSolid;
  } else if (isArray(old)) {
    border.width = fixedOf(elementOf(old, 2)).value_or(border.width);
    if (lengthOf(elementOf(old, 3)) > 0) border.style = kDashed;
  }
  border.width = std::max(border.width, 0);
  return border;
}

void drawBorder(ContentWriter& out, const Box& box, const _QFPDWidgetBorderRec& border,
                const _t_PDColorValueRec& background, const _t_PDColorValueRec& borderColour) {
  if (background.space != kNoColour) {
    out.op("q");
    out.colour(background, Paint::kFill);
    out.rectangle(box);
    out.op("f\nQ");
  }
  const double width = toDouble(border.width);
  if (width <= 0) return;
  if (border.style == kBeveled || border.style == kInset) {
    // The upper left edge and the lower right one, in the light from above.
    const Box outer = box.inset(width), inner = box.inset(2 * width);
    const auto edge = [&](double gray, double x, double y, double innerX, double innerY) {
      out.op("g", gray);
      out.op("m", outer.left, outer.bottom);
      out.op("l", x, y);
      out.op("l", outer.right, outer.top);
      out.op("l", inner.right, inner.top);
      out.op("l", innerX, innerY);
      out.op("l", inner.left, inner.bottom);
      out.op("f");
    };
    out.op("q");
    const bool isRaised = border.style == kBeveled;
    edge(isRaised ? 1 : 0.5, outer.left, outer.top, inner.left, inner.top);
    edge(isRaised ? 0.5 : 0.75, outer.right, outer.bottom, inner.right, inner.bottom);
    out.op("Q");
  }
  if (borderColour.space == kNoColour) return;
  out.op("q");
  out.colour(borderColour, Paint::kStroke);
  out.op("w", width);
  if (border.style == kDashed) out.op("[3] 0 d");
  const Box line = box.inset(width / 2);
  if (border.style == kUnderlined) {
    out.op("m", box.left, line.bottom);
    out.op("l", box.right, line.bottom);
  } else {
    out.rectangle(line);
  }
  out.op("S\nQ");
}

}  // namespace host
