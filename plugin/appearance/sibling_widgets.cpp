// One appearance for all widgets of a field.
#include <algorithm>

#include "plugin/appearance/appearance.h"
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
  // The edges are subtracted in 64 bits, so that distant ones can't overflow. Edges in the wrong
  // order give a negative size, which fitBox turns away.
  return {fixedToSingle(i64{rect.right} - rect.left), fixedToSingle(i64{rect.top} - rect.bottom)};
}

// A missing entry or one of another type counts as not turned. The remainder keeps its sign, so
// the answer lies between -359 and 359.
i32 rotationOf(CCosDict widget) {
  const CCosObj characteristics = widget.get(MK_K);
  if (characteristics.getType() != kCosDict) return 0;
  const CCosObj rotation = CCosDict(characteristics).get(R_K);
  return rotation.getType() == kCosInteger ? CCosInteger(rotation).value() % 360 : 0;
}

// How far the widget is turned against the source. Only right angles count.
i32 turnBetween(CosObj widget, CosObj source) {
  // The difference can be as low as -718, so two full turns are added before the remainder. A
  // widget at 0 against a source at 270 gives 450, thus 90. A difference of 45 counts as 0.
  const i32 turn = (rotationOf(widget) - rotationOf(source) + 2 * 360) % 360;
  return turn % 90 == 0 ? turn : 0;
}

// Viewers stretch the box over the widget. Where the widget is longer than the one the form was drawn for,
// the box gets longer too, so that what is in it keeps its shape.
void fitBox(CCosStream form, Size from, Size to) {
  // Without a real size on both sides there is no ratio, and a zero would be divided by; the box
  // stays as it is.
  if (from.width <= 0 || from.height <= 0 || to.width <= 0 || to.height <= 0) return;
  double x = to.width / from.width, y = to.height / from.height;
  // Dividing both factors by the smaller one leaves that side alone and only lengthens the other.
  // From 100 by 50 to 300 by 100 the factors are 3 and 2, so the box gets 1.5 times as wide and
  // keeps its height.
  const double smaller = std::min(x, y);
  _t_QSFixedRect box;
  _t_QSFixedMatrix matrix;
  PICosGetRect(form, BBox_K, &box);
  PICosGetMatrix(form, Matrix_K, &matrix);
  // The box is measured before the form's matrix applies. Where that matrix turns the form by a
  // quarter, the box's width shows as height, so the factors change places.
  const bool liesOnItsSide = std::abs(i64{matrix.a}) < std::abs(i64{matrix.b});
  if (liesOnItsSide) std::swap(x, y);
  const auto lengthen = [](QSFixed from, QSFixed to, double factor) {
    return saturate<QSFixed>(from + static_cast<double>(i64{to} - from) * factor);
  };
  // Left and bottom stay where they are; the box grows to the right and to the top only.
  box.right = lengthen(box.left, box.right, x / smaller);
  box.top = lengthen(box.bottom, box.top, y / smaller);
  PICosPutRect(form.getCosDoc(), form, BBox_K, &box);
}

CosObj fittedCopy(CCosObj appearance, CosObj widget, CosObj source) {
  const CCosObj copy = hostCos_ObjCopy(appearance, hostCos_ObjGetDoc(widget), 1);
  // What isn't a stream has no box or matrix to adapt and is answered as the plain copy.
  if (copy.getType() != kCosStream) return copy;
  const i32 turn = turnBetween(widget, source);
  Size size = sizeOf(widget);
  // Brings the widget's size into the direction of the source: one of 50 by 200 that is turned by
  // 90 compares as 200 by 50.
  if (turn % 180 != 0) std::swap(size.width, size.height);
  // Has to come before the turn below, because it reads from the matrix how the form lies, and a
  // quarter turn would make it swap the factors.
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
  // Where the source shows nothing, the widget loses what it showed.
  if (appearances.getType() != kCosDict) return widget.put(AP_K, fittedCopy(appearances, widget, source));
  // The copies gather in a new dictionary that is put in place at the end, so the widget keeps its
  // old appearance until all of them are made.
  const CCosDict copies = CCosDoc(widget).newDict(1);
  CCosDict(appearances).forEach([&](Atom key, CCosObj appearance) {
    copies.put(key, fittedCopy(appearance, widget, source));
  });
  widget.put(AP_K, copies);
}

// None when the field or the widget that the others follow isn't there.
CCosArray widgetsOf(CCosObj field, CCosObj widget) {
  if (field.getType() != kCosDict || widget.getType() != kCosDict) return {};
  const CCosObj kids = CCosDict(field).get(Kids_K);
  return kids.getType() == kCosArray ? kids : CCosObj();
}

}  // namespace

void CVeraneAppearance::UpdateChildren(_t_PDDoc* document, CosObj field, CosObj widget) {
  const CCosArray widgets = widgetsOf(field, widget);
  if (widgets.size() < 2) return;
  const KeepSavedState state(document);
  for (i32 i = 0; i < widgets.size(); ++i) {
    const CCosObj other = widgets.get(i);
    if (other.getType() != kCosDict || other == widget) continue;
    // The two announcements enclose the change, so the host hears of it before and after, for each
    // widget by itself. The source and kids that aren't dictionaries are passed over.
    hostPDModel_AnnotAnnounceWillChange(other, AP_K);
    copyAppearances(other, widget);
    hostPDModel_AnnotAnnounceDidChange(other, AP_K, 0);
  }
}

// Lists all that can be reached from the widget's appearance, level by level. The list is answer
// and queue at once: the loop reads its size anew each time, because opening a container appends
// what it holds. A field with fewer than two widgets gives an empty list.
CVeraneAppearance::Snapshot CVeraneAppearance::SnapshotForChildren(CosObj field, CosObj widget) {
  if (widgetsOf(field, widget).size() < 2) return {};
  Snapshot entries{{AP_K, CCosDict(widget).get(AP_K)}};
  miSet<CosObj, CosObjLess> opened;
  for (size_t next = 0; next < entries.size(); ++next) {
    // Held by value, since appending below may move the entries.
    const CCosObj object = entries[next].second;
    const CosType type = object.getType();
    const bool isContainer = type == kCosArray || type == kCosDict || type == kCosStream;
    // An object that is reached twice is listed twice but opened once, which also ends the walk
    // where objects refer to each other in a circle.
    if (!isContainer || !opened.insert(object).second) continue;
    if (type == kCosArray) {
      for (i32 i = 0; i < CCosArray(object).size(); ++i)
        entries.emplace_back(kNoAtom, CCosArray(object).get(i));
    } else {
      // For a stream this lists the entries of its dictionary, not its bytes.
      CCosDict(object).forEach([&](Atom key, CCosObj value) { entries.emplace_back(key, value); });
    }
  }
  return entries;
}
