/*
 * Builds a form XObject that shows the value of a field, or the text of a comment, inside a
 * rectangle. The constructor settles the turn, an upright box and the look of the text. drawField
 * or drawComment then passes a callback to drawBox, which writes border, background and clip, lets
 * the callback add the content, and makes a stream of what out_ has gathered. Content, font and
 * obstacle pile up in one WidgetDrawing, so each is good for a single drawing, and obstacle() has
 * its answer only after that.
 */
#include "host/forms/widget_drawing.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <span>

#include "host/api/pdmodel.h"
#include "host/core/work.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/border.h"
#include "host/forms/field_flags.h"
#include "host/forms/form_font.h"
#include "host/forms/text_appearance.h"
#include "host/forms/text_layout.h"
#include "host/forms/texts.h"

namespace host {
namespace {

// As /MK and /C have one.
_t_PDColorValueRec colourIn(CosObj numbers) {
  const i32 count = lengthOf(numbers);
  _t_PDColorValueRec colour;
  // The number of entries chooses the space: 1, 3 and 4 give 0, 1 and 2. With any other number
  // there is no colour, and the loop below reads no entry.
  colour.space = count == 1 ? 0 : count == 3 ? 1 : count == 4 ? 2 : kNoColour;
  for (i32 i = 0; i < count && i < 4 && colour.space != kNoColour; ++i)
    colour.value[i] = fixedOf(elementOf(numbers, i)).value_or(0);
  return colour;
}

// Of a name, a string or a stream. Nothing for any other value but the null object, which is empty.
std::optional<std::u16string> textOf(CosObj value) {
  // An empty text, unlike nullopt, isn't noted as an obstacle by read(), so a field without a
  // value is drawn as blank.
  if (isNull(value)) return u"";
  if (const Atom name = nameOf(value); name != kNoAtom) return fromUtf8(hostCore_AtomGetString(name));
  const auto bytes = hostCos_ObjGetType(value) == kCosStream ? readStream(value) : bytesOf(value);
  if (!bytes) return std::nullopt;
  return fromPdfText(*bytes);
}

// The text on display; the exported value, by which optionsOf matches the selection, isn't kept.
struct Option {
  std::u16string shown;
  bool isSelected = false;
};

// What is selected without being on offer comes last where people may write it. A list doesn't show it.
std::vector<Option> optionsOf(const CPDField& field, const std::set<std::u16string>& selected) {
  // Works by crossing off: notFound starts with all selected values, and read() erases the one
  // that an option exports, so that a value marks only the first option read with it. With A, B, B
  // on offer, B selected and /I holding 2, the third is marked; the pass over all options then
  // finds B gone and leaves the second unmarked.
  const CosObj options = inheritedEntry(field, "Opt"_name), indices = inheritedEntry(field, "I"_name);
  std::vector<Option> all(size_t(lengthOf(options)));
  std::set<std::u16string> notFound = selected;
  const auto read = [&](i32 i) {
    const CosObj option = elementOf(options, i);
    const std::u16string exported = textOf(isArray(option) ? elementOf(option, 0) : option).value_or(u"");
    // An array of two has the exported value first and the shown text second. Any other option
    // shows what it exports.
    all[i].shown = lengthOf(option) > 1 ? textOf(elementOf(option, 1)).value_or(u"") : exported;
    // Options named by /I are read twice. With a plain assignment the second reading, which no
    // longer finds the value, would take the mark away.
    all[i].isSelected |= notFound.erase(exported) > 0;
  };
  // Among options that export the same, /I tells which one is meant.
  for (i32 i = 0; i < lengthOf(indices); ++i)
    if (const i32 index = integerOf(elementOf(indices, i)).value_or(-1);
        index >= 0 && index < i32(all.size()))
      read(index);
  // Fills in the shown text of the options that /I didn't name, and matches the values still left.
  // It has to come after the pass over /I, or the first of several equal options would take the
  // mark.
  for (i32 i = 0; i < i32(all.size()); ++i) read(i);
  // These go behind the offered options, and drawChoice takes the first selected one, so a value
  // on offer is preferred.
  for (const std::u16string& value : notFound)
    if (!value.empty() && flagsOf(field) & kCombo) all.push_back({value, true});
  return all;
}

// Draws once, and tells afterwards what keeps that from being the whole value.
class WidgetDrawing {
 public:
  WidgetDrawing(DrawnFonts& fonts, const CPDField& field, CosObj widget, const _t_QSFixedRect& rect)
      : fonts_(fonts), field_(field), widget_(widget), document_(hostCos_ObjGetDoc(widget)) {
    const Box onPage(rect);
    // Brings the angle to 0 to 3 quarter turns, also when it is negative or beyond a full turn:
    // -90 gives -1, then 3, and 450 gives 5, then 1. turnedMatrix() relies on this range for its
    // index.
    turns_ = (integerOf(characteristic("R"_name)).value_or(0) / 90 % 4 + 4) % 4;
    // All drawing is done upright in a box that starts at 0, 0. An odd number of quarter turns
    // swaps the sides: a rectangle 100 wide and 20 high is drawn as 20 wide and 100 high, and the
    // matrix turns it back.
    box_ =
        turns_ % 2 ? Box(0, 0, onPage.height(), onPage.width()) : Box(0, 0, onPage.width(), onPage.height());
    readTextAppearance(field, widget, appearance_);
  }

  CosObj drawField(bool isOn) {
    return drawBox(colourIn(characteristic("BG"_name)), colourIn(characteristic("BC"_name)),
                   [&](const Box& box) { drawValue(box, isOn); });
  }

  CosObj drawComment(CosObj borderColour) {
    const CosObj text = entryOf(widget_, "Contents"_name);
    // A comment may have rich text and no plain one. Then nothing is drawn in its box, and the
    // obstacle says why.
    require(!isNull(text) || isNull(entryOf(widget_, "RC"_name)), kFormatted);
    const std::u16string shown = read(text);
    return drawBox(colourIn(entryOf(widget_, "C"_name)),
                   isNull(borderColour) ? appearance_.fill : colourIn(borderColour),
                   [&](const Box& box) { drawText(shown, kMultiline, box); });
  }

  // What was noted while drawing goes before missing letters, and only one reason is told.
  const char* obstacle() const {
    return obstacle_ || font_.hasAllLetters ? obstacle_ : "no font here has all letters of its text";
  }

 private:
  // Text that has no room gets smaller, down to this size: what is cut off a sum makes it another sum.
  static constexpr double kSmallest = 2;
  static constexpr char kNoRoom[] = "its text has no room in it";
  static constexpr char kFormatted[] = "its text is formatted";
  // Bytes that a letter takes when it is a text of its own.
  static constexpr i64 kDrawnLetter = 256;

  // Keeps the first unmet condition and lets the drawing go on, so that there is a form even when
  // it doesn't show everything.
  void require(bool isMet, const char* otherwise) {
    if (!isMet && !obstacle_) obstacle_ = otherwise;
  }

  template <class DrawInside>
  CosObj drawBox(const _t_PDColorValueRec& background, const _t_PDColorValueRec& borderColour,
                 DrawInside drawInside) {
    const _QFPDWidgetBorderRec border = borderOf(widget_);
    drawBorder(out_, box_, border, background, borderColour);
    // Counts at least 1 for the edge, also when the border is thinner or absent. The clip lies one
    // edge inside the box and the text another: with a border of 2 the text starts 4 from the
    // outside.
    const double edge = std::max(toDouble(border.width), 1.0);
    clip_ = box_.inset(edge);
    // Q and EMC below close these two in reverse order. The clip set in between ends with Q.
    out_.op("/Tx BMC\nq");
    out_.rectangle(clip_);
    out_.op("W n");
    // In a box with nothing left inside its border, only border and background are drawn.
    if (clip_.width() > 0 && clip_.height() > 0) drawInside(clip_.inset(edge));
    out_.op("Q\nEMC");
    // Has to follow drawInside, which is what chooses font_ and with it the resources that the
    // stream needs.
    const CosObj stream = newFormXObject(document_, out_.content(), box_, font_.resources);
    if (turns_) hostCos_DictPut(stream, "Matrix"_name, turnedMatrix());
    return stream;
  }

  CosObj characteristic(Atom key) const { return entryOf(entryOf(widget_, "MK"_name), key); }

  TextStyle style(double size) const {
    // An alignment above 2 is none that PDF knows, and counts as 0, flush left.
    return {size, appearance_.fill, appearance_.alignment <= 2 ? appearance_.alignment : 0};
  }

  std::u16string read(CosObj value) {
    const std::optional<std::u16string> text = textOf(value);
    // A value that can't be read as text is noted and then drawn as if it were empty.
    require(text.has_value(), "its value is no text");
    return text.value_or(u"");
  }

  void drawValue(const Box& box, bool isOn) {
    const Atom type = nameOf(inheritedEntry(field_, "FT"_name));
    if (type == "Btn"_name) return drawButton(box, isOn);
    CosObj value = inheritedEntry(field_, "V"_name);
    if (isNull(value)) value = entryOf(widget_, "V"_name);  // where some programs put it
    if (type == "Ch"_name) return drawChoice(value, box);
    require(!isNull(value) || isNull(inheritedEntry(field_, "RV"_name)), kFormatted);
    drawText(read(value), flagsOf(field_), box);
  }

  // --- text

  void drawText(std::u16string shown, u32 flags, const Box& box) {
    // Done before the font is chosen, so that neither the font nor the content gets the letters of
    // a password.
    if (flags & kPassword) std::fill(shown.begin(), shown.end(), u'*');
    if (shown.empty()) return;
    font_ = formFont(fonts_, appearance_.font, shown);
    if (flags & kMultiline) return drawParagraphs(font_.encode(shown), box);
    const std::string line = lineOf(shown);
    // Without /MaxLen there are 0 cells and the text becomes an ordinary line. So does one that is
    // longer than its cells, such as 6 letters for 5.
    const i32 cells = flags & kComb ? integerOf(inheritedEntry(field_, "MaxLen"_name)).value_or(0) : 0;
    if (std::ssize(line) <= cells)
      drawComb(line, lineSize(box), cells);
    else
      drawLine(line, lineSize(box), box);
  }

  std::string lineOf(const std::u16string& shown) const {
    std::string line = font_.encode(shown);
    // Breaks become blanks instead of vanishing, so the words around them stay apart; a pair of
    // \r\n leaves two.
    std::ranges::replace_if(
        line, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    return line;
  }

  double lineSize(const Box& box) const {
    // A size of 0 stands for an automatic one, which makes a line as high as the box but no
    // smaller than kSmallest: at 18 high and a line height of 1.2 that is 15. A given size is
    // limited by the whole box, border included.
    const double wanted = toDouble(appearance_.fontSize);
    return wanted > 0 ? std::min(wanted, box_.height())
                      : std::max(box.height() / font_.text.lineHeight, kSmallest);
  }

  // One line in the middle of the box's height.
  void drawLine(const std::string& line, double size, const Box& box) {
    // The width is measured at size 1 and grows with the size. A line of width 20 needs 240 at
    // size 12, and shrinks to size 5 in a box 100 wide. One of width 60 would need 120 even at
    // size 2: that is noted, and it is drawn at 2.
    if (const double width = font_.text.widthOf(line, 1); width * size > box.width()) {
      require(width * kSmallest <= box.width(), kNoRoom);
      size = std::max(box.width() / width, kSmallest);
    }
    const double top = (box.bottom + box.top + size * font_.text.lineHeight) / 2;
    showLines(out_, {line}, font_.text, style(size), {box.left, -1e6, box.right, top});
  }

  void drawComb(const std::string& text, double size, i32 cells) {
    // Counted before the loop writes anything; 10 letters make 2560.
    work.spend(kDrawnLetter * std::ssize(text));
    // The field's alignment chooses the first cell, so it has to be read before the next line
    // replaces it to centre each letter in its cell. With 4 letters in 10 cells the first is cell
    // 0, 3 or 6.
    const i64 first = (cells - std::ssize(text)) * style(size).alignment / 2;
    appearance_.alignment = 1;
    // The cells divide the whole box, not the one inside the border that drawText was given.
    const double width = box_.width() / cells;
    for (i64 cell = first; const char letter : text) {
      const double left = double(cell++) * width;
      drawLine({letter}, size, {left, box_.bottom, left + width, box_.top});
    }
  }

  void drawParagraphs(std::string text, Box box) {
    // Line breaks at the end would take up room and make the text smaller. When there is nothing
    // but breaks and blanks, npos + 1 is 0 and all of it goes.
    text.erase(text.find_last_not_of("\r\n ") + 1);
    // Text may run down to the edge of the clip, one edge further than at the top and the sides.
    box.bottom = clip_.bottom;
    const auto linesAt = [&](double size) { return breakLines(text, font_.text, size, box.width()); };
    const auto fitsAt = [&](double size) {
      return double(linesAt(size).size()) * size * font_.text.lineHeight <= box.height() + kSlack;
    };
    // A given size stays when the text fits. Otherwise fittingSize gets it as the largest size, or
    // 12 when the size is automatic.
    double size = toDouble(appearance_.fontSize);
    if (size <= 0 || !fitsAt(size))
      size = fittingSize(text, font_.text, box, kSmallest, size > 0 ? size : 12);
    // Asked once more, as the text may be too long even for kSmallest.
    require(fitsAt(size) && box.width() > 0, kNoRoom);
    showLines(out_, linesAt(size), font_.text, style(size), {box.left, -1e6, box.right, box.top});
  }

  // --- choices

  void drawChoice(CosObj value, const Box& box) {
    // Several selected values come as an array, a single one as it is. A null value selects
    // nothing, so a list is drawn without a mark and a combo box stays blank.
    std::set<std::u16string> selected;
    for (i32 i = 0; i < lengthOf(value); ++i) selected.insert(read(elementOf(value, i)));
    if (!isArray(value) && !isNull(value)) selected.insert(read(value));
    const std::vector<Option> options = optionsOf(field_, selected);
    if (!(flagsOf(field_) & kCombo)) return drawList(options, box);
    const auto chosen = std::ranges::find_if(options, &Option::isSelected);
    if (chosen != options.end()) drawText(chosen->shown, flagsOf(field_), box);
  }

  // From the option that the field says is on top, unless that leaves a selected one out of sight.
  void drawList(std::span<const Option> options, const Box& box) {
    const double size =
        std::min(appearance_.fontSize > 0 ? toDouble(appearance_.fontSize) : 12, box_.height());
    // Can be a fraction. With 3.5 rows four options are drawn, the last one cut, but a selected
    // option counts as in sight only among the first three. One row is always granted, however low
    // the box.
    const double rows = box.height() / (size * kLineHeight);
    const auto showsSelection = [&](size_t top) {
      // Asking for i < top first keeps i - top, which is unsigned, from wrapping round.
      for (size_t i = 0; i < options.size(); ++i)
        if (options[i].isSelected && (i < top || double(i - top + 1) > std::max(rows, 1.0))) return false;
      return true;
    };
    auto above = size_t(std::max(integerOf(inheritedEntry(field_, "TI"_name)).value_or(0), 0));
    // This fails only when some option is selected, so the search below finds one and its index is
    // valid. If a selected option is still out of sight from there, that is noted.
    if (!showsSelection(above))
      above = size_t(std::ranges::find_if(options, &Option::isSelected) - options.begin());
    require(showsSelection(above), "not all that is selected has room in it");

    // Only those in sight: a font for a long list might lack room.
    options = options.subspan(std::min(above, options.size()));
    // Both cuts are limited to what there is, so a /TI beyond the last option leaves an empty
    // list.
    options = options.first(std::min(options.size(), size_t(std::ceil(std::max(rows, 1.0)))));
    std::u16string all;
    for (const Option& option : options) all += option.shown;
    font_ = formFont(fonts_, appearance_.font, all);
    double top = box.top;
    for (const Option& option : options) {
      const Box line(box.left, top - size * kLineHeight, box.right, top);
      // Painted before the line of text, since later content covers earlier.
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
      font_ = formFont(fonts_, appearance_.font, caption);
    } else if (isOn) {
      // Codes of ZapfDingbats for a tick and a filled circle. They are used only when the widget
      // names no caption of its own.
      constexpr char16_t kTick = '4', kDot = 'l';
      if (caption.empty()) caption = flags & kRadio ? kDot : kTick;
      font_ = newFont(fonts_, "ZapfDingbats", caption);
    } else {
      // A box that is off shows nothing but its border and background.
      return;
    }
    appearance_.alignment = 1;
    drawLine(lineOf(caption), lineSize(box), box);
  }

  // Turns the drawing counterclockwise; it is fitted into the rectangle afterwards.
  CosObj turnedMatrix() const {
    // The first four numbers of a PDF matrix for 0 to 3 quarter turns. In the second row, 0 1
    // sends the x axis upwards, and -1 0 sends the y axis to the left. The last two numbers, the
    // shift, stay 0.
    constexpr i32 kTurns[4][4] = {{1, 0, 0, 1}, {0, 1, -1, 0}, {-1, 0, 0, -1}, {0, -1, 1, 0}};
    const CosObj matrix = hostCos_NewArray(document_, 0, 6);
    for (i32 i = 0; i < 6; ++i)
      hostCos_ArrayPut(matrix, i, hostCos_NewInteger(document_, 0, i < 4 ? kTurns[turns_][i] : 0));
    return matrix;
  }

  // Fonts and field are only referred to, so both have to outlive the drawing.
  DrawnFonts& fonts_;
  const CPDField& field_;
  CosObj widget_;
  _t_CosDoc* document_;
  int turns_ = 0;
  Box box_, clip_;
  // Points to constant strings only, so it stays valid in a DrawnWidget when this object is gone.
  const char* obstacle_ = nullptr;
  // Not constant during the drawing: combs and buttons set its alignment to the centre.
  TextAppearance_t appearance_;
  FormFont font_;
  ContentWriter out_;
};

}  // namespace

DrawnWidget drawWidget(const CPDField& field, CosObj widget, const _t_QSFixedRect& rect, bool isOn) {
  // These fonts serve one widget, while drawTextBox shares those of its caller.
  DrawnFonts fonts(hostCos_ObjGetDoc(widget));
  WidgetDrawing drawing(fonts, field, widget, rect);
  const CosObj form = drawing.drawField(isOn);
  return {form, drawing.obstacle()};
}

DrawnWidget drawTextBox(DrawnFonts& fonts, CosObj comment, const _t_QSFixedRect& rect, CosObj borderColour) {
  // WidgetDrawing takes the look of its text from a field, so the comment poses as one, with its
  // own dictionary as both field and widget.
  CPDField field;
  field.document = hostPDModel_DocFromCosDoc(fonts.document());
  field.dict = comment;
  WidgetDrawing drawing(fonts, field, comment, rect);
  const CosObj form = drawing.drawComment(borderColour);
  return {form, drawing.obstacle()};
}

}  // namespace host
