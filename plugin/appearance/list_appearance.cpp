#include "plugin/appearance/list_appearance.h"

#include <algorithm>
#include <cstdlib>

#include "plugin/appearance/appearance.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/text/text.h"

void CVeraneListAppearance::AddTextObj(const _t_VRAPXObjEntryRec& entry, const TextAppearance_t& style,
                                       _QFPDWidgetBorderRec* border, _t_CosDoc* document) {
  const QSFixed height = saturate<QSFixed>(std::abs(i64{entry.rect.top} - entry.rect.bottom));
  if (height == 0 || hostQSExtra_TextIsEmpty(entry.text)) return;
  guard(
      [&] {
        CQSText font;
        if (style.font != kNoAtom) font.set(hostCore_AtomGetString(style.font), CQSText::kUnicode, 2);
        QFTextAttributesRec attributes;
        attributes.font = font;
        attributes.fontSize = static_cast<float>(fixedToSingle(entry.fontSize));
        attributes.alignment = static_cast<u8>(style.alignment <= 2 ? style.alignment : 0);
        attributes.flag = 1;
        attributes.colour = style.fill;
        attributes.a = style.a;
        attributes.b = style.b;
        const QSFixed smallest = std::max(height / 50, kFixedOne / 100);
        const CosObj text = hostQuenForm_CreateTextXObject(document, &entry.rect, 0, 1, border, &attributes,
                                                           entry.text, smallest, height);
        const _t_QSFixedMatrix place{kFixedOne, 0, 0, kFixedOne, entry.rect.left, entry.rect.bottom};
        m_layers.push_back({.index = static_cast<i16>(m_layers.size()),
                            .xobject = PKStreamToXObject(text, &place, nullptr, true),
                            .matrix = kIdentityMatrix});
      },
      swallow);
}

CosObj CVeraneListAppearance::ComboStream(_t_CosDoc* document, const _t_QSFixedRect& box) {
  if (m_layers.empty()) return {};
  if (m_layers.size() == 1) return m_layers[0].xobject;
  for (size_t i = 1; i < m_layers.size(); ++i) m_layers[i - 1].next = &m_layers[i];
  const CosObj merged = m_hostMerges ? hostCoreTool_LayerXObjects(document, &box, m_layers.data())
                                     : CVeraneAppearance::LayerXObjects(document, box, m_layers.data());
  return PKStreamToXObject(merged, nullptr, nullptr, true);
}
