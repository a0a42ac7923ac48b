/*
 * Makes the form XObjects that signature appearances are pieced together from. Icons and logos
 * become streams with a box and a matrix that places them, while layers become one stream that
 * draws other forms by name. StdXObj, LayerXObjects and GetNormalizedBBox turn an error into an
 * empty result; the other two let it through.
 */
#include "plugin/appearance/appearance.h"

#include <string>

#include "plugin/appearance/fitting.h"
#include "plugin/appearance/standard_icons.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"

namespace {

CosObj newForm(_t_CosDoc* document, std::string_view content, const _t_QSFixedRect& box,
               const _t_QSFixedMatrix& matrix) {
  const CosObj stream = PKCreateStreamFromString(document, content, &box, nullptr, true);
  return PKStreamToXObject(stream, &matrix, nullptr, true);
}

Atom nameOf(const _t_PDMergeXObjEntryRec& layer) {
  return hostCore_AtomFromString(('n' + std::to_string(layer.index)).c_str());
}

CosObj mergeLayers(_t_CosDoc* document, const _t_QSFixedRect& box, const _t_PDMergeXObjEntryRec* layer) {
  constexpr i32 kMostLayers = 49;
  miVector<const _t_PDMergeXObjEntryRec*> drawn;
  // Null layers are left out but still count towards the 49. The limit also ends the walk if the
  // list runs in a circle.
  for (i32 count = 0; layer && count < kMostLayers; layer = layer->next, ++count)
    if (layer->xobject != CosObj()) drawn.push_back(layer);

  std::string content;
  // Later layers are drawn over earlier ones.
  for (const auto* each : drawn) content += operatorsToDrawForm(nameOf(*each), each->matrix) + '\n';
  CosObj resources;
  const CosObj stream = PKCreateStreamFromString(document, content, &box, &resources, false);
  const CCosDict forms = PICosDictEnsure(resources, XObject_K);
  // These names must be the ones the content uses, or its operators find nothing to draw: a layer
  // with index 2 is "n2" in both places.
  for (const auto* each : drawn) forms.put(nameOf(*each), each->xobject);
  return stream;
}

}  // namespace

CosObj CVeraneAppearance::NormalizedStdXObj(_t_CosDoc* document, VRXObjType kind) {
  if (kind != kXObjBlank && kind != kXObjUnknown && kind != kXObjInvalid) return {};
  // The test above is what allows the optional to be read unchecked, so a kind admitted there
  // needs an icon in standardIcon.
  const StandardIcon icon = *standardIcon(kind);
  return newForm(document, icon.content, icon.box, kIdentityMatrix);
}

CosObj CVeraneAppearance::StdXObj(_t_CosDoc* document, const _t_QSFixedRect& rect, VRXObjType kind) {
  const std::optional<StandardIcon> icon = standardIcon(kind);
  // The blank kind has an icon for NormalizedStdXObj, but here nothing is to be drawn for it.
  if (!icon || kind == kXObjBlank) return {};
  return guard([&] { return XObjectFromLogo(document, icon->content, icon->box, rect); }, fail(CosObj()));
}

CosObj CVeraneAppearance::XObjectFromLogo(_t_CosDoc* document, std::string_view content,
                                          const _t_QSFixedRect& box, const _t_QSFixedRect& target) {
  const FixedExtent drawing = extentOf(box), room = extentOf(target);
  if (drawing.isEmpty() || room.isEmpty()) return {};
  return newForm(document, content, box, centredIn(target, box, scaleToFit(drawing, room)));
}

CosObj CVeraneAppearance::LayerXObjects(_t_CosDoc* document, const _t_QSFixedRect& box,
                                        const _t_PDMergeXObjEntryRec* first) {
  return guard([&] { return mergeLayers(document, box, first); }, fail(CosObj()));
}

_t_QSFixedRect CVeraneAppearance::GetNormalizedBBox(CosObj form) {
  return guard([&] { return drawnBoxOf(form); }, fail(_t_QSFixedRect()));
}
