// The appearance of a signature as a pile of form XObjects: background, status icon, main content, overlay,
// and perhaps one more.
#pragma once

#include <array>

#include "host/api/coretool.h"
#include "host/api/forms.h"
#include "host/api/verane.h"
#include "plugin/appearance/fitting.h"

// Set layer by layer, then built. Layers are placed in the widget as it looks before it is turned; a null
// matrix is the identity.
class CVeraneLayeredAppearance {
 public:
  // The size of the widget on its page, and the degrees by which the layers are turned, clockwise.
  CVeraneLayeredAppearance(_t_CosDoc* document, QSFixed width, QSFixed height, i16 rotation);

  // What is null isn't drawn.
  void BaseLayer(const _QFPDWidgetBorderRec* border, const _t_PDColorValueRec* background,
                 const _t_PDColorValueRec* borderColour);
  // Without an XObject these two show a standard icon, a question mark and a blank, unless `mayBeEmpty`.
  void StatusIconLayer(CosObj xobject, const _t_QSFixedMatrix* matrix, bool mayBeEmpty);
  void Overlay(CosObj xobject, const _t_QSFixedMatrix* matrix, bool mayBeEmpty);
  void MainLayer(CosObj xobject, const _t_QSFixedMatrix* matrix);
  // Left out for the null object or an index below 4.
  void OptionLayer(CosObj xobject, const _t_QSFixedMatrix* matrix, i16 index);

  // A form XObject as large as the widget; the null object when the layers can't be merged.
  CosObj BuildXObj() const;

 private:
  enum Layer : i16 { kBase, kStatusIcon, kMain, kOverlay, kOption, kLayerCount };

  void set(Layer layer, CosObj xobject, const _t_QSFixedMatrix* matrix);
  void IconLayer(Layer layer, CosObj xobject, const _t_QSFixedMatrix* matrix, VRXObjType standard,
                 bool mayBeEmpty);
  CosObj icon(VRXObjType kind) const;

  _t_CosDoc* const m_document;
  const i16 m_rotation;        // 0 to 359
  const FixedExtent m_size;    // on the page
  const FixedExtent m_layout;  // before it is turned
  std::array<_t_PDMergeXObjEntryRec, kLayerCount> m_layers;
};
