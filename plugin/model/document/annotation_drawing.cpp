#include "plugin/model/document/annotation_drawing.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

#include "host/api/forms.h"
#include "host/api/verane.h"
#include "plugin/core/drawn_by_viewers.h"
#include "plugin/core/exported_tables.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

template <size_t count>
using Numbers = std::array<double, count>;

// Raises where one isn't there.
template <size_t count>
Numbers<count> numbersOf(CCosArray array) {
  Numbers<count> numbers;
  for (size_t i = 0; i < count; ++i) numbers[i] = hostCos_DoubleValue(array.get(static_cast<i32>(i)));
  return numbers;
}

// Two opposite corners; without extent when they can't be read.
Numbers<4> cornersOf(CCosDict dict, Atom key) {
  return guard([&] { return numbersOf<4>(dict.get(key)); }, fail(Numbers<4>()));
}

// Single precision, in which many programs reckon, leaves a little more or less than 1. Letters are drawn
// sharper without that.
double withoutNoise(double scale) { return std::abs(scale - 1) < 1e-5 ? 1 : scale; }

// Puts the appearance's box over the annotation's rectangle, middle on middle.
PlacingMatrix placementOf(CosObj annotation, CCosDict appearance) {
  const Numbers<4> rect = cornersOf(annotation, Rect_K), box = cornersOf(appearance, BBox_K);
  const CCosObj given = appearance.get(Matrix_K);
  const PlacingMatrix own = given.getType() == kCosArray ? numbersOf<6>(given) : kInPlace;
  PlacingMatrix placement = {};
  for (const size_t axis : {0, 1}) {
    const double across = own[axis] * (box[2] - box[0]), up = own[axis + 2] * (box[3] - box[1]);
    const double middle = own[axis] * box[0] + own[axis + 2] * box[1] + own[axis + 4] + (across + up) / 2;
    const double extent = std::abs(across) + std::abs(up);
    const double scale = extent > 0 ? withoutNoise(std::abs(rect[axis + 2] - rect[axis]) / extent) : 0;
    placement[3 * axis] = scale;
    placement[axis + 4] = std::round(((rect[axis] + rect[axis + 2]) / 2 - scale * middle) * 1e4) / 1e4;
  }
  return placement;
}

std::string numberText(QSFixed number) {
  char digits[32];
  hostQuenSupport_FixedToCString(number, digits, sizeof digits, 4);
  return std::string(digits) + ' ';
}

// Ten digits that count, whatever the scale. Page content knows no exponents.
std::string exactText(double number) {
  char digits[400];
  const auto end = std::to_chars(digits, std::end(digits), number, std::chars_format::general, 10).ptr;
  std::from_chars(digits, end, number);
  const auto last = std::to_chars(digits, std::end(digits), number + 0.0, std::chars_format::fixed).ptr;
  return std::string(digits, last) + ' ';
}

struct LinkFrame {
  // A style counts before a border. Reading raises where either has anything but numbers.
  explicit LinkFrame(CCosDict link) {
    hostPDModel_AnnotGetRect(link, &rect);
    QFPDColorValueSet(&colour, kGray, 0, 0, 0, 0);
    QFPDColorValueFromCosObj(link.get(C_K), &colour);
    const CCosDict style = link.get(BS_K);
    const CCosArray border = link.get(Border_K);
    if (style.getType() == kCosDict) {
      if (style.known(W_K)) width = CCosFixed(style.get(W_K)).value();
      isUnderline = isName(style.get(S_K), U_K);
      if (isName(style.get(S_K), D_K)) setDashes(style.get(D_K));
    } else if (border.getType() == kCosArray) {
      if (border.size() > 2) width = CCosFixed(border.get(2)).value();
      if (border.size() > 3) setDashes(border.get(3));
    }
  }

  void setDashes(CCosArray lengths) {
    dashes = "3 ";
    if (lengths.getType() != kCosArray) return;
    dashes.clear();
    for (i32 i = 0; i < lengths.size(); ++i) dashes += numberText(CCosFixed(lengths.get(i)).value());
  }

  std::string operators() const {
    if (width <= 0 || colour.space == kNoColour) return {};
    char strokeColour[kColourScriptSize];
    const std::string left = numberText(rect.left), bottom = numberText(rect.bottom);
    return std::string(" q ") + QFPDColorValueGetScript(&colour, strokeColour, true) + ' ' +
           numberText(width) + "w [" + dashes + "] 0 d " + left + bottom +
           (isUnderline ? "m " + numberText(rect.right) + bottom + "l S Q \n"
                        : numberText(saturate<QSFixed>(i64{rect.right} - rect.left)) +
                              numberText(saturate<QSFixed>(i64{rect.top} - rect.bottom)) + "re S Q \n");
  }

  _t_QSFixedRect rect;
  _t_PDColorValueRec colour;
  QSFixed width = kFixedOne;
  std::string dashes;
  bool isUnderline = false;
};

// About its upper left corner, so that it stands upright on a page that viewers turn.
void turnUpright(_t_PDPage* page, CosObj annotation, PlacingMatrix& matrix) {
  const Numbers<4> rect = cornersOf(annotation, Rect_K);
  const double left = std::min(rect[0], rect[2]), top = std::max(rect[1], rect[3]);
  matrix[4] -= left;
  matrix[5] -= top;
  for (i32 turned = hostPDModel_PageGetRotation(page); turned > 0; turned -= 90)
    for (const size_t x : {0, 2, 4}) matrix[x] = -std::exchange(matrix[x + 1], matrix[x]);
  matrix[4] += left;
  matrix[5] += top;
}

// Nothing for the null object or without extent.
std::optional<PlacedAppearance> placeAppearance(_t_PDPage* page, CosObj annotation, CosObj appearance) {
  constexpr u32 kNoRotate = 0x10;
  if (appearance == CosObj()) return std::nullopt;
  PlacingMatrix matrix = placementOf(annotation, appearance);
  if (!std::isnormal(matrix[0]) || !std::isnormal(matrix[3])) return std::nullopt;
  const bool isNote = hostPDModel_AnnotGetSubtype(annotation) == Text_K;  // they never turn
  if (isNote || hostPDModel_AnnotGetFlags(annotation) & kNoRotate) turnUpright(page, annotation, matrix);
  return PlacedAppearance{appearance, matrix};
}

std::optional<PlacedAppearance> drawComment(_t_PDPage* page, CosObj comment) {
  const CosObj drawn = hostPDModel_PageDrawComment(page, comment);
  if (drawn == CosObj()) return std::nullopt;
  return PlacedAppearance{drawn};
}

// Some of it, when not all can be drawn: a field as the file brings it, a text without letters that no font
// has.
std::optional<PlacedAppearance> lookInPart(_t_PDPage* page, CosObj annotation) {
  const bool isText = hostPDModel_AnnotGetSubtype(annotation) == FreeText_K && isDrawnByViewers(annotation);
  return isText ? drawComment(page, annotation)
                : placeAppearance(page, annotation, shownAppearanceOf(annotation));
}

CosObj VeraneBuildFlattenedAnnotStreamImpl(_t_CosDoc*, _t_PDPage* page, const CosObj* annotations, i32 count,
                                           CosObj resources) {
  AnnotationDrawing drawing(resources);
  for (i32 i = 0; i < count; ++i) drawing.addOrLeaveOut(page, annotations[i]);
  return drawing.stream();
}

const Selectors selectors{
    selector<hostVeranePriv_BuildFlattenedAnnotStream, VeraneBuildFlattenedAnnotStreamImpl>()};

}  // namespace

std::optional<PlacedAppearance> lookInViewers(_t_PDPage* page, CosObj annotation) {
  if (isDrawnByViewers(annotation)) {
    const Atom subtype = hostPDModel_AnnotGetSubtype(annotation);
    if (subtype != Widget_K && subtype != FreeText_K) return drawComment(page, annotation);
    const CosObj drawn = subtype == Widget_K ? hostQuenForm_WidgetDrawValue(annotation)
                                             : hostQuenForm_FreeTextDraw(annotation, CosObj());
    if (drawn != CosObj()) return placeAppearance(page, annotation, drawn);
  }
  return placeAppearance(page, annotation, shownAppearanceOf(annotation));
}

void AnnotationDrawing::add(const PlacedAppearance& appearance) {
  const std::string name = enter(appearance.form);
  m_text += " q ";
  for (const double number : appearance.matrix) m_text += exactText(number);
  m_text += "cm /" + name + " Do Q \n";
}

void AnnotationDrawing::addOrLeaveOut(_t_PDPage* page, CosObj annotation) {
  const auto addLook = [&](const std::optional<PlacedAppearance>& look) {
    if (look) add(*look);
  };
  guard([&] { addLook(lookInViewers(page, annotation)); },
        [&](const HostError&) { guard([&] { addLook(lookInPart(page, annotation)); }, swallow); });
}

void AnnotationDrawing::addFrameOfLink(CosObj link) {
  guard([&] { m_text += LinkFrame(link).operators(); }, swallow);
}

CosObj AnnotationDrawing::stream() const {
  return m_text.empty() ? CosObj() : CCosDoc(m_resources).newStream(CQSStm(m_text));
}

// Pages share what they draw with; other objects have nobody to share it with.
CosObj AnnotationDrawing::copyOf(CosObj appearance) {
  const CCosDoc document(m_resources);
  if (_t_PDDoc* const destination = document.getPDDoc())
    return hostPDModel_DocCopyResource(destination, appearance);
  return QFCosObjCopyEx(m_copies, document, appearance, {.share = true});
}

// Answers the name under which the resources have the appearance.
std::string AnnotationDrawing::enter(CosObj appearance) {
  const CCosDoc document(m_resources);
  const CCosDict form = copyOf(appearance);
  if (!form.known(Subtype_K)) form.put(Subtype_K, document.newName(Form_K));
  const CCosDict forms = PICosDictEnsureEx(m_resources, XObject_K, true);
  static u32 count = 0;
  std::string name;
  do name = "CprRpt" + std::to_string(count++);
  while (forms.known(hostCore_AtomFromString(name.c_str())));
  forms.put(hostCore_AtomFromString(name.c_str()), form);
  return name;
}
