/*
 * Places texts and form XObjects in their rectangles and joins them into one appearance. Each
 * adding method works out a matrix, which is applied to the XObject itself, and appends a layer
 * with the identity matrix. The final merge links the layers by pointers into the vector, so it
 * must come after the last piece: adding another could move them. The destructor then makes the
 * caller's entries let go of XObjects that the host's merge has used.
 */
#include "plugin/appearance/list_appearance.h"

#include <algorithm>

#include "plugin/appearance/appearance.h"
#include "plugin/appearance/fitting.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/cos_stream.h"

namespace {

CosObj layOut(const _t_VRAPXObjEntryRec& entry, const TextAppearance_t& style, _QFPDWidgetBorderRec* border,
              _t_CosDoc* document) {
  QFTextAttributesRec attributes;
  // The attributes only borrow the font's name, so this text must stay until the host has laid out
  // the entry.
  const CQSText font = QFTextAttributesFromTextAppearance(style, &attributes);
  attributes.flag = 1;
  const QSFixed largest = extentOf(entry.rect).height;
  // The size may range from a fiftieth of the rectangle's height up to that height: 2 to 100 for a
  // height of 100. Where the fiftieth rounds to zero, a hundredth of a unit takes its place.
  const QSFixed smallest = hostQuenSupport_FixedDiv(largest, 50 * kFixedOne);
  return hostQuenForm_CreateTextXObject(document, &entry.rect, 0, 1, border, &attributes, entry.text,
                                        smallest != 0 ? smallest : kFixedOne / 100, largest);
}

}  // namespace

CVeraneListAppearance::~CVeraneListAppearance() {
  // The same choice as in ComboStream: a single piece, or a merge by the plug-in itself, leaves
  // the entries their XObjects.
  if (!m_hostMerges || m_layers.size() < 2) return;
  for (_t_VRAPXObjEntryRec* entry = m_entries; entry; entry = entry->next)
    if (entry->owned) entry->xobject = {};
}

void CVeraneListAppearance::AddTextObj(const _t_VRAPXObjEntryRec& entry, TextAppearance_t style,
                                       _QFPDWidgetBorderRec* border, _t_CosDoc* document) {
  if (entry.rect.top == entry.rect.bottom || hostQSExtra_TextIsEmpty(entry.text)) return;
  // The style is a copy, so the entry's size replaces the one in it without touching the caller's.
  style.fontSize = entry.fontSize;
  const _t_QSFixedMatrix place{kFixedOne, 0, 0, kFixedOne, entry.rect.left, entry.rect.bottom};
  // If the layout fails, add() isn't reached: this piece is missing and the others stay.
  guard([&] { add(layOut(entry, style, border, document), place); }, swallow);
}

void CVeraneListAppearance::AddStreamObj(const _t_VRAPXObjEntryRec& entry,
                                         const _QFPDWidgetBorderRec* border) {
  constexpr u32 kCentred = 1;
  // Doubled in 64 bits, so that a huge border can't overflow; the room is brought back into range
  // below.
  const i64 borders = border ? 2 * i64{border->width} : 0;
  const _t_QSFixedRect box = CVeraneAppearance::GetNormalizedBBox(entry.xobject);
  const FixedExtent drawing = extentOf(box), whole = extentOf(entry.rect);
  const FixedExtent room{saturate<QSFixed>(whole.width - borders), saturate<QSFixed>(whole.height - borders)};
  if (drawing.isEmpty() || room.isEmpty()) return;

  QSFixed scale = scaleToFit(drawing, room);
  // The entry's scale is relative to the size that fits, so one half gives half of that. 0 means
  // that none was set.
  if (entry.scale != 0) scale = hostQuenSupport_FixedMul(scale, entry.scale);
  // Centred on both axes at first. An alignment other than 1 then replaces the offset of its own
  // axis by one that starts from the left or the bottom edge.
  _t_QSFixedMatrix place = centredIn(entry.rect, box, scale);
  if (entry.hAlign != kCentred) place.h = shiftOnto(entry.rect.left + borders, box.left, scale);
  if (entry.vAlign != kCentred) place.v = shiftOnto(entry.rect.bottom + borders, box.bottom, scale);
  add(entry.xobject, place);
}

CosObj CVeraneListAppearance::ComboStream(_t_CosDoc* document, const _t_QSFixedRect& box) {
  if (m_layers.empty()) return {};
  if (m_layers.size() == 1) return m_layers[0].xobject;
  // Each layer points to the next in the order of adding, and the first stands for the whole list
  // in either merge.
  for (size_t i = 1; i < m_layers.size(); ++i) m_layers[i - 1].next = &m_layers[i];
  const CosObj merged = m_hostMerges ? hostCoreTool_LayerXObjects(document, &box, m_layers.data())
                                     : CVeraneAppearance::LayerXObjects(document, box, m_layers.data());
  return PKStreamToXObject(merged, nullptr, nullptr, true);
}

// The place goes into the XObject, not into its layer: a single piece is answered without a merge. One that
// is shown at several places needs a copy for each further one.
void CVeraneListAppearance::add(CosObj xobject, const _t_QSFixedMatrix& place) {
  const bool isNew = std::ranges::find(m_layers, xobject, &_t_PDMergeXObjEntryRec::xobject) == m_layers.end();
  // The index is read before the vector grows, so the pieces count from 0.
  m_layers.push_back({.index = static_cast<i16>(m_layers.size()),
                      .xobject = PKStreamToXObject(xobject, &place, nullptr, isNew),
                      .matrix = kIdentityMatrix});
}

// Turns the fixed-point size into a float and an alignment beyond the last one into 0. Without a
// font the name stays an empty text.
CQSText QFTextAttributesFromTextAppearance(const TextAppearance_t& style, QFTextAttributesRec* out) {
  constexpr u16 kRight = 2;  // the last alignment
  CQSText font;
  if (style.font != kNoAtom) font.set(hostCore_AtomGetString(style.font), CQSText::kUnicode, kTextUtf8);
  *out = {.font = font,
          .fontSize = static_cast<float>(fixedToSingle(style.fontSize)),
          .alignment = static_cast<u8>(style.alignment <= kRight ? style.alignment : 0),
          .colour = style.fill,
          .a = style.a,
          .b = style.b};
  return font;
}
