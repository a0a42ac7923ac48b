// The writer's operators for the graphics state: lines, colours, opacities.
#include "plugin/appearance/content/layout.h"
#include "plugin/foundation/geometry/colour.h"

namespace {

_t_PDColorValueRec grayColour(QSFixed gray) { return {kGray, {gray}}; }

_t_PDColorValueRec rgbColour(QSFixed red, QSFixed green, QSFixed blue) {
  return red == green && green == blue ? grayColour(red) : _t_PDColorValueRec{kRGB, {red, green, blue}};
}

std::span<const QSFixed> componentsOf(const _t_PDColorValueRec& colour) {
  return std::span(colour.value).first(colour.space == kRGB ? 3 : colour.space == kCMYK ? 4 : 1);
}

}  // namespace

void CLayout::gsave() {
  addOperator("q");
  m_states.push_back(state());
}

void CLayout::grestore() {
  if (m_states.size() == 1) return;
  addOperator("Q");
  m_states.pop_back();
}

void CLayout::resetGState() {
  const _GStateRec initial;
  setFillColor(initial.fill.colour);
  setStrokeColor(initial.stroke.colour);
  setFlat(initial.flatness);
  setLineCap(initial.lineCap);
  setDash(initial.dash);
  setLineJoin(initial.lineJoin);
  setLineWidth(initial.lineWidth);
  setMiterLimit(initial.miterLimit);
}

void CLayout::concatMatrix(const Matrix& matrix) {
  addOperator("cm", {matrix.a, matrix.b, matrix.c, matrix.d, matrix.h, matrix.v});
  hostQuenSupport_FixedMatrixConcat(&state().matrix, &state().matrix, &matrix);
}

// --- lines ---

void CLayout::setFlat(QSFixed flatness) { setNumber(state().flatness, flatness, "i"); }
void CLayout::setLineCap(i32 cap) { setInteger(state().lineCap, cap, "J"); }
void CLayout::setLineJoin(i32 join) { setInteger(state().lineJoin, join, "j"); }
void CLayout::setLineWidth(QSFixed width) { setNumber(state().lineWidth, width, "w"); }
void CLayout::setMiterLimit(QSFixed limit) { setNumber(state().miterLimit, limit, "M"); }

void CLayout::setDash(const _DashRec& dash) {
  if (dash == state().dash) return;
  catString("[");
  for (const QSFixed entry : dash.entries) addQSFixed(entry);
  catString("] ");
  addOperator("d", {dash.phase});
  state().dash = dash;
}

// --- colour values ---

void CLayout::setFillGray(QSFixed gray) { setFillColor(grayColour(gray)); }
void CLayout::setStrokeGray(QSFixed gray) { setStrokeColor(grayColour(gray)); }

void CLayout::setFillRGB(QSFixed red, QSFixed green, QSFixed blue) {
  setFillColor(rgbColour(red, green, blue));
}

void CLayout::setStrokeRGB(QSFixed red, QSFixed green, QSFixed blue) {
  setStrokeColor(rgbColour(red, green, blue));
}

// Never as a gray: ink counts from white, gray from black.
void CLayout::setFillCMYK(QSFixed cyan, QSFixed magenta, QSFixed yellow, QSFixed black) {
  setFillColor({kCMYK, {cyan, magenta, yellow, black}});
}

void CLayout::setStrokeCMYK(QSFixed cyan, QSFixed magenta, QSFixed yellow, QSFixed black) {
  setStrokeColor({kCMYK, {cyan, magenta, yellow, black}});
}

void CLayout::setColour(Side side, const Colour& colour) {
  _GStateRec::Paint& current = paint(side);
  if (current.isColourKnown && QFPDColorValueEqual(&colour, &current.colour)) return;
  if (!QFPDColorValueIs(&colour, kNoColour)) {
    char script[kColourScriptSize];
    addOperator(QFPDColorValueGetScript(&colour, script, side == Side::kStroke));
    current.colourSpace = kNoAtom;
  }
  current.colour = colour;
  current.isColourKnown = true;
}

// --- colours of named spaces ---

void CLayout::setColourSpace(Side side, Atom name) {
  if (name == paint(side).colourSpace) return;
  addName(name);
  addOperator(side == Side::kFill ? "cs" : "CS");
  paint(side).colourSpace = name;
  forgetColour(side);
}

void CLayout::setFillColorN(Atom pattern, std::span<const QSFixed> components) {
  setColourN(Side::kFill, pattern, components);
}

void CLayout::setStrokeColorN(Atom pattern, std::span<const QSFixed> components) {
  setColourN(Side::kStroke, pattern, components);
}

void CLayout::setFillColorN(Atom pattern, const Colour& colour) {
  setFillColorN(pattern, componentsOf(colour));
}

void CLayout::setStrokeColorN(Atom pattern, const Colour& colour) {
  setStrokeColorN(pattern, componentsOf(colour));
}

void CLayout::setColourN(Side side, Atom pattern, std::span<const QSFixed> components) {
  for (const QSFixed component : components) addQSFixed(component);
  if (pattern == kNoAtom) {
    addOperator(side == Side::kFill ? "sc" : "SC");
  } else {
    addName(pattern);
    addOperator(side == Side::kFill ? "scn" : "SCN");
  }
  forgetColour(side);
}

void CLayout::forgetColour(Side side) {
  paint(side).colour = {};
  paint(side).isColourKnown = false;
}

// --- opacities ---

void CLayout::setOpacities(QSFixed fill, QSFixed stroke, Atom blend) {
  const QSFixed newFill = fill < 0 ? getFillOpacity() : fill;
  const QSFixed newStroke = stroke < 0 ? getStrokeOpacity() : stroke;
  const Atom newBlend = blend == kNoAtom ? getBlendMode() : blend;
  if (newFill == getFillOpacity() && newStroke == getStrokeOpacity() && newBlend == getBlendMode()) return;

  addName(opacityName(m_opacities.size()));
  addOperator("gs");
  m_opacities.push_back({fill, stroke, blend});
  state().fill.opacity = newFill;
  state().stroke.opacity = newStroke;
  state().blendMode = newBlend;
}
