/*
 * Lets callers read page contents as numbered elements, change that list and write it back as a
 * stream. A content is read into parts, of which some hold an element and the others plain
 * operators; element numbers skip the latter. Elements are added and removed in this list, and
 * joining the operators of the parts in order gives the new data. Paths made here keep their
 * operators up to date by writing them anew after each change.
 */
#include "host/forms/page_content.h"

#include <cmath>

#include "host/api/pdfedit.h"
#include "host/api/pdmodel.h"
#include "host/core/provide.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/pages.h"

namespace host {
namespace {

template <class T>
T& require(T* object) {
  if (!object) throw HostError{kErrBadParameter, "page contents"};
  return *object;
}

_t_PDEContent* contentCreateFromCosObj(CosObj contents, CosObj resources) {
  // Held while it is read, so that an error doesn't leave it behind; detach then hands it to the
  // caller.
  Counting<_t_PDEContent> content(new _t_PDEContent);
  readContent(contents, resources, *content.get());
  return content.detach();
}

_t_PDEContent* acquirePageContent(_t_PDPage* page, ExtID) {
  const CosObj dict = hostPDModel_PageGetCosObj(page);
  // Resources may come from a parent in the page tree, Contents belong to the page itself.
  return contentCreateFromCosObj(entryOf(dict, "Contents"_name), inheritedEntry(dict, "Resources"_name));
}

// The part of element number `index`; the end when there is none.
auto findElement(_t_PDEContent& content, i32 index) {
  // The index falls only at parts with an element. In operators, A, operators, B the index 1 finds
  // B. A negative index finds nothing.
  auto at = content.parts.begin();
  for (; at != content.parts.end(); ++at)
    if (at->element && index-- == 0) break;
  return at;
}

i32 contentGetNumElems(_t_PDEContent* content) {
  i32 count = 0;
  for (const auto& part : require(content).parts) count += bool(part.element);
  return count;
}

_t_PDEElement* contentGetElem(_t_PDEContent* content, i32 index) {
  const auto at = findElement(require(content), index);
  return at == content->parts.end() ? nullptr : at->element.get();
}

void elementGetBBox(_t_PDEElement* element, _t_QSFixedRect* out) {
  // To 16.16 fixed point: 1.5 becomes 98304. The clamp comes first because llround has no defined
  // result for values beyond its range; saturated then fits the number to the type.
  const auto fixed = [](double value) {
    return saturated(std::llround(std::clamp(value, -1e9, 1e9) * 65536));
  };
  const Box& box = require(element).box;
  *out = {fixed(box.left), fixed(box.top), fixed(box.right), fixed(box.bottom)};
}

// Puts the element right behind number `after`, before any plain operators that follow there. A
// negative number puts it in front of everything.
void contentAddElem(_t_PDEContent* content, i32 after, _t_PDEElement* element) {
  _t_PDEContent::Part part{{}, Counting<_t_PDEElement>::share(&require(element))};
  auto at = require(content).parts.begin();
  if (after >= 0) {
    at = findElement(*content, after);
    if (at == content->parts.end()) throw HostError{kErrBadParameter, "element index"};
    ++at;
  }
  content->parts.insert(at, std::move(part));
}

void contentRemoveElem(_t_PDEContent* content, i32 index) {
  const auto at = findElement(require(content), index);
  if (at == content->parts.end()) throw HostError{kErrBadParameter, "element index"};
  // The part stays as plain operators, because later ones may depend on state that the element
  // set. It has to be copied before the element is let go. The numbers of later elements drop by
  // one.
  at->operators = at->element->withoutPainting;
  at->element = {};
}

void contentToCosObj(_t_PDEContent* content, u32, void*, u32, _t_CosDoc* destination, void*,
                     CosObj* outContents, CosObj* outResources) {
  std::string data;
  // A part gives either the operators of its element or its own, never both.
  for (const auto& part : require(content).parts)
    data += part.element ? part.element->operators : part.operators;
  const CosObj attributes = hostCos_NewDict(destination, 0, 2);
  hostCos_DictPut(attributes, "Filter"_name, hostCos_NewName(destination, 0, "FlateDecode"_name));
  *outContents = newStream(destination, data, attributes);
  if (!outResources) return;
  *outResources = isDict(content->resources) ? hostCos_ObjCopy(content->resources, destination, 1)
                                             : hostCos_NewDict(destination, 1, 0);
}

// --- paths

enum PathSegment : u32 { kRectangle = 5 };
enum PaintOp : u32 { kFill = 2 };

// The operators restore what they set, so the path can stand anywhere.
void writePath(_t_PDEElement& path) {
  // Without the fill bit the path ends in "n", which drops it unpainted; a path must end in a
  // painting operator or this one before Q.
  path.operators = "q\n" + path.colour + path.segments + (path.paintOp & kFill ? "f\n" : "n\n") + "Q\n";
}

_t_PDEElement* pathCreate() {
  auto* path = new _t_PDEElement;
  writePath(*path);
  return path;
}

void pathAddSegment(_t_PDEElement* path, u32 kind, QSFixed x, QSFixed y, QSFixed width, QSFixed height,
                    QSFixed, QSFixed) {
  if (kind != kRectangle) throw HostError{kErrNotAvailable, "path segment"};
  const double left = toDouble(x), bottom = toDouble(y);
  // Mapping by the identity puts the edges in order: x 10 with width -4 becomes a box from 6 to
  // 10.
  const Box box = Matrix().map({left, bottom, left + toDouble(width), bottom + toDouble(height)});
  ContentWriter out;
  out.rectangle(box);
  require(path).box = box;
  path->segments += out.content();
  writePath(*path);
}

void pathSetPaintOp(_t_PDEElement* path, u32 operation) {
  require(path).paintOp = operation;
  writePath(*path);
}

_t_PDEColorSpace* colorSpaceCreateFromName(Atom name) {
  auto* space = new _t_PDEColorSpace;
  space->name = name;
  return space;
}

// Takes gray or no colour space at all. Without one the colour is cleared, and the path is filled
// in whatever colour holds where it stands.
void elementSetGState(_t_PDEElement* element, const HostGraphicState* state, u32) {
  const auto* space = static_cast<const _t_PDEColorSpace*>(state->colourSpace);
  if (space && space->name != "DeviceGray"_name) throw HostError{kErrNotAvailable, "colour space"};
  _t_PDColorValueRec gray;
  gray.value[0] = state->value;
  ContentWriter out;
  out.colour(gray, Paint::kFill);
  require(element).colour = space ? out.content() : "";
  writePath(*element);
}

const Provided providedToRead{
    {hostPDFEditRead_ContentCreateFromCosObj, contentCreateFromCosObj},
    {hostPDFEditRead_ContentGetNumElems, contentGetNumElems},
    {hostPDFEditRead_ContentGetElem, contentGetElem},
    {hostPDFEditRead_ElementGetBBox, elementGetBBox},
    {hostPDFEditRead_ContentsGetStateBalance, stateBalanceOf},
};
const Provided providedToWrite{
    {hostPDFEditWrite_ContentAddElem, contentAddElem},
    {hostPDFEditWrite_ContentRemoveElem, contentRemoveElem},
    {hostPDFEditWrite_ContentToCosObj, contentToCosObj},
    {hostPDFEditWrite_PathCreate, pathCreate},
    {hostPDFEditWrite_PathAddSegment, pathAddSegment},
    {hostPDFEditWrite_PathSetPaintOp, pathSetPaintOp},
    {hostPDFEditWrite_ColorSpaceCreateFromName, colorSpaceCreateFromName},
    {hostPDFEditWrite_ElementSetGState, elementSetGState},
};
const Provided providedForPages{{hostPagePDEContent_AcquirePageContent, acquirePageContent}};

}  // namespace
}  // namespace host
