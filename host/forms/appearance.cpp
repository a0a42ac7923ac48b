#include "host/forms/appearance.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>
#include <set>
#include <span>

#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/provide.h"
#include "host/core/work.h"
#include "host/documents/document.h"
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
  kRadio = 1 << 15,
  kPushButton = 1 << 16,
  kCombo = 1 << 17,
  kComb = 1 << 24,
};

u32 flagsOf(const CPDField& field) { return u32(integerOf(inheritedEntry(field, "Ff"_name)).value_or(0)); }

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

// Of a name, a string or a stream. Nothing for any other value but the null object, which is empty.
std::optional<std::u16string> textOf(CosObj value) {
  constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
  if (isNull(value)) return u"";
  if (const Atom name = nameOf(value); name != kNoAtom) return fromUtf8(hostCore_AtomGetString(name));
  const auto bytes = hostCos_ObjGetType(value) == kCosStream ? readStream(value) : bytesOf(value);
  if (!bytes) return std::nullopt;
  return bytes->starts_with(kUtf8Mark) ? fromUtf8(bytes->substr(kUtf8Mark.size())) : fromPdfText(*bytes);
}

struct Option {
  std::u16string shown;
  bool isSelected = false;
};

// What is selected without being on offer comes last where people may write it. A list doesn't show it.
std::vector<Option> optionsOf(const CPDField& field, const std::set<std::u16string>& selected) {
  const CosObj options = inheritedEntry(field, "Opt"_name), indices = inheritedEntry(field, "I"_name);
  std::vector<Option> all(size_t(lengthOf(options)));
  std::set<std::u16string> notFound = selected;
  const auto read = [&](i32 i) {
    const CosObj option = elementOf(options, i);
    const std::u16string exported = textOf(isArray(option) ? elementOf(option, 0) : option).value_or(u"");
    all[i].shown = lengthOf(option) > 1 ? textOf(elementOf(option, 1)).value_or(u"") : exported;
    all[i].isSelected |= notFound.erase(exported) > 0;
  };
  // Among options that export the same, /I tells which one is meant.
  for (i32 i = 0; i < lengthOf(indices); ++i)
    if (const i32 index = integerOf(elementOf(indices, i)).value_or(-1);
        index >= 0 && index < i32(all.size()))
      read(index);
  for (i32 i = 0; i < i32(all.size()); ++i) read(i);
  for (const std::u16string& value : notFound)
    if (!value.empty() && flagsOf(field) & kCombo) all.push_back({value, true});
  return all;
}

// Draws once, and tells afterwards what keeps that from being the whole value.
class WidgetDrawing {
 public:
  WidgetDrawing(const CPDField& field, CosObj widget, const _t_QSFixedRect& rect)
      : field_(field), widget_(widget), document_(hostCos_ObjGetDoc(widget)) {
    const Box onPage(rect);
    turns_ = (integerOf(characteristic("R"_name)).value_or(0) / 90 % 4 + 4) % 4;
    box_ =
        turns_ % 2 ? Box(0, 0, onPage.height(), onPage.width()) : Box(0, 0, onPage.width(), onPage.height());
    readTextAppearance(field, widget, appearance_);
  }

  // `isOn` is for check boxes and radio buttons.
  CosObj draw(bool isOn = false) {
    const _QFPDWidgetBorderRec border = borderOf(widget_);
    drawBorder(out_, box_, border, characteristicColour(widget_, "BG"_name),
               characteristicColour(widget_, "BC"_name));
    const double edge = std::max(toDouble(border.width), 1.0);
    clip_ = box_.inset(edge);
    out_.op("/Tx BMC\nq");
    out_.rectangle(clip_);
    out_.op("W n");
    if (clip_.width() > 0 && clip_.height() > 0) drawValue(clip_.inset(edge), isOn);
    out_.op("Q\nEMC");
    const CosObj stream = newFormXObject(document_, out_.content(), box_, font_.resources);
    if (turns_) hostCos_DictPut(stream, "Matrix"_name, turnedMatrix());
    return stream;
  }

  // Words about the field; null when nothing does.
  const char* obstacle() const {
    return obstacle_ || font_.hasAllLetters ? obstacle_ : "no font here has all letters of its value";
  }

 private:
  // Text that has no room gets smaller, down to this size: what is cut off a sum makes it another sum.
  static constexpr double kSmallest = 2;
  static constexpr char kNoRoom[] = "its value has no room in it";
  // Bytes that a letter takes when it is a text of its own.
  static constexpr i64 kDrawnLetter = 256;

  void require(bool isMet, const char* otherwise) {
    if (!isMet && !obstacle_) obstacle_ = otherwise;
  }

  CosObj characteristic(Atom key) const { return entryOf(entryOf(widget_, "MK"_name), key); }

  TextStyle style(double size) const {
    return {size, appearance_.fill, appearance_.alignment <= 2 ? appearance_.alignment : 0};
  }

  std::u16string read(CosObj value) {
    const std::optional<std::u16string> text = textOf(value);
    require(text.has_value(), "its value is no text");
    return text.value_or(u"");
  }

  void drawValue(const Box& box, bool isOn) {
    const Atom type = nameOf(inheritedEntry(field_, "FT"_name));
    if (type == "Btn"_name) return drawButton(box, isOn);
    CosObj value = inheritedEntry(field_, "V"_name);
    if (isNull(value)) value = entryOf(widget_, "V"_name);  // where some programs put it
    if (type == "Ch"_name) return drawChoice(value, box);
    require(!isNull(value) || isNull(inheritedEntry(field_, "RV"_name)), "its value is formatted text");
    drawText(read(value), box);
  }

  // --- text

  void drawText(std::u16string shown, const Box& box) {
    const u32 flags = flagsOf(field_);
    if (flags & kPassword) std::fill(shown.begin(), shown.end(), u'*');
    if (shown.empty()) return;
    font_ = formFont(document_, appearance_.font, shown);
    if (flags & kMultiline) return drawParagraphs(font_.encode(shown), box);
    const std::string line = lineOf(shown);
    const i32 cells = flags & kComb ? integerOf(inheritedEntry(field_, "MaxLen"_name)).value_or(0) : 0;
    if (std::ssize(line) <= cells)
      drawComb(line, lineSize(box), cells);
    else
      drawLine(line, lineSize(box), box);
  }

  std::string lineOf(const std::u16string& shown) const {
    std::string line = font_.encode(shown);
    std::ranges::replace_if(
        line, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    return line;
  }

  double lineSize(const Box& box) const {
    const double wanted = toDouble(appearance_.fontSize);
    return wanted > 0 ? std::min(wanted, box_.height())
                      : std::max(box.height() / font_.text.lineHeight, kSmallest);
  }

  // One line in the middle of the box's height.
  void drawLine(const std::string& line, double size, const Box& box) {
    if (const double width = font_.text.widthOf(line, 1); width * size > box.width()) {
      require(width * kSmallest <= box.width(), kNoRoom);
      size = std::max(box.width() / width, kSmallest);
    }
    const double top = (box.bottom + box.top + size * font_.text.lineHeight) / 2;
    showLines(out_, {line}, font_.text, style(size), {box.left, -1e6, box.right, top});
  }

  void drawComb(const std::string& text, double size, i32 cells) {
    work.spend(kDrawnLetter * std::ssize(text));
    const i64 first = (cells - std::ssize(text)) * style(size).alignment / 2;
    appearance_.alignment = 1;
    const double width = box_.width() / cells;
    for (i64 cell = first; const char letter : text) {
      const double left = double(cell++) * width;
      drawLine({letter}, size, {left, box_.bottom, left + width, box_.top});
    }
  }

  void drawParagraphs(std::string text, Box box) {
    text.erase(text.find_last_not_of("\r\n ") + 1);
    box.bottom = clip_.bottom;
    const auto linesAt = [&](double size) { return breakLines(text, font_.text, size, box.width()); };
    const auto fitsAt = [&](double size) {
      return double(linesAt(size).size()) * size * font_.text.lineHeight <= box.height() + kSlack;
    };
    double size = toDouble(appearance_.fontSize);
    if (size <= 0 || !fitsAt(size))
      size = fittingSize(text, font_.text, box, kSmallest, size > 0 ? size : 12);
    require(fitsAt(size) && box.width() > 0, kNoRoom);
    showLines(out_, linesAt(size), font_.text, style(size), {box.left, -1e6, box.right, box.top});
  }

  // --- choices

  void drawChoice(CosObj value, const Box& box) {
    std::set<std::u16string> selected;
    for (i32 i = 0; i < lengthOf(value); ++i) selected.insert(read(elementOf(value, i)));
    if (!isArray(value) && !isNull(value)) selected.insert(read(value));
    const std::vector<Option> options = optionsOf(field_, selected);
    if (!(flagsOf(field_) & kCombo)) return drawList(options, box);
    const auto chosen = std::ranges::find_if(options, &Option::isSelected);
    if (chosen != options.end()) drawText(chosen->shown, box);
  }

  // From the option that the field says is on top, unless that leaves a selected one out of sight.
  void drawList(std::span<const Option> options, const Box& box) {
    const double size =
        std::min(appearance_.fontSize > 0 ? toDouble(appearance_.fontSize) : 12, box_.height());
    const double rows = box.height() / (size * kLineHeight);
    const auto showsSelection = [&](size_t top) {
      for (size_t i = 0; i < options.size(); ++i)
        if (options[i].isSelected && (i < top || double(i - top + 1) > std::max(rows, 1.0))) return false;
      return true;
    };
    auto above = size_t(std::max(integerOf(inheritedEntry(field_, "TI"_name)).value_or(0), 0));
    if (!showsSelection(above))
      above = size_t(std::ranges::find_if(options, &Option::isSelected) - options.begin());
    require(showsSelection(above), "not all that is selected has room in it");

    // Only those in sight: a font for a long list might lack room.
    options = options.subspan(std::min(above, options.size()));
    options = options.first(std::min(options.size(), size_t(std::ceil(std::max(rows, 1.0)))));
    std::u16string all;
    for (const Option& option : options) all += option.shown;
    font_ = formFont(document_, appearance_.font, all);
    double top = box.top;
    for (const Option& option : options) {
      const Box line(box.left, top - size * kLineHeight, box.right, top);
      if (option.isSelected) {
        out_.op("rg", 0.6, 0.75, 0.85);
        out_.rectangle(line);
        out_.op("f");
      }
      drawLine(lineOf(option.shown), size, line);
      top = line.bottom;
    }
  }

  // --- buttons that bring no drawing

  void drawButton(const Box& box, bool isOn) {
    const u32 flags = flagsOf(field_);
    std::u16string caption = read(characteristic("CA"_name));
    if (flags & kPushButton) {
      require(isNull(characteristic("I"_name)), "it has an icon");
      font_ = formFont(document_, appearance_.font, caption);
    } else if (isOn) {
      constexpr char16_t kTick = '4', kDot = 'l';
      if (caption.empty()) caption = flags & kRadio ? kDot : kTick;
      font_ = newFont(document_, "ZapfDingbats", caption);
    } else {
      return;
    }
    appearance_.alignment = 1;
    drawLine(lineOf(caption), lineSize(box), box);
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
  Box box_, clip_;
  const char* obstacle_ = nullptr;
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
CosObj statesOf(CosObj widget) { return entryOf(entryOf(widget, "AP"_name), "N"_name); }

void chooseState(CosObj widget, Atom value) {
  const CosObj states = statesOf(widget);
  if (!isDict(states)) return;
  const Atom state = hostCos_DictKnown(states, value) ? value : "Off"_name;
  if (nameOf(entryOf(widget, "AS"_name)) != state)
    hostCos_DictPut(widget, "AS"_name, hostCos_NewName(hostCos_ObjGetDoc(widget), 0, state));
}

// Some programs write a string for the name, and some the name's slash into it.
Atom stateNamedBy(CosObj value) {
  const auto bytes = bytesOf(value);
  if (!bytes) return nameOf(value);
  const std::string name = encode(fromPdfText(*bytes), Encoding::Utf8);
  return name.empty() ? "Off"_name : hostCore_AtomFromString(name.c_str() + name.starts_with('/'));
}

// The state of a check box or radio button by its field's value. Raises when that turns on nobody knows
// which.
Atom stateOf(const CPDField& field, CosObj widget) {
  const auto shownBy = [](CosObj any) { return nameOf(entryOf(any, "AS"_name)); };
  const Atom value = stateNamedBy(inheritedEntry(field, "V"_name));
  if (value == kNoAtom) return shownBy(widget) == kNoAtom ? "Off"_name : shownBy(widget);
  if (value == "Off"_name) return value;

  const bool isRadio = flagsOf(field) & kRadio;
  const auto has = [&](CosObj any) {
    return isDict(statesOf(any)) ? bool(hostCos_DictKnown(statesOf(any), value))
                                 : !isRadio || shownBy(any) == value;
  };
  const auto shows = [&](CosObj any) { return has(any) && shownBy(any) == value; };
  // Several radio buttons may stand for one value.
  if (isRadio && std::ranges::any_of(field.widgets, shows)) return shows(widget) ? value : "Off"_name;
  if (has(widget)) return value;
  if (std::ranges::any_of(field.widgets, has)) return "Off"_name;
  // A value such as /No, or that of a button that is gone: viewers show the state that the widget names.
  const Atom shown = shownBy(widget);
  if (shown == "Off"_name || (shown != kNoAtom && !isNull(entryOf(statesOf(widget), shown)))) return shown;
  // The value names one of several buttons, or none, as in forms of LaTeX that nobody has filled in.
  if (isRadio) return "Off"_name;
  throw HostError{kErrFailed, "its value is no state that it has"};
}

CosObj drawWhole(const CPDField& field, CosObj widget) {
  const Atom type = nameOf(inheritedEntry(field, "FT"_name));
  const auto rect = rectOf(entryOf(widget, "Rect"_name));
  if (!rect || (type != "Tx"_name && type != "Ch"_name && type != "Btn"_name)) return {};
  Atom state = "Off"_name;
  if (type == "Btn"_name) {
    if (!(flagsOf(field) & kPushButton)) state = stateOf(field, widget);
    const CosObj own = isDict(statesOf(widget)) ? entryOf(statesOf(widget), state) : statesOf(widget);
    // One drawing for all its states says nothing about a check box.
    const bool fitsState = isDict(statesOf(widget)) || flagsOf(field) & kPushButton;
    if (hostCos_ObjGetType(own) == kCosStream && fitsState) return own;
  }
  WidgetDrawing drawing(field, widget, *rect);
  const CosObj form = drawing.draw(state != "Off"_name);
  if (const char* const obstacle = drawing.obstacle()) throw HostError{kErrFailed, obstacle};
  return form;
}

// --- operations

// Programs that join files leave widgets that the form doesn't list, and viewers draw those too.
CosObj widgetDrawValue(CosObj widget) {
  _t_PDDoc* const document = hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(widget));
  const CPDField* const field = hostQuenForm_FieldFromCosObj(widget);
  const OnlyNewObjects scope(requireDocument(document));
  if (field) return drawWhole(*field, widget);
  std::deque<CPDField> line;
  for (CosObj at = widget; isDict(at) && line.size() < kDeepestTree; at = entryOf(at, "Parent"_name)) {
    CPDField& above = line.emplace_back();
    above.document = document;
    above.dict = at;
    if (line.size() > 1) line[line.size() - 2].parent = &above;
  }
  if (line.empty()) return {};
  const CosObj siblings = entryOf(entryOf(widget, "Parent"_name), "Kids"_name);
  line[0].widgets = {widget};
  for (i32 i = 0; i < lengthOf(siblings); ++i) line[0].widgets.push_back(elementOf(siblings, i));
  return drawWhole(line[0], widget);
}

void fieldGetTextAppearance(CPDField* field, TextAppearance_t* out) {
  if (field) readTextAppearance(*field, field->widgets.empty() ? CosObj{} : field->widgets[0], *out);
}

void widgetGetBorder(CosObj widget, _QFPDWidgetBorderRec* out) { *out = borderOf(widget); }

CosObj createTextXObject(_t_CosDoc* document, const _t_QSFixedRect* rect, u16, u16,
                         _QFPDWidgetBorderRec* border, QFTextAttributesRec* attributes, _t_QSTextRec* text,
                         QSFixed, QSFixed largest) {
  const Box onPage(*rect), box(0, 0, onPage.width(), onPage.height());
  const std::u16string shown = hostQSExtra_TextGetUnicode(text);
  const FormFont font = newFont(document, "Helvetica", shown);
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
    {hostQuenForm_FieldGetTextAppearance, fieldGetTextAppearance},
    {hostQuenForm_WidgetGetBorder, widgetGetBorder},
    {hostQuenForm_WidgetDrawValue, widgetDrawValue},
    {hostQuenForm_CreateTextXObject, createTextXObject},
    {hostQuenForm_StreamBuilderCreate, streamBuilderCreate},
    {hostQuenForm_StreamDrawBorder, streamDrawBorder},
    {hostQuenForm_StreamBuilderGetStream, streamBuilderGetStream},
    {hostQuenForm_StreamBuilderDestroy, streamBuilderDestroy},
};

}  // namespace

void rebuildAppearances(CPDField& field) {
  const Atom type = nameOf(inheritedEntry(field, "FT"_name));
  if (type == "Btn"_name) {
    const Atom value = nameOf(inheritedEntry(field, "V"_name));
    for (CosObj widget : field.widgets) chooseState(widget, value);
  }
  if (type != "Tx"_name && type != "Ch"_name) return;
  for (CosObj widget : field.widgets)
    if (const auto rect = rectOf(entryOf(widget, "Rect"_name)))
      putNormalAppearance(widget, WidgetDrawing(field, widget, *rect).draw());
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
