// The appearance of a signature as a pile of form XObjects: background, status icon, main content, overlay,
// and perhaps one more.
#pragma once

#include "host/api/coretool.h"
#include "host/api/forms.h"

// Set layer by layer in this order, then built once. Layers are placed in the widget as it looks before it is
// turned; a null matrix is the identity.
class CVeraneLayeredAppearance {
 public:
  CVeraneLayeredAppearance(_t_CosDoc* document, QSFixed width, QSFixed height, i16 rotation);

  void BaseLayer(_QFPDWidgetBorderRec* border, const _t_PDColorValueRec* background,
                 const _t_PDColorValueRec* borderColour);
  // Without an XObject these two show a standard icon, unless `mayBeEmpty`.
  void StatusIconLayer(CosObj xobject, const _t_QSFixedMatrix* matrix, bool mayBeEmpty);
  void Overlay(CosObj xobject, const _t_QSFixedMatrix* matrix, bool mayBeEmpty);
  void MainLayer(CosObj xobject, const _t_QSFixedMatrix* matrix);
  // Left out for the null object or an index below 4.
  void OptionLayer(CosObj xobject, const _t_QSFixedMatrix* matrix, i16 index);

  CosObj BuildXObj();
};
