#include "plugin/model/document/annotation_drawing.h"

#include <algorithm>
#include <cstdlib>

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

// Puts the appearance's box over the annotation's rectangle, middle on middle.
_t_QSFixedMatrix placementOf(CosObj annotation, CosObj appearance) {
  _t_QSFixedRect rect, box;
  _t_QSFixedMatrix matrix;
  hostPDModel_AnnotGetRect(annotation, &rect);
  PICosGetRect(appearance, BBox_K, &box);
  PICosGetMatrix(appearance, Matrix_K, &matrix);
  hostQuenSupport_FixedMatrixTransformRect(&box, &matrix, &box);

  const auto extent = [](i64 a, i64 b) { return saturate<QSFixed>(std::abs(a - b)); };
  const auto scale = [](QSFixed to, QSFixed from) { return from ? hostQuenSupport_FixedDiv(to, from) : 0; };
  _t_QSFixedPoint from, to;
  QFFixedRectGetMidPoint(&box, &from);
  QFFixedRectGetMidPoint(&rect, &to);
  _t_QSFixedMatrix placement = kIdentityMatrix;
  QFFixedMatrixTranslate(&placement, saturate<QSFixed>(-i64{from.h}), saturate<QSFixed>(-i64{from.v}));
  QFFixedMatrixScale(&placement, scale(extent(rect.right, rect.left), extent(box.right, box.left)),
                     scale(extent(rect.top, rect.bottom), extent(box.top, box.bottom)));
  QFFixedMatrixTranslate(&placement, to.h, to.v);
  return placement;
}

std::string numberText(QSFixed number) {
  char digits[32];
  hostQuenSupport_FixedToCString(number, digits, sizeof digits, 4);
  return std::string(digits) + ' ';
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
void turnUpright(_t_PDPage* page, CosObj annotation, _t_QSFixedMatrix* matrix) {
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(annotation, &rect);
  const QSFixed left = std::min(rect.left, rect.right), top = std::max(rect.top, rect.bottom);
  QFFixedMatrixTranslate(matrix, saturate<QSFixed>(-i64{left}), saturate<QSFixed>(-i64{top}));
  QFFixedMatrixRotate(matrix, static_cast<i16>(hostPDModel_PageGetRotation(page)));
  QFFixedMatrixTranslate(matrix, left, top);
}

// Nothing for the null object or without extent.
std::optional<PlacedAppearance> placeAppearance(_t_PDPage* page, CosObj annotation, CosObj appearance) {
  constexpr u32 kNoRotate = 0x10;
  if (appearance == CosObj()) return std::nullopt;
  _t_QSFixedMatrix matrix = placementOf(annotation, appearance);
  if (matrix.a == 0 || matrix.d == 0) return std::nullopt;
  const bool isNote = hostPDModel_AnnotGetSubtype(annotation) == Text_K;  // they never turn
  if (isNote || hostPDModel_AnnotGetFlags(annotation) & kNoRotate) turnUpright(page, annotation, &matrix);
  return PlacedAppearance{appearance, matrix};
}

std::optional<PlacedAppearance> drawComment(_t_PDPage* page, CosObj comment) {
  const CosObj drawn = hostPDModel_PageDrawComment(page, comment);
  if (drawn == CosObj()) return std::nullopt;
  return PlacedAppearance{drawn, kIdentityMatrix};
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
  const _t_QSFixedMatrix& matrix = appearance.matrix;
  const std::string name = enter(appearance.form);
  m_text += " q ";
  for (const QSFixed number : {matrix.a, matrix.b, matrix.c, matrix.d, matrix.h, matrix.v})
    m_text += numberText(number);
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
