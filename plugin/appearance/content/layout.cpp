// The writer's text, box and list of resources.
#include "plugin/appearance/content/layout.h"

#include <algorithm>

#include "plugin/appearance/content/fixed_sums.h"
#include "plugin/appearance/content/operands.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_stream.h"

namespace {

// Turned inside out as far as can be, so that the first point becomes all four sides.
constexpr _t_QSFixedRect kNothingDrawn{INT32_MAX, INT32_MIN, INT32_MIN, INT32_MAX};
// In units of 1/65536: rounding must not cut into the outermost line.
constexpr QSFixed kRoundingMargin = 10;

}  // namespace

void CLayout::Restart() {
  m_content = EStrNewImpl(nullptr, kESPDFDoc);
  // Leaves one fresh record on the stack, because state() takes the last one without asking
  // whether there is any. Saved states without a grestore go with the old content.
  m_states = {_GStateRec()};
  m_resources.clear();
  m_group.reset();
  // Also clears the growth flag, so getAdjustedBBox doesn't widen a box in which nothing was
  // drawn.
  setBBox(kNothingDrawn);
  m_maxLineWidth = 0;
  m_isInText = false;
  m_textMatrixSetAt.reset();
}

// --- the content as text ---

void CLayout::setDesc(const _EStrRec* content) {
  EStrSetBytes(m_content, EStrGetBytes(content), kESUCS2);
  // The mark is a length within the old content and means nothing in the new one. The remembered
  // graphics state stays as it was, whatever operators the new content holds.
  m_textMatrixSetAt.reset();
}

void CLayout::addQSFixed(QSFixed number) { addOperand(numberOperand(number)); }
void CLayout::addInt(i32 number) { addOperand(std::to_string(number)); }
void CLayout::addName(Atom name) { addOperand(WritePDFAtom(name)); }
void CLayout::addString(const char* bytes, i32 length) { addOperand(stringOperand(bytes, length)); }
void CLayout::addDict(CosObj dict) { addOperand(objectOperand(dict)); }

void CLayout::addPoint(QSFixed x, QSFixed y) {
  addQSFixed(x);
  addQSFixed(y);
}

void CLayout::catString(std::string_view text) {
  // The size goes along because a string_view need not end in a zero.
  EStrCatWithSize(m_content, text.data(), saturate<u32>(text.size()));
}

void CLayout::addOperand(std::string_view text) {
  catString(text);
  catString(" ");
}

// Operands come before their operator, as PDF wants them: x, y and the name "m" become one line,
// "x y m".
void CLayout::addOperator(std::string_view name, std::initializer_list<QSFixed> operands) {
  for (const QSFixed operand : operands) addQSFixed(operand);
  catString(name);
  catString("\n");
}

void CLayout::setNumber(QSFixed& current, QSFixed value, std::string_view name) {
  if (value == current) return;
  addOperator(name, {value});
  // Noted only after the operator is written, so an error on the way leaves the old value and the
  // next call writes again.
  current = value;
}

void CLayout::setInteger(i32& current, i32 value, std::string_view name) {
  if (value == current) return;
  addInt(value);
  addOperator(name);
  current = value;
}

// --- the box ---

void CLayout::updateBBox(QSFixed x, QSFixed y, bool stroked) {
  const Matrix& matrix = state().matrix;
  // The line width is in current units and the box in those of the start. A width of 4 with a = 3
  // and b = 0 has a half line of 2 and a margin of 6.
  const QSFixed scale = std::max(fixedmath::distance(matrix.a, 0), fixedmath::distance(matrix.b, 0));
  const QSFixed halfLine = hostQuenSupport_FixedDiv(state().lineWidth, 2 * kFixedOne);
  const QSFixed margin = stroked ? hostQuenSupport_FixedMul(halfLine, scale) : 0;
  Point point{x, y};
  hostQuenSupport_FixedMatrixTransformPoint(&point, &matrix, &point);

  const auto moveSide = [this](QSFixed& side, QSFixed to) {
    // A point inside the box changes no side, so a box that was set still counts as not grown.
    m_hasBoxGrown |= to != side;
    side = to;
  };
  moveSide(m_box.left, std::min(m_box.left, fixedmath::difference(point.h, margin)));
  moveSide(m_box.right, std::max(m_box.right, fixedmath::sum(point.h, margin)));
  moveSide(m_box.bottom, std::min(m_box.bottom, fixedmath::difference(point.v, margin)));
  moveSide(m_box.top, std::max(m_box.top, fixedmath::sum(point.v, margin)));
}

// All four corners: under a matrix that turns or slants, any may be the outermost.
void CLayout::growBoxBy(const Rect& rectangle, bool stroked) {
  for (const QSFixed x : {rectangle.left, rectangle.right})
    for (const QSFixed y : {rectangle.bottom, rectangle.top}) updateBBox(x, y, stroked);
}

void CLayout::setBBox(const Rect& box) {
  m_box = box;
  m_hasBoxGrown = false;
}

CLayout::Rect CLayout::getAdjustedBBox() const {
  Rect box = m_box;
  if (!m_hasBoxGrown) return box;
  // Half the widest line: a width of 4 gives 2, plus 10/65536. The negative inset below moves the
  // sides outwards.
  const QSFixed margin = hostQuenSupport_FixedMul(m_maxLineWidth, kFixedOne / 2) + kRoundingMargin;
  QFFixedRectInset(&box, -margin, -margin);
  return box;
}

// --- resources ---

void CLayout::addResource(Atom type, Atom name, Atom key, CosObj object) {
  // The object isn't compared, so a second one under the same type, name and key is dropped. A key
  // of kNoAtom and one equal to the name count as different here.
  const auto isSame = [&](const ComplexTextResource& other) {
    return other.type == type && other.name == name && other.key == key;
  };
  if (std::ranges::none_of(m_resources, isSame)) m_resources.push_front({type, name, key, object});
}

void CLayout::addFontResource(Atom name, Atom key, CosObj font) { addResource(Font_K, name, key, font); }

void CLayout::addPatternResource(Atom name, Atom key, CosObj pattern) {
  addResource(Pattern_K, name, key, pattern);
}

void CLayout::addColorSpaceResource(Atom name, Atom key, CosObj colourSpace) {
  addResource(ColorSpace_K, name, key, colourSpace);
}

void CLayout::addXObjectResource(Atom name, Atom key, CosObj xobject) {
  addResource(XObject_K, name, key, xobject);
}

// With two fonts in the list, the prefix "F" gives "F2". The count rises only when a resource is
// added, so asking twice in between gives the same name twice.
Atom CLayout::generateResourceName(Atom type, const char* prefix) const {
  return numberedName(prefix,
                      static_cast<size_t>(std::ranges::count(m_resources, type, &ComplexTextResource::type)));
}

Atom CLayout::numberedName(std::string_view prefix, size_t number) {
  return hostCore_AtomFromString((std::string(prefix) + std::to_string(number)).c_str());
}

CLayout::Resources CLayout::getResourceList(bool detach) {
  // Must come before the list is read, since the fonts of flowed complex text enter it only here.
  commitPendingText();
  // Detaching leaves an empty list, so generateResourceName counts from 0 again; otherwise the
  // caller gets a copy.
  return detach ? std::exchange(m_resources, {}) : m_resources;
}
