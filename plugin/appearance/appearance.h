// What signature fields look like: the pieces that their appearances are made of, and one appearance for all
// widgets of a field. Pieces are form XObjects.
#pragma once

#include <string_view>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"

class CVeraneAppearance {
 public:
  // A standard icon, 100 units square: blank, unknown or invalid. The null object for any other kind.
  static CosObj NormalizedStdXObj(_t_CosDoc* document, VRXObjType kind);
  // A standard icon fitted into the rectangle, any but the blank one.
  static CosObj StdXObj(_t_CosDoc* document, const _t_QSFixedRect& rect, VRXObjType kind);
  // Content that fills the box, scaled to fit into the target and centred there.
  static CosObj XObjectFromLogo(_t_CosDoc* document, std::string_view content, const _t_QSFixedRect& box,
                                const _t_QSFixedRect& target);
  // A content stream that draws the layers one over the other.
  static CosObj LayerXObjects(_t_CosDoc* document, const _t_QSFixedRect& box,
                              const _t_PDMergeXObjEntryRec* first);

  // Gives the other widgets of the field what this one shows, fitted to each. The document doesn't need
  // saving for it.
  static void UpdateChildren(_t_PDDoc* document, CosObj field, CosObj widget);
};
