// The writer of page content. It gathers operators in memory, keeps track of the state they set, the box they
// cover and the resources they name, and turns all that into a form XObject or further contents of a page:
//
//   CLayout layout;
//   layout.setFillRGB(kFixedOne, 0, 0);
//   layout.ellipse(box);
//   layout.fill();
//   layout.addPageContents(page);
//
// A setter writes its operator only when the value changes; all other operators are always written. Their
// order is the caller's to keep. Errors of the host pass through and leave what was written before.
#pragma once

#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "host/api/textservices.h"
#include "plugin/appearance/content/graphics_state.h"
#include "plugin/foundation/text/estring.h"

class CAgg;
class CLRichText;
class CRichTextLines;
class CRichTextRunVector;
struct _MarkupLine;

enum Quadding : i32 { kQuadLeft = 0, kQuadCentre = 1, kQuadRight = 2 };

enum FlowRichTextFlag : u32 {
  kFlowRichTextNoFlags = 0,
  kFlowRichTextKeepSingleLine = 1,  // a text of one line is drawn even when it is taller than the box
};

// A string to show, and by how many thousandths of the font size the next one moves to the left.
struct _XShowRec {
  const char* string = "";
  QSFixed adjustment = 0;
};

class CLayout {
 public:
  // A coordinate, a length or an angle in radians: a fixed number or a double.
  struct Number {
    Number(QSFixed value) : fixed(value), real(fixedToSingle(value)) {}
    Number(double value) : fixed(fixedFromDouble(value)), real(value) {}
    QSFixed fixed = 0;
    double real = 0;
  };
  using Point = _t_QSFixedPoint;
  using Rect = _t_QSFixedRect;
  using Matrix = _t_QSFixedMatrix;
  using Colour = _t_PDColorValueRec;
  using Resources = miList<ComplexTextResource>;  // newest first; `next` isn't used

  CLayout() { Restart(); }
  // Makes room for a new content. The opacities that were set stay among its resources, and the text
  // services stay ready.
  void Restart();

  // --- the content as text; each operand is followed by a blank ---

  void getDesc(_EStrRec* out) const { EStrAssign(out, m_content); }
  void setDesc(const _EStrRec* content);

  void addQSFixed(QSFixed number);
  void addInt(i32 number);
  void addPoint(QSFixed x, QSFixed y);
  void addName(Atom name);
  // With a length above 0 that many bytes; else up to the terminator, and without FE FF in front.
  void addString(const char* bytes, i32 length = 0);
  // Raises kErrBadParameter when it holds a stream or itself.
  void addDict(CosObj dict);
  // As it is.
  void catString(std::string_view text);

  // --- the box around what was drawn, in the space in which the content begins. Text doesn't count ---

  // Takes in a point of the current space, when `stroked` with half the line width around it.
  void updateBBox(QSFixed x, QSFixed y, bool stroked);
  Rect getBBox() const { return m_box; }
  void setBBox(const Rect& box);
  // As a form gets it: with room for the widest line, unless it was set and hasn't grown since.
  Rect getAdjustedBBox() const;
  QSFixed getMaxLineWidth() const { return m_maxLineWidth; }

  // --- whether a form of this content is a transparency group ---

  void makeTransparencyGroup(bool isolated, bool knockout) { m_group = {isolated, knockout}; }
  void makeNotTransparencyGroup() { m_group.reset(); }
  bool isTransparencyGroup() const { return m_group.has_value(); }
  bool isIsolated() const { return m_group && m_group->isolated; }
  bool isKnockedOut() const { return m_group && m_group->knockout; }

  // --- resources ---

  // The object is entered under the key, or under its name for kNoAtom; of several the first stays. A font or
  // pattern without an object is that of this name in the document's default store.
  void addResource(Atom type, Atom name, Atom key, CosObj object);
  void addFontResource(Atom name, Atom key, CosObj font);
  void addPatternResource(Atom name, Atom key, CosObj pattern);
  void addColorSpaceResource(Atom name, Atom key, CosObj colourSpace);
  void addXObjectResource(Atom name, Atom key, CosObj xobject);
  // The prefix, and how many resources of this type there are.
  Atom generateResourceName(Atom type, const char* prefix) const;
  // Those of complex text included. With `detach` the writer forgets them.
  Resources getResourceList(bool detach);

  // --- the graphics state ---

  void gsave();
  // Nothing without a gsave before it.
  void grestore();
  // Brings colours and everything about lines back to what a content begins with.
  void resetGState();
  void concatMatrix(const Matrix& matrix);
  void setFlat(QSFixed flatness);
  void setLineCap(i32 cap);
  void setDash(const _DashRec& dash);
  void setLineJoin(i32 join);
  void setLineWidth(QSFixed width);
  void setMiterLimit(QSFixed limit);

  Matrix getMatrix() const { return state().matrix; }
  Point getCurrentPoint() const { return state().currentPoint; }
  QSFixed getFlat() const { return state().flatness; }
  i32 getLineCap() const { return state().lineCap; }
  _DashRec getDash() const { return state().dash; }
  i32 getLineJoin() const { return state().lineJoin; }
  QSFixed getLineWidth() const { return state().lineWidth; }
  QSFixed getMiterLimit() const { return state().miterLimit; }

  // --- colours ---

  // The colour "none" writes nothing, and paths are then not filled, or not stroked.
  void setFillColor(const Colour& colour) { setColour(Side::kFill, colour); }
  void setStrokeColor(const Colour& colour) { setColour(Side::kStroke, colour); }
  void setFillGray(QSFixed gray);
  void setStrokeGray(QSFixed gray);
  void setFillRGB(QSFixed red, QSFixed green, QSFixed blue);
  void setStrokeRGB(QSFixed red, QSFixed green, QSFixed blue);
  void setFillCMYK(QSFixed cyan, QSFixed magenta, QSFixed yellow, QSFixed black);
  void setStrokeCMYK(QSFixed cyan, QSFixed magenta, QSFixed yellow, QSFixed black);

  void setFillColorSpace(Atom name) { setColourSpace(Side::kFill, name); }
  void setStrokeColorSpace(Atom name) { setColourSpace(Side::kStroke, name); }
  // A colour of the space that was chosen; the pattern may be kNoAtom. Always written.
  void setFillColorN(Atom pattern, std::span<const QSFixed> components = {});
  void setStrokeColorN(Atom pattern, std::span<const QSFixed> components = {});
  void setFillColorN(Atom pattern, const Colour& colour);
  void setStrokeColorN(Atom pattern, const Colour& colour);

  // kNoOpacity and kNoAtom leave a value as it is. Each change adds a resource: R0, R1, …
  void setOpacities(QSFixed fill, QSFixed stroke, Atom blend);
  void setFillOpacity(QSFixed opacity, Atom blend) { setOpacities(opacity, kNoOpacity, blend); }
  void setStrokeOpacity(QSFixed opacity, Atom blend) { setOpacities(kNoOpacity, opacity, blend); }
  void setBlendMode(Atom blend) { setOpacities(kNoOpacity, kNoOpacity, blend); }

  // Black while a colour of a named space is in force.
  Colour getFillColor() const { return state().fill.colour; }
  Colour getStrokeColor() const { return state().stroke.colour; }
  Atom getFillColorSpace() const { return state().fill.colourSpace; }
  Atom getStrokeColorSpace() const { return state().stroke.colourSpace; }
  QSFixed getFillOpacity() const { return state().fill.opacity; }
  QSFixed getStrokeOpacity() const { return state().stroke.opacity; }
  Atom getBlendMode() const { return state().blendMode; }

  // --- paths ---

  void moveto(const Point& to);
  void moveto(Number x, Number y) { moveto({x.fixed, y.fixed}); }
  void lineto(const Point& to);
  void lineto(Number x, Number y) { lineto({x.fixed, y.fixed}); }
  // To each point in turn: x, y, x, y, …
  void linetoEx(std::span<const double> coordinates);
  void curveto(const Point& first, const Point& second, const Point& to);
  void curveto(Number x1, Number y1, Number x2, Number y2, Number x3, Number y3);
  // The first control point is the current point.
  void curvetoV(const Point& second, const Point& to);
  void curvetoV(QSFixed x2, QSFixed y2, QSFixed x3, QSFixed y3) { curvetoV({x2, y2}, {x3, y3}); }
  // The second control point is the end.
  void curvetoY(const Point& first, const Point& to);
  void curvetoY(QSFixed x1, QSFixed y1, QSFixed x3, QSFixed y3) { curvetoY({x1, y1}, {x3, y3}); }
  void rect(const Rect& rectangle);
  void rect(QSFixed x, QSFixed y, QSFixed width, QSFixed height);
  void rect(double x, double y, double width, double height);
  void closePath();

  // Each paints as far as its colours aren't "none", and ends the path in any case.
  void stroke();
  void closePathStroke();
  void fill() { fillBy("f"); }
  void eofill() { fillBy("f*"); }
  void fillStroke() { fillAndStrokeBy("B", "f", false); }
  void eofillStroke() { fillAndStrokeBy("B*", "f*", false); }
  void closePathFillStroke() { fillAndStrokeBy("b", "f", true); }
  void closePathEOFillStroke() { fillAndStrokeBy("b*", "f*", true); }
  void newPath() { addOperator("n"); }
  void clip() { addOperator("W"); }
  void eoclip() { addOperator("W*"); }

  // --- shapes ---

  // Counterclockwise from one angle to the other, one turn at most; with `reverse` the same arc from its
  // other end. Without `moveFirst` it goes on from the current point. Nothing for a sweep of zero or for
  // values that aren't finite.
  void arcto(Number x, Number y, Number radius, Number from, Number to, bool reverse, bool moveFirst);
  void arcto(const Point& centre, Number radius, Number from, Number to, bool reverse, bool moveFirst);
  // A subpath of its own, closed by its chord.
  void arc(Number x, Number y, Number radius, Number from, Number to);
  void arc(const Point& centre, Number radius, Number from, Number to);
  // A curve from the current point. It leaves the chord at this angle, with control points this share of the
  // chord's length away from its ends.
  void bulgeto(const Point& to, double share, double angle);
  void bulgeto(QSFixed x, QSFixed y, double share, double angle) { bulgeto({x, y}, share, angle); }
  // Grows the box as such a curve would, and writes nothing.
  void updateBulgeto(const Point& from, const Point& to, double share, double angle);
  void updateBulgeto(QSFixed x0, QSFixed y0, QSFixed x1, QSFixed y1, double share, double angle);
  // A negative radius is the largest possible.
  void roundRect(Number x, Number y, Number width, Number height, Number radius);
  void roundRect(const Rect& rectangle, QSFixed radius);
  void ellipse(Number x, Number y, Number width, Number height);
  void ellipse(const Rect& rectangle);

  // --- text that the caller places ---

  void beginText();
  void endText();
  bool inTextBlock() const { return m_isInText; }
  void setTextCharacterSpacing(QSFixed spacing);
  void setTextWordSpacing(QSFixed spacing);
  void setTextHorizontalScaling(QSFixed percent);
  void setTextLeading(QSFixed leading);
  // The font itself is the caller's to add as a resource.
  void setTextFont(Atom font, QSFixed size);
  void setTextMatrix(const Matrix& matrix);
  void setTextRender(i32 mode);
  void setTextRise(QSFixed rise);

  QSFixed getTextCharacterSpacing() const { return state().characterSpacing; }
  QSFixed getTextWordSpacing() const { return state().wordSpacing; }
  QSFixed getTextHorizontalScaling() const { return state().horizontalScaling; }
  QSFixed getTextLeading() const { return state().leading; }
  // Answers the size. Both may be null.
  QSFixed getTextFont(Atom* font = nullptr, QSFixed* size = nullptr) const;
  // It stands at the start of the line: shown text doesn't move it, and moves count without its scaling.
  Matrix getTextMatrix() const { return state().textMatrix; }
  i32 getTextRender() const { return state().textRender; }
  QSFixed getTextRise() const { return state().textRise; }

  // From the start of the current line.
  void textMoveTo(QSFixed dx, QSFixed dy);
  void textMoveToSetLeading(QSFixed dx, QSFixed dy);
  void nextLine();

  // Codes of the font, as addString takes them. `adjust` moves a string to the right by that many points.
  void show(const char* bytes, QSFixed adjust = 0, i32 length = 0);
  void showGlyphs(std::span<const u16> glyphs);
  void xShow(std::span<const _XShowRec> pieces);
  void nextLineSetWordCharSpacingShow(QSFixed wordSpacing, QSFixed characterSpacing, const char* bytes);
  // Text in any encoding, which stays as it is.
  void showUnicode(const _EStrRec* text, _t_PDFont* font, QSFixed adjust = 0);
  void nextLineShowUnicode(const _EStrRec* text, _t_PDFont* font, QSFixed adjust = 0);
  // Outlines the letters with half the font's stem width; render mode and line width stay so.
  void showUnicodeSynthBold(const _EStrRec* text, _t_PDFont* font, QSFixed size, QSFixed adjust = 0);
  // Turns the text into the codes that show it in this font, without its line ends.
  static void scrubEStrForShow(_EStrRec* text, _t_PDFont* font);

  // --- complex text, which the host lays out. Its fonts become resources by themselves ---

  // Comes first; the others raise kErrFailed without it, and kErrBadParameter for attributes of font size 0.
  // Raises kErrNotAvailable when the host has no text services.
  void initComplexLayout(_t_CosDoc* doc, u16 flag);
  // Owned by the writer.
  _t_LayoutContext* ensureLayoutContext() const;
  void setComplexTextAttrs(const QTSTextAttributesRec& attributes, u16 flag);
  // Without wrapping.
  void measureComplexText(const _EStrRec* text, const QTSTextAttributesRec& attributes, QSFixed& width,
                          QSFixed& height);
  // Of the text that was flowed last.
  void getComplexTextExtent(Rect& extent, u16 flag);
  // The largest font size that fits. The attributes may be null, a bound of 0 is none.
  QSFixed autosizeComplexText(const _EStrRec* text, const QTSTextAttributesRec* attributes, QSFixed width,
                              QSFixed height, u16 flag, QSFixed minimum, QSFixed maximum);

  // Each wraps from the top of the box and leaves out the lines below it. Not between beginText and endText.
  void flowComplexText(const _EStrRec* text, const QTSTextAttributesRec& attributes, const Rect& box,
                       u16 flag);
  void flowComplexRichText(const CAgg& spans, const QTSTextAttributesRec& attributes, const Rect& box,
                           u16 flag);
  // Raises kErrFailed for a text that couldn't be prepared.
  void flowComplexRichText(const CLRichText& text, const Rect& box, u16 flag, u16& overflow);
  void flowComplexRichTextString(_t_QSTextRec* text, const QTSTextAttributesRec& attributes, const Rect& box,
                                 u16 flag);
  // The text that was measured last.
  void emitComplexText(const Rect& box, u16 flag);
  // As far as the host can: ours draws none.
  void drawBarcode(const QTSBarcodeAttributesRec& barcode, const QTSTextAttributesRec& attributes,
                   const Rect& box);
  // Takes over the resources of what was flowed. Whatever reads the resources does it first.
  void commitComplexLayout();

  // Notes, without writing anything, that operators from elsewhere left a text object open with this font.
  void doFudgeState(Atom font, QSFixed size);
  void primeFudgeForLayoutState(const _t_QSTextRec* key, i32 value);

  // --- plain text, wrapped and fitted here; defined in library/text ---
  // The char texts are PDF text strings. Fonts are the caller's to add, under CLayoutGetFontName. All but
  // flowXObjVector stand between beginText and endText, and take the rectangle from the start of the current
  // line. Those that answer a number answer the height of their lines.

  // The largest size between the bounds at which the text fits, give or take the precision (0: the usual
  // one); -1 when it doesn't fit at all.
  static QSFixed stringMaxFontSize(const char* text, _t_PDFont* font, QSFixed width, QSFixed height,
                                   bool multiline, QSFixed minSize, QSFixed maxSize, QSFixed precision);
  // Sets the font at the largest size that fits, or at the smallest, and flows.
  QSFixed flowEx(const char* text, CosObj font, const Rect& box, Quadding quadding, bool multiline,
                 QSFixed minSize, QSFixed maxSize);
  // At the current size, with the lines that begin inside the box; all of them when their height is asked
  // for.
  QSFixed flow(const char* text, CosObj font, const Rect& box, Quadding quadding, bool multiline,
               QSFixed* outHeight = nullptr);
  QSFixed flowVector(const miVector<CEStr>& lines, i32 firstLine, CosObj font, const Rect& box,
                     Quadding quadding);
  void flowLine(const _EStrRec* line, _t_PDFont* font, QSFixed width, Quadding quadding);
  // Draws the forms Line0, Line1, … one below the other, and with `makeForms` makes them, font and all. The
  // current matrix stays at the last one, and the names serve one text only.
  QSFixed flowXObjVector(const miVector<CEStr>& lines, CosObj font, QSFixed fontSize, const Rect& box,
                         Quadding quadding, bool makeForms);
  // One character in the middle of each cell, as far as there are cells. An error ends it quietly.
  void comb(const char* text, _t_PDFont* font, QSFixed fontSize, const Rect& box, i32 cells,
            Quadding quadding);

  // --- rich text, wrapped here; defined in library/rich_text ---
  // All but createXObjForRichText stand between beginText and endText. A null store is the default one.

  // Both answer the height drawn, which usedHeight gets too unless it is null. -1 as the first or last line
  // means from the start, or to the end; firstLine becomes the line with which another box goes on. That may
  // have another width; any other line behind the first is refused with kErrBadParameter there.
  QSFixed flowRichText(CAgg& spans, _t_CosDoc* doc, const Rect& box, QSFixed* usedHeight, i32& firstLine,
                       i32& lastLine, const CosObj* fontStore, FlowRichTextFlag flags);
  QSFixed flowRichText(CAgg& spans, _t_CosDoc* doc, const Rect& box, QSFixed* usedHeight,
                       const CosObj* fontStore);
  // Without wrapping. Answers the x behind the line.
  QSFixed flowSingleLineRichText(CAgg& spans, _t_CosDoc* doc, const Rect& box, bool centreVertically,
                                 bool absolute, const CosObj* fontStore);
  void addRefsForAllFonts(CRichTextLines& lines, _t_CosDoc* doc);
  QSFixed renderRichText(const Rect& box, QSFixed* usedHeight, CRichTextLines& lines, i32& firstLine,
                         i32& lastLine, _t_CosDoc* doc);
  // Answers the x behind the line, and adds its underlines and strikethroughs to the rules. The document and
  // the line box may be null.
  QSFixed renderRichTextLine(QSFixed x, QSFixed y, CRichTextRunVector& runs, miVector<_MarkupLine>& rules,
                             _t_CosDoc* doc, Rect* lineBox, bool positionFirst);
  void renderRichTextMarkup(const miVector<_MarkupLine>& rules);
  CosObj createXObjForRichText(CRichTextRunVector& runs, const Rect& box, _t_CosDoc* doc);

  // --- images of 8 bits a component, row after row. Each raises kErrBadParameter for a side of 0 or less,
  // and error 2 for more than 2 GiB ---

  static CosObj createGrayImageXObject(_t_CosDoc* doc, i32 width, i32 height, _t_QSStmRec* data);
  static CosObj createRGBImageXObject(_t_CosDoc* doc, i32 width, i32 height, _t_QSStmRec* data);
  // Four bytes a pixel, alpha first. The null object when the data run short.
  static CosObj createARGBImageXObject(_t_CosDoc* doc, i32 width, i32 height, _t_QSStmRec* data);
  // A form of the unit square that draws all such images in the data over one another, up to the first that
  // fails; the null object without any.
  static CosObj createLayeredARGBImageXObject(_t_CosDoc* doc, i32 width, i32 height, _t_QSStmRec* data);

  // --- marked content. Properties that are no dictionary are none ---

  void mcPoint(Atom tag, CosObj properties, bool inlineProperties);
  // Begins a sequence; the tag kNoAtom ends one.
  void mcSequence(Atom tag, CosObj properties, bool inlineProperties);

  // --- forms ---

  // With `grow` the box takes in that of the XObject resource of this name.
  void doForm(Atom name, bool grow);
  // A form that draws this one with the opacity and the blend mode; the form itself when they change nothing.
  static CosObj maybeWrapForOpacity(CosObj form, QSFixed opacity, Atom blend);
  // Of such a wrapper the group inside, which draws the form as it was; any other form itself.
  static CosObj maybeUnwrapFromOpacity(CosObj form);

  // --- into a document; the writer keeps its content ---

  // Adds the resources to the dictionary. Raises kErrFailed for a font or pattern that can't be made.
  void createResources(_t_CosDoc* doc, CosObj resources) const;
  static CosObj createOpacityExtGState(_t_CosDoc* doc, QSFixed fill, QSFixed stroke, Atom blend);
  // A stream of the content alone. The null object when that is empty or the host fails.
  CosObj createRawStream(_t_CosDoc* doc) const;
  // A form XObject whose box, turned by these degrees, begins at the origin. The null object likewise.
  CosObj createStream(_t_CosDoc* doc, i16 rotation);
  // Draws behind the page's contents, in the state that they leave. No other page changes.
  void addPageContents(_t_PDPage* page);
  // A new page of the appearance's box, contents and resources, for the caller to release; null when the
  // host makes none.
  static _t_PDPage* createPDPageFromCosApp(_t_PDDoc* doc, i32 after, CosObj appearance);

 private:
  enum class Side { kFill, kStroke };
  struct OpacityInfoRec {
    QSFixed fill = kNoOpacity, stroke = kNoOpacity;
    Atom blend = kNoAtom;
  };
  struct Group {
    bool isolated = false, knockout = false;
  };
  struct DestroyContext {
    void operator()(_t_LayoutContext* context) const;
  };

  _GStateRec& state() { return m_states.back(); }
  const _GStateRec& state() const { return m_states.back(); }
  _GStateRec::Paint& paint(Side side) { return side == Side::kFill ? state().fill : state().stroke; }
  static Atom numberedName(std::string_view prefix, size_t number);
  static Atom opacityName(size_t number) { return numberedName("R", number); }

  void addOperand(std::string_view text);
  void addOperator(std::string_view name, std::initializer_list<QSFixed> operands = {});
  void setNumber(QSFixed& current, QSFixed value, std::string_view name);
  void setInteger(i32& current, i32 value, std::string_view name);
  void growBoxBy(const Rect& rectangle, bool stroked);

  void setColour(Side side, const Colour& colour);
  void setColourSpace(Side side, Atom name);
  void setColourN(Side side, Atom pattern, std::span<const QSFixed> components);
  void forgetColour(Side side);

  void addSegment(std::string_view name, std::initializer_list<Point> points);
  bool paints(Side side);
  void fillBy(std::string_view name);
  void strokeBy(std::string_view name, bool closes);
  void fillAndStrokeBy(std::string_view name, std::string_view fillAlone, bool closes);

  void moveLineOrigin(i64 dx, i64 dy);
  void showOperand(std::string_view string, QSFixed adjust);
  template <class Flow>
  void appendFlow(Flow flow);
  void commitPendingText();
  bool addTag(Atom tag, CosObj properties, bool inlineProperties);

  CEStr m_content;
  miVector<_GStateRec> m_states;  // never empty; the last is in force
  Resources m_resources;
  miVector<OpacityInfoRec> m_opacities;
  std::optional<Group> m_group;

  Rect m_box;
  bool m_hasBoxGrown = false;
  QSFixed m_maxLineWidth = 0;

  bool m_isInText = false;
  Point m_lineOrigin;
  std::optional<u32> m_textMatrixSetAt;  // the content's length behind the last "BT" or "Tm"

  std::unique_ptr<_t_LayoutContext, DestroyContext> m_textContext;
  _t_CosDoc* m_textDocument = nullptr;
};

// The name under which the document's store has this font: "Helv" for Helvetica. Raises error 1 for a
// dictionary that is no font, or has no name.
Atom CLayoutGetFontName(CosObj font);

// Stores the matrix that turns a box of this size, which begins at the origin, by 0, 90, 180 or 270 degrees
// back onto the origin; all zero for any other angle. Answers the rotation.
i16 CLayoutGetFormMatrix(i16 rotation, const _t_QSFixedRect& box, _t_QSFixedMatrix* out);
