// How the writer of page content draws rich text.
#include "plugin/appearance/content/layout.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/library/rich_text/markup_line.h"
#include "plugin/library/rich_text/wrap_monitor.h"

using fixedmath::difference;
using fixedmath::sum;

namespace {

// Near enough to the tangent for the angles of italics; 0 stands for the usual one.
constexpr float CalculateSkew(i16 degrees) {
  return std::clamp(static_cast<float>((degrees ? degrees : -13) * 0.01898), -1.0f, 1.0f);
}
constexpr _t_QSFixedMatrix kSlant{kFixedOne, 0, fixedFromDouble(CalculateSkew(15)), kFixedOne, 0, 0};
constexpr i32 kFillText = 0;

CosObj storeOrDefault(const CosObj* fontStore, _t_CosDoc* doc) {
  return fontStore ? *fontStore : FontGetDefaultStore(doc);
}

// Where a text goes on in another box. Its lines are numbered as the last box had them, so the first span
// remembers the place itself.
struct Flow {
  Flow(i32 firstLine, i32 lastLine, i32 index, QSFixed boxWidth)
      : firstLine(firstLine), lastLine(lastLine), index(index), boxWidth(boxWidth) {}
  explicit Flow(CAgg::Vector& spans) {
    if (spans.empty() || !spans[0].has(RichTextSpan::sm_flowKey)) return;
    CAgg::Vector& numbers = spans[0][RichTextSpan::sm_flowKey].toVector();
    if (numbers.size() != 4) return;
    i32* const members[] = {&firstLine, &lastLine, &index, &boxWidth};
    for (size_t i = 0; i < 4; ++i) *members[i] = numbers[i].toQSInt32();
  }
  void store(CAgg::Vector& spans) const {
    if (!spans.empty())
      spans[0][RichTextSpan::sm_flowKey].toVector() = {firstLine, lastLine, index, boxWidth};
  }

  i32 firstLine = -1;  // 0 when the last box had no room for any
  i32 lastLine = 0, index = 0;
  QSFixed boxWidth = 0;
};

// Leaves the text matrix behind the run.
void showRun(CLayout& layout, const CRichTextRun& run) {
  layout.setFillColor(run.getColor());
  layout.setTextRise(run.getTextRise());
  layout.setTextFont(run.getFont(), run.getDisplayFontSize());

  const CLayout::Matrix upright = layout.getTextMatrix();
  CLayout::Matrix matrix = upright;
  if (run.isSynthItalic()) {
    // The slant is the letters' alone: applied behind the matrix it would move them by their height on the
    // page.
    hostQuenSupport_FixedMatrixConcat(&matrix, &upright, &kSlant);
    layout.setTextMatrix(matrix);
  }
  if (run.isSynthBold()) {
    layout.setStrokeColor(run.getColor());
    layout.showUnicodeSynthBold(run.getText(), run.getFontObj(), run.getFontSize());
  } else {
    layout.setTextRender(kFillText);
    layout.showUnicode(run.getText(), run.getFontObj());
  }
  matrix.c = 0;
  matrix.h = sum(matrix.h, run.getRunWidth(false));
  layout.setTextMatrix(matrix);
}

void addRules(const CRichTextRun& run, miVector<_MarkupLine>& rules) {
  if (run.getNChars() == 0) return;
  const CLayout::Rect box = run.getBBox(true);
  const QSFixed descent = run.getDisplayDescent();
  const auto addAt = [&](QSFixed y) { rules.push_back({{box.left, y}, {box.right, y}, run.getColor()}); };
  if (run.isUnderlined()) addAt(difference(box.bottom, descent / 2));
  if (run.isStrikethrough()) {
    const QSFixed third = hostQuenSupport_FixedDiv(kFixedOne, 3 * kFixedOne);
    const QSFixed ascent = sum(i64{box.top} - box.bottom, descent);
    addAt(sum(i64{run.getOrigin().v} + run.getTextRise(), hostQuenSupport_FixedMul(ascent, third)));
  }
}

}  // namespace

// --- from spans ---

QSFixed CLayout::flowRichText(CAgg& spans, _t_CosDoc* doc, const Rect& box, QSFixed* usedHeight,
                              i32& firstLine, i32& lastLine, const CosObj* fontStore,
                              FlowRichTextFlag flags) {
  const Flow before(spans.toVector());
  const QSFixed width = fixedmath::width(box);
  const bool goesOn = firstLine >= 0 && firstLine == before.firstLine;
  if (firstLine > 0 && !goesOn && before.boxWidth && before.boxWidth != width)
    hostCore_Raise(kErrBadParameter);
  const i32 skippedLines = goesOn ? firstLine : 0, start = goesOn ? before.index : 0;
  if (goesOn && lastLine == before.lastLine) lastLine = -1;
  const i32 wantedLastLine = lastLine;

  CRichTextStringTraverser traverser(spans.toVector(), storeOrDefault(fontStore, doc), false);
  CRichTextLines lines;
  lines.resize(skippedLines);
  RichTextWrapMonitor monitor(&traverser, &lines);
  // Saved spans remember the line ends of another wrap, at which this one would stop.
  monitor.setForce(true);
  EStrWrapRichText(&traverser, width, nullptr, &monitor, start, std::max(lastLine - skippedLines, 0));
  addRefsForAllFonts(lines, doc);

  Rect room = box;
  if ((flags & kFlowRichTextKeepSingleLine) && lines.size() == 1) {
    const i64 lacking = i64{lines[0].getLineHeight()} - lines[0].getLineDescent() - fixedmath::height(box);
    if (lacking > 0) room.top = sum(box.top, lacking);
  }
  const QSFixed drawn = renderRichText(room, usedHeight, lines, firstLine, lastLine, doc);
  // Only the end of the text lies elsewhere in another box; a last line of the caller's stays.
  Flow after{firstLine, lastLine == wantedLastLine ? -1 : lastLine, start, width};
  for (i32 line = skippedLines; line < firstLine; ++line) after.index += lines[line].getCharLen();
  after.store(spans.toVector());
  return drawn;
}

QSFixed CLayout::flowRichText(CAgg& spans, _t_CosDoc* doc, const Rect& box, QSFixed* usedHeight,
                              const CosObj* fontStore) {
  i32 firstLine = -1, lastLine = -1;
  return flowRichText(spans, doc, box, usedHeight, firstLine, lastLine, fontStore, kFlowRichTextNoFlags);
}

QSFixed CLayout::flowSingleLineRichText(CAgg& spans, _t_CosDoc* doc, const Rect& box, bool centreVertically,
                                        bool absolute, const CosObj* fontStore) {
  CRichTextRunVector runs;
  runs.setRunsFromCAgg(spans.toVector(), storeOrDefault(fontStore, doc));
  runs.realizeFonts(doc, nullptr, false, false);

  const QSFixed tweak = runs.getTweak(box), height = runs.getLineHeight();
  i64 top = box.top;
  if (centreVertically) top -= difference(fixedmath::height(box), height) / 2 + i64{runs.getLineDescent()};
  const QSFixed left = absolute ? box.left : 0, y = difference(top, height);
  textMoveTo(sum(left, tweak), y);

  miVector<_MarkupLine> rules;
  const QSFixed end = renderRichTextLine(sum(left, tweak), y, runs, rules, doc, nullptr, false);
  renderRichTextMarkup(rules);
  return difference(end, left);
}

// --- from lines ---

void CLayout::addRefsForAllFonts(CRichTextLines& lines, _t_CosDoc* doc) {
  for (i32 line = 0; line < lines.size(); ++line) {
    if (lines[line].empty()) continue;
    lines[line].realizeFonts(doc, nullptr, false, false);
    for (const CRichTextRun& run : lines[line])
      if (run.namesFont()) addFontResource(run.getFont(), run.getFont(), run.getFontDict());
  }
}

QSFixed CLayout::renderRichText(const Rect& box, QSFixed* usedHeight, CRichTextLines& lines, i32& firstLine,
                                i32& lastLine, _t_CosDoc* doc) {
  firstLine = std::clamp(firstLine, 0, lines.size());
  lastLine = lastLine == -1 ? lines.size() : std::clamp(lastLine, 0, lines.size());
  miVector<_MarkupLine> rules;
  QSFixed drawn = 0, previousDescent = 0, y = box.top;
  i32 line = firstLine;
  for (; line < lastLine; ++line) {
    CRichTextRunVector& runs = lines[line];
    if (runs.empty()) continue;
    const QSFixed height = runs.getLineHeight(), descent = runs.getLineDescent();
    y = difference(y, line == 0 ? height : i64{height} + descent - previousDescent);
    if (y < box.bottom) break;

    Rect lineBox;
    renderRichTextLine(sum(box.left, runs.getTweak(box)), y, runs, rules, doc, &lineBox, true);
    updateBBox(lineBox.left, lineBox.top, true);
    updateBBox(lineBox.right, lineBox.bottom, true);
    drawn = sum(drawn, height);
    previousDescent = descent;
  }
  if (!rules.empty()) renderRichTextMarkup(rules);
  if (usedHeight) *usedHeight = drawn;
  firstLine = line;
  return drawn;
}

QSFixed CLayout::renderRichTextLine(QSFixed x, QSFixed y, CRichTextRunVector& runs,
                                    miVector<_MarkupLine>& rules, _t_CosDoc* doc, Rect* lineBox,
                                    bool positionFirst) {
  if (doc) runs.realizeFonts(doc, nullptr, false, false);
  if (positionFirst) {
    Matrix matrix = getTextMatrix();
    matrix.h = x;
    matrix.v = y;
    setTextMatrix(matrix);
  }
  for (CRichTextRun& run : runs) {
    if (doc) addFontResource(run.getFont(), kNoAtom, run.getFontDict());
    showRun(*this, run);
    run.setOrigin({x, y});
    x = sum(x, run.getRunWidth(false));
    addRules(run, rules);
  }
  if (lineBox) *lineBox = runs.getLineBBox(true);
  return x;
}

void CLayout::renderRichTextMarkup(const miVector<_MarkupLine>& rules) {
  const bool wasInText = inTextBlock();
  if (wasInText) endText();
  setDash({});
  setLineWidth(kFixedOne);
  for (const auto& [start, end, colour] : rules) {
    setStrokeColor(colour);
    moveto(start);
    lineto(end);
    stroke();
  }
  if (wasInText) beginText();
}

CosObj CLayout::createXObjForRichText(CRichTextRunVector& runs, const Rect& box, _t_CosDoc* doc) {
  // Before they are measured: a run without its font has no height, and other widths.
  runs.realizeFonts(doc, nullptr, false, false);
  miVector<_MarkupLine> rules;
  beginText();
  renderRichTextLine(runs.getTweak(box), 0, runs, rules, doc, nullptr, true);
  endText();
  renderRichTextMarkup(rules);

  Rect formBox;
  QFFixedRectSet(&formBox, 0, runs.getLineDescent(), fixedmath::width(box), runs.getLineHeight());
  setBBox(formBox);
  return createStream(doc, 0);
}
