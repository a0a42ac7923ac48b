/*
 * Builds the look of a signature from five slots and merges them into one form XObject. Each
 * setter fills a slot with a drawing and its matrix, so the setters may come in any order and a
 * later call replaces an earlier one for the same slot. Their matrices refer to the widget before
 * it is turned; only the final build brings in the rotation. That build works on a copy of the
 * slots and leaves the object as it was.
 */
#include "plugin/appearance/layered_appearance.h"

#include <memory>

#include "plugin/appearance/appearance.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/geometry/colour.h"

namespace {

_t_QSFixedRect boxOf(FixedExtent size) {
  return {.left = 0, .top = size.height, .right = size.width, .bottom = 0};
}

QSFixed half(QSFixed value) { return hostQuenSupport_FixedDiv(value, 2 * kFixedOne); }

// A standard icon, which is 100 units square, takes nine tenths of the shorter side, in the middle.
_t_QSFixedMatrix placeOfIcon(FixedExtent room) {
  // For a room of 200 by 50 units the side is 45, the scale 0.45, and the margins are 77.5 and
  // 2.5.
  const QSFixed side = MulDiv(std::min(room.width, room.height), 9, 10);
  const QSFixed scale = hostQuenSupport_FixedDiv(side, 100 * kFixedOne);
  const auto margin = [side](QSFixed length) { return half(saturate<QSFixed>(i64{length} - side)); };
  return {scale, 0, 0, scale, margin(room.width), margin(room.height)};
}

struct DestroyStreamBuilder {
  void operator()(void* builder) const {
    // A deleter may run while another failure is already on its way out, so one raised here is
    // swallowed.
    guard([&] { hostQuenForm_StreamBuilderDestroy(builder); }, swallow);
  }
};

// The null object when there is nothing to see.
CosObj drawBackground(_t_CosDoc* document, const _t_QSFixedRect& box, _QFPDWidgetBorderRec border,
                      _t_PDColorValueRec background, _t_PDColorValueRec borderColour) {
  const std::unique_ptr<void, DestroyStreamBuilder> builder(
      hostQuenForm_StreamBuilderCreate(&box, 0, document));
  hostQuenForm_StreamDrawBorder(builder.get(), &border, &background, &borderColour, 0);
  // The stream is turned into an XObject while the builder still exists; the builder is destroyed
  // only on return.
  return PKStreamToXObject(hostQuenForm_StreamBuilderGetStream(builder.get()), nullptr, nullptr, true);
}

}  // namespace

// A remainder in C++ keeps its sign, hence the second one: -90 becomes 270, and 450 becomes 90. At
// 90 and 270 the layout swaps the sides, so a widget of 200 by 50 on the page is laid out as 50 by
// 200. The layout is computed from the rotation and the size, which must therefore stay declared
// before it.
CVeraneLayeredAppearance::CVeraneLayeredAppearance(_t_CosDoc* document, QSFixed width, QSFixed height,
                                                   i16 rotation)
    : m_document(document),
      m_rotation(static_cast<i16>((rotation % 360 + 360) % 360)),
      m_size{width, height},
      m_layout(m_rotation % 180 == 90 ? FixedExtent{height, width} : m_size) {}

void CVeraneLayeredAppearance::BaseLayer(const _QFPDWidgetBorderRec* border,
                                         const _t_PDColorValueRec* background,
                                         const _t_PDColorValueRec* borderColour) {
  constexpr _t_PDColorValueRec kNone{.space = kNoColour};
  // A null border becomes a default record and a null colour the one without a colour space. If
  // that leaves nothing to draw, a blank icon fills the slot.
  const CosObj drawn = drawBackground(m_document, boxOf(m_layout), border ? *border : _QFPDWidgetBorderRec(),
                                      background ? *background : kNone, borderColour ? *borderColour : kNone);
  set(kBase, drawn != CosObj() ? drawn : icon(kXObjBlank), nullptr);
}

void CVeraneLayeredAppearance::StatusIconLayer(CosObj xobject, const _t_QSFixedMatrix* matrix,
                                               bool mayBeEmpty) {
  IconLayer(kStatusIcon, xobject, matrix, kXObjUnknown, mayBeEmpty);
}

void CVeraneLayeredAppearance::MainLayer(CosObj xobject, const _t_QSFixedMatrix* matrix) {
  set(kMain, xobject, matrix);
}

void CVeraneLayeredAppearance::Overlay(CosObj xobject, const _t_QSFixedMatrix* matrix, bool mayBeEmpty) {
  IconLayer(kOverlay, xobject, matrix, kXObjBlank, mayBeEmpty);
}

void CVeraneLayeredAppearance::OptionLayer(CosObj xobject, const _t_QSFixedMatrix* matrix, i16 index) {
  if (index < kOption) return;
  set(kOption, xobject, matrix);
  // Replaces the slot's own number, which set() has just written, by the caller's.
  m_layers[kOption].index = index;
}

CosObj CVeraneLayeredAppearance::BuildXObj() const {
  // The links made below point into this copy, so it has to live until the merge is done.
  auto layers = m_layers;
  for (_t_PDMergeXObjEntryRec& layer : layers) {
    if (&layer != &layers.back()) layer.next = &layer + 1;
    // Moves the centre of the layout to the origin, turns it there, and moves it to the centre of
    // the widget. For 200 by 50 turned by 90, that is a shift by -25 and -100, a turn by 270, and
    // a shift by 100 and 25.
    QFFixedMatrixTranslate(&layer.matrix, -half(m_layout.width), -half(m_layout.height));
    QFFixedMatrixRotate(&layer.matrix, static_cast<i16>((360 - m_rotation) % 360));
    QFFixedMatrixTranslate(&layer.matrix, half(m_size.width), half(m_size.height));
  }
  const _t_QSFixedRect box = boxOf(m_size);
  const CosObj merged = CVeraneAppearance::LayerXObjects(m_document, box, layers.data());
  if (merged == CosObj()) return {};
  const CosObj frame = PKStreamToXObject(merged, nullptr, nullptr, true);
  // The merged form is put into a further stream with the widget's box, and that stream becomes
  // the XObject which is answered.
  return PKStreamToXObject(PKXObjectToStream(frame, nullptr, &box), nullptr, nullptr, true);
}

void CVeraneLayeredAppearance::set(Layer layer, CosObj xobject, const _t_QSFixedMatrix* matrix) {
  // Writes the whole entry, so nothing of an earlier call for this slot remains, not even a
  // changed index.
  m_layers[layer] = {.index = layer, .xobject = xobject, .matrix = matrix ? *matrix : kIdentityMatrix};
}

void CVeraneLayeredAppearance::IconLayer(Layer layer, CosObj xobject, const _t_QSFixedMatrix* matrix,
                                         VRXObjType standard, bool mayBeEmpty) {
  // With `mayBeEmpty` the null object itself is stored. Where a standard icon steps in, the
  // caller's matrix is ignored, since it was meant for another drawing.
  if (xobject != CosObj() || mayBeEmpty) return set(layer, xobject, matrix);
  const _t_QSFixedMatrix place = placeOfIcon(m_layout);
  set(layer, icon(standard), &place);
}

// Always made anew: under their names the document's shared icons may hold any drawing, which would become
// part of what is signed.
CosObj CVeraneLayeredAppearance::icon(VRXObjType kind) const {
  return CVeraneAppearance::NormalizedStdXObj(m_document, kind);
}
