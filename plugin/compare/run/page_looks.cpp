#include "plugin/compare/run/page_looks.h"

#include "host/api/pdfedit.h"
#include "plugin/core/drawn_by_viewers.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/modanalysis/objects/field.h"

namespace {

constexpr u32 kHidden = 0x2, kPrint = 0x4, kNoView = 0x20, kToggleNoView = 0x100;
// Invisible, hidden, print, no zoom, no rotate, no view, toggle. The others only say who may change it.
constexpr u32 kFlagsOfLook = 0x13F;
// Read-only, required, no export.
constexpr i32 kFieldFlagsOfUse = 0x7;

// Not those that lead elsewhere in the document, nor names and dates.
constexpr const char* kAnnotationKeys[] = {
    "Subtype", "AS",  "OC",  "Contents", "RC",     "C",          "IC",      "CA",       "ca",
    "BM",      "BS",  "BE",  "MK",       "Border", "DS",         "Rotate",  "RD",       "Name",
    "L",       "LE",  "CL",  "RO",       "Path",   "QuadPoints", "InkList", "Vertices", "OverlayText",
    "LL",      "LLE", "LLO", "Cap",      "CP",     "CO",         "Sy"};
constexpr const char* kInheritedKeys[] = {"FT", "RV", "Opt", "DA", "Q", "MaxLen", "TI"};

// A signature's dictionary leads to the whole document.
CCosObj valueOf(CCosDict field) {
  const CosObj value = GetInheritedValue(field, V_K);
  return hostCos_ObjGetType(value) == kCosDict ? hostCos_DictGet(value, Contents_K) : value;
}

// Of the form's fonts the one that the field's value is set in.
CosObj fontOfValue(CCosDict field) {
  const std::string appearance = CCosString(PICosObjInheritedValue(field, DA_K, true)).stringValue();
  const size_t name = appearance.find('/') + 1;
  const CCosDict fonts = CCosDict(PICosObjInheritedValue(field, DR_K, true)).get(Font_K);
  return fonts.get(
      hostCore_AtomFromString(appearance.substr(name, appearance.find(' ', name) - name).c_str()));
}

// Without a border it is only there to be clicked.
bool isUnseenLink(CCosDict annotation) {
  if (hostPDModel_AnnotGetSubtype(annotation) != Link_K || !isDrawnBySomeViewers(annotation)) return false;
  const CCosDict style = annotation.get(BS_K);
  const CCosArray border = annotation.get(Border_K);
  CCosObj width;
  if (style.getType() == kCosDict)
    width = style.get(W_K);
  else if (border.getType() == kCosArray && border.size() > 2)
    width = border.get(2);
  const bool isNumber = width.getType() == kCosInteger || width.getType() == kCosReal;
  return isNumber && hostCos_DoubleValue(width) == 0;
}

// Without a value, a ground and a border it is only there to be filled in. Where to sign is something to see.
bool isUnseenField(CosObj widget) {
  using namespace modanalysis;
  const Field field(widget);
  const CCosObj look = entryOf(widget, MK_K);
  return field.isEmpty() && !field.isSignature() && isNull(GetInheritedValue(widget, RV_K)) &&
         !has(widget, AP_K) && elementsOf(entryOf(look, BG_K)).empty() &&
         elementsOf(entryOf(look, BC_K)).empty();
}

// Neither on the screen nor on paper.
bool isHidden(CCosDict annotation) {
  const u32 flags = hostPDModel_AnnotGetFlags(annotation);
  return flags & kHidden || (flags & (kPrint | kNoView | kToggleNoView)) == kNoView;
}

bool hasNoArea(CCosDict annotation) {
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(annotation, &rect);
  return rect.left == rect.right && rect.top == rect.bottom;
}

bool hasEmptyAppearance(CCosDict annotation) {
  const CCosDict appearances = annotation.get(AP_K);
  const CCosStream normal = appearances.getType() == kCosDict ? appearances.get(N_K) : CCosObj();
  if (normal.getType() != kCosStream) return false;
  const CQSStm drawn = normal.openStream(CCosStream::kDecodedWholly);
  char first;
  return drawn && drawn.read(&first, 1, 1) == 0;
}

// Whether the pixels of its page don't show it. So is what viewers only print.
bool isUndrawn(CCosDict annotation) {
  if (const u32 flags = hostPDModel_AnnotGetFlags(annotation); flags & kNoView) return flags & kPrint;
  return isDrawnBySomeViewers(annotation);
}

}  // namespace

Look PageLooks::ofPage(i32 index) {
  const CSmartPDPage page(hostPDModel_DocAcquirePage(m_document, index));
  return guard([&]() -> Look { return hostPDFEditRead_PageIsInPlace(page) ? digestOf(page) : Look(); },
               fail(Look()));
}

Sha256 PageLooks::digestOf(_t_PDPage* page) {
  const CCosDict dict = hostPDModel_PageGetCosObj(page);
  std::string text = std::to_string(hostPDModel_PageGetRotation(page)) + ' ';
  for (const Atom key : {Atom(MediaBox_K), Atom(CropBox_K), Atom(Resources_K)})
    m_objects.describe(text, FindKey(dict, key));
  for (const Atom key : {Atom(Contents_K), Atom(Group_K), Atom(UserUnit_K)})
    m_objects.describe(text, dict.get(key));
  m_objects.describe(text, catalog().get(OCProperties_K));
  for (const CCosDict annotation : visibleAnnotations(page)) {
    text += isUndrawn(annotation) ? 'v' : 'a';
    m_objects.describe(text, annotation.get(Rect_K));
    describeAnnotation(text, annotation, m_objects);
  }
  return sha256Of(text);
}

// Of appearances and fonts all numbers count: small ones scale what is large.
void PageLooks::describeAnnotation(std::string& to, CCosDict annotation, ObjectDigests& entries) {
  const CCosInteger fieldFlags = GetInheritedValue(annotation, Ff_K);
  const i32 kind = fieldFlags.getType() == kCosInteger ? fieldFlags.value() & ~kFieldFlagsOfUse : 0;
  to +=
      std::to_string(hostPDModel_AnnotGetFlags(annotation) & kFlagsOfLook) + ' ' + std::to_string(kind) + ' ';
  m_objects.describe(to, annotation.get(AP_K));
  for (const char* key : kAnnotationKeys) entries.describe(to, annotation.get(hostCore_AtomFromString(key)));
  const bool isField = hostPDModel_AnnotGetSubtype(annotation) == Widget_K;
  for (const char* key : kInheritedKeys)
    entries.describe(to, PICosObjInheritedValue(annotation, hostCore_AtomFromString(key), isField));
  if (isField) m_objects.describe(to, fontOfValue(annotation));
  entries.describe(to, valueOf(annotation));
}

std::vector<PageLooks::Annotation> PageLooks::ofUndrawnAnnotations(_t_PDPage* page) {
  std::vector<Annotation> undrawn;
  for (const CCosDict annotation : visibleAnnotations(page)) {
    if (!isUndrawn(annotation)) continue;
    _t_QSFixedRect rect;
    hostPDModel_AnnotGetRect(annotation, &rect);
    const auto look = [&]() -> Look {
      std::string text;
      describeAnnotation(text, annotation, m_looseObjects);
      return sha256Of(text);
    };
    undrawn.push_back({guard(look, fail(Look())), rect});
  }
  return undrawn;
}

std::vector<CCosDict> PageLooks::visibleAnnotations(_t_PDPage* page) const {
  std::vector<CCosDict> visible;
  for (i32 i = 0, count = hostPDModel_PageGetAnnotCount(page); i < count; ++i) {
    const CosObj annotation = hostPDModel_PageGetAnnot(page, i);
    if (annotation == CosObj() || hostPDFEditRead_AnnotIsOverlooked(annotation)) continue;
    if (!showsNothing(annotation)) visible.push_back(annotation);
  }
  return visible;
}

bool PageLooks::showsNothing(CCosDict annotation) const {
  const Atom subtype = hostPDModel_AnnotGetSubtype(annotation);
  if (isHidden(annotation) || subtype == Popup_K || isUnseenLink(annotation)) return true;
  // The icon of a note has a size of its own, and a line its own ends.
  if (isUndrawn(annotation))
    return subtype == Widget_K && (hasNoArea(annotation) || isUnseenField(annotation));
  return hasNoArea(annotation) || hasEmptyAppearance(annotation);
}

CCosDict PageLooks::catalog() const { return CCosDoc(hostPDModel_DocGetCosDoc(m_document)).getRoot(); }
