// What signature fields look like: the pieces that their appearances are made of, and one appearance for all
// widgets of a field. Pieces are form XObjects.
#pragma once

#include <string_view>
#include <utility>

#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "plugin/foundation/base/containers.h"

class CVeraneAppearance {
 public:
  // A standard icon, 100 units square: blank, unknown or invalid. The null object for any other kind.
  static CosObj NormalizedStdXObj(_t_CosDoc* document, VRXObjType kind);
  // A standard icon fitted into the rectangle. The null object for the blank one, and when the host raises.
  static CosObj StdXObj(_t_CosDoc* document, const _t_QSFixedRect& rect, VRXObjType kind);
  // Content that fills the box, scaled to fit into the target and centred there. The null object when one of
  // the two has no area.
  static CosObj XObjectFromLogo(_t_CosDoc* document, std::string_view content, const _t_QSFixedRect& box,
                                const _t_QSFixedRect& target);
  // A content stream that draws the first 49 layers one over the other, each under the name "n" and its
  // index. The null object when the host raises.
  static CosObj LayerXObjects(_t_CosDoc* document, const _t_QSFixedRect& box,
                              const _t_PDMergeXObjEntryRec* first);
  // Where the form draws: its box through its matrix. All zero when that can't be read.
  static _t_QSFixedRect GetNormalizedBBox(CosObj form);

  // Gives the other widgets of the field what this one shows, fitted to each. The document doesn't need
  // saving for it, but the copies are new objects, which the next save writes.
  static void UpdateChildren(_t_PDDoc* document, CosObj field, CosObj widget);
  // All objects that the widget's appearances are made of, each with its key: while two snapshots are equal
  // there is nothing new to give to the others. Empty for a field with one widget.
  using Snapshot = miVector<std::pair<Atom, CosObj>>;
  static Snapshot SnapshotForChildren(CosObj field, CosObj widget);
};
