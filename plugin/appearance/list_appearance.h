// One appearance made of several pieces, each in a rectangle of its own.
#pragma once

#include "host/api/coretool.h"
#include "host/api/forms.h"
#include "host/api/verane.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

// Filled piece by piece, then merged once.
class CVeraneListAppearance {
 public:
  // The pieces are put together by the host, or by the plug-in itself. The entries, which may be null, are
  // the caller's list: once the host has merged several, those marked as owned lose their XObject.
  CVeraneListAppearance(bool hostMerges, _t_VRAPXObjEntryRec* entries)
      : m_hostMerges(hostMerges), m_entries(entries) {}
  CVeraneListAppearance(const CVeraneListAppearance&) = delete;
  ~CVeraneListAppearance();

  // The entry's text in this style and the entry's font size; 0 is the largest that fits. Left out when there
  // is no text, no room, or the host can't lay it out.
  void AddTextObj(const _t_VRAPXObjEntryRec& entry, TextAppearance_t style, _QFPDWidgetBorderRec* border,
                  _t_CosDoc* document);
  // The entry's form XObject, as large as its rectangle allows inside the border, which may be null. The
  // XObject itself gets the matrix for that. Left out when it has no area, or there is no room.
  void AddStreamObj(const _t_VRAPXObjEntryRec& entry, const _QFPDWidgetBorderRec* border);
  // A form XObject; the null object when nothing was added.
  CosObj ComboStream(_t_CosDoc* document, const _t_QSFixedRect& box);

 private:
  void add(CosObj xobject, const _t_QSFixedMatrix& place);

  const bool m_hostMerges;
  _t_VRAPXObjEntryRec* const m_entries;
  miVector<_t_PDMergeXObjEntryRec> m_layers;
};

// A style as the host's forms take it. The record only borrows the font's name: keep the answer while it is
// used.
[[nodiscard]] CQSText QFTextAttributesFromTextAppearance(const TextAppearance_t& style,
                                                         QFTextAttributesRec* out);
