// Appearances of signature fields, as signature handlers have them made. Errors of the host pass through
// where not said otherwise.
#include <cstddef>
#include <cstring>

#include "plugin/appearance/appearance.h"
#include "plugin/appearance/fitting.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/appearance/layered_appearance.h"
#include "plugin/appearance/list_appearance.h"
#include "plugin/core/exported_tables.h"
#include "plugin/core/guard.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/geometry.h"
#include "plugin/foundation/text/string_ids.h"

namespace {

// Those that aren't get no appearances: the answer is the null object.
bool isOpen(CCosDoc document) {
  // A document whose root is null and one whose root can't be read both count as not open.
  return guard([&] { return document.getRoot() != CosObj(); }, fail(false));
}

// --- standard icons ---

// All signatures of a document share these three, which stand in the resources of its form.
constexpr VRXObjType kSharedIcons[] = {kXObjInvalid, kXObjUnknown, kXObjBlank};

// Whatever is neither invalid nor unknown gets the blank icon's name, so callers rule out other
// kinds first.
Atom nameOfIcon(VRXObjType kind) {
  return kind == kXObjInvalid ? VRx_K : kind == kXObjUnknown ? VRy_K : VRz_K;
}

// Errors are logged, and the answer is the null object then.
CosObj makeIcon(_t_CosDoc* document, CCosDict icons, VRXObjType kind) {
  // Guarded one by one, so that an icon that fails doesn't keep the others from being made.
  return guard(
      [&] {
        const CosObj icon = CVeraneAppearance::NormalizedStdXObj(document, kind);
        icons.put(nameOfIcon(kind), icon);
        return icon;
      },
      logAs(IDS_VERANEERR_HFT, CosObj()));
}

CosObj VeraneGetStdXObjImpl(_t_CosDoc* document, i32 kind) {
  return guard(
      [&]() -> CosObj {
        // Each level down to the icons is made where it is missing: form, its list of fields,
        // resources, XObject dictionary. The PDF format requires the list of fields, and the form
        // may be new.
        const CosObj form = PICosDictEnsureEx(CCosDoc(document).getRoot(), QuenForm_K, true);
        PICosArrayEnsure(form, Fields_K, false);
        const CCosDict resources = PICosDictEnsureEx(form, DR_K, true);
        // Has to be asked before the next line, which makes the dictionary and would hide that it
        // was missing. The three icons are put in together only when it was.
        const bool hasIcons = resources.get(XObject_K).getType() == kCosDict;
        const CCosDict icons = PICosDictEnsure(resources, XObject_K);
        if (!hasIcons)
          for (const VRXObjType shared : kSharedIcons) makeIcon(document, icons, shared);
        // Tested only now, so a call with any other kind still prepares the form and its shared
        // icons, and then answers with the null object.
        if (kind < kXObjBlank || kind > kXObjInvalid) return {};
        const auto wanted = static_cast<VRXObjType>(kind);
        const CCosObj icon = icons.get(nameOfIcon(wanted));
        // A dictionary that was there before may lack the icon or hold something other than a
        // stream under its name. Then just this one is made, and it replaces what was there.
        if (icon.getType() == kCosStream) return icon;
        return makeIcon(document, icons, wanted);
      },
      logAs(IDS_VERANEERR_HFT, CosObj()));
}

CosObj VeraneCreateStdXObjImpl(_t_CosDoc* document, const _t_QSFixedRect* rect, i32 kind) {
  if (!isOpen(document)) return {};
  // The number needs no range check here: StdXObj gives the null object for a kind without an
  // icon.
  return CVeraneAppearance::StdXObj(document, *rect, static_cast<VRXObjType>(kind));
}

CosObj VRAPXObjectFromLogoImpl(_t_CosDoc* document, const char* content, i32 length,
                               const _t_QSFixedRect* target, const _t_QSFixedRect* box) {
  if (!content || length < 0 || !isOpen(document)) return {};
  // The host's call has the target before the box, XObjectFromLogo the box before the target. The
  // length is passed along, so the content needs no terminating zero.
  return CVeraneAppearance::XObjectFromLogo(document, {content, static_cast<size_t>(length)}, *box, *target);
}

// --- one layer over the other ---

struct Layer {
  CosObj xobject;
  // Null when the caller gave none. VRAPCreateLayeredStreamImpl insists on one for the main layer;
  // the call with a record doesn't.
  const _t_QSFixedMatrix* matrix = nullptr;
  bool mayBeEmpty = false;  // no standard icon takes its place
};

// Both callers fill this by position, and the record's arrays are in the same order: 0 is the
// status icon, 1 the main layer, 2 the overlay, 3 the option. Reordering the members would swap
// layers without an error from the compiler.
struct Layers {
  Layer statusIcon, main, overlay, option;
};

// Nothing without a main layer. The document, size, border, colours and option index are those of the record.
CosObj buildLayers(const Layers& layers, const _t_VRAPCreateLayeredStreamExParams& widget) {
  if (layers.main.xobject == CosObj() || !isOpen(widget.doc)) return {};
  CVeraneLayeredAppearance appearance(widget.doc, widget.width, widget.height, widget.rotation);
  appearance.BaseLayer(widget.border, widget.first, widget.second);
  // The status icon and the overlay are the layers whose flag is passed on.
  appearance.StatusIconLayer(layers.statusIcon.xobject, layers.statusIcon.matrix,
                             layers.statusIcon.mayBeEmpty);
  appearance.MainLayer(layers.main.xobject, layers.main.matrix);
  appearance.Overlay(layers.overlay.xobject, layers.overlay.matrix, layers.overlay.mayBeEmpty);
  appearance.OptionLayer(layers.option.xobject, layers.option.matrix, widget.optionIndex);
  return appearance.BuildXObj();
}

CosObj VRAPCreateLayeredStreamImpl(_t_CosDoc* document, CosObj statusIcon,
                                   const _t_QSFixedMatrix* statusMatrix, CosObj main,
                                   const _t_QSFixedMatrix* mainMatrix, CosObj overlay,
                                   const _t_QSFixedMatrix* overlayMatrix, CosObj option,
                                   const _t_QSFixedMatrix* optionMatrix, i16 optionIndex,
                                   _QFPDWidgetBorderRec* border, const _t_PDColorValueRec* first,
                                   const _t_PDColorValueRec* second, i32 width, i32 height, i16 rotation) {
  if (!mainMatrix) return {};
  // The arguments are packed into the record of the other call, so that both go through
  // buildLayers. Its layers, matrices and flags stay unset, because buildLayers takes those from
  // its first argument. This call has no flags, so mayBeEmpty is false throughout.
  _t_VRAPCreateLayeredStreamExParams widget;
  widget.doc = document;
  widget.optionIndex = optionIndex;
  widget.border = border;
  widget.first = first;
  widget.second = second;
  widget.width = width;
  widget.height = height;
  widget.rotation = rotation;
  return buildLayers(
      {{statusIcon, statusMatrix}, {main, mainMatrix}, {overlay, overlayMatrix}, {option, optionMatrix}},
      widget);
}

CosObj VRAPCreateLayeredStreamExImpl(const _t_VRAPCreateLayeredStreamExParams* params) {
  if (!params || !params->layers) return {};
  // Reads entries 0 to 3, so the layers, and the matrices and flags where given, must have at
  // least four each. Without matrices each layer gets a null one, and without flags none may be
  // empty.
  const auto layer = [params](i32 i) {
    return Layer{params->layers[i], params->matrices ? &params->matrices[i] : nullptr,
                 params->flags && params->flags[i]};
  };
  return buildLayers({layer(0), layer(1), layer(2), layer(3)}, *params);
}

// --- side by side ---

CosObj VRAPXObjectFromXObjListImpl(_t_CosDoc* document, const _t_QSFixedRect* rect,
                                   _t_VRAPXObjEntryRec* entries, const TextAppearance_t* style, i32,
                                   _QFPDWidgetBorderRec* border, i32 flags) {
  // Bits, so 3 asks for both.
  enum { kHostMerges = 1, kKeepFont = 2 };
  if (!isOpen(document)) return {};
  CVeraneListAppearance appearance(flags & kHostMerges, entries);
  for (const _t_VRAPXObjEntryRec* entry = entries; entry; entry = entry->next) {
    // Text goes before an XObject: an entry with both is drawn as text, and without a style it
    // isn't drawn at all. Empty text counts as none, so such an entry can still show its XObject,
    // provided its rectangle has a height.
    if (entry->text && !hostQSExtra_TextIsEmpty(entry->text)) {
      if (style) appearance.AddTextObj(*entry, *style, border, document);
    } else if (entry->xobject != CosObj() && entry->rect.top != entry->rect.bottom) {
      appearance.AddStreamObj(*entry, border);
    }
  }
  // Asks the document's default store for the font even when no entry had text. The font it gives
  // back isn't needed here.
  if ((flags & kKeepFont) && style) FontGetOrNew(FontGetDefaultStore(document), style->font);
  return appearance.ComboStream(document, *rect);
}

CosObj VRAPXObjectFromXObjListObsoleteImpl(_t_CosDoc* document, const _t_QSFixedRect* rect,
                                           _t_VRAPXObjEntryRec* entries, const TextAppearance_t* style,
                                           _QFPDWidgetBorderRec* border, u16 flag) {
  TextAppearance_t whole;
  // Copies only the bytes before member a and reads nothing of the caller's record from there on.
  // The remaining members keep what the construction of whole gave them.
  if (style) std::memcpy(static_cast<void*>(&whole), style, offsetof(TextAppearance_t, a));
  // The old flag is reduced to 0 or 1, so it can only mean kHostMerges: a flag of 2 becomes 1 and
  // doesn't ask to keep the font.
  return VRAPXObjectFromXObjListImpl(document, rect, entries, style ? &whole : nullptr, sizeof whole, border,
                                     flag != 0);
}

// Lines of text from the top of the rectangle down, in the style of the field's own text. Ten at most.
CosObj VRAPCreateCompositeTextXObjImpl(_t_CosDoc* document, const _t_VRAPTextEntryRec* lines,
                                       const _t_QSFixedRect* rect, CosObj field, CosObj widget) {
  constexpr i32 kMostLines = 10;
  if (!isOpen(document)) return {};
  TextAppearance_t style;
  hostQuenForm_FieldGetTextAppearance(hostQuenForm_FieldFromCosObj(field), &style);
  _QFPDWidgetBorderRec border;
  hostQuenForm_WidgetGetBorder(widget, &border);
  border.second = 0;

  // Taken once from the whole rectangle, so each share is a part of the full height and not of
  // what is left.
  const QSFixed height = extentOf(*rect).height;
  CVeraneListAppearance appearance(true, nullptr);
  _t_VRAPXObjEntryRec entry;
  entry.rect = *rect;
  const _t_VRAPTextEntryRec* line = lines;
  for (i32 i = 0; line && i < kMostLines; ++i, line = line->next) {
    entry.text = line->text;
    // With a top of 100, a height of 100 and shares of 0.25 and 0.5, the first line goes from 100
    // to 75 and the second from 75 to 25. Nothing limits the sum, so shares that add up to more
    // than 1 run below the rectangle.
    entry.rect.bottom = fixedmath::difference(entry.rect.top, hostQuenSupport_FixedMul(line->share, height));
    appearance.AddTextObj(entry, style, &border, document);
    // The next line starts where this one ends; left and right stay those of the rectangle.
    entry.rect.top = entry.rect.bottom;
  }
  return appearance.ComboStream(document, *rect);
}

// The two calls for layers meet in buildLayers, and the obsolete list call goes through the
// current one, so a change in either place reaches both of its callers.
const Selectors selectors{
    selector<hostVerane_GetStdXObj, VeraneGetStdXObjImpl>(),
    selector<hostVerane_CreateStdXObj, VeraneCreateStdXObjImpl>(),
    selector<hostVerane_VRAPXObjectFromLogo, VRAPXObjectFromLogoImpl>(),
    selector<hostVerane_VRAPCreateLayeredStream, VRAPCreateLayeredStreamImpl>(),
    selector<hostVerane_VRAPCreateLayeredStreamEx, VRAPCreateLayeredStreamExImpl>(),
    selector<hostVerane_VRAPXObjectFromXObjList, VRAPXObjectFromXObjListImpl>(),
    selector<hostVerane_VRAPXObjectFromXObjListObsolete, VRAPXObjectFromXObjListObsoleteImpl>(),
    selector<hostVerane_VRAPCreateCompositeTextXObj, VRAPCreateCompositeTextXObjImpl>()};

}  // namespace
