// One appearance made of several pieces, each in a rectangle of its own.
#pragma once

#include "host/api/coretool.h"
#include "host/api/forms.h"
#include "host/api/verane.h"
#include "plugin/foundation/base/containers.h"

// Filled piece by piece, then merged once.
class CVeraneListAppearance {
 public:
  // The pieces are put together by the host, or by the plug-in itself.
  explicit CVeraneListAppearance(bool hostMerges) : m_hostMerges(hostMerges) {}

  // The entry's text in this style and the entry's font size; 0 is the largest that fits. Left out when there
  // is no text, no room, or the host can't lay it out.
  void AddTextObj(const _t_VRAPXObjEntryRec& entry, const TextAppearance_t& style,
                  _QFPDWidgetBorderRec* border, _t_CosDoc* document);
  // The entry's form XObject, as large as its rectangle allows inside the border.
  void AddStreamObj(const _t_VRAPXObjEntryRec& entry, const _QFPDWidgetBorderRec* border);
  // A form XObject; the null object when nothing was added.
  CosObj ComboStream(_t_CosDoc* document, const _t_QSFixedRect& box);

 private:
  const bool m_hostMerges;
  miVector<_t_PDMergeXObjEntryRec> m_layers;
};
