// What signature fields look like: standard icons as form XObjects, and one appearance for all widgets of a
// field.
#pragma once

#include <string_view>

#include "host/api/verane.h"

class CVeraneAppearance {
 public:
  // The icon on a box of 100 by 100: kXObjBlank, kXObjUnknown or kXObjInvalid, else the null object.
  static CosObj NormalizedStdXObj(_t_CosDoc* document, VRXObjType kind);
  // The icon fitted into the rectangle, any but kXObjBlank. The null object when that fails.
  static CosObj StdXObj(_t_CosDoc* document, const _t_QSFixedRect& target, VRXObjType kind);
  // Draws the content, which fills the box, as large as the target allows and in its middle.
  static CosObj XObjectFromLogo(_t_CosDoc* document, std::string_view content, const _t_QSFixedRect& box,
                                const _t_QSFixedRect& target);

  // Gives the other widgets of the field what this one shows, fitted to each. The document doesn't need
  // saving for it.
  static void UpdateChildren(_t_PDDoc* document, CosObj field, CosObj widget);
};
