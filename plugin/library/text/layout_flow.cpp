// How the writer of page content lays plain text out in a box: in lines, in a form for each line, or in the
// cells of a comb.
#include <vector>

#include "plugin/appearance/content/layout.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/library/text/line_metrics.h"
#include "plugin/library/text/measuring.h"
#include "plugin/library/text/string_traverser.h"
#include "plugin/library/text/wrapped_lines.h"

namespace {

// How much of the room that is left lies in front.
i64 indentFor(i64 room, Quadding quadding) {
  // Room of 80 gives 0, 40 or 80. Negative room passes through, so a text that is too wide sticks
  // out on both sides when centred and on the left when set right.
  return quadding == kQuadLeft ? 0 : quadding == kQuadCentre ? room / 2 : room;
}

// The measure is in em and leaves out trailing spaces, so wrapped lines that still carry theirs
// align by their last visible character. A line of 10 em at size 12 uses 120; in a width of 200
// that leaves 80, and a centred line starts at 40.
QSFixed indentOf(const _EStrRec* line, _t_PDFont* font, QSFixed size, QSFixed width, Quadding quadding) {
  if (quadding == kQuadLeft) return 0;
  const QSFixed used = hostQuenSupport_FixedMul(EStrMeasure(line, font, false), size);
  return saturate<QSFixed>(indentFor(i64{width} - used, quadding));
}

// Where the first line begins. One that is taller than the box stands on its bottom, raised by the lift.
QSFixed topOfLines(const _t_QSFixedRect& box, QSFixed lineHeight, i64 lift = 0) {
  const i64 excess = i64{lineHeight} - fixedmath::height(box);
  return excess > 0 ? fixedmath::sum(box.top, excess + lift) : box.top;
}

QSFixed heightOfLines(i64 count, QSFixed lineHeight) { return saturate<QSFixed>(count * lineHeight); }

// A line of which only a part has room counts too, and the first one in any case.
i32 linesIn(const _t_QSFixedRect& box, QSFixed lineHeight) {
  const QSFixed lines = hostQuenSupport_FixedDiv(fixedmath::height(box), lineHeight);
  // Rounds up: a height of 50 with lines of 14 is 3.57, so 4 lines; a height of 42 is exactly 3.
  // The minimum of 1 also keeps the answer apart from the 0 that flow passes when it wants the
  // whole text.
  return std::max(fixedmath::sum(lines, kFixedOne - 1) >> 16, 1);
}

// As many as there are cells, each a string of its own.
std::vector<CEStr> charactersFor(i32 cells, const CStringTraverser& text) {
  std::vector<CEStr> characters;
  // Characters beyond the last cell are dropped.
  for (i32 start = 0, end = 0; start < text.length() && std::ssize(characters) < cells; start = end) {
    // A surrogate pair moves as one character, so it fills a single cell and is never cut in two.
    end = text.endOfCharacter(start);
    characters.push_back(
        EStrNewFromUnits(text.text().substr(static_cast<size_t>(start), static_cast<size_t>(end - start))));
  }
  return characters;
}

_t_QSFixedMatrix translation(QSFixed dx, QSFixed dy) { return {kFixedOne, 0, 0, kFixedOne, dx, dy}; }

// The form's origin is the start of the baseline, so the text needs no vertical move, only the
// indent. The form has resources of its own, hence the font is added again here.
CosObj newLineForm(const _EStrRec* line, CosObj font, QSFixed size, const _t_QSFixedRect& box,
                   Quadding quadding) {
  const Atom fontName = CLayoutGetFontName(font);
  CLayout form;
  form.beginText();
  form.addFontResource(fontName, kNoAtom, font);
  // Must precede flowLine, which reads the size back to work out the indent.
  form.setTextFont(fontName, size);
  form.flowLine(line, hostPDModel_FontFromCosObj(font), fixedmath::width(box), quadding);
  form.endText();
  form.setBBox(box);
  return form.createStream(hostCos_ObjGetDoc(font), 0);
}

}  // namespace

// --- lines ---

QSFixed CLayout::flowEx(const char* text, CosObj font, const Rect& box, Quadding quadding, bool multiline,
                        QSFixed minSize, QSFixed maxSize) {
  // The last 0 lets the search choose its own precision.
  const QSFixed size = stringMaxFontSize(text, hostPDModel_FontFromCosObj(font), fixedmath::width(box),
                                         fixedmath::height(box), multiline, minSize, maxSize, 0);
  // A negative answer means that the text doesn't fit even at the smallest size, which is then
  // used all the same. flow takes its size from the text state, so this has to be set first.
  setTextFont(CLayoutGetFontName(font), size < 0 ? minSize : size);
  return flow(text, font, box, quadding, multiline);
}

// With outHeight all lines are laid out, even past the bottom of the box, and their height is
// stored; without it wrapping stops at the lines that linesIn allows. The font size must be set
// beforehand.
QSFixed CLayout::flow(const char* text, CosObj font, const Rect& box, Quadding quadding, bool multiline,
                      QSFixed* outHeight) {
  _t_PDFont* handle = hostPDModel_FontFromCosObj(font);
  const QSFixed size = getTextFont(), lineHeight = PlainLineMetrics(handle).lineHeight(size);
  const CEStr whole = EStrNewImpl(text, kESPDFText);
  miVector<CEStr> lines;
  if (multiline) {
    // Wrapping counts in em: a width of 120 at size 12 becomes 10.
    EStrWrap(whole, handle, hostQuenSupport_FixedDiv(fixedmath::width(box), size), lines,
             outHeight ? 0 : linesIn(box, lineHeight));
  } else {
    lines.push_back(whole);
  }
  if (outHeight) *outHeight = heightOfLines(std::ssize(lines), lineHeight);
  return flowVector(lines, 0, font, box, quadding);
}

// Expects the font and size to be set already. Lines before firstLine are skipped and don't count
// in the height returned; an index outside the list is clamped, so one past the end shows nothing.
QSFixed CLayout::flowVector(const miVector<CEStr>& lines, i32 firstLine, CosObj font, const Rect& box,
                            Quadding quadding) {
  _t_PDFont* handle = hostPDModel_FontFromCosObj(font);
  const PlainLineMetrics metrics(handle);
  const QSFixed size = getTextFont(), lineHeight = metrics.lineHeight(size);
  // The lift makes room for descenders when the line is taller than the box. With a box from 0 to
  // 10, a line height of 14 and a descent of -3, the top is 10 + 4 + 3 = 17 and the baseline 3
  // above the bottom.
  const QSFixed top = topOfLines(box, lineHeight, -i64{metrics.descent(size)});
  textMoveTo(box.left, fixedmath::difference(top, lineHeight));

  const auto skipped = static_cast<size_t>(std::clamp<i64>(firstLine, 0, std::ssize(lines)));
  const std::span<const CEStr> shown = std::span(lines).subspan(skipped);
  QSFixed previousIndent = 0;
  for (const CEStr& line : shown) {
    const bool isFirst = &line == shown.data();
    // Set once; each following line drops by this leading.
    if (isFirst) setTextLeading(lineHeight);
    const QSFixed indent = indentOf(line, handle, size, fixedmath::width(box), quadding);
    // Moves are relative to where the current line started, so only the change of indent is
    // written: after an indent of 40, one of 30 needs a move of -10.
    if (indent != previousIndent) textMoveTo(fixedmath::difference(indent, previousIndent), 0);
    previousIndent = indent;
    if (isFirst)
      showUnicode(line, handle);
    else
      nextLineShowUnicode(line, handle);
  }
  return heightOfLines(std::ssize(shown), lineHeight);
}

void CLayout::flowLine(const _EStrRec* line, _t_PDFont* font, QSFixed width, Quadding quadding) {
  if (const QSFixed indent = indentOf(line, font, getTextFont(), width, quadding)) textMoveTo(indent, 0);
  showUnicode(line, font);
}

// --- a form for each line ---

QSFixed CLayout::flowXObjVector(const miVector<CEStr>& lines, CosObj font, QSFixed fontSize, const Rect& box,
                                Quadding quadding, bool makeForms) {
  const PlainLineMetrics metrics(hostPDModel_FontFromCosObj(font));
  const QSFixed lineHeight = metrics.lineHeight(fontSize);
  // Seen from the baseline at 0: up by the line height, down by the descent.
  const Rect lineBox{0, lineHeight, fixedmath::width(box), metrics.descent(fontSize)};
  concatMatrix(translation(box.left, topOfLines(box, lineHeight)));
  for (size_t i = 0; i < lines.size(); ++i) {
    // The name depends on the index alone. Without makeForms the text isn't looked at, and forms
    // of these names must already be among the resources.
    const Atom name = numberedName("Line", i);
    if (makeForms)
      addXObjectResource(name, kNoAtom, newLineForm(lines[i], font, fontSize, lineBox, quadding));
    // Comes before the drawing, because a form's origin is its baseline, one line height below the
    // top. The moves add up, and the matrix isn't restored here.
    concatMatrix(translation(0, fixedmath::negated(lineHeight)));
    doForm(name, false);
  }
  return heightOfLines(std::ssize(lines), lineHeight);
}

// --- combs ---

void CLayout::comb(const char* text, _t_PDFont* font, QSFixed fontSize, const Rect& box, i32 cells,
                   Quadding quadding) {
  const CEStr whole = EStrNewImpl(text, kESPDFText);
  // A null string yields no traverser, and the code below dereferences one.
  if (EStrIsNull(whole)) return;
  const auto write = [&] {
    const std::vector<CEStr> characters =
        charactersFor(cells, *CStringTraverser::CreateStringTraverser(whole, nullptr));
    // Takes the size from the text state while the widths below use fontSize, so the two must
    // agree.
    const QSFixed lineHeight = PlainLineMetrics(font).lineHeight(getTextFont());
    const QSFixed cellWidth = hostQuenSupport_FixedDiv(fixedmath::width(box), fixedmath::fromInteger(cells));
    // Counts whole free cells: 6 characters in 10 cells start at cell 0, 2 or 4. An odd number is
    // rounded down when centred.
    const i64 firstCell = indentFor(std::max<i64>(cells - std::ssize(characters), 0), quadding);
    textMoveTo(fixedmath::sum(box.left, firstCell * cellWidth),
               fixedmath::difference(topOfLines(box, lineHeight), lineHeight));

    QSFixed restOfCell = 0;
    for (const CEStr& character : characters) {
      // Trailing spaces are included, or a cell that holds just a space would measure 0.
      const QSFixed width = hostQuenSupport_FixedMul(EStrMeasure(character, font, true), fontSize);
      const QSFixed offset = fixedmath::difference(cellWidth, width) / 2;
      // Goes from the start of the previous character to that of this one. In cells of 20, widths
      // of 8 and 10 give offsets of 6 and 5; the second move is 14 + 5 = 19, which leads from 6 to
      // 25, 5 into the second cell.
      textMoveTo(fixedmath::sum(restOfCell, offset), 0);
      showUnicode(character, font);
      restOfCell = fixedmath::difference(cellWidth, offset);
    }
  };
  guard(write, swallow);
}
