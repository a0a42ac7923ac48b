#include "plugin/appearance/appearance.h"

#include <algorithm>

#include "plugin/core/saved_state.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

struct Size {
  double width, height;
};

Size sizeOf(CosObj widget) {
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(widget, &rect);
  return {fixedToSingle(i64{rect.right} - rect.left), fixedToSingle(i64{rect.top} - rect.bottom)};
}

i32 rotationOf(CCosDict widget) {
  const CCosObj characteristics = widget.get(MK_K);
  if (characteristics.getType() != kCosDict) return 0;
  const CCosObj rotation = CCosDict(characteristics).get(R_K);
  return rotation.getType() == kCosInteger ? CCosInteger(rotation).value() % 360 : 0;
}

// Viewers stretch the box over the widget. Where the widget is longer than the one the form was drawn for,
// the box gets longer too, so that what is in it keeps its shape.
void fitBox(CCosStream form, Size from, Size to) {
  if (from.width <= 0 || from.height <= 0 || to.width <= 0 || to.height <= 0) return;
  const double x = to.width / from.width, y = to.height / from.height, smaller = std::min(x, y);
  _t_QSFixedRect box;
  PICosGetRect(form, BBox_K, &box);
  const auto lengthen = [](QSFixed from, QSFixed to, double factor) {
    return saturate<QSFixed>(from + static_cast<double>(i64{to} - from) * factor);
  };
  box.right = lengthen(box.left, box.right, x / smaller);
  box.top = lengthen(box.bottom, box.top, y / smaller);
  PICosPutRect(form.getCosDoc(), form, BBox_K, &box);
}

CosObj fittedCopy(CCosObj appearance, CosObj widget, CosObj source) {
  const CCosObj copy = hostCos_ObjCopy(appearance, hostCos_ObjGetDoc(widget), 1);
  if (copy.getType() != kCosStream) return copy;
  const i32 turn = (rotationOf(widget) - rotationOf(source) + 360) % 360;
  Size size = sizeOf(widget);
  if (turn % 180 != 0) std::swap(size.width, size.height);
  fitBox(copy, sizeOf(source), size);
  if (turn != 0) {
    _t_QSFixedMatrix matrix;
    PICosGetMatrix(copy, Matrix_K, &matrix);
    QFFixedMatrixRotate(&matrix, static_cast<i16>(turn));
    PICosPutMatrix(copy.getCosDoc(), copy, Matrix_K, &matrix);
  }
  return copy;
}

void copyAppearances(CCosDict widget, CCosDict source) {
  const CCosObj appearances = source.get(AP_K);
  if (appearances.getType() != kCosDict) return;
  const CCosDict copies = CCosDoc(widget).newDict(1);
  CCosDict(appearances).forEach([&](Atom key, CCosObj appearance) {
    copies.put(key, fittedCopy(appearance, widget, source));
  });
  widget.put(AP_K, copies);
}

}  // namespace

void CVeraneAppearance::UpdateChildren(_t_PDDoc* document, CosObj field, CosObj widget) {
  if (CCosObj(field).getType() != kCosDict || CCosObj(widget).getType() != kCosDict) return;
  const CCosArray widgets = CCosDict(field).get(Kids_K);
  if (widgets.getType() != kCosArray) return;
  const KeepSavedState state(document);
  // The first one shows what the signature handler drew.
  for (i32 i = 1; i < widgets.size(); ++i) {
    const CCosObj other = widgets.get(i);
    if (other.getType() != kCosDict || other == widget) continue;
    hostPDModel_AnnotAnnounceWillChange(other, AP_K);
    copyAppearances(other, widget);
    hostPDModel_AnnotAnnounceDidChange(other, AP_K, 0);
  }
}
